#pragma once

#include "devicesdk/IFirmware.h"
#include "engine/core/Clock.h"
#include "engine/scene/Component.h"

namespace Firmware {

// Base class of upgrades through the bootloader and over the air. An upgrade ends exactly once: when it has succeeded,
// with its first failure, or when it is stopped. An exception in a listener does not end the upgrade, because the hub
// would be left without firmware.
class UpgradeProcess : public Voxa::IFirmwareUpgradeProcess {
public:
    UpgradeProcess(Engine::Component& newRunner, Voxa::OnFlashCompletion newOnCompletion)
        : runner(newRunner), onCompletion(std::move(newOnCompletion)) {
        duration.Restart();
    }

    Voxa::DeviceFlashState FlashState() const final { return flashState; }
    void StopProcess() override;

protected:
    // Returns the time in seconds, for timeouts. This time stands still while the app is paused.
    static double Now() { return Engine::Clock::Current().UnscaledTime(); }

    // These functions notify listeners, which may stop the upgrade. Check `HasEnded` afterwards.
    void Become(Voxa::DeviceFlashState state);
    void ReportProgress(float percent);
    bool HasEnded() const { return hasEnded; }

    void Start(Engine::Routine newRoutine);
    void Fail(Voxa::FlashErrorCode code, const std::string& message);
    void End();

    std::vector<Engine::Connection> subscriptions; // disconnected when the upgrade ends

private:
    const Engine::Ref<Engine::Component> runner;
    Engine::RoutineHandle routine;
    Voxa::OnFlashCompletion onCompletion;
    Engine::Stopwatch duration;
    Voxa::DeviceFlashState flashState = Voxa::DeviceFlashState::Idle;
    bool hasFailed = false, hasEnded = false;
};

} // namespace Firmware
