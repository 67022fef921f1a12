/*
 * Builds the categories of a library folder from its index and leaves their pictures to be loaded
 * on demand. `ReadCategories` takes the names from `library.json`, hands each to the caller's
 * `readItems`, and wraps the result in a `FolderBigLibCategory`. The categories share one access
 * object, which lives at least as long as they do.
 */
#include "LibraryFolder.h"

#include "foundation/logging/Log.h"
#include "foundation/util/Json.h"

namespace Programming {

static Logger::ILog& logger = Logger::LogManager::GetLogger("Programming.LibraryFolder");

namespace {

struct PLibraryIndex {
    std::vector<std::string> categories;

    void Members(Common::JsonMembers& json) { json("categories", categories); }
};

class FolderBigLibCategory final : public IBigLibCategory {
public:
    FolderBigLibCategory(LibraryAccess newAccess, const std::string& name, BigLibItems newItems)
        : access(std::move(newAccess)), iconPath(name + "/category.png"), items(std::move(newItems)) {}

    const BigLibItems& Items() const override { return items; }
    LoadOperationPtr LoadIcon() const override { return access->AsyncLoadIcon(iconPath); }

private:
    LibraryAccess access;
    std::string iconPath;
    BigLibItems items;
};

} // namespace

BigLibCategories ReadCategories(const LibraryAccess& access,
                                const std::function<BigLibItems(const std::string& category)>& readItems) {
    BigLibCategories categories;
    try {
        // An empty result counts as an index without categories, so the caller gets an empty list.
        for (auto& name : access->LoadJson<PLibraryIndex>("library.json").value_or(PLibraryIndex()).categories) {
            BigLibItems items;
            // Catches inside the loop, because an exception that left it would also drop the
            // categories that follow.
            try {
                items = readItems(name);
            } catch (const std::exception& error) {
                logger.Error("Bad icon library category: ", name, ": ", error.what());
            }
            categories.push_back(std::make_shared<FolderBigLibCategory>(access, name, std::move(items)));
        }
    } catch (const Common::JsonException& error) {
        logger.Error("Bad library index: ", error.what());
    }
    return categories;
}

} // namespace Programming
