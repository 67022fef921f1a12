#pragma once

#include "engine/core/Event.h"
#include "engine/draw/Camera.h"
#include "engine/draw/DrawList.h"
#include "engine/scene/Object.h"

#include <optional>
#include <vector>

namespace Engine {

class Graphic;

// Implemented by components that need to know when a `Group` above them may have allowed or stopped interaction.
struct IGroupMember {
    virtual void GroupChanged() = 0;

protected:
    ~IGroupMember() = default;
};

// Fades its object and everything below it, and can make them ignore pointers.
class Group : public Component {
public:
    static constexpr ComponentRole Role = ComponentRole::Group;

    float Alpha() const { return alpha; }
    void SetAlpha(float newAlpha);
    // Whether buttons and other controls below react.
    bool IsInteractable() const { return interactable; }
    void SetInteractable(bool interactive);
    // Whether pointers can hit the graphics below.
    bool BlocksPointer() const { return blocksPointer; }
    void SetBlocksPointer(bool blocks);
    bool IgnoresParents() const { return ignoresParents; }
    void SetIgnoresParents(bool ignores);

    // Returns whether the groups on the object and above it allow interaction. Groups above a group with
    // `IgnoresParents` do not count.
    static bool AllowInteraction(const Object& object);

    void Enabled() override;
    void Disabled() override { Enabled(); }

private:
    void Changed();
    void TellMembers() const;

    float alpha = 1;
    bool interactable = true, blocksPointer = true, ignoresParents = false;
};

// Shows an object and everything below it only inside the object's rectangle. Pointers cannot hit the hidden parts. A
// canvas below the object is not clipped if it has its own sorting order.
struct ClipRectangle : Component {
    static constexpr ComponentRole Role = ComponentRole::ClipRectangle;
};

// The initial settings of a canvas: `Canvas({.order = 5, .reference = {1280, 720}})`.
struct CanvasLook {
    std::optional<int> order{};
    Vector2 reference{};
    float matchHeight = 1;
    float leastWidth = 0; // in canvas units; on a narrower screen, everything is scaled down until this width fits
};

// Draws the graphics of its object and of everything below it. A canvas below another canvas is drawn as a part of it,
// unless it has its own sorting order. A top canvas without a camera fills the screen, and its unit is `ScaleFactor`
// pixels. A canvas with a camera lies in the world, and keeps its size and position. What is below a disabled canvas is
// neither drawn nor hit by pointers, but stays active.
class Canvas : public Component {
public:
    static constexpr ComponentRole Role = ComponentRole::Canvas;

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
    Canvas& Top(); // the outermost canvas above it, or itself

    Camera* GetCamera() const;
    void SetCamera(Camera* newCamera);

    // Pixels per canvas unit on the screen.
    float ScaleFactor() const { return scaleFactor; }
    void SetScaleFactor(float factor);
    // Chooses the scale factor so that the screen has this size in canvas units. If its proportions are different,
    // `matchHeight` determines what is matched: 0 the width, 1 the height, values between them a mixture.
    void SetReferenceSize(Vector2 size, float matchHeight);

    const DrawList& GetDrawList();

    struct Target {
        Graphic* graphic;
        int clip;
    };
    // Returns the graphics that a pointer can hit. Later ones lie in front. Valid until a graphic on the canvas
    // changes.
    const std::vector<Target>& Targets();
    // Converts screen pixels to the coordinates of the world in which this canvas lies.
    Vector2 PixelsToWorld(Vector2 pixels) const;
    bool IsInsideClip(int clip, Vector2 world) const;

    // Returns all active canvases that are drawn separately, the last one on top.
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
    bool isAlone = false; // whether this canvas was drawn separately at the last call of `InDrawingOrder`
    Ref<Camera> camera;
    float scaleFactor = 1, matchHeight = 0, leastWidth = 0;
    Vector2 referenceSize;
    Connection screenChanges;
    DrawList list;
    std::size_t itemCount = 0; // how many items of `list` are already written while it is built
    std::vector<Target> targets;

    inline static std::vector<Canvas*> active;
};

// Converts screen pixels to the object's local coordinates.
Vector2 PixelsToLocal(const Object& object, Vector2 pixels);
// Converts screen pixels to a position relative to the centre of the object's rectangle.
Vector2 PixelsFromMiddle(const Object& object, Vector2 pixels);

} // namespace Engine
