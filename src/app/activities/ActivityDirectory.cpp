/*
 * Loads and saves the app's records in an activity's folder. A save first puts its text into
 * `unsaved`, then writes everything pending in one go. The map is cleared after the write, so if
 * that throws, the texts stay for the next attempt. Loading looks there first and therefore
 * returns the latest state even when the disk doesn't have it.
 */
#include "ActivityDirectory.h"

#include "engine/services/Storage.h"
#include "foundation/logging/LogFactory.h"

namespace Kinetra {

static Logging::ILog& logger = Logging::LogFactory::Create("Kinetra.ActivityDirectory");

// An empty GUID means that it is not known yet. The result is kept, because without a metadata
// file each load would invent another ID, and the activity would change its identity between
// calls.
const Guid& ActivityDirectory::GetGuid() const {
    if (guid == Guid())
        guid = LoadActivityMetaData().ID;
    return guid;
}

// `shared_from_this` requires that a `shared_ptr` owns the directory; otherwise it throws.
std::optional<Programming::ProjectInfo> ActivityDirectory::LoadProjectInfo() {
    auto metaData = Programming::PersistenceManager::LoadProjectMetaData(*this);
    return metaData ? std::optional(Programming::ProjectInfo(metaData, shared_from_this())) : std::nullopt;
}

ActivityMetaData ActivityDirectory::LoadActivityMetaData() const {
    if (auto latest = unsaved.find(std::string(ActivityMetaData::FileName)); latest != unsaved.end())
        return Common::DeserializeJson<ActivityMetaData>(latest->second);
    // Throws if the file exists but cannot be read. `LoadText` would return nullopt instead, and the caller would
    // replace the file with a new record.
    if (auto text = Engine::ReadFileIfThere(PathOf(ActivityMetaData::FileName)))
        return Common::DeserializeJson<ActivityMetaData>(*text);
    logger.Warn(ActivityMetaData::FileName, " wasn't found in ", DebugName(),
                ". Returning new ActivityMetaData with new random Guid!");
    return {};
}

std::optional<WidgetConfiguration> ActivityDirectory::LoadWidgetConfiguration(const Guid& widget) {
    auto latest = unsaved.find(WidgetConstants::FileName(WidgetConstants::ConfigurationsFolder, widget));
    if (latest != unsaved.end())
        return Common::DeserializeJson<WidgetConfiguration>(latest->second);
    try {
        return WidgetConfigurationReader::Load(*this, widget);
    } catch (const std::exception& error) {
        logger.Error("Could not read the configuration of widget ", widget, " in ", DebugName(), ": ", error.what());
        return std::nullopt;
    }
}

void ActivityDirectory::SaveRecord(const std::string& name, std::string text) {
    unsaved.insert_or_assign(name, std::move(text));
    EnsureFolderExists(std::filesystem::path(name).parent_path().string());
    SaveTexts({});
}

void ActivityDirectory::SaveTexts(const std::map<std::string, std::string>& texts) {
    auto all = unsaved;
    all.insert(texts.begin(), texts.end());
    ProjectFolder::SaveTexts(all);
    unsaved.clear();
}

} // namespace Kinetra
