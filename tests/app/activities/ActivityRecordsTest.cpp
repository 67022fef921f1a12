/*
 * Checks the small records around activities: metadata, names, palettes, settings and the list of
 * products. The fixture gives each test a preferences object and an activity directory of its own,
 * both empty at first. The tests write raw JSON into one of them, read it through the classes
 * under test, and compare the result or the text that was written back. Several tests create a
 * second reader, so that the expected value must come from storage and not from the memory of the
 * first one.
 */
#include "app/activities/ActivityNames.h"
#include "app/activities/DevelopmentSettings.h"
#include "app/activities/InternalModel.h"
#include "app/activities/PaletteDefinition.h"
#include "app/activities/UserSettings.h"
#include "engine/services/Preferences.h"
#include "tests/foundation/Folders.h"
#include "tests/foundation/LogRecorder.h"

using namespace Kinetra;

namespace {

struct ActivityRecords : FoldersTest {
    Engine::Preferences preferences;
    ActivityDirectoryPtr directory = std::make_shared<ActivityDirectory>(data / "activity");

    ActivityRecords() {
        Engine::Preferences::SetCurrent(&preferences);
        directory->SetSaveStrategy(Programming::SaveStrategy::NormalSave);
    }
    // Runs before the members are destroyed, so the global pointer does not outlive `preferences`.
    ~ActivityRecords() override { Engine::Preferences::SetCurrent(nullptr); }
};

TEST_F(ActivityRecords, ARecordIsReadAndWrittenByteForByte) {
    // Compared as text after a load and a save, so the order of the members, the indentation and
    // the spelling of enum values all have to match what the serializer writes.
    std::string text = R"({
  "Version": {
    "Major": 1,
    "Minor": 4,
    "Build": 2,
    "Revision": 0
  },
  "Author": "Somebody",
  "ID": "73e9efc3-b000-42b1-aace-72149468a3d0",
  "Controller": "cc3656e8-d872-4f7b-997b-2b57ed87d12e",
  "EntryCanvas": "Play",
  "IsControllerEditingAllowed": true,
  "IsCanvasChangeAllowed": false,
  "IsCodingCanvasComingSoon": true,
  "IsHelpAvailable": false,
  "ExpertiseLevel": 2,
  "IsRestartAllowed": false,
  "LayoutType": "Snapping",
  "IsPanningAllowed": true,
  "Contexts": [
    "freeplay",
    "mudlark"
  ],
  "ColorScheme": "mudlark",
  "Background": "grass",
  "UseDefaultThumbnail": true,
  "Order": -3
})";
    directory->SaveText(ActivityMetaData::FileName, text);
    auto metaData = directory->LoadActivityMetaData();
    EXPECT_EQ(metaData.EntryCanvas, ActivityMetaData::Canvas::Play);
    EXPECT_EQ(metaData.Order, -3);
    directory->SaveActivityMetaData(metaData);
    EXPECT_EQ(Data("activity/kinetra-metadata.json"), text);

    // Lower-case names, numbers for enum values, and missing members must be accepted. But a version must contain all
    // of its four numbers.
    directory->SaveText(ActivityMetaData::FileName, R"({"EntryCanvas": "play", "LayoutType": 1})");
    metaData = directory->LoadActivityMetaData();
    EXPECT_EQ(metaData.EntryCanvas, ActivityMetaData::Canvas::Play);
    EXPECT_EQ(metaData.LayoutType, LayoutType::Snapping);
    EXPECT_TRUE(metaData.IsRestartAllowed);
    // `Revision` is missing here, so loading has to throw instead of assuming 0.
    directory->SaveText(ActivityMetaData::FileName, R"({"Version": {"Major": 1, "Minor": 5, "Build": 0}})");
    EXPECT_THROW(directory->LoadActivityMetaData(), Common::JsonException);
}

TEST_F(ActivityRecords, ChangesStampTheVersionAndLevelsAreThoseOfUsers) {
    Activity activity(directory);
    // `Internal` is not a level for users, so the activity reports `Beginner` instead.
    activity.SetExpertiseLevel(ExpertiseLevel::Internal);
    EXPECT_EQ(activity.GetMetaData().ExpertiseLevel, ExpertiseLevel::Beginner);
    // The version set by the callback does not survive, because the change itself stamps the
    // record with 1.5.0.0.
    activity.ChangeMetaData([](auto& metaData) { metaData.Version = {1, 4, 0}; });
    EXPECT_EQ(activity.GetMetaData().Version, (Common::Version{1, 5, 0, 0}));
    EXPECT_EQ(activity.GetName(), "");

    // The overriding record is stored first but has no effect until the development mode is
    // switched on. Both steps are checked separately.
    auto overriding = activity.GetMetaData();
    overriding.Background = "sand";
    DevelopmentSettingsProvider::SetActivityMetaData(overriding);
    EXPECT_EQ(activity.GetMetaData().Background, "default");
    DevelopmentSettingsProvider::Change([](auto& settings) { settings.DevelopmentMode = true; });
    EXPECT_EQ(activity.GetMetaData().Background, "sand");
}

