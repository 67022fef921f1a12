/*
 * Runs the programming canvas with a tray of blocks and a few buttons. The buttons are shown
 * first, and the bridge arrives through a callback that calls Open on the component. Open connects
 * the buttons and the bridge's events, builds the tray and only then opens a project, the latest
 * one or a new one. From then on the bridge's events decide which buttons are shown and when the
 * tray is filled again.
 */
#include "ProgramTrial.h"

#include "app/agents/Root.h"
#include "app/blocks/DefaultBlockSkinFactory.h"
#include "app/blocks/ExecutionHighlighter.h"
#include "app/blocks/KinetraBlockOverlayHandler.h"
#include "app/blocks/pickers/AdornerControl.h"
#include "engine/ui/Keyboard.h"
#include "engine/ui/controls/ScrollView.h"
#include "foundation/ui/kit/Kit.h"
#include "qbe/bridge/QBEBridge.h"
#include "qbe/canvas/BackgroundHandler.h"
#include "qbe/canvas/CanvasContent.h"
#include "qbe/canvas/Interactions.h"
#include "qbe/canvas/ProgrammingCanvasView.h"
#include "qbe/views/inputs/BlockArgumentHandler.h"

namespace Kinetra {

using namespace Engine;
using namespace Programming;
using namespace Common::Kit;

namespace {

// Used for the tray itself and for the edge that the camera keeps free, so the two change
// together.
constexpr float trayHeight = 150;

// At the bottom of the screen. Blocks that are dropped there go.
class Tray final : public AbstractBlockDropZone {
public:
    Ref<Object> content;
    Ref<ScrollView> scroll;

    int DropZonePriority() const override { return 10; }
    // A block without a view is passed over, as deleting goes through the view.
    void HandleDrop(const Blocks& blocks, Pointer&) override {
        for (auto& block : blocks)
            if (block->View)
                block->View->DeleteBlock();
    }

    // Throws out the old blocks and lines up new ones from the left. The first loop relies on
    // Destroy lowering the child count at once.
    void Fill(const std::vector<std::string>& names) {
        while (content->ChildCount() > 0)
            content->Child(content->ChildCount() - 1).Destroy();
        float x = 20;
        for (auto& name : names) {
            auto block = BlockHandling::CreateDisplayBlock(name, *content);
            // A name that yields no block is left out and takes up no room.
            if (!block)
                continue;
            constexpr float scale = 0.54f;
            block->Rect().SetAnchors(Place::Left, Place::Left);
            block->Rect().SetPivot(Place::Left);
            block->Rect().SetLocalScale(scale);
            block->Rect().SetAnchoredPosition({x, 0});
            // Size doesn't include the scale, so it is applied here. A block 200 wide takes 108
            // plus a gap of 16: the first stands at 20 and the next at 144.
            x += block->Size().x * scale + 16;
            auto& definition = block->BlockDefinition();
            block->OnBeginDrag.Add(block, [this, block, definition](Pointer& pointer) {
                // Mostly sideways means scrolling, anything steeper pulls out a block. A way of 30
                // across and 10 up scrolls, as 30 is more than 20; with 20 up it isn't more than
                // 40, and a block is made. If none can be made, the drag scrolls after all.
                Vector2 way = pointer.position - pointer.pressPosition;
                bool scrolls = std::abs(way.x) > 2 * std::abs(way.y);
                if (scrolls || !QBEBridge::Instance->BlockHandling->CreateCodingBlockWithDrag(pointer, definition,
                                                                                              &block->GetObject()))
                    Scroll(pointer);
            });
            // Only composite blocks have something to open, so a click on any other does nothing.
            block->OnPointerClick.Add(block, [definition] {
                if (dynamic_cast<ICompositeBlockDefinition*>(definition.get()))
                    BlockHandling::OpenCompositeBlock(definition.get());
            });
        }
        // The content becomes as wide as the row of blocks, including the last gap, which gives
        // the scroll view its range.
        content->Rect().SetSizeDelta({x, 0});
    }

private:
    // Hands over a drag that began on a block. The scroll view has missed its beginning, so both
    // opening steps are called by hand after the target is changed.
    void Scroll(Pointer& pointer) {
        pointer.dragTarget = GetObject();
        scroll->PotentialDrag(pointer);
        scroll->BeginDrag(pointer);
    }
};

class ProgramTrial final : public Component {
public:
    // The bridge is given this object's address, so the skins have to live as long as it uses
    // them.
    DefaultBlockSkinFactory skins;
    // Must stay above the overlays, which are built from it. The adorner control shares it too.
    std::shared_ptr<KinetraParameterLookProvider> looks = std::make_shared<KinetraParameterLookProvider>();
    KinetraBlockOverlayHandler overlays{looks};
    std::optional<ExecutionHighlighter> highlights;
    Ref<Button> run, stop, undo, redo, newBlock, back;

