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
    Engine::Vector2 FinalPosition; // the cell of its middle
};

namespace WidgetLibraryEvents {
// The widgets that are chosen now; none when the library closes without an answer.
struct SelectionUpdated : EventArgs {
    explicit SelectionUpdated(std::vector<SelectedWidget> widgets) : SelectedWidgets(std::move(widgets)) {}
    std::vector<SelectedWidget> SelectedWidgets;
};
// Comes once the library has closed.
struct SelectionConfirmed : SelectionUpdated {
    using SelectionUpdated::SelectionUpdated;
};
} // namespace WidgetLibraryEvents

struct WidgetLibraryOptions {
    std::shared_ptr<DiscreteGrid> EvaluationGrid; // what is chosen is tried out there
    float CellPixels = 0;                         // as large as on the pad
};

// A variant of a widget, as it looks on the pad. The widget itself does nothing here, and comes when there is time.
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

    Engine::Event<std::size_t> OnWidgetPreviewClicked; // by its number

    void PopulateWidgets(const std::vector<WidgetPermutationData>& variants, float cellPixels);
    void ShowSelection(std::size_t preview, bool isSelected);
    // There is no room for it.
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
    Engine::Vector2 shakingPlace; // where it belongs
};

// All widgets that there are; those that were chosen go onto the pad together.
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
