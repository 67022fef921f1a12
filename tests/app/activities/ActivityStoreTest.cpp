/*
 * Tests the store of activities on a real folder with the packaged content, including what it does
 * when files are damaged, the disk is full or the process is killed. `StartAnew` stands for a
 * start of the app: it creates a new store, refreshes the ready-made activities and upgrades old
 * ones. A typical test makes an activity from the custom controller, changes its files behind the
 * store's back, starts anew and checks what is left. `FullDisk` makes large writes fail until the
 * end of its scope, so the braces around it decide when there is room again.
 */
#include "app/activities/ActivityNames.h"
#include "app/activities/ActivityUpgrader.h"
#include "app/activities/PaletteDefinition.h"
#include "app/grid/WidgetMap.h"
#include "engine/services/Preferences.h"
#include "foundation/util/LocalizedTexts.h"
#include "qbe/persistence/RecordVisitors.h"
#include "tests/engine/FullDisk.h"
#include "tests/engine/RandomPlay.h"
#include "tests/foundation/LogRecorder.h"
#include "tests/qbe/bridge/BridgeTest.h"

#include <csignal>
#include <set>
#include <sys/wait.h>
#include <thread>

using namespace Kinetra;

namespace {

// The app's store of activities, with the real packaged content.
struct ActivityStore : Programming::BridgeTest {
    Engine::Preferences preferences;
    // Keeps the log of the whole test, so that `Errors` can show that nothing failed silently.
    LogRecorder log;
    std::optional<ActivityPersistence> activities;
    const ActivityGroup freeplay = InternalModel().FreeplayActivityGroup;

    ActivityStore() {
        Engine::Preferences::SetCurrent(&preferences);
        StartAnew();
    }
    void TearDown() override {
        BridgeTest::TearDown();
        // Cleared while `preferences` still exists, because the global pointer must not outlive
        // it.
        Engine::Preferences::SetCurrent(nullptr);
    }

