/*
 * Sizes backgrounds that surround a single lane. An update for the inner knob stores the lane's
 * length and height in `innerDimensions`, and the width methods and `UpdateStretch` overrides
 * derive the pieces from it. Loops raise their roof for high blocks, whereas context blocks resize
 * a frame and a track above and below the lane. The palette look uses a lane without length.
 */
#include "EnclosingBackgrounds.h"

#include "foundation/ui/TransformExtensions.h"
#include "qbe/snap/DimensionConsts.h"

namespace Programming {

using namespace DimensionConsts;
using namespace Common;

namespace {

// The lane height at which the roof stays in its normal place.
constexpr float RowHeight = 2 * UnitSize.y;

} // namespace

void EnclosingBackgroundHandler::UpdatePositionAndSize(const SnapPoint& point, const SnapPointDimension& dimension,
                                                       bool connected, bool) {
    if (point.IsInner() && point.IsKnob()) {
        // A `Side1` of `UnitSize.y` gives exactly `RowHeight`. The values are stored before the
        // base class handles the update, so that sizes derived from them are up to date.
        innerDimensions = {dimension.Depth, UnitSize.y + dimension.Side1};
        auto& placeholder = emptyInnerPlaceholderImage->GetObject();
        // Subtracts the left inset from the lane's length: a depth of 200 and an inset of 10 give
        // a width of 190.
        SetSizeDeltaWidth(placeholder.Rect(), dimension.Depth - placeholder.Rect().OffsetMin().x);
        HideOnCanvas(placeholder, connected);
    }
    InstructionBackgroundHandler::UpdatePositionAndSize(point, dimension, connected, false);
}

void EnclosingBackgroundHandler::SetPaletteSize() {
    innerDimensions = {0, RowHeight};
    HideOnCanvas(emptyInnerPlaceholderImage->GetObject(), true);
    InstructionBackgroundHandler::SetPaletteSize();
}

Engine::Vector2 EnclosingBackgroundHandler::BlockSize() const {
    return InstructionBackgroundHandler::BlockSize() + Engine::Vector2{0, EnclosingTopHeight};
}

// There is only one lane, so its index doesn't matter.
float EnclosingBackgroundHandler::FlowOffset(std::size_t) const {
    return UnitSize.y + EnclosingTopHeight;
}

void EnclosingBackgroundHandler::CollectGhostSources(GhostSources& sources) const {
    InstructionBackgroundHandler::CollectGhostSources(sources);
    sources.push_back(&*emptyInnerPlaceholderImage);
}

float StretchableEnclosingInstructionBackgroundHandler::WidthOfParameters() const {
    return RowWidth() + innerDimensions.x + EnclosingInstructionRightWidth;
}

float StretchableEnclosingInstructionBackgroundHandler::LeftPartWidth() const {
    return RowWidth() + InstructionPadding + RightConnectorWidth;
}

void StretchableEnclosingInstructionBackgroundHandler::UpdateStretch() {
    EnclosingBackgroundHandler::UpdateStretch();
    // The left part's width is also the inner part's left offset, so the two meet without a gap.
    // Change both together.
    SetSizeDeltaWidth(LeftPart->Rect(), LeftPartWidth());
    SetLeftOffset(InnerPart->Rect(), LeftPartWidth());
    LiftRoof();
}

void StretchableEnclosingInstructionBackgroundHandler::LiftRoof() {
    // The offset is 0 for a lane of normal height and negative for a higher one: blocks that need
    // 30 more than `RowHeight` give -30, which moves the top edge up by 30.
    SetTopOffset(Rect(), RowHeight - innerDimensions.y);
}

float LoopForeverInstructionBackgroundHandler::LeftPartWidth() const {
    return EnclosingInstructionRightWidth + InstructionPadding;
}

float LoopForeverInstructionBackgroundHandler::InnerLeftOffset() const {
    return LeftPartWidth() - InstructionPadding;
}

// Replaces the stretching of the other loops instead of extending it, and so has to call
// `LiftRoof` itself.
void LoopForeverInstructionBackgroundHandler::UpdateStretch() {
    // Fits the length of the roof to the lane below it. In the palette, the lane has no length, so the roof gets the
    // length `shortRoof`.
    constexpr float shortRoof = 27, roofOffset = 9, postWidth = 29;
    auto& roof = TopInnerRight->Rect();
    // The roof is placed from the right: a right part of 80 and a stretch of 20 put it at -100,
    // and the post then stands at -71. A lane of 200 gives a roof of 191.
    SetAnchoredXPosition(roof, -RightPart->Rect().Width() - RightStretchImage->Rect().Width());
    SetSizeDeltaWidth(roof, innerDimensions.x == 0 ? shortRoof : innerDimensions.x - roofOffset);
    SetAnchoredXPosition(RightVerticalStretch->Rect(), roof.AnchoredPosition().x + postWidth);
    HideOnCanvas(*RightVerticalStretch, innerDimensions.y <= RowHeight);
    LiftRoof();
}

float ContextVariantInstructionBackgroundHandler::WidthOfParameters() const {
    return RowWidth() + innerDimensions.x + ContextblockExtraLeftWidth + EnclosingInstructionRightWidth;
}

float ContextVariantInstructionBackgroundHandler::LeftPartWidth() const {
    return RowWidth() + InstructionPadding + ContextblockExtraLeftWidth + ContextblockExtraLeftWidthSmall;
}

float ContextVariantInstructionBackgroundHandler::InnerLeftOffset() const {
    return RowWidth() + ContextblockExtraLeftWidth;
}

void ContextVariantInstructionBackgroundHandler::UpdatePositionAndSize(const SnapPoint& point,
                                                                       const SnapPointDimension& dimension,
                                                                       bool connected, bool onlyVisual) {
    if (point.IsInner() && point.IsKnob()) {
        constexpr float border = ContextblockGradientBorderSize, head = RowHeight - 2;
        // With a `Side1` of `UnitSize.y`, the top part is just as high as the border, and higher
        // blocks add their excess. The bottom part never gets lower than the border.
        float top = dimension.Side1 - UnitSize.y + border;
        float bottom = std::max(dimension.Side2 - UnitSize.y - border / 2, border);
        // Leaves room for the value fields below the enclosed blocks.
        if (connected && dimension.Side2 > UnitSize.y)
            bottom += EnclosingTopHeight;
        for (auto part : {&TopLeft, &TopInner})
            SetSizeDeltaHeight((*part)->Rect(), top);
        for (auto part : {&BottomLeft, &BottomInner})
            SetSizeDeltaHeight((*part)->Rect(), bottom);

        auto& track = ContextTrack->Rect();
        // The track covers both frame parts and the row between them. Its height has to be set
        // before the upper stretch piece, which gets what remains above the bottom part.
        track.SetSizeDelta({dimension.Depth + 20, bottom + top + head});
        SetAnchoredYPosition(track, dimension.Side1 - UnitSize.y - 1);
        SetSizeDeltaHeight(MiddleBottomTrackStretch->Rect(), bottom);
        SetSizeDeltaHeight(MiddleTopTrackStretch->Rect(), track.Height() - bottom - ContextblockBottomBorder);
    }
    EnclosingBackgroundHandler::UpdatePositionAndSize(point, dimension, connected, onlyVisual);
}

void ContextVariantInstructionBackgroundHandler::SetPaletteSize() {
    // Set before the base class is called, so that `UpdateStretch` already uses the fixed width.
    // Nothing sets it back.
    inPalette = true;
    EnclosingBackgroundHandler::SetPaletteSize();
    ContextTrack->SetActive(false);
    SetAnchoredYPosition(Rect(), ContextblockGradientBorderSize);
}

void ContextVariantInstructionBackgroundHandler::UpdateStretch() {
    EnclosingBackgroundHandler::UpdateStretch();
    constexpr float leftPartInPalette = 187.5f;
    float left = inPalette ? leftPartInPalette : LeftPartWidth();
    SetSizeDeltaWidth(LeftPart->Rect(), left);
    SetLeftOffset(InnerPart->Rect(), left);
    // The track starts one border width to the left of the seam between the left and inner parts.
    SetAnchoredXPosition(ContextTrack->Rect(), left - ContextblockGradientBorderSize);
}

} // namespace Programming
