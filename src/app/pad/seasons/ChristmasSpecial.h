#pragma once

#include "HolidaySpecials.h"
#include "Sparks.h"
#include "engine/sound/AudioSource.h"
#include "engine/sound/PackagedClip.h"
#include "foundation/ui/tweening/Tweener.h"

namespace Kinetra {

// Simulates lights on a wire, as a chain of points that keep their distances. Some of them are fixed, and the wire
// hangs from these.
class LightString {
public:
    struct Light {
        Engine::Vector2 position, previous;
        bool isFixed;
    };
    static constexpr float DistanceBetweenLights = 80, Slack = 1.025f;
    static constexpr int LightsPerCurve = 5;

    // Hangs up the wire, centred over this width. Fixed lights are at height 0.
    void Hang(float width);
    // Moves the lights. `tears` is called for each fixed light, which comes loose if the result is true.
    void Step(float seconds, Engine::Vector2 pull, const std::function<bool()>& tears);
    const std::vector<Light>& Lights() const { return lights; }
    void Clear() { lights.clear(); }

private:
    std::vector<Light> lights;
};

// Decorates the screen with blinking lights, holly and snow, and plays a Christmas song.
class ChristmasSpecial final : public HolidaySpecial {
public:
    Engine::Ref<Sparks> sparks;
    Engine::Ref<Engine::Object> leftSprig, rightSprig;
    Engine::Ref<Engine::AudioSource> audioSource;

    static Engine::Node Template(ChristmasSpecial& special);

    void Created() override { PlaceSprigs(1); }
    void StartAnimation(std::function<void()> onComplete) override;
    void StopAnimation(std::function<void()> onComplete) override;
    void Update() override;

private:
    void Begin();
    void PlaceSprigs(float away);
    void FadeVolume(float volume, std::function<void()> onComplete);
    void Move();
    void Draw(Engine::Mesh& mesh) const;

    std::shared_ptr<Engine::PackagedClip> song; // the chosen song while it is being decoded, otherwise null
    std::function<void()> whenComplete;
    LightString wire;
    float width = 0; // width over which the wire hangs
    bool isSnowing = false;
    float lift = 0; // how far the lights have risen while they leave
    float sprigsAway = 1, timeToMove = 0, flakesDue = 0;
    double beganAt = 0;
    Tweening::FloatTweener audioVolumeTweener, sprigTweener, lightTweener;
};

} // namespace Kinetra
