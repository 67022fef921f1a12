#pragma once

#include "BlockSkins.h"
#include "Interaction.h"
#include "qbe/model/Block.h"

#include <functional>

namespace Programming {

// What block views ask of the canvas around them, of sounds, libraries and the running program. Whoever builds one of
// these puts its own function here; until then the one that stands here answers.
struct CanvasLinks {
    static CanvasLinks& Current() {
        static CanvasLinks links;
        return links;
    }

    // From the app's context; none draws plain pieces.
    IBlockSkinFactory* BlockSkinFactory = nullptr;
    IValueFlavourIconFactory* ValueFlavourIconFactory = nullptr;

    std::function<bool()> IsEditingMainCanvas = [] { return true; };

    // The camera: half the height that it shows, as it is, at its smallest and its largest.
    struct Zoom {
        float Current = 1, Min = 1, Max = 1;
        float Percent() const { return Max > Min ? (Current - Min) / (Max - Min) : 0; }
    };
    std::function<Zoom()> CameraZoom = [] { return Zoom(); };
    std::function<Engine::Vector2(Engine::Vector2)> PixelsToWorld = [](Engine::Vector2 pixels) { return pixels; };

    // Before lanes come or go by a person's hand.
    std::function<void()> RecordSwitchLaneCountChanged = [] {};
    // A copy was made that the pressed finger will drag.
    std::function<bool()> HasDuplicate = [] { return false; };

    // Packaged sounds by name, such as "ui_undo".
    std::function<void(std::string_view clip)> PlayInteractionSound = [](std::string_view) {};

    // Pictures that programs refer to; none for an unknown one.
    using Icon = Engine::SpritePtr;
    std::function<Icon(const std::string& item)> LibraryIcon = [](auto&) { return nullptr; };
    std::function<Icon(int sound)> SoundIcon = [](int) { return nullptr; };
    std::function<Icon(int variable)> VariableIcon = [](int) { return nullptr; };

    // A long press asks for help on a kind of block.
    double LongPressTime = 2;
    std::function<void(const std::string& typeName)> HelpAssistanceRequest = [](auto&) {};
    std::function<void()> HideSpinner = [] {};

    // Ends what runs on these blocks.
    std::function<void(const std::vector<std::shared_ptr<ISnapBlock>>&)> InterruptStrip = [](auto&) {};
};

} // namespace Programming
