#pragma once

#include "app/services/ColorSet.h"
#include "foundation/util/Guid.h"
#include "qbe/files/Folders.h"

namespace Kinetra {

struct WidgetItem;

// The name of an icon or sticker: its file name without folder and extension.
struct SerializableSprite {
    std::string graphicIdentifier;

    friend bool operator==(const SerializableSprite&, const SerializableSprite&) = default;
    void Members(Common::JsonMembers& json) { json("identifier", graphicIdentifier); }
};

// How plus and minus buttons change their value: by a step with each press, or to a fixed value while pressed.
enum class ValueTypeEnum { None, Relative, Absolute };

// How one widget looks and behaves, and which of these settings the user may change.
struct WidgetConfiguration {
    static constexpr int LatestVersion = 3;

    int version = LatestVersion;
    bool IsColorCustomizable = false;
    std::optional<std::string> WidgetName;
    std::vector<ColorSet> ColorSets;
    bool IsReturnToZeroCustomizable = false, ReturnToZero = false;
    bool IsGraphicCustomizable = false;
    std::vector<std::optional<SerializableSprite>> Graphics;
    bool IsValueTypeCustomizable = false;
    ValueTypeEnum ValueType = ValueTypeEnum::None;
    std::optional<std::string> Text;
    bool Editable = false;
    bool InstantReset = false, IsInstantResetCustomizable = false;
    bool IsAddressEditable = false;
    bool AllowChangeWithinProgram = false;

    friend bool operator==(const WidgetConfiguration&, const WidgetConfiguration&) = default;
    void Members(Common::JsonMembers& json);
};

struct WidgetProperties {
    template <class T>
    using Named = std::vector<std::pair<std::string_view, T>>;

    // The colors and icons that the widget editor offers for all kinds of widgets.
    static const Named<ColorSet> WidgetColorSets;
    static const Named<SerializableSprite> WidgetIcons;

    // For an unknown name, logs an error and returns black.
    static const ColorSet& ColorSetNamed(std::string_view name);
};

// Returns the configuration for a widget of the oldest pads, which did not store any configurations.
WidgetConfiguration ConfigurationOfOld(int widgetId);

// Converts the configuration of an older version. Before version 2, files did not say what the user may change. For
// these files, this depends on the kind of widget, whose id `widgetId` returns.
struct WidgetConfigurationPatcher {
    static WidgetConfiguration PatchConfiguration(std::string_view text, int currentVersion,
                                                  const std::function<int()>& widgetId);
};

// Reads and writes "WidgetConfigurations/<guid>.json" in an activity's folder.
struct WidgetConfigurationReader {
    // Returns an empty result if there is no file, and throws if it is damaged. The configuration of an older version
    // is converted and saved.
    static std::optional<WidgetConfiguration> Load(Programming::IProjectFolder& folder, const Common::Guid& widget);
    // Converts the old configurations of a pad and saves them together, which is faster than one by one. It may skip
    // some of them, which `Load` converts when they are needed.
    static void Upgrade(Programming::IProjectFolder& folder, const std::vector<WidgetItem>& widgets);
};
struct WidgetConfigurationWriter {
    static std::string TextOf(const WidgetConfiguration& configuration);
    static void Save(Programming::IProjectFolder& folder, const Common::Guid& widget,
                     const WidgetConfiguration& configuration);
};

} // namespace Kinetra
