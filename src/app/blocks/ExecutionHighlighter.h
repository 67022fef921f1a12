#pragma once

#include "qbe/model/BlockEvents.h"
#include "qbe/views/backgrounds/BlockViewBackgroundHandler.h"

namespace Kinetra {

// Lights up a block while it runs, and lets it fade afterwards. Blocks may begin and end thousands of times a frame, so
// it looks itself at the end of each.
class ExecutionHighlight final : public Engine::Component {
public:
    static constexpr Engine::Color32 NormalColor{0, 0, 0}, HighlightColor{30, 30, 30};
    static constexpr float FadeTime = 0.3f;

    explicit ExecutionHighlight(Programming::BlockViewBackgroundHandler& newBackground) : background(newBackground) {}

    void EnableHighlight(bool enable);
    void LateUpdate() override;
    void Disabled() override;

private:
    void Show(float share) const;

    Engine::Ref<Programming::BlockViewBackgroundHandler> background;
    bool isExecuting = false;
    double end = -1; // of the last run
};

// Does so for all blocks of the canvas as long as it exists.
class ExecutionHighlighter : public Engine::Trackable {
public:
    ExecutionHighlighter();

private:
    static void Show(const Programming::BlockEvents::Execution& execution);
};

} // namespace Kinetra
