/*
 * Shows a haunted window whose picture is driven by a number from the program. The number selects
 * an entry of `clips`, the animator plays the state of the same name, and that state's callback
 * passes its progress to VideoDisplay::Show. Show lets the clip draw, then hands its colors and
 * speed to the swirls and switches the bats and chains. Swirl and Bats turn by themselves in
 * Update. VideoDisplayTemplate loads the pictures, makes an animator state for each clip and fills
 * the references that Show needs.
 */
#include "app/pad/widgets/Dial.h"
#include "app/pad/widgets/WidgetKinds.h"
#include "app/pad/widgets/WidgetPlate.h"
#include "engine/ui/Animator.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

// A window in a haunted house. The program chooses which of several short animations (clips) it shows.
namespace {

// Two swirls that turn behind the picture, in the colors and at the speed of the current clip.
class Swirl final : public Component {
public:
    Ref<Image> large, small;
    Color largeColor, smallColor;
    float speed = 0; // degrees a second

    void Update() override {
        constexpr float swirlColorChangeSpeed = 5;
        // The share of the remaining difference that this frame covers. A frame of 0.02 s covers a
        // tenth, so the change starts fast and slows down. The limit of 1 keeps a frame longer
        // than 0.2 s from going past the target.
        float share = std::min(Time().DeltaTime() * swirlColorChangeSpeed, 1.0f);
        for (auto [image, color] : {std::pair(large, largeColor), std::pair(small, smallColor)})
            if (auto now = image->GetColor(); Distance(now, color) > 0.01f)
                image->SetColor(Tweening::Interpolate(now, color, share));
        // Without speed the angle is kept, so the next clip that turns goes on from here without a
        // jump.
        if (speed == 0)
            return;
        angle = std::fmod(angle + speed * Time().DeltaTime(), 360.0f);
        large->Rect().SetLocalEulerAngles({0, 0, angle});
        small->Rect().SetLocalEulerAngles({0, 0, -angle});
    }

private:
    // Sums the differences of red, green and blue; alpha does not count.
    static float Distance(Color a, Color b) { return std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b); }

    float angle = 0;
};

// Bats that fly in a ring. Each of them stays upright.
class Bats final : public Component {
public:
    static constexpr float RotationSpeed = 200;

    void Update() override {
        angle = std::fmod(angle + RotationSpeed * Time().DeltaTime(), 360.0f);
        Rect().SetLocalEulerAngles({0, 0, angle});
    }
    // The bats fade in over 0.2 s but vanish at once. Show calls this at each step of a clip, so a
    // call that changes nothing must return early, or the fade would keep starting over.
    void SetBatsVisibility(bool visible) {
        auto& group = GetObject().Get<Group>();
        if (GetObject().IsActiveSelf() == visible)
            return;
        GetObject().SetActive(visible);
        // A fade still running from an earlier call would overwrite the alpha set below.
        tweener.Stop();
        group.SetAlpha(0);
        if (visible)
            tweener.OverSeconds(0.2f).Start(this, 0, 1, [&group](float alpha) { group.SetAlpha(alpha); });
    }

private:
    float angle = 0;
    Tweening::FloatTweener tweener;
};

class VideoDisplay final : public AbstractWidget {
public:
    struct Clip {
        // The animator plays a state by this name and `next` refers to it, so no two clips may
        // share one.
        const char* name;
        float duration;
        void (*show)(VideoDisplay& display, float progress);
        Color largeSwirl, smallSwirl;
        float swirlSpeed = 0;
        bool loop = false, showBats = false, showChains = false;
        const char* next = nullptr; // the clip that follows; if null, this clip repeats or its last frame stays
    };
    static const std::array<Clip, 4> clips; // the index is the value that selects a clip

    Ref<Animator> animator;
    Ref<Image> image;
    Ref<Swirl> swirl;
    Ref<Bats> bats;
    Ref<Object> chains;
    std::vector<SpritePtr> frames;
    SpritePtr eyes, moon;

    void ResetWidget() override { channel.TriggerEvent(0); }
    void InformListeners(bool /*instant*/) override {}

    void Show(const Clip& clip, float progress) {
        // "Fall" moves the picture, so its place is cleared before each step. This must come
        // before the clip draws, because the clip may set the place again.
        image->Rect().SetAnchoredPosition({});
        clip.show(*this, progress);
        swirl->largeColor = clip.largeSwirl;
        swirl->smallColor = clip.smallSwirl;
        swirl->speed = clip.swirlSpeed;
        bats->SetBatsVisibility(clip.showBats);
        chains->SetActive(clip.showChains);
        MarkPreviewAsDirty();
    }
    // Part and color are set back on each call, because "Eyes" cuts out a part and "Moon" darkens
    // the picture. A clip that wants its own color must set it after this call.
    void SetSprite(const SpritePtr& sprite, Area part = {0, 0, 1, 1}) {
        if (image->GetSprite() != sprite)
            image->SetSprite(sprite);
        image->SetPart(part);
        image->SetColor({});
    }

private:
    // Plays a clip from its beginning, even if it is already playing.
    ValueChannel<float> channel{channels, [this](float value) {
                                    // Rounds to the nearest index, so 2.2 plays clip 2, "Eyes".
                                    // The range is checked while the number is still a float,
                                    // since converting a negative or too large one to std::size_t
                                    // is undefined. NaN fails the comparisons and is ignored too.
                                    float clip = std::nearbyint(value);
                                    if (!IsGone() && clip >= 0 && clip < float(clips.size()))
                                        animator->Play(clips[std::size_t(clip)].name);
                                }};
};

constexpr Color dusk = Hex(0x5B6796);

