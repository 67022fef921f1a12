/*
 * Adds icons and value fields to blocks when their overlays are instantiated. The constructor of
 * `BlockDecorations` subscribes to two events of `BlockOverlay`, and the handlers choose by the
 * type of the overlay what to add to its transform. After that, each value field listens to its
 * own source of changes, so the decorations keep no list of fields. The object should exist before
 * the first overlays are made.
 */
#include "BlockDecorations.h"

#include "app/blocks/BlockIcons.h"
#include "engine/core/Numbers.h"
#include "engine/draw/Assets.h"
#include "engine/ui/Template.h"
#include "qbe/model/BlockDefinitionManager.h"
#include "qbe/views/inputs/OutputDisplay.h"

namespace Kinetra {

using namespace Engine;
using namespace Programming;

namespace {

constexpr Color ink{0.11f, 0.17f, 0.2f};
const TextStyle valueStyle{.size = 32, .bold = true, .align = Place::Center};

void AddIcon(Object& body, const BlockOverlayConfigContainer& block) {
    auto definition = BlockDefinitionManager::Instance->GetBlockDefinition(block.BlockName);
    auto sprite = LoadBlockIcon(block.BlockName, definition->Category());
    if (!sprite)
        return;
    using enum BlockShape;
    auto shape = block.BlockShape;
    bool hasLanes = shape == Loop || shape == IfElse || shape == LoopForever || shape == Context || shape == SwitchCase;
    // Blocks with lanes carry the icon at a fixed height above the bottom. Display blocks have it
    // in the center, even if their shape has lanes.
    bool isHigh = hasLanes && !block.IsDisplayBlock;
    Vector2 position;
    if (isHigh)
        position = {0, 75};
    else if (shape == Start || shape == End)
        position = {shape == Start ? 8.0f : -8.0f, 0};
    else if (shape == BinaryInput)
        position = {0, -2};
    else if (shape == RegularData)
        position = {0, block.NumberOfParameters > 0 ? 8.0f : 0};
    constexpr float iconScale = 0.4274f;
    // Those of families are made for instructions.
    float largest = shape == RegularData ? 144.0f : shape == BinaryInput ? 108.0f : 216.0f;
    // Limits the width and keeps the proportions. A sprite 288 wide on a `RegularData` block gets
    // the factor 0.4274 * 0.5 and ends up about 61.6 wide, and so does a sprite of 144.
    Vector2 size = sprite->size * (iconScale * std::min(1.0f, largest / sprite->size.x));
    body.AddChild(Node{
        "Icon", Anchored(isHigh ? Place::Bottom : Place::Center, size.x, size.y, position.x, position.y, Place::Center),
        Image({.sprite = sprite, .keepsAspect = true, .receivesPointer = false})}
                      .Take());
}

std::string Write(const Value& value) {
    // Numbers are rounded to two decimals, so 3.14159 becomes 314 and then 3.14. Other values are
    // written by `TextOf`.
    if (auto number = FindNumber(value))
        return ShortestText(std::round(static_cast<float>(*number) * 100) / 100);
    return TextOf(value);
}

// `knob` both shifts the picture and sets a margin of the text, so the text keeps clear of that
// part of the picture. The returned text belongs to `place`.
Text& AddValue(Object& place, const char* picture, float knob) {
    Ref<Text> text;
    auto sprite = LoadSprite(picture);
    place.AddChild(Node{
        "Value",
        Anchored(Place::Top, sprite->size.x, sprite->size.y, 0, -knob),
        Image({.sprite = sprite, .receivesPointer = false}),
        Node{"Text", Stretched({6, 7, 6, knob}), Text("", valueStyle, ink) >> text},
    }
                       .Take());
    return *text;
}

void AddLiteral(const BlockOverlayContainer& overlay) {
    auto& handle = *overlay.ArgumentHandle;
    bool isTruth = handle.ValueType() == ParameterValueType::Boolean;
    auto& text =
        overlay.BlockOverlayType == BlockOverlayType::Literal
            ? AddValue(*overlay.OverlayTransform, isTruth ? "blocks/field-truth.svg" : "blocks/field-number.svg", 14)
            : AddValue(*overlay.OverlayTransform, "blocks/field-lane.svg", 0);
    // The current value is written first, because the event reports only later changes.
    text.SetText(Write(handle.GetCurrentValue()));
    handle.OnValueChanged.Add(
        &text, [&text](const ValueChangedResponse& changed) { text.SetText(Write(changed.ValiddatedValue)); });
}

void AddOutput(const BlockOverlayContainer& overlay) {
    auto& text = AddValue(*overlay.OverlayTransform, "blocks/field-number.svg", 14);
    // The field stays empty until the first value is displayed. The text is the subscriber, since
    // the lambda holds a reference to it.
    overlay.OutputDisplay->OnDisplayedValueChanged.Add(
        &text, [&text](const Value& value, ParameterValueType, ValueFlavour) { text.SetText(Write(value)); });
}

} // namespace

BlockDecorations::BlockDecorations() {
    auto& overlays = BlockOverlay::Instance();
    overlays.OnBlockOverlayInstantiated.Add(this, [](const BlockOverlayConfigContainer& block) {
        for (auto& overlay : block.BlockOverlays)
            if (overlay.BlockOverlayType == BlockOverlayType::Body)
                AddIcon(*overlay.OverlayTransform, block);
            else if (overlay.BlockOverlayType == BlockOverlayType::Literal)
                AddLiteral(overlay);
            else if (overlay.BlockOverlayType == BlockOverlayType::Output)
                AddOutput(overlay);
    });
    // These literals don't come with the overlays of a block, so they need their own event.
    // `AddLiteral` gives them the lane picture unless their type is `Literal`.
    overlays.OnNonAttachLiteralInputInstantiated.Add(this, AddLiteral);
}

} // namespace Kinetra
