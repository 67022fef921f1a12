#pragma once

#include "ActivityMetaData.h"
#include "app/grid/WidgetConfiguration.h"
#include "app/grid/WidgetMap.h"
#include "qbe/files/ProjectFolder.h"
#include "qbe/persistence/PersistenceManager.h"

namespace Kinetra {

// The folder of an activity. It contains the files of its block program, and those that the app adds.
class ActivityDirectory final : public Programming::ProjectFolder {
public:
    // The folder counts as read-only until `SetSaveStrategy` is called: files are written anyway, but an error is
    // logged each time. Without `newGuid`, the GUID is read from the metadata.
    explicit ActivityDirectory(std::filesystem::path folder, const Guid& newGuid = {})
        : ProjectFolder(std::move(folder), Programming::SaveStrategy::NeverSave), guid(newGuid) {}

    const std::filesystem::path& Path() const { return folderPath; }
    const Guid& GetGuid() const;

    // Loads the metadata of the block program, such as its name. Returns nullopt if the metadata is missing or damaged.
    // After changing the result, call its `SaveToDisk` to save the changes.
    std::optional<Programming::ProjectInfo> LoadProjectInfo();

    // Loads the app's own data about the activity. If the file is missing, logs a warning and returns new metadata with
    // a new GUID. Throws if the file is unreadable or damaged.
    ActivityMetaData LoadActivityMetaData() const;
    void SaveActivityMetaData(const ActivityMetaData& metaData) {
        SaveRecord(std::string(ActivityMetaData::FileName), Common::SerializeToJson(metaData));
    }

    // Loads the configuration of a widget. Returns nullopt if its file is missing or damaged. A damaged file is logged.
    std::optional<WidgetConfiguration> LoadWidgetConfiguration(const Guid& widget);
    void SaveWidgetConfiguration(const Guid& widget, const WidgetConfiguration& configuration) {
        SaveRecord(WidgetConstants::FileName(WidgetConstants::ConfigurationsFolder, widget),
                   WidgetConfigurationWriter::TextOf(configuration));
    }

    void SaveTexts(const std::map<std::string, std::string>& texts) override;

private:
    void SaveRecord(const std::string& name, std::string text);

    mutable Guid guid;
    // Metadata and widget configurations that could not be written, for example because the disk was full. They are
    // read from here instead of from their files, and written with the next save.
    std::map<std::string, std::string> unsaved;
};
using ActivityDirectoryPtr = std::shared_ptr<ActivityDirectory>;

} // namespace Kinetra
