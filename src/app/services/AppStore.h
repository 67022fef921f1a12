#pragma once

#include "engine/core/Text.h"
#include "engine/services/System.h"

#include <algorithm>

// The app store for which the app is built. To choose one, run CMake with -DKINETRA_APP_STORE=GooglePlay, for example.
#ifndef KINETRA_APP_STORE
#define KINETRA_APP_STORE NoStore
#endif

namespace Kinetra {

enum class AndroidAppStoreType { NoStore, GooglePlay, Amazon, TenCent };

struct AppStore {
    AndroidAppStoreType type = AndroidAppStoreType::KINETRA_APP_STORE;

    bool IsForcedOfflineModeEnabled() const { return type == AndroidAppStoreType::TenCent; }
    // Whether the app must download a part of itself as a separate file when it starts.
    bool IsAPKExpansionFileEnabled() const { return type == AndroidAppStoreType::GooglePlay; }
    bool Is32BitEnabled() const { return type == AndroidAppStoreType::Amazon; }
};

// Whether this is the edition for China. This depends on the app store and the device's language, such as "zh-CN".
inline bool IsChinaEdition(const AppStore& store, std::string_view culture) {
    constexpr std::string_view cultures[]{"zh-cn", "zh-chs", "zh-cht", "zh-hans", "zh-hant", "mn-mong-cn",
                                          "bo-cn", "ug-cn",  "ii-cn",  "zh-hk",   "zh-mo",   "zh-tw"};
    return store.IsForcedOfflineModeEnabled() || std::ranges::count(cultures, Engine::ToLowerAscii(culture)) > 0;
}

// Whether later versions of the app won't run on this processor.
inline bool IsDeviceDeprecated(const AppStore& store) {
    constexpr bool is32Bit = sizeof(void*) == 4;
#if defined(__arm__) || defined(__aarch64__)
    constexpr bool isArm = true;
#else
    constexpr bool isArm = false;
#endif
    auto system = Engine::System::Current().Kind();
    return (system == Engine::SystemKind::Android && !isArm && !store.Is32BitEnabled()) ||
           (system == Engine::SystemKind::IOS && isArm && is32Bit);
}

} // namespace Kinetra
