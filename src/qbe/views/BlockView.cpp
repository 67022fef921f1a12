/*
 * Keeps the views of blocks in step with the block model: their size, the places where other
 * blocks attach, and the growth of a block dragged out of the palette. `Initialize` must run
 * first, since it links the view to its block. After that, a changed snap point reaches
 * `UpdateSizeForSnapPoint`, which updates the background, and the new size goes through `SetSize`
 * to both the rectangle and the snap system. Instructions, operators and comments differ in how
 * they determine that size.
 */
#include "BlockView.h"

#include "CanvasLinks.h"
#include "ExecutionHighlightManager.h"
#include "engine/core/Clock.h"
#include "engine/ui/Template.h"
#include "foundation/ui/TransformExtensions.h"
#include "qbe/model/BlockModelFactory.h"
#include "qbe/snap/DimensionConsts.h"
#include "qbe/snap/SnapSystemFacade.h"

namespace Programming {

using namespace Engine;

Object& AddAttachPoint(Object& parent, Vector2 place, float x, float y) {
    return parent.AddChild(Node{"Attach point", Anchored(place, 0, 0, x, y)}.Take());
}

// The cast is unchecked: the view must already be linked, and its snap block must be a
// `Programming::Block`.
Block& BlockView::Block() const {
    return static_cast<Programming::Block&>(snapBlockView->SnapBlock());
}

void BlockView::Initialize(ISnapBlockView& view) {
    SetSnapBlockView(view);
    backgroundHandler->Initialize(view.SnapBlock());
}

void BlockView::SetVisualPosition(Vector2 position) {
    Rect().SetWorldPosition({position, Rect().WorldPosition().z});
}

// Resizes nothing itself. It applies the highlighting again with its current source, and the
// overrides call it before they change any size.
void BlockView::UpdateSizeForSnapPoint(const SnapPoint&, const SnapPointDimension&, bool, bool) {
    if (auto& source = Block().HighlightedBy())
        ExecutionHighlightManager::Instance().SetHighlighting(Block(), source);
}

void BlockView::StartSizeAnimation(float paletteSize, std::function<bool()> isOverCanvas) {
    // Scales the block around its middle, where the finger holds it.
    auto& rectangle = backgroundHandler->Rect();
    // The offsets are read before the pivot changes and written back afterwards, so that moving
    // the pivot does not shift the rectangle.
    auto min = rectangle.OffsetMin(), max = rectangle.OffsetMax();
    rectangle.SetPivot(Place::Center);
    rectangle.SetOffsetMin(min);
    rectangle.SetOffsetMax(max);
    StartRoutine(GrowToCanvasSize(this, paletteSize, std::move(isOverCanvas)));
}

Routine BlockView::GrowToCanvasSize(BlockView* self, float begin, std::function<bool()> isOverCanvas) {
    self->SetBackgroundScale(begin);
    // Shared between this routine and the callback, so the flag exists as long as either of them
    // needs it.
    auto ended = std::make_shared<bool>(false);
    auto dragging = SnapSystemFacade::Instance->BlockDraggingEndedCallback.Connect(
        self, [ended](IDropZone*, const ConnectedBlocks&) { *ended = true; });
    // The end of the drag also ends the wait, so a block that is dropped without reaching the
    // canvas still grows to full size.
    Until overCanvas{[ended, isOverCanvas] { return *ended || isOverCanvas(); }};
    co_await NextFrame();
    co_await overCanvas;
    // The duration is proportional to the zoom: if `Percent()` returns 0.5, growing takes 0.1
    // seconds. If it returns 0, the loop is skipped and nothing is divided by zero.
    const float seconds = 0.2f * CanvasLinks::Current().CameraZoom().Percent();
    for (float passed = 0; passed < seconds; passed += Time().DeltaTime()) {
        self->SetBackgroundScale(Lerp(begin, 1.0f, passed / seconds));
        co_await NextFrame();
    }
    // The loop stops before the scale reaches 1, so the final size is set here.
    self->SetBackgroundScale(1);
}

// Scales the block and moves the connected blocks to fit, because the user can attach blocks while this block is still
// growing.
void BlockView::SetBackgroundScale(float scale) {
    backgroundHandler->Rect().SetLocalScale(scale);
    // Starts at the first block of the connected set, so that blocks before this one are
    // positioned too.
    auto& first = BlockSetCalculator::InitialSnapBlockInBlockSet(Block());
    SnapEngineUtil::PositionBlocks(BlockSetCalculator::ConnectedBlockSetFromBlock(first), false);
}

void BlockView::SetSize(Vector2 size) {
    Rect().SetSizeDelta(size);
    snapBlockView->OnBlockResized(size.x, size.y);
}

void BlockViewWithParameters::Initialize(ISnapBlockView& view) {
    BlockView::Initialize(view);
    // Handlers and parameters are matched by index, so there must be at least as many parameters
    // as handlers. The links are set before the size updates below reach the background.
    auto& parameters = Background().ParameterBackgroundHandlers;
    for (std::size_t i = 0; i < parameters.size(); ++i)
        parameters[i]->SnapPoint = Block().Parameters()[i]->Socket;
    NormalFormulaEnvironment environment;
    for (auto& point : Block().SnapPoints)
        if (point->AttachPoint)
            UpdateSizeForSnapPoint(*point, environment.Evaluate(*point), false, false);
    // Needed even after the loop, because a block may have no snap point that leads to a size
    // update.
    UpdateSizeOfBlock();
}

void BlockViewWithParameters::UpdateSizeForSnapPoint(const SnapPoint& point, const SnapPointDimension& dimension,
                                                     bool connected, bool onlyVisual) {
    BlockView::UpdateSizeForSnapPoint(point, dimension, connected, onlyVisual);
    // Only inner points and points that face down affect the size of these blocks.
    if (!point.IsInner() && point.Attributes.PhysicalDirection != PhysicalDirection::Down)
        return;
    Background().UpdatePositionAndSize(point, dimension, connected, onlyVisual);
    UpdateSizeOfBlock();
}

void BlockViewWithParameters::UpdateSizeOfBlock() {
    SetSize(Background().BlockSize());
}

void InstructionBlockView::Initialize(ISnapBlockView& view) {
    // The base class links the view again later, but `ConnectLanes` already needs the block. The
    // lanes must come before the base class, which skips snap points without an attach point.
    SetSnapBlockView(view);
    ConnectLanes();
    BlockViewWithParameters::Initialize(view);
}

// Can run again when the number of lanes changes: existing attach points are reused, missing ones
// are added, and surplus ones are destroyed from the end. Each lane must have a snap point with
// the expected name, because the result of the lookup is used unchecked.
void InstructionBlockView::ConnectLanes() {
    auto count = static_cast<InstructionBlock&>(Block()).InnerCount();
    while (innerAttachPoints.size() < count)
        innerAttachPoints.emplace_back(AddAttachPoint(GetObject(), Place::TopLeft));
    for (; innerAttachPoints.size() > count; innerAttachPoints.pop_back())
        innerAttachPoints.back()->Destroy();
    for (std::size_t lane = 0; lane < count; ++lane)
        Block().GetSnapPointByName(BlockModelFactory::GetInnerStartSnapPointName(lane))->AttachPoint =
            innerAttachPoints[lane];
}

void InstructionBlockView::UpdateSizeOfBlock() {
    BlockViewWithParameters::UpdateSizeOfBlock();
    auto& background = static_cast<InstructionBackgroundHandler&>(Background());
    // Runs after the background has been measured. The flow offset is negated to give the y
    // coordinate relative to the top left corner, where the attach points are anchored.
    for (std::size_t lane = 0; lane < innerAttachPoints.size(); ++lane)
        innerAttachPoints[lane]->Rect().SetAnchoredPosition(
            {background.InnerLeftOffset(), -background.FlowOffset(lane)});
}

void OperatorBlockView::Initialize(ISnapBlockView& view) {
    BlockView::Initialize(view);
    NormalFormulaEnvironment environment;
    // Both sizes are remembered, so a change on one side needs no new evaluation of the other. The
    // block must have two parameters.
    inLeftDims = environment.Evaluate(*Block().Parameters()[0]->Socket);
    inRightDims = environment.Evaluate(*Block().Parameters()[1]->Socket);
    UpdateVisualDimensions();
}

void OperatorBlockView::UpdateSizeForSnapPoint(const SnapPoint& point, const SnapPointDimension& dimension,
                                               bool connected, bool onlyVisual) {
    BlockView::UpdateSizeForSnapPoint(point, dimension, connected, onlyVisual);
    if (&point == Block().Parameters()[0]->Socket)
        inLeftDims = dimension;
    else if (&point == Block().Parameters()[1]->Socket)
        inRightDims = dimension;
    else
        return;
    UpdateVisualDimensions();
}

void OperatorBlockView::UpdateVisualDimensions() {
    using namespace DimensionConsts;
    SetSize({inLeftDims.Total() + inRightDims.Total() + BinaryOperatorMiddleWidth, DataBlockHeight});
    static_cast<OperatorBackgroundHandler&>(BackgroundHandler()).UpdateForInputDimensions(inLeftDims, inRightDims);
    // Centers the output on the middle piece. With inputs 40 and 60 wide and a middle of 20, the
    // block is 120 wide and the output is at 40 + 10 = 50.
    Common::SetAnchoredXPosition(OutputAttachPoint->Rect(), inLeftDims.Total() + BinaryOperatorMiddleWidth / 2);
}

void CommentBlockView::Initialize(ISnapBlockView& view) {
    BlockView::Initialize(view);
    UpdateContent(static_cast<CommentBlock&>(Block()).CommentContent);
}

// The background lays out the text and returns the size it needs. The text stored in the block is
// not changed here.
void CommentBlockView::UpdateContent(const std::string& text) {
    SetSize(static_cast<CommentBlockBackgroundHandler&>(BackgroundHandler()).SetText(text));
}

} // namespace Programming
