#pragma once

#include "CountdownTimer.h"
#include "engine/scene/Component.h"

#include <vector>

namespace Common {

class TimerProvider;

class FrameWaiter {
public:
    FrameWaiter(TimerProvider& newProvider, int newFrames) : provider(newProvider), frames(newFrames) {}
    void BeforeCalling(std::function<void()> action, std::string_view callerID = {});

private:
    TimerProvider& provider;
    int frames;
};

class ITimerProvider {
public:
    virtual ~ITimerProvider() = default;

    // Advances the timer in every frame from now on. The caller still owns the timer and may destroy it at any time.
    virtual void AddTimer(CountdownTimer& timer, std::string callerID) = 0;
    // Stops advancing the timer, and returns whether it had been added. If the action of another timer calls this
    // function, the removed timer can still fire in the current frame.
    virtual bool RemoveTimer(CountdownTimer& timer) = 0;
    virtual FrameWaiter WaitForFrames(int frames) = 0;
};

// Advances all timers once per frame. There can only be one provider, which `Instance` returns. Any further provider
// destroys itself, together with its object, as soon as it is created.
class TimerProvider : public Engine::Component, public ITimerProvider {
public:
    static constexpr int UpdateOrder = Engine::UpdateOrders::Timers;

    static TimerProvider& Instance();

    void AddTimer(CountdownTimer& timer, std::string callerID) override;
    bool RemoveTimer(CountdownTimer& timer) override;
    FrameWaiter WaitForFrames(int frames) override { return {*this, frames}; }

    void Created() override;
    void Update() override;

private:
    inline static Engine::Ref<TimerProvider> instance;

    std::vector<Engine::Ref<CountdownTimer>> timers;
};

} // namespace Common
