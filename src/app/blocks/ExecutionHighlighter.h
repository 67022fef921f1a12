#pragma once

#include "qbe/model/BlockEvents.h"
#include "qbe/views/backgrounds/BlockViewBackgroundHandler.h"

namespace Kinetra {

// Highlights a block while it runs, and fades out afterwards. A block may start and end thousands of times per frame,
// so the color is only updated once, in `LateUpdate`.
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
    double end = -1; // when the last run ended
};

// Highlights running blocks on the canvas as long as this object exists.
class ExecutionHighlighter : public Engine::Trackable {
public:
    ExecutionHighlighter();

private:
    static void Show(const Programming::BlockEvents::Execution& execution);
};

} // namespace Kinetra
