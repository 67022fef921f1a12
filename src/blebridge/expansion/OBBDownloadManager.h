#pragma once

#include "engine/scene/Component.h"

#include <memory>
#include <optional>
#include <string>

namespace Ble {

// Access to the expansion files: content that the app store delivers separately from the app.
class IExpansionFiles {
public:
    virtual ~IExpansionFiles() = default;
    virtual std::optional<std::string> ExpansionFolder() = 0; // empty without external storage
    virtual std::optional<std::string> MainFile() = 0;        // empty until it has been downloaded
    virtual void Fetch() = 0;

    // Null if the app store does not deliver expansion files.
    inline static std::shared_ptr<IExpansionFiles> Current;
};

// Downloads the main expansion file if it is missing.
class OBBDownloadManager final : public Engine::Component {
public:
    // Starts the download. At its end, either `IsLoaded` is true or `Error` contains the reason for the failure. After
    // an error, `Download` can be called again.
    static void Download();
    static void Dispose();
    inline static bool IsLoaded = false;
    inline static std::string Error;

private:
    static Engine::Routine Fetch();

    static Engine::Ref<OBBDownloadManager> instance;
    inline static bool wasStarted = false;
};

} // namespace Ble
