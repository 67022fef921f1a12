#pragma once

#include "ActivityMetaData.h"
#include "app/grid/WidgetConfiguration.h"
#include "app/grid/WidgetMap.h"
#include "qbe/files/ProjectFolder.h"
#include "qbe/persistence/PersistenceManager.h"

namespace Kinetra {

// One activity on disk: the folder of its block program, with what the app keeps beside it.
class ActivityDirectory final : public Programming::ProjectFolder {
public:
    // Nothing is saved until there is another strategy. Without a GUID, it is the one in the metadata.
    explicit ActivityDirectory(std::filesystem::path folder, const Guid& newGuid = {})
        : ProjectFolder(std::move(folder), Programming::SaveStrategy::NeverSave), guid(newGuid) {}

    const std::filesystem::path& Path() const { return folderPath; }
    const Guid& GetGuid() const;

    // None without project metadata. Changes in it are kept by its `SaveToDisk`.
    std::optional<Programming::ProjectInfo> LoadProjectInfo();

    // A new record, with a warning, where there is no file. One that cannot be read is an error.
    ActivityMetaData LoadActivityMetaData() const;
    void SaveActivityMetaData(const ActivityMetaData& metaData) {
        SaveRecord(std::string(ActivityMetaData::FileName), Common::SerializeToJson(metaData));
    }

    // None where there is no file, and where it is damaged, which is in the log.
    std::optional<WidgetConfiguration> LoadWidgetConfiguration(const Guid& widget);
    void SaveWidgetConfiguration(const Guid& widget, const WidgetConfiguration& configuration) {
        SaveRecord(WidgetConstants::FileName(WidgetConstants::ConfigurationsFolder, widget),
                   WidgetConfigurationWriter::TextOf(configuration));
    }

    void SaveTexts(const std::map<std::string, std::string>& texts) override;

private:
    void SaveRecord(const std::string& name, std::string text);

    mutable Guid guid;
    // Records that the disk refused. They count as what is stored, and are written with the next texts.
    std::map<std::string, std::string> unsaved;
};
using ActivityDirectoryPtr = std::shared_ptr<ActivityDirectory>;

} // namespace Kinetra
