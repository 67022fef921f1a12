/*
 * Reads and writes the settings of widgets as JSON, and converts files that have an older version.
 * `Load` handles a single widget and `Upgrade` a whole list. Both read just the version first and
 * then let `PatchConfiguration` choose between `FromV1` and `FromV2`. `Load` saves a converted
 * file at once, whereas `Upgrade` collects the new texts and saves them in one call.
 */
#include "WidgetConfiguration.h"

#include "WidgetId.h"
#include "WidgetMap.h"
#include "engine/core/Guard.h"
#include "foundation/logging/LogFactory.h"

namespace Kinetra {

using Programming::IProjectFolder;

// These keys are the file format. `FromV2` reads older files through the same list, so renaming a
// key affects those files as well as current ones.
void WidgetConfiguration::Members(Common::JsonMembers& json) {
    json("version", version);
    json("color-editable", IsColorCustomizable);
    json("widget-name", WidgetName);
    json("color-sets", ColorSets);
    json("return-to-zero-customizable", IsReturnToZeroCustomizable);
    json("return-to-zero", ReturnToZero);
    json("graphic-editable", IsGraphicCustomizable);
    json("graphics", Graphics);
    json("value-type-editable", IsValueTypeCustomizable);
    json("value-type", ValueType);
    json("text", Text);
    json("editable", Editable);
    json("instant-reset", InstantReset);
    json("instant-reset-customizable", IsInstantResetCustomizable);
    json("address-editable", IsAddressEditable);
    json("allow-change-within-program", AllowChangeWithinProgram);
}

// tools/blocks/activities.py reads these colours with a regular expression, so keep the form of the entries.
const WidgetProperties::Named<ColorSet> WidgetProperties::WidgetColorSets{
    {"bright-yellow", {"#FFD500", "#EDBA00"}}, {"bright-green", {"#00A138", "#016A2A"}},
    {"blue", {"#1A36D9FF", "#062C6FFF"}},      {"bright-red", {"#E3000B", "#9B0600"}},
    {"red", {"#870D3FFF", "#580025FF"}},       {"pink", {"#F29A89FF", "#C86F5EFF"}},
    {"yellow", {"#C3B451FF", "#8A7B1CFF"}},    {"aqua-green", {"#01DD8D", "#018756"}},
    {"grey", {"#7D8D99FF", "#5B676FFF"}},      {"black", {"#1E2324FF", "#000000FF"}},
};

// A name serves both as the key and as the identifier of the sprite. `FromV1` keeps an old graphic
// only if it is in this list, so removing an entry also drops that graphic from converted widgets.
const WidgetProperties::Named<SerializableSprite> WidgetProperties::WidgetIcons = [] {
    Named<SerializableSprite> icons;
    for (auto name : {"up01", "down01", "up02", "down02", "plus", "minus", "play", "pause", "stop"})
        icons.push_back({name, {name}});
    return icons;
}();

const ColorSet& WidgetProperties::ColorSetNamed(std::string_view name) {
    for (auto& [known, colors] : WidgetColorSets)
        if (known == name)
            return colors;
    // An unknown name is not fatal: the caller gets the last entry of the list, which is black.
    // The order of the entries matters for this reason.
    Logging::LogFactory::Create("Kinetra.WidgetProperties").Error("There are no colours named \"", name, "\"");
    return WidgetColorSets.back().second;
}

namespace {

// Reads nothing but the version, so that the right converter can be chosen before the rest is
// interpreted. A version that stays at 0 leads to `FromV1`.
struct StoredVersion {
    int version = 0;
    void Members(Common::JsonMembers& json) { json("version", version); }
};

struct WidgetConfigurationV1 {
    std::optional<ColorSet> colorSet;
    std::optional<SerializableSprite> graphic;
    void Members(Common::JsonMembers& json) {
        json("color-set", colorSet);
        json("graphic", graphic);
    }
};

struct StickerOfV2 {
    std::optional<SerializableSprite> Sticker;
    void Members(Common::JsonMembers& json) { json("sticker", Sticker); }
};

template <class Model>
Model Match(std::string_view text) {
    // Rejects blank text and a JSON `null`, which hold no settings to convert. The test for blank
    // text comes first, so such text does not reach the parser. `Upgrade` catches this exception
    // and goes on with the next widget.
    if (text.find_first_not_of(" \t\r\n") == text.npos || Common::ParseJson(text).is_null())
        throw Common::JsonException("Failed to match WidgetConfigurationVersion");
    return Common::DeserializeJson<Model>(text);
}

bool IsIcon(const SerializableSprite& graphic) {
    return std::ranges::any_of(WidgetProperties::WidgetIcons, [&](auto& icon) { return icon.second == graphic; });
}

// Only the colours and the graphic come from the old text. The other settings are derived from the
// kind of widget: for example, a slider gets a customizable return to zero, and a button a
// customizable graphic.
WidgetConfiguration FromV1(std::string_view text, int widgetId) {
    auto old = Match<WidgetConfigurationV1>(text);
    bool isButton = widgetId == WidgetId::Button || widgetId == WidgetId::WideButton;
    bool isSlider = widgetId == WidgetId::Slider || widgetId == WidgetId::HorizontalSlider;
    bool isPlusMinus = widgetId == WidgetId::PlusMinus;
    WidgetConfiguration now;
    now.WidgetName = "";
    now.ColorSets = {old.colorSet ? *old.colorSet : WidgetProperties::ColorSetNamed("black")};
    now.ValueType = ValueTypeEnum::Absolute;
    now.IsColorCustomizable = now.ReturnToZero = now.IsAddressEditable = now.Editable = true;
    now.IsValueTypeCustomizable = isPlusMinus;
    now.IsGraphicCustomizable = isButton || isPlusMinus;
    now.IsInstantResetCustomizable = now.IsReturnToZeroCustomizable = isSlider;
    // A plus-minus widget needs two graphics, so its old one is not used. Other widgets get
    // exactly one entry, which is empty if the old graphic is missing or is not a known icon.
    if (isPlusMinus)
        now.Graphics = {SerializableSprite{"plus"}, SerializableSprite{"minus"}};
    else
        now.Graphics = {old.graphic && IsIcon(*old.graphic) ? old.graphic : std::nullopt};
    return now;
}

WidgetConfiguration FromV2(std::string_view text) {
    auto now = Match<WidgetConfiguration>(text);
    // Reads the text a second time, because `WidgetConfiguration` has no member for the key
    // "sticker".
    auto sticker = Common::DeserializeJson<StickerOfV2>(text).Sticker;
    now.version = WidgetConfiguration::LatestVersion;
    // A sticker with an identifier replaces the whole list of graphics. Otherwise the graphics
    // read from the file remain.
    if (sticker && !sticker->graphicIdentifier.empty())
        now.Graphics = {sticker};
    return now;
}

} // namespace

WidgetConfiguration ConfigurationOfOld(int widgetId) {
    WidgetConfiguration configuration;
    configuration.ColorSets = {{"#F1F1F1FF", "#FFFFFFFF"}};
    configuration.ReturnToZero = widgetId == WidgetId::OldSlider || widgetId == WidgetId::SecondOldSlider;
    configuration.Graphics = {SerializableSprite{"lumaTrack-horn"}};
    configuration.Text = "";
    configuration.Editable = configuration.IsAddressEditable = true;
    return configuration;
}

WidgetConfiguration WidgetConfigurationPatcher::PatchConfiguration(std::string_view text, int currentVersion,
                                                                   const std::function<int()>& widgetId) {
    // Calls `widgetId` only for versions below 2. It is a function because finding the id can mean
    // reading the widget map, which version 2 does not need.
    return currentVersion < 2 ? FromV1(text, widgetId()) : FromV2(text);
}

std::optional<WidgetConfiguration> WidgetConfigurationReader::Load(IProjectFolder& folder, const Common::Guid& widget) {
    auto name = WidgetConstants::FileName(WidgetConstants::ConfigurationsFolder, widget);
    if (!folder.FileExists(name))
        return std::nullopt;
    auto text = *folder.LoadBinaryData(name, Programming::Required::Yes);
    int version = Match<StoredVersion>(text).version;
    if (version >= WidgetConfiguration::LatestVersion) {
        // The file may come from a newer version of the app. Ignores its unknown fields, and does not change the file.
        auto configuration = Common::DeserializeJson<WidgetConfiguration>(text);
        // Changes only the copy in memory. If the file says a higher version, the rest of the app
        // still sees the latest one that it knows.
        configuration.version = WidgetConfiguration::LatestVersion;
        return configuration;
    }
    auto configuration = WidgetConfigurationPatcher::PatchConfiguration(text, version, [&] {
        // Runs only for version 1 or older. If the map does not contain the widget, the conversion
        // goes on with an id of 0.
        auto item = WidgetMapReader::ReadItem(folder, widget);
        return item ? item->WidgetId : 0;
    });
    Engine::Guard("bringing a widget up to date",
                  [&] { WidgetConfigurationWriter::Save(folder, widget, configuration); });
    return configuration;
}

void WidgetConfigurationReader::Upgrade(IProjectFolder& folder, const std::vector<WidgetItem>& widgets) {
    // Maps file names to their new texts. Nothing is written until the loop has ended, and files
    // converted before an early `break` are still saved.
    std::map<std::string, std::string> upgraded;
    for (auto& widget : widgets)
        try {
            auto name = WidgetConstants::FileName(WidgetConstants::ConfigurationsFolder, widget.Guid);
            if (!folder.FileExists(name))
                continue;
            auto text = *folder.LoadBinaryData(name, Programming::Required::Yes);
            int version = Match<StoredVersion>(text).version;
            // Stops at the first file that already has the latest version, because the others usually have it, too.
            // `Load` converts any file that does not.
            if (version >= WidgetConfiguration::LatestVersion)
                break;
            // The id comes from the list that was passed in, so the widget map is not read again,
            // unlike in `Load`.
            upgraded[name] = WidgetConfigurationWriter::TextOf(
                WidgetConfigurationPatcher::PatchConfiguration(text, version, [&] { return widget.WidgetId; }));
        } catch (const Common::JsonException&) {
            // Skips damaged files. `Load` throws when they are needed.
        }
    // Saves all converted files together. If saving fails, for example because the disk is full, the files are
    // converted again when the pad is opened next time.
    Engine::Guard("bringing a control pad up to date", [&] { folder.SaveTexts(upgraded); });
}

std::string WidgetConfigurationWriter::TextOf(const WidgetConfiguration& configuration) {
    // Writes empty values as null instead of leaving them out, so an empty entry in the list of
    // graphics keeps its place.
    return Common::SerializeToJson(configuration, {.writeNulls = true});
}

void WidgetConfigurationWriter::Save(IProjectFolder& folder, const Common::Guid& widget,
                                     const WidgetConfiguration& configuration) {
    // Comes first because the folder may not exist before the first configuration is saved.
    // `Upgrade` does not need this step: it only replaces files that it has found there.
    folder.EnsureFolderExists(WidgetConstants::ConfigurationsFolder);
    folder.SaveText(WidgetConstants::FileName(WidgetConstants::ConfigurationsFolder, widget), TextOf(configuration));
}

} // namespace Kinetra
