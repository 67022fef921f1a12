#include "Outline.h"

namespace Kinetra {

void Outline::Show() {
    outlineImage->SetEnabled(true);
    Fade(0, 1, 0.15f);
}

void Outline::ShowImmediate() {
    tweener.Stop();
    outlineImage->SetAlpha(1);
    outlineImage->SetEnabled(true);
}

void Outline::Hide() {
    Fade(1, 0, 0.075f, [this] { outlineImage->SetEnabled(false); });
}

void Outline::HideImmediate() {
    tweener.Stop();
    outlineImage->SetEnabled(false);
}

void Outline::Fade(float from, float to, float seconds, std::function<void()> onComplete) {
    tweener.OverSeconds(seconds).EvaluatedBy(Tweening::Easings::Linear());
    tweener.Start(
        this, from, to, [this](float alpha) { outlineImage->SetAlpha(alpha); }, std::move(onComplete));
}

} // namespace Kinetra
