#pragma once

#include "engine/scene/Component.h"

#include <memory>
#include <optional>
#include <string>

namespace Ble {

// What the app store brings apart from the app.
class IExpansionFiles {
public:
    virtual ~IExpansionFiles() = default;
    virtual std::optional<std::string> ExpansionFolder() = 0; // none without external storage
    virtual std::optional<std::string> MainFile() = 0;        // none until it is there
    virtual void Fetch() = 0;

    // None where the store has no such files.
    inline static std::shared_ptr<IExpansionFiles> Current;
};

// Makes sure that the main expansion file is there before the app goes on.
class OBBDownloadManager final : public Engine::Component {
public:
    // Ends with one of these: the file is there, or why not. After an error it can be called again.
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
