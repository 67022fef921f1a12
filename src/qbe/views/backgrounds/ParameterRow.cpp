/*
 * Places the sockets of a block in a row from left to right and derives the block's size from the
 * row. Each parameter keeps its last known size, so when one of them changes, the whole row can be
 * placed again and the piece after the last socket moved up to it. Subclasses adapt this by
 * supplying other measures. The paper of a comment has no sockets and is sized from its text.
 */
#include "ParameterRow.h"

#include "foundation/ui/TransformExtensions.h"
#include "qbe/snap/DimensionConsts.h"
#include "qbe/views/inputs/LiteralInput.h"

namespace Programming {

using namespace DimensionConsts;

// The left neighbour must already be in place, and the socket must move before the gap is
// measured. With center 100, socket width 40 and a neighbour covering 0 to 30, the socket starts
// at 80 and the stretch piece is 50 wide.
void InstructionParameterBackgroundHandler::SetPosition(float center) {
    auto &socket = ParameterImage->Rect(), &left = LeftNeighbour->Rect(), &stretch = LeftStretchImage->Rect();
    Common::SetAnchoredXPosition(socket, center - socket.Width() / 2);
    float begin = left.AnchoredPosition().x + left.Width();
    Common::SetAnchoredXPosition(stretch, begin);
    Common::SetSizeDeltaWidth(stretch, socket.AnchoredPosition().x - begin);
}

float InstructionParameterBackgroundHandler::RightEnd() const {
    auto& socket = ParameterImage->Rect();
    return socket.AnchoredPosition().x + socket.Width();
}

void BackgroundHandlerWithParameters::AddParameter(InstructionParameterBackgroundHandler& parameter) {
    // Parameters must be added from left to right, because each one is tied to the socket that was
    // last in the list before it.
    parameter.LeftNeighbour = ParameterBackgroundHandlers.empty()
                                  ? &*ParameterOrigin
                                  : &ParameterBackgroundHandlers.back()->ParameterImage->GetObject();
    ParameterBackgroundHandlers.emplace_back(parameter);
}

void BackgroundHandlerWithParameters::Initialize(ISnapBlock&) {
    UpdateStretch();
}

float BackgroundHandlerWithParameters::RowWidth() const {
    float width = 0;
    for (auto& parameter : ParameterBackgroundHandlers)
        width += parameter->Dimension.Total();
    // A row without parameters also gets this width.
    return width > 0 ? width : 2 * UnitSize.x;
}

BackgroundHandlerWithParameters::Measures BackgroundHandlerWithParameters::RowMeasures() const {
    return {ParameterBaseOffset, UnitSize.x, 0};
}

void BackgroundHandlerWithParameters::UpdatePositionAndSize(const SnapPoint& point, const SnapPointDimension& dimension,
                                                            bool, bool) {
    auto [x, halfWidth, shift] = RowMeasures();
    for (auto& parameter : ParameterBackgroundHandlers) {
        auto& size = parameter->Dimension;
        if (parameter->SnapPoint == &point)
            size = dimension;
        else if (!size.Valid)
            size = {halfWidth, halfWidth, 0};
        // `shift` moves the socket but not `x`, so it does not add up along the row. With start
        // 10, shift -5, totals 100 and 60, and `Side1` 50 and 30, the centers are 55 and 135.
        parameter->SetPosition(x + size.Side1 + shift);
        x += size.Total();
    }
    UpdateStretch();
}

void BackgroundHandlerWithParameters::SetPaletteSize() {
    bool isSingle = ParameterBackgroundHandlers.size() == 1;
    auto measures = RowMeasures();
    float half = isSingle ? UnitSize.x : PaletteMultiParamWidth, x = isSingle ? measures.start + measures.shift : 0;
    for (auto& parameter : ParameterBackgroundHandlers) {
        parameter->SetPosition(x + half);
        x += 2 * half;
    }
    UpdateStretch();
}

void BackgroundHandlerWithParameters::UpdateStretch() {
    auto& left = LeftImage->Rect();
    auto& parameters = ParameterBackgroundHandlers;
    // `RightEnd` is relative to `ParameterOrigin`, so the position of the origin is added.
    Common::SetLeftOffset(RightStretchImage->Rect(), parameters.empty() ? left.AnchoredPosition().x + left.Width()
                                                                        : ParameterOrigin->Rect().AnchoredPosition().x +
                                                                              parameters.back()->RightEnd());
}

void BackgroundHandlerWithParameters::CollectGhostSources(GhostSources& sources) const {
    BlockViewBackgroundHandler::CollectGhostSources(sources);
    for (auto input : GetObject().FindAllInChildren<LiteralInput>())
        input->CollectGhostSources(sources);
}

Engine::Vector2 InstructionBackgroundHandler::BlockSize() const {
    int roundEnds = BlockShape == BlockShape::Pill                                     ? 2
                    : BlockShape == BlockShape::Start || BlockShape == BlockShape::End ? 1
                                                                                       : 0;
    float end = ParameterBackgroundHandlers.empty() ? TriggerPadding : TriggerWithParameterPadding;
    return {WidthOfParameters() + InstructionPadding + RightConnectorWidth + static_cast<float>(roundEnds) * end,
            2 * UnitSize.y};
}

float InstructionBackgroundHandler::InnerLeftOffset() const {
    // Uses `RowWidth` because `WidthOfParameters` may already include the lanes that begin here.
    return RowWidth() + InstructionPadding;
}

float InstructionBackgroundHandler::FlowOffset(std::size_t) const {
    // Half of the height that `BlockSize` returns, whatever the lane.
    return UnitSize.y;
}

BackgroundHandlerWithParameters::Measures RegularDataBlockBackgroundHandler::RowMeasures() const {
    return {DataBlockParameterBaseOffset, DataBlockUnitSize.x, -5};
}

Engine::Vector2 CommentBlockBackgroundHandler::SetText(std::string text) {
    constexpr float widest = 300;
    constexpr Engine::Vector2 border{40, 56};
    Text->SetText(std::move(text));
    auto& rectangle = Text->Rect();
    // The width must be set first, since the height of wrapped text depends on it. A text that
    // prefers 500 is limited to 300, which makes the paper 340 wide.
    rectangle.SetSize({std::min(Text->PreferredWidth(), widest), 0});
    rectangle.SetSize({rectangle.Width(), Text->PreferredHeight()});
    return rectangle.Size() + border;
}

} // namespace Programming
