#pragma once

#include "engine/core/Lifetime.h"
#include "engine/core/Routine.h"

#include <functional>
#include <string_view>

namespace Engine {
class Component;
}

namespace Voxa {

// Decides when the interrogation of a newly connected hub ends. It succeeds when everything is known and the hub has
// had a few seconds to report more. It fails if the hub stops responding before everything is known.
class ConnectInterrogationTimer : public Engine::SelfHolding {
public:
    using OnCompletion = std::function<void(bool success)>;

    // Starts the timer immediately. `newOnCompletion` may release the timer.
    ConnectInterrogationTimer(Engine::Component& newRunner, std::function<bool()> newServicesAreFullyKnown,
                              OnCompletion newOnCompletion);
    ~ConnectInterrogationTimer() override;

    void MinorProgressTick();
    void MajorProgressTick();
    void GotHubAlerts();
    void GotHubProperties();
    void Cancel() { AbortInterrogation("Cancelled"); }

private:
    static constexpr double MINIMUM_INTERROGATION_TIME = 3, EXTRA_TIME = 1,
                            MAX_TIME_TO_WAIT_FOR_NEXT_PACKAGE_DURING_INTERROGATION = 2.5;

    void HandleGlobalTimeout();
    void HandleIdleTimeout();
    void AbortInterrogation(std::string_view reason);
    void Terminate(bool success);
    void StopTimers();

    const Engine::Ref<Engine::Component> runner;
    const std::function<bool()> servicesAreFullyKnown;
    const OnCompletion onCompletion;
    Engine::RoutineHandle globalTimer, idleTimer;
    double lastProgress = -EXTRA_TIME; // time of the last response; initially so early that it grants no extra time
    bool gotHubAlerts = false, gotHubProperties = false, minimumTimePassed = false, done = false;
};

} // namespace Voxa
