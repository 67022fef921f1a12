/*
 * Fades a single image by tweening its opacity, and passes each step through `Show`. The channel
 * either changes the duration of the tween or starts a fade with `Blur`.
 */
#include "app/pad/widgets/Readings.h"
#include "app/pad/widgets/WidgetKinds.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

namespace {

// Fog that fades in and out. The program sets how many seconds the fading takes.
class UIBlurWidget final : public AbstractWidget {
public:
    static constexpr int BlurKey = 0, DurationKey = 1;
    static constexpr float defaultBlurSpeed = 2, blurAmount = 0.5f;

    Ref<Image> fog;

    void Created() override {
        tweener.OverSeconds(defaultBlurSpeed).EvaluatedBy(Tweening::Easings::Linear());
        Show(0);
    }
    void ResetWidget() override {
        tweener.Stop();
        // Cleared here as well, because a fade that was stopped halfway could otherwise leave
        // `BlurKey` blocked.
        isComing = false;
        Show(0);
    }
    void InformListeners(bool /*instant*/) override {}

private:
    void Show(float alpha) {
        // At opacity 0 the image is disabled, which `Blur` reads as a start from 0.
        fog->SetEnabled(alpha > 0);
        fog->SetAlpha(alpha);
        MarkPreviewAsDirty();
    }
    void Blur(bool on) {
        isComing = on;
        // Starting from the present opacity avoids a jump when a fade-out is reversed. The
        // duration does not depend on the distance: from 0.25 to 0 takes as long as from 0.5 to 0.
        tweener.Start(
            this, fog->IsEnabled() ? fog->Alpha() : 0, on ? blurAmount : 0, [this](float alpha) { Show(alpha); },
            [this] { isComing = false; });
    }

    KeyChannel channel{channels, [this](int key, float value) {
                           if (IsGone())
                               return;
                           if (key == DurationKey)
                               tweener.OverSeconds(std::max(value, 0.0f));
                           else if (key == BlurKey && !isComing)
                               Blur(value != 0);
                       }};
    // True while the fog fades in. `BlurKey` is ignored during that time, so a 0 sent halfway is
    // lost, whereas a fade-out can be interrupted.
    bool isComing = false;
    Tweening::FloatTweener tweener;
};

Node FogTemplate(UIBlurWidget& view) {
    return {"Fog", Anchored(Place::BottomLeft, 1, 1), Group(),
            Node{AbstractWidget::PartsName, Stretched(), Canvas(),
                 Node{"Fog", Stretched(),
                      Image({.sprite = "pad/scenes/fog/fog.svg", .receivesPointer = false}) >> view.fog}}};
}

} // namespace

std::span<const WidgetKind> FogKinds() {
    static constexpr WidgetKind kinds[]{{WidgetId::Fog, CategoryType::Display, {16, 7}, Made<FogTemplate>}};
    return kinds;
}

} // namespace Kinetra
