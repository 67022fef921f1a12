#pragma once

#include "Easings.h"
#include "engine/core/Event.h"
#include "engine/core/Vectors.h"

namespace Tweening {

class UpdateInvoker;

// Tweeners of the app and of the connection center are updated separately. Those of the connection center ignore the
// time scale.
enum class Edition { App, ConnectionCenter };

// The base class of tweeners for all types of values. Callbacks may stop, restart or destroy any tweener, including
// their own. The tweener keeps its callbacks until the run ends. So a progress callback that holds a `shared_ptr` to
// its tweener keeps the tweener alive until then.
class AnyTweener : public Engine::Trackable {
public:
    // Raised whenever a run has lasted its full duration. To be notified of a single run, pass a completion callback to
    // `Start` instead.
    Engine::Event<> OnComplete;

    bool IsRunning() const { return run && !completed; }
    // True from the moment when a run has ended by itself until the next start or stop.
    bool IsCompleted() const { return completed; }

    // Ends the run without calling its completion callback.
    void Stop();
    // Adds a completion callback for the current run only.
    void AppendToOnComplete(std::function<void()> onComplete);

protected:
    explicit AnyTweener(Edition newEdition)
        : edition(newEdition), ignoreTimeScale(newEdition == Edition::ConnectionCenter) {}
    // A copy has the same settings and does not run.
    AnyTweener(const AnyTweener& other)
        : Trackable(other),
          edition(other.edition),
          ignoreTimeScale(other.ignoreTimeScale),
          duration(other.duration),
          easingEquation(other.easingEquation) {}
    AnyTweener& operator=(const AnyTweener&) = delete;
    ~AnyTweener() = default;

    void Begin(std::function<void(float)> onProgress, std::function<void()> onComplete,
               const Engine::Trackable* owner = nullptr);

    const Edition edition;
    bool ignoreTimeScale;
    float duration = 0.4f;
    EasingEquation easingEquation = Easings::SineInOut();

private:
    friend class UpdateInvoker;
    struct Run;

    void Update(float deltaTime);
    float NextStep(float deltaTime) const;

    float step = 0;
    bool completed = false;
    std::shared_ptr<Run> run;
    Engine::Ref<UpdateInvoker> updateInvoker;
};

// Returns a value between `from` (if `e` is 0) and `to` (if `e` is 1). If `e` is less than 0 or greater than 1, the
// result lies beyond `from` or `to`.
template <class T>
T Interpolate(T from, T to, float e) {
    return e == 1 ? to : Engine::Lerp(from, to, e);
}
Engine::Color Interpolate(Engine::Color from, Engine::Color to, float e);
Engine::Quaternion Interpolate(Engine::Quaternion from, Engine::Quaternion to, float e);

// Animates one value at a time:
//
//     tweener.OverSeconds(0.3f).EvaluatedBy(Easings::CircOut()).Start(0, 1, [this](float alpha) { SetAlpha(alpha); });
//
// The settings are kept for later runs, and changes apply from the next step on. A new start replaces the current run,
// whose completion callback is not called.
template <class T, Edition Kind>
class Tweener : public AnyTweener {
public:
    Tweener() : AnyTweener(Kind) {}

    Tweener& OverSeconds(float seconds) {
        duration = seconds;
        return *this;
    }
    Tweener& EvaluatedBy(EasingEquation easing) {
        easingEquation = std::move(easing);
        return *this;
    }
    Tweener& Start(T from, T to, std::function<void(T)> onProgress, std::function<void()> onComplete = {}) {
        Begin([from, to, progress = std::move(onProgress)](float e) { progress(Interpolate(from, to, e)); },
              std::move(onComplete));
        return *this;
    }
    // Starts a run that ends early if `owner` is destroyed. Then the completion callback is not called.
    Tweener& Start(const Engine::Trackable* owner, T from, T to, std::function<void(T)> onProgress,
                   std::function<void()> onComplete = {}) {
        Begin([from, to, progress = std::move(onProgress)](float e) { progress(Interpolate(from, to, e)); },
              std::move(onComplete), owner);
        return *this;
    }
    // Calls the completion callback after the duration, without animating a value.
    void Wait(const Engine::Trackable* owner, std::function<void()> onComplete) {
        Begin([](float) {}, std::move(onComplete), owner);
    }
    void IgnoreTimeScale(bool ignore) requires(Kind == Edition::App) { ignoreTimeScale = ignore; }
};

using FloatTweener = Tweener<float, Edition::App>;
using Vector2Tweener = Tweener<Engine::Vector2, Edition::App>;
using Vector3Tweener = Tweener<Engine::Vector3, Edition::App>;
using ColorTweener = Tweener<Engine::Color, Edition::App>;
using QuaternionTweener = Tweener<Engine::Quaternion, Edition::App>;

namespace ConnectionCenter {
using FloatTweener = Tweener<float, Edition::ConnectionCenter>;
using Vector2Tweener = Tweener<Engine::Vector2, Edition::ConnectionCenter>;
using Vector3Tweener = Tweener<Engine::Vector3, Edition::ConnectionCenter>;
using ColorTweener = Tweener<Engine::Color, Edition::ConnectionCenter>;
using QuaternionTweener = Tweener<Engine::Quaternion, Edition::ConnectionCenter>;
} // namespace ConnectionCenter

} // namespace Tweening
