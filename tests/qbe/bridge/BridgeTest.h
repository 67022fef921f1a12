/*
 * Runs the whole block programming component in a test, with simulated hubs, fixed pictures and
 * simulated fingers in place of real devices. The constructor sets up the global services and then
 * calls `Begin`, which waits until the component hands over its `QBEBridge`. Tests open a project,
 * act on it through touches, and compare the canvas or the stored project as text. Touches take
 * world coordinates and let a frame pass after each event, so the component reacts as it would to
 * a real finger. `TearDown` must run before the members go, because it releases blocked pictures
 * and takes the global services down.
 */
#pragma once

#include "blebridge/BleFactory.h"
#include "blebridge/RadioPlugin.h"
#include "devicesdk/device/DeviceAddressLookup.h"
#include "devicesdk/device/VoxaDeviceManager.h"
#include "engine/services/Screen.h"
#include "engine/services/Storage.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Keyboard.h"
#include "engine/ui/Pointers.h"
#include "engine/ui/controls/Button.h"
#include "hubsim/SimulatedRadio.h"
#include "qbe/bridge/QBEBridge.h"
#include "qbe/persistence/canvas/ProjectSerializer.h"
#include "tests/devicesdk/HubStates.h"
#include "tests/engine/FixedWidthShaper.h"
#include "tests/engine/PlainPictureCodec.h"
#include "tests/engine/Stage.h"
#include "tests/engine/TemporaryFolder.h"
#include "tests/qbe/persistence/CanvasText.h"

namespace Programming {

// Decodes every file as a white picture. Tests can block the encoding, so that thumbnails take longer.
struct WhitePictures final : PlainPictureCodec {
    std::atomic<bool> isHeldUp = false;

    // Blocks the calling thread while `isHeldUp` is true, so this must not be the thread that is
    // to call `GoOn` later.
    std::string EncodePng(const Engine::Picture& picture) override {
        isHeldUp.wait(true);
        return PlainPictureCodec::EncodePng(picture);
    }
    // The value must change before the notification, because a waiting thread goes back to sleep
    // if it still finds true.
    void GoOn() {
        isHeldUp = false;
        isHeldUp.notify_all();
    }
    // Ignores the content, like `SizeOf`, and both must name the same size of 48 × 48.
    std::optional<Engine::Picture> Decode(std::string_view) override { return PlainPictureCodec::Decode("48x48"); }
    std::optional<Engine::Vector2> SizeOf(std::string_view) override { return Engine::Vector2{48, 48}; }
};

// Returns a white picture whenever the canvas is rendered, and counts what the picture would show.
struct WhiteRenderer final : Engine::IRenderer {
    WhiteRenderer() { SetCurrent(this); }
    ~WhiteRenderer() override { SetCurrent(nullptr); }
    std::size_t pieces = 0; // the number of drawn items that the camera last saw

    // Starts counting from zero on each call, so `pieces` describes the latest picture and is not
    // a sum. An item counts if its canvas has a camera and its layer is visible to `camera`.
    Engine::Picture Render(const Engine::Camera& camera, int, int) override {
        pieces = 0;
        for (auto canvas : Engine::Canvas::InDrawingOrder())
            if (canvas->GetCamera())
                for (auto& item : canvas->GetDrawList().items)
                    pieces += camera.Sees(item.layer);
        return {1, 1, {Engine::Color32()}};
    }
};

// The complete block programming component as the app uses it, with simulated hubs and a screen of 1280 × 800 pixels.
class BridgeTest : public Stage {
protected:
    using Vector2 = Engine::Vector2;
    using Phase = Engine::DeviceInput::Phase;

    FixedWidthShaper shaper;
    WhitePictures pictures;
    WhiteRenderer renderer;
    Engine::Pointers pointers{loop};
    Engine::Keyboard keyboard{loop};
    const TemporaryFolder folder;
    std::vector<std::shared_ptr<HubSim::SimulatedHub>> hubs;
    std::optional<Voxa::DeviceAddressLookup> addresses;
    // Kept here as well as in the component, so that a second call of `Begin` starts with the same
    // persistence.
    std::shared_ptr<DefaultPersistence> persistence;
    std::vector<std::string> messages; // the messages that were sent to the app
    QBEBridge* bridge = nullptr;