    // What has no button yet has a key: D copies the next strip that is touched, F shows all blocks, C adds a comment.
    void Update() override {
        auto& keys = Keyboard::Current();
        // Letters typed into a field or a comment must not work as keys, and before Open there is
        // no bridge to call.
        if (!bridge || isTyping || dynamic_cast<CommentEditInteraction*>(InteractionLifespan::CurrentInteraction()))
            return;
        if (keys.WentDown(Key('d')))
            bridge->EnterDuplicationMode({}, {});
        if (keys.WentDown(Key('f')))
            bridge->ProgrammingCamera->CanvasZoomToFit();
        // A comment is added only when no other interaction is going on. The other two keys don't
        // ask for that.
        if (keys.WentDown(Key('c')) && !InteractionLifespan::CurrentInteraction())
            ProgrammingCanvasPropertyManager::Instance->MainCanvasView->AddCommentBox();
    }

    // Called once, when the bridge is ready. Events are connected and the tray is built before a
    // project is opened, so that the first change of canvas finds everything in place.
    void Open(QBEBridge& newBridge) {
        bridge = newBridge;
        highlights.emplace();
        if (auto title = GetObject().Parent()->FindChild("Title"))
            title->Destroy();
        // The project is asked for at each press, since it can change and there may be none.
        run->Clicked.Add(this, [this] {
            if (auto project = Project())
                project->StartExecution();
        });
        stop->Clicked.Add(this, [this] {
            if (auto project = Project())
                project->StopExecution();
        });
        // An open value is a step of its own, and none goes back before its end.
        undo->Clicked.Add(this, [this] {
            bridge->CloseActiveAdorner();
            bridge->Undo();
        });
        redo->Clicked.Add(this, [this] {
            bridge->CloseActiveAdorner();
            bridge->Redo();
        });
        newBlock->Clicked.Add(this, [this] {
            auto project = Project();
            if (auto block = project ? project->CreateNewLocalCompositeBlock() : nullptr)
                BlockHandling::OpenCompositeBlock(block.get());
        });
        back->Clicked.Add(this, [this] { bridge->CompositeBlockEditingHandler->EndCompositeBlockEditing(); });

        bridge->OnExecutionStatusChanged.Add(this, [this](ExecutionType, bool isRunning) { ShowState(isRunning); });
        bridge->OnUndoRedoCountChanged.Add(this, [this](std::size_t undoCount, std::size_t redoCount) {
            undo->SetInteractable(undoCount > 0);
            redo->SetInteractable(redoCount > 0);
        });
        // The event carries a block while a composite block is open. Back and the button for a new
        // block share one corner, so exactly one of them is shown.
        bridge->OnCanvasChanged.Add(this, [this](auto& block) {
            back->GetObject().SetActive(block.has_value());
            newBlock->GetObject().SetActive(!block);
            FillTray();
        });
        bridge->BlockHandling->OnRecommendedPaletteChanged.Add(this, [this](auto&) { FillTray(); });
        auto& agents = World::Current().Scene().AddChild("Agents").Add<Root>();
        agents.agents.Add<AdornerControl>(AdornerTemplate, [this] { return AdornerControl(looks); });
        agents.Open<AdornerControl>();
        DeviceInput::Current().TextEditing.Add(this, [this](bool on, Area) { isTyping = on; });

        constexpr Color32 mat{79, 116, 128}, ownBlockMat{106, 99, 133};
        bridge->CanvasHandling().Background->SetBackgroundColors(ToColor(mat), ToColor(ownBlockMat));
        auto& screen = World::Current().Scene().AddChild("Palette");
        screen.Add<Canvas>(CanvasLook{.reference = {1280, 800}});
        auto& bottom = screen.AddChild(Node{
            "Tray", Docked(Place::Bottom, trayHeight), Tray() >> tray, ScrollView({.vertical = false}) >> tray->scroll,
            Node{"Color", Stretched(), Image({.color = Hex(0x3B5B66)})},
            Node{"Blocks",
                 Docked(Place::Left, 0)}}.Take());
        // Found by the name given in the node above. Fill works on this object, so it has to be
        // set before the tray is first filled.
        tray->content = bottom.FindChild("Blocks");
        tray->scroll->SetContent(tray->content.Get());
        // The tray covers 150 of the 800 units of height, a share of 0.1875.
        bridge->ProgrammingCamera->SetEdgeOffsetPercentages(0, 0, 0, trayHeight / 800);

        auto& projects = bridge->ProjectHandler;
        auto latest = LatestProject();
        // A new project is made both when there is no earlier one and when the latest can't be
        // opened.
        if (!latest || !projects.OpenProject(*latest, {}, true))
            StartRoutine(OpenNew(this));
        ShowState(false);
    }

private:
    // One that cannot be opened is still being closed.
    static Routine OpenNew(ProgramTrial* self) {
        Until closed{[self] { return !self->bridge->CanvasHandling().IsClosingProject(); }};
        co_await closed;
        auto& projects = self->bridge->ProjectHandler;
        projects.OpenProject(projects.CreateProject(), {}, false);
    }

