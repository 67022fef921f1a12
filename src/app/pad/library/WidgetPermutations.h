#pragma once

#include "app/grid/WidgetConfiguration.h"

namespace Kinetra {

// Describes variants of one kind of widget for the library: an entry of "pad/custom-controller-widget-overview.json".
struct WidgetPropertySet {
    int WidgetId = 0;
    bool IsColorCustomizable = false;
    std::vector<std::string> ColorSets;
    bool IsReturnToZeroCustomizable = false, IsGraphicCustomizable = false, IsValueTypeCustomizable = false;
    int GraphicAmount = 0;
    std::optional<std::vector<std::string>> Graphics, Text;
    bool IsEditable = true, IsInstantResetCustomizable = false, IsAddressEditable = true;

    void Members(Common::JsonMembers& json);
};

// One variant of a widget in the library.
struct WidgetPermutationData {
    int WidgetId = 0;
    WidgetConfiguration Configuration;
};

// Creates the variants of each entry: one for each text and each icon, or one for each color if there are no texts and
// icons. If `GraphicAmount` is more than 1, the widget shows several icons, so all icons belong to one variant.
std::vector<WidgetPermutationData> GeneratePermutationData(const std::vector<WidgetPropertySet>& sets);
// Returns the configuration for widgets that have none of their own: the first variant of this kind in the library, or
// the default values if the library does not offer this kind. For widgets of old pads, see `ConfigurationOfOld`.
WidgetConfiguration FirstVariant(int widgetId);
// Reads all entries of "pad/custom-controller-widget-overview.json".
std::vector<WidgetPropertySet> LoadPropertySets();

} // namespace Kinetra
