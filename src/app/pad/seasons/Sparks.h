#pragma once

#include "engine/ui/Graphic.h"

#include <random>

namespace Kinetra {

// Draws round particles that fly and fade, such as snow and the sparks of a rocket. `drawMore` can add other shapes.
class Sparks final : public Engine::Graphic {
public:
    struct Spark {
        Engine::Vector2 position, velocity;
        Engine::Color32 color;
        float size, life; // `life` in seconds
        float age = 0;
    };

    Engine::Vector2 pull; // accelerates all sparks, in units per s²
    std::function<void(Engine::Mesh&)> drawMore;

    Sparks() { SetReceivesPointer(false); }

    void Add(const Spark& spark) { sparks.push_back(spark); }
    // Lets all current sparks fade within this time.
    void Fade(float seconds);
    std::size_t Count() const { return sparks.size(); }
    float Random(float from, float to) { return std::uniform_real_distribution(from, to)(random); }

    void Update() override;

    static void AddDisc(Engine::Mesh& mesh, Engine::Vector2 center, float size, Engine::Color32 color);
    static void AddLine(Engine::Mesh& mesh, Engine::Vector2 from, Engine::Vector2 to, float width,
                        Engine::Color32 color);

protected:
    void Build(Engine::Mesh& mesh) override;

private:
    std::vector<Spark> sparks;
    std::mt19937 random{std::random_device{}()};
    bool wasEmpty = true;
};

} // namespace Kinetra
