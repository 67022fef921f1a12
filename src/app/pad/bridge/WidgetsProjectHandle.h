#pragma once

#include "app/grid/WidgetPersistence.h"
#include "app/pad/widgets/WidgetKinds.h"
#include "qbe/bridge/ProjectHandler.h"

#include <future>

namespace Kinetra {

// The pad as the project sees it: where its widgets go.
class ILayoutSpace {
public:
    virtual void Place(AbstractWidget& widget) = 0;
    // Ends it.
    virtual void Remove(AbstractWidget& widget) = 0;
    virtual void Show() = 0;
    virtual void Hide() = 0;
    // A picture of the pad; none where nothing can draw.
    virtual Engine::SpritePtr GeneratePreview() = 0;

protected:
    ~ILayoutSpace() = default;
};

// An open activity: its block program, and the widgets on its pad. It lives until it is closed.
class WidgetsProjectHandle final : public Engine::Component {
public:
    using Action = std::function<void()>;

    // The pad is about to be left, or everything is saved: who holds back widgets adds them now.
    Engine::Event<> Saving;

    // Places all widgets.
    void Open(Programming::ProjectFolderPtr newFolder, ILayoutSpace& newLayoutSpace, WidgetFactory& newFactory);
    // The widgets go at once.
    void ClearWidgets();

    // The block program, with all that needs no pad. Only this handle closes and saves it.
    std::shared_ptr<Programming::ProjectHandle> Program;

    void ShowWidgetSpace() const { layoutSpace->Show(); }
    void HideWidgetSpace() const { layoutSpace->Hide(); }

    void AddWidget(int widgetId, const WidgetCreationOptions& options);
    void RemoveWidget(const Common::Guid& widget);
    std::size_t GetWidgetCount() const { return widgets->Definitions().size(); }

    // The callbacks come when everything is on disk, or has failed, which is in the log.
    void Save(bool force, bool generateThumbnail, Action onDone = {});
    void Close(Action onDone = {});

    void Update() override;
    // The program saves itself.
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
    std::future<std::string> preview; // while it is encoded
    std::vector<Action> afterPreview;
    std::shared_ptr<std::vector<Action>> whenClosed; // from the first wish to close on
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

    // None when the program cannot be opened, of which the user is told; the pad is bare then.
    WidgetsProjectHandle* OpenProject(const Programming::ProjectInfo& project, const OpenProjectOptions& options) const;

private:
    Programming::ProjectHandler& projects;
    ILayoutSpace& layoutSpace;
    WidgetFactory& factory;
};

} // namespace Kinetra
