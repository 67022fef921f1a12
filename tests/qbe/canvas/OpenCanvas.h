/*
 * Sets up the canvas for tests: a screen, storage in a temporary folder, the scene and the
 * managers, and then loads programs from text and looks up their blocks. The constructor replaces
 * global state, and the destructor resets the storage but does not dispose the managers. So call
 * Close while the scene still exists, and destroy the object afterwards. Load and Find are static
 * and use the current managers, so they need an open canvas.
 */
#pragma once

#include "engine/scene/World.h"
#include "engine/services/Screen.h"
#include "engine/services/Storage.h"
#include "foundation/managers/AppManagers.h"
#include "foundation/ui/input/InteractionLocker.h"
#include "foundation/util/PlatformSettings.h"
#include "qbe/canvas/CanvasContent.h"
#include "qbe/canvas/CanvasScene.h"
#include "qbe/canvas/Interactions.h"
#include "qbe/canvas/camera/CameraManager.h"
#include "qbe/canvas/drag/DragAndDrop.h"
#include "qbe/canvas/drag/StripDuplicator.h"
#include "qbe/model/BlockDefinitionManager.h"
#include "qbe/records/FeatureManager.h"
#include "qbe/views/BlockViewFactory.h"
#include "tests/engine/TemporaryFolder.h"
#include "tests/qbe/persistence/CanvasText.h"

namespace Programming {

// The canvas with all managers that it needs, on a screen of 1280 × 800 pixels, without a project.
class OpenCanvas {
public:
    explicit OpenCanvas(Engine::World& world) {
        // Screen, storage and settings are global. They are set first, so that the scene and the
        // managers already find them when they start.
        Engine::Screen::Current() = {};
        Engine::Screen::Current().size = {1280, 800};
        Engine::Storage::SetCurrent({std::make_shared<Engine::FolderPackage>(folder), folder, folder});
        Common::PlatformUtil::PlatformSettings = std::make_shared<Common::PlatformSettings>();
        CanvasScene::Open(world);
        Common::ManagerFactories factories;
        factories.Add<Common::InteractionLocker>();
        factories.Add<FeatureManager>();
        factories.Add<BlockDefinitionManager>();
        factories.Add<SnapBlockManager>();
        factories.Add<SnapSystemFacade>();
        factories.Add<ValueFlavourManager>();
        factories.Add<BlockViewFactory>();
        managers = world.Scene().AddChild("Managers").Add<Common::AppManagers>();
        managers->Initialize({}, factories);
    }
    OpenCanvas(const OpenCanvas&) = delete;
    // The body runs before the members are destroyed, so the storage lets go of `folder` while it
    // still exists.
    ~OpenCanvas() { Engine::Storage::SetCurrent({}); }

    // Disposes the managers. Call this before the scenes are closed, because the managers are in a scene.
    void Close() {
        // Ends the interaction first, while the managers that it may work with are still there.
        InteractionLifespan::SetInteraction(nullptr);
        managers->Dispose();
    }

    // Loads a program. Its strips lie below each other, at the left of the screen.
    static void Load(std::string_view program) {
        auto canvas = CanvasText::Read(program);
        // Strips take 2.5 units each and reporters follow with 1.5. Two strips and two reporters
        // get y = 3, 0.5, -2 and -3.5.
        float y = 3;
        for (auto& strip : canvas.positionedSequences)
            strip.position = {-5, std::exchange(y, y - 2.5f)};
        for (auto& reporter : canvas.positionedDataBlocks)
            reporter.position = {-5, std::exchange(y, y - 1.5f)};
        CanvasContent::Load(canvas);
    }
    // Returns the first match, even if there are more blocks of this type. It throws instead of
    // returning null, so a test can use the result directly.
    static Block& Find(std::string_view typeName) {
        for (auto& block : SnapBlockManager::Instance->GetAllSnapBlocks())
            if (auto found = dynamic_cast<Block*>(block.get()); found && found->Definition()->TypeName() == typeName)
                return *found;
        throw std::invalid_argument("There is no " + std::string(typeName));
    }

private:
    const TemporaryFolder folder;
    Engine::Ref<Common::AppManagers> managers;
};

} // namespace Programming
