#pragma once

#include "ShelfPresentation.h"
#include "app/agents/Control.h"

namespace Kinetra {

// A question, and the callback that receives the `Index` of the chosen item.
struct SelectionEventArgs {
    struct Selectable {
        std::string Text;
        Engine::SpritePtr Icon;
        int Index = 0;
    };

    std::function<void(int)> OnComplete{};
    std::vector<Selectable> Selectables{};
    int InitialSelectedIndex = 0;
    std::string Header{};
};

class SelectionDialogPresentation final : public ShelfPresentation {
public:
    SelectionDialogPresentation() : ShelfPresentation(0.5f) {}

    Engine::Ref<Engine::Text> headerText;
    Engine::Ref<Engine::ScrollView> list;

    Engine::Event<int> OnItemSelected;

    void SetTranslations(const std::string& header) { headerText->SetText(header); }
    void SetSelectables(const std::vector<SelectionEventArgs::Selectable>& items, int selectedIndex);
};
Engine::Node SelectionDialogTemplate(SelectionDialogPresentation& view);

// Lets the user choose an item from a list in a shelf. Closing the shelf confirms the highlighted item. The back key
// keeps the previous choice.
class SelectionDialogControl final : public Control<SelectionDialogPresentation, SelectionEventArgs> {
public:
    explicit SelectionDialogControl(SelectionEventArgs newQuestion) : question(std::move(newQuestion)) {}
    void Start() override;

private:
    void Answer(int index);

    SelectionEventArgs question;
    int selectedIndex = 0;
};

} // namespace Kinetra
