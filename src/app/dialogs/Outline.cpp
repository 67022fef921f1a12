/*
 * Drives the alpha of a `Group` and the scale of a badge with one progress value from 0 to 1,
 * either gradually or at once.
 */
#include "Outline.h"

namespace Kinetra {

using Engine::Group;

void Outline::Fade(bool shown, float seconds) {
    auto& group = GetObject().Get<Group>();
    // A fade that interrupts another continues from the current alpha, for example from 0.4 to 0,
    // without a jump.
    float from = GetObject().IsActiveSelf() ? group.Alpha() : 0;
    GetObject().SetActive(true);
    group.SetBlocksPointer(shown);
    SetTransition(from);
    tweener.OverSeconds(seconds).EvaluatedBy(Tweening::Easings::Linear());
    tweener.Start(
        this, from, shown ? 1 : 0, [this](float progress) { SetTransition(progress); },
        [this, shown] { SetShown(shown); });
}

void Outline::SetShown(bool shown) {
    // A fade that is still running would overwrite the final state.
    tweener.Stop();
    SetTransition(shown);
    GetObject().Get<Group>().SetBlocksPointer(shown);
    GetObject().SetActive(shown);
}

void Outline::SetTransition(float progress) {
    GetObject().Get<Group>().SetAlpha(progress);
    if (badge)
        badge->Rect().SetLocalScale(progress);
}

} // namespace Kinetra
