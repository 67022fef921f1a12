/*
 * Checks settings that come from a shipped configuration, from stored preferences or from built-in
 * defaults, and the text and number forms of a few small value types. The fixture installs its own
 * preferences as the current ones, so that options and features read and write there. A feature
 * manager has to be initialized before it is asked, and initializing it again plays the part of a
 * new start.
 */
#include "engine/core/Guard.h"
#include "engine/services/Preferences.h"
#include "qbe/records/FacadeValues.h"
#include "qbe/records/FeatureManager.h"
#include "qbe/records/PlayerOptions.h"
#include "tests/foundation/Folders.h"
#include "tests/foundation/LogRecorder.h"

using namespace Programming;

namespace {

class SettingsTest : public FoldersTest {
protected:
    Engine::Preferences preferences;

    SettingsTest() { Engine::Preferences::SetCurrent(&preferences); }
    // This body runs before the preferences member is destroyed, so the global pointer is cleared
    // while it is still valid. The debug flag is global too and would otherwise leak into later
    // tests.
    ~SettingsTest() override {
        Engine::Preferences::SetCurrent(nullptr);
        Engine::SetDebugBuild(false);
    }
};

TEST_F(SettingsTest, AFeatureIsOnUpToItsMode) {
    struct Case {
        const char* packagedMode;
        std::vector<Feature> on;
    };
    using enum Feature;
    for (auto& [packagedMode, on] :
         {Case{"None",
               {FrameCounter, IgnoreModelBlockEditPaletteSetting, DebugZoom, LibraryBlockEditing, ResourceCount,
                ConnectToAllTypesOfDevices, UpgradeBlocks, EnableDevelopmentEnumOptions, CommentBlocks}},
          Case{"Daily", {FrameCounter, EnableDevelopmentEnumOptions}}, Case{nullptr, {EnableDevelopmentEnumOptions}}}) {
        // All cases share one package folder. The case without a mode must therefore delete the
        // configuration that the case before it shipped.
        if (packagedMode)
            Ship("FeatureManagerConfig", R"({"defaultActiveMode": ")" + std::string(packagedMode) + R"("})");
        else
            std::filesystem::remove(package / "FeatureManagerConfig");
        FeatureManager features;
        features.Initialize(nullptr);
        std::vector<Feature> found;
        // Features are collected in numeric order, so the expected lists must follow the order of
        // the enumeration. A feature added behind OnlyOneDevice would not be looked at until this
        // bound is moved.
        for (int feature = 0; feature <= static_cast<int>(OnlyOneDevice); ++feature)
            if (features.FeatureIsEnabled(static_cast<Feature>(feature)))
                found.push_back(static_cast<Feature>(feature));
        EXPECT_EQ(found, on) << ToText(features.ActiveMode());
    }
}

TEST_F(SettingsTest, AFeatureThatIsSwitchedLastsUntilTheNextStart) {
    // This has to come before Initialize, which picks the active mode. No configuration is shipped
    // here, so the debug build leads to Development.
    Engine::SetDebugBuild(true);
    FeatureManager features;
    features.Initialize(nullptr);
    EXPECT_EQ(features.ActiveMode(), Mode::Development);
    EXPECT_FALSE(features.FeatureIsEnabled(Feature::OnlyOneDevice));

    std::vector<std::pair<Feature, bool>> events;
    features.OnFeatureToggled.Add([&](Feature feature, bool on) { events.emplace_back(feature, on); });
    features.Enable(Feature::OnlyOneDevice, Mode::Development);
    // Listeners hear the feature go off before it goes on, even though it was off already.
    EXPECT_EQ(events, (decltype(events){{Feature::OnlyOneDevice, false}, {Feature::OnlyOneDevice, true}}));
    EXPECT_EQ(preferences.GetInteger("feature.OnlyOneDevice.None"), 1);
    EXPECT_EQ(preferences.GetInteger("feature.OnlyOneDevice.Development"), 1);
    EXPECT_FALSE(preferences.Has("feature.OnlyOneDevice.Daily"));

    // The active mode is still Development, so a feature that is enabled up to None counts as off.
    features.Enable(Feature::CommentBlocks, Mode::None);
    EXPECT_FALSE(features.FeatureIsEnabled(Feature::CommentBlocks));
    features.Initialize(nullptr);
    EXPECT_TRUE(features.FeatureIsEnabled(Feature::CommentBlocks));
    // The feature is off again although values for it were stored above.
    EXPECT_FALSE(features.FeatureIsEnabled(Feature::OnlyOneDevice));
}

TEST_F(SettingsTest, AnOptionIsStoredOnceItIsChosen) {
    Option option("Keypad", "False");
    EXPECT_FALSE(option.BoolValue());
    // Choosing the value that already holds by default writes nothing. The key appears once the
    // value differs.
    option.SetBoolValue(false);
    EXPECT_FALSE(preferences.Has("QBEOptionKeypad"));
    option.SetBoolValue(true);
    EXPECT_EQ(preferences.GetText("QBEOptionKeypad"), "True");
    EXPECT_TRUE(Option("Keypad", "False").BoolValue());

    struct Case {
        const char* stored;
        bool truth;
        int number;
    };
    // Text is read leniently: surrounding spaces and case do not matter for a truth value. A
    // number that does not fit into an int, such as 99999999999, gives 0 just like text that is no
    // number.
    for (auto [stored, truth, number] :
         {Case{" true ", true, 0}, {"-12", false, -12}, {"99999999999", false, 0}, {"yes", false, 0}}) {
        preferences.SetText("QBEOptionKeypad", stored);
        Option read("Keypad", "False");
        EXPECT_EQ(read.BoolValue(), truth) << stored;
        EXPECT_EQ(read.IntegerValue(), number) << stored;
    }
}

TEST(FacadeValues, SayWhatTheyHold) {
    ValueChangedResponse refused{120.0f, 100, false};
    EXPECT_EQ(ToText(refused),
              "ValueChangedResponse { UnvalidatedValue = 120, ValiddatedValue = 100, Success = False }");
    EXPECT_EQ(ColorParameterValueLook(255, 128, 0).Color, (Engine::Color{1, 128 / 255.0f, 0, 1}));

    LogRecorder log;
    EXPECT_EQ(ToInteger(PaletteLevel::Level_3), 3);
    // A level outside the enumeration falls back to 0, which switches the filter off, and logs an
    // error instead of throwing.
    EXPECT_EQ(ToInteger(static_cast<PaletteLevel>(7)), 0);
    EXPECT_EQ(log.Count("ERROR Trying to set palette filter level to an invalid value: 7 disable filter for palette"),
              1);
}

} // namespace
