/*
 * Lays out an operator block around its two sockets: on the canvas the pieces follow the sizes of
 * the sockets, while the palette shows separate pieces instead.
 */
#include "OperatorBackground.h"

#include "foundation/ui/TransformExtensions.h"
#include "qbe/views/inputs/LiteralInput.h"

namespace Programming {

using namespace Common;

void OperatorBackgroundHandler::UpdateForInputDimensions(const SnapPointDimension& left,
                                                         const SnapPointDimension& right) {
    // The right half is a mirror image, so its pieces are positioned from the right.
    auto arrange = [&](BlockSkinSetting& input, BlockSkinSetting& end, BlockSkinSetting& middle, float center,
                       float total, float sign) {
        // `overlap` is how far `Middle` reaches out to the left of `Output`, so the stretch piece
        // stops that much earlier. With total 120, center 50, socket width 40 and overlap 10, the
        // socket starts at 30 and the stretch piece covers 70 to 110.
        float half = input.Rect().Width() / 2, overlap = -Middle->Rect().OffsetMin().x;
        SetAnchoredXPosition(input.Rect(), sign * (center - half));
        SetSizeDeltaWidth(end.Rect(), center - half);
        SetAnchoredXPosition(middle.Rect(), sign * (center + half));
        SetSizeDeltaWidth(middle.Rect(), total - overlap - center - half);
    };
    arrange(*LeftInput, *LeftEnd, *LeftMiddleStretch, left.Side1, left.Total(), 1);
    arrange(*RightInput, *RightEnd, *RightMiddleStretch, right.Side2, right.Total(), -1);
    SetAnchoredXPosition(Output->Rect(), left.Total());
}

void OperatorBackgroundHandler::SetPaletteSize() {
    CanvasParts->SetActive(false);
    PaletteParts->SetActive(true);
    BodyOverlay->SetParent(PaletteOutput->GetObject(), Engine::Object::Keep::Local);
    BodyOverlay->Rect().SetSize({PaletteOutput->Rect().Width(), 95});
}

float OperatorBackgroundHandler::GetHeightWithoutKnob() const {
    return GetObject().Parent()->Rect().Height();
}

void OperatorBackgroundHandler::CollectGhostSources(GhostSources& sources) const {
    BlockViewBackgroundHandler::CollectGhostSources(sources);
    // Fields below an inactive object are included too, such as those in `CanvasParts` after
    // `SetPaletteSize` has hidden it.
    for (auto input : GetObject().FindAllInChildren<LiteralInput>(Engine::Inactive::Include))
        input->CollectGhostSources(sources);
}

} // namespace Programming
