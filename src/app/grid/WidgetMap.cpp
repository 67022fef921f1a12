#include "WidgetMap.h"

#include "WidgetConfiguration.h"
#include "WidgetId.h"
#include "engine/core/Guard.h"
#include "foundation/logging/LogFactory.h"

#include <filesystem>
#include <map>
#include <set>

namespace Kinetra {

using namespace Programming;
using Common::Guid;

std::string WidgetConstants::FileName(std::string_view folder, const Guid& widget) {
    return std::string(folder) + "/" + ToText(widget) + ".json";
}

void EdgeSet::Members(Common::JsonMembers& json) {
    json("left", left);
    json("right", right);
    json("top", top);
    json("bottom", bottom);
}

void WidgetItem::Members(Common::JsonMembers& json) {
    json("guid", Guid);
    json("channel-id", ChannelId);
    json("widget-id", WidgetId);
    json("layer-level", LayerLevel);
    json("origin", Origin);
    json("position", Position);
    json("scale", Scale);
    json("rotation-euler", RotationEuler);
    json("ignore-snapping", IgnoreSnapping);
    json("edge-offset", EdgeOffset);
}

namespace {

const std::string listFile = "Widgets/widget-item-list.json", oldCanvasFile = "playCanvas.json";

// A file that contains all widgets of a pad. Older versions saved pads in this format. Now `WriteItems` creates such a
// file for a short time, while it changes the files of several widgets.
struct WidgetItemList {
    std::vector<WidgetItem> WidgetItems;
    void Members(Common::JsonMembers& json) { json.Required("items", WidgetItems); }
};

// The anchor points of old pads, by their numbers: Center, Left, Right, Top, Bottom, TopLeft, TopRight, BottomLeft,
// BottomRight.
constexpr std::array<Engine::Vector2, 9> oldAnchors{
    {{0.5f, 0.5f}, {0, 0.5f}, {1, 0.5f}, {0.5f, 1}, {0.5f, 0}, {0, 1}, {1, 1}, {0, 0}, {1, 0}}};
constexpr float cellsPerOldUnit = 3.1734376f;

// A widget in `oldCanvasFile`, the oldest format of pads. Its positions and sizes are not in cells, so `Convert`
// converts them with `cellsPerOldUnit`.
struct PPlayWidget {
    int WidgetId = 0, Anchor = 0;
    Engine::Vector2 Position;
    float Scalefactor = 1;
    void Members(Common::JsonMembers& json) {
        json("WidgetId", WidgetId);
        json("Anchor", Anchor);
        json("Position", Position);
        json("Scalefactor", Scalefactor);
        if (Anchor < 0 || Anchor >= static_cast<int>(oldAnchors.size()))
            throw Common::JsonException("anchor: " + std::to_string(Anchor));
    }
};
struct PPlayCanvas {
    std::vector<PPlayWidget> Widgets;
    void Members(Common::JsonMembers& json) { json.Required("Widgets", Widgets); }
};

// Reads a file. Returns null if it is damaged.
template <class Record>
std::optional<Record> Load(const IProjectFolder& folder, std::string_view name) {
    try {
        return Common::DeserializeJson<Record>(*folder.LoadBinaryData(name, Required::Yes));
    } catch (const Common::JsonException& error) {
        Logging::LogFactory::Create("Kinetra.WidgetMap")
            .Warn("Could not read ", name, " in ", folder.DebugName(), ": ", error.what());
        return std::nullopt;
    }
}

// `SetAsideIfDamaged` renames a damaged file with this suffix instead of letting it be overwritten, so that it can
// still be repaired.
const std::string damaged = ".damaged";

template <class Record>
void SetAsideIfDamaged(IProjectFolder& folder, const std::string& name) {
    if (!folder.FileExists(name) || Load<Record>(folder, name))
        return;
    auto aside = name + damaged;
    while (folder.FileExists(aside))
        aside += damaged;
    folder.SaveBinaryData(aside, *folder.LoadBinaryData(name, Required::Yes));
    folder.DeleteFile(name);
}

WidgetItem Convert(const PPlayWidget& old) {
    WidgetItem item;
    item.ChannelId = item.WidgetId = old.WidgetId;
    item.LayerLevel = old.WidgetId == WidgetId::OldPlate || old.WidgetId == WidgetId::SecondOldPlate ? -1 : 0;
    item.Origin = oldAnchors[static_cast<std::size_t>(old.Anchor)];
    item.Position = Engine::Vector3(old.Position) * cellsPerOldUnit;
    item.Scale = Engine::Vector3(1, 1, 1) * old.Scalefactor * cellsPerOldUnit;
    return item;
}

// Returns the new texts of all files that are missing or outdated, by file name.
std::map<std::string, std::string> ChangedFiles(const std::vector<WidgetItem>& items, const IProjectFolder& folder) {
    std::map<std::string, std::string> changed;
    for (auto& item : items) {
        auto name = WidgetConstants::FileName(WidgetConstants::WidgetsFolder, item.Guid);
        auto text = Common::SerializeToJson(item, {.writeNulls = true});
        if (!folder.FileExists(name) || folder.LoadText(name, Required::No) != text)
            changed.emplace(name, text);
    }
    return changed;
}

// Returns the files that belong to none of the items, so that they can be deleted.
//
// Damaged widgets are not among the items, because they cannot be shown. Their files and configurations are kept,
// because the user has not removed these widgets. If `listFile` was damaged, nobody knows which widgets it contained,
// so all configurations are kept.
std::vector<std::string> FilesOfOthers(const std::vector<WidgetItem>& items, const IProjectFolder& folder) {
    std::set<std::string, std::less<>> kept;
    for (auto& item : items)
        kept.insert(ToText(item.Guid));
    std::vector<std::string> others;
    bool isListDamaged = folder.FileExists(listFile + damaged);
    for (auto subfolder : {WidgetConstants::WidgetsFolder, WidgetConstants::ConfigurationsFolder})
        for (auto& path : folder.GetFilesInDirectory(subfolder).value_or(std::vector<std::string>())) {
            auto file = std::filesystem::path(path).filename().string(), name = file.substr(0, file.find('.'));
            bool isWidget = subfolder == WidgetConstants::WidgetsFolder;
            if (path.starts_with(listFile) || kept.contains(name) || (isListDamaged && !isWidget))
                continue;
            if (isWidget && path.ends_with(".json") && !Load<WidgetItem>(folder, path))
                kept.insert(name);
            else
                others.push_back(path);
        }
    return others;
}

void WriteItems(const std::vector<WidgetItem>& items, IProjectFolder& folder) {
    SetAsideIfDamaged<WidgetItemList>(folder, listFile);
    auto changed = ChangedFiles(items, folder);
    auto others = FilesOfOthers(items, folder);
    // If several files change, first saves the whole pad in `listFile`, and deletes this file at the end. If the app
    // ends in between, `ReadItems` only reads `listFile`, because the files of single widgets may be outdated.
    if (changed.size() + others.size() > 1)
        folder.SaveText(listFile, Common::SerializeToJson(WidgetItemList{items}, {.writeNulls = true}));
    folder.SaveTexts(changed);
    for (auto& path : others)
        folder.DeleteFile(path);
    if (folder.FileExists(listFile))
        folder.DeleteFile(listFile);
}

// Saves what was converted or corrected while a pad was read. If that fails, for example because the disk is full, the
// pad still opens, and the next reading tries again.
void Renew(const std::function<void()>& write) {
    Engine::Guard("bringing a control pad up to date", write);
}

// Converts a pad of the oldest format and saves it. The old file is deleted last, so that an interrupted conversion
// starts again next time.
std::vector<WidgetItem> ConvertOldCanvas(const PPlayCanvas& canvas, IProjectFolder& folder) {
    std::vector<WidgetItem> items;
    for (auto& old : canvas.Widgets)
        items.push_back(Convert(old));
    Renew([&] {
        folder.EnsureFolderExists(WidgetConstants::WidgetsFolder);
        for (auto& item : items)
            WidgetConfigurationWriter::Save(folder, item.Guid, ConfigurationOfOld(item.WidgetId));
        WriteItems(items, folder);
        folder.DeleteFile(oldCanvasFile);
    });
    return items;
}

std::vector<WidgetItem> ReadItems(const IProjectFolder& folder) {
    if (folder.FileExists(listFile))
        if (auto list = Load<WidgetItemList>(folder, listFile))
            return list->WidgetItems;
    std::vector<WidgetItem> items;
    for (auto& path : folder.GetFilesInDirectory(WidgetConstants::WidgetsFolder).value_or(std::vector<std::string>()))
        if (path != listFile && path.ends_with(".json"))
            if (auto item = Load<WidgetItem>(folder, path))
                items.push_back(*item);
    return items;
}

// Limits the positions and sizes in a file, so that calculations with them cannot overflow.
void KeepWithinReason(WidgetItem& item) {
    auto limit = [](Engine::Vector3& vector, float least, float most) {
        vector = {std::clamp(vector.x, least, most), std::clamp(vector.y, least, most),
                  std::clamp(vector.z, least, most)};
    };
    constexpr int farthest = 1000;
    limit(item.Origin, -1, 2);
    limit(item.Position, -farthest, farthest);
    limit(item.Scale, -50, 50);
    if (item.EdgeOffset)
        for (auto edge : {&EdgeSet::left, &EdgeSet::right, &EdgeSet::top, &EdgeSet::bottom})
            if (auto& cells = (*item.EdgeOffset).*edge)
                cells = std::clamp(*cells, -farthest, farthest);
}

// Gives a widget a new GUID and its own files if another widget has the same GUID. This happens if someone has copied
// the file of a widget by hand.
void TellApart(std::vector<WidgetItem>& items, IProjectFolder& folder) {
    std::set<Guid> known;
    bool hasCopies = false;
    for (auto& item : items) {
        if (known.insert(item.Guid).second)
            continue;
        auto original = WidgetConstants::FileName(WidgetConstants::ConfigurationsFolder, item.Guid);
        item.Guid = Guid::New();
        if (folder.FileExists(original))
            Renew([&] {
                folder.SaveText(WidgetConstants::FileName(WidgetConstants::ConfigurationsFolder, item.Guid),
                                *folder.LoadBinaryData(original, Required::Yes));
            });
        hasCopies = true;
    }
    if (hasCopies)
        Renew([&] { WriteItems(items, folder); });
}

} // namespace

std::vector<WidgetItem> WidgetMapReader::Read(IProjectFolder& folder) {
    std::optional<PPlayCanvas> oldCanvas;
    if (folder.FileExists(oldCanvasFile))
        oldCanvas = Load<PPlayCanvas>(folder, oldCanvasFile);
    auto items = oldCanvas ? ConvertOldCanvas(*oldCanvas, folder) : ReadItems(folder);
    std::ranges::for_each(items, KeepWithinReason);
    TellApart(items, folder);
    std::ranges::stable_sort(items, {}, &WidgetItem::LayerLevel);
    return items;
}

std::optional<WidgetItem> WidgetMapReader::ReadItem(const IProjectFolder& folder, const Guid& widget) {
    if (auto name = WidgetConstants::FileName(WidgetConstants::WidgetsFolder, widget); folder.FileExists(name))
        return Load<WidgetItem>(folder, name);
    for (auto& item : ReadItems(folder))
        if (item.Guid == widget)
            return item;
    return std::nullopt;
}

void WidgetMapWriter::Write(const std::vector<WidgetItem>& items, IProjectFolder& folder) {
    folder.EnsureFolderExists(WidgetConstants::WidgetsFolder);
    folder.EnsureFolderExists(WidgetConstants::ConfigurationsFolder);
    WriteItems(items, folder);
    // Deletes the file of the oldest format if it still exists. Otherwise the next `Read` would convert that file and
    // discard the widgets that were written here. If no widgets were written, the old file is kept.
    if (items.empty())
        return;
    SetAsideIfDamaged<PPlayCanvas>(folder, oldCanvasFile);
    if (folder.FileExists(oldCanvasFile))
        folder.DeleteFile(oldCanvasFile);
}

std::vector<Guid> PersistenceExtensions::GetWidgetIDs(IProjectFolder& folder) {
    std::vector<Guid> ids;
    for (auto& item : WidgetMapReader::Read(folder))
        ids.push_back(item.Guid);
    return ids.empty() ? std::vector{Guid()} : ids;
}

void PersistenceExtensions::CopyWidgetResources(IProjectFolder& from, IProjectFolder& to) {
    WidgetMapWriter::Write(WidgetMapReader::Read(from), to);
}

} // namespace Kinetra
