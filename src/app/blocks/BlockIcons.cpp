#include "BlockIcons.h"

#include "engine/core/EnumText.h"
#include "engine/draw/Assets.h"

#include <map>
#include <set>

namespace Kinetra {

// Blocks that share an icon.
static const std::map<std::string_view, std::string> iconRemapping{
    {"Parameter-N1", "Parameter-B1"},
    {"Parameter-N2", "Parameter-B2"},
    {"Parameter-N3", "Parameter-B3"},
    {"Parameter-N4", "Parameter-B4"},
    {"End", "InterruptOthers"},
    {"SwitchCase", "ForkJoin"},
    {"SetHubLightRGBColorAddressablePort", "SetHubLightIndexColorAddressablePort"},
    {"GantrixDistanceSensorLightPercentage", "LightPercentage"},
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

Engine::SpritePtr LoadBlockIcon(const std::string& typeName, Programming::BlockCategory category) {
    static const auto drawn = [] {
        auto files = Engine::AssetsInFolder("blocks/icons");
        return std::set<std::string>(files.begin(), files.end());
    }();
    auto shared = iconRemapping.find(typeName);
    for (auto& name : {shared == iconRemapping.end() ? typeName : shared->second, "family " + Engine::ToText(category)})
        if (auto path = "blocks/icons/" + name + ".svg"; drawn.contains(path))
            return Engine::LoadSprite(path);
    return nullptr;
}

} // namespace Kinetra
