/*
 * Builds the services that screens share, and makes the packaged texts the current text provider
 * for as long as this object lives.
 */
#include "Services.h"

namespace Kinetra {

Services::Services(Voxa::IVoxaDeviceManager& devices, std::vector<Connection::DeviceFirmware> firmwareLibrary)
    : hubs(devices, settings, texts, std::move(firmwareLibrary)) {
    Common::ILocalizedTextProvider::SetCurrent(&texts);
    InternalModel::Update();
}

Services::~Services() {
    Common::ILocalizedTextProvider::SetCurrent(nullptr);
}

} // namespace Kinetra
