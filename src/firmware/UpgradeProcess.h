#pragma once

#include "devicesdk/IFirmware.h"
#include "engine/core/Clock.h"
#include "engine/scene/Component.h"

namespace Firmware {

// What both ways to upgrade a hub share: a run ends once, with its first failure or after `FlashingCompleted`, and a
// listener that fails stops none, or the hub would be left without firmware.
class UpgradeProcess : public Voxa::IFirmwareUpgradeProcess {
public:
    UpgradeProcess(Engine::Component& newRunner, Voxa::OnFlashCompletion newOnCompletion)
        : runner(newRunner), onCompletion(std::move(newOnCompletion)) {
        duration.Restart();
    }

    Voxa::DeviceFlashState FlashState() const final { return flashState; }
    void StopProcess() override;

protected:
    // Seconds in which the app runs: pauses don't count against a hub.
    static double Now() { return Engine::Clock::Current().UnscaledTime(); }

    // After each of these a listener may have ended the run.
    void Become(Voxa::DeviceFlashState state);
    void ReportProgress(float percent);
    bool HasEnded() const { return hasEnded; }

    void Start(Engine::Routine newRoutine);
    void Fail(Voxa::FlashErrorCode code, const std::string& message);
    void End();

    std::vector<Engine::Connection> subscriptions; // end with the run

private:
    const Engine::Ref<Engine::Component> runner;
    Engine::RoutineHandle routine;
    Voxa::OnFlashCompletion onCompletion;
    Engine::Stopwatch duration;
    Voxa::DeviceFlashState flashState = Voxa::DeviceFlashState::Idle;
    bool hasFailed = false, hasEnded = false;
};

} // namespace Firmware