TEST(ActivityNames, AreCheckedAndMadeUnique) {
    using namespace ActivityNameUtility;
    using enum ValidationResult;
    for (auto [name, result] : {std::pair("", IsNullOrEmpty),
                                {"1234567890123", IsTooLong},
                                {"My \U0001F916", ContainsSurrogate},
                                {"Car+1", ContainsSymbol},
                                {"5 \u20AC", ContainsSymbol},
                                {"\n\n", HasIllegalCharacters},
                                {"My Robot", Success}})
        EXPECT_EQ(ValidateActivityName(name), result) << name;

    struct Case {
        std::string_view typed;
        std::vector<std::string> used;
        std::string_view name;
    };
    // A number at the end is replaced, not extended: "Robot 1" becomes "Robot 2" and not "Robot 1
    // 1". "Mechanical Arm" has 14 characters, so it is cut to 10 to leave room for " 1" within 12.
    // Spaces at the ends are removed, also the wide and the no-break space, and so is an emoji.
    for (auto& [typed, used, name] : {Case{"Robot", {"Robot", "Robot 1"}, "Robot 2"},
                                      {"Robot 1", {"Robot 1"}, "Robot 2"},
                                      {"Mechanical Arm", {}, "Mechanical 1"},
                                      {" Car ", {}, "Car"},
                                      {"\u3000Car\u00A0", {}, "Car"},
                                      {"Car \U0001F697", {}, "Car"}})
        EXPECT_EQ(FindUniqueName(typed, used), name) << typed;
    // The suffix " 10" takes 3 of 12 characters, which leaves 9 for "Robot Cra".
    EXPECT_EQ(GetWithSuffix("Robot Crane", 10), "Robot Cra 10");
    // Lengths count UTF-16 units, in which an emoji takes 2. The digits, one emoji and " 1" make 8
    // + 2 + 2 = 12, so the second emoji has to go completely.
    EXPECT_EQ(GetWithSuffix("12345678\U0001F697\U0001F697", 1), "12345678\U0001F697 1")
        << "An emoji must not be cut in half.";

    // A blank name is replaced by a default one. Each result is added to `used`, so the next call
    // has to avoid it.
    std::vector<std::string> used;
    for (int i = 0; i < 29; ++i)
        used.push_back(FindUniqueName("   ", used));
    EXPECT_EQ(std::set(used.begin(), used.end()).size(), 29u);
    // With these 29 names taken, the next default needs a number.
    EXPECT_TRUE(GetAvailableDefault(used).ends_with(" 1"));
}

TEST_F(ActivityRecords, PalettesOfferWhatTheirDefinitionSays) {
    using namespace PaletteDefinitionUtility;
    using enum PaletteGroup;
    using Names = std::vector<std::string>;
    using testing::Contains, testing::Not;
    auto easy = GetDefaultBlockNamesForGroup(Flow, ExpertiseLevel::Beginner);
    EXPECT_THAT(easy, Contains("WaitForTime"));
    EXPECT_THAT(easy, Not(Contains("WaitForTrue")));
    EXPECT_THAT(GetDefaultBlockNamesForGroup(Flow, ExpertiseLevel::Intermediate), testing::IsSupersetOf(easy));
    EXPECT_THAT(GetDefaultBlockNamesForGroup(Flow, ExpertiseLevel::Intermediate), Contains("WaitForTrue"));

    // Reads through a new directory object, so the definition comes from the file just saved and
    // not from anything that `directory` still holds.
    auto read = [this](std::string_view text) {
        directory->SaveText(PaletteDefinition::FileName, text);
        return GetPaletteDefinitionFromFile(Activity(std::make_shared<ActivityDirectory>(directory->Path())));
    };
    // Block "a" names no group and is expected under `Widgets`. Its level 1 hides it from
    // beginners. Block "b" names no level and "c" is consumable. The null list must be accepted
    // like a missing one.
    auto definition = read(R"({"OverrideDefaultPaletteEntirely": true, "BlocksToExclude": null,
        "BlocksToInclude": [{"name": "a", "level": 1}, {"name": "b", "group": "Flow"}],
        "ConsumableBlocksToInclude": [{"name": "c", "group": "Flow", "Count": 2}]})");
    EXPECT_EQ(GetStandardBlockNamesForGroup(nullptr, definition.get(), Widgets, ExpertiseLevel::Beginner), Names{});
    EXPECT_EQ(GetStandardBlockNamesForGroup(nullptr, definition.get(), Widgets, ExpertiseLevel::Advanced), Names{"a"});
    EXPECT_EQ(GetConsumableBlocksForGroup(definition.get(), Flow, ExpertiseLevel::Beginner).at(0).Count, 2);
    // The groups come in the order of the palette, not of the file, where the block for `Widgets`
    // is first.
    EXPECT_EQ(GetAllGroupsContainingBlocks(definition, ExpertiseLevel::Advanced), (std::vector{Flow, Widgets}));

    // The exclusion has to work by name for beginners too, although its level is 2 and its group
    // does not exist.
    definition = read(R"({"BlocksToExclude": [{"name": "MotorPower", "level": 2, "group": "nowhere"}]})");
    auto motors = GetStandardBlockNamesForGroup(nullptr, definition.get(), Motor, ExpertiseLevel::Beginner);
    EXPECT_EQ(motors.front(), "MotorFloat");

    // Created after the earlier reads, so that it counts the messages of the next one alone. Group
    // names are case-sensitive, unlike the enum values in the metadata: "flow" drops the entry and
    // logs one message.
    LogRecorder log;
    definition = read(R"({"BlocksToInclude": [{"name": "a", "group": "flow"}]})");
    EXPECT_TRUE(definition->BlocksToInclude.empty());
    EXPECT_EQ(log.records.size(), 1u);
}

