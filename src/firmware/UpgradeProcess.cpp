#include "UpgradeProcess.h"

#include "engine/core/Guard.h"
#include "foundation/logging/Log.h"

namespace Firmware {

using Voxa::DeviceFlashState;

static Logger::ILog& log = Logger::LogManager::GetLogger("Firmware.UpgradeProcess");

void UpgradeProcess::Become(DeviceFlashState state) {
    if (std::exchange(flashState, state) == state)
        return;
    log.Debug("FlashState changed: ", state);
    auto self = HoldSelf();
    Engine::Guard("a listener of an upgrade's state", [&] { OnDeviceFlashStateUpdated(*this, state); });
}

void UpgradeProcess::ReportProgress(float percent) {
    auto self = HoldSelf();
    Engine::Guard("a listener of an upgrade's progress", [&] { OnFlashProgressPercentageUpdated(*this, percent); });
}

void UpgradeProcess::Start(Engine::Routine newRoutine) {
    // `StartRoutine` already runs the first steps of the routine. If they have ended the upgrade, the routine is
    // stopped here. `End` could not stop it, because `routine` was not set yet.
    auto started = runner->StartRoutine(std::move(newRoutine));
    if (hasEnded)
        runner->StopRoutine(started);
    else
        routine = started;
}

void UpgradeProcess::Fail(Voxa::FlashErrorCode code, const std::string& message) {
    if (hasEnded || hasFailed)
        return;
    hasFailed = true;
    log.Warn("Flashing failed: ", message);
    auto self = HoldSelf();
    Engine::Guard("a listener of an upgrade's failure", [&] { OnDeviceFlashFailed(*this, code, message); });
    End();
}

void UpgradeProcess::StopProcess() {
    if (!hasEnded)
        log.Info("Firmware process cancelled after duration: ", duration.ElapsedMilliseconds(), "ms");
    End();
}

void UpgradeProcess::End() {
    if (std::exchange(hasEnded, true))
        return;
    auto self = HoldSelf();
    subscriptions.clear();
    Become(DeviceFlashState::Idle);
    log.Info("Firmware upgrade total duration: ", duration.ElapsedMilliseconds(), "ms");
    if (runner)
        runner->StopRoutine(routine);
    if (auto complete = std::exchange(onCompletion, nullptr))
        Engine::Guard("the completion of an upgrade", [&] { complete(*this); });
}

} // namespace Firmware