    // Without `sizes`, the upgrade of widget positions has to wait. Activities that a test still
    // holds stay usable, because their files remain in place.
    void StartAnew(const SizeOfWidget& sizes = {}) {
        activities.emplace();
        RefreshPredefinedActivities();
        UpgradeActivities(*activities, sizes);
    }
    // The folder is named after the ID, so renaming an activity does not move it.
    std::filesystem::path Own(const Activity& activity) const {
        return folder / "data/Activities" / ToText(activity.GetID());
    }
    std::size_t Errors() const {
        return std::size_t(std::ranges::count_if(log.records, [](auto& text) { return text.starts_with("ERROR"); }));
    }
};

// Each group of the palette may only contain blocks of certain categories. Most blocks get their color from their
// category, and this color must match the group. Composite blocks are exempt.
TEST_F(ActivityStore, PaletteOffersBlocksThatThereAreWithTheirHelp) {
    using enum Programming::BlockCategory;
    const std::pair<PaletteGroup, std::set<Programming::BlockCategory>> groups[]{
        {PaletteGroup::Flow, {FlowControl}},
        {PaletteGroup::Motor, {Hardware, AdvHardware}},
        {PaletteGroup::Sensor, {SensorTrigger, SensorReporter, AdvSensor}},
        {PaletteGroup::SoundLight, {Sound, UserSound}},
        {PaletteGroup::Math, {Variable, AdvVariable, Comparison, Math, AdvMath}},
        {PaletteGroup::Widgets, {UIControl}}};
    Common::PackagedTexts texts;
    for (auto& [group, categories] : groups) {
        // The highest level is used here to check every block, even internal ones. The loop below
        // requires help only up to `Advanced`.
        for (auto& name : PaletteDefinitionUtility::GetDefaultBlockNamesForGroup(group, ExpertiseLevel::Internal)) {
            SCOPED_TRACE(name);
            auto definition = Programming::BlockDefinitionManager::Instance->GetBlockDefinition(name);
            // Stops the test here, because the next line dereferences the definition.
            ASSERT_TRUE(definition);
            EXPECT_TRUE(name.starts_with('/') || categories.contains(definition->Category()));
        }
        for (auto& name : PaletteDefinitionUtility::GetDefaultBlockNamesForGroup(group, ExpertiseLevel::Advanced))
            EXPECT_TRUE(texts.FindText(name)) << name << " has no help";
    }
}

TEST_F(ActivityStore, HasReadyMadeProgramsOfBlocksWithHelp) {
    Common::PackagedTexts texts;
    auto expectHelp = [&](auto& block) {
        auto& name = block.operation;
        // Blocks named by a GUID or as a parameter belong to composite blocks, which have no
        // packaged help.
        bool isOwn = Common::Guid::Parse(name) || name.starts_with("Parameter");
        EXPECT_TRUE(isOwn || texts.FindText(name)) << name << " has no help";
    };
    for (auto& activity : activities->GetActivities()) {
        auto project = Programming::PersistenceManager::LoadProject(activity.GetActivityDirectory(), {});
        Programming::ForEachBlock(project.program->mainCanvas, expectHelp);
        for (auto& own : project.compositeBlockDefinitions)
            Programming::ForEachBlock(own->canvas, expectHelp);
    }
}

TEST_F(ActivityStore, MakesOpensRenamesCopiesAndDeletes) {
    auto made = activities->DuplicateActivity(activities->GetCustomController(), "Robot", [](auto& metaData) {
        metaData.EntryCanvas = ActivityMetaData::Canvas::Code;
        metaData.Controller = CustomControllerGuid;
    });
    auto metaData = made.GetMetaData();
    EXPECT_EQ(made.GetName(), "Robot");
    EXPECT_EQ(metaData.Contexts, std::vector<std::string>{"freeplay"});
    EXPECT_EQ(metaData.LayoutType, LayoutType::Snapping);
    EXPECT_TRUE(metaData.IsControllerEditingAllowed);
    // The finished activity must be in its final folder and not in the one for unfinished copies.
    EXPECT_EQ(made.GetActivityDirectory()->Path(), Own(made));

    ASSERT_TRUE(Open(*made.GetActivityDirectory()->LoadProjectInfo()));
    EXPECT_EQ(Program(), "Start");
    Close();
    made.SetName("Car");
    auto copy = activities->DuplicateActivity(made);
    EXPECT_EQ(copy.GetName(), "Car");

    activities->DeleteActivity(made);
    EXPECT_FALSE(std::filesystem::exists(Own(made)));
    EXPECT_ANY_THROW(made.ChangeMetaData([](auto&) {})) << "A late change must not restore the deleted activity.";
    EXPECT_FALSE(std::filesystem::exists(Own(made)));
    // A new store has to find the copy on disk, with the name that the original had when it was
    // copied.
    StartAnew();
    auto own = activities->GetActivities(freeplay);
    ASSERT_EQ(own.size(), 1u);
    EXPECT_EQ(own[0].GetID(), copy.GetID());
    EXPECT_EQ(own[0].GetName(), "Car");
    EXPECT_EQ(Errors(), 0u) << testing::PrintToString(log.records);
}

TEST_F(ActivityStore, ReadyMadeActivitiesOpen) {
    for (auto& product : InternalModel().ProductActivityGroups) {
        SCOPED_TRACE(product.Name);
        auto own = activities->GetActivities(product);
        // Works in both directions: a locked product has no activities, and an unlocked one has at
        // least one.
        EXPECT_EQ(own.empty(), GetProductData(product.Id).IsLocked);
        for (auto& activity : own) {
            EXPECT_NO_THROW(activity.GetInternalQbeProjectHandle());
            EXPECT_TRUE(Open(*activity.GetActivityDirectory()->LoadProjectInfo()));
            Close();
        }
    }
    EXPECT_EQ(Errors(), 0u) << testing::PrintToString(log.records);
}

TEST_F(ActivityStore, AFailedCopyLeavesNothing) {
    auto made = activities->DuplicateActivity(activities->GetCustomController());
    // Incomplete JSON makes the copy fail after it has begun. The folder of the original must then
    // be the only one.
    Engine::ReplaceFile(Own(made) / "program.json", "{");
    EXPECT_ANY_THROW(activities->DuplicateActivity(made));
    EXPECT_EQ(Engine::ListFolder(folder / "data/Activities")->size(), 1u);
    // If the app was killed while it copied an activity, the next start must delete the unfinished copy.
    std::filesystem::create_directories(folder / "data/ActivitiesInWork/half");
    StartAnew();
    EXPECT_FALSE(std::filesystem::exists(folder / "data/ActivitiesInWork/half"));
}

TEST_F(ActivityStore, OneThatCannotBeDeletedIsToldAndKeepsNoOther) {
    auto gone = activities->DuplicateActivity(activities->GetCustomController()),
         other = activities->DuplicateActivity(gone);
    activities->DeleteActivity(gone);
    // `gone` no longer exists, so its deletion fails. The error must be reported, but `other` has
    // to be deleted all the same.
    EXPECT_ANY_THROW(activities->DeleteActivities({gone, other}));
    EXPECT_TRUE(activities->GetActivities(freeplay).empty());
}

// If the app is killed while it starts, or while it copies, renames or deletes activities, each activity is either
// complete or gone.
TEST_F(ActivityStore, AKillLeavesNoHalfActivityAndLosesNone) {
    RandomPlay random(1);
    auto filesIn = [](const std::filesystem::path& root) {
        std::set<std::string> files;
        // A kill can leave behind a file ending in ".new". It does not count as part of an
        // activity.
        for (auto& entry : std::filesystem::recursive_directory_iterator(root))
            if (entry.is_regular_file() && entry.path().extension() != ".new")
                files.insert(entry.path().lexically_relative(root));
        return files;
    };
    auto original = activities->DuplicateActivity(activities->GetCustomController(), "First");
    auto project = original.GetInternalQbeProjectHandle();
    // A composite block and widgets add more files to the activity, so there are more places where
    // a copy can be interrupted.
    auto block = Programming::PCompositeBlockDefinition::New();
    block->category = Programming::BlockCategory::Composite;
    project.compositeBlockDefinitions.push_back(block);
    Programming::PersistenceManager::SaveProjectToDisk(project);
    WidgetMapWriter::Write({WidgetItem(), WidgetItem()}, *original.GetActivityDirectory());
    // The set of files that the original and every copy must have after each kill.
    auto whole = filesIn(Own(original));

    for (int round = 0; round < 8; ++round) {
        // Uses up 1000 GUIDs. Otherwise each child process would create the same GUIDs as the previous child.
        for (int i = 0; i < 1000; ++i)
            Common::Guid::New();
        auto app = fork();
        if (app == 0)
            for (std::vector<Activity> copies;;) {
                if (copies.empty())
                    StartAnew();
                copies.push_back(activities->DuplicateActivity(original, "Copy"));
                // Switches between two names, so that every rename changes the file.
                original.SetName(original.GetName() == "First" ? "Second" : "First");
                if (copies.size() > 2)
                    activities->DeleteActivities(std::exchange(copies, {}));
            }
        // Waits between 0 and 299 ms, so that the kills hit different steps of the start, the
        // copying, the renaming and the deletion.
        std::this_thread::sleep_for(std::chrono::milliseconds(random() % 300));
        int end = 0;
        kill(app, SIGKILL);
        waitpid(app, &end, 0);
        // Any other end, such as a crash or an uncaught exception in the child, would make the
        // checks below meaningless.
        ASSERT_EQ(WTERMSIG(end), SIGKILL) << "The process ended before it was killed.";

        // The parent now does what the next start of the app would do with the files that the
        // child left behind.
        StartAnew();
        bool found = false;
        for (auto& activity : activities->GetActivities(freeplay)) {
            found |= activity.GetID() == original.GetID();
            // Compares the names of the files. Whether the project can still be read is checked
            // below.
            EXPECT_EQ(filesIn(Own(activity)), whole);
            EXPECT_NE(activity.GetName(), "");
            EXPECT_NO_THROW(activity.GetInternalQbeProjectHandle());
        }
        EXPECT_TRUE(found);
        // The child may also have been killed while it refreshed the ready-made activities, so
        // these must be complete again.
        EXPECT_EQ(filesIn(folder / "data/PredefinedActivities"), filesIn(ASSETS "/PredefinedActivities"));
        EXPECT_TRUE(std::filesystem::is_empty(folder / "data/ActivitiesInWork"));
    }
    EXPECT_EQ(Errors(), 0u) << testing::PrintToString(log.records);
}

TEST_F(ActivityStore, ADamagedOrLostRecordCostsOnlyTheLevelAndTheOpenCanvas) {
    for (auto& pad : activities->GetControllers()) {
        auto made = activities->DuplicateActivity(pad, "Robot", [](auto& metaData) {
            metaData.Controller = CustomControllerGuid;
            // A renewed record opens the code canvas. With the same canvas from the beginning, the
            // whole record can be compared below.
            metaData.EntryCanvas = ActivityMetaData::Canvas::Code;
        });
        auto record = Common::SerializeToJson(made.GetMetaData());
        auto expectRenewed = [&] {
            auto own = activities->GetActivities(freeplay);
            ASSERT_EQ(own.size(), 1u);
            EXPECT_EQ(own[0].GetName(), "Robot");
            EXPECT_EQ(Common::SerializeToJson(own[0].GetMetaData()), record);
        };
        Engine::ReplaceFile(Own(made) / "kinetra-metadata.json", "{\"ID\":");
        // A change must not overwrite a record that it cannot read. Listing the activities, as
        // `expectRenewed` does, is what renews it.
        EXPECT_ANY_THROW(made.SetExpertiseLevel(ExpertiseLevel::Advanced));
        expectRenewed();
        // The damaged text is kept under another name instead of being lost.
        EXPECT_EQ(Engine::ReadFile(Own(made) / "damaged-metadata.json"), "{\"ID\":");
        std::filesystem::remove(Own(made) / "kinetra-metadata.json");
        {
            // The renewed record does not fit into 100 bytes. The activity has to be listed
            // nevertheless, and the record is written once there is room.
            FullDisk full(100);
            EXPECT_EQ(activities->GetActivities(freeplay).size(), 1u);
        }
        // Takes the expected messages out of `errors`, and accepts no others among them.
        EXPECT_THAT(std::exchange(errors, {}), testing::Each(testing::HasSubstr("File too large")));
        expectRenewed();
        // The next round expects exactly one activity again.
        activities->DeleteActivity(made);
    }
}

TEST_F(ActivityStore, ReadyMadeActivitiesAreRestored) {
    auto copied = folder / "data/PredefinedActivities" / ToText(CustomControllerGuid);
    auto program = Engine::ReadFile(copied / "program.json");
    // Four kinds of damage: a changed file, an extra file, a missing file and a folder that is not
    // in the packaged content. The refresh has to undo each of them.
    Engine::ReplaceFile(copied / "program.json", "changed");
    Engine::ReplaceFile(copied / "more.json", "");
    std::filesystem::remove(copied / "metadata.json");
    std::filesystem::create_directories(folder / "data/PredefinedActivities/retired");
    RefreshPredefinedActivities();
    EXPECT_EQ(Engine::ReadFile(copied / "program.json"), program);
    EXPECT_TRUE(std::filesystem::exists(copied / "metadata.json"));
    EXPECT_FALSE(std::filesystem::exists(copied / "more.json"));
    EXPECT_FALSE(std::filesystem::exists(folder / "data/PredefinedActivities/retired"));
}

TEST_F(ActivityStore, OldActivitiesAreBroughtUpToDateOnce) {
    auto withoutPad = activities->DuplicateActivity(activities->GetCustomController(), "A",
                                                    [](auto& metaData) { metaData.Controller = NoControllerGuid; });
    // `ChangeMetaData` stamps the version, so the missing pad has to be repaired even in an
    // activity that does not look old. `old` keeps its 1.4.0, because that is set while it is
    // being copied.
    withoutPad.ChangeMetaData([](auto& metaData) {
        metaData.IsControllerEditingAllowed = false;
        metaData.LayoutType = LayoutType::FreeForm;
    });
    auto old = activities->DuplicateActivity(activities->GetCustomController(), "B", [](auto& metaData) {
        metaData.Version = {1, 4, 0};
        metaData.Controller = CustomControllerGuid;
    });
    WidgetItem known, unknown;
    known.WidgetId = 1;
    unknown.WidgetId = 2;
    // Both widgets start at the same position, so a difference afterwards can only come from the
    // known size.
    known.Position = unknown.Position = {2, 2, 0};
    WidgetMapWriter::Write({known, unknown}, *old.GetActivityDirectory());
    std::filesystem::remove(Own(old) / "paletteDefinition.json");

    StartAnew();
    EXPECT_LT(old.GetMetaData().Version, ActivityMetaData::CurrentVersion)
        << "The upgrade has to wait until the sizes of widgets are known.";
    // Widget 2 has no size, as if the app no longer knew it. It must be kept where it is, and must
    // not stop the upgrade of the other one.
    auto sizes = [](int widget) { return widget == 1 ? std::optional(Engine::Vector2{3, 5}) : std::nullopt; };
    // The second start must not move the widgets again.
    for (int start = 0; start < 2; ++start) {
        StartAnew(sizes);
        auto widgets = WidgetMapReader::Read(*old.GetActivityDirectory());
        auto moved = std::ranges::find(widgets, 1, &WidgetItem::WidgetId);
        ASSERT_EQ(widgets.size(), 2u);
        // The position now refers to the middle of the widget. Half of 3 by 5 is 1.5 by 2.5, which
        // gives (3.5, 4.5) from (2, 2), and the expected position has the next whole numbers, (4,
        // 5).
        EXPECT_EQ(moved->Position, (Engine::Vector3{4, 5, 0}));
        EXPECT_EQ(moved->Origin, (Engine::Vector3{0.5f, 0.5f, 0}));
        EXPECT_EQ(std::ranges::find(widgets, 2, &WidgetItem::WidgetId)->Position, unknown.Position);
    }
    // The palette definition was deleted above, so the upgrade must have created it again.
    EXPECT_TRUE(std::filesystem::exists(Own(old) / "paletteDefinition.json"));
    auto metaData = withoutPad.GetMetaData();
    EXPECT_EQ(metaData.Controller, CustomControllerGuid);
    EXPECT_TRUE(metaData.IsControllerEditingAllowed);
    EXPECT_EQ(metaData.LayoutType, LayoutType::Snapping);
}

// If the app was killed before it could take a new picture, a copy needs a new picture as well.
TEST_F(ActivityStore, CopiesOfOutdatedPicturesAreOutdated) {
    auto original = activities->DuplicateActivity(activities->GetCustomController());
    auto handle = Open(*original.GetActivityDirectory()->LoadProjectInfo());
    DragBehind("Start", "WaitForTime");
    // Saves the changed program while it is still open. Its picture is now out of date, and the
    // copy has to carry the mark for this.
    handle->Save({});
    auto copy = activities->DuplicateActivity(original);
    EXPECT_TRUE(std::filesystem::exists(Own(copy) / "thumbnail.outdated"));
    Close();
    // Closing has brought the picture up to date, so a later copy has no mark.
    EXPECT_FALSE(std::filesystem::exists(Own(activities->DuplicateActivity(original)) / "thumbnail.outdated"));
}

// Pads of the oldest format have no folder for widgets. Their positions must not be upgraded a second time.
TEST_F(ActivityStore, ThePadsOfTheOldestActivitiesKeepTheirWidgets) {
    auto old = activities->DuplicateActivity(activities->GetCustomController(), "Old", [](auto& metaData) {
        metaData.Version = {1, 4, 0};
        metaData.Controller = CustomControllerGuid;
    });
    std::filesystem::remove_all(Own(old) / "Widgets");
    Engine::ReplaceFile(Own(old) / "playCanvas.json",
                        R"({"Widgets": [{"WidgetId": 37, "Anchor": 0, "Position": {"x": 0, "y": 0}}]})");
    // Copied before the upgrade, so the copy has the oldest format too and must be converted by
    // itself.
    auto copy = activities->DuplicateActivity(old);
    StartAnew([](int) { return Engine::Vector2{1, 2}; });
    for (auto& activity : {old, copy}) {
        auto& directory = *activity.GetActivityDirectory();
        auto widgets = WidgetMapReader::Read(directory);
        ASSERT_EQ(widgets.size(), 1u);
        EXPECT_EQ(widgets[0].Origin, (Engine::Vector3{0.5f, 0.5f, 0}));
        // A second upgrade would add half of the size, 0.5 by 1, to the position. It has to stay
        // at zero.
        EXPECT_EQ(widgets[0].Position, Engine::Vector3());
        // The old file has no configuration for the widget, so the conversion must have created
        // one. Otherwise `value` throws.
        EXPECT_TRUE(directory.LoadWidgetConfiguration(widgets[0].Guid).value().ReturnToZero);
    }
}

// Without room for the last step, the widgets with their new positions are still in a file of their own.
TEST_F(ActivityStore, CopiesOfAHalfUpgradedPadAreUpgradedToo) {
    auto old = activities->DuplicateActivity(activities->GetCustomController());
    WidgetItem widget;
    // The map still has the old position while the separate file already has the new one, as after
    // an upgrade that stopped before its last step.
    WidgetMapWriter::Write({widget}, *old.GetActivityDirectory());
    widget.Position = {4, 5, 0};
    old.GetActivityDirectory()->SaveText(WidgetConstants::MovedWidgets, Common::SerializeToJson(std::vector{widget}));
    auto copy = activities->DuplicateActivity(old);
    // No sizes are given, because the moved positions are already calculated and only have to be
    // put in place.
    StartAnew();
    EXPECT_EQ(WidgetMapReader::Read(*copy.GetActivityDirectory()).at(0).Position, widget.Position);
}

TEST_F(ActivityStore, LargeOrdersOfOwnBlocksBecomeSmall) {
    auto activity = activities->DuplicateActivity(activities->GetCustomController());
    auto project = activity.GetInternalQbeProjectHandle();
    constexpr std::size_t much = 100'000;
    for (auto [name, order] : {std::pair("a", 1000), {"b", 5}, {"c", 3}}) {
        auto block = Programming::PCompositeBlockDefinition::New();
        block->category = Programming::BlockCategory::Composite;
        block->typeName = name;
        // Only block "b", which has order 5, gets the long name. Its file is therefore larger than
        // the limit of `FullDisk` below.
        block->displayName = std::string(order == 5 ? much : 1, 'x');
        block->order = order;
        project.compositeBlockDefinitions.push_back(block);
    }
    Programming::PersistenceManager::SaveProjectToDisk(project);
    {
        // Block "b" is too large for the disk, so the upgrade fails before it reaches block "a". The next start must
        // finish it.
        FullDisk full(much);
        StartAnew();
    }
    // The first start got as far as block "c". This one must continue from the mixed orders and
    // still keep the sequence: 3, 5 and 1000 become 1, 2 and 3.
    StartAnew();
    std::map<std::string, std::int64_t> orders;
    for (auto& block : activity.GetInternalQbeProjectHandle().compositeBlockDefinitions)
        orders[block->typeName] = block->order;
    EXPECT_EQ(orders, (std::map<std::string, std::int64_t>{{"c", 1}, {"b", 2}, {"a", 3}}));
}

TEST_F(ActivityStore, ALostNameIsReplacedAndCanBeChanged) {
    auto damaged = activities->DuplicateActivity(activities->GetCustomController());
    // This file contains the name, while the other metadata is in a file of its own. Renaming has
    // to work although the old text cannot be read.
    Engine::ReplaceFile(Own(damaged) / "metadata.json", "{\"name\":");
    damaged.SetName("Robot");
    EXPECT_EQ(damaged.GetName(), "Robot");
    std::filesystem::remove(Own(damaged) / "metadata.json");
    StartAnew();
    // With the file gone, the name cannot be recovered, but the replacement must be one that a
    // user could have typed.
    EXPECT_EQ(ActivityNameUtility::ValidateActivityName(damaged.GetName()),
              ActivityNameUtility::ValidationResult::Success);
}

// Ready-made activities that did not fit on a full disk must be added when there is room.
TEST_F(ActivityStore, ReadyMadeActivitiesComeWhenThereIsRoom) {
    auto all = activities->GetActivities().size();
    std::filesystem::remove_all(folder / "data/PredefinedActivities");
    std::optional<Activity> played;
    {
        // The limit lets some of the ready-made activities through but not all, which the two
        // checks below make sure of.
        FullDisk full(6000);
        StartAnew();
        auto whole = activities->GetActivities();
        ASSERT_FALSE(whole.empty());
        EXPECT_LT(whole.size(), all) << "activities that were only copied in part must not be listed";
        for (auto& activity : whole)
            EXPECT_NO_THROW(activity.GetInternalQbeProjectHandle());
        // Changed while the others are still missing, to show later that adding them leaves this
        // one alone.
        played = whole.back();
        played->SetName("Changed");
    }
    EXPECT_THAT(std::exchange(errors, {}), testing::Each(testing::HasSubstr("File too large")));
    // There is no new start here. Listing the activities is enough to add the missing ones.
    EXPECT_EQ(activities->GetActivities().size(), all);
    EXPECT_EQ(played->GetName(), "Changed") << "copying the missing activities must not reset the others";
}

TEST_F(ActivityStore, WhatTheDiskRefusedCountsUntilThereIsRoom) {
    auto activity = activities->DuplicateActivity(activities->GetCustomController());
    auto& directory = *activity.GetActivityDirectory();
    WidgetConfiguration horn;
    horn.WidgetName = "Horn";
    auto widget = Common::Guid::New();
    {
        FullDisk full;
        // The change is reported as failed but stays in memory, so the user goes on with the new
        // level and widget until they can be stored.
        EXPECT_ANY_THROW(activity.SetExpertiseLevel(ExpertiseLevel::Advanced));
        EXPECT_ANY_THROW(directory.SaveWidgetConfiguration(widget, horn));
        EXPECT_EQ(activity.GetExpertiseLevel(), ExpertiseLevel::Advanced);
        EXPECT_EQ(directory.LoadWidgetConfiguration(widget), horn);
    }
    // There is nothing new to save, but the call also writes what was refused before.
    directory.SaveTexts({});
    // A second object for the same folder knows nothing of the changes kept in memory, so it shows
    // what has really reached the disk.
    ActivityDirectory onDisk(directory.Path());
    EXPECT_EQ(onDisk.LoadActivityMetaData().ExpertiseLevel, ExpertiseLevel::Advanced);
    EXPECT_EQ(onDisk.LoadWidgetConfiguration(widget), horn);
}

} // namespace
