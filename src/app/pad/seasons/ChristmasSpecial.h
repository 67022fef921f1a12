#pragma once

#include "HolidaySpecials.h"
#include "Sparks.h"
#include "engine/sound/AudioSource.h"
#include "engine/sound/PackagedClip.h"
#include "foundation/ui/tweening/Tweener.h"

namespace Kinetra {

// Lights on a wire that hangs from fixed ones: points that keep their distances.
class LightString {
public:
    struct Light {
        Engine::Vector2 position, previous;
        bool isFixed;
    };
    static constexpr float DistanceBetweenLights = 80, Slack = 1.025f;
    static constexpr int LightsPerCurve = 5;

    // Centred above the width, at height 0.
    void Hang(float width);
    // A hard shake can tear fixed lights loose: `tears` is asked for each.
    void Step(float seconds, Engine::Vector2 pull, const std::function<bool()>& tears);
    const std::vector<Light>& Lights() const { return lights; }
    void Clear() { lights.clear(); }

private:
    std::vector<Light> lights;
};

// Lights that blink, holly, snow and music.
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

    std::shared_ptr<Engine::PackagedClip> song; // while it is waited for
    std::function<void()> whenComplete;
    LightString wire;
    float width = 0; // of the wire
    bool isSnowing = false;
    float lift = 0; // of lights that leave
    float sprigsAway = 1, timeToMove = 0, flakesDue = 0;
    double beganAt = 0;
    Tweening::FloatTweener audioVolumeTweener, sprigTweener, lightTweener;
};

} // namespace Kinetra
