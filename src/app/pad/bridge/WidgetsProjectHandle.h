#pragma once

#include "app/grid/WidgetPersistence.h"
#include "app/pad/widgets/WidgetKinds.h"
#include "qbe/bridge/ProjectHandler.h"

#include <future>

namespace Kinetra {

// The part of the control pad that `WidgetsProjectHandle` uses to show its widgets.
class ILayoutSpace {
public:
    virtual void Place(AbstractWidget& widget) = 0;
    // Takes the widget off the pad and destroys it.
    virtual void Remove(AbstractWidget& widget) = 0;
    virtual void Show() = 0;
    virtual void Hide() = 0;
    // Returns a picture of the pad, or null if rendering fails.
    virtual Engine::SpritePtr GeneratePreview() = 0;

protected:
    ~ILayoutSpace() = default;
};

// An open activity: its program, and the widgets on its pad. `Close` destroys it.
class WidgetsProjectHandle final : public Engine::Component {
public:
    using Action = std::function<void()>;

    // Raised before everything is saved. Subscribers that still have widgets to add must add them now.
    Engine::Event<> Saving;

    // Reads the activity's widgets and places them on the pad.
    void Open(Programming::ProjectFolderPtr newFolder, ILayoutSpace& newLayoutSpace, WidgetFactory& newFactory);
    // Removes all widgets from the pad, but does not delete them from the activity.
    void ClearWidgets();

    // The program of the activity. It must only be closed through this handle, which also saves and removes the
    // widgets.
    std::shared_ptr<Programming::ProjectHandle> Program;
    // The metadata of the program. Kept here, because the program may already be closed when `Quitting` is called.
    std::optional<Programming::ProjectInfo> Info;

    void ShowWidgetSpace() const { layoutSpace->Show(); }
    void HideWidgetSpace() const { layoutSpace->Hide(); }

    void AddWidget(int widgetId, const WidgetCreationOptions& options);
    void RemoveWidget(const Common::Guid& widget);
    std::size_t GetWidgetCount() const { return widgets->Definitions().size(); }

    // `Save` and `Close` call `onDone` when everything is saved, or when saving has failed, which is logged.
    void Save(Programming::ProjectLifespan::SaveOptions options, Action onDone = {});
    void Close(Action onDone = {});

    void Update() override;
    // Saves the pad. The program saves itself.
    void Quitting() override;

private:
    void Instantiate(const WidgetDefinitionPtr& definition);
    void SaveMap();
    void SaveWholeMap();
    void SavePreview();
    void WritePreview();

    Programming::ProjectFolderPtr folder;
    ILayoutSpace* layoutSpace = nullptr;
    WidgetFactory* factory = nullptr;
    std::unique_ptr<WidgetPersistence> widgets;
    float unsavedSeconds = 0;
    std::vector<Engine::Ref<AbstractWidget>> live;
    std::future<std::string> preview; // the new preview as a PNG file, until it is saved
    std::vector<Action> afterPreview;
    std::shared_ptr<std::vector<Action>> whenClosed; // the `onDone` of each call of `Close`; null before the first call
};

struct OpenProjectOptions {
    bool IsUpgradeAllowed = false;
    std::function<void()> OnClose = [] {};
};

// Opens activities with their pads.
class QbeBridgeFacade {
public:
    QbeBridgeFacade(Programming::ProjectHandler& newProjects, ILayoutSpace& newLayoutSpace, WidgetFactory& newFactory)
        : projects(newProjects), layoutSpace(newLayoutSpace), factory(newFactory) {}

    // Returns null if the program cannot be opened. The user is notified then, and the pad is empty.
    WidgetsProjectHandle* OpenProject(const Programming::ProjectInfo& project, const OpenProjectOptions& options) const;

private:
    Programming::ProjectHandler& projects;
    ILayoutSpace& layoutSpace;
    WidgetFactory& factory;
};

} // namespace Kinetra
