/*
 * Checks that QBEContext rejects null parameters and names the first one that is missing.
 */
#include "qbe/bridge/QBEContext.h"
#include "tests/foundation/Folders.h"

using namespace Programming;

namespace {

using QBEContexts = FoldersTest;

TEST_F(QBEContexts, SayWhatIsMissing) {
    auto persistence = std::make_shared<DefaultPersistence>();
    auto settings = std::make_shared<const Common::PlatformSettings>();
    // Returns the message of the exception, or an empty text if the context could be built. Other
    // exception types are not caught and fail the test.
    auto missing = [](auto... parts) -> std::string {
        try {
            QBEContext context(parts...);
            return "";
        } catch (const std::invalid_argument& error) {
            return error.what();
        }
    };
    // With all three missing, only the first is reported. Each further call supplies one more
    // parameter to reach the next check.
    EXPECT_EQ(missing(nullptr, nullptr, nullptr), "QBE context parameter is null. Parameter name: Persistence");
    EXPECT_EQ(missing(persistence, nullptr, nullptr),
              "QBE context parameter is null. Parameter name: PlatformSettings");
    EXPECT_EQ(missing(persistence, settings, nullptr),
              "QBE context parameter is null. Parameter name: DeviceAddressLookup");
}

} // namespace
