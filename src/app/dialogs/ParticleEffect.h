#pragma once

#include "app/services/ColorSet.h"
#include "engine/scene/Object.h"

namespace Kinetra {

struct ParticleEffectArguments {
    Engine::Vector2 Dimensions{}; // of the area that it comes from, in the units of its place
    float Speed = 0, RotationSpeed = 0, Duration = 0, LifeTime = 0;
    std::optional<Kinetra::ColorSet> ColorSet{}; // without colours nothing bursts
    Engine::Vector2 Center{};                    // from the middle of the place
};

// Short bursts of small pieces, such as when a widget is put on the pad.
class ParticleEffect final : public Engine::Component {
public:
    // The effect appears in the place, in front of all that is there, and goes by itself.
    void Play(const ParticleEffectArguments& arguments, Engine::Object& place);
    void StopImmediate();

private:
    std::vector<Engine::Ref<Engine::Object>> bursts;
};

} // namespace Kinetra
