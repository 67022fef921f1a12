#pragma once

#include "engine/services/Screen.h"
#include "engine/services/Storage.h"
#include "engine/ui/Pointers.h"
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
#include "qbe/persistence/canvas/ProjectSerializer.h"
#include "qbe/records/FeatureManager.h"
#include "qbe/snap/SnapSystemFacade.h"
#include "qbe/views/BlockViewFactory.h"
#include "tests/engine/FixedWidthShaper.h"
#include "tests/engine/Stage.h"
#include "tests/engine/ui/TouchStage.h"
#include "tests/qbe/persistence/CanvasText.h"

#include <unistd.h>

namespace Programming {

// The whole canvas with its blocks, on a screen of 1280 × 800, and fingers to touch it. They touch places of the world.
class CanvasTest : public Stage {
protected:
    using Vector2 = Engine::Vector2;
    using Phase = Engine::DeviceInput::Phase;

    FixedWidthShaper shaper;
    Engine::Pointers pointers{loop};
    std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("kinetra-canvas-" + std::to_string(getpid()));
    Common::AppManagers* managers;
    CameraManager* camera;

    CanvasTest() {
        Engine::Screen::Current() = {};
        Engine::Screen::Current().size = {1280, 800};
        std::filesystem::create_directories(folder);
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
        managers = &NewObject("Managers").Add<Common::AppManagers>();
        managers->Initialize({}, factories);
        camera = CameraManager::Instance.Get();
        Frame();
    }
    ~CanvasTest() override {
        std::filesystem::remove_all(folder);
        Engine::Storage::SetCurrent({});
    }
    void TearDown() override {
        InteractionLifespan::SetInteraction(nullptr);
        managers->Dispose();
        Stage::TearDown();
    }

    // One strip below the other, from the left of the screen.
    void Load(std::string_view program) {
        auto canvas = CanvasText::Read(program);
        float y = 3;
        for (auto& strip : canvas.positionedSequences)
            strip.position = {-5, std::exchange(y, y - 2.5f)};
        for (auto& reporter : canvas.positionedDataBlocks)
            reporter.position = {-5, std::exchange(y, y - 1.5f)};
        CanvasContent::Load(canvas);
        Frames(15); // until the new blocks can be tapped
    }
    std::string Program() const {
        PCanvas canvas;
        ProjectSerializer::Save(*SnapBlockManager::Instance, canvas);
        return CanvasText::Write(canvas);
    }
    // The first of that type.
    Block& Find(std::string_view typeName) const {
        for (auto& block : SnapBlockManager::Instance->GetAllSnapBlocks())
            if (auto found = dynamic_cast<Block*>(block.get()); found && found->Definition()->TypeName() == typeName)
                return *found;
        throw std::invalid_argument("There is no " + std::string(typeName));
    }
    // In hundredths, as text.
    static std::string At(Vector2 place) {
        auto rounded = [](float x) { return std::to_string(static_cast<int>(std::round(x * 100))); };
        return rounded(place.x) + " " + rounded(place.y);
    }
    static Vector2 PlaceOf(const Block& block) { return block.View->GetWorldPosition(); }
    // Where a finger takes hold of it.
    Vector2 HandleOf(std::string_view typeName) const { return PlaceOf(Find(typeName)) + Vector2{0.3f, -0.4f}; }

    static void Report(Phase phase, Vector2 pixels, int finger = 0) {
        Engine::DeviceInput::Current().Touch(finger, phase, pixels);
    }
    void TouchScreen(Phase phase, Vector2 pixels, int finger = 0) {
        Report(phase, pixels, finger);
        Frame();
    }
    void Touch(Phase phase, Vector2 place, int finger = 0) {
        TouchScreen(phase, camera->WorldToScreenPoint(place), finger);
    }
    void Down(Vector2 place, int finger = 0) { Touch(Phase::Down, place, finger); }
    void Move(Vector2 place, int finger = 0) { Touch(Phase::Move, place, finger); }
    void Up(Vector2 place, int finger = 0) { Touch(Phase::Up, place, finger); }
    void Tap(Vector2 place, int finger = 0) {
        Down(place, finger);
        Up(place, finger);
    }
    void Drag(Vector2 from, Vector2 to) {
        Down(from);
        for (int i = 1; i <= 8; ++i)
            Move(Engine::Lerp(from, to, static_cast<float>(i) / 8));
        Up(to);
    }
};

} // namespace Programming
