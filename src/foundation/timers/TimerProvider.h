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

    // The timer stays the caller's and may be freed at any time.
    virtual void AddTimer(CountdownTimer& timer, std::string callerID) = 0;
    // Answers whether it was there. In a pass that is under way it still advances.
    virtual bool RemoveTimer(CountdownTimer& timer) = 0;
    virtual FrameWaiter WaitForFrames(int frames) = 0;
};

// Advances all timers once a frame. There is one; another that is made destroys its own object.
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
