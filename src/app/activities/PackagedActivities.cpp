#include "ActivityPersistence.h"
#include "engine/services/FileBatch.h"
#include "engine/services/Saving.h"
#include "engine/services/Storage.h"
#include "foundation/logging/LogFactory.h"

namespace Kinetra {

namespace fs = std::filesystem;

static Logging::ILog& logger = Logging::LogFactory::Create("Kinetra.FileUtil");

namespace {

// A copy has the size and time of its original, so that the next start need not read either. It is not waited for until
// it is on the disk: what a kill left half is found by its size or time.
class PackageCopy {
public:
    explicit PackageCopy(const Engine::IPackage& newPackage) : package(newPackage), location(package.Location()) {}

    // On a full disk as much as there is room for. The first error is thrown at the end.
    void CopyAll(const std::string& source, const fs::path& target) {
        CopyFolder(source, target);
        if (failure)
            std::rethrow_exception(failure);
    }

private:
    void CopyFolder(const std::string& source, const fs::path& target) {
        if (!fs::is_directory(fs::symlink_status(target)))
            fs::remove_all(target);
        fs::create_directories(target);
        auto names = package.List(source);
        for (auto& name : Engine::ListFolder(target).value_or(std::vector<std::string>()))
            if (std::ranges::count(names, name) == 0)
                fs::remove_all(target / name.substr(0, name.find('/')));
        for (auto& name : names)
            if (name.ends_with('/'))
                CopyFolder(source + "/" + name.substr(0, name.size() - 1), target / name.substr(0, name.size() - 1));
            else
                try {
                    CopyFile(source + "/" + name, target / name);
                } catch (const fs::filesystem_error&) {
                    if (!failure)
                        failure = std::current_exception();
                }
    }

    void CopyFile(const std::string& source, const fs::path& target) {
        // None where the package is an archive.
        std::error_code missing;
        auto time = fs::last_write_time(location / source, missing);
        std::error_code isNew;
        if (!missing && fs::last_write_time(target, isNew) == time && !isNew &&
            fs::file_size(target) == fs::file_size(location / source))
            return;
        auto content = package.Read(source);
        if (!content) {
            logger.Error("[CopySingleFile] Failure. \nSource: ", source, " \nTarget: ", target.string());
            return;
        }
        if (Engine::ReadFileIfThere(target) != content) {
            logger.Verbose("[CopyDirectoryIncrementally] Copying ", source, " to ", target.string(), " ...");
            copies.Write(target, *content);
        }
        if (!missing)
            fs::last_write_time(target, time);
    }

    const Engine::IPackage& package;
    const fs::path location;
    Engine::FileBatch copies;
    std::exception_ptr failure;
};

bool isComplete = true;

} // namespace

void RefreshPredefinedActivities() {
    logger.Verbose("[DeleteAndCopyPreDefinedActivities]");
    auto& storage = Engine::Storage::Current();
    // Never the packaged folder, which developers may be using in its place.
    isComplete = Engine::GuardSaving("copying what is packaged", [&] {
        PackageCopy(*storage.package).CopyAll("PredefinedActivities", storage.data / "PredefinedActivities");
        logger.Verbose("CopyDefaultPaletteToPersistentDataPathRoot");
        if (auto palette = storage.package->Read("DefaultPalette.json"))
            Engine::ReplaceFile(storage.data / "DefaultPalette.json", *palette);
    });
}

void CompletePredefinedActivities() {
    if (!isComplete)
        RefreshPredefinedActivities();
}

} // namespace Kinetra
