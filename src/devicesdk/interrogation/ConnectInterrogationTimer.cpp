#include "ConnectInterrogationTimer.h"

#include "engine/core/Clock.h"
#include "engine/scene/Component.h"
#include "foundation/logging/Log.h"

namespace Voxa {

static Logger::ILog& log = Logger::LogManager::GetLogger("Voxa.ConnectInterrogationTimer");

static double Now() {
    return Engine::Clock::Current().Time();
}

static Engine::Routine Later(double seconds, Engine::Ref<ConnectInterrogationTimer> timer,
                             void (ConnectInterrogationTimer::*then)()) {
    co_await Engine::Seconds(seconds);
    if (timer)
        (timer.Get()->*then)();
}

ConnectInterrogationTimer::ConnectInterrogationTimer(Engine::Component& newRunner,
                                                     std::function<bool()> newServicesAreFullyKnown,
                                                     OnCompletion newOnCompletion)
    : runner(newRunner),
      servicesAreFullyKnown(std::move(newServicesAreFullyKnown)),
      onCompletion(std::move(newOnCompletion)) {
    log.Debug("ConnectInterrogationTimer created");
    globalTimer =
        runner->StartRoutine(Later(MINIMUM_INTERROGATION_TIME, this, &ConnectInterrogationTimer::HandleGlobalTimeout));
}

ConnectInterrogationTimer::~ConnectInterrogationTimer() {
    StopTimers();
}

void ConnectInterrogationTimer::StopTimers() {
    if (!runner)
        return;
    runner->StopRoutine(globalTimer);
    runner->StopRoutine(idleTimer);
}

void ConnectInterrogationTimer::HandleGlobalTimeout() {
    log.Debug("Interrogation minimum-timer triggered");
    minimumTimePassed = true;
    // A hub that is still responding gets more time. It can be slow because several hubs connect at once, or because
    // the tablet or phone is slow.
    if (!(gotHubAlerts && gotHubProperties) && Now() < lastProgress + EXTRA_TIME) {
        globalTimer = runner->StartRoutine(Later(EXTRA_TIME, this, &ConnectInterrogationTimer::HandleGlobalTimeout));
        return;
    }
    if (!gotHubAlerts)
        AbortInterrogation("Hub alerts missing at global timeout");
    else if (!gotHubProperties)
        AbortInterrogation("Hub properties missing at global timeout");
    else
        MajorProgressTick();
}

void ConnectInterrogationTimer::HandleIdleTimeout() {
    log.Debug("Interrogation idle-timer triggered");
    auto self = HoldSelf();
    minimumTimePassed = true;
    MajorProgressTick();
    if (!done)
        AbortInterrogation("Idle timeout.");
}

void ConnectInterrogationTimer::MinorProgressTick() {
    if (!runner || done)
        return;
    lastProgress = Now();
    runner->StopRoutine(idleTimer);
    idleTimer = runner->StartRoutine(Later(MAX_TIME_TO_WAIT_FOR_NEXT_PACKAGE_DURING_INTERROGATION, this,
                                           &ConnectInterrogationTimer::HandleIdleTimeout));
}

void ConnectInterrogationTimer::MajorProgressTick() {
    if (!minimumTimePassed || !gotHubAlerts || !gotHubProperties || !servicesAreFullyKnown()) {
        MinorProgressTick();
        return;
    }
    log.Info("Interrogation completed.");
    Terminate(true);
}

void ConnectInterrogationTimer::GotHubAlerts() {
    gotHubAlerts = true;
    MajorProgressTick();
}

void ConnectInterrogationTimer::GotHubProperties() {
    gotHubProperties = true;
    MajorProgressTick();
}

void ConnectInterrogationTimer::AbortInterrogation(std::string_view reason) {
    log.Warn("Interrogation aborted: ", reason);
    Terminate(false);
}

void ConnectInterrogationTimer::Terminate(bool success) {
    if (std::exchange(done, true)) {
        log.Error("Double done! ", success ? "True" : "False");
        return;
    }
    auto self = HoldSelf();
    StopTimers();
    onCompletion(success);
}

} // namespace Voxa
