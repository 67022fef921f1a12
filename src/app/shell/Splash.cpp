/*
 * Animates the name on the splash screen. `Created` brings the outer pieces together, and `Leave`
 * drives them apart, fades the name and then destroys the object. Both use the same tweener and
 * move the pieces through `Place`.
 */
#include "Splash.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;
using Tweening::Easings;

// The first and the last piece of the app's name start at a distance of `apart` from their final positions.
constexpr float apart = 40;
constexpr float startPlace = 0, endPlace = 612; // the final positions

void Splash::Created() {
    // Sets the starting distance at once, before the tween takes its first step.
    Place(apart);
    tweener.OverSeconds(0.3f).EvaluatedBy(Easings::BackOut());
    tweener.Start(this, apart, 0, [this](float distance) { Place(distance); });
}

void Splash::Leave(std::function<void()> onComplete) {
    // Only the first call counts; the callback of a later call is dropped.
    if (std::exchange(isLeaving, true))
        return;
    tweener.OverSeconds(0.2f).EvaluatedBy(Easings::CircIn());
    tweener.Start(
        this, 0, 1,
        [this](float progress) {
            // Ends at 3 * 40 = 120, so the first piece stops at -120 and the last at 732.
            Place(3 * apart * progress);
            group->SetAlpha(1 - progress);
        },
        [this, onComplete = std::move(onComplete)] {
            GetObject().Destroy();
            onComplete();
        });
}

// A positive distance moves the first piece left and the last one right; 0 joins the name.
void Splash::Place(float distance) {
    start->Rect().SetAnchoredPosition({startPlace - distance, 0});
    end->Rect().SetAnchoredPosition({endPlace + distance, 0});
}

Node SplashTemplate(Splash& splash) {
    auto piece = [](const char* path, float width, float x) {
        return Node{"Piece", Anchored(Place::Left, width, 152, x), Image({.sprite = path, .receivesPointer = false})};
    };
    return {"Splash",
            OnScreen(Layer::Notification),
            MatWithMarks(),
            Button() >> splash.button,
            Node{"Name", Sized(782, 152), [](Object& object) { object.Rect().SetLocalScale(1.46f); },
                 Group() >> splash.group, piece("shell/splash-start.svg", 186, startPlace) >> splash.start,
                 piece("shell/splash-name.svg", 454, 172), piece("shell/splash-end.svg", 170, endPlace) >> splash.end},
            Node{"Message", Docked(Place::Bottom, 60, {40, 80, 40, 0}),
                 Words(splash.message, Sentence(Place::Center), Paper)}};
}

} // namespace Kinetra
