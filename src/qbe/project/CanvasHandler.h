#pragma once

#include "ProjectLifespan.h"
#include "engine/scene/Component.h"
#include "foundation/managers/IManager.h"

namespace Programming {

class BackgroundHandler;

// Opens and closes projects, and answers what the canvas asks of the open one.
class CanvasHandler final : public Engine::Component, public Common::IManager {
public:
    static Engine::Ref<CanvasHandler> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;
    void TearDown() override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override;

    Engine::Ref<BackgroundHandler> Background;

    // None while the last one is still being closed, too.
    ProjectLifespan* CurrentProject() const { return projects.Current().get(); }
    bool IsClosingProject() const { return last && !last->IsClosed(); }
    // With the old and the new one.
    Engine::Event<ProjectLifespan*, ProjectLifespan*>& OnProjectChanged() { return projects.OnLifespanChanged; }

    // Fails, and leaves the project to be closed, when its canvas cannot be shown.
    void LoadProject(PProject project, std::shared_ptr<IPersistence> persistence);
    // The callback comes in a later frame, when everything is on disk.
    void ExitProject(std::function<void()> callbackWhenDoneClosing = {});

    // Back from the inside of a user-made block, unless a finger holds something.
    void CloseCompositeBlockView();
    void RunAllBlockVisitors();

    // Answers whether there is anything to change.
    bool SetCanvasVisibility(bool visible);

    // The project cannot go on.
    Engine::Event<const std::string&> CriticalErrorOccurred;
    Engine::Event<const std::string&> OnCompositeBlockDefinitionDeleted; // its type name
    // The block whose inside is edited now; none for the main canvas.
    Engine::Event<const std::optional<std::string>&> OnCanvasChanged;
    // What holds something of the project lets go of it now.
    Engine::Event<> OnProjectClosing;

private:
    static Engine::Routine CallWhenClosed(std::shared_ptr<ProjectLifespan> project, std::function<void()> callback);

    Common::LifespanHolder<ProjectLifespan> projects;
    std::shared_ptr<ProjectLifespan> last;
};

} // namespace Programming
