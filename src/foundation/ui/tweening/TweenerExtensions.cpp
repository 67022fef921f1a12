/*
 * Implements the app's fades, which can also switch objects on and off, and the list that limits
 * each audio source to one volume tween. `TweenVolume` first stops the old tween, then adds the
 * new one.
 */
#include "TweenerExtensions.h"

namespace Tweening {

// Volume tweens, each with its source, so that a new tween can stop the one that still runs on the same source.
static std::vector<std::pair<const void*, std::weak_ptr<AnyTweener>>> volumeTweens;

void TweenerExtensions::TweenFade(Engine::Ref<Graphic> graphic, float startValue, float endValue, float duration,
                                  ActiveState state, Completion onComplete, const Easing& easing) {
    constexpr PropertyTween<Edition::App, Graphic, float> fade{&Graphic::Alpha, &Graphic::SetAlpha};
    // These cases leave the active state alone. Without a graphic, nothing happens and
    // `onComplete` is not called.
    if (!graphic || state == ActiveState::Keep || fade.IsAtOnce(duration)) {
        fade(graphic, startValue, endValue, duration, std::move(onComplete), easing);
        return;
    }
    auto show = [](Graphic& shown, float alpha) {
        shown.SetAlpha(alpha);
        // A fade from 0 to 1 activates the object at the first step with a visible alpha, and a
        // fade to 0 deactivates it at the last.
        shown.GetObject().SetActive(alpha > 0);
    };
    StartTween<Edition::App>(graphic, startValue, endValue, duration, show, std::move(onComplete), easing);
}

void TweenerExtensions::TweenFade(Engine::Ref<Graphic> graphic, float endValue, float duration, ActiveState state,
                                  Completion onComplete, const Easing& easing) {
    if (!graphic)
        return;
    float alpha = graphic->Alpha();
    TweenFade(graphic, std::isnan(alpha) ? 0 : alpha, endValue, duration, state, std::move(onComplete), easing);
}

void TweenerExtensions::StopVolumeTweenOn(const Engine::Trackable& source) {
    std::erase_if(volumeTweens, [&](auto& entry) {
        auto tweener = entry.second.lock();
        if (tweener && entry.first == &source)
            tweener->Stop();
        // Also drops finished tweens of other sources, so the list does not keep growing.
        return !tweener || !tweener->IsRunning();
    });
}

void TweenerExtensions::KeepVolumeTween(const Engine::Trackable& source, const std::shared_ptr<AnyTweener>& tweener) {
    volumeTweens.emplace_back(&source, tweener);
}

} // namespace Tweening
