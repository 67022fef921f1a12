#pragma once

#include "SnapPoint.h"

#include <functional>
#include <string_view>
#include <vector>

namespace Programming {

class ISnapBlockView;
class SnapBlockWorld;

// The part of a block's view that draws it.
class ISnapBlockContentView {
public:
    virtual ~ISnapBlockContentView() = default;

    virtual Engine::Rectangle& RectTransform() const = 0;
    // Prepares this part for use. `view` must already contain this part and belong to a `SnapBlockWorld`.
    virtual void Initialize(ISnapBlockView& view) = 0;

    virtual Engine::Vector2 VisualPosition() const = 0; // in world coordinates
    virtual void SetVisualPosition(Engine::Vector2 position) = 0;
    virtual void UpdateSizeForSnapPoint(const SnapPoint& point, const SnapPointDimension& dimension, bool connected,
                                        bool onlyVisual) = 0;

    virtual void SetGhostAtCurrentPosition(Engine::Object& ghostParent) = 0;
    virtual void RemoveGhost(bool cleanup) = 0;
};

// The outer part of a block's view, which moves, resizes, reorders and deletes the block. It keeps the block alive.
class ISnapBlockView {
public:
    virtual ~ISnapBlockView() = default;

    virtual ISnapBlock& SnapBlock() const = 0;
    virtual Programming::SnapBlockWorld* SnapBlockWorld() const = 0;
    // Stores the world that now contains the view. The world may be destroyed before the view, so the view must not
    // keep a plain pointer to the world.
    virtual void SetSnapBlockWorld(Programming::SnapBlockWorld* world) = 0;
    virtual ISnapBlockContentView* ContentView() const = 0;
    virtual Engine::Object* RootObject() const = 0;
    virtual Engine::Object* ViewObject() const = 0; // the object of the `ContentView`

    virtual Engine::Vector2 GetWorldPosition() const = 0;
    virtual void SetWorldPosition(Engine::Vector2 position) = 0;
    // The position where the block is drawn. It differs from the world position while a preview moves the block aside.
    virtual Engine::Vector2 VisualPosition() const = 0;
    // Remembers where the block is drawn, and returns a function that moves the block back to this position.
    virtual std::function<void()> ActionToResetToCurrentPosition() = 0;
    // Moves the block so that its point `own` meets `cause`, a point of another block. `onlyVisual` is true for
    // previews, which only change where the block is drawn.
    virtual void UpdatePositionRelativeTo(const SnapPoint& cause, const SnapPoint& own, bool onlyVisual) = 0;
    virtual void UpdateSizeForSnapPoint(const SnapPoint& point, const SnapPointDimension& dimension, bool connected,
                                        bool onlyVisual) = 0;
    // Returns the position of the point. While a preview resizes the block, returns the position before the preview.
    virtual Engine::Vector2 NonPreviewAttachPointPosition(const SnapPoint& point) const = 0;
    virtual void OnBlockResized(float width, float height) = 0;

    virtual void DrawOnTop() = 0;
    virtual void DrawOver(ISnapBlockView& other) = 0;
    virtual void DrawUnder(ISnapBlockView& other) = 0;
    virtual void Fade(bool fadeOut) = 0;

    // Shows a translucent copy of the block at its current position.
    virtual void SetGhostAtCurrentPosition(Engine::Object& ghostParent) = 0;
    virtual void RemoveGhost(bool cleanup) = 0;

    // Notifies the block, removes the view from its world, and destroys the view.
    virtual void DeleteBlock() = 0;
};

} // namespace Programming
