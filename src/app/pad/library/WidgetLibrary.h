#pragma once

#include "WidgetPermutations.h"
#include "app/agents/AgentTable.h"
#include "app/dialogs/ShelfPresentation.h"
#include "app/grid/DiscreteGrid.h"
#include "foundation/ui/kit/LivelyButtons.h"

namespace Kinetra {

struct SelectedWidget {
    int WidgetId = 0;
    WidgetConfiguration Configuration;
    Engine::Vector2 FinalPosition; // where the middle of the widget will be, in cells from the pad's centre
};

namespace WidgetLibraryEvents {
// Tells the control pad which widgets are selected now. The list is empty if the library is closed without adding
// widgets.
struct SelectionUpdated : EventArgs {
    explicit SelectionUpdated(std::vector<SelectedWidget> widgets) : SelectedWidgets(std::move(widgets)) {}
    std::vector<SelectedWidget> SelectedWidgets;
};
// Asks the control pad to add the selected widgets. Sent after the library has closed.
struct SelectionConfirmed : SelectionUpdated {
    using SelectionUpdated::SelectionUpdated;
};
} // namespace WidgetLibraryEvents

struct WidgetLibraryOptions {
    std::shared_ptr<DiscreteGrid> EvaluationGrid; // a copy of the pad's grid, to find room for chosen widgets
    float CellPixels = 0;
};

// Shows a variant of a widget as it looks on the pad. The widget does not react to touches. `Show` only reserves its
// place. `MakeWidget` creates the widget later, because that takes time.
class WidgetPreview final : public Engine::Component {
public:
    Engine::Ref<Engine::Button> button;
    Engine::Ref<Engine::Object> selected, check;

    void Show(const WidgetPermutationData& newVariant, Engine::Vector2 place, float newCellSize);
    bool HasWidget() const { return hasWidget; }
    void MakeWidget();
    void SetSelected(bool isSelected);

private:
    WidgetPermutationData variant;
    float cellSize = 0;
    bool hasWidget = false;
    Tweening::FloatTweener tweener;
};

class WidgetLibraryPresentation final : public ShelfPresentation {
public:
    WidgetLibraryPresentation() : ShelfPresentation(0) {}

    Engine::Ref<Engine::ScrollView> list;
    Engine::Ref<Engine::Object> rows;
    Engine::Ref<Common::Kit::LabelButton> confirmButton;
    Engine::Ref<Common::Kit::BottomNavigationButtonAnimator> confirmAnimator;

    Engine::Event<std::size_t> OnWidgetPreviewClicked; // with the index of the variant

    void PopulateWidgets(const std::vector<WidgetPermutationData>& variants, float cellPixels);
    void ShowSelection(std::size_t preview, bool isSelected);
    // Shakes the preview, because there is no room for the widget on the pad.
    void IllegalSelection(std::size_t preview);
    void ShowConfirmButton(std::size_t selected);

    void Created() override;
    void Update() override;

private:
    struct CategoryPlace {
        float top = 0;
        Engine::Ref<Engine::Graphic> icon;
    };

    void AddCategory(const char* icon, float top);
    void HighlightCategory();

    std::vector<Engine::Ref<WidgetPreview>> previews;
    std::vector<CategoryPlace> categoryPlaces;
    bool isConfirmShown = false;
    Tweening::Vector2Tweener scroll;
    Tweening::FloatTweener shake;
    std::optional<std::size_t> shaking;
    Engine::Vector2 shakingPlace; // normal position of the shaking preview
};

// A list of widgets for the pad. The user chooses some, which are then added together.
class WidgetLibraryControl final : public Control<WidgetLibraryPresentation, WidgetLibraryOptions> {
public:
    explicit WidgetLibraryControl(const WidgetLibraryOptions& newOptions) : options(newOptions) {}

    void Start() override;

private:
    void Toggle(std::size_t preview);
    void Cancel();
    std::vector<SelectedWidget> SelectedWidgets() const;

    struct Selection {
        SelectedWidget widget;
        std::shared_ptr<MockGridItem> item;
    };
    WidgetLibraryOptions options;
    std::vector<WidgetPermutationData> variants;
    std::map<std::size_t, Selection> selectedWidgets;
};

void AddWidgetLibrary(AgentTable& agents);

} // namespace Kinetra
