/*
 * Fills a shelf with one row per selectable item and reports the user's choice through a callback.
 * A tap on a row raises `OnItemSelected`, which the control stores, and moves the highlight; the
 * answer is given only when the shelf is closed. Choices are passed around as the `Index` of an
 * item, not as its place in the list.
 */
#include "SelectionDialog.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

void SelectionDialogPresentation::SetSelectables(const std::vector<SelectionEventArgs::Selectable>& items,
                                                 int selectedIndex) {
    auto& rows = *list->Content();
    while (rows.ChildCount() > 0)
        rows.Child(0).Destroy();
    for (auto& item : items) {
        auto& row = Instantiate(ListRowTemplate, rows);
        row.Show(item.Icon, item.Text);
        // Copies the index, because `items` belongs to the caller and need not outlive this call.
        row.Clicked.Add(this, [this, &row, index = item.Index] {
            OnItemSelected(index);
            for (auto other : list->Content()->FindAllInChildren<ListRow>())
                other->SetChosen(other == &row);
        });
        if (item.Index == selectedIndex)
            row.SetChosen(true);
    }
}

Node SelectionDialogTemplate(SelectionDialogPresentation& view) {
    return Shelf("Selection", view, ShelfTitle(view.headerText),
                 Scrolling(view.list, {.spacing = 16, .padding = {0, 24, 0, 16}}));
}

void SelectionDialogControl::Start() {
    selectedIndex = question.InitialSelectedIndex;
    View().SetTranslations(question.Header);
    View().SetSelectables(question.Selectables, selectedIndex);
    View().OnItemSelected.Add(this, [this](int index) { selectedIndex = index; });
    View().CloseButtonClicked.Add(this, [this] { Answer(selectedIndex); });
    PushWayBack([this] { Answer(question.InitialSelectedIndex); });
}

void SelectionDialogControl::Answer(int index) {
    // Gives only one answer, even if the close button and the back key are both used while the
    // dialog is leaving.
    if (!IsLeaving())
        DisposeAsync([response = question.OnComplete, index] {
            if (response)
                response(index);
        });
}

} // namespace Kinetra
