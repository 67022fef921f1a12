#pragma once

#include "app/services/ColorSet.h"
#include "engine/scene/Object.h"

namespace Kinetra {

struct ParticleEffectArguments {
    Engine::Vector2 Dimensions{}; // size of the area that the pieces come from
    float Speed = 0, RotationSpeed = 0, Duration = 0, LifeTime = 0;
    std::optional<Kinetra::ColorSet> ColorSet{}; // colors of the pieces; without them, nothing is shown
    Engine::Vector2 Center{};                    // centre of this area, relative to the centre of the parent object
};

// Short bursts of small pieces, such as when a widget is put on the pad.
class ParticleEffect final : public Engine::Component {
public:
    // Shows the effect in front of everything else in `place`. It removes itself at the end.
    void Play(const ParticleEffectArguments& arguments, Engine::Object& place);
    void StopImmediate();

private:
    std::vector<Engine::Ref<Engine::Object>> bursts;
};

} // namespace Kinetra
