#pragma once

#include "ProjectLifespan.h"
#include "engine/scene/Component.h"
#include "foundation/managers/IManager.h"

namespace Programming {

class BackgroundHandler;

// Opens and closes projects, and gives the canvas access to the open one.
class CanvasHandler final : public Engine::Component, public Common::IManager {
public:
    static Engine::Ref<CanvasHandler> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;
    void TearDown() override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override;

    Engine::Ref<BackgroundHandler> Background;

    // Returns the open project, or null. After `ExitProject`, this is null even if the project is not completely closed
    // yet.
    ProjectLifespan* CurrentProject() const { return projects.Current().get(); }
    bool IsClosingProject() const { return last && !last->IsClosed(); }
    // Raised when a project is opened or closed. The arguments are the old and the new project. Each can be null.
    Engine::Event<ProjectLifespan*, ProjectLifespan*>& OnProjectChanged() { return projects.OnLifespanChanged; }

    // Opens a project. Throws if its canvas cannot be shown. The caller must then close the project.
    void LoadProject(PProject project, std::shared_ptr<IPersistence> persistence);
    // Saves and closes the project. The callback is called in a later frame, when this is finished.
    void ExitProject(std::function<void()> callbackWhenDoneClosing = {});

    // Returns from the inside of a custom block to the main canvas. Does nothing during some interactions, such as a
    // drag.
    void CloseCompositeBlockView();
    void RunAllBlockVisitors();

    // Returns whether the visibility has changed.
    bool SetCanvasVisibility(bool visible);

    // Raised with an error message when the project cannot be used any more.
    Engine::Event<const std::string&> CriticalErrorOccurred;
    Engine::Event<const std::string&> OnCompositeBlockDefinitionDeleted; // passes the type name of the block
    // Raised when a canvas was opened. The argument is the type name of the custom block whose inside is edited now, or
    // nullopt for the main canvas.
    Engine::Event<const std::optional<std::string>&> OnCanvasChanged;
    // Raised before the project is saved and closed. Subscribers must release everything that belongs to the project.
    Engine::Event<> OnProjectClosing;

private:
    static Engine::Routine CallWhenClosed(std::shared_ptr<ProjectLifespan> project, std::function<void()> callback);

    Common::LifespanHolder<ProjectLifespan> projects;
    std::shared_ptr<ProjectLifespan> last;
};

} // namespace Programming
