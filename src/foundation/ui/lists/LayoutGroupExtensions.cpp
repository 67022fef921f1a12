#include "LayoutGroupExtensions.h"

#include "engine/core/Numbers.h"
#include "foundation/ui/TransformExtensions.h"

namespace Common {

static Engine::Routine CalculateHeight(Engine::Ref<Engine::Grid> grid) {
    co_await Engine::EndOfFrame();
    auto& style = grid->Style();
    auto& rectangle = grid->Rect();
    float room = rectangle.Width() - style.padding.Horizontal() + style.spacing.x + 0.001f;
    int columns = std::max(1, Engine::Floor(room / (style.cell.x + style.spacing.x)));
    int rows = (static_cast<int>(grid->GetObject().ChildCount()) + columns - 1) / columns;
    float height = (style.cell.y + style.spacing.y) * static_cast<float>(rows) - style.spacing.y;
    SetSizeDeltaHeight(rectangle, height + style.padding.Vertical());
    grid->SetEnabled(false);
}

void FitHeightToContent(Engine::Grid& grid) {
    grid.SetEnabled(true);
    grid.StartRoutine(CalculateHeight(grid));
}

void UpdateScrollRectUI(Engine::ScrollView& scrollRect) {
    auto& content = *scrollRect.Content();
    auto& style = content.Get<Engine::Line>().Style();
    bool across = scrollRect.IsHorizontal();

    float length = across ? style.padding.Horizontal() : style.padding.Vertical();
    for (auto element : content.FindAllInChildren<Engine::LayoutElement>()) {
        // Skips a row that is being dragged, because its placeholder counts. Also skips the caret of a text field.
        if (element->IgnoresLayout())
            continue;
        length += style.spacing;
        if (element->IsEnabled())
            length += std::max(0.0f, across ? element->MinimumWidth() : element->MinimumHeight());
    }
    (across ? SetSizeDeltaWidth : SetSizeDeltaHeight)(content.Rect(), length);

    Engine::Vector2 hidden = content.Rect().Size() - scrollRect.Rect().Size();
    bool isLonger = (across ? hidden.x : hidden.y) > 0;
    scrollRect.SetMovement(isLonger ? Engine::ScrollView::Movement::Elastic : Engine::ScrollView::Movement::Clamped);
}

} // namespace Common
