#pragma once

#include "connectioncenter/flow/Panels.h"
#include "foundation/ui/kit/Kit.h"
#include "foundation/ui/tweening/Tweener.h"

namespace Connection {

// The parts that `OverScreen` creates for each panel.
struct PanelParts {
    static constexpr float Dimming = 0.55f;

    Engine::Ref<Engine::Image> background;
    Engine::Ref<Engine::Group> slide; // as large as the screen, with the panel in it
};

// Places the panel on top of the dimmed screen.
Engine::Node OverScreen(std::string name, float leastWidth, PanelParts& view, Engine::Node panel);

// Base class of the panels' views, which slide in from below the screen and out again. Callers do not wait for the
// animation: completions are called at once, and a panel that is sliding out already counts as hidden or destroyed.
// While it slides out, taps have no effect. Otherwise the second tap of a double tap on its close button would hit
// what lies below the panel.
template <std::derived_from<IConnectionCenterView> TInterface>
class PanelView : public Common::View<TInterface>, public PanelParts {
    using View = Common::View<TInterface>;
    using Easings = Tweening::Easings;

public:
    void Show(std::function<void()> onComplete) override {
        float from = visibility;
        HideImmediate(); // ends an animation that is still running
        ShowImmediate();
        motion.OverSeconds(0.3f).EvaluatedBy(Easings::CircOut());
        Move(from, 1);
        if (onComplete)
            onComplete();
    }
    void Hide(std::function<void()> onComplete) override {
        if (IsActive()) {
            slide->SetBlocksPointer(false);
            motion.OverSeconds(0.25f).EvaluatedBy(Easings::CircIn());
            Move(visibility, 0, [this] { HideImmediate(); });
        }
        if (onComplete)
            onComplete();
    }
    void ShowImmediate() override {
        motion.Stop();
        slide->SetBlocksPointer(true);
        SetVisibility(1);
        View::ShowImmediate();
    }
    void HideImmediate() override {
        motion.Stop();
        SetVisibility(0);
        View::HideImmediate();
    }
    void Destroy() override {
        if (IsGoing())
            motion.AppendToOnComplete([this] { View::Destroy(); });
        else
            View::Destroy();
    }
    bool IsActive() const override { return View::IsActive() && !IsGoing(); }

private:
    bool IsGoing() const { return motion.IsRunning() && !slide->BlocksPointer(); }

    void Move(float from, float to, std::function<void()> onComplete = {}) {
        SetVisibility(from); // applies at once, because the tweener may take its first step a frame later
        motion.Start(
            this, from, to, [this](float now) { SetVisibility(now); }, std::move(onComplete));
    }
    // Moves the panel and dims the screen behind it. At 0, the panel is hidden: it lies a whole screen below its place.
    // At 1, it is fully visible.
    void SetVisibility(float newVisibility) {
        visibility = newVisibility;
        slide->Rect().SetAnchors({0, visibility - 1}, {1, visibility});
        background->SetAlpha(visibility * Dimming);
    }

    float visibility = 0;
    Tweening::ConnectionCenter::FloatTweener motion;
};

} // namespace Connection
