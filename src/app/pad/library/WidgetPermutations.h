#pragma once

#include "app/grid/WidgetConfiguration.h"

namespace Kinetra {

// What one kind of widget offers in the library: a row of "custom-controller-widget-overview".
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

// One variant of that kind of widget.
struct WidgetPermutationData {
    int WidgetId = 0;
    WidgetConfiguration Configuration;
};

// A variant for each text and icon, or else for each colour. A widget with several icons has them all at once.
std::vector<WidgetPermutationData> GeneratePermutationData(const std::vector<WidgetPropertySet>& sets);
// What a widget of that kind looks like that has no configuration of its own.
WidgetConfiguration FirstVariant(int widgetId);
// Reads the packaged rows.
std::vector<WidgetPropertySet> LoadPropertySets();

} // namespace Kinetra
