#pragma once

#include "devicesdk/IDeviceAddressLookup.h"
#include "foundation/logging/Log.h"
#include "foundation/util/PlatformSettings.h"
#include "qbe/files/DefaultPersistence.h"
#include "qbe/views/BlockSkins.h"

namespace Programming {

// What the app provides for the block programs. Only the two factories may be null: without them, blocks are drawn
// without the app's skins and icons.
struct QBEContext {
    QBEContext(std::shared_ptr<IPersistence> persistence,
               std::shared_ptr<const Common::PlatformSettings> platformSettings,
               Voxa::IDeviceAddressLookup* deviceAddressLookup, IBlockSkinFactory* blockSkinFactory = nullptr,
               IValueFlavourIconFactory* valueFlavourIconFactory = nullptr)
        : Persistence(std::move(persistence)),
          PlatformSettings(std::move(platformSettings)),
          DeviceAddressLookup(deviceAddressLookup),
          BlockSkinFactory(blockSkinFactory),
          ValueFlavourIconFactory(valueFlavourIconFactory) {
        for (auto [isThere, name] : {std::pair(Persistence != nullptr, "Persistence"),
                                     {this->PlatformSettings != nullptr, "PlatformSettings"},
                                     {deviceAddressLookup != nullptr, "DeviceAddressLookup"}})
            if (!isThere)
                throw std::invalid_argument("QBE context parameter is null. Parameter name: " + std::string(name));
    }

    const std::shared_ptr<IPersistence> Persistence;
    const std::shared_ptr<const Common::PlatformSettings> PlatformSettings;
    Engine::Ref<Voxa::IDeviceAddressLookup> DeviceAddressLookup;
    IBlockSkinFactory* BlockSkinFactory;
    IValueFlavourIconFactory* ValueFlavourIconFactory;
};

// Thrown when the app calls a function before the block programs are initialized. The message is written to the log.
class QBENotInitializedException : public std::logic_error {
public:
    explicit QBENotInitializedException(const std::string& message) : logic_error("The QBE is not initialized") {
        Logger::LogManager::GetLogger("Programming.QBENotInitializedException")
            .Error("Don't call any methods on the QBE before it is done with initialization: ", message);
    }
};

} // namespace Programming
