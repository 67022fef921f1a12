#pragma once

#include "BigLibItemView.h"
#include "engine/ui/controls/ScrollView.h"
#include "foundation/managers/IManager.h"
#include "foundation/ui/tweening/Tweener.h"
#include "qbe/views/Interaction.h"

#include <optional>

namespace Programming {

enum class BigLibraryState { Opening, Opened, Closing, Closed };

// The bar with the confirm button. It slides in from below the screen when an item is selected.
class ConfirmButtonHandler final : public Engine::Component {
public:
    void SetVisibility(bool visible);

private:
    Tweening::FloatTweener slide;
};

// The large picker, which fills the screen. It shows the categories of a library, then the items of one category. The
// caller gets the item that the user selects and confirms.
class BigLibView final : public Engine::Component, public Common::IManager {
public:
    // Creates the picker with an `Engine::Canvas` of its own, the surface on which it is drawn.
    static Engine::Object& Create(Engine::Object& parent);
    inline static Engine::Ref<BigLibView> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;
    void TearDown() override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override;

    using Action = std::function<void()>;
    using ItemAction = std::function<void(const IBigLibItem&)>;
    using ItemIDAction = std::function<void(const std::string&)>;

    // Opens the picker. Does nothing if the picker is already open, or during an interaction that must not be
    // interrupted, such as a drag. `currentSelection` is the ID of the item that is selected at first. `onConfirm` is
    // only called if the user has tapped an item.
    void Show(std::shared_ptr<const IBigLib> bigLibrary, Action onInitialAnimationDone, ItemAction onConfirm,
              Action onStartingToClose, std::string currentSelection);
    void Show(std::shared_ptr<const IBigLib> bigLibrary, Action onInitialAnimationDone, ItemIDAction onConfirm,
              Action onStartingToClose, std::string currentSelection);
    template <class T>
    void Show(std::shared_ptr<const ITypedBigLib<T>> bigLibrary, Action onInitialAnimationDone,
              std::function<void(std::type_identity_t<T>)> onConfirm, Action onStartingToClose,
              std::string currentSelection) {
        ItemAction confirm = [bigLibrary, onConfirm = std::move(onConfirm)](const IBigLibItem& item) {
            if (onConfirm)
                onConfirm(bigLibrary->ValueForItem(item));
        };
        Show(std::shared_ptr<const IBigLib>(bigLibrary), std::move(onInitialAnimationDone), std::move(confirm),
             std::move(onStartingToClose), std::move(currentSelection));
    }
    // Shows the icons in a folder of the packaged assets. The path must end with a slash.
    void ShowBigLibrary(const std::string& pathToLibrary, Action onInitialAnimationDone, ItemIDAction onConfirm,
                        Action onStartingToClose, std::string currentSelection);
    void SetSortOrder(int newSortOrder) { canvas->SetSortingOrder(newSortOrder); }

    Engine::Event<BigLibraryState> OnBigLibraryChangedState;
    // Raised when the user has opened a category. Passes its picture, or null if no picture could be loaded.
    Engine::Event<const Engine::SpritePtr&> OnCategoryEnter;
    Engine::Event<> OnCategoryExit;

    Engine::Ref<Engine::Canvas> canvas;
    Engine::Ref<Engine::Group> canvasGroup;
    Engine::Ref<Engine::Object> MovingPanel;
    Engine::Ref<Engine::ScrollView> categories, items;
    Engine::Ref<Programming::ConfirmButtonHandler> ConfirmButtonHandler;
    Engine::Ref<Engine::Button> ConfirmButton;

    void Update() override;

private:
    enum class ViewState { Categories, Items, Hidden };
    using Item = std::shared_ptr<IBigLibItem>;
    using Category = std::shared_ptr<const IBigLibCategory>;
    using Tiles = std::vector<Engine::Ref<BigLibItemView>>;

    // State that only exists while the picker is open.
    struct Opening {
        std::shared_ptr<const IBigLib> bigLibrary;
        Action onInitialAnimationDone;
        ItemAction onConfirmSelection;
        Action onStartingToClose;
        std::string selectedItem; // the ID of the item that is marked as selected
        Item unconfirmedSelection{};
        // Identifies the latest preview, so that late callbacks of earlier ones are ignored. Null after an
        // interruption.
        std::shared_ptr<void> preview{};
        std::shared_ptr<InteractionLifespan> interaction{};
        std::shared_ptr<void> oneFinger{};
        Action cancelBackCategoryAction{}, cancelBackItemAction = [] {};
    };

    void FitScreen();
    void ChangeViewState(ViewState newState);
    void OnTransitionComplete();
    void Close();
    void CloseAtOnce();
    void Tell(BigLibraryState state);

    static Engine::Routine ShowIcons(Tiles tiles);
    static Engine::Routine OpenCategory(BigLibView* self, Category category);
    static Engine::Routine EnterCategory(BigLibView* self, LoadOperationPtr icon);
    void OnItemClicked(BigLibItemView& view, const Item& item);
    void InterruptPreview();
    void OnConfirmButtonClicked();

    std::optional<Opening> opening;
    ViewState viewState = ViewState::Hidden; // the current state, or the one that the panel is moving to
    Tweening::FloatTweener slide;
    Engine::RoutineHandle categoryOpening, categoryEntering;
};

} // namespace Programming
