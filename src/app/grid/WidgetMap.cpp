#include "WidgetMap.h"

#include "WidgetConfiguration.h"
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

constexpr std::string_view listFile = "Widgets/widget-item-list.json", oldCanvasFile = "playCanvas.json";

// All widgets in one file, as it once was.
struct WidgetItemList {
    std::vector<WidgetItem> WidgetItems;
    void Members(Common::JsonMembers& json) { json("items", WidgetItems); }
};

// And before there were cells.
struct PPlayWidget {
    int WidgetId = 0, Anchor = 0;
    Engine::Vector2 Position;
    float Scalefactor = 1;
    void Members(Common::JsonMembers& json) {
        json("WidgetId", WidgetId);
        json("Anchor", Anchor);
        json("Position", Position);
        json("Scalefactor", Scalefactor);
    }
};
struct PPlayCanvas {
    std::vector<PPlayWidget> Widgets;
    void Members(Common::JsonMembers& json) { json("Widgets", Widgets); }
};

// Center, Left, Right, Top, Bottom, TopLeft, TopRight, BottomLeft, BottomRight
constexpr std::array<Engine::Vector2, 9> oldAnchors{
    {{0.5f, 0.5f}, {0, 0.5f}, {1, 0.5f}, {0.5f, 1}, {0.5f, 0}, {0, 1}, {1, 1}, {0, 0}, {1, 0}}};
constexpr float cellsPerOldUnit = 3.1734376f;

template <class Record>
Record Load(const IProjectFolder& folder, std::string_view name) {
    return Common::DeserializeJson<Record>(*folder.LoadBinaryData(name, Required::Yes));
}

// None where the file is damaged.
std::optional<WidgetItem> LoadItem(const IProjectFolder& folder, std::string_view name) {
    try {
        return Load<WidgetItem>(folder, name);
    } catch (const Common::JsonException& error) {
        Logging::LogFactory::Create("Kinetra.WidgetMap")
            .Warn("Could not read ", name, " in ", folder.DebugName(), ": ", error.what());
        return std::nullopt;
    }
}

WidgetItem Convert(const PPlayWidget& old) {
    if (old.Anchor < 0 || old.Anchor >= static_cast<int>(oldAnchors.size()))
        throw std::out_of_range("anchor: " + std::to_string(old.Anchor));
    WidgetItem item;
    item.ChannelId = item.WidgetId = old.WidgetId;
    item.LayerLevel = old.WidgetId == 39 || old.WidgetId == 61 ? -1 : 0;
    item.Origin = oldAnchors[static_cast<std::size_t>(old.Anchor)];
    item.Position = Engine::Vector3(old.Position) * cellsPerOldUnit;
    item.Scale = Engine::Vector3(1, 1, 1) * old.Scalefactor * cellsPerOldUnit;
    return item;
}

WidgetConfiguration ConfigurationOfOld(int widgetId) {
    WidgetConfiguration configuration;
    configuration.ColorSets = {{"#F1F1F1FF", "#FFFFFFFF"}};
    configuration.ReturnToZero = widgetId == 37 || widgetId == 38;
    configuration.Graphics = {SerializableSprite{"lumaTrack-horn"}};
    configuration.Text = "";
    configuration.Editable = configuration.IsAddressEditable = true;
    return configuration;
}

// The files of items that are new or not as they were.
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

// In the order in which they go. Places first: a widget without a configuration is one, a configuration without a
// widget is nothing. What is damaged was never on the pad, so nobody has thrown it away.
std::vector<std::string> FilesOfOthers(const std::vector<WidgetItem>& items, const IProjectFolder& folder) {
    std::set<std::string, std::less<>> kept;
    for (auto& item : items)
        kept.insert(ToText(item.Guid));
    std::vector<std::string> others;
    for (auto subfolder : {WidgetConstants::WidgetsFolder, WidgetConstants::ConfigurationsFolder})
        for (auto& path : folder.GetFilesInDirectory(subfolder).value_or(std::vector<std::string>())) {
            auto file = std::filesystem::path(path).filename().string(), name = file.substr(0, file.find('.'));
            if (path == listFile || kept.contains(name))
                continue;
            if (subfolder == WidgetConstants::WidgetsFolder && path.ends_with(".json") && !LoadItem(folder, path))
                kept.insert(name);
            else
                others.push_back(path);
        }
    return others;
}

