/*
 * Rebuilds a list of text lines that describe a hub. The template only wires up two empty texts;
 * each new line then gets its name, description and value in a second step. The values are read
 * once per call, so a list that is already shown doesn't follow later changes of the hub.
 */
#include "HardwareInfo.h"

#include "foundation/ui/kit/Kit.h"

namespace Programming {

using namespace Engine;

static Node HardwareInfoTemplate(HardwareInfo& line) {
    auto text = [](Color color, bool bold) { return Text("", {.size = 16, .bold = bold, .wrap = false}, color); };
    return {"HardwareInfo", Row(), Node{"Description", text(Common::Kit::SoftInk, false) >> line.DescriptionText},
            Node{"Info", text(Common::Kit::Ink, true) >> line.InfoText}};
}

void HardwareInfo::Setup(const std::string& description, const std::string& infoText) {
    GetObject().SetName(description);
    DescriptionText->SetText(description);
    InfoText->SetText(infoText);
}

void HardwareInfo::Fill(Object& container, const Voxa::VoxaDeviceInfo* deviceInfo) {
    // The loop ends only because destroying a child takes it out of the container at once, which
    // moves the next child to index 0.
    while (container.ChildCount() > 0)
        container.Child(0).Destroy();
    auto add = [&](const char* description, const std::string& infoText) {
        Instantiate(HardwareInfoTemplate, container).Setup(description, infoText);
    };
    if (!deviceInfo)
        return add("No device connected", "");
    add("ManufacturerName: ", deviceInfo->ManufacturerName);
    add("FirmwareRevision: ", ToText(deviceInfo->FirmwareRevision));
    add("HardwareRevision: ", ToText(deviceInfo->HardwareRevision));
    add("RadioFirmwareVersion: ", deviceInfo->RadioFirmwareVersion);
    add("SoftwareRevision: ", ToText(deviceInfo->SoftwareRevision));
}

} // namespace Programming
