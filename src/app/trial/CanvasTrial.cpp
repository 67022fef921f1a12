/*
 * Opens a programming canvas with a sample program and a tray of blocks, without the rest of the
 * app. `OpenCanvasTrial` adds `Trial` to the scene first, because its `Created` starts the
 * managers that the tray and the program need. Dragging a block out of the tray creates a new one
 * on the canvas, and dropping blocks on the tray deletes them. While the scene runs,
 * `Trial::Update` turns keys into canvas actions, and `Tray::LateUpdate` keeps the tray at the
 * bottom of the view.
 */
#include "CanvasTrial.h"

#include "app/canvas/DefaultBlockSkinFactory.h"
#include "app/gallery/BlockDecorations.h"
#include "engine/services/Screen.h"
#include "engine/ui/Keyboard.h"
#include "engine/ui/Template.h"
#include "foundation/managers/AppManagers.h"
#include "foundation/ui/input/InteractionLocker.h"
#include "foundation/util/PlatformSettings.h"
#include "qbe/canvas/BackgroundHandler.h"
#include "qbe/canvas/CanvasContent.h"
#include "qbe/canvas/CanvasScene.h"
#include "qbe/canvas/Interactions.h"
#include "qbe/canvas/ProgrammingCanvasView.h"
#include "qbe/canvas/camera/ProgrammingCamera.h"
#include "qbe/canvas/comments/CommentsCache.h"
#include "qbe/canvas/drag/DragAndDrop.h"
#include "qbe/canvas/undo/UndoRedoListener.h"
#include "qbe/model/BlockDefinitionManager.h"
#include "qbe/panels/developer/DevelopmentSettings.h"
#include "qbe/records/FeatureManager.h"
#include "qbe/sound/ConfigurableAudioBank.h"
#include "qbe/views/BlockViewFactory.h"
#include "qbe/views/CanvasLinks.h"
#include "qbe/views/DisplayBlock.h"

namespace Kinetra {

using namespace Engine;
using namespace Programming;

namespace {

// Measured on a screen 800 high. `Tray::Scale` converts it to pixels, so on a screen of 1600 the
// tray is 300 pixels high.
constexpr float trayHeight = 150;

// Lies in the canvas's world, so that held blocks are seen above it, and stays at the bottom of the screen.
class Tray final : public AbstractBlockDropZone {
public:
    int DropZonePriority() const override { return 10; }
    // There is no parent to offer, because dropped blocks don't stay here: `HandleDrop` deletes
    // them.
    Object* DropZoneAsParent() const override { return nullptr; }
    bool IsOverDropZone(Vector2 pointerWorldPosition) override {
        return CameraManager::Instance->WorldToScreenPoint(pointerWorldPosition).y < trayHeight * Scale();
    }
    void HandleDrop(const Blocks& blocks, Pointer&) override {
        for (auto& block : blocks)
            if (block->View)
                block->View->DeleteBlock();
    }

    void LateUpdate() override {
        auto& camera = *CameraManager::Instance;
        // The tray lies in the world, so its scale and position must be set again whenever the
        // camera moves or zooms.
        Rect().SetLocalScale(camera.PixelsToWorld() * Scale());
        // The width is divided by the scale because the local scale multiplies it again. On a
        // screen of 1200 by 1600, the scale is 2 and the width 600, which covers 1200 pixels.
        Rect().SetSizeDelta({Screen::Current().size.x / Scale(), trayHeight});
        // Screen point (0, 0) is the lower left corner, which fits the pivot that
        // `OpenCanvasTrial` gives to the tray.
        Rect().SetWorldPosition({camera.ScreenToWorldPoint({})});
    }

private:
    static float Scale() { return Screen::Current().size.y / 800; }
};

class Trial final : public Component {
public:
    void Created() override {
        // The links and the platform settings are set before the managers start, so they are in
        // place during the initialization.
        CanvasLinks::Current().BlockSkinFactory = &skins;
        CanvasLinks::Current().PlayInteractionSound = [](std::string_view clip) {
            InteractionAudioBank::PlayNow(std::string(clip), AudioPlaybackCategory::Interaction);
        };
        Common::PlatformUtil::PlatformSettings = Common::PlatformSettings::LoadBuiltInPlatformSettings();
        Common::ManagerFactories factories;
        factories.Add<Common::InteractionLocker>();
        factories.Add<FeatureManager>();
        factories.Add<BlockDefinitionManager>();
        factories.Add<SnapBlockManager>();
        factories.Add<SnapSystemFacade>();
        factories.Add<ValueFlavourManager>();
        factories.Add<BlockViewFactory>();
        factories.Add<AudioPlaybackEngine>();
        factories.Add<CommentsCache>();
        AddDeveloperTools(factories);
        managers = GetObject().Add<Common::AppManagers>();
        managers->Initialize({}, factories);
        // The instances used from here on are there only after the managers have been initialized.
        FeatureManager::Instance->Enable(Feature::CommentBlocks, Mode::Release);
        DevelopmentSettings::Instance->SetDevSettingsState();
        camera.emplace(*CameraManager::Instance);
        // The share of the tray in the screen's height, 150 / 800 = 0.1875, is the same for every
        // screen, since the tray grows with the height.
        camera->SetEdgeOffsetPercentages(0, 0, 0, trayHeight / 800);
    }
    void Destroyed() override {
        // The managers go first, while the skins are still linked. Then the link is cleared,
        // because `skins` ends with this component. The sound gets an empty function, so it can
        // still be called.
        managers->Dispose();
        CanvasLinks::Current().BlockSkinFactory = nullptr;
        CanvasLinks::Current().PlayInteractionSound = [](std::string_view) {};
    }