    // Storage and the radio plugin are in place before the device manager and the component are
    // created. The hubs are numbered from 0, so two types give `hub 0` and `hub 1`.
    explicit BridgeTest(std::initializer_list<Voxa::DeviceType> types = {Voxa::DeviceType::Hub128},
                        Voxa::IFirmware* firmware = nullptr) {
        for (auto& type : types)
            hubs.push_back(
                std::make_shared<HubSim::SimulatedHub>("hub " + std::to_string(hubs.size()), HubSim::HubModelOf(type)));
        Engine::Screen::Current() = {};
        Engine::Screen::Current().size = {1280, 800};
        Engine::Storage::SetCurrent(
            {std::make_shared<Engine::FolderPackage>(ASSETS), folder / "data", folder / "cache"});
        Ble::BleFactory::SetPlugin(
            Engine::Make<Ble::RadioPlugin>(std::make_unique<HubSim::SimulatedRadio>(loop, hubs), loop));
        auto& manager = Voxa::VoxaDeviceManager::Initialize({}, firmware);
        addresses.emplace(manager, 4);
        persistence = std::make_shared<DefaultPersistence>();
        Begin();
    }
    // Can be called again to start the component anew. `bridge` is cleared first, because `Until`
    // would otherwise see the old pointer and return before the new component is ready.
    void Begin() {
        bridge = nullptr;
        CreateQBE(
            {persistence, std::make_shared<const Common::PlatformSettings>(), &*addresses},
            [this](QBEBridge& ready) { bridge = &ready; },
            [this](MessageType type, const std::string& text) {
                messages.push_back(std::to_string(static_cast<int>(type)) + " " + text);
            });
        Until([this] { return bridge; });
    }
    // Lets the pictures go on first, since a thread that is blocked in `EncodePng` could not
    // finish. After the stage, the services are removed in the reverse order of the constructor.
    void TearDown() override {
        pictures.GoOn();
        world.NotifyQuit();
        Stage::TearDown();
        Voxa::VoxaDeviceManager::Dispose();
        Ble::BleFactory::SetPlugin(nullptr);
        Engine::Storage::SetCurrent({});
    }

    std::string DescribeState() override { return Voxa::HubStates() + "; " + Stage::DescribeState(); }
    // Connects the first hub that the scan finds. It waits for the end of the interrogation, not
    // just for the connection, and then gives the component 60 frames to react.
    void ConnectHub() {
        auto& manager = *Voxa::VoxaDeviceManager::Instance();
        manager.Scan();
        Until([&] { return !manager.Devices().empty(); });
        auto device = manager.Devices()[0];
        addresses->TryGetAddressForVoxaDevice(*device);
        manager.ConnectToDevice(*device);
        Until([&] { return !manager.DevicesInState(Voxa::DeviceState::InterrogationFinished, false).empty(); });
        Frames(60);
    }

    std::shared_ptr<ProjectHandle> Open(const ProjectInfo& project) {
        auto handle = bridge->ProjectHandler.OpenProject(project, {}, false);
        Frames(15); // until the new blocks can be tapped
        return handle;
    }
    // Waits until no thumbnail is being taken. Some actions, such as opening another canvas, only continue then.
    void TakePictures() {
        pictures.GoOn();
        Until([] { return !ThumbnailGenerator::Instance->GeneratingThumbnail(); });
    }
    // The callback writes to a local variable, so the function must not return before the callback
    // has run.
    void Close() {
        bool isClosed = false;
        pictures.GoOn();
        bridge->ProjectHandler.ActiveProjectHandle()->Close([&] { isClosed = true; });
        Until([&] { return isClosed; });
    }
    // Describes the blocks that are on the canvas now, saved or not. `ProgramOnDisk` loads the
    // stored project instead, so comparing the two shows whether a change has been saved.
    static std::string Program() {
        PCanvas canvas;
        ProjectSerializer::Save(*SnapBlockManager::Instance, canvas);
        return CanvasText::Write(canvas);
    }
    static std::string ProgramOnDisk(const ProjectInfo& project) {
        return CanvasText::Write(
            PersistenceManager::LoadProject(project.ProjectLocation, {.FailOnValidationError = true})
                .program->mainCanvas);
    }
    // Returns the first match in the order of the manager, so further blocks of the same type
    // cannot be reached this way. Snap blocks that are not a `Block` are skipped.
    static Block& Find(std::string_view typeName) {
        for (auto& any : SnapBlockManager::Instance->GetAllSnapBlocks())
            if (auto block = dynamic_cast<Block*>(any.get()); block && block->Definition()->TypeName() == typeName)
                return *block;
        throw std::invalid_argument("There is no " + std::string(typeName));
    }