TEST_F(ActivityRecords, SettingsAreStoredAtOnce) {
    preferences.SetText("settings", R"({"IsAutoConnectEnabled": false, "DefaultExpertiseLevel": 3})");
    SettingsProvider settings;
    std::vector<bool> told;
    auto connection = settings.OnAutoConnectSettingsChanged.Connect([&](bool value) { told.push_back(value); });
    EXPECT_TRUE(settings.GetNeverSleepTimeoutEnabled());
    // The stored 3 is not accepted as a level for users, so the default is `Beginner`.
    EXPECT_EQ(settings.GetDefaultExpertiseLevel(), ExpertiseLevel::Beginner);
    settings.SetIsAutoConnectEnabled(true);
    settings.SetIsHardwareRequiredAccepted({5, "", ""}, true);
    // Accepting the same product twice must store its ID once, as `[5]` below shows.
    settings.SetIsHardwareRequiredAccepted({5, "", ""}, true);
    EXPECT_EQ(told, std::vector{true});
    EXPECT_NE(preferences.GetText("settings").find(R"("AcceptedHardwareRequiredDialogs":[5])"), std::string::npos)
        << preferences.GetText("settings");
    // A new provider knows nothing but the preferences, so this shows that the setters stored
    // their values without a separate call to save.
    EXPECT_TRUE(SettingsProvider().GetIsHardwareRequiredAccepted({5, "", ""}));
    settings.Reset();
    EXPECT_FALSE(SettingsProvider().GetIsHardwareRequiredAccepted({5, "", ""}));
}

TEST_F(ActivityRecords, NewProductsComeBeforeThoseThatTheUserKnows) {
    auto ids = [] {
        std::vector<int> all;
        for (auto& product : InternalModel::Read().ProductActivityGroups)
            all.push_back(product.Id);
        return all;
    };
    // Products 2 and 7 count as known to the user. Product 99 is not among the packaged ones and
    // has to disappear.
    preferences.SetText("InternalModel.json", R"({"version": "5.9.0.0", "product-activity-groups": [
        {"id": 2, "name": "b", "contextId": "b"}, {"id": 7, "name": "g", "contextId": "g"},
        {"id": 99, "name": "x", "contextId": "x"}]})");
    InternalModel::Update();
    // The nine new products come first, followed by the known ones in their stored order, 2 and 7.
    EXPECT_EQ(ids(), (std::vector{12, 11, 10, 9, 8, 6, 5, 3, 4, 2, 7}));
    // Product 8 moves to the front. Product 0 is not in the list and must change nothing. The next
    // update finds no new products, so it keeps this order.
    InternalModel::SetLastVisitedProduct({8, "", ""});
    InternalModel::SetLastVisitedProduct({0, "", ""});
    InternalModel::Update();
    EXPECT_EQ(ids(), (std::vector{8, 12, 11, 10, 9, 6, 5, 3, 4, 2, 7}));
    preferences.SetText("InternalModel.json", "damaged");
    // An unreadable record falls back to the 11 packaged products instead of failing.
    EXPECT_EQ(ids().size(), 11u);
}

} // namespace
