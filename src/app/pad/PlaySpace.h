#pragma once

#include "app/agents/AgentTable.h"
#include "app/pad/editor/WidgetEditor.h"
#include "app/pad/layout/LayoutSpace.h"
#include "app/pad/library/WidgetLibrary.h"

namespace Programming {
class QBEBridge;
}

namespace Kinetra {

struct PlaySpaceOptions {
    std::shared_ptr<Kinetra::Activity> Activity;
    // Opens the activity with its widgets. Returns null if that fails.
    std::function<WidgetsProjectHandle*(const QbeBridgeFacade&)> OpenProjectFunc;
    std::vector<Engine::Ref<Engine::Object>> Buttons; // areas of the screen's buttons, which widgets must not cover
};

class PlaySpacePresentation final : public Presentation {
public:
    Engine::Ref<LayoutSpace> layoutSpace;
    Engine::Ref<Common::Kit::LabelButton> firstAddButton; // large, with text; only shown on an empty pad
    Engine::Ref<Engine::Button> addButton;
    Engine::Ref<Engine::Object> deleteArea;

    enum class AddButton { None, Big, Small };
    void Show(AddButton shown);
    void ShowDeleteArea(bool shown);
    void SetDeleteAreaSize(float size);

    using Presentation::Show;
    void Created() override;

private:
    Tweening::FloatTweener alphaTweener, sizeTweener;
};

// The control pad of an open activity. The user plays with it while the program runs, and can edit it if the
// activity allows this.
class PlaySpaceControl final : public Control<PlaySpacePresentation, PlaySpaceOptions> {
public:
    PlaySpaceControl(PlaySpaceOptions newOptions, Programming::QBEBridge& newPrograms)
        : options(std::move(newOptions)), programs(newPrograms) {}

    void Start() override;

    void Show() { View().ShowImmediate(); }
    void Hide() { View().HideImmediate(); }
    void EnableEditMode();
    void DisableEditMode();
    // Returns whether an activity is open and its pad has no widgets.
    bool IsEmpty() const { return project && project->GetWidgetCount() == 0; }

protected:
    Climb OnNotify(const EventPtr& event) override;
    void Disposing() override;

private:
    void OpenLibrary();
    void OpenEditor(AbstractWidget& widget);
    void HandleEdit(const WidgetEditorEvents::WidgetEvent& event);
    void AddNextWidget();
    void AddWaitingWidgets();
    void HandleDragEnd(AbstractWidget& widget);
    void HoverDeleteArea(bool isOver);
    void ShowAddButton(bool isAnyChosen = false);

    PlaySpaceOptions options;
    Engine::Ref<Programming::QBEBridge> programs;
    Engine::Ref<Engine::Object> nursery;
    std::optional<WidgetFactory> factory;
    Engine::Ref<WidgetsProjectHandle> project;
    Engine::Ref<WidgetLibraryControl> library;
    Engine::Ref<AbstractWidget> dragged;
    // `wasOutsideDeleteArea` is true if the pointer that drags the widget was pressed outside the delete area, or has
    // left this area since. Only set when the pointer enters or leaves the area.
    bool isOverDeleteArea = false, wasOutsideDeleteArea = false;
    std::vector<SelectedWidget> waiting; // chosen in the library, but not on the pad yet
    Tweening::FloatTweener spawnDelayTweener;
};

void AddPlaySpace(AgentTable& agents, Programming::QBEBridge& programs);

} // namespace Kinetra
