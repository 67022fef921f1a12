#pragma once

#include "engine/core/Event.h"
#include "engine/draw/Camera.h"
#include "engine/draw/DrawList.h"
#include "engine/scene/Object.h"

#include <optional>
#include <vector>

namespace Engine {

class Graphic;

// Hears when a group above it lets controls react or no longer does.
struct IGroupMember {
    virtual void GroupChanged() = 0;

protected:
    ~IGroupMember() = default;
};

// Fades all that lies below its object, and takes it out of reach.
class Group : public Component {
public:
    static constexpr ComponentRole Role = ComponentRole::Group;

    float Alpha() const { return alpha; }
    void SetAlpha(float newAlpha);
    // Whether buttons and other controls below react.
    bool IsInteractable() const { return interactable; }
    void SetInteractable(bool interactive);
    // Whether graphics below are hit at all.
    bool BlocksPointer() const { return blocksPointer; }
    void SetBlocksPointer(bool blocks);
    bool IgnoresParents() const { return ignoresParents; }
    void SetIgnoresParents(bool ignores);

    // Whether all groups above (and on) an object let it react.
    static bool AllowInteraction(const Object& object);

    void Enabled() override;
    void Disabled() override { Enabled(); }

private:
    void Changed();
    void TellMembers() const;

    float alpha = 1;
    bool interactable = true, blocksPointer = true, ignoresParents = false;
};

// Shows and lets be hit only what lies inside its rectangle, of all that is below its object.
struct ClipRectangle : Component {
    static constexpr ComponentRole Role = ComponentRole::ClipRectangle;
};

// What a canvas begins with: `Canvas({.order = 5, .reference = {1280, 720}})`.
struct CanvasLook {
    std::optional<int> order{};
    Vector2 reference{};
    float matchHeight = 1;
    float leastWidth = 0; // in canvas units: what must not be cut off on a narrow screen is smaller there
};

// Draws the graphics below its object. A canvas below another one is part of it unless it has a sorting order of its
// own. A top canvas fills the screen and counts in pixels times its scale, or belongs to a camera and lies in the world
// as it is. Switching it off stops only the drawing and the pointer hits below it.
class Canvas : public Component {
public:
    static constexpr ComponentRole Role = ComponentRole::Canvas;

    // With a camera it never fits itself to the screen.
    explicit Canvas(Camera* newCamera = nullptr) : camera(newCamera) {}
    explicit Canvas(const CanvasLook& look)
        : order(look.order),
          matchHeight(look.matchHeight),
          leastWidth(look.leastWidth),
          referenceSize(look.reference) {}

    int SortingOrder() const; // higher is on top
    void SetSortingOrder(std::optional<int> newOrder);
    bool HasOwnOrder() const { return order.has_value() || IsTop(); }
    bool IsTop() const;
    Canvas& Top(); // itself, or the one above all that it lies in

    Camera* GetCamera() const;
    void SetCamera(Camera* newCamera);

    // Pixels per canvas unit on the screen.
    float ScaleFactor() const { return scaleFactor; }
    void SetScaleFactor(float factor);
    // Chooses the factor so that the screen is as large as this; 0 keeps the width, 1 the height, between them a
    // mixture.
    void SetReferenceSize(Vector2 size, float matchHeight);

    const DrawList& GetDrawList();

    struct Target {
        Graphic* graphic;
        int clip;
    };
    // The graphics that a pointer can hit, the last on top; right until anything below changes.
    const std::vector<Target>& Targets();
    // From screen pixels to the world in which this canvas lies.
    Vector2 PixelsToWorld(Vector2 pixels) const;
    bool IsInsideClip(int clip, Vector2 world) const;

    // All active canvases with an order of their own, the last on top.
    static std::vector<Canvas*> InDrawingOrder();

    void Created() override { SetDrawnApart(order.has_value()); }
    void Enabled() override;
    void Disabled() override;
    void Destroyed() override { SetDrawnApart(false); }

private:
    friend class Group;
    struct Walk;

    void SetDrawnApart(bool apart);
    void FitScreen();
    void Refresh();
    void Visit(Object& object, Walk walk);
    void Show(Graphic& graphic, const Walk& walk);

    std::optional<int> order;
    bool isAlone = false; // as of the last drawing
    Ref<Camera> camera;
    float scaleFactor = 1, matchHeight = 0, leastWidth = 0;
    Vector2 referenceSize;
    Connection screenChanges;
    DrawList list;
    std::size_t itemCount = 0; // so far, while the list is made
    std::vector<Target> targets;

    inline static std::vector<Canvas*> active;
};

// From screen pixels to the object's own coordinates.
Vector2 PixelsToLocal(const Object& object, Vector2 pixels);
// The same, seen from the middle of the object, wherever its pivot is.
Vector2 PixelsFromMiddle(const Object& object, Vector2 pixels);

} // namespace Engine
