#pragma once

#include "app/activities/ActivityDirectory.h"
#include "app/agents/AgentTable.h"
#include "app/dialogs/OptionRow.h"
#include "app/dialogs/ShelfPresentation.h"
#include "app/grid/WidgetPersistence.h"
#include "app/grid/WidgetPlacement.h"

namespace Kinetra {

struct CreateWidgetEditorOptions {
    Kinetra::ActivityDirectoryPtr ActivityDirectory;
    WidgetDefinitionPtr Selection;
    std::vector<WidgetDefinitionPtr> Selectables; // widgets to which the user can switch with the arrow buttons
};

// Events that notify the control pad of changes to a widget in the editor. `ID` is the widget's GUID. The configuration
// is already saved when `ConfigurationChanged` is sent.
namespace WidgetEditorEvents {
struct WidgetEvent : EventArgs {
    explicit WidgetEvent(const Guid& id) : ID(id) {}
    Guid ID;
};
struct FocusWidget : WidgetEvent {
    using WidgetEvent::WidgetEvent;
};
struct UnfocusWidget : WidgetEvent { // dims the widget again, because another one is focused next
    using WidgetEvent::WidgetEvent;
};
struct AddressChanged : WidgetEvent {
    AddressChanged(const Guid& id, int address) : WidgetEvent(id), Address(address) {}
    int Address;
};
struct AnchorChanged : WidgetEvent {
    AnchorChanged(const Guid& id, GridAnchor anchor) : WidgetEvent(id), Anchor(anchor) {}
    GridAnchor Anchor;
};
struct ConfigurationChanged : WidgetEvent {
    ConfigurationChanged(const Guid& id, WidgetConfiguration configuration)
        : WidgetEvent(id), Configuration(std::move(configuration)) {}
    WidgetConfiguration Configuration;
};
struct Closed : WidgetEvent {
    using WidgetEvent::WidgetEvent;
};
} // namespace WidgetEditorEvents

class WidgetEditorPresentation final : public ShelfPresentation {
public:
    // Dims the screen only a little, so that the other widgets stay visible.
    WidgetEditorPresentation() : ShelfPresentation(0.3f) {}

    Engine::Ref<Engine::ScrollView> scrollView;
    Engine::Ref<Engine::Object> categoriesParent;
    Engine::Ref<Engine::Button> renameButton, leftCycleButton, rightCycleButton;
    Engine::Ref<Engine::Text> widgetName;

    void SetWidgetName(const std::string& name);
    void RemoveCategories();
    // Adds a section with a title. Returns the parent for its options.
    Engine::Object& AddCategory(const std::string& header);
    void AddToggle(Engine::Object& category, const char* label, bool isOn, std::function<void(bool)> store);

    void Show(std::function<void()> onComplete) override;
    void Hide(std::function<void()> onComplete) override;

private:
    void MoveSurroundings(float from, float to, float seconds, Tweening::EasingEquation easing);

    Tweening::FloatTweener surroundingsTweener;
};

// Changes one widget at a time: its colors, address, icons, behaviour and name.
class WidgetEditorControl final : public Control<WidgetEditorPresentation, CreateWidgetEditorOptions> {
public:
    explicit WidgetEditorControl(CreateWidgetEditorOptions newOptions) : options(std::move(newOptions)) {}

    void Start() override;

protected:
    Climb OnNotify(const EventPtr& event) override;

private:
    void SetFocusedWidget(const WidgetDefinitionPtr& widget);
    void ShowOptions();
    void AddColors(Engine::Object& category, std::size_t index);
    void AddIcons(Engine::Object& category, std::size_t index);
    void AddAddresses(Engine::Object& category);
    void AddAnchors(Engine::Object& category);
    void Cycle(bool isRight);
    void Save() const;
    void Changed();

    const Guid& Selected() const { return options.Selection->GetGuid(); }

    CreateWidgetEditorOptions options;
    WidgetConfiguration configuration;
};

void AddWidgetEditor(AgentTable& agents);

} // namespace Kinetra
