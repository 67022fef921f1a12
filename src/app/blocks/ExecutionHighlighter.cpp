/*
 * Turns the start and end events of blocks into a tint of their background. The highlighter finds
 * the view of the block and adds a highlight to it on first use. Events only set a flag and a
 * time, from which `LateUpdate` works out the color.
 */
#include "ExecutionHighlighter.h"

#include "engine/core/Clock.h"
#include "qbe/bridge/BlockHandling.h"
#include "qbe/views/BlockView.h"

namespace Kinetra {

using namespace Engine;
using namespace Programming;

void ExecutionHighlight::EnableHighlight(bool enable) {
    if (!IsRunning())
        return;
    isExecuting = enable;
    end = Time().Time();
}

void ExecutionHighlight::LateUpdate() {
    // At 0.15 seconds after the end, the share is 1 - 0.15 / 0.3 = 0.5. After 0.3 seconds it would
    // be negative, so it is limited to 0.
    Show(isExecuting ? 1 : std::max(0.0f, 1 - static_cast<float>(Time().Time() - end) / FadeTime));
}

void ExecutionHighlight::Disabled() {
    isExecuting = false;
    // This is more than `FadeTime` before time 0, so no old fade continues later.
    end = -1;
    Show(0);
}

void ExecutionHighlight::Show(float share) const {
    auto normal = ToColor(NormalColor), lit = ToColor(HighlightColor);
    background->SetTint({Lerp(normal.r, lit.r, share), Lerp(normal.g, lit.g, share), Lerp(normal.b, lit.b, share), 1});
}

ExecutionHighlighter::ExecutionHighlighter() {
    for (auto started :
         {&BlockHandling::OnInstructionExecutionStartedOrEnded(), &BlockHandling::OnDataBlockExecutionStartedOrEnded()})
        started->Add(this, [](ExecutionType, const BlockEvents::Execution& execution) { Show(execution); });
}

void ExecutionHighlighter::Show(const BlockEvents::Execution& execution) {
    // Does nothing if the running block has no view, for example because it was deleted.
    auto view = execution.Block.View ? dynamic_cast<BlockView*>(execution.Block.View->ContentView()) : nullptr;
    if (!view)
        return;
    auto highlight = view->GetObject().Find<ExecutionHighlight>();
    if (!highlight)
        highlight = &view->GetObject().Add<ExecutionHighlight>(view->BackgroundHandler());
    highlight->EnableHighlight(execution.Executing);
}

} // namespace Kinetra
