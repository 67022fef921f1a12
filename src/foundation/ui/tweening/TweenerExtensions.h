#pragma once

#include "Tweener.h"
#include "engine/scene/Object.h"
#include "engine/ui/Image.h"

#include <cmath>
#include <optional>

namespace Tweening {

using Completion = std::function<void()>;
using Easing = std::optional<EasingEquation>;

// Starts a tween that keeps itself alive. If the target is destroyed, the tween ends without calling its completion
// callback.
template <Edition Kind, class Target, class Value, class Show>
std::shared_ptr<AnyTweener> StartTween(Engine::Ref<Target> target, Value start, Value end, float duration, Show show,
                                       Completion onComplete, const Easing& easing) {
    auto tweener = std::make_shared<Tweener<Value, Kind>>();
    tweener->OverSeconds(duration);
    if (easing)
        tweener->EvaluatedBy(*easing);
    tweener->Start(
        start, end,
        [tweener, target, show](Value value) {
            if (target)
                show(*target, value);
            else
                tweener->Stop();
        },
        [target, complete = std::move(onComplete)] {
            if (target && complete)
                complete();
        });
    return tweener;
}

// Animates one property of an object, from a given value or from the current one:
//
//     TweenerExtensions::TweenAnchoredPosition(panel, {0, 0}, Durations::DRAWER_OPEN, [this] { Opened(); });
//
// If several tweens of the same property run at once, the one that was started last determines the value until it ends.
// With a duration of about 0, the end value is set immediately, during the call.
template <Edition Kind, class Target, class Value, class Part = Target>
struct PropertyTween {
    Value (Part::*get)() const;
    void (Part::*set)(Value);

    void operator()(Engine::Ref<Target> target, Value start, Value end, float duration, Completion onComplete = {},
                    const Easing& easing = {}) const {
        Start(target, start, end, duration, std::move(onComplete), easing);
    }
    void operator()(Engine::Ref<Target> target, Value end, float duration, Completion onComplete = {},
                    const Easing& easing = {}) const {
        if (target)
            Start(target, Usable((PartOf(*target).*get)()), end, duration, std::move(onComplete), easing);
    }

    // Returns whether the end value is set immediately. For properties of graphics, such as colors, a negative duration
    // counts as 0. For other properties, a tween with a negative duration keeps the start value and never ends.
    static bool IsAtOnce(float duration) {
        return (std::derived_from<Target, Engine::Graphic> ? duration : std::abs(duration)) < 0.001f;
    }

    // Starts the animation and returns its tweener. Returns null if there is no target, or if the duration is so short
    // that the end value is set immediately.
    std::shared_ptr<AnyTweener> Start(Engine::Ref<Target> target, Value start, Value end, float duration,
                                      Completion onComplete, const Easing& easing) const {
        if (!target)
            return nullptr;
        if (!IsAtOnce(duration)) {
            auto show = [*this](Target& shown, Value value) { (PartOf(shown).*set)(value); };
            return StartTween<Kind>(target, start, end, duration, show, std::move(onComplete), easing);
        }
        (PartOf(*target).*set)(end);
        if (onComplete)
            onComplete();
        return nullptr;
    }

private:
    static Part& PartOf(Target& target) {
        if constexpr (std::is_same_v<Part, Engine::Rectangle>)
            return target.Rect();
        else
            return target;
    }
    // Replaces a start value that is NaN with 0. In a color, only the alpha is replaced. A tween that starts at NaN
    // would show NaN until its last step.
    static Value Usable(Value value) {
        if constexpr (std::is_same_v<Value, Engine::Color>)
            value.a = std::isnan(value.a) ? 0 : value.a;
        else if constexpr (std::is_same_v<Value, float>)
            value = std::isnan(value) ? 0 : value;
        return value;
    }
};

// The tweens that exist for both the app and the connection center.
template <Edition Kind>
class SharedTweens {
protected:
    using Rectangle = Engine::Rectangle;
    template <class Value>
    using RectangleTween = PropertyTween<Kind, Engine::Object, Value, Rectangle>;

public:
    static constexpr PropertyTween<Kind, Engine::Graphic, Engine::Color> TweenColor{&Engine::Graphic::GetColor,
                                                                                    &Engine::Graphic::SetColor};
    static constexpr PropertyTween<Kind, Engine::Image, float> TweenFillAmount{&Engine::Image::FillAmount,
                                                                               &Engine::Image::SetFillAmount};
    static constexpr RectangleTween<Engine::Vector3> TweenLocalScale{&Rectangle::LocalScale, &Rectangle::SetLocalScale};
    static constexpr RectangleTween<Engine::Vector3> TweenMove{&Rectangle::WorldPosition, &Rectangle::SetWorldPosition};
    static constexpr RectangleTween<Engine::Vector2> TweenAnchoredPosition{&Rectangle::AnchoredPosition,
                                                                           &Rectangle::SetAnchoredPosition};
    // In degrees. Each angle is animated separately: from 350 to 10, the object turns by 340 degrees.
    static constexpr RectangleTween<Engine::Vector3> TweenEulerAngles{&Rectangle::WorldEulerAngles,
                                                                      &Rectangle::SetWorldEulerAngles};

