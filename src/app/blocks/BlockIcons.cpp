/*
 * Finds the picture for a block and places it on the block's body, with a size and position that
 * depend on the block's shape. `AddBlockIcon` prefers the sprite embedded in the block and
 * otherwise asks `LoadBlockIcon` for a file. If neither has a picture, the body stays as it is.
 */
#include "BlockIcons.h"

#include "engine/core/EnumText.h"
#include "engine/draw/Assets.h"
#include "engine/ui/Template.h"
#include "foundation/ui/kit/Kit.h"
#include "qbe/model/CompositeBlocks.h"

#include <map>
#include <set>

namespace Kinetra {

using namespace Engine;
using namespace Programming;

// Maps blocks to the block whose icon they share.
static const std::map<std::string_view, std::string> iconRemapping{
    {"Parameter-N1", "Parameter-B1"},
    {"Parameter-N2", "Parameter-B2"},
    {"Parameter-N3", "Parameter-B3"},
    {"Parameter-N4", "Parameter-B4"},
    {"SwitchCase", "ForkJoin"},
    {"PlaySoundWithEffects", "PlaySoundWithEffectsChannel"},
    {"PlaySound", "PlaySoundWithoutEffects"},
    {"SoundEffectsPitch", "SoundEffectsPitchChannel"},
    {"SoundEffectsDistortion", "SoundEffectsDistortionChannel"},
    {"SoundEffectsEcho", "SoundEffectsEchoChannel"},
    {"SoundEffectsOff", "SoundEffectsOffChannel"},
    {"BlockSoundVolume", "BlockSoundVolumeChannel"},
    {"SendBooleanEvent", "SendWidgetEvent"},
    {"SendFloatEvent", "SendWidgetEvent"},
    {"SendVector2FloatEvent", "SendWidgetEvent"},
    {"SendFloatDictionaryEvent", "SendWidgetEvent"},
    {"ReceiveBooleanEvent", "ReceiveWidgetEvent"},
    {"ReceiveFloatEvent", "ReceiveWidgetEvent"},
    {"ReceiveVector2FloatEvent", "ReceiveWidgetEvent"},
    {"ReceiveFloatDictionaryEvent", "ReceiveWidgetEvent"},
};

SpritePtr LoadBlockIcon(const std::string& typeName, BlockCategory category) {
    // Lists the folder once, on the first call, so that a missing file is noticed without trying
    // to load it. The set holds whole paths, so the names below need their folder and extension
    // before they are compared.
    static const auto drawn = [] {
        auto files = AssetsInFolder("blocks/icons");
        return std::set<std::string>(files.begin(), files.end());
    }();
    auto shared = iconRemapping.find(typeName);
    // Tries the type first and the category second. For example, "SwitchCase" looks for
    // blocks/icons/ForkJoin.svg and then for the "family" file of its category. A remapped block
    // never tries a file with its own name.
    for (auto& name : {shared == iconRemapping.end() ? typeName : shared->second, "family " + ToText(category)})
        if (auto path = "blocks/icons/" + name + ".svg"; drawn.contains(path))
            return LoadSprite(path);
    return nullptr;
}

namespace {

bool HasLanes(BlockShape shape) {
    using enum BlockShape;
    return shape == Loop || shape == IfElse || shape == LoopForever || shape == Context || shape == SwitchCase;
}

float IconSize(BlockShape shape) {
    return shape == BlockShape::RegularData ? 61.0f : shape == BlockShape::BinaryInput ? 46.0f : 92.0f;
}

Placement IconPlacement(const BlockOverlayConfigContainer& block) {
    float size = IconSize(block.BlockShape);
    auto at = [&](float x, float y, Vector2 place = Place::Center) {
        return Anchored(place, size, size, x, y, Place::Center);
    };
    // On the canvas, a block with lanes grows upwards, so the place of its icon is relative to the lower edge.
    if (HasLanes(block.BlockShape) && !block.IsDisplayBlock)
        return at(0, 75, Place::Bottom);
    switch (block.BlockShape) {
    case BlockShape::Start:
        return at(8, 0);
    case BlockShape::End:
        return at(-8, 0);
    case BlockShape::BinaryInput:
        return at(0, -2);
    case BlockShape::RegularData:
        return at(0, block.NumberOfParameters > 0 ? 8 : 0);
    default:
        return at(0, 0);
    }
}

// Returns the number of a custom block, by which the palette also sorts it. Returns nullopt if the block does not
// belong to the open project.
std::optional<std::string> NumberOf(const BlockOverlayConfigContainer& block) {
    auto names = block.AllCompositeBlockNames();
    if (!names || std::ranges::find(*names, block.BlockName) == names->end())
        return std::nullopt;
    // The check of the name must come first, because this cast throws if the definition is not
    // that of a custom block.
    auto& composite = dynamic_cast<const ICompositeBlockDefinition&>(*block.Definition);
    return std::to_string(composite.SerializableBlockDefinition->order);
}

} // namespace

void AddBlockIcon(const BlockOverlayConfigContainer& block, Object& body) {
    auto chosen = block.GetEmbeddedSprite();
    auto sprite = chosen ? chosen->Sprite : nullptr;
    // An embedded entry without a sprite leads to the default icon with a number. Without any
    // entry, the block is looked up by its own name and gets no number.
    bool isNumbered = chosen && !sprite;
    if (!sprite)
        sprite =
            LoadBlockIcon(isNumbered ? "CompositeBlockDefaultIcon" : block.BlockName, block.Definition->Category());
    if (!sprite)
        return;
    Node icon{"Icon", IconPlacement(block), Image({.sprite = sprite, .keepsAspect = true, .receivesPointer = false})};
    if (auto number = isNumbered ? NumberOf(block) : std::nullopt) {
        // The icon shows a sheet of paper, a little left of the centre. The number is written on this sheet.
        float size = IconSize(block.BlockShape);
        // Shrinks the text as the number gets longer. One character gets the upper limit of 0.4,
        // two get 0.6 / 2 = 0.3 and three get 0.2. On an icon of size 92, this makes text of size
        // 36.8, 27.6 and 18.4.
        float share = std::min(0.4f, 0.6f / static_cast<float>(number->size()));
        icon.Add(Node{"Number", Anchored(Place::Center, size, size, -size / 16, 0),
                      Text(*number, {.size = size * share, .bold = true, .wrap = false, .align = Place::Center},
                           Common::Kit::Ink)});
    }
    body.AddChild(icon.Take());
}

} // namespace Kinetra
