/*
 * Builds the table of named colors on first use and looks up sets in it. The table is static and
 * constant, so the references that both functions return stay valid until the program ends.
 */
#include "ColorConstants.h"

#include <algorithm>

namespace Kinetra::ColorConstants {

const std::vector<std::pair<std::string_view, ColorSet>>& ColorSets() {
    static const auto sets = [] {
        std::vector<std::pair<std::string_view, ColorSet>> all;
        for (auto& [name, colors] : {std::pair{"Flow", FlowBlockColors},
                                     {"Math", MathBlockColors},
                                     {"Motor", MotorBlockColors},
                                     {"Sound", SoundBlockColors},
                                     {"Sensor", SensorBlockColors},
                                     {"BuiltInComposite", CompositeBlockColors},
                                     {"Widget", WidgetBlockColors},
                                     {"Hardware", MotorBlockColors}}) {
            auto& set = all.emplace_back(name, ColorSet()).second;
            set.SetPrimary(ToColor(colors.Primary));
            set.SetSecondary(ToColor(colors.Secondary));
        }
        return all;
    }();
    return sets;
}

const ColorSet& GetColorSetFromName(std::string_view name) {
    auto& sets = ColorSets();
    auto find = [&](std::string_view wanted) {
        return std::ranges::find(sets, wanted, &std::pair<std::string_view, ColorSet>::first);
    };
    auto found = find(name);
    // "Sound" must stay in the table, because the result of this second search is used without
    // another check. Names must match exactly, so "sound" is unknown and reaches the fallback too.
    return (found == sets.end() ? find("Sound") : found)->second;
}

} // namespace Kinetra::ColorConstants
