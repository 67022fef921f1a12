/*
 * Shows bursts of shrinking, coloured pieces around an area. `Play` adds a child object with a
 * `Burst` to the given place and remembers a reference to it. From then on the burst runs by
 * itself: an update emits the pieces that are due, moves them, drops the expired ones and rebuilds
 * the mesh. It destroys its own object once emission is over and no piece is left, so
 * `StopImmediate` may find references to objects that are already gone.
 */
#include "ParticleEffect.h"

#include "engine/core/Clock.h"
#include "engine/ui/Image.h"

#include <random>

namespace Kinetra {

using namespace Engine;

namespace {

// Draws all pieces of one burst as a single mesh.
class Burst final : public Graphic {
public:
    explicit Burst(const ParticleEffectArguments& newArguments)
        : arguments(newArguments), strength(newArguments.Dimensions.Length()) {
        SetReceivesPointer(false);
    }

    void Update() override {
        float seconds = Time().DeltaTime();
        age += seconds;
        // This is the total due since the start, not the number for this frame, so the frame rate
        // does not change how many pieces appear. With a strength of 4 and a duration of 0.5, 20
        // pieces are due after 0.1 seconds, and the total stops at 100.
        float emitted = std::min(age, arguments.Duration) * strength * piecesPerSecond;
        for (; float(count) < emitted; ++count)
            pieces.push_back(Emit());
        for (auto& piece : pieces)
            Move(piece, seconds);
        std::erase_if(pieces, [](auto& piece) { return piece.age >= piece.lifeTime; });
        if (pieces.empty() && age >= arguments.Duration)
            GetObject().Destroy();
        Rebuild();
    }

protected:
    void Build(Mesh& mesh) override {
        mesh.sprite = dot;
        for (auto& piece : pieces) {
            // Shrinks linearly to nothing: halfway through its life, a piece has a radius of
            // 0.075. `Update` has already removed pieces whose age has reached their lifetime, so
            // a lifetime of 0 does not get as far as this division.
            float radius = largestRadius * (1 - piece.age / piece.lifeTime);
            Vector2 corner = piece.position - Vector2{radius, radius};
            mesh.AddQuad({corner.x, corner.y, 2 * radius, 2 * radius}, {0, 0, 1, 1}, piece.color);
        }
    }

private:
    static constexpr float piecesPerSecond = 50, largestRadius = 0.15f;

    struct Piece {
        Vector2 position, velocity;
        float turning, lifeTime, age = 0;
        Color32 color;
    };

    static float Random(float low, float high) {
        static std::minstd_rand random(std::random_device{}());
        return std::uniform_real_distribution<float>(low, high)(random);
    }
    // Varies the value by up to 20 %.
    static float About(float value) { return value * Random(0.8f, 1.2f); }

    Piece Emit() const {
        // The pieces start just outside the area of `Dimensions`. This area usually contains a widget with the same
        // colors, and the pieces would be hard to see in front of the widget.
        constexpr float edge = 0.66f;
        // Picks a point on the upper or lower edge. The next line swaps the coordinates half of
        // the time, which gives the left and right edges. For an area of 4 x 2, the pieces start
        // at y = ±1.32 or x = ±2.64, while the area itself ends at ±1 and ±2.
        Vector2 side{Random(-edge, edge), Random(0, 1) < 0.5f ? -edge : edge};
        Vector2 place = arguments.Dimensions * (Random(0, 1) < 0.5f ? side : Vector2{side.y, side.x});
        Vector2 outwards = place / std::max(place.Length(), 0.001f);
        // `Play` returns early without a colour set, so there is one to dereference here.
        Color from = arguments.ColorSet->Primary(), to = arguments.ColorSet->Secondary();
        float share = Random(0, 1);
        Color color{std::lerp(from.r, to.r, share), std::lerp(from.g, to.g, share), std::lerp(from.b, to.b, share),
                    std::lerp(from.a, to.a, share)};
        return {place,
                outwards * About(strength * arguments.Speed),
                About(strength * arguments.RotationSpeed),
                About(arguments.LifeTime),
                0,
                ToColor32(color)};
    }
    void Move(Piece& piece, float seconds) const {
        piece.age += seconds;
        float noise = strength * 0.1f;
        // A vector at right angles to the position, so `turning` is an angular speed around the
        // centre. At (2, 0), a value of 0.5 adds a velocity of (0, 1).
        Vector2 around = Vector2{-piece.position.y, piece.position.x} * piece.turning;
        piece.velocity += Vector2{Random(-noise, noise), Random(-noise, noise)} * seconds;
        piece.position += (piece.velocity + around) * seconds;
    }

    ParticleEffectArguments arguments;
    float strength, age = 0;
    int count = 0;
    std::vector<Piece> pieces;
    SpritePtr dot = LoadSprite("ui/piece.svg");
};

} // namespace

void ParticleEffect::Play(const ParticleEffectArguments& arguments, Object& place) {
    if (!arguments.ColorSet)
        return;
    auto& object = place.AddChild("Burst");
    object.Rect().SetAnchoredPosition(arguments.Center);
    object.Add<Burst>(arguments);
    // Drops references to bursts that have ended, which would otherwise pile up with repeated
    // calls.
    std::erase_if(bursts, [](auto& burst) { return !burst; });
    bursts.emplace_back(object);
}

void ParticleEffect::StopImmediate() {
    for (auto& burst : std::exchange(bursts, {}))
        if (burst)
            burst->Destroy();
}

} // namespace Kinetra
