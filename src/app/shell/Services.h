#pragma once

#include "app/activities/ActivityPersistence.h"
#include "app/activities/UserSettings.h"
#include "app/blocks/DefaultBlockSkinFactory.h"
#include "app/hubs/Hubs.h"
#include "foundation/util/LocalizedTexts.h"

namespace Kinetra {

// Services for all screens. Destroy them only after `World::CloseScenes`, because open screens refer to them.
struct Services {
    Services(Voxa::IVoxaDeviceManager& devices, std::vector<Connection::DeviceFirmware> firmwareLibrary);
    ~Services();

    Common::PackagedTexts texts;
    SettingsProvider settings;
    ActivityPersistence activities;
    DefaultBlockSkinFactory skins;
    Hubs hubs;
};

} // namespace Kinetra