    void Touch(Phase phase, Vector2 place, int finger = 0) {
        Engine::DeviceInput::Current().Touch(finger, phase, CameraManager::Instance->WorldToScreenPoint(place));
        Frame();
    }
    // Moves in eight equal steps, the last of which ends exactly at `to`. A drag from {0, 0} to
    // {-8, 4} advances by {-1, 0.5} per frame.
    void Drag(Vector2 from, Vector2 to) {
        Touch(Phase::Down, from);
        for (int i = 1; i <= 8; ++i)
            Touch(Phase::Move, Engine::Lerp(from, to, static_cast<float>(i) / 8));
        Touch(Phase::Up, to);
        Frames(5, 0.2);
    }
    // Taps twice in the place of a button. The second tap can hit something that has appeared there.
    void TapTwice(const Engine::Button& button, int pause = 3) {
        // Measured once, before the first tap, because the button may have moved or gone by the
        // second. The point goes to the input as it is, without the conversion from world
        // coordinates that `Touch` makes.
        Vector2 middle = button.Rect().WorldArea().Center();
        for (int tap = 0; tap < 2; ++tap) {
            for (auto phase : {Phase::Down, Phase::Up}) {
                Engine::DeviceInput::Current().Touch(0, phase, middle);
                Frame();
            }
            Frames(pause);
        }
        Frames(60);
    }
    // A point slightly right of and below the upper left corner, where a finger can grip the block
    // itself.
    static Vector2 HandleOf(std::string_view typeName) {
        return Find(typeName).View->GetWorldPosition() + Vector2{0.3f, -0.4f};
    }
    // Drags a new block out of a palette in the lower left corner of the screen, and drops the block with its upper
    // left corner at `to`.
    Block& DragIn(const std::string& typeName, Vector2 to) {
        auto& palette = NewObject("Palette");
        palette.Add<Engine::Canvas>();
        auto& block = *BlockHandling::CreateDisplayBlock(typeName, palette);
        block.Rect().SetAnchors({}, {});
        block.Rect().SetPivot({});
        block.OnBeginDrag.Add(&block, [this, definition = block.BlockDefinition()](Engine::Pointer& pointer) {
            bridge->BlockHandling->CreateCodingBlockWithDrag(pointer, definition);
        });
        Frame();
        // This is a copy, so its size stays the same when the drag adds a block.
        std::vector<std::shared_ptr<ISnapBlock>> before = SnapBlockManager::Instance->GetAllSnapBlocks();
        auto toWorld = [](Vector2 pixels) { return CameraManager::Instance->ScreenToWorldPoint(pixels); };
        Touch(Phase::Down, toWorld({60, 60}));
        // Moving up by 60 pixels starts the drag, which creates the new block. Exactly one must be
        // added, and it is expected at the end of the list.
        Touch(Phase::Move, toWorld({60, 120}));
        auto blocks = SnapBlockManager::Instance->GetAllSnapBlocks();
        if (blocks.size() != before.size() + 1)
            throw std::runtime_error("No new " + typeName);
        auto& added = dynamic_cast<Block&>(*blocks.back());
        for (int i = 1; i <= 8; ++i) {
            // Measures anew in each step, because the block need not sit exactly under the finger.
            // The step is the remaining distance divided by the remaining steps: with 8 units to
            // go, 8/8, then 7/7, and at last 1/1.
            Vector2 finger = CameraManager::Instance->ScreenToWorldPoint(pointers.Fingers().at(0)->position);
            Touch(Phase::Move, finger + (to - added.View->GetWorldPosition()) / static_cast<float>(9 - i));
        }
        // Lifts the finger where it is, so that the release does not move the block again.
        Vector2 finger = CameraManager::Instance->ScreenToWorldPoint(pointers.Fingers().at(0)->position);
        Touch(Phase::Up, finger);
        palette.Destroy();
        Frames(10, 0.1);
        return added;
    }
    // Drags a new block to the right end of the block `last`.
    Block& DragBehind(std::string_view last, const std::string& typeName) {
        auto& block = Find(last);
        // The size is in canvas units, so it is scaled to world units before it is added to the
        // world position.
        float width = block.View->ViewObject()->Rect().Size().x * CanvasScene::UnitScale;
        return DragIn(typeName, block.View->GetWorldPosition() + Vector2{width, -0.1f});
    }
};

} // namespace Programming