    // None after an error that the last one could not go on with.
    std::shared_ptr<ProjectHandle> Project() const { return bridge->ProjectHandler.ActiveProjectHandle(); }

    // Folders without project info are skipped. Of two projects with the same date the one found
    // first stays, and without any project the result is empty.
    std::optional<ProjectInfo> LatestProject() const {
        std::optional<ProjectInfo> latest;
        for (auto& folder : bridge->Context().Persistence->GetUserDefinedProjectFolders()) {
            auto info = bridge->ProjectHandler.GetProjectInfo(folder);
            if (info && (!latest || info->ModificationDate() > latest->ModificationDate()))
                latest.emplace(*info);
        }
        return latest;
    }

    // The order in the tray is the recommended blocks, then the project's own, then a fixed set.
    // Without a project the tray keeps what it has.
    void FillTray() {
        auto project = bridge->CanvasHandling().CurrentProject();
        if (!project)
            return;
        std::vector<std::string> names;
        // The recommended blocks are shown only inside a composite block, not on the main canvas.
        if (!project->IsEditingMainCanvas())
            names = bridge->BlockHandling->GetRecommendedPalette();
        for (auto& name : project->LocalCompositeBlockNames())
            if (CanvasContent::Current().EditedBlockId() != name)
                names.push_back(name);
        for (auto name : {"Start", "TachoMotorSpeed", "WaitForTime", "CountLoop", "IfSwitch", "SwitchCase", "PlaySound",
                          "TimerRead", "PlusOperator", "LessThanOperator", "LoopForever", "End"})
            names.emplace_back(name);
        tray->Fill(names);
    }

    // Run and stop lie on the same spot, so one always has to be hidden.
    void ShowState(bool isRunning) {
        stop->GetObject().SetActive(isRunning);
        run->GetObject().SetActive(!isRunning);
    }

    // Empty until Open, which is why Update asks for it first.
    Ref<QBEBridge> bridge;
    Ref<Tray> tray;
    bool isTyping = false; // somewhere, such as in the log
};

// Each corner counts x from its own side. Two pairs share a place on purpose, run with stop and
// new block with back, and are shown in turn.
Node ProgramTrialTemplate(ProgramTrial& view) {
    auto disc = [](const char* icon, Ref<Button>& button, Vector2 corner, float x, const ButtonColors& colors = {}) {
        return DiscButton(icon, 64, button, Anchored(corner, 64, 64, x, 20), colors);
    };
    return {
        "Program",
        Canvas({.reference = {1280, 800}}),
        disc("ui/icons/play.svg", view.run, Place::TopRight, 20, MainAction),
        disc("ui/icons/halt.svg", view.stop, Place::TopRight, 20, {Paper, Edge, Ink}),
        disc("ui/icons/redo.svg", view.redo, Place::TopRight, 104, {Paper, Edge, Ink}),
        disc("ui/icons/undo.svg", view.undo, Place::TopRight, 180, {Paper, Edge, Ink}),
        disc("ui/icons/add.svg", view.newBlock, Place::TopLeft, 20, {Paper, Edge, Ink}),
        disc("ui/icons/back.svg", view.back, Place::TopLeft, 20, {Paper, Edge, Ink}),
    };
}

} // namespace

// Adds to the scene that is current, so the caller must have opened one.
void OpenProgramTrial(Voxa::IDeviceAddressLookup& addresses) {
    auto& trial = Instantiate(ProgramTrialTemplate, World::Current().Scene());
    // Nothing runs and no block is open at the start, so these two give way to the buttons they
    // share a place with.
    for (auto& button : {trial.back, trial.stop})
        button->GetObject().SetActive(false);
    // The callback holds a Ref to the component, as it may be called after this function has
    // returned.
    CreateQBE({std::make_shared<DefaultPersistence>(), Common::PlatformSettings::LoadBuiltInPlatformSettings(),
               &addresses, &trial.skins},
              [view = Ref(trial)](QBEBridge& bridge) { view->Open(bridge); }, {});
}

} // namespace Kinetra