void WriteItems(const std::vector<WidgetItem>& items, IProjectFolder& folder) {
    auto changed = ChangedFiles(items, folder);
    auto others = FilesOfOthers(items, folder);
    // Several files can't change at once, but one can: it holds the whole pad until the others are right.
    if (changed.size() + others.size() > 1)
        folder.SaveText(listFile, Common::SerializeToJson(WidgetItemList{items}, {.writeNulls = true}));
    folder.SaveTexts(changed);
    for (auto& path : others)
        folder.DeleteFile(path);
    if (folder.FileExists(listFile))
        folder.DeleteFile(listFile);
}

// The old file goes last: an interrupted conversion begins anew.
std::vector<WidgetItem> ConvertOldCanvas(IProjectFolder& folder) {
    std::vector<WidgetItem> items;
    for (auto& old : Load<PPlayCanvas>(folder, oldCanvasFile).Widgets)
        items.push_back(Convert(old));
    for (auto& item : items)
        WidgetConfigurationWriter::Save(folder, item.Guid, ConfigurationOfOld(item.WidgetId));
    WriteItems(items, folder);
    folder.DeleteFile(oldCanvasFile);
    return items;
}

std::vector<WidgetItem> ReadItems(const IProjectFolder& folder) {
    if (folder.FileExists(listFile))
        return Load<WidgetItemList>(folder, listFile).WidgetItems;
    std::vector<WidgetItem> items;
    for (auto& path : folder.GetFilesInDirectory(WidgetConstants::WidgetsFolder).value_or(std::vector<std::string>()))
        if (path.ends_with(".json"))
            if (auto item = LoadItem(folder, path))
                items.push_back(*item);
    return items;
}

// Far from every screen, but still numbers to count with.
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

// A file that was copied by hand is another widget, and needs files of its own.
void TellApart(std::vector<WidgetItem>& items, IProjectFolder& folder) {
    std::set<Guid> known;
    bool hasCopies = false;
    for (auto& item : items) {
        if (known.insert(item.Guid).second)
            continue;
        auto original = WidgetConstants::FileName(WidgetConstants::ConfigurationsFolder, item.Guid);
        item.Guid = Guid::New();
        if (folder.FileExists(original))
            folder.SaveText(WidgetConstants::FileName(WidgetConstants::ConfigurationsFolder, item.Guid),
                            *folder.LoadBinaryData(original, Required::Yes));
        hasCopies = true;
    }
    if (hasCopies)
        WriteItems(items, folder);
}

} // namespace

std::vector<WidgetItem> WidgetMapReader::Read(IProjectFolder& folder) {
    if (!folder.DirectoryExists(WidgetConstants::WidgetsFolder))
        return {};
    auto items = folder.FileExists(oldCanvasFile) ? ConvertOldCanvas(folder) : ReadItems(folder);
    std::ranges::for_each(items, KeepWithinReason);
    TellApart(items, folder);
    std::ranges::stable_sort(items, {}, &WidgetItem::LayerLevel);
    return items;
}

std::optional<WidgetItem> WidgetMapReader::ReadItem(const IProjectFolder& folder, const Guid& widget) {
    if (auto name = WidgetConstants::FileName(WidgetConstants::WidgetsFolder, widget); folder.FileExists(name))
        return LoadItem(folder, name);
    for (auto& item : ReadItems(folder))
        if (item.Guid == widget)
            return item;
    return std::nullopt;
}

void WidgetMapWriter::Write(const std::vector<WidgetItem>& items, IProjectFolder& folder) {
    folder.EnsureFolderExists(WidgetConstants::WidgetsFolder);
    folder.EnsureFolderExists(WidgetConstants::ConfigurationsFolder);
    WriteItems(items, folder);
    // A pad of an old version that was never converted would replace these widgets. It is kept as long as there are
    // none.
    if (!items.empty() && folder.FileExists(oldCanvasFile))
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
