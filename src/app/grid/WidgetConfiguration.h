#pragma once

#include "app/services/ColorSet.h"
#include "foundation/util/Guid.h"
#include "qbe/files/Folders.h"

namespace Kinetra {

struct WidgetItem;

// A picture by its name in the folder of icons or of stickers.
struct SerializableSprite {
    std::string graphicIdentifier;

    friend bool operator==(const SerializableSprite&, const SerializableSprite&) = default;
    void Members(Common::JsonMembers& json) { json("identifier", graphicIdentifier); }
};

// What a widget sends: where it stands, or by how much it was moved.
enum class ValueTypeEnum { None, Relative, Absolute };

// How one widget looks and behaves, and which of it a user may change.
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

    // What users choose from, in this order.
    static const Named<ColorSet> WidgetColorSets;
    static const Named<SerializableSprite> WidgetIcons;

    // Black for an unknown name, which is reported.
    static const ColorSet& ColorSetNamed(std::string_view name);
};

// Brings the text of an older version up to date. Version 1 does not say what its kind of widget can do, so it asks for
// the kind's id.
struct WidgetConfigurationPatcher {
    static WidgetConfiguration PatchConfiguration(std::string_view text, int currentVersion,
                                                  const std::function<int()>& widgetId);
};

// "WidgetConfigurations/<guid>.json" in an activity's folder.
struct WidgetConfigurationReader {
    // None where there is no file; one that cannot be read is an error. An old one is stored anew.
    static std::optional<WidgetConfiguration> Load(Programming::IProjectFolder& folder, const Common::Guid& widget);
    // Stores all old ones of a pad anew at once, which is faster.
    static void Upgrade(Programming::IProjectFolder& folder, const std::vector<WidgetItem>& widgets);
};
struct WidgetConfigurationWriter {
    static std::string TextOf(const WidgetConfiguration& configuration);
    static void Save(Programming::IProjectFolder& folder, const Common::Guid& widget,
                     const WidgetConfiguration& configuration);
};

} // namespace Kinetra
