/*
 * Declares the palette's version of a block, which has a definition but no block model. The
 * component decides nothing itself: it turns each pointer call into an event, and listeners choose
 * what a tap or drag does.
 */
#pragma once

#include "engine/ui/Pointer.h"
#include "qbe/model/BlockDefinition.h"

namespace Programming {

// A block in the palette: a picture that can be pressed, tapped and dragged.
class DisplayBlock final : public Engine::Component,
                           public Engine::IPointerDown,
                           public Engine::IPointerUp,
                           public Engine::IPointerClick,
                           public Engine::IBeginDrag,
                           public Engine::IDrag,
                           public Engine::IEndDrag {
public:
    explicit DisplayBlock(std::shared_ptr<Programming::BlockDefinition> newDefinition)
        : definition(std::move(newDefinition)) {}

    // The drag events pass the pointer on by reference, so a listener can redirect it, for example
    // with `BlockViewFactory::InitiateBlockDrag`.
    Engine::Event<Engine::Pointer&> OnBeginDrag, OnDrag, OnEndDrag;
    Engine::Event<> OnPointerDown, OnPointerUp, OnPointerClick;

    const std::shared_ptr<Programming::BlockDefinition>& BlockDefinition() const { return definition; }
    Engine::Vector2 Size() const { return Rect().Size(); }
    // Keeps the local placement, so the block's position on the screen follows the new parent.
    void SetParent(Engine::Object& parent) { GetObject().SetParent(parent, Engine::Object::Keep::Local); }
    void SetVisibility(bool visible) { GetObject().SetActive(visible); }
    void Destroy() { GetObject().Destroy(); }

    void BeginDrag(Engine::Pointer& pointer) override { OnBeginDrag(pointer); }
    void Drag(Engine::Pointer& pointer) override { OnDrag(pointer); }
    void EndDrag(Engine::Pointer& pointer) override { OnEndDrag(pointer); }
    void PointerDown(Engine::Pointer&) override { OnPointerDown(); }
    void PointerUp(Engine::Pointer&) override { OnPointerUp(); }
    void PointerClick(Engine::Pointer&) override { OnPointerClick(); }

private:
    std::shared_ptr<Programming::BlockDefinition> definition;
};

namespace DisplayBlockFactory {

// Adds the new display block to `parent`, which then owns it.
DisplayBlock& CreateDisplayBlock(const std::shared_ptr<BlockDefinition>& definition, Engine::Object& parent);
// The size for the palette, calculated from the shape and, for some shapes, the number of
// parameters. It can be called before a display block exists.
Engine::Vector2 GetBlockPaletteSize(const BlockDefinition& definition);

} // namespace DisplayBlockFactory

} // namespace Programming
