#include "app/pad/widgets/Readings.h"
#include "app/pad/widgets/WidgetKinds.h"
#include "engine/sound/AudioSource.h"
#include "engine/sound/PackagedClip.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

namespace {

// Shows a charge. While the program drains the charge, flames burn until the charge is almost empty. When the charge is
// empty, or the program stops draining, the charge grows again. The widget sends each new charge to the program.
class ChargeWidget final : public AbstractWidget {
public:
    std::vector<Ref<Image>> cells; // the highest cell comes first
    Ref<Object> flames;
    Ref<AudioSource> audioSource;

    void Created() override { tweener.EvaluatedBy(Tweening::Easings::Linear()); }
    void Initialize() override {
        AbstractWidget::Initialize();
        level.TriggerEvent(charge); // otherwise programs would read 0 until the charge changes
    }
    void ResetWidget() override { Drain(false); }
    void InformListeners(bool /*instant*/) override {
        for (std::size_t i = 0; i < cells.size(); ++i)
            cells[i]->SetColor(100 / float(cells.size()) * float(cells.size() - i) <= charge ? Lit : SoftInk);
        float share = charge / 100, size = isDraining && charge > 10 ? 0.1f + 0.9f * share * (2 - share) : 0;
        flames->Rect().SetLocalScale(size);
        audioSource->SetVolume(size);
        if (audioSource->IsPlaying() == (size > 0))
            return;
        audioSource->SetClip(size > 0 ? roar->Get() : nullptr);
        audioSource->Play();
    }

private:
    // Starts to drain the charge, or to fill it again. A tweener changes the charge, because `Update` does not
    // run while the pad is hidden, but programs may wait for the charge even then.
    void Drain(bool drain) {
        constexpr float aSecond = 60;
        isDraining = drain;
        float end = drain ? 0 : 100;
        tweener.OverSeconds(std::abs(end - charge) / aSecond);
        tweener.Start(
            this, charge, end, [this](float now) { SetCharge(now); },
            [this] {
                if (isDraining)
                    Drain(false);
            });
    }
    void SetCharge(float newCharge) {
        if (std::exchange(charge, newCharge) == newCharge)
            return;
        InformListeners(false);
        MarkPreviewAsDirty();
        level.TriggerEvent(charge);
    }

    ValueChannel<float> level{channels, [](float) {}};
    ValueChannel<bool> drains{channels, [this](bool drain) {
                                  if (TakesCommands())
                                      Drain(drain);
                              }};
    std::shared_ptr<PackagedClip> roar = LoadClip("pad/scenes/charge/Roar.ogg");
    float charge = 100;
    bool isDraining = false;
    Tweening::FloatTweener tweener;
};

Node ChargeTemplate(ChargeWidget& view) {
    auto screen = InUnits("Screen", 64, 256, Piece(12, Ink));
    for (int i = 0; i < 5; ++i)
        screen.Add(Node{"Cell", Anchored(Place::Top, 40, 28, 0, 14 + 34 * float(i)), Piece(8, SoftInk) >> view.cells});
    screen.Add(Node{"Flames", Anchored(Place::Bottom, 56, 64, 0, 8),
                    Image({.sprite = "pad/scenes/charge/flame.svg", .keepsAspect = true, .receivesPointer = false}),
                    AudioSource() >> view.audioSource} >>
               view.flames);
    view.audioSource->SetLoop(true);
    view.audioSource->SetOutputGroup(Mixer::Current().FindGroup("NoFX"));
    return WidgetPlate("Charge", std::move(screen));
}

} // namespace

std::span<const WidgetKind> ChargeKinds() {
    static constexpr WidgetKind kinds[]{{WidgetId::Charge, CategoryType::Display, {2, 6}, Made<ChargeTemplate>}};
    return kinds;
}

} // namespace Kinetra
