#include "ProjectThumbnail.h"

#include "engine/scene/World.h"
#include "engine/ui/Template.h"
#include "foundation/util/Json.h"
#include "qbe/canvas/CanvasContent.h"
#include "qbe/canvas/CanvasScene.h"
#include "qbe/canvas/ProgrammingCanvasView.h"
#include "qbe/model/BlockDefinitionManager.h"
#include "qbe/persistence/PersistenceManager.h"
#include "qbe/project/CanvasHandler.h"
#include "qbe/snap/SnapSystemFacade.h"

namespace Programming {

using namespace Engine;

namespace {

// Holds the blocks that the thumbnail shows. They are on a layer that the camera of the canvas does not draw, so the
// user never sees them on the canvas.
class Stage {
public:
    // Calls the private constructor first. Once that has finished, C++ runs the destructor even if this constructor
    // throws, so no blocks are left behind.
    explicit Stage(const PCanvas& blocks) : Stage() {
        auto& camera = CameraManager::Instance->ProgrammingCamera();
        Ref<ProgrammingCanvasView> view;
        root = camera.GetObject().Parent()->AddChild(Node{
            "Thumbnail", [](Object& object) { object.SetLayer(LayerManager::ThumbnailLayer); }, Canvas(&camera),
            Node{"CanvasContent",
                 ProgrammingCanvasView() >> view}}.Take());
        root->Rect().SetLocalScale(CanvasScene::UnitScale);
        view->SetSnapBlockWorld(*world);
        CanvasContent::CreateProgrammingCanvasContent(blocks, *view);
    }
    Stage(const Stage&) = delete;
    ~Stage() {
        if (root)
            root->Destroy();
    }

private:
    Stage() : world(SnapSystemFacade::CreateSimpleSnapBlockWorld()) {}

    std::unique_ptr<SnapBlockWorld> world;
    Ref<Object> root;
};

// Registers the custom blocks of the project that the thumbnail shows, because its program may contain them. The
// destructor registers those of the open project again.
class BorrowedRegistry {
public:
    explicit BorrowedRegistry(const PProject& project) {
        BlockDefinitionManager::MetadataViews blocks;
        for (auto& definition : project.compositeBlockDefinitions)
            blocks.push_back(CreateCompositeBlockDefinition(definition));
        BlockDefinitionManager::Instance->SetCustomBlockSet(std::move(blocks));
    }
    BorrowedRegistry(const BorrowedRegistry&) = delete;
    ~BorrowedRegistry() {
        if (auto open = CanvasHandler::Instance->CurrentProject())
            open->SetAvailableCompositeBlocks();
        else
            BlockDefinitionManager::Instance->ClearNonFixedBlocks();
    }
};

} // namespace

void GenerateThumbnail(const ProjectFolderPtr& folder, const ThumbnailGenerationOptions& options,
                       ThumbnailGenerator::OnDone onComplete) {
    std::shared_ptr<Stage> stage;
    PViewState viewState;
    try {
        auto project =
            PersistenceManager::LoadProject(folder, {.AllowProjectUpgrade = true, .FailOnValidationError = true});
        auto text = folder->LoadText(options.ProgramFileName, Required::Yes);
        auto canvas = Common::DeserializeJson<PProgram>(text.value_or("")).mainCanvas;
        viewState = canvas.viewState;
        BorrowedRegistry registry(project);
        stage = std::make_shared<Stage>(canvas);
    } catch (const std::exception& error) {
        Logger::LogManager::GetLogger("Programming.ProjectThumbnail").Info("No picture: ", error.what());
        return;
    }
    ThumbnailGenerator::Instance->GenerateThumbnail({.CullingMask = 1u << LayerManager::ThumbnailLayer,
                                                     .CameraWorldPosition = viewState.position,
                                                     .Zoom = viewState.scale,
                                                     .Dimensions = options.Dimensions},
                                                    [stage, onComplete = std::move(onComplete)](auto& picture) mutable {
                                                        onComplete(picture);
                                                        stage.reset();
                                                    });
}

} // namespace Programming
