/*
 * Builds the view of a block in a fixed order: the background, the view component that fits the
 * block's shape, the literal inputs, and last the outer view of the snap system, which takes over
 * the finished content. On the way, the snap points and parameter sockets of the model receive
 * their attach points, so model and picture refer to the same objects. `Initialize` registers
 * `CreateView` for other code and passes block events on to existing views. `InitiateBlockDrag`
 * takes the same path and then sends the new block the pointer events of a press and a drag.
 */
#include "BlockViewFactory.h"

#include "CanvasLinks.h"
#include "ExecutionHighlightManager.h"
#include "SnapBlockView.h"
#include "SwitchCaseBlockView.h"
#include "backgrounds/BlockBackgroundFactory.h"
#include "engine/ui/Template.h"
#include "foundation/logging/Log.h"
#include "inputs/HelpInvoker.h"
#include "inputs/LiteralInput.h"
#include "inputs/OutputDisplay.h"
#include "qbe/model/BlockDefinitionManager.h"
#include "qbe/model/BlockEvents.h"
#include "qbe/model/BlockModelFactory.h"
#include "qbe/persistence/ProjectLinks.h"
#include "qbe/snap/SnapSystemFacade.h"

namespace Programming {

using namespace Engine;

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.BlockViewFactory");

namespace {

// Null until a color is set or `GhostMaterial` is first called.
MaterialPtr ghostMaterial;

// Plays the app's sounds for the events of the snap system.
class SnapSoundRepo final : public ISnapSoundRepo {
public:
    void PlaySound(std::string_view key) override {
        static constexpr std::pair<std::string_view, const char*> clips[]{
            {"Grab", "ui_block_drag_from_toolbox"},
            {"Delete", "ui_block_delete"},
            {"Snap", "ui_block_connect_rev1"},
            {"Drop", "ui_block_drop_on_canvas"},
            {"EnableTrigger", "TriggerOn"},
            {"DisableTrigger", "TriggerOn"},
            {"Duplicate", "ui_duplicate"},
            {"Undo", "ui_undo"},
            {"Redo", "ui_redo"},
        };
        // A key that is not in the table plays nothing.
        for (auto& [name, clip] : clips)
            if (name == key)
                CanvasLinks::Current().PlayInteractionSound(clip);
    }
};

// The cast is unchecked. The caller must know from the block's shape that `background` really is a
// `Background`, otherwise the behavior is undefined.
template <class View, class Background>
View& AddView(Object& content, BlockViewBackgroundHandler& background) {
    return content.Add<View>(static_cast<Background&>(background));
}

BlockView& AddInstructionView(Object& content, const Block& block, BlockViewBackgroundHandler& background) {
    // Gives a flow snap point its attach point, at the height that the background reports as
    // `FlowOffset(0)`. If the block has no point of that name, no object is added.
    auto bind = [&](std::string_view name, Vector2 corner, float x) {
        if (auto point = block.GetSnapPointByName(name))
            point->AttachPoint = AddAttachPoint(content, corner, x,
                                                static_cast<InstructionBackgroundHandler&>(background).FlowOffset(0));
    };
    auto shape = block.Definition()->Shape();
    bind(BlockModelFactory::FlowInSnapPointName, Place::TopLeft, 0);
    constexpr float tongue = 14;
    if (HasFlowOutSnapPoint(shape))
        bind(BlockModelFactory::FlowOutSnapPointName, Place::TopRight, tongue);
    // Must come before the general case, which would give a switch the plain
    // `InstructionBlockView`.
    if (shape == BlockShape::SwitchCase)
        return AddView<SwitchCaseInstructionBlockView, SwitchCaseInstructionBackgroundHandler>(content, background);
    return AddView<InstructionBlockView, InstructionBackgroundHandler>(content, background);
}

// Adds the display for the current value of a reporter, which is drawn behind the reporter.
BlockOverlayContainer AddOutputDisplay(DataBlock& block, Object& attachPoint) {
    Ref<OutputDisplay> display;
    auto& object = attachPoint.AddChild(
        Node{"Output", Hidden, Anchored(Place::Center, 120, 62, 0, 0, Place::Bottom), OutputDisplay() >> display}
            .Take());
    // The model and the overlay entry both refer to this one display, which lives under the attach
    // point.
    block.OutputDisplay = display;
    return {object, BlockOverlayType::Output, {}, display};
}

// The kind of background decides the kind of view: an operator background leads to an
// `OperatorBlockView` with its output at the top left, and another background to a parameter row
// with its output at the top.
BlockView& AddReporterView(Object& content, DataBlock& block, BlockViewBackgroundHandler& background,
                           std::vector<BlockOverlayContainer>& overlays) {
    auto operatorBackground = dynamic_cast<OperatorBackgroundHandler*>(&background);
    auto& output = AddAttachPoint(content, operatorBackground ? Place::TopLeft : Place::Top);
    // Siblings are drawn in order. As the first one, the attach point keeps its child, the output
    // display, behind the rest of the content.
    output.SetAsFirstSibling();
    block.GetTopSnapPoint()->AttachPoint = output;
    overlays.push_back(AddOutputDisplay(block, output));
    if (operatorBackground) {
        auto& view = content.Add<OperatorBlockView>(*operatorBackground);
        view.OutputAttachPoint = output;
        return view;
    }
    return AddView<BlockViewWithParameters, BackgroundHandlerWithParameters>(content, background);
}

// Gives each parameter an input field for its literal value. An operator has two places, left and
// right, while other blocks have one for each parameter background. A background of neither kind
// gets no fields.
void AddLiterals(const Block& block, BlockViewBackgroundHandler& background,
                 std::vector<BlockOverlayContainer>& overlays) {
    std::vector<Object*> attachPoints;
    if (auto operatorBackground = dynamic_cast<OperatorBackgroundHandler*>(&background))
        for (auto& input : {operatorBackground->LeftInput, operatorBackground->RightInput})
            attachPoints.push_back(&AddAttachPoint(input->GetObject(), Place::Bottom));
    else if (auto row = dynamic_cast<BackgroundHandlerWithParameters*>(&background))
        for (auto& parameter : row->ParameterBackgroundHandlers)
            attachPoints.push_back(&*parameter->AttachPoint);
    // Attach points and parameters are matched by index, so both must be in the same order: for an
    // operator, index 0 is the left input and index 1 the right one. The block needs at least as
    // many parameters as there are attach points.
    for (std::size_t i = 0; i < attachPoints.size(); ++i) {
        auto& parameter = *block.Parameters()[i];
        parameter.Socket->AttachPoint = attachPoints[i];
        Ref<LiteralInput> input;
        // The touch area is larger than the visible field, so that a tap may miss it by a little.
        auto& object = attachPoints[i]->AddChild(
            Node{"Value", Anchored(Place::Center, 150, 85, 0, 0, Place::Top), LiteralInput() >> input}.Take());
        input->SetParameter(parameter);
        overlays.push_back({object, BlockOverlayType::Literal, input->Handle()});
    }
}

} // namespace

void BlockViewFactory::Initialize(const Common::ManagerBundle*) {
    auto& snapping = SnapSystemConfiguration::Current();
    snapping.SnapSoundRepo = std::make_shared<SnapSoundRepo>();
    snapping.SnapDistanceLimit = {0.8f, 0.7f};
    snapping.DisallowMiddleSnapWhenAroundSnappable = false;
    snapping.SpecialCaseStripEndsWhenAroundSnapping = true;

    ProjectLinks::Current().CreateBlockView = [](auto& block, auto& world) -> ISnapBlockView& {
        return CreateView(block, world).SnapBlockView();
    };
    // A block without a view is skipped. An empty color means that the signal color is reset.
    BlockEvents::Instance().SignalColorChanged.Add(this, [](InstructionBlock& block, std::optional<Color> color) {
        auto view = block.View ? dynamic_cast<BlockView*>(block.View->ContentView()) : nullptr;
        if (view && color)
            view->BackgroundHandler().SetSignalColor(*color);
        else if (view)
            view->BackgroundHandler().ResetSignalColor();
    });
    // Only records the change. The block looks different after the next `UpdateExecutionVisuals`.
    BlockEvents::Instance().HighlightingChanged.Add(
        this, [](Block& block, const std::optional<HighlightingSource>& source) {
            ExecutionHighlightManager::Instance().SetHighlighting(block, source);
        });
    BlockEvents::Instance().CommentChanged.Add(this, [](CommentBlock& block) {
        if (auto view = block.View ? dynamic_cast<CommentBlockView*>(block.View->ContentView()) : nullptr)
            view->UpdateContent(block.CommentContent);
    });
}

// Replaces the material instead of changing it, so a pointer that was copied from `GhostMaterial`
// earlier keeps the old color.
void BlockViewFactory::SetBlockGhostColor(Color color) {
    ghostMaterial = std::make_shared<Material>(Material{Material::Kind::Ghost, {}, {{"_GhostColor", color}}});
}

const MaterialPtr& BlockViewFactory::GhostMaterial() {
    // The default is black with an alpha of 75 / 255, about 0.29.
    if (!ghostMaterial)
        SetBlockGhostColor({0, 0, 0, 75 / 255.0f});
    return ghostMaterial;
}

BlockView& BlockViewFactory::CreateView(const std::shared_ptr<Block>& block, SnapBlockWorld& world) {
    auto& definition = block->Definition();
    auto content = std::make_unique<Object>("View");
    // With anchors and pivot at the top left, the content keeps that corner in place and grows to
    // the right and downwards when its size changes.
    content->Rect().SetAnchors(Place::TopLeft, Place::TopLeft);
    content->Rect().SetPivot(Place::TopLeft);
    auto [background, overlays] = BlockBackgroundFactory::CreateBlockBackground(*definition, *content);
    auto reporter = dynamic_cast<DataBlock*>(block.get());
    bool isComment = definition->Shape() == BlockShape::Comment;
    // What is neither a comment nor a reporter is treated as an instruction. The background from
    // the factory must match this choice, because `AddInstructionView` casts it without a check.
    auto& view = isComment  ? content->Add<CommentBlockView>(background)
                 : reporter ? AddReporterView(*content, *reporter, background, overlays)
                            : AddInstructionView(*content, *block, background);
    content->Add<HelpInvoker>(definition->TypeName());
    if (!isComment) {
        AddLiterals(*block, background, overlays);
        BlockOverlay::Instance().AnnounceBlockOverlay(definition, false, std::move(overlays));
    }
    // Has to be the last step, since it gives `content` away. The object itself is not copied, so
    // `view` still refers to the component inside it.
    SnapSystemViewFactory::CreateSnapBlockView(std::move(content), block, world);
    return view;
}

BlockView* BlockViewFactory::CreateBlockViewOnCanvas(const std::shared_ptr<BlockDefinition>& definition,
                                                     SnapBlockWorld& world) {
    // Checks before the model is created, so a refused definition leaves no block behind.
    if (CanCreateCodingBlock(*definition))
        return &CreateView(BlockModelFactory::CreateBlock(definition), world);
    log.Warn("Block: ", definition->TypeName(), " is not allowed to be created on main canvas");
    return nullptr;
}

// Other canvases accept every definition. The main canvas refuses those whose type name is found
// among the setting blocks of custom blocks.
bool BlockViewFactory::CanCreateCodingBlock(const BlockDefinition& definition) {
    return !CanvasLinks::Current().IsEditingMainCanvas() ||
           !BlockDefinitionManager::Instance->GetCompositeBlockSettingBlockDefinition(definition.TypeName());
}

BlockView* BlockViewFactory::InitiateBlockDrag(const std::shared_ptr<BlockDefinition>& definition, Pointer& pointer) {
    auto view = CreateBlockViewOnCanvas(definition, *SnapBlockManager::Instance);
    if (!view)
        return nullptr;
    auto& object = *view->SnapBlockView().RootObject();
    auto& rectangle = object.Rect();
    // Puts the middle of the block under the finger.
    rectangle.SetWorldPosition({CanvasLinks::Current().PixelsToWorld(pointer.position), rectangle.WorldPosition().z});
    // Moves the block left by half its width and up by half its height. For example, a block of
    // 200 by 100 moves by -100 and 50.
    rectangle.SetAnchoredPosition(rectangle.AnchoredPosition() + rectangle.Size() * Vector2{-0.5f, 0.5f});
    // The press starts here, so the distance already dragged is zero, and the later events of this
    // pointer go to the new block instead of the object that was touched.
    pointer.pressPosition = pointer.position;
    pointer.dragging = true;
    pointer.dragTarget = pointer.pressed = pointer.under = object;
    // The order is that of a real touch: the press, the possible drag, then its beginning. The
    // targets above must be set before.
    Send(&object, &IPointerDown::PointerDown, pointer);
    Send(&object, &IPotentialDrag::PotentialDrag, pointer);
    Send(&object, &IBeginDrag::BeginDrag, pointer);
    return view;
}

} // namespace Programming
