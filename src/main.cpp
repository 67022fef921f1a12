#include "app/shell/Main.h"
#include "blebridge/BleFactory.h"
#include "blebridge/RadioPlugin.h"
#include "devicesdk/device/VoxaDeviceManager.h"
#include "engine/core/Clock.h"
#include "engine/core/FrameLoop.h"
#include "engine/core/Guard.h"
#include "engine/scene/World.h"
#include "engine/ui/Keyboard.h"
#include "engine/ui/Pointers.h"
#include "firmware/HubFirmware.h"
#include "foundation/logging/LogFactory.h"
#include "foundation/ui/logviews/RuntimeLogViewAppender.h"
#include "foundation/util/PlatformSettings.h"
#include "foundation/util/RoutineRunner.h"
#include "hubsim/SimulatedRadio.h"
#include "platform/Device.h"
#include "platform/bluetooth/BluetoothRadio.h"

#include <iostream>
#include <string_view>

using namespace std::literals;

namespace {

// Uses the device's Bluetooth adapter, or simulated hubs if there is none. `hubs` can be "real" or "simulated" to force
// one of them. Returns true for real hubs.
bool OpenBluetooth(Engine::FrameLoop& loop, std::string_view hubs) {
    static Logging::ILog& log = Logging::LogFactory::Create("Kinetra.Bluetooth");
    bool real = hubs == "real" || (hubs != "simulated" && Platform::HasBluetooth());
    log.Info(real ? "Using the device's Bluetooth adapter" : "Using simulated hubs");
    Ble::BleFactory::SetPlugin(std::make_shared<Ble::RadioPlugin>(
        real ? Platform::MakeBluetoothRadio() : std::make_unique<HubSim::SimulatedRadio>(loop, HubSim::UsualHubs()),
        loop));
    return real;
}

// Opens Bluetooth, with which the app finds hubs, and then the main screen. Both wait for the first frame, so that
// they do not delay the opening of the window.
Engine::Routine LookForHubs(Engine::FrameLoop& loop, std::string_view kind, Firmware::HubFirmware& firmware,
                            std::unique_ptr<Kinetra::Services>& services, Engine::Ref<Kinetra::Splash> splash) {
    co_await Engine::NextFrame();
    // Offers simulated hubs a made-up firmware as an update. Real hubs must not receive it, because it would make them
    // unusable.
    std::vector<Connection::DeviceFirmware> library;
    if (!OpenBluetooth(loop, kind)) {
        Voxa::VoxaRevision newRevision(9, 0, 0, 0);
        library.push_back({Voxa::DeviceType::Hub128, newRevision, HubSim::MakeTestImage(newRevision)});
    }
    auto& manager = Voxa::VoxaDeviceManager::Initialize({}, &firmware);
    services = std::make_unique<Kinetra::Services>(manager, std::move(library));
    Engine::World::Current().OpenScene("Main").AddChild("Main").Add<Kinetra::Main>(*services, *splash);
}

} // namespace

int main(int argc, char** argv) {
    Platform::Device device(argc, argv);
    std::string_view kindOfHubs;
    for (int i = 1; i < argc; ++i) {
        std::string_view flag = argv[i];
        if (flag == "--debug")
            Engine::SetDebugBuild(true);
        else if (flag == "--save-first-picture" && i + 1 < argc)
            device.SaveFirstPicture(argv[++i]);
        else if (flag == "--hubs" && i + 1 < argc && (argv[i + 1] == "real"sv || argv[i + 1] == "simulated"sv))
            kindOfHubs = argv[++i];
        else {
            std::cerr << "Kinetra cannot use \"" << flag
                      << "\". It knows --debug, --hubs real, --hubs simulated and --save-first-picture FILE.\n";
            return 2;
        }
    }

    Engine::DeviceClock clock;
    Engine::FrameLoop loop(clock);
    Engine::Pointers pointers(loop);
    Engine::Keyboard keyboard(loop);
    Engine::World world(loop);
    Logger::LogManager::SetRuntimeLogViewFactory([] { return std::make_shared<Logger::RuntimeLogViewAppender>(); });
    Logging::LogFactory::Start();
    // These settings must be loaded before the first view is built. Otherwise the first views on a phone would get the
    // layout for tablets.
    Common::PlatformUtil::PlatformSettings = Common::PlatformSettings::LoadBuiltInPlatformSettings();
    auto& splash = Engine::Instantiate(Kinetra::SplashTemplate, world.OpenScene("SplashScreen"));
    if (auto log = Logger::LogManager::GetAppender<Logger::RuntimeLogViewAppender>())
        log->SetRuntimeViewActive(false);
    Firmware::HubFirmware firmware;
    std::unique_ptr<Kinetra::Services> services;
    Common::RoutineRunner::GetDefault().StartRoutine(LookForHubs(loop, kindOfHubs, firmware, services, splash));
    int exitCode = device.Run(loop, world);
    world.CloseScenes();
    services.reset();
    Voxa::VoxaDeviceManager::Dispose();
    Ble::BleFactory::SetPlugin(nullptr);
    return exitCode;
}
