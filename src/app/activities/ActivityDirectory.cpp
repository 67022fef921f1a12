#include "ActivityDirectory.h"

#include "engine/services/Storage.h"
#include "foundation/logging/LogFactory.h"

namespace Kinetra {

static Logging::ILog& logger = Logging::LogFactory::Create("Kinetra.ActivityDirectory");

const Guid& ActivityDirectory::GetGuid() const {
    if (guid == Guid())
        guid = LoadActivityMetaData().ID;
    return guid;
}

std::optional<Programming::ProjectInfo> ActivityDirectory::LoadProjectInfo() {
    auto metaData = Programming::PersistenceManager::LoadProjectMetaData(*this);
    return metaData ? std::optional(Programming::ProjectInfo(metaData, shared_from_this())) : std::nullopt;
}

ActivityMetaData ActivityDirectory::LoadActivityMetaData() const {
    // Not as text, which is none for a file that cannot be read, too: whoever changes a record would replace that.
    if (auto text = Engine::ReadFileIfThere(PathOf(ActivityMetaData::FileName)))
        return Common::DeserializeJson<ActivityMetaData>(*text);
    logger.Warn(ActivityMetaData::FileName, " wasn't found in ", DebugName(),
                ". Returning new ActivityMetaData with new random Guid!");
    return {};
}

void ActivityDirectory::SaveActivityMetaData(const ActivityMetaData& metaData) {
    SaveText(ActivityMetaData::FileName, Common::SerializeToJson(metaData));
}

std::optional<WidgetConfiguration> ActivityDirectory::LoadWidgetConfiguration(const Guid& widget) {
    try {
        return WidgetConfigurationReader::Load(*this, widget);
    } catch (const std::exception& error) {
        logger.Error("Could not read the configuration of widget ", widget, " in ", DebugName(), ": ", error.what());
        return std::nullopt;
    }
}

} // namespace Kinetra
