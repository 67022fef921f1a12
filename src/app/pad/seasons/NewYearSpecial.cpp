/*
 * Plays a fixed show of rockets, each with its own clock and sound source. `StartAnimation` fills
 * the list, `Update` advances the clocks, and `Fly` leaves a trail until `Burst` scatters the
 * sparks. The list also serves as the running state: while it is empty, `Update` does nothing.
 */
#include "NewYearSpecial.h"

#include "foundation/ui/tweening/Tweener.h"

#include <numbers>

namespace Kinetra {

using namespace Engine;

namespace {

constexpr float RiseTime = 1, BurstTime = 1, TimeBetween = 0.5f; // in seconds
constexpr Color32 colors[]{{0xFF, 0x6A, 0x4D}, {0xFF, 0xF1, 0x97}, {0x67, 0x96, 0xF5}};

void Play(AudioSource& source, PackagedClip& clip) {
    source.SetClip(clip.Get());
    source.Play();
}

} // namespace

Node NewYearSpecial::Template(NewYearSpecial& special) {
    return {"New year", Stretched(), Node{"Sparks", Stretched(), Sparks() >> special.sparks}};
}

void NewYearSpecial::StartAnimation(std::function<void()> onComplete) {
    // Removes the rockets of a running show and drops its callback without calling it.
    StopAnimation(nullptr);
    whenComplete = std::move(onComplete);
    swushClip = LoadClip("seasons/Rocket.ogg");
    breakClip = LoadClip("seasons/Burst.ogg");
    sparks->pull = {0, -200};
    auto screen = sparks->Rect().LocalArea();
    // With a width of 800, the rockets rise at 200, 400 and 600.
    float apart = std::floor(screen.width / (std::size(colors) + 1));
    for (std::size_t i = 0; i < std::size(colors); ++i) {
        auto number = static_cast<float>(i);
        Vector2 begin = screen.Min() + Vector2{apart * (number + 1), -0.5f * screen.height};
        float height = screen.y + (i % 2 == 0 ? 0.6f : 0.7f) * screen.height;
        auto& sound = GetObject().AddChild("Rocket").Add<AudioSource>();
        // The clocks start at 0, -0.5 and -1, so the last rocket rises after one second, bursts
        // after two and is finished after three.
        rockets.push_back({begin, height, colors[i], -TimeBetween * number, false, false, sound});
    }
}

// Calls `onComplete` before it returns. Sparks that are already flying are left to fade by
// themselves.
void NewYearSpecial::StopAnimation(std::function<void()> onComplete) {
    for (auto& rocket : rockets)
        rocket.sound->GetObject().Destroy();
    rockets.clear();
    whenComplete = nullptr;
    if (onComplete)
        onComplete();
}

void NewYearSpecial::Update() {
    if (rockets.empty())
        return;
    // Waits for the sound. Otherwise the first rocket would rise silently.
    if (!swushClip->Get() && swushClip->IsDecoding())
        return;
    for (auto& rocket : rockets) {
        rocket.time += Time().DeltaTime();
        if (rocket.time >= 0)
            Fly(rocket);
    }
    // The last rocket started latest, so its clock decides for all of them.
    if (rockets.back().time < RiseTime + BurstTime)
        return;
    // Takes the callback out first, because `StopAnimation` clears the member before it calls its
    // argument. The list may only be cleared here, after the loop over it.
    StopAnimation(std::exchange(whenComplete, nullptr));
    Ended();
}

void NewYearSpecial::Fly(Rocket& rocket) {
    if (rocket.hasBurst)
        return;
    // Sets the flag while testing it, so the sound starts only in the first frame of the flight.
    if (!std::exchange(rocket.hasRisen, true))
        Play(*rocket.sound, *swushClip);
    float share = Tweening::Easings::CircOut().Evaluate(std::min(rocket.time / RiseTime, 1.0f));
    Vector2 place{rocket.begin.x, Lerp(rocket.begin.y, rocket.height, share)};
    // The share is limited to 1, so the burst is exactly at `height` even if the frame comes late.
    if (rocket.time >= RiseTime)
        return Burst(rocket, place), void(rocket.hasBurst = true);
    sparks->Add({place, {sparks->Random(-20, 20), sparks->Random(-80, -20)}, rocket.color, 8, 0.5f});
}

// Reuses the rocket's source, so the burst replaces the sound of the rise. No spark outlives
// `BurstTime`, after which the show may end.
void NewYearSpecial::Burst(const Rocket& rocket, Vector2 place) {
    Play(*rocket.sound, *breakClip);
    for (int i = 0; i < 70; ++i) {
        float angle = sparks->Random(0, 2 * std::numbers::pi_v<float>), speed = sparks->Random(60, 380);
        sparks->Add({place,
                     {speed * std::cos(angle), speed * std::sin(angle)},
                     rocket.color,
                     sparks->Random(6, 14),
                     sparks->Random(0.6f, BurstTime)});
    }
}

} // namespace Kinetra
