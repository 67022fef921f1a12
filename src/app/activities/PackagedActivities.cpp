#include "ActivityPersistence.h"
#include "engine/services/FileBatch.h"
#include "engine/services/Saving.h"
#include "engine/services/Storage.h"
#include "foundation/logging/LogFactory.h"

namespace Kinetra {

namespace fs = std::filesystem;

static Logging::ILog& logger = Logging::LogFactory::Create("Kinetra.FileUtil");

namespace {

// Those that are missing can come later, when others have been changed already.
enum class Which { All, Missing };

// A copy has the size and time of its original, so that the next start need not read either. It is not waited for until
// it is on the disk: what a kill left half is found by its size or time.
class PackageCopy {
public:
    explicit PackageCopy(const Engine::IPackage& newPackage) : package(newPackage), location(package.Location()) {}

    // On a full disk those that there is room for. The last error is thrown at the end.
    void CopyActivities(const std::string& source, const fs::path& target, Which which) {
        std::exception_ptr failure;
        for (auto& name : Prepare(source, target)) {
            auto activity = target / name.substr(0, name.find('/'));
            if (which == Which::Missing && fs::exists(activity / ActivityMetaData::FileName))
                continue;
            try {
                CopyFolder(source + "/" + activity.filename().string(), activity);
            } catch (const fs::filesystem_error&) {
                failure = std::current_exception();
            }
        }
        if (failure)
            std::rethrow_exception(failure);
    }

private:
    // Makes a folder with nothing in it that is not packaged. Answers what is.
    std::vector<std::string> Prepare(const std::string& source, const fs::path& target) const {
        if (!fs::is_directory(fs::symlink_status(target)))
            fs::remove_all(target);
        fs::create_directories(target);
        auto names = package.List(source);
        for (auto& name : Engine::ListFolder(target).value_or(std::vector<std::string>()))
            if (std::ranges::count(names, name) == 0)
                fs::remove_all(target / name.substr(0, name.find('/')));
        return names;
    }

    void CopyFolder(const std::string& source, const fs::path& target) {
        auto names = Prepare(source, target);
        // Without its record, an activity that is not whole belongs to nobody.
        std::ranges::stable_partition(names, [](auto& name) { return name != ActivityMetaData::FileName; });
        for (auto& name : names)
            if (name.ends_with('/'))
                CopyFolder(source + "/" + name.substr(0, name.size() - 1), target / name.substr(0, name.size() - 1));
            else
                CopyFile(source + "/" + name, target / name);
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
};

bool isComplete = true;

void Copy(Which which) {
    auto& storage = Engine::Storage::Current();
    // Never the packaged folder, which developers may be using in its place.
    isComplete = Engine::GuardSaving("copying what is packaged", [&] {
        PackageCopy(*storage.package)
            .CopyActivities("PredefinedActivities", storage.data / "PredefinedActivities", which);
        logger.Verbose("CopyDefaultPaletteToPersistentDataPathRoot");
        if (auto palette = storage.package->Read("DefaultPalette.json"))
            Engine::ReplaceFile(storage.data / "DefaultPalette.json", *palette);
    });
}

} // namespace

void RefreshPredefinedActivities() {
    logger.Verbose("[DeleteAndCopyPreDefinedActivities]");
    Copy(Which::All);
}

void CompletePredefinedActivities() {
    if (!isComplete)
        Copy(Which::Missing);
}

} // namespace Kinetra
