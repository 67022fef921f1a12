#pragma once

#include "OADImage.h"
#include "devicesdk/device/AbstractVoxaDevice.h"
#include "firmware/UpgradeProcess.h"

namespace Firmware {

// Sends an image to a hub over the air: either firmware, after which the hub restarts, or an asset pack with sounds and
// pictures.
class OADFirmwareUpgradeProcess final : public UpgradeProcess {
public:
    // How much is recorded about a transfer. A change applies to transfers that start later.
    static inline Firmware::StatsMode StatsMode = Firmware::StatsMode::WindowCaptureOnly;

    OADFirmwareUpgradeProcess(Engine::Component& newRunner, Voxa::IVoxaDevice& newDevice,
                              std::shared_ptr<Voxa::IOADClient> newClient, std::vector<std::uint8_t> newImage,
                              Voxa::OnFlashCompletion newOnCompletion);

    void StartProcess() override;
    void StopProcess() override;

private:
    static constexpr int TransferMTUSize = 512, UsualMTUSize = 23;
    static constexpr double PatienceSeconds = 25, RestartSeconds = 10;

    static Engine::Routine WatchForSilence(std::shared_ptr<OADFirmwareUpgradeProcess> process);
    void HandleClientState(Voxa::OADClientState state);
    void FailWith(Voxa::OADClientState state);
    void Leave();

    const std::shared_ptr<Voxa::AbstractVoxaDevice> device;
    const std::shared_ptr<Voxa::IOADClient> client;
    std::vector<std::uint8_t> image;
    float percent = 0;
    // Until this time, the upgrade waits for progress or, after a successful transfer, for the hub's restart.
    double deadline = 0;
};

} // namespace Firmware
