#pragma once

#include "SnapPoint.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {
struct Pointer;
}

namespace Programming {

class ISnapBlockContentView;
class SnapBlockWorld;

// The part of a block's view that moves, sizes, orders and deletes it. It keeps its block.
class ISnapBlockView {
public:
    virtual ~ISnapBlockView() = default;

    virtual ISnapBlock& SnapBlock() const = 0;
    virtual Programming::SnapBlockWorld* SnapBlockWorld() const = 0;
    // Without telling either world. A world may go before its views.
    virtual void SetSnapBlockWorld(Programming::SnapBlockWorld* world) = 0;
    virtual ISnapBlockContentView* ContentView() const = 0;
    virtual Engine::Object* RootObject() const = 0;
    virtual Engine::Object* ViewObject() const = 0; // of the content

    virtual Engine::Vector2 GetWorldPosition() const = 0;
    virtual void SetWorldPosition(Engine::Vector2 position) = 0;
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

// What connects to others of its kind. The snap system sees nothing else of a block.
class ISnapBlock : public Engine::SelfHolding {
public:
    std::vector<std::unique_ptr<SnapPoint>> SnapPoints;
    // The point through which the block hangs from others; none for what always comes first.
    SnapPoint* AnchorSnapPoint = nullptr;
    Engine::Ref<ISnapBlockView> View;
    bool DragEnabled = true;

    // Unique, for logs and signals.
    virtual std::string Name() const = 0;
    SnapPoint* GetSnapPointByName(std::string_view name) const;

    virtual void OnPotentialDrag(Engine::Pointer& pointer) = 0;
    virtual void OnSingleTap(Engine::Pointer& pointer) = 0;
    // Its view is about to go.
    virtual void OnDeleteBlock() = 0;

    std::shared_ptr<ISnapBlock> Share() { return std::static_pointer_cast<ISnapBlock>(shared_from_this()); }
};

} // namespace Programming
