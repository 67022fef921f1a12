/*
 * Reads each JSON file in the package's "PackageInformation" folder into a record, whose `Members`
 * methods tell `DeserializeJson` what to look for. A file that cannot be read is logged and left
 * out, so the others are still returned.
 */
#include "PackageInformation.h"

#include "Json.h"

#include "engine/services/Storage.h"
#include "foundation/logging/Log.h"

namespace Common {

namespace {
Logger::ILog& log = Logger::LogManager::GetLogger("Modules.Common.PackageContainer");
}

void PackageInformation::Author::Members(JsonMembers& json) {
    json("name", name);
}

void PackageInformation::Members(JsonMembers& json) {
    json("name", name);
    json("version", version);
    json("author", author);
    json("displayName", displayName);
    json("description", description);
    json("orvix", orvix);
    json("commit", commit);
}

std::vector<PackageInformation> GetPackageInformation() {
    std::vector<PackageInformation> packages;
    auto& content = Engine::Storage::Current().package;
    if (!content)
        return packages;
    for (auto& file : content->List("PackageInformation")) {
        try {
            // A missing file becomes an empty text, which is not valid JSON and therefore ends in
            // the `catch` below.
            auto text = Engine::ReadAsset("PackageInformation/" + file).value_or("");
            packages.push_back(DeserializeJson<PackageInformation>(text));
            // The text is moved only now, because parsing needed it.
            packages.back().RawText = std::move(text);
        } catch (const JsonException& error) {
            log.Error("Cannot read the package information ", file, ": ", error.what());
        }
    }
    return packages;
}

} // namespace Common
