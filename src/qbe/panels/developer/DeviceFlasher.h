#pragma once

#include "devicesdk/IVoxaDevice.h"
#include "engine/ui/Text.h"

namespace Programming {

// Flashes the firmware of a hub, by default the first one that is ready. The image comes with the app or from the
// developers' own server. Does nothing while any hub is being flashed.
namespace DeviceFlasher {

// The preference with the URL of the server, to which the name of the image is appended. Developers have to set it.
inline constexpr char EndpointKey[] = "DeveloperFirmwareEndpoint";

void UpdateFirmware(const std::string& firmwareRevision);
void UpdateFirmwareLastest(std::shared_ptr<Voxa::IVoxaDevice> device = nullptr);
void UpdateFirmwareStable(std::shared_ptr<Voxa::IVoxaDevice> device = nullptr);

void ShowProgress(Engine::Text& text);

} // namespace DeviceFlasher

} // namespace Programming
