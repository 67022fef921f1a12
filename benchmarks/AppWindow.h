#pragma once

#include "DeviceWindow.h"
#include "app/shell/Main.h"
#include "blebridge/BleFactory.h"
#include "blebridge/RadioPlugin.h"
#include "devicesdk/device/VoxaDeviceManager.h"
#include "engine/core/Clock.h"
#include "engine/services/Preferences.h"
#include "engine/ui/Keyboard.h"
#include "engine/ui/Pointers.h"
#include "hubsim/SimulatedRadio.h"

#include <QTemporaryDir>

// The whole app in a real window. There are no hubs, and the only thing stored is the consent to the privacy policy.
struct AppWindow {
    QTemporaryDir folder;
    std::filesystem::path path = folder.path().toStdString();
    Engine::Preferences preferences{path / "preferences.txt"};
    Engine::DeviceClock clock;
    Engine::FrameLoop loop{clock};
    Engine::Pointers pointers{loop};
    Engine::Keyboard keyboard{loop};
    Engine::World world{loop};
    std::optional<Kinetra::Services> services;
    Engine::Ref<Kinetra::Main> root;

    AppWindow() {
        TheDevice();
        Engine::Storage::SetCurrent({Engine::Storage::Current().package, path, path});
        Engine::Preferences::SetCurrent(&preferences);
        Ble::BleFactory::SetPlugin(Engine::Make<Ble::RadioPlugin>(
            std::make_unique<HubSim::SimulatedRadio>(loop, std::vector<std::shared_ptr<HubSim::SimulatedHub>>()),
            loop));
    }
    ~AppWindow() {
        world.CloseScenes();
        services.reset();
        Voxa::VoxaDeviceManager::Dispose();
        Ble::BleFactory::SetPlugin(nullptr);
        Engine::Preferences::SetCurrent(nullptr);
    }

    // Starts the app, waits for the first frame of the lobby, then calls `measure`.
    void Measure(const std::function<void()>& measure) {
        MeasureInWindow(loop, world, [&] {
            auto& splash = Engine::Instantiate(Kinetra::SplashTemplate, world.OpenScene("SplashScreen"));
            services.emplace(Voxa::VoxaDeviceManager::Initialize(), std::vector<Connection::DeviceFirmware>());
            services->settings.SetIsPrivacyPolicyAccepted(true);
            root = world.OpenScene("Main").AddChild("Main").Add<Kinetra::Main>(*services, splash);
            Reach<Kinetra::LobbyPresentation>();
            loop.RunFrame();
            measure();
        });
    }
    template <class View>
    View& Reach() {
        while (!root->GetObject().FindInChildren<View>())
            loop.RunFrame();
        return *root->GetObject().FindInChildren<View>();
    }
    // Runs `frames` frames, and calls `action` before each of them. Returns the longest CPU time that the main thread
    // needed for `action` and its frame, in milliseconds.
    double Longest(
        int frames, const std::function<void(int frame)>& action = [](int) {}) {
        double longest = 0;
        for (int i = 0; i < frames; ++i) {
            double begin = Milliseconds(CLOCK_THREAD_CPUTIME_ID);
            action(i);
            loop.RunFrame();
            longest = std::max(longest, Milliseconds(CLOCK_THREAD_CPUTIME_ID) - begin);
        }
        return longest;
    }
};
