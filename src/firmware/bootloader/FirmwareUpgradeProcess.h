#pragma once

#include "V3BootloaderDevice.h"
#include "devicesdk/IVoxaDeviceManager.h"
#include "firmware/UpgradeProcess.h"

#include <set>

namespace Firmware {

// Installs a firmware image on a hub through its bootloader.
class FirmwareUpgradeProcess final : public UpgradeProcess {
public:
    FirmwareUpgradeProcess(Voxa::IVoxaDeviceManager& newManager, Engine::Component& newRunner,
                           Voxa::IVoxaDevice& newDevice, Voxa::FirmwareImage newImage,
                           Voxa::FlashCompletionAction newCompletionAction, Voxa::OnFlashCompletion newOnCompletion);

    void StartProcess() override;
    void StopProcess() override;

private:
    static constexpr double REAPPEAR_PATIENCE_SECONDS = 65, CONNECT_PATIENCE_SECONDS = 10,
                            INTERROGATE_PATIENCE_SECONDS = 20, GET_INFO_PATIENCE_SECONDS = 5,
                            ERASE_PATIENCE_SECONDS = 20, INITIATE_PATIENCE_SECONDS = 10, PROGRESS_PATIENCE_SECONDS = 25,
                            DONE_PATIENCE_SECONDS = 2525, CHECK_PERIOD_SECONDS = 0.1,
                            RESPONSE_CHECK_PERIOD_SECONDS = 0.005;
    // When the hub restarts in its bootloader, the search accepts only the hub's original ID for this time, and then
    // any hub of the same type. Without this delay, two tablets in the same room could flash each other's hubs.
    static constexpr double OWN_ID_SECONDS = 10;
    static constexpr std::size_t MAX_DATA_PAYLOAD_SIZE = 14;

    // Thrown after a listener has stopped the upgrade, so that no further step is executed.
    struct Ended {};
    void Enter(Voxa::DeviceFlashState state);

    static Engine::Routine Run(std::shared_ptr<FirmwareUpgradeProcess> process);
    Engine::Routine NoteWhatToRestore();
    Engine::Routine ConnectToBootloader();
    Engine::Routine Find(bool inBootloader, Voxa::FlashErrorCode code, std::string timeoutText);
    void StopSearching();
    Engine::Routine Connect(Voxa::FlashErrorCode code, std::string timeoutText);
    void LeaveHubWithAnotherID();
    Engine::Routine SendImage();
    Engine::Routine PrepareFlash();
    Engine::Routine StreamImage();
    void CheckResult() const;
    Engine::Routine Complete();

    // Waits until `holds` returns true. Throws if `holds` still returns false after `patience` seconds.
    Engine::Routine Await(double patience, double checkPeriod, std::function<bool()> holds, Voxa::FlashErrorCode code,
                          std::string timeoutText);
    template <class Reply>
    Engine::Routine Ask(Voxa::Bootloader::DownstreamMessage request, double patience, std::string timeoutText);
    template <class Reply>
    const Reply* Answer() const;

    std::shared_ptr<Voxa::IVoxaDevice> FindReappeared(bool inBootloader, bool anyOfItsKind);
    void PassOver(const Voxa::IVoxaDevice& found, std::string_view reason);
    void HandleDeviceState(Voxa::DeviceState state);
    void HandlePacketSent(int percent);

    Voxa::IVoxaDeviceManager& manager;
    std::shared_ptr<Voxa::IVoxaDevice> device; // the hub; `Find` replaces this object after the hub has restarted
    const std::string originalID;
    const Voxa::DeviceType originalType;
    std::string originalName;
    int originalNetworkID = -1;
    Voxa::FirmwareImage image;
    Voxa::FlashCompletionAction completionAction;
    bool isSearching = false;
    // Hubs that the current search has ignored, and the reasons that were logged.
    std::set<std::pair<std::string, std::string_view>> passedOver;

    std::shared_ptr<V3BootloaderDevice> bootloader;
    std::vector<Voxa::Bootloader::UpstreamMessage> answers; // what the hub has sent since the last request
    std::uint32_t startAddress = 0;
    int confirmedPercent = -1;
    double progressDeadline = 0;
};

} // namespace Firmware