    // `TweenWait` calls `onComplete` after some time. `TweenActive` activates or deactivates an object after some time,
    // then calls `onComplete`. Even with a time of 0, this happens at the next update at the earliest.
    static void TweenWait(float time, Completion onComplete) {
        auto tweener = std::make_shared<Tweener<float, Kind>>();
        tweener->OverSeconds(time).Start(
            0, 0, [tweener](float) {}, std::move(onComplete));
    }
    static void TweenActive(Engine::Ref<Engine::Object> object, bool isOn, float timeToTakeEffect,
                            Completion onComplete) {
        if (!object)
            return;
        auto switchActive = [object, isOn, complete = std::move(onComplete)] {
            object->SetActive(isOn);
            if (complete)
                complete();
        };
        StartTween<Kind>(object, 0.0f, 0.0f, timeToTakeEffect, [](Engine::Object&, float) {}, switchActive, {});
    }
};

enum class ActiveState {
    Keep,
    // During the tween, the object is active while its alpha is above 0. A tween with a duration of about 0 does not
    // change whether the object is active.
    FollowAlpha,
};

class TweenerExtensions : public SharedTweens<Edition::App> {
    using Graphic = Engine::Graphic;

public:
    static constexpr RectangleTween<Engine::Vector2> TweenPivot{&Rectangle::Pivot, &Rectangle::SetPivot};

    static void TweenFade(Engine::Ref<Graphic> graphic, float startValue, float endValue, float duration,
                          ActiveState state = ActiveState::FollowAlpha, Completion onComplete = {},
                          const Easing& easing = {});
    static void TweenFade(Engine::Ref<Graphic> graphic, float endValue, float duration,
                          ActiveState state = ActiveState::FollowAlpha, Completion onComplete = {},
                          const Easing& easing = {});

    // Animates the volume of any class with `Volume` and `SetVolume`. Stops a volume tween that is still running on the
    // same source.
    template <class Source>
    static void TweenVolume(Source& source, float start, float end, float duration, Completion onComplete = {},
                            const Easing& easing = {}) {
        StopVolumeTweenOn(source);
        constexpr PropertyTween<Edition::App, Source, float> tween{&Source::Volume, &Source::SetVolume};
        if (auto tweener = tween.Start(source, start, end, duration, std::move(onComplete), easing))
            KeepVolumeTween(source, tweener);
    }
    template <class Source>
    static void TweenVolume(Source& source, float end, float duration, Completion onComplete = {},
                            const Easing& easing = {}) {
        TweenVolume(source, source.Volume(), end, duration, std::move(onComplete), easing);
    }

private:
    static void StopVolumeTweenOn(const Engine::Trackable& source);
    static void KeepVolumeTween(const Engine::Trackable& source, const std::shared_ptr<AnyTweener>& tweener);
};

namespace ConnectionCenter {

class TweenerExtensions : public SharedTweens<Edition::ConnectionCenter> {
    using Graphic = Engine::Graphic;

public:
    // Only changes the alpha. The app's `TweenFade` can also deactivate an object that has become invisible.
    static constexpr PropertyTween<Edition::ConnectionCenter, Graphic, float> TweenFade{&Graphic::Alpha,
                                                                                        &Graphic::SetAlpha};
    static constexpr RectangleTween<Engine::Vector2> TweenAnchorMin{&Rectangle::AnchorMin, &Rectangle::SetAnchorMin};
    static constexpr RectangleTween<Engine::Vector2> TweenAnchorMax{&Rectangle::AnchorMax, &Rectangle::SetAnchorMax};
};

} // namespace ConnectionCenter

} // namespace Tweening
