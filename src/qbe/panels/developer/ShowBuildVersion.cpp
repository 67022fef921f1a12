/*
 * Puts together one text with the versions of the app's own package and of the device SDK when the
 * manager is initialized, then shows it and writes the same text to the log.
 */
#include "ShowBuildVersion.h"

#include "devicesdk/protocol/HubRecords.h"
#include "engine/core/Text.h"
#include "foundation/logging/Log.h"
#include "foundation/util/PackageInformation.h"

namespace Programming {

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.ShowBuildVersion");

void ShowBuildVersion::Initialize(const Common::ManagerBundle*) {
    Common::PackageInformation own;
    // The first package whose display name contains "qbe", in upper or lower case, is taken. If
    // there is none, `own` keeps its default values and the text is shown all the same.
    for (auto& package : Common::GetPackageInformation())
        if (Engine::ToLowerAscii(package.displayName).find("qbe") != std::string::npos) {
            own = package;
            break;
        }
    Voxa::VoxaDeviceSDKVersionInfo sdk;
    buildText->SetText("Build Versions: \nQBE: " + own.version + "\nQBE hash: " + own.commit +
                       "\nSDK Version: " + sdk.Version + "\nSDK Build: " + sdk.BuildNumber +
                       "\nSDK Commit: " + sdk.Commit + "\nSDK FW Compatible: " + sdk.V3FirmwareVersion);
    log.Warn(buildText->GetText());
}

} // namespace Programming
