/*
 * Shows the preferences and stores each change as it is made. `Start` copies the stored settings
 * into the view before it listens to the controls, and the handlers then write to the settings,
 * the system or the activities. The delete button leads to two questions: a short press asks about
 * deleting the projects, a long one about clearing the data and quitting. Both actions run only
 * from the answer to their dialog.
 */
#include "PreferencesSection.h"

#include "app/dialogs/NotificationViews.h"
#include "app/dialogs/SelectionDialog.h"
#include "engine/core/Clock.h"
#include "engine/draw/Assets.h"
#include "engine/services/Preferences.h"
#include "engine/services/System.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

namespace {

struct Level {
    const char *icon, *nameKey;
};
// The icons and names of the levels that users can choose, in the order of `ExpertiseLevel`.
constexpr Level levels[]{{"ui/icons/level-1.svg", "kinetra/Beginner"},
                         {"ui/icons/level-2.svg", "kinetra/Intermediate"},
                         {"ui/icons/level-3.svg", "kinetra/Advanced"}};

} // namespace

// Measures from the last press to the moment of the call, so it's meant to be asked in the click
// handler, while `pressedAt` still belongs to that press.
bool LongPressButton::IsLongPress() const {
    return Time().UnscaledTime() - pressedAt >= LongPress;
}

void LongPressButton::PointerDown(Pointer& pointer) {
    // Notes the time and leaves the rest of the press to the base class.
    pressedAt = Time().UnscaledTime();
    SinkingButton::PointerDown(pointer);
}

void PreferencesSectionPresentation::SetExpertiseLevel(SpritePtr icon, const std::string& name) {
    defaultPaletteLevelIcon->SetSprite(std::move(icon));
    defaultPaletteLevelButtonText->SetText(Capitals(name));
}

Node PreferencesSectionTemplate(PreferencesSectionPresentation& view) {
    // The controls share height and right margin and differ only in width.
    auto onTheRight = [](float width) { return Anchored(Place::Right, width, ButtonHeight, 8); };
    auto level = Pressable<SinkingButton>(
        "Level", onTheRight(240), ButtonHeight / 2, 5, OnMat,
        Node{"Icon", Anchored(Place::Left, 28, 28, 20),
             Image({.color = Ink, .keepsAspect = true}) >> view.defaultPaletteLevelIcon},
        Node{"Name", Stretched({54, 0, 16, 0}), Text("", ButtonLabel(), Ink) >> view.defaultPaletteLevelButtonText});
    // A `LongPressButton`, because `Start` gives a long press a meaning of its own.
    auto trash = Pressable<LongPressButton>("Delete", onTheRight(104), ButtonHeight / 2, 5, Deleting,
                                            Icon("ui/icons/trash.svg", 32, Paper));
    Node rows{"Settings", Column({.spacing = 16, .expandWidth = true}),
              SettingRow("ui/icons/code.svg", "kinetra/DefaultPaletteLevel",
                         std::move(level) >> view.defaultPaletteLevelButton),
              SettingRow("ui/icons/connect.svg", "kinetra/AutoConnect",
                         ToggleSwitch(onTheRight(104)) >> view.bluetoothAutoConnectToggle),
              SettingRow("ui/icons/awake.svg", "kinetra/NeverTimeOut",
                         ToggleSwitch(onTheRight(104)) >> view.neverSleepTimeoutToggle)};
    auto deleteAll = SettingRow("ui/icons/activities.svg", "kinetra/DeleteAllActivitiesButton",
                                std::move(trash) >> view.deleteAllProjectsButton);
    // On a tablet, this row is at the bottom of the page, apart from the others.
    bool isPhone = Common::PlatformUtil::IsPhone();
    // `deleteAll` is moved into the page here or in the branch below, never in both, so both must
    // test the same condition.
    if (isPhone)
        rows.Add(std::move(deleteAll));
    Node page = Section("Preferences section", "kinetra/Settings", view.scrollRect, std::move(rows));
    if (!isPhone)
        page.Add(Node{"Last", Column({.padding = {0, 28, 0, 0}, .expandWidth = true}), std::move(deleteAll)});
    return page;
}

