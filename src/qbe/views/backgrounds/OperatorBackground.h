#pragma once

#include "BlockViewBackgroundHandler.h"

namespace Programming {

// A bar with two sockets and the operator's sign between them. In the palette, `PaletteParts` replace `CanvasParts`.
class OperatorBackgroundHandler : public BlockViewBackgroundHandler {
public:
    Engine::Ref<BlockSkinSetting> LeftEnd, LeftInput, LeftMiddleStretch, RightMiddleStretch, RightInput, RightEnd;
    Engine::Ref<Engine::Object> Output, Middle; // the column with the sign, and its background
    Engine::Ref<BlockSkinSetting> BlockOutput, PaletteOutput, PaletteLeftInput, PaletteRightInput, LiteralBlockLeft,
        LiteralBlockRight;
    Engine::Ref<Engine::Object> CanvasParts, PaletteParts;

    void UpdateForInputDimensions(const SnapPointDimension& left, const SnapPointDimension& right);
    void SetPaletteSize() override;
    float GetHeightWithoutKnob() const override;

protected:
    void CollectGhostSources(GhostSources& sources) const override;
};

} // namespace Programming
