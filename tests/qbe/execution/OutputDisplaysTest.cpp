/*
 * Checks the displays that show the current value of a reporter lying loose on the canvas. Each
 * frame reads the loose reporters and passes their values on, and the tests compare the last text
 * that a display received.
 */
#include "ProgramRun.h"
#include "tests/foundation/LogRecorder.h"

using namespace Programming;

namespace {

// Keeps only the last call as text, so a value replaces "on".
struct Display final : Engine::Trackable, IInternalOutputDisplay {
    std::string Text = "off";
    void SetSuspended(bool) override {}
    void SetEnabled(bool enabled) override { Text = enabled ? "on" : "off"; }
    void SetDisplayedValue(const Value& value, ParameterValueType, ValueFlavour flavour) override {
        Text = TestBlocks::TextOf(value) + " " + ToText(flavour);
    }
};

TEST(OutputDisplays, ShowWhatLooseReportersRead) {
    ProgramRun run;
    auto show = [&](std::string_view text, Display& display) {
        auto block = std::dynamic_pointer_cast<DataBlock>(ProgramText::Read(text).at(0));
        run.Canvas.Show(*block);
        block->OutputDisplay = display;
        return block;
    };
    Display speed, truth, inner, gone;
    show("TachoMotorGetSpeed(0)", speed);
    auto sum = show("Sum(1, 0)", inner);
    show("Flag(1)", truth);
    show("Sum(0, 0)", gone)->View->DeleteBlock();
    run.Frames(1);
    EXPECT_EQ(truth.Text, "false Plain");
    EXPECT_EQ(inner.Text, "1 Plain");
    EXPECT_EQ(gone.Text, "off");
    run.Flags = {1};
    auto outer = ProgramText::Read("Sum(2, 3)").at(0);
    run.Canvas.Show(*outer);
    // As an input of `outer`, the sum is no longer loose, so its display is switched off.
    SnapSystemFacade::AttachSnapPoint(*sum->GetTopSnapPoint(), *outer->GetSnapPointByName("parameter_0"));
    run.Frames(1);
    EXPECT_EQ(truth.Text, "true Plain");
    EXPECT_EQ(inner.Text, "off");

    LogRecorder log;
    Display failing;
    auto block = show("Failing", failing);
    run.Frames(2);
    // The failing reporter is read again in each frame and logs an error each time, here 2 for 2
    // frames.
    EXPECT_EQ(std::ranges::count_if(log.records, [](auto& r) { return r.starts_with("ERROR Exception in Up"); }), 2);
    block->View->DeleteBlock();
    run.Flags = {};
    run.Frames(1);
    EXPECT_EQ(truth.Text, "false Plain");
}

TEST(OutputDisplays, SurviveReportersThatHoldThemselves) {
    ProgramRun run;
    PCompositeBlockDefinition record;
    record.blockType = BlockType::Reporter;
    record.outputType = PDataType::Dec;
    // `Self` contains itself, and each level adds 1 to what the level inside returns. The expected
    // 98 shows that the nesting is cut off at a finite depth instead of going on until the stack
    // overflows.
    run.Define("Self", "Sum(1, Self)", record);
    Display display;
    auto block = std::dynamic_pointer_cast<DataBlock>(ProgramText::Read("Self").at(0));
    run.Canvas.Show(*block);
    block->OutputDisplay = display;
    run.Frames(2);
    EXPECT_EQ(display.Text, "98 Plain");
}

} // namespace
