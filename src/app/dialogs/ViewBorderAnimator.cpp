/*
 * Moves a border between its enlarged state (progress 0) and its fitted state (progress 1), and
 * keeps the canvas enabled while it moves or fits.
 */
#include "ViewBorderAnimator.h"

#include "foundation/util/Approximately.h"

namespace Kinetra {

void ViewBorderAnimator::Animate(float target, bool instant) {
    if (target == 1)
        canvas->SetEnabled(true);
    auto end = [this, target] {
        Place(target);
        canvas->SetEnabled(target == 1);
    };
    tweener.Stop();
    if (instant || Common::Approximately(progress, target))
        return end();
    // A reversed animation takes only its share of the time: from 0.25 to 1, three quarters of the
    // duration.
    tweener.OverSeconds(animationDuration * std::abs(target - progress))
        .EvaluatedBy(Tweening::Easings::CircInOut())
        .Start(
            this, progress, target, [this](float step) { Place(step); }, end);
}

void ViewBorderAnimator::Place(float newProgress) {
    progress = newProgress;
    Rect().SetSizeDelta(initialSizeDelta * (1 - std::clamp(progress, 0.0f, 1.0f)));
}

} // namespace Kinetra
