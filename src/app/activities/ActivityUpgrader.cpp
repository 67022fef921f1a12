#include "ActivityUpgrader.h"

#include "ActivityNames.h"
#include "PaletteDefinition.h"
#include "app/grid/WidgetId.h"
#include "app/grid/WidgetMap.h"
#include "foundation/logging/LogFactory.h"

namespace Kinetra {

static Logging::ILog& logger = Logging::LogFactory::Create("Kinetra.ActivityUpgrader");

namespace {

void UpgradeNoControllerToCustomController(Activity& activity) {
    if (activity.GetActivityDirectory()->LoadActivityMetaData().Controller != NoControllerGuid)
        return;
    activity.ChangeMetaData([](auto& metaData) {
        metaData.Controller = CustomControllerGuid;
        metaData.IsCanvasChangeAllowed = metaData.IsControllerEditingAllowed = true;
        metaData.LayoutType = LayoutType::Snapping;
    });
}

// Reads only `order`, the number by which the palette sorts a custom block, because reading the whole program takes
// long.
struct StoredOrder {
    std::int64_t order = 0;
    void Members(Common::JsonMembers& json) { json("order", order); }
};

bool HasLargeOrders(const ActivityDirectory& folder) {
    for (auto& block : folder.GetSubdirectories("CompositeBlocks").value_or(std::vector<std::string>()))
        if (auto text = folder.LoadText(block + "/compositeBlock.json", Programming::Required::No))
            if (Common::DeserializeJson<StoredOrder>(*text).order >= 1000)
                return true;
    return false;
}

void UpgradeCompositeBlockOrderFields(const Activity& activity) {
    if (!HasLargeOrders(*activity.GetActivityDirectory()))
        return;
    auto project = activity.GetInternalQbeProjectHandle();
    // Numbers the blocks from 1 and saves them in this order. If the app is killed before the last block is saved, that
    // block still has its old number of 1000 or more, so the next start repeats the upgrade.
    auto& blocks = project.compositeBlockDefinitions;
    std::ranges::stable_sort(blocks, {}, [](auto& block) { return block->order; });
    std::int64_t order = 0;
    for (auto& block : blocks)
        block->order = ++order;
    Programming::PersistenceManager::SaveProjectToDisk(project, true);
}

using PaletteTexts = std::vector<std::pair<Guid, std::string>>;

PaletteTexts ReadPaletteDefinitions(const ActivityPersistence& activities) {
    PaletteTexts texts;
    for (auto& controller : activities.GetControllers()) {
        auto text = controller.GetActivityDirectory()->LoadText(PaletteDefinition::FileName, Programming::Required::No);
        if (text && !text->empty())
            texts.emplace_back(controller.GetID(), *text);
        else
            logger.Error("UpgradePaletteDefinitions: Controller with id '", controller.GetID(), "' does not contain a ",
                         PaletteDefinition::FileName);
    }
    return texts;
}

void RefreshPaletteDefinition(const Activity& activity, const PaletteTexts& texts) {
    auto& folder = *activity.GetActivityDirectory();
    auto controller = folder.LoadActivityMetaData().Controller;
    for (auto& [id, text] : texts)
        if (id == controller)
            folder.SaveText(PaletteDefinition::FileName, text);
}

// Gives the activity a default name if it has no name, because its project metadata was damaged or lost.
void GiveMissingName(Activity& activity, const ActivityPersistence& activities) {
    if (activity.GetName().empty())
        activity.SetName(ActivityNameUtility::GetAvailableDefault(activities.GetUsedNames()));
}

void Try(const Activity& activity, const std::function<void()>& step) {
    try {
        step();
    } catch (const std::exception& error) {
        logger.Error("The project with ID: ", activity.GetID(), " can't be opened due to: ", error.what());
    }
}

} // namespace

// Replaces the stored position of each widget by the position of the widget's centre. Old versions of the app stored
// the position of a corner. Skips the kinds of widgets that only exist on the oldest pads, because `WidgetMapReader`
// has already converted their positions.
void UpgradeWidgetPositions(Activity activity, const SizeOfWidget& sizeOfWidget) {
    auto& folder = *activity.GetActivityDirectory();
    auto metaData = folder.LoadActivityMetaData();
    if (metaData.Version < ActivityMetaData::CurrentVersion && metaData.Controller == CustomControllerGuid) {
        if (!sizeOfWidget)
            return;
        auto widgets = WidgetMapReader::Read(folder);
        for (auto& widget : widgets)
            if (auto size = sizeOfWidget(widget.WidgetId); size && !WidgetId::IsOnlyOnOldPads(widget.WidgetId)) {
                widget.Origin = {widget.Origin.x + 0.5f, widget.Origin.y + 0.5f, widget.Origin.z};
                widget.Position = {widget.Position.x + std::ceil(size->x * 0.5f),
                                   widget.Position.y + std::ceil(size->y * 0.5f), widget.Position.z};
            }
        // Saves the moved widgets in a separate file, so that no widget is moved twice. If the app is killed before
        // `ChangeMetaData` saves the new version, the next start moves the old widgets again. If it is killed later,
        // the next start only copies the moved widgets from this file.
        folder.SaveText(WidgetConstants::MovedWidgets, Common::SerializeToJson(widgets));
        activity.ChangeMetaData([](auto&) {});
    }
    if (!folder.FileExists(WidgetConstants::MovedWidgets))
        return;
    auto moved = folder.LoadBinaryData(WidgetConstants::MovedWidgets, Programming::Required::Yes);
    WidgetMapWriter::Write(Common::DeserializeJson<std::vector<WidgetItem>>(*moved), folder);
    folder.DeleteFile(WidgetConstants::MovedWidgets);
}

void UpgradeActivities(const ActivityPersistence& activities, const SizeOfWidget& sizeOfWidget) {
    auto palettes = ReadPaletteDefinitions(activities);
    for (auto& activity : activities.GetActivities(InternalModel::Read().FreeplayActivityGroup)) {
        Try(activity, [&] { GiveMissingName(activity, activities); });
        Try(activity, [&] { UpgradeNoControllerToCustomController(activity); });
        Try(activity, [&] { UpgradeWidgetPositions(activity, sizeOfWidget); });
        Try(activity, [&] { UpgradeCompositeBlockOrderFields(activity); });
        Try(activity, [&] { RefreshPaletteDefinition(activity, palettes); });
    }
}

} // namespace Kinetra