void PreferencesSectionControl::Start() {
    auto& view = View();
    ShowExpertiseLevel();
    // The states are set before the handlers are added, so that opening the page neither saves nor
    // tracks anything as a change.
    view.bluetoothAutoConnectToggle->SetIsOn(settings.GetIsAutoConnectEnabled());
    view.neverSleepTimeoutToggle->SetIsOn(settings.GetNeverSleepTimeoutEnabled());

    view.defaultPaletteLevelButton->Clicked.Add(this, [this] { AskForExpertiseLevel(); });
    view.bluetoothAutoConnectToggle->Changed.Add(this, [this](bool isOn) {
        settings.SetIsAutoConnectEnabled(isOn);
        Tell(EventTrackingEventArgs("default_auto_connect_changed", {{"is_on", isOn}}));
    });
    view.neverSleepTimeoutToggle->Changed.Add(this, [this](bool isOn) {
        settings.SetNeverSleepTimeoutEnabled(isOn);
        // Applies the setting at once, besides storing it.
        System::Current().KeepScreenOn(isOn);
    });
    view.deleteAllProjectsButton->Clicked.Add(this, [this] {
        if (View().deleteAllProjectsButton->IsLongPress())
            AskToClearDataAndQuit();
        else
            AskToDeleteAllProjects();
    });
    Tell(NavigationTrackingEventArgs("preferences"));
}

void PreferencesSectionControl::ShowExpertiseLevel() {
    // The level is the index into the table, so a stored level must be 0, 1 or 2, and a new level
    // needs an entry in `levels`.
    auto& level = levels[int(settings.GetDefaultExpertiseLevel())];
    View().SetExpertiseLevel(LoadSprite(level.icon), texts.GetText(level.nameKey));
}

void PreferencesSectionControl::AskForExpertiseLevel() {
    SelectionEventArgs question{.OnComplete = [this](int index) { UpdateExpertiseLevel(index); },
                                .InitialSelectedIndex = int(settings.GetDefaultExpertiseLevel()),
                                .Header = texts.GetText("kinetra/DefaultPaletteLevel")};
    // The size before each insertion serves as the index, which gives 0, 1 and 2 and so matches
    // `ExpertiseLevel`.
    for (auto& level : levels)
        question.Selectables.push_back(
            {texts.GetText(level.nameKey), LoadSprite(level.icon), int(question.Selectables.size())});
    CreateChild<SelectionDialogControl>({}, std::move(question));
}

void PreferencesSectionControl::UpdateExpertiseLevel(int selectedIndex) {
    // Stored first, because `ShowExpertiseLevel` reads the level back from the settings.
    settings.SetDefaultExpertiseLevel(ExpertiseLevel(selectedIndex));
    ShowExpertiseLevel();
    Tell(EventTrackingEventArgs("default_expertise_level_changed", {{"level", selectedIndex}}));
}

void PreferencesSectionControl::AskToDeleteAllProjects() {
    auto answer = [this](bool yes) {
        if (yes)
            DeleteAllProjects();
    };
    Ask(services.notifications, *this,
        {.ResponseAction = answer,
         .HeaderText = texts.GetText("kinetra/DeleteAllActivitiesButton"),
         .BodyText = texts.GetText("kinetra/DeleteAllProjectsConfirmation"),
         .OkButtonText = texts.GetText("kinetra/Ok"),
         .CancelButtonText = texts.GetText("kinetra/Cancel"),
         .IsDeleting = true});
}

void PreferencesSectionControl::DeleteAllProjects() {
    try {
        // Covers only the activities of `FreeplayActivityGroup`; others stay.
        services.activities.DeleteActivities(
            services.activities.GetActivities(InternalModel::Read().FreeplayActivityGroup));
    } catch (...) {
        // Tells the user, then passes the exception on, so the deletion isn't tracked as done.
        ShowFailure(services.notifications, TextOf("kinetra/DeletingAllFailed"));
        throw;
    }
    Tell(EventTrackingEventArgs("all_activities_deleted"));
}

void PreferencesSectionControl::AskToClearDataAndQuit() {
    auto answer = [](bool yes) {
        if (!yes)
            return;
        // The data goes first, because nothing is sure to run after `Quit`.
        Preferences::Current().ClearForGood();
        System::Current().Quit(0);
    };
    // These texts are fixed English, not looked up in `texts` like those of the other question.
    Ask(services.notifications, *this,
        {.ResponseAction = answer,
         .HeaderText = "<b>Clear Data</b> and <b>Quit</b>?",
         .BodyText = "All player <b>data</b> will be <b>cleared</b> and the application will <b>quit</b>!",
         .OkButtonText = "<color=#FF0000>CLEAR and QUIT</color>",
         .CancelButtonText = "Cancel"});
}

} // namespace Kinetra
