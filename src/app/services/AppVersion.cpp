/*
 * Reads the app's version from its packaged file and folds the four parts of a version into one
 * weighted sum.
 */
#include "AppVersion.h"

#include "engine/services/Storage.h"

namespace Kinetra {

Common::Version AppVersion() {
    auto text = Engine::ReadAsset("Versioning/Version");
    return (text ? Common::Version::Parse(*text) : std::nullopt).value_or(Common::Version{0, 0, 0, 0});
}

int GetBundleIdentifierCode(const Common::Version& version) {
    // Has 64 bits, because a large part times 1000 could overflow an `int` before the limit is
    // checked.
    std::int64_t code = 0;
    // A negative part counts as 0.
    for (auto [part, weight] :
         {std::pair(version.major, 1000), {version.minor, 100}, {version.build, 10}, {version.revision, 1}})
        code += std::int64_t(std::max(part, 0)) * weight;
    if (code > 2'100'000'000)
        throw std::out_of_range("Identifier code is above the absolute google play store limit: " +
                                std::to_string(code));
    return static_cast<int>(code);
}

} // namespace Kinetra
