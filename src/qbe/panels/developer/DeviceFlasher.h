#pragma once

#include "devicesdk/IVoxaDevice.h"
#include "engine/ui/Text.h"

namespace Programming {

// Puts firmware on a hub, the first that is ready unless one is named: an image that comes with the app, or one from
// the developers' own server. Nothing comes of it while any hub is being flashed.
namespace DeviceFlasher {

// The address that the images' names are appended to. There is none until a developer sets it.
inline constexpr char EndpointKey[] = "DeveloperFirmwareEndpoint";

void UpdateFirmware(const std::string& firmwareRevision);
void UpdateFirmwareLastest(std::shared_ptr<Voxa::IVoxaDevice> device = nullptr);
void UpdateFirmwareStable(std::shared_ptr<Voxa::IVoxaDevice> device = nullptr);

// From now on the text tells how a hub is being flashed.
void ShowProgress(Engine::Text& text);

} // namespace DeviceFlasher

} // namespace Programming
