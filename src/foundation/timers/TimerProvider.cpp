/*
 * Advances the added timers once per frame and runs other actions after a number of frames. The
 * list does not own its timers, so Update drops the entries of destroyed ones before it advances
 * the rest.
 */
#include "TimerProvider.h"

#include "engine/core/Clock.h"
#include "foundation/logging/LogFactory.h"
#include "foundation/util/PersistentHost.h"

namespace Common {

static Logging::ILog& log = Logging::LogFactory::Create("Common.TimerProvider");

static Engine::Routine CallAfter(int frames, std::function<void()> action) {
    // Waits before it checks the count, so 3 waits three frames, while 0 or a negative number
    // still waits one.
    do
        co_await Engine::NextFrame();
    while (--frames > 0);
    action();
}

void FrameWaiter::BeforeCalling(std::function<void()> action, std::string_view callerID) {
    log.Info("TimerList: Adding new timer to the list, caller class: ", callerID);
    // The coroutine keeps its own frame count and action, so this FrameWaiter may be gone before
    // the action runs.
    provider.StartRoutine(CallAfter(frames, std::move(action)));
}

TimerProvider& TimerProvider::Instance() {
    return PersistentHost(instance, "TimerProvider");
}

void TimerProvider::Created() {
    if (instance) {
        GetObject().Destroy();
        return;
    }
    instance = this;
    GetObject().SetParent(Engine::World::Current().Persistent(), Engine::Object::Keep::World);
    log.Info("TimerProvider created");
}

void TimerProvider::AddTimer(CountdownTimer& timer, std::string callerID) {
    log.Info("TimerList: Adding new timer to the list, caller class: ", callerID);
    timer.callerID = std::move(callerID);
    // Adding a timer again only updates its callerID. A second entry would advance it twice per
    // frame.
    if (std::find(timers.begin(), timers.end(), &timer) == timers.end())
        timers.emplace_back(timer);
}

bool TimerProvider::RemoveTimer(CountdownTimer& timer) {
    log.Info("TimerList: Trying to remove timer from the list, caller class: ", timer.callerID.value_or(""));
    return std::erase(timers, &timer) > 0;
}

void TimerProvider::Update() {
    std::erase_if(timers, [](auto& timer) { return !timer; });
    // A copy, because an action may add, remove or destroy any timer.
    auto current = timers;
    // The check is repeated because an earlier action in this loop may have destroyed the timer. A
    // timer added by an action is not in the copy and first advances in the next frame.
    for (auto& timer : current)
        if (timer)
            timer->UpdateTimer(Time().DeltaTime());
}

} // namespace Common
