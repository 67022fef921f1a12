#pragma once

#include "HolidaySpecials.h"
#include "Sparks.h"
#include "engine/sound/AudioSource.h"
#include "engine/sound/PackagedClip.h"

namespace Kinetra {

// Shows three fireworks rockets, one after the other. This takes three seconds.
class NewYearSpecial final : public HolidaySpecial {
public:
    Engine::Ref<Sparks> sparks;

    static Engine::Node Template(NewYearSpecial& special);

    void StartAnimation(std::function<void()> onComplete) override;
    void StopAnimation(std::function<void()> onComplete) override;
    void Update() override;

private:
    struct Rocket {
        Engine::Vector2 begin;
        float height;
        Engine::Color32 color;
        float time; // seconds since the rocket started; negative before its start
        bool hasRisen = false, hasBurst = false;
        Engine::Ref<Engine::AudioSource> sound;
    };

    void Fly(Rocket& rocket);
    void Burst(const Rocket& rocket, Engine::Vector2 place);

    std::vector<Rocket> rockets;
    std::function<void()> whenComplete;
    std::shared_ptr<Engine::PackagedClip> swushClip, breakClip;
};

} // namespace Kinetra
