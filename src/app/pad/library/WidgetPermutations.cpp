/*
 * Turns the property sets of an asset into the concrete widget variants that can be offered. Each
 * set describes one widget and what can be customized on it, and expands into one variant per
 * text, graphic or colour. `FirstVariant` uses the same expansion to find a default configuration
 * for a single widget.
 */
#include "WidgetPermutations.h"

#include "app/grid/WidgetId.h"
#include "engine/services/Storage.h"

namespace Kinetra {

void WidgetPropertySet::Members(Common::JsonMembers& json) {
    json("prefab-id", WidgetId);
    json("is-color-customizable", IsColorCustomizable);
    json("color-sets", ColorSets);
    json("return-to-zero-customizable", IsReturnToZeroCustomizable);
    json("is-graphic-customizable", IsGraphicCustomizable);
    json("is-value-type-customizable", IsValueTypeCustomizable);
    json("graphic-amount", GraphicAmount);
    json("graphics", Graphics);
    json("text", Text);
    json("is-editable", IsEditable);
    json("instant-reset-customizable", IsInstantResetCustomizable);
    json("is-address-editable", IsAddressEditable);
}

static WidgetConfiguration Configure(const WidgetPropertySet& set, const std::string& color) {
    WidgetConfiguration configuration;
    configuration.IsColorCustomizable = set.IsColorCustomizable;
    configuration.IsGraphicCustomizable = set.IsGraphicCustomizable;
    configuration.IsValueTypeCustomizable = set.IsValueTypeCustomizable;
    configuration.IsReturnToZeroCustomizable = set.IsReturnToZeroCustomizable;
    configuration.IsInstantResetCustomizable = set.IsInstantResetCustomizable;
    configuration.IsAddressEditable = set.IsAddressEditable;
    configuration.Editable = set.IsEditable;
    configuration.Text = "";
    configuration.ColorSets = {WidgetProperties::ColorSetNamed(color)};
    // A negative amount would become a huge size in the conversion, so it counts as 0.
    configuration.Graphics.resize(std::size_t(std::max(set.GraphicAmount, 0)));
    return configuration;
}

// Texts and graphics add up and are not combined: 2 texts and 3 single graphics give 5 variants,
// all in the first colour. Colours get their own variants only if both lists are absent. A list
// that is present but empty still counts as present.
std::vector<WidgetPermutationData> GeneratePermutationData(const std::vector<WidgetPropertySet>& sets) {
    std::vector<WidgetPermutationData> variants;
    for (auto& set : sets) {
        std::string first = set.ColorSets.empty() ? "black" : set.ColorSets[0];
        // The returned reference is valid only until the next call, because the vector may move
        // its elements when it grows.
        auto add = [&](const std::string& color) -> WidgetConfiguration& {
            return variants.emplace_back(WidgetPermutationData{set.WidgetId, Configure(set, color)}).Configuration;
        };
        if (set.Text)
            for (auto& text : *set.Text)
                add(first).Text = text;
        // One variant shows several graphics at once. With an amount of 3 and 2 graphics, the
        // third slot stays empty; surplus graphics are ignored.
        if (set.Graphics && set.GraphicAmount > 1) {
            auto& graphics = add(first).Graphics;
            for (std::size_t i = 0; i < std::min(graphics.size(), set.Graphics->size()); ++i)
                graphics[i] = SerializableSprite{(*set.Graphics)[i]};
        } else if (set.Graphics)
            for (auto& graphic : *set.Graphics)
                add(first).Graphics = {SerializableSprite{graphic}};
        if (!set.Text && !set.Graphics)
            for (auto& color : set.ColorSets)
                add(color);
    }
    return variants;
}

WidgetConfiguration FirstVariant(int widgetId) {
    // Widgets of old pads have no stored configuration if the disk was full when their pad was converted.
    if (WidgetId::IsOnlyOnOldPads(widgetId))
        return ConfigurationOfOld(widgetId);
    // Reads and expands the whole asset on each call. The first match in its order wins, and an
    // unknown widget gets a default configuration.
    auto variants = GeneratePermutationData(LoadPropertySets());
    auto first = std::ranges::find(variants, widgetId, &WidgetPermutationData::WidgetId);
    return first == variants.end() ? WidgetConfiguration() : first->Configuration;
}

std::vector<WidgetPropertySet> LoadPropertySets() {
    struct List {
        std::vector<WidgetPropertySet> sets;
        void Members(Common::JsonMembers& json) { json("widget-property-sets", sets); }
    };
    auto text = Engine::ReadAsset("pad/custom-controller-widget-overview.json");
    // Without the asset there are no sets, and thus no variants.
    return text ? Common::DeserializeJson<List>(*text).sets : std::vector<WidgetPropertySet>();
}

} // namespace Kinetra
