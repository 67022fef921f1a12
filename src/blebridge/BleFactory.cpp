/*
 * Builds the chain between the plugin's text lines and the bridge, and keeps it in a static until
 * `SetPlugin` drops it. Incoming lines go through the interpreter to the events of
 * `nativeToOrvix`, while commands leave the bridge through `checked`. A repeated `Initialize`
 * reuses the chain, but still announces the scan state.
 */
#include "BleFactory.h"

#include "BridgeChecker.h"
#include "blebridge/bridge/BleBridge.h"
#include "blebridge/protocol/NativeMessageInterpreter.h"
#include "engine/core/Guard.h"

namespace Ble {

namespace {

Logger::ILog& log = Logger::LogManager::GetLogger("Ble.BleFactory");

// The bridge, and the objects that connect it with the plugin in both directions.
struct Connected : Engine::SelfHolding {
    Connected(const std::shared_ptr<IPlugin>& plugin, bool isChecked)
        : orvixToNative(std::make_shared<OrvixToNative>(plugin)),
          checked(isChecked ? std::make_shared<BridgeChecker>(nativeToOrvix, orvixToNative) : orvixToNative),
          bridge(std::make_shared<BleBridge>(nativeToOrvix, checked)),
          lines(plugin->MessageReceived.Connect([this](std::string_view line) {
              // A handler reached from this line may call `SetPlugin`, which resets `connected`,
              // so the object is held until the line is handled.
              auto self = HoldSelf();
              interpreter.HandleMessage(line);
          })),
          logLevel(Logger::LogManager::LevelChanged().Connect(
              [this](Logger::LogLevel level) { orvixToNative->SetLogLevel(level); })) {}

    // Members are initialised in this order, so both directions exist before `checked`, which is
    // needed to build the bridge. Without self-check, `checked` is `orvixToNative` itself.
    NativeToOrvix nativeToOrvix;
    NativeMessageInterpreter interpreter{nativeToOrvix};
    std::shared_ptr<IOrvixToNative> orvixToNative, checked;
    std::shared_ptr<BleBridge> bridge;
    Engine::Connection lines, logLevel;
};

std::shared_ptr<IPlugin> currentPlugin;
std::shared_ptr<Connected> connected;

} // namespace

void BleFactory::SetPlugin(std::shared_ptr<IPlugin> plugin) {
    connected.reset();
    currentPlugin = std::move(plugin);
}

void BleFactory::Initialize(const BleSettings& bleSettings,
                            const std::function<void(const InitializationEventArgs&)>& onInitialized) {
    if (connected) {
        constexpr std::string_view warning = "BleFactory: PELK can only be initialized once. If BleSettings are "
                                             "different from first initialization, they will not be used. ";
        Engine::Report(Engine::MessageKind::Warning, std::string(warning));
        log.Warn(warning);
    } else {
        if (!currentPlugin)
            throw std::logic_error("There is no Bluetooth plugin.");
        connected = std::make_shared<Connected>(currentPlugin, bleSettings.EnableSelfCheck);
        connected->checked->Initialize(ToText(bleSettings.Filter));
    }
    // The copy keeps the bridge alive if the callback calls `SetPlugin`. The state is raised after
    // the callback, so that handlers added there receive it too.
    auto bridge = connected->bridge;
    if (onInitialized)
        onInitialized({bridge});
    bridge->AdapterScanStateChanged(bridge->AdapterScanState());
}

} // namespace Ble
