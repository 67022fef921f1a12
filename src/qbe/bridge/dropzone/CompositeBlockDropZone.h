#pragma once

#include "engine/ui/Image.h"
#include "foundation/ui/tweening/Tweener.h"
#include "qbe/canvas/drag/DropZones.h"
#include "qbe/records/PCompositeBlockDefinition.h"

namespace Programming {

// A panel over the canvas, with a picture of what a user-made block holds. Blocks that are dropped there go inside. A
// tap opens the block: the panel grows until it is the canvas.
class CompositeBlockDropZone final : public AbstractBlockDropZone,
                                     public Engine::IPotentialDrag,
                                     public Engine::IBeginDrag,
                                     public Engine::IPointerClick {
public:
    // The open one.
    inline static Engine::Ref<CompositeBlockDropZone> Instance;

    // With its middle, in fractions of the screen.
    inline static Engine::Event<Engine::Vector2> OnModelBlockDropZoneOpened;
    inline static Engine::Event<> OnModelBlockDropZoneClosed;

    // Points to a place on the screen, instead of another one. Only developers can have it.
    using OnDialogClosed = std::function<void(bool dropRecorded, bool forceClosed)>;
    static void OpenDropZone(Engine::Vector2 openPosition, std::shared_ptr<PCompositeBlockDefinition> definition,
                             OnDialogClosed onDialogClosed);
    void ClosePreview(bool animate, bool forceClose);

    void CloseDropZone() override { ClosePreview(false, true); }
    int DropZonePriority() const override { return 20; }
    void ShowBlockAsOverZone(ISnapBlockView*) override {}
    void ShowBlockAsNotOverZone(ISnapBlockView*) override {}
    bool WillAccept(const Blocks& blocks) override;
    void HandleDrop(const Blocks& blocks, Engine::Pointer& pointer) override;

    void PotentialDrag(Engine::Pointer&) override { beganDrag = false; }
    void BeginDrag(Engine::Pointer&) override { beganDrag = true; }
    void PointerClick(Engine::Pointer&) override;

    Engine::Ref<Engine::Object> panel;
    Engine::Ref<Engine::Image> tip, thumbnail, white;

private:
    void Open(Engine::Vector2 openPosition);
    void UpdateThumbnail();
    void Show(float from, float to, std::function<void()> onComplete);
    void Maximize();
    static Engine::Routine Uncover(CompositeBlockDropZone* self);
    void End(bool forceClose);

    OnDialogClosed onDialogClosed;
    std::vector<Engine::Connection> changes; // that close it
    Tweening::FloatTweener animation;
    bool beganDrag = false, isMaximizing = false;
};

} // namespace Programming
