/*
 * Builds the palette's picture of a block and calculates its size from the definition alone,
 * without a block model. The picture uses the same background factory as blocks on the canvas,
 * then switches it to palette size and announces its overlays as those of a palette block.
 */
#include "DisplayBlock.h"

#include "backgrounds/BlockBackgroundFactory.h"
#include "engine/ui/Template.h"
#include "foundation/ui/TransformExtensions.h"
#include "inputs/HelpInvoker.h"
#include "qbe/snap/DimensionConsts.h"

namespace Programming::DisplayBlockFactory {

using namespace Engine;

DisplayBlock& CreateDisplayBlock(const std::shared_ptr<BlockDefinition>& definition, Object& parent) {
    Vector2 size = GetBlockPaletteSize(*definition);
    Node node{"DisplayBlock - " + definition->TypeName(), Sized(size.x, size.y)};
    // `node` owns the object until `Take` passes it to the parent. The reference stays valid,
    // because the object does not move.
    auto& display = node.Get().Add<DisplayBlock>(definition);
    auto& container = node.Get().AddChild("Container");
    container.Add<HelpInvoker>(definition->TypeName());
    container.Rect().SetAnchors(Place::TopLeft, Place::TopLeft);
    container.Rect().SetPivot(Place::TopLeft);
    container.Rect().SetSizeDelta(size);

    // Gives the container the height that the block has on the canvas. `GetBlockPaletteSize` can return another height.
    auto [background, overlays] = BlockBackgroundFactory::CreateBlockBackground(*definition, container);
    Common::SetSizeDeltaHeight(container.Rect(), background.GetHeightWithoutKnob());
    background.SetPaletteSize();
    BlockOverlay::Instance().AnnounceBlockOverlay(definition, true, std::move(overlays));
    parent.AddChild(node.Take());
    return display;
}

Vector2 GetBlockPaletteSize(const BlockDefinition& definition) {
    using namespace DimensionConsts;
    auto count = static_cast<float>(definition.ParameterDefinitions().size());
    // The extra width for parameters after the first. One parameter adds 0, two add 2 *
    // `PaletteMultiParamWidth` - 24, and three add 4 * `PaletteMultiParamWidth` - 24. The first
    // check keeps the width from shrinking when there are none.
    float more = (count >= 1 ? (count - 1) * 2 * PaletteMultiParamWidth : 0) - (count >= 2 ? 24.0f : 0);
    float end = count > 0 ? TriggerWithParameterPadding : TriggerPadding;
    constexpr float width = 2 * UnitSize.x + 14, height = 2 * UnitSize.y;
    switch (definition.Shape()) {
    case BlockShape::Start:
    case BlockShape::End:
        return {width + more + end, height};
    case BlockShape::Pill:
        // Padded at both ends, while a start or end block is padded once.
        return {width + more + 2 * end, height};
    case BlockShape::BinaryInput:
        return {249, 119};
    case BlockShape::RegularData:
        // Only the part of the extra width that exceeds `DataBlockEdgeWidth` makes the reporter
        // wider.
        return {2 * DataBlockUnitSize.x + 4 + std::max(more - DataBlockEdgeWidth, 0.0f), 87};
    case BlockShape::Loop:
    case BlockShape::LoopForever:
        return {width + 86, height + EnclosingTopHeight};
    case BlockShape::Context:
        return {width + 86, height};
    case BlockShape::IfElse:
    case BlockShape::SwitchCase:
        return {258, height};
    case BlockShape::Comment:
        return {200, height};
    default:
        return {width + more, height};
    }
}

} // namespace Programming::DisplayBlockFactory
