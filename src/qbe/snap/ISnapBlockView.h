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
    // Called once this part lies in the outer view and that in its world.
    virtual void Initialize(ISnapBlockView& view) = 0;

    virtual Engine::Vector2 VisualPosition() const = 0; // in the world
    virtual void SetVisualPosition(Engine::Vector2 position) = 0;
    virtual void UpdateSizeForSnapPoint(const SnapPoint& point, const SnapPointDimension& dimension, bool connected,
                                        bool onlyVisual) = 0;

    virtual void SetGhostAtCurrentPosition(Engine::Object& ghostParent) = 0;
    virtual void RemoveGhost(bool cleanup) = 0;
};

// The part of a block's view that moves, sizes, orders and deletes it. It keeps its block.
class ISnapBlockView {
public:
    virtual ~ISnapBlockView() = default;

    virtual ISnapBlock& SnapBlock() const = 0;
    virtual Programming::SnapBlockWorld* SnapBlockWorld() const = 0;
    // Tells neither world. A world may go before its views.
    virtual void SetSnapBlockWorld(Programming::SnapBlockWorld* world) = 0;
    virtual ISnapBlockContentView* ContentView() const = 0;
    virtual Engine::Object* RootObject() const = 0;
    virtual Engine::Object* ViewObject() const = 0; // of the content

    virtual Engine::Vector2 GetWorldPosition() const = 0;
    virtual void SetWorldPosition(Engine::Vector2 position) = 0;
    // Where the block is drawn: elsewhere while a preview pushes it aside.
    virtual Engine::Vector2 VisualPosition() const = 0;
    // The way back from a preview: puts the block where it is drawn now.
    virtual std::function<void()> ActionToResetToCurrentPosition() = 0;
    // Puts the block's own point onto another block's. A preview changes only what is drawn.
    virtual void UpdatePositionRelativeTo(const SnapPoint& cause, const SnapPoint& own, bool onlyVisual) = 0;
    // `connected` to another block.
    virtual void UpdateSizeForSnapPoint(const SnapPoint& point, const SnapPointDimension& dimension, bool connected,
                                        bool onlyVisual) = 0;
    // Where a point is when previews do not count.
    virtual Engine::Vector2 NonPreviewAttachPointPosition(const SnapPoint& point) const = 0;
    virtual void OnBlockResized(float width, float height) = 0;

    virtual void DrawOnTop() = 0;
    virtual void DrawOver(ISnapBlockView& other) = 0;
    virtual void DrawUnder(ISnapBlockView& other) = 0;
    virtual void Fade(bool fadeOut) = 0;

    // A translucent picture of the block where it is now.
    virtual void SetGhostAtCurrentPosition(Engine::Object& ghostParent) = 0;
    virtual void RemoveGhost(bool cleanup) = 0;

    // Tells the block, leaves the world and goes.
    virtual void DeleteBlock() = 0;
};

} // namespace Programming
