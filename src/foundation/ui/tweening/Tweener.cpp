#include "Tweener.h"

#include "UpdateInvoker.h"

namespace Tweening {

struct AnyTweener::Run {
    std::function<void(float)> onProgress;
    bool isOwned;
    Engine::Ref<const Engine::Trackable> owner;
    Engine::Event<> completed;
};

void AnyTweener::Begin(std::function<void(float)> onProgress, std::function<void()> onComplete,
                       const Engine::Trackable* owner) {
    updateInvoker = UpdateInvoker::GetDefault(edition);
    auto replaced = std::exchange(run, std::make_shared<Run>(std::move(onProgress), owner != nullptr, owner));
    step = 0;
    completed = false;
    AppendToOnComplete(std::move(onComplete));
    updateInvoker->Add(*this);
}

void AnyTweener::Stop() {
    // Keeps the callbacks until the end of this function, because releasing them may destroy this tweener.
    auto ended = std::move(run);
    step = 0;
    completed = false;
    if (updateInvoker)
        updateInvoker->Remove(*this);
}

void AnyTweener::AppendToOnComplete(std::function<void()> onComplete) {
    if (IsRunning() && onComplete)
        run->completed.Add(std::move(onComplete));
}

void AnyTweener::Update(float deltaTime) {
    if (run->isOwned && !run->owner)
        return Stop();
    Engine::Ref<AnyTweener> self = this;
    auto current = run;
    step = NextStep(deltaTime);
    try {
        current->onProgress(easingEquation.Evaluate(step));
    } catch (...) {
        // Stops this tweener. Otherwise it would throw in every update, and the tweeners after it would never be
        // updated.
        if (self && run == current)
            Stop();
        throw;
    }
    if (!self || step < 1)
        return;

    completed = true;
    run.reset();
    OnComplete();
    // Calls the completion callback of this run, unless a subscriber of the event `OnComplete` has stopped the tweener
    // or started another run.
    if (self && completed)
        current->completed();
}

float AnyTweener::NextStep(float deltaTime) const {
    if (duration == 0)
        return 1;
    float scale = ignoreTimeScale ? 1 : Engine::Clock::Current().TimeScale();
    return std::clamp(step + deltaTime * scale / duration, 0.0f, 1.0f);
}

Engine::Color Interpolate(Engine::Color from, Engine::Color to, float e) {
    return {Interpolate(from.r, to.r, e), Interpolate(from.g, to.g, e), Interpolate(from.b, to.b, e),
            Interpolate(from.a, to.a, e)};
}

Engine::Quaternion Interpolate(Engine::Quaternion from, Engine::Quaternion to, float e) {
    // A quaternion and its negative are the same rotation. The sign is chosen so that the object turns the shorter way.
    if (from.x * to.x + from.y * to.y + from.z * to.z + from.w * to.w < 0)
        from = {-from.x, -from.y, -from.z, -from.w};
    Engine::Quaternion mixed{Interpolate(from.x, to.x, e), Interpolate(from.y, to.y, e), Interpolate(from.z, to.z, e),
                             Interpolate(from.w, to.w, e)};
    float length = std::hypot(std::hypot(mixed.x, mixed.y), std::hypot(mixed.z, mixed.w));
    return {mixed.x / length, mixed.y / length, mixed.z / length, mixed.w / length};
}

} // namespace Tweening
