/*
 * Builds rows of switches that change development settings as soon as they are flipped. The
 * control adds a row for each global flag and then one for each activity outside `freeplay`, and
 * hands every switch a callback that writes its flag back. The view only knows names, states and
 * callbacks.
 */
#include "DevOptionsSection.h"

#include "app/activities/DevelopmentSettings.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

namespace {

// Pointers to members let one loop read and write all these flags, so a new flag needs just a line
// here.
constexpr std::pair<const char*, bool DevelopmentSettings::*> flags[]{
    {"Tracking", &DevelopmentSettings::TrackingEnabled},
    {"Christmas", &DevelopmentSettings::ChristmasEnabled},
    {"Project sharing", &DevelopmentSettings::ProjectSharingEnabled},
    {"Transparent pad", &DevelopmentSettings::TransparentControllerBackgroundEnabled},
    {"All blocks", &DevelopmentSettings::IsInternalPaletteEnabled}};

constexpr std::pair<const char*, bool ActivityMetaData::*> activityFlags[]{
    {"Both sides", &ActivityMetaData::IsCanvasChangeAllowed},
    {"Coming soon", &ActivityMetaData::IsCodingCanvasComingSoon},
    {"Edit pad", &ActivityMetaData::IsControllerEditingAllowed}};

} // namespace

void DevOptionsPresentation::AddRow(const std::string& name, std::vector<Switch> switches) {
    // Gives each switch its own row on a phone, where several switches don't fit side by side.
    if (switches.size() > 1 && Common::PlatformUtil::IsPhone()) {
        // Three switches for "Maze" become the rows "Maze: Both sides", "Maze: Coming soon" and
        // "Maze: Edit pad". Each call passes a single switch, so the recursion goes one level
        // deep.
        for (auto& entry : switches)
            AddRow(name + ": " + entry.name, {{{}, entry.isOn, std::move(entry.changed)}});
        return;
    }
    Node controls{"Switches", Docked(Place::Right, switches.size() > 1 ? 660 : 104, {0, 0, 8, 0}),
                  Row({.spacing = 12, .align = Place::Right})};
    for (auto& entry : switches) {
        // Unnamed switches, as in single rows, get no label of their own.
        if (!entry.name.empty())
            controls.Add(Node{"Name", Text(entry.name, Sentence(Place::Left), SoftInk)});
        auto toggle = ToggleSwitch();
        // Set before the handler is added, so that showing the stored state can't write it back.
        toggle.view.SetOn(entry.isOn);
        toggle.view.Changed.Add(this, std::move(entry.changed));
        controls.Add(std::move(toggle));
    }
    scrollRect->Content()->AddChild(SettingRow(nullptr, name, std::move(controls)).Take());
}

Node DevOptionsTemplate(DevOptionsPresentation& view) {
    return Section("Options section", "kinetra/Options", view.scrollRect);
}

void DevOptionsControl::Start() {
    auto settings = DevelopmentSettingsProvider::GetSettings();
    for (auto [name, flag] : flags)
        View().AddRow(name, {{{}, settings.*flag, [flag = flag](bool isOn) {
                                  DevelopmentSettingsProvider::Change([=](auto& changed) { changed.*flag = isOn; });
                              }}});

    for (auto& activity : services.activities.GetActivities()) {
        auto metaData = activity.GetMetaData();
        if (metaData.BelongsTo("freeplay"))
            continue;
        std::vector<DevOptionsPresentation::Switch> switches;
        for (auto [name, flag] : activityFlags)
            switches.push_back({name, metaData.*flag, [activity, flag = flag](bool isOn) {
                                    // Starts from the stored data at the time of the change, not
                                    // from `metaData`, so that flipping "Edit pad" keeps an
                                    // earlier change to "Both sides". The activity's own data
                                    // serves until something is stored.
                                    auto changed = DevelopmentSettingsProvider::GetActivityMetaData(activity.GetID())
                                                       .value_or(activity.GetMetaData());
                                    changed.*flag = isOn;
                                    DevelopmentSettingsProvider::SetActivityMetaData(changed);
                                }});
        View().AddRow(activity.GetName(), std::move(switches));
    }
}

} // namespace Kinetra
