#pragma once

#include "V3BootloaderDevice.h"
#include "devicesdk/IVoxaDeviceManager.h"
#include "firmware/UpgradeProcess.h"

#include <set>

namespace Firmware {

// Brings a new image into one hub through its bootloader.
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
    // How long nothing but the hub's own id will do: in a room with two tablets, each flashes its own hub.
    static constexpr double OWN_ID_SECONDS = 10;
    static constexpr std::size_t MAX_DATA_PAYLOAD_SIZE = 14;

    // A listener has stopped the run: whatever is under way goes no further.
    struct Ended {};
    void Enter(Voxa::DeviceFlashState state);

    static Engine::Routine Run(std::shared_ptr<FirmwareUpgradeProcess> process);
    Engine::Routine NoteWhatToRestore();
    Engine::Routine ConnectToBootloader();
    Engine::Routine Find(bool inBootloader, Voxa::FlashErrorCode code, std::string timeoutText);
    void StopSearching();
    Engine::Routine Connect(Voxa::FlashErrorCode code, std::string timeoutText);
    Engine::Routine SendImage();
    Engine::Routine PrepareFlash();
    Engine::Routine StreamImage();
    void CheckResult() const;
    Engine::Routine Complete();

    // Until the test holds. What has come counts, though its time is up.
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
    std::shared_ptr<Voxa::IVoxaDevice> device; // before, in and after its bootloader
    const std::string originalID;
    const Voxa::DeviceType originalType;
    std::string originalName;
    int originalNetworkID = -1;
    Voxa::FirmwareImage image;
    Voxa::FlashCompletionAction completionAction;
    bool isSearching = false;
    std::set<std::pair<std::string, std::string_view>> passedOver; // hubs in the present search, and why

    std::shared_ptr<V3BootloaderDevice> bootloader;
    std::vector<Voxa::Bootloader::UpstreamMessage> answers; // to what was asked last
    std::uint32_t startAddress = 0;
    int confirmedPercent = -1;
    double progressDeadline = 0;
};

} // namespace Firmware
