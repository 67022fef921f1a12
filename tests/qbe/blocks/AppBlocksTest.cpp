/*
 * Runs small programs whose blocks act on the app around them: the colour of a block, the
 * language, and old widgets that no longer do anything. Listeners add what they hear to the text
 * of the program with `Say`, and the tests compare that text frame by frame, with ` | ` between
 * two frames. Culture and known cultures are global, so the language test resets both at its end.
 */
#include "CoreBlockRun.h"
#include "engine/services/Culture.h"
#include "tests/foundation/LogRecorder.h"

using namespace Programming;

namespace {

TEST(AppBlocks, ColourTheBlockAroundThem) {
    CoreBlockRun run;
    run.Define("Red", "Start SetBlockColor(100, 50, 0) Pause(1) SetBlockColor(120, -5, 0)");
    auto connection = BlockEvents::Instance().SignalColorChanged.Connect([&](InstructionBlock& block, auto color) {
        EXPECT_EQ(&block, &run.Find("Red"));
        run.Say(color ? std::to_string(int(color->r * 255)) + "," + std::to_string(int(color->g * 255)) : "none");
    });
    // Inputs are percentages held between 0 and 100: 50 gives int(127.5) = 127, 120 gives 255 and
    // -5 gives 0. The `none` comes when Red ends, and the SetBlockColor outside Red signals
    // nothing.
    EXPECT_EQ(run.Trace("Start Red SetBlockColor(1, 1, 1)"), "255,127 | 255,0 none |");
}

TEST(AppBlocks, SetTheLanguage) {
    struct : Engine::Cultures {
        std::optional<Engine::Culture> Find(int identifier) const override {
            return identifier == 1031 ? std::optional(Engine::Culture{"de-DE", "de", "Deutsch", 1031}) : std::nullopt;
        }
    } cultures;
    Engine::Cultures::SetKnown(&cultures);
    CoreBlockRun run;
    LogRecorder log;
    auto facade = SetLanguageInstruction::OnLanguageSet.Connect([&](auto& culture) { run.Say(culture.name); });
    EXPECT_EQ(run.Trace("Start SetLanguage(1031) SetLanguage(-1) Say(1)"), "de-DE 1 | |");
    EXPECT_EQ(Engine::Culture::Current().name, "de-DE");
    EXPECT_EQ(log.Count("DEBUG Error in setting culture code: No culture has the number -1"), 1);
    Engine::Culture::Current() = {};
    Engine::Cultures::SetKnown(nullptr);
}

TEST(AppBlocks, OfOldWidgetsDoNothing) {
    CoreBlockRun run;
    LogRecorder log;
    EXPECT_EQ(run.Trace("Start ShowButton Say(PlusOperator(SliderInput, 1))"), "1 | |");
    EXPECT_EQ(log.Count("WARN Executing deprecated instruction block"), 1);
    EXPECT_EQ(log.Count("WARN Getting value from deprecated reporter block"), 1);
}

} // namespace
