/*
 * Runs a decoration whose start waits for its song: `StartAnimation` only loads a clip, and
 * `Update` calls `Begin` once decoding has ended. From then on, `Update` cuts the frame time into
 * fixed steps, and each step moves the wire, passes gravity on to the sparks and adds the flakes
 * that are due. The wire is no graphic of its own: `Sparks` calls `Draw` through `drawMore` while
 * it builds its mesh. Stopping lets lights, holly and snow leave quickly, but its callback waits
 * for the slower fade of the music.
 */
#include "ChristmasSpecial.h"

#include "engine/services/MotionSensors.h"
#include "engine/ui/Image.h"

namespace Kinetra {

using namespace Engine;
using Tweening::Easings;

namespace {

constexpr const char* songPaths[]{"VelmaroListenSongs/JingleBells.ogg", "seasons/Tannenbaum.ogg"};
constexpr Vector2 SprigSize{196, 140};
// `Gravity` pulls the lights on the screen, in units per s². `EarthGravity` is the real gravity in m/s², with which
// readings of the motion sensor are converted to g.
constexpr float StepTime = 1 / 60.0f, Gravity = 1000, EarthGravity = 9.81f;
// Thirty flakes per second that live for ten seconds add up to about 300 flakes at a time.
constexpr float SnowFlakeSpawnRate = 30, FlakeLife = 10;
constexpr Color32 bulbs[]{{0xFF, 0x6A, 0x4D}, {0xFF, 0xD9, 0x66}, {0x67, 0x96, 0xF5}, {0x7A, 0xC9, 0x7E}};

// Gives the colour of a bulb that is off. The cast drops the fraction, so 255 becomes 114.
Color32 Dark(Color32 color) {
    auto less = [](std::uint8_t part) { return static_cast<std::uint8_t>(part * 0.45f); };
    return {less(color.r), less(color.g), less(color.b)};
}

// Returns a point between b and c on a Catmull-Rom curve. a and d are the points before and after them.
Vector2 OnCurve(Vector2 a, Vector2 b, Vector2 c, Vector2 d, float t) {
    // Gives b at t = 0 and c at t = 1. The direction at b is that of c - a, so neighbouring pieces
    // of the wire join without a kink.
    return ((b * 2) + (c - a) * t + (a * 2 - b * 5 + c * 4 - d) * (t * t) + (b * 3 - a - c * 3 + d) * (t * t * t)) *
           0.5f;
}

// Converts an acceleration to g. Without a sensor, the device counts as held upright.
Vector3 InG(Vector3 acceleration) {
    return acceleration == Vector3() ? Vector3{0, -1, 0} : acceleration * (1 / EarthGravity);
}

} // namespace

// Rounds up to whole curves, so that both ends of the wire are fixed. A width of 1000 needs 13
// distances, hence 4 curves and 17 lights. These span 1280, so they reach from -140 to 1140. Since
// the list is built anew, lights that had come loose are fixed again.
void LightString::Hang(float width) {
    lights.clear();
    int curves = static_cast<int>(std::ceil(std::ceil(width / DistanceBetweenLights) / (LightsPerCurve - 1)));
    int count = curves * (LightsPerCurve - 1) + 1;
    float offset = (DistanceBetweenLights * static_cast<float>(count - 1) - width) / 2;
    for (int i = 0; i < count; ++i) {
        bool isFixed = i % (LightsPerCurve - 1) == 0;
        Vector2 place{DistanceBetweenLights * static_cast<float>(i) - offset, isFixed ? 0.0f : -1.0f};
        lights.push_back({place, place, isFixed});
    }
}

// Stores no speed: it follows from the distance between `previous` and `position`, of which 0.5%
// is lost per step. A fixed light has both at the same place, so it starts from rest when it comes
// loose.
void LightString::Step(float seconds, Vector2 pull, const std::function<bool()>& tears) {
    for (auto& light : lights) {
        light.isFixed = light.isFixed && !tears();
        if (light.isFixed)
            continue;
        Vector2 moved = (light.position - light.previous) * 0.995f + pull * (seconds * seconds);
        light.previous = std::exchange(light.position, light.position + moved);
    }
    // Each correction disturbs the distance to the neighbour that was corrected before, so the
    // chain only approaches the right lengths over several rounds.
    for (int round = 0; round < 12; ++round)
        for (std::size_t i = 1; i < lights.size(); ++i) {
            auto &a = lights[i - 1], &b = lights[i];
            Vector2 apart = b.position - a.position;
            float length = apart.Length();
            if (length == 0 || (a.isFixed && b.isFixed))
                continue;
            // The target is 80 * 1.025 = 82, so four pieces measure 328 between fixed lights that
            // are 320 apart, and the wire sags. At a length of 92, two loose lights move by 5
            // each, but a loose one beside a fixed one moves by 10.
            Vector2 correction = apart * ((length - DistanceBetweenLights * Slack) / length);
            float share = a.isFixed ? 0 : b.isFixed ? 1 : 0.5f;
            a.position = a.position + correction * share;
            b.position = b.position - correction * (1 - share);
        }
}

Node ChristmasSpecial::Template(ChristmasSpecial& special) {
    // A `turn` of -1 mirrors the picture for the right corner. The scale is set on the inner node,
    // so it does not affect the outer one, which `PlaceSprigs` moves.
    auto sprig = [](Vector2 corner, float turn) {
        return Node{"Sprig", Anchored(corner, SprigSize.x, SprigSize.y),
                    Node{"Holly", Stretched(),
                         Image({.sprite = "seasons/holly.svg", .keepsAspect = true, .receivesPointer = false}),
                         [turn](Object& object) {
                             object.Rect().SetLocalScale({turn, 1, 1});
                         }}};
    };
    return {"Christmas",
            Stretched(),
            AudioSource() >> special.audioSource,
            Node{"Sparks", Stretched(), Sparks() >> special.sparks},
            sprig(Place::TopLeft, 1) >> special.leftSprig,
            sprig(Place::TopRight, -1) >> special.rightSprig};
}

// `onComplete` is called when the music has faded in, not when the clip is loaded.
void ChristmasSpecial::StartAnimation(std::function<void()> onComplete) {
    whenComplete = std::move(onComplete);
    song = LoadClip(songPaths[sparks->Random(0, 1) < 0.5f ? 0 : 1]);
}

void ChristmasSpecial::StopAnimation(std::function<void()> onComplete) {
    // Without a song, `Update` cannot call `Begin` any more, so this also cancels a start that is
    // still waiting for the clip.
    song.reset();
    whenComplete = nullptr;
    isSnowing = false;
    sparks->Fade(0.25f);
    lightTweener.OverSeconds(0.25f).EvaluatedBy(Easings::CircOut());
    lightTweener.Start(
        this, lift, 150, [this](float height) { lift = height; },
        [this] {
            // The wire must stay until it has risen, because `Draw` still needs its lights.
            wire.Clear();
            sparks->drawMore = nullptr;
        });
    sprigTweener.OverSeconds(0.25f).EvaluatedBy(Easings::CircOut());
    sprigTweener.Start(this, sprigsAway, 1, [this](float away) { PlaceSprigs(away); });
    FadeVolume(0, [this, onComplete = std::move(onComplete)] {
        audioSource->Stop();
        audioSource->SetClip(nullptr);
        if (onComplete)
            onComplete();
    });
}

// Must run once per start. It sets `song` to null, which keeps `Update` from calling it again.
void ChristmasSpecial::Begin() {
    audioSource->SetVolume(0);
    audioSource->SetClip(song->Get());
    audioSource->Play();
    song.reset();
    FadeVolume(1, std::exchange(whenComplete, nullptr));

    isSnowing = true;
    // The lights of an earlier stop may still be rising. That tween would go on changing `lift`
    // and finally clear the new wire.
    lightTweener.Stop();
    lift = 0;
    wire.Hang(width = Rect().Width());
    beganAt = Time().Time();
    sparks->drawMore = [this](Mesh& mesh) { Draw(mesh); };
    sprigTweener.OverSeconds(0.3f).EvaluatedBy(Easings::CircIn());
    sprigTweener.Start(this, sprigsAway, 0, [this](float away) { PlaceSprigs(away); });
}

// 0 puts the holly into the corners, and 1 moves it out by its full size. At 0.5, the left sprig
// is 98 to the left and 70 up. The value is kept so that a new tween continues from the current
// place.
void ChristmasSpecial::PlaceSprigs(float away) {
    sprigsAway = away;
    leftSprig->Rect().SetAnchoredPosition({-SprigSize.x * away, SprigSize.y * away});
    rightSprig->Rect().SetAnchoredPosition({SprigSize.x * away, SprigSize.y * away});
}

void ChristmasSpecial::FadeVolume(float volume, std::function<void()> onComplete) {
    audioVolumeTweener.OverSeconds(4).EvaluatedBy(Easings::Linear());
    audioVolumeTweener.Start(
        this, audioSource->Volume(), volume, [this](float heard) { audioSource->SetVolume(heard); },
        std::move(onComplete));
}

void ChristmasSpecial::Update() {
    // Also begins if decoding ended without a clip, so that the decoration appears and the
    // callback is not held back forever.
    if (song && (song->Get() || !song->IsDecoding()))
        Begin();
    if (width != Rect().Width() && !wire.Lights().empty())
        wire.Hang(width = Rect().Width());
    // Limits the time after a long frame, because the wire would jump otherwise.
    timeToMove = wire.Lights().empty() ? 0 : std::min(timeToMove + Time().DeltaTime(), 4 * StepTime);
    // At most four steps run per frame. The rest below one step is kept for the next frame, so the
    // speed does not depend on the frame rate.
    for (; timeToMove >= StepTime; timeToMove -= StepTime)
        Move();
}

void ChristmasSpecial::Move() {
    constexpr float HardShake = 4.5f;
    auto& sensors = MotionSensors::Current();
    // For a device that is upright and at rest, both vectors are (0, -1, 0), so the pull is (0,
    // -1000). If it is also pushed sideways with 0.5 g, x becomes 1000.
    Vector3 held = InG(sensors.Acceleration()), gravity = InG(sensors.Gravity());
    // Doubles the effect of moving the device, but not that of gravity, so that the lights swing more.
    Vector2 pull{(2 * held.x - gravity.x) * Gravity, (2 * held.y - gravity.y) * Gravity};
    bool isShaken = std::hypot(held.x, held.y, held.z) > HardShake;
    // During a hard shake, each fixed light has a chance of one in nine per step to come loose.
    if (!wire.Lights().empty())
        wire.Step(StepTime, pull, [&] { return isShaken && sparks->Random(0, 9) < 1; });

    sparks->pull = {gravity.x * 20, gravity.y * 20};
    auto screen = sparks->Rect().LocalArea();
    // Each step adds half a flake, so one appears in every second step. `flakesDue` carries the
    // fraction over.
    for (flakesDue += isSnowing ? SnowFlakeSpawnRate * StepTime : 0; flakesDue >= 1; --flakesDue) {
        Vector2 place{sparks->Random(screen.x, screen.Max().x), screen.Max().y + 10};
        Vector2 velocity{sparks->Random(-15, 15), sparks->Random(-100, -30)};
        sparks->Add({place, velocity, {}, sparks->Random(5, 12), FlakeLife});
    }
}

void ChristmasSpecial::Draw(Mesh& mesh) const {
    auto& lights = wire.Lights();
    if (lights.empty())
        return;
    auto screen = sparks->Rect().LocalArea();
    // Converts from the wire's coordinates, which start at the top left corner, to those of the
    // sparks. Indexes past the end give the last light, because the curve of the last piece asks
    // for a point after it.
    auto place = [&](std::size_t i) {
        return lights[std::min(i, lights.size() - 1)].position + Vector2{screen.x, screen.Max().y + lift};
    };
    constexpr Color32 green{0x2F, 0x6B, 0x4A};
    constexpr int pieces = 5;
    for (std::size_t i = 0; i + 1 < lights.size(); ++i) {
        Vector2 last = place(i);
        for (int piece = 1; piece <= pieces; ++piece) {
            float share = static_cast<float>(piece) / pieces;
            Vector2 next = OnCurve(place(i == 0 ? 0 : i - 1), place(i), place(i + 1), place(i + 2), share);
            Sparks::AddLine(mesh, last, next, 4, green);
            last = next;
        }
    }
    // Grows by 1 each second, which swaps the bright and the dark lights. After 2.3 seconds it is
    // 3, so the lights with odd indexes are bright.
    auto flips = static_cast<std::size_t>(Time().Time() - beganAt) + 1;
    for (std::size_t i = 0; i < lights.size(); ++i) {
        Color32 color = bulbs[i % std::size(bulbs)];
        Sparks::AddDisc(mesh, place(i), 26, green);
        Sparks::AddDisc(mesh, place(i) - Vector2{0, 6}, 22, (i + flips) % 2 == 0 ? color : Dark(color));
    }
}

} // namespace Kinetra
