/*
 * Arranges blocks with several lanes, one below the other. Each lane remembers the snap point
 * found by `ConnectLanes`, and updates for that point change the lane's `innerDim`. Offsets, width
 * and height of the whole block are computed from these dimensions, and `UpdateStretch` places the
 * lanes accordingly. Switch blocks can also insert and remove lanes, after which `ArrangeLanes`
 * has to choose pictures and buttons anew.
 */
#include "LaneBackgrounds.h"

#include "BackgroundTemplates.h"
#include "foundation/ui/TransformExtensions.h"
#include "qbe/model/BlockModelFactory.h"
#include "qbe/snap/DimensionConsts.h"
#include "qbe/views/inputs/LiteralInput.h"

namespace Programming {

using namespace DimensionConsts;
using namespace Common;

// `leftWidth` is how much shorter this lane is than the block's common lane width. With a simple
// form of 40 and a difference of 60, the right end becomes 100 wide and the extended form replaces
// the simple one. At 0 or less, the simple form is shown.
void InnerLane::SetLeftWidth(float leftWidth) {
    SetSizeDeltaWidth(RightEnd->Rect(), SimpleForm->Rect().Width() + leftWidth);
    HideOnCanvas(*SimpleForm, leftWidth > 0);
    HideOnCanvas(*ExtendedForm, leftWidth <= 0);
}

void LanesBackgroundHandler::Initialize(ISnapBlock& block) {
    // Lanes need their snap points first, because `UpdatePositionAndSize` finds the lane of an
    // update by comparing addresses.
    ConnectLanes(block);
    InstructionBackgroundHandler::Initialize(block);
}

void LanesBackgroundHandler::ConnectLanes(const ISnapBlock& block) {
    for (std::size_t lane = 0; lane < lanes.size(); ++lane)
        lanes[lane]->innerSnapPoint = block.GetSnapPointByName(BlockModelFactory::GetInnerStartSnapPointName(lane));
}

// Adds up what lies between neighboring lanes: the space below one, the air, and the space above
// the next. If `Side2` of the first lane is 50 and `Side1` of the second is 60, the second lies
// 110 plus `InnerAir` below the first. The first is always at `UnitSize.y`.
float LanesBackgroundHandler::FlowOffset(std::size_t lane) const {
    float offset = UnitSize.y;
    for (std::size_t i = 1; i <= lane; ++i)
        offset += lanes[i - 1]->innerDim.Side2 + InnerAir + lanes[i]->innerDim.Side1;
    return offset;
}

float LanesBackgroundHandler::InnerWidth() const {
    float width = 0;
    for (auto& lane : lanes)
        width = MaxWithGapMinimum(lane->innerDim.Depth, width, MinimumLaneStretch);
    return std::max(width, DefaultEmptyInnerWidth);
}

float LanesBackgroundHandler::BlockWidth() const {
    return RowWidth() + measures.middle + InnerWidth() + measures.right + RightConnectorWidth;
}

float LanesBackgroundHandler::BlockHeight() const {
    // Needs at least one lane, because `size() - 1` would wrap around for an empty list.
    return FlowOffset(lanes.size() - 1) + UnitSize.y;
}

void LanesBackgroundHandler::UpdatePositionAndSize(const SnapPoint& point, const SnapPointDimension& dimension,
                                                   bool connected, bool) {
    if (point.IsInner() && point.IsKnob())
        for (auto& lane : lanes)
            if (lane->innerSnapPoint == &point) {
                lane->innerDim = dimension;
                HideOnCanvas(lane->emptyInnerPlaceholder->GetObject(), connected);
            }
    InstructionBackgroundHandler::UpdatePositionAndSize(point, dimension, connected, false);
}

void LanesBackgroundHandler::SetPaletteSize() {
    InstructionBackgroundHandler::SetPaletteSize();
    // On the canvas, the head ends with a corner that leads to the first post. In the palette, it ends with a straight
    // edge, because a single picture (`PaletteInner`) shows all lanes there.
    RightStretchImage->SetSpriteID(BlockSkinSpriteID::InstructionBottom);
    SetBottomOffset(RightStretchImage->Rect(), 0);
    for (auto& lane : lanes)
        lane->GetObject().SetActive(false);
    PaletteInner->SetActive(true);
}

void LanesBackgroundHandler::UpdateStretch() {
    InstructionBackgroundHandler::UpdateStretch();
    float head = RowWidth() + InstructionPadding, width = InnerWidth(), top = 0, height = BlockHeight(), flow = 0;
    SetSizeDeltaWidth(LeftPart->Rect(), head);
    for (std::size_t i = 0; i < lanes.size(); ++i) {
        auto& lane = *lanes[i];
        flow = FlowOffset(i);
        // Each lane reaches from the end of the previous one to `UnitSize.y` below its own flow
        // line. If `UnitSize.y` were 50 and the flow offsets 50 and 200, the height would be 250,
        // the first lane would cover 0 to 100 from the top, and the second 100 to 250.
        lane.Rect().SetOffsetMin({head, height - flow - UnitSize.y});
        lane.Rect().SetOffsetMax({0, -top});
        lane.SetLeftWidth(width - lane.innerDim.Depth);
        top = flow + UnitSize.y;
    }
}

void LanesBackgroundHandler::CollectGhostSources(GhostSources& sources) const {
    InstructionBackgroundHandler::CollectGhostSources(sources);
    for (auto& lane : lanes)
        sources.push_back(&*lane->emptyInnerPlaceholder);
}

IfElseInstructionBackgroundHandler::IfElseInstructionBackgroundHandler()
    : LanesBackgroundHandler({IfElseMiddleWidth, IfElseRightWidth}) {}

SwitchCaseInstructionBackgroundHandler::SwitchCaseInstructionBackgroundHandler()
    : LanesBackgroundHandler({SwitchCaseMiddleWidth, SwitchCaseRightWidth}) {}

// The new lane isn't linked to a snap point here, which is the task of `ConnectLanes`. Since that
// goes by index, lanes behind the new one need new links too.
InnerLane& SwitchCaseInstructionBackgroundHandler::InsertLane(std::size_t index, const BlockDefinition& definition) {
    auto built = SwitchCaseLaneTemplate();
    auto& lane = built.view;
    auto& object = laneParent->AddChild(built.Take());
    // Keeps the order of the objects equal to the order in `lanes`.
    object.SetSiblingIndex(index);
    lanes.insert(lanes.begin() + static_cast<std::ptrdiff_t>(index), lane);
    // Starts with the size of an empty lane, so that offsets and widths can be computed before the
    // first update.
    lane.innerDim = {UnitSize.y, UnitSize.y, DefaultEmptyInnerWidth};
    for (auto image : object.FindAllInChildren<BlockSkinSetting>(Engine::Inactive::Include)) {
        // `Paint` sets the block's own color and material, and `Add` then puts the current tint
        // and colors on top. In the reverse order, the new lane would lose them.
        image->Paint(definition);
        Add(*image);
    }
    return lane;
}

void SwitchCaseInstructionBackgroundHandler::RemoveLane(std::size_t index) {
    auto& lane = lanes.at(index)->GetObject();
    // The pieces leave the lists before the lane is destroyed, so that later recoloring doesn't
    // reach dead images.
    for (auto image : lane.FindAllInChildren<BlockSkinSetting>(Engine::Inactive::Include))
        Remove(*image);
    lanes.erase(lanes.begin() + static_cast<std::ptrdiff_t>(index));
    lane.Destroy();
}

void SwitchCaseInstructionBackgroundHandler::ArrangeLanes() {
    using enum BlockSkinSpriteID;
    for (std::size_t i = 0; i < lanes.size(); ++i) {
        auto& lane = *lanes[i];
        bool isFirst = i == 0, isLast = i + 1 == lanes.size();
        // The first lane takes precedence for pictures, so a single lane looks like a top one.
        // Inputs, default icon and buttons depend on `isLast` instead. With three lanes, the first
        // two have an input, and the third has the default icon and, below the maximum count, the
        // add button.
        lane.LeftImage->SetSpriteID(isFirst ? SwitchCaseLeftTop : isLast ? SwitchCaseLeftBottom : SwitchCaseLeftCenter);
        lane.SimpleImage->SetSpriteID(isFirst  ? SwitchCaseRightTop
                                      : isLast ? SwitchCaseRightBottom
                                               : SwitchCaseRightCenter);
        lane.ExtendedImage->SetSpriteID(isFirst  ? SwitchCaseRightTopExtendEnd
                                        : isLast ? SwitchCaseRightBottomExtendedEnd
                                                 : SwitchCaseRightCenterExtendEnd);
        lane.laneInputParameter->GetObject().SetActive(!isLast);
        lane.DefaultIcon->SetActive(isLast);
        lane.removeLaneButton->GetObject().SetActive(!isLast && lanes.size() > SwitchCaseMinimumLaneCount);
        lane.addLaneButton->GetObject().SetActive(isLast && lanes.size() < SwitchCaseMaximumLaneCount);
    }
}

} // namespace Programming