const std::array<VideoDisplay::Clip, 4> VideoDisplay::clips{{
    // The moon rises out of the dark: its picture becomes brighter.
    {.name = "Moon",
     .duration = 1,
     .show =
         [](VideoDisplay& display, float progress) {
             display.SetSprite(display.moon);
             // The light goes from 0.4 to 1 and is 0.7 halfway.
             float light = 0.4f + 0.6f * progress;
             display.image->SetColor({light, light, light});
         },
     .largeSwirl = Hex(0x46597D),
     .smallSwirl = Hex(0x46597D)},
    // A ghost moves: several pictures are shown one after the other.
    {.name = "Ghost",
     .duration = 1.2f,
     .show =
         [](VideoDisplay& display, float progress) {
             // With six pictures, a progress of 0.5 gives 0.5 * 5 = 2.5, cut to index 2, and a
             // progress of 1 gives 5, the last index. The list must not be empty, or size() - 1
             // wraps around.
             display.SetSprite(display.frames[std::size_t(progress * float(display.frames.size() - 1))]);
         },
     .largeSwirl = Hex(0x6A6385),
     .smallSwirl = Hex(0xF29A89),
     .swirlSpeed = 60,
     .loop = true,
     .showBats = true},
    // Eyes look around. Their picture contains several views side by side, which are shown one after the other.
    {.name = "Eyes",
     .duration = 1.6f,
     .show =
         [](VideoDisplay& display, float progress) {
             constexpr int count = 4;
             // A progress of 0.5 gives view int(1.5) = 1, so the part starts at 0.25 and is a
             // quarter of the picture wide.
             display.SetSprite(display.eyes, {float(int(progress * (count - 1))) / count, 0, 1.0f / count, 1});
         },
     .largeSwirl = Hex(0x46597D),
     .smallSwirl = Hex(0x016A2A),
     .swirlSpeed = 20,
     .loop = true,
     .showChains = true},
    // Moves the picture that is already shown: it falls down and comes up again.
    {.name = "Fall",
     .duration = 1.4f,
     .show =
         [](VideoDisplay& display, float progress) {
             // The depth reaches 4 at a progress of 0.35, stays there until 0.6 and is back to 0
             // at the end. In a clip of 1.4 s that is after 0.49 s, 0.84 s and 1.4 s.
             static const Curve depth({{0, 0, 0, 0}, {0.35f, 4, 0, 0}, {0.6f, 4, 0, 0}, {1, 0, 0, 0}});
             display.image->Rect().SetAnchoredPosition({0, -depth.Evaluate(progress)});
         },
     .largeSwirl = Hex(0x6A6385),
     .smallSwirl = Hex(0xFFD500),
     .swirlSpeed = 120,
     .showChains = true,
     .next = "Moon"},
}};

Node VideoDisplayTemplate(VideoDisplay& view) {
    for (int i = 1; i <= 6; ++i)
        view.frames.push_back(LoadSprite("pad/scenes/display/ghost-" + std::to_string(i) + ".svg"));
    view.moon = LoadSprite("pad/scenes/display/moon.svg");
    view.eyes = LoadSprite("pad/scenes/display/eyes.svg");

    std::vector<AnimatorState> states;
    for (auto& clip : VideoDisplay::clips) {
        AnimatorState state{.name = clip.name, .seconds = clip.duration, .loops = clip.loop};
        // The state keeps a reference to the clip, which stays valid because `clips` is static.
        state.show = [display = Ref(view), &clip](float progress) { display->Show(clip, progress); };
        if (clip.next)
            state.steps = {{.to = clip.next}};
        states.push_back(std::move(state));
    }

    auto large = Picture("pad/scenes/display/swirl.svg", Sized(250 * px, 250 * px)),
         small = Picture("pad/scenes/display/swirl.svg", Sized(130 * px, 130 * px));
    // The swirl gets its images while both nodes are still at hand; they are moved into the window
    // below.
    Swirl swirl;
    swirl.large = large.Get().Get<Image>();
    swirl.small = small.Get().Get<Image>();
    Node bats{"Bats", Sized(0, 0), Group(), Hidden};
    constexpr int count = 5;
    for (int i = 0; i < count; ++i) {
        // 6.2832 is a full turn in radians, so the five bats stand 72 degrees apart, 100 px from
        // the middle.
        float angle = 6.2832f * float(i) / count;
        auto bat =
            Picture("pad/scenes/display/bat.svg",
                    Anchored(Place::Center, 54 * px, 36 * px, 100 * px * std::cos(angle), 100 * px * std::sin(angle)));
        bat.Add(RotationKeeper());
        bats.Add(std::move(bat));
    }
    bats.Add(Bats() >> view.bats);
    Node chains{"Chains", Stretched()};
    for (auto side : {Place::TopLeft, Place::TopRight})
        chains.Add(Picture("pad/scenes/display/chain.svg", Anchored(side, 24 * px, 144 * px, 24 * px, -10 * px)));
    return WidgetPlate("Haunted window",
                       Window(dusk, std::move(large), std::move(small), std::move(swirl) >> view.swirl,
                              Node{"Screen", Anchored(Place::Bottom, 200 * px, 200 * px),
                                   Image({.sprite = view.moon, .receivesPointer = false}) >> view.image},
                              std::move(bats), std::move(chains) >> view.chains,
                              Animator(std::move(states)) >> view.animator));
}

} // namespace

std::span<const WidgetKind> HauntedWindowKinds() {
    static constexpr WidgetKind kinds[]{
        {WidgetId::HauntedWindow, CategoryType::Display, {6, 6}, Made<VideoDisplayTemplate>}};
    return kinds;
}

} // namespace Kinetra