    void Update() override {
        auto& keys = Keyboard::Current();
        // While a comment is being edited, letters are text and must not start actions.
        if (dynamic_cast<CommentEditInteraction*>(InteractionLifespan::CurrentInteraction()))
            return;
        if (keys.WentDown(Key('f')))
            camera->CanvasZoomToFit();
        if (keys.WentDown(Key('c')) && !InteractionLifespan::CurrentInteraction())
            ProgrammingCanvasPropertyManager::Instance->MainCanvasView->AddCommentBox();
        // Duplicating, undoing and redoing replace the current interaction, so they wait until it
        // may be interrupted.
        if (!InteractionLifespan::CurrentInteractionIsInterruptable())
            return;
        if (keys.WentDown(Key('d')))
            InteractionLifespan::SetInteraction(std::make_shared<DuplicationInteraction>(nullptr, nullptr));
        bool back = keys.WentDown(Key('z'));
        if (back || keys.WentDown(Key('y'))) {
            // The current interaction ends before the program changes, so it doesn't go on with
            // blocks that an undo takes away. If both keys go down at once, undo wins.
            InteractionLifespan::SetInteraction(nullptr);
            back ? UndoRedoListener::Instance->Undo() : UndoRedoListener::Instance->Redo();
        }
    }

private:
    DefaultBlockSkinFactory skins;
    // Subscribes as soon as this component is constructed, thus before `Created` starts the
    // managers and before the first block gets a view.
    BlockDecorations decorations;
    Ref<Common::AppManagers> managers;
    // Optional, because it needs the instance of `CameraManager` and is therefore made in
    // `Created` and not with the component.
    std::optional<ProgrammingCamera> camera;
};

void FillTray(Object& tray) {
    float x = 20;
    for (auto name : {"Start", "TachoMotorSpeed", "WaitForTime", "CountLoop", "IfSwitch", "SwitchCase", "LoopForever",
                      "TimerRead", "PlusOperator", "LessThanOperator", "End"}) {
        auto definition = BlockDefinitionManager::Instance->GetBlockDefinition(name);
        auto& block = DisplayBlockFactory::CreateDisplayBlock(definition, tray);
        constexpr float scale = 0.65f;
        block.Rect().SetAnchors(Place::Left, Place::Left);
        block.Rect().SetPivot(Place::Left);
        block.Rect().SetLocalScale(scale);
        block.Rect().SetAnchoredPosition({x, 0});
        // The next block starts 20 after the scaled width: a block 200 wide at x = 20 takes 130,
        // so the next one is at 170.
        x += block.Size().x * scale + 20;
        // The block in the tray serves as a template and stays there, while the drag continues
        // with a new block of the same definition.
        block.OnBeginDrag.Add(&block,
                              [definition](Pointer& pointer) { CreateCodingBlockWithDrag(pointer, definition); });
    }
}

PSequence Strip(std::initializer_list<PInstruction> instructions) {
    return {instructions};
}

// Takes the block by value, so the caller's block is left as it was. Each sequence fills one lane,
// in order.
PInstruction With(PInstruction block, std::vector<PSequence> lanes) {
    block.innerSequences = std::move(lanes);
    return block;
}

PCanvas SampleProgram() {
    PCanvas canvas;
    // These blocks are values and are copied into each place, so one variable can appear several
    // times in the program.
    auto motor = PInstruction("TachoMotorSpeed", {0, 75});
    auto wait = PInstruction("WaitForTime", {0.5});
    auto choice = With(PInstruction("IfSwitch", {true}), {Strip({motor, wait}), Strip({motor})});
    canvas.positionedSequences = {
        {Strip({PInstruction("Start"), motor, With(PInstruction("CountLoop", {4}), {Strip({wait, choice})}),
                PInstruction("End")}),
         {0, 0}},
        {Strip({PInstruction("Start"), wait, motor}), {6, -5}},
    };
    canvas.positionedDataBlocks = {{PDataBlock("PlusOperator", {1, 2}), {1, -5}}, {PDataBlock("TimerRead"), {3, -7}}};
    return canvas;
}

} // namespace

void OpenCanvasTrial(World& world) {
    auto& root = CanvasScene::Open(world);
    auto& scene = *root.Parent();
    // Must come before `FillTray` and `CanvasContent::Load`, which use the managers.
    scene.Add<Trial>();
    constexpr Color32 mat{79, 116, 128}, ownBlockMat{106, 99, 133};
    root.FindInChildren<BackgroundHandler>()->SetBackgroundColors(ToColor(mat), ToColor(ownBlockMat));

    auto tray = Node{
        "Tray",
        Canvas(root.FindInChildren<Camera>()),
        Tray(),
        Node{"Color", Stretched(), Image({.color = {0.231f, 0.357f, 0.4f}})},
    };
    tray.Get().Rect().SetPivot(Place::BottomLeft);
    FillTray(tray.Get());
    // Comes after `FillTray`, so that the blocks in the tray get the layer too.
    SetLayerOfAll(tray.Get(), LayerManager::SceneryLayer);
    scene.AddChild(tray.Take());
    CanvasContent::Load(SampleProgram());
    // Comes last, because the program must be loaded before the view can be fitted to it.
    CameraManager::Instance->ZoomToFit();
}

} // namespace Kinetra
