#include "ActivityPersistence.h"
#include "engine/services/FileBatch.h"
#include "engine/services/Saving.h"
#include "engine/services/Storage.h"
#include "foundation/logging/LogFactory.h"

namespace Kinetra {

namespace fs = std::filesystem;

static Logging::ILog& logger = Logging::LogFactory::Create("Kinetra.FileUtil");

namespace {

// When the app starts, `All` restores every ready-made activity. Later, `Missing` copies only those that are missing,
// because the user may have changed the others since the start.
enum class Which { All, Missing };

// Copies packaged files. If a file has a modification time, its copy gets the same time, so that the next start only
// has to compare sizes and times. Copying does not wait until the disk has stored the files: a file that is incomplete
// after a power failure has another size or time, so the next start copies it again.
class PackageCopy {
public:
    explicit PackageCopy(const Engine::IPackage& newPackage) : package(newPackage), location(package.Location()) {}

    // Copies the ready-made activities from the package. If some cannot be copied, for example because the disk is
    // full, copies the others and throws the last error at the end.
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
    // Creates the folder, and deletes everything in it that is not in the package. Returns the names that are in the
    // package.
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
        // Copies the metadata last. Without it, an incomplete activity is not listed.
        std::ranges::stable_partition(names, [](auto& name) { return name != ActivityMetaData::FileName; });
        for (auto& name : names)
            if (name.ends_with('/'))
                CopyFolder(source + "/" + name.substr(0, name.size() - 1), target / name.substr(0, name.size() - 1));
            else
                CopyFile(source + "/" + name, target / name);
    }

    void CopyFile(const std::string& source, const fs::path& target) {
        // Skips a file whose copy has the same time and size. Files in an archive have no time, so their content is
        // compared below instead.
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
    // Copies to the data folder, not to `GetPredefinedActivitiesPath`. For developers, that function can return the
    // packaged folder, from which the files are copied.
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
