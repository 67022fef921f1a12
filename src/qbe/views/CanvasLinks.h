#pragma once

#include "BlockSkins.h"
#include "Interaction.h"
#include "qbe/model/Block.h"

#include <functional>

namespace Programming {

// Functions that block views need from other parts: the canvas, sounds, libraries and the running program. Each of
// these parts sets its functions here when it is initialised. Until then, the defaults apply.
struct CanvasLinks {
    static CanvasLinks& Current() {
        static CanvasLinks links;
        return links;
    }

    // Set by the app. Without a skin factory, blocks are drawn as plain pink pieces.
    IBlockSkinFactory* BlockSkinFactory = nullptr;
    IValueFlavourIconFactory* ValueFlavourIconFactory = nullptr;

    std::function<bool()> IsEditingMainCanvas = [] { return true; };

    // The zoom of the camera: half the height of the area that the camera shows, in world units.
    struct Zoom {
        float Current = 1, Min = 1, Max = 1;
        float Percent() const { return Max > Min ? (Current - Min) / (Max - Min) : 0; }
    };
    std::function<Zoom()> CameraZoom = [] { return Zoom(); };
    std::function<Engine::Vector2(Engine::Vector2)> PixelsToWorld = [](Engine::Vector2 pixels) { return pixels; };

    // Records an undo step. Must be called before a lane of a switch is added or removed.
    std::function<void()> RecordSwitchLaneCountChanged = [] {};
    // Whether the user is copying a strip. This lasts from the touch until the copy is placed on the canvas.
    std::function<bool()> HasDuplicate = [] { return false; };

    // Plays a packaged sound, such as "ui_undo".
    std::function<void(std::string_view clip)> PlayInteractionSound = [](std::string_view) {};

    // These return icons that programs refer to. For an unknown icon, `LibraryIcon` returns null, while `SoundIcon` and
    // `VariableIcon` return a placeholder picture.
    using Icon = Engine::SpritePtr;
    std::function<Icon(const std::string& item)> LibraryIcon = [](auto&) { return nullptr; };
    std::function<Icon(int sound)> SoundIcon = [](int) { return nullptr; };
    std::function<Icon(int variable)> VariableIcon = [](int) { return nullptr; };

    // A press on a block that lasts this many seconds requests help for this type of block.
    double LongPressTime = 2;
    std::function<void(const std::string& typeName)> HelpAssistanceRequest = [](auto&) {};
    std::function<void()> HideSpinner = [] {};

    // Interrupts the strips that are running these blocks.
    std::function<void(const std::vector<std::shared_ptr<ISnapBlock>>&)> InterruptStrip = [](auto&) {};
};

} // namespace Programming
