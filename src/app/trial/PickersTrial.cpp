/*
 * Opens the program's trial and lays a second canvas over it, with a button for each line of a
 * table. Each function in the table gets the bridge and opens a recorder or a library from it.
 */
#include "PickersTrial.h"

#include "ProgramTrial.h"
#include "engine/scene/World.h"
#include "foundation/ui/kit/Kit.h"
#include "qbe/bridge/QBEBridge.h"
#include "qbe/panels/libraries/IconLibrary.h"
#include "qbe/panels/libraries/SoundLibrary.h"
#include "qbe/panels/libraries/VariableIconLibrary.h"

namespace Kinetra {

using namespace Engine;
using namespace Programming;
using namespace Common::Kit;

namespace {

struct Entry {
    const char* label;
    void (*open)(QBEBridge& bridge);
};
constexpr Entry entries[]{
    {"Record a sound", [](QBEBridge& bridge) { bridge.AudioHandlingGateway.AudioRecorder().OpenAudioRecorder({}); }},
    {"Choose an icon",
     [](QBEBridge& bridge) {
         // Static, so that the last choice outlives the library and is handed back as the current
         // one at the next opening. The sign below is kept in the same way.
         static std::string icon;
         bridge.BigLibrary().Show(
             IconLibrary::Instance->IconBigLibrary(), {}, [](const std::string& chosen) { icon = chosen; }, {}, icon);
     }},
    {"Choose a sound",
     [](QBEBridge& bridge) {
         bridge.BigLibrary().Show(SoundLibrary::Instance->SoundBigLibrary(), {}, [](int) {}, {}, {});
     }},
    {"Choose a sign",
     [](QBEBridge& bridge) {
         static int sign = 0;
         bridge.BigLibrary().Show(
             VariableIconLibrary::Instance->BigLibrary(), {}, [](int chosen) { sign = chosen; }, {},
             std::to_string(sign));
     }},
};

// They work once there is a project.
Node PickersTrialTemplate() {
    Node node{"Pickers", Canvas({.order = 1, .reference = {1280, 800}})};
    float y = 110;
    for (auto& [text, open] : entries) {
        Ref<Button> button;
        node.Add(TextButton(text, OnMat, Anchored(Place::TopLeft, 240, ButtonHeight, 20, y)) >> button);
        // Asked at every press, because the bridge and its project get ready after these buttons
        // are shown. Whether the bridge is initialized comes first, before its project handler is
        // used.
        button->Clicked.Add([open = open] {
            if (QBEBridge::Instance->Initialized() && QBEBridge::Instance->ProjectHandler.ActiveProjectHandle())
                open(*QBEBridge::Instance);
        });
        // The buttons stand at 110, 182, 254 and 326.
        y += 72;
    }
    return node;
}

} // namespace

void OpenPickersTrial(Voxa::IDeviceAddressLookup& addresses) {
    // Comes first, so that the pickers join a scene that already holds the program.
    OpenProgramTrial(addresses);
    World::Current().Scene().AddChild(PickersTrialTemplate().Take());
}

} // namespace Kinetra
