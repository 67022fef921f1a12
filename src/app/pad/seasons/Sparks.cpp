#include "Sparks.h"

#include "engine/core/Clock.h"
#include "engine/draw/Assets.h"

namespace Kinetra {

using namespace Engine;

void Sparks::Fade(float seconds) {
    for (auto& spark : sparks) {
        // Sparks only fade in the second half of their lives, so younger ones skip the rest of the first half.
        float lived = std::max(spark.age / spark.life, 0.5f);
        spark.life = 2 * seconds;
        spark.age = lived * spark.life;
    }
}

void Sparks::Update() {
    float seconds = Time().DeltaTime();
    for (auto& spark : sparks) {
        spark.age += seconds;
        spark.velocity = spark.velocity + pull * seconds;
        spark.position = spark.position + spark.velocity * seconds;
    }
    std::erase_if(sparks, [](auto& spark) { return spark.age >= spark.life; });
    bool isEmpty = sparks.empty() && !drawMore;
    if (!isEmpty || !wasEmpty)
        Rebuild();
    wasEmpty = isEmpty;
}

void Sparks::AddDisc(Mesh& mesh, Vector2 center, float size, Color32 color) {
    mesh.AddQuad(Area{center.x - size / 2, center.y - size / 2, size, size}, {0, 0, 1, 1}, color);
}

void Sparks::AddLine(Mesh& mesh, Vector2 from, Vector2 to, float width, Color32 color) {
    Vector2 along = to - from;
    float length = along.Length();
    if (length == 0)
        return;
    // Uses only the white middle of the sprite, so that the whole line has the plain `color`.
    constexpr Vector2 middle{0.5f, 0.5f};
    Vector2 aside{-along.y / length * width / 2, along.x / length * width / 2};
    mesh.AddQuad({Vertex{from - aside, middle, color}, Vertex{from + aside, middle, color},
                  Vertex{to + aside, middle, color}, Vertex{to - aside, middle, color}});
}

void Sparks::Build(Mesh& mesh) {
    mesh.sprite = LoadSprite("ui/piece.svg");
    if (drawMore)
        drawMore(mesh);
    for (auto& spark : sparks) {
        Color32 color = spark.color;
        color.a = static_cast<std::uint8_t>(255 * std::min(1.0f, 2 * (1 - spark.age / spark.life)));
        AddDisc(mesh, spark.position, spark.size, color);
    }
}

} // namespace Kinetra
