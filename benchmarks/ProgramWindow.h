/*
 * Builds block programs of a chosen size and runs a measurement on them in a window with a
 * simulated radio and temporary storage. Constructing `OpenWindow` replaces the process-wide
 * storage and radio plugin and initializes the device manager; destroying it closes the scenes,
 * disposes the manager and removes the plugin. In between, `Measure` creates the programming
 * environment, runs frames until it reports that it is ready, and passes the bridge on.
 * `NewProject` uses the bridge instance, so it needs an environment that already exists.
 */
#pragma once

#include "DeviceWindow.h"
#include "app/blocks/DefaultBlockSkinFactory.h"
#include "app/blocks/KinetraBlockOverlayHandler.h"
#include "blebridge/BleFactory.h"
#include "blebridge/RadioPlugin.h"
#include "devicesdk/device/DeviceAddressLookup.h"
#include "devicesdk/device/VoxaDeviceManager.h"
#include "engine/core/Clock.h"
#include "engine/ui/Keyboard.h"
#include "engine/ui/Pointers.h"
#include "hubsim/SimulatedRadio.h"
#include "qbe/bridge/QBEBridge.h"

#include <QTemporaryDir>

// Makes a program of `count` blocks, in strips of 20 blocks that lie one below the other.
inline Programming::PCanvas MakeProgram(std::int64_t count) {
    // The third block is the loop, which is why index 2 gets an inner sequence below.
    Programming::PInstruction blocks[]{
        Programming::PInstruction("TachoMotorSpeed", {0, 75}),
        Programming::PInstruction("WaitForTime", {0.5}),
        Programming::PInstruction("CountLoop", {4}),
        Programming::PInstruction("TachoMotorSpeedDegrees", {0, 75, 90}),
    };
    // Gives the loop a single inner sequence, which stays empty.
    blocks[2].innerSequences.emplace(1);
    Programming::PCanvas program;
    // The division drops a remainder: a `count` of 50 makes 2 strips with 40 blocks, and a `count`
    // below 20 makes an empty program.
    for (std::int64_t strip = 0; strip < count / 20; ++strip) {
        Programming::PSequence sequence{{Programming::PInstruction("Start")}};
        // Starts at 1 because `Start` is already the first of the 20 blocks. Adding `strip` shifts
        // the pattern, so strip 0 goes on with `WaitForTime` and strip 1 with `CountLoop`.
        for (int i = 1; i < 20; ++i)
            sequence.instructions.push_back(blocks[(i + strip) % 4]);
        // Centres the strips around zero: 100 blocks make 5 strips at the heights 6, 3, 0, -3 and
        // -6.
        program.positionedSequences.push_back({sequence, {-20, 3 * static_cast<float>(count / 40 - strip)}});
    }
    return program;
}

// An open window with block programs, set up as in the app.
struct OpenWindow {
    // Declared first and so destroyed last, which keeps the folder on disk until all other members
    // are gone.
    QTemporaryDir folder;
    Engine::DeviceClock clock;
    Engine::FrameLoop loop{clock};
    Engine::Pointers pointers{loop};
    Engine::Keyboard keyboard{loop};
    Engine::World world{loop};
    // These two are optional so that the constructor can create them after it has set the storage
    // and the radio plugin.
    std::optional<Voxa::DeviceAddressLookup> addresses;
    std::optional<Kinetra::DefaultBlockSkinFactory> skins;
    std::shared_ptr<Kinetra::KinetraParameterLookProvider> looks =
        std::make_shared<Kinetra::KinetraParameterLookProvider>();
    std::optional<Kinetra::KinetraBlockOverlayHandler> overlays{looks};
    double secondsToReady = 0;

    OpenWindow() {
        TheDevice();
        // Keeps the current package and replaces both other paths with the temporary folder.
        Engine::Storage::SetCurrent(
            {Engine::Storage::Current().package, folder.path().toStdString(), folder.path().toStdString()});
        skins.emplace();
        // The list of hubs is empty, so the simulated radio has none to offer.
        Ble::BleFactory::SetPlugin(Engine::Make<Ble::RadioPlugin>(
            std::make_unique<HubSim::SimulatedRadio>(loop, std::vector<std::shared_ptr<HubSim::SimulatedHub>>()),
            loop));
        addresses.emplace(Voxa::VoxaDeviceManager::Initialize(), 4);
    }
    ~OpenWindow() {
        // The scenes close while the members they may use still exist, because members are
        // destroyed only after this body. The plugin goes last, after the device manager.
        world.CloseScenes();
        Voxa::VoxaDeviceManager::Dispose();
        Ble::BleFactory::SetPlugin(nullptr);
    }

    void Measure(const std::function<void(Programming::QBEBridge& programs)>& measure) {
        MeasureInWindow(loop, world, [&] {
            auto begin = clock.UnscaledTime();
            bool isReady = false;
            Programming::CreateQBE({std::make_shared<Programming::DefaultPersistence>(),
                                    std::make_shared<const Common::PlatformSettings>(), &*addresses, &*skins},
                                   [&](Programming::QBEBridge&) { isReady = true; }, {});
            // `isReady` is set by the callback, so frames have to run until it has been called.
            // One more frame follows, and `secondsToReady` includes it.
            while (!isReady)
                loop.RunFrame();
            loop.RunFrame();
            secondsToReady = clock.UnscaledTime() - begin;
            measure(*Programming::QBEBridge::Instance);
        });
    }

    // Creates a project, puts `program` on its main canvas and saves it, so that the returned info
    // refers to a project that already has the program on disk.
    static Programming::ProjectInfo NewProject(Programming::PCanvas program) {
        auto info = Programming::QBEBridge::Instance->ProjectHandler.CreateProject();
        auto project = Programming::PersistenceManager::LoadProject(info.ProjectLocation, {});
        project.program->mainCanvas = std::move(program);
        Programming::PersistenceManager::SaveProjectToDisk(project);
        return info;
    }
};
