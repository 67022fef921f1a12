/*
 * Defines custom blocks that nest one another, offers them with plain blocks and strip heads as
 * material for programs, and puts it all to work in LeaveNothingBehind(2000). Definitions come
 * first, because the palettes and the hub program refer to them by name. Meanwhile a status
 * listener stops, starts and throws at fixed intervals.
 */
#include "RandomPrograms.h"

using namespace Programming;

namespace {

TEST(Programs, LeaveNothingBehind) {
    RandomPrograms<> play;
    PCompositeBlockDefinition record;
    play.run.Define("Hurried", "Start Pause(1); Start Pause(2) Say(1); When(1) Hold(1)");
    play.run.Define("Nested", "Start Hurried Hurried Finish; Start Hold(1)");
    // The record is reused: one inner sequence holds for the three blocks that contain
    // StripParameter-1, and the trigger below sets it back to zero.
    record.numberOfInnerSequences = 1;
    play.run.Define("Given", "Start Both[StripParameter-1 | Pause(1) StripParameter-1] Hurried", record);
    play.run.Define("Limited", "Start Both[StripParameter-1 | Pause(2) Finish]", record);
    play.run.Define("Beside", "Start Pause(3); When(1) StripParameter-1", record);
    record.blockType = BlockType::Trigger;
    record.numberOfInnerSequences = 0;
    play.run.Define("WhenInside", "When(Flag(1)) Nested; WhenAgain(Flag(2)) Pause(2) Nested", record);
    play.StripHeads = {"Start",         "Start",         "EventStart(1)",
                       "EventStart(2)", "When(Flag(1))", "WhenAgain(Flag(2))",
                       "When(Failing)", "WhenInside"};
    play.Blocks = {"Say(1)",    "Pause(1)", "Pause(3)",     "Hold(1)",        "Signal(1)",      "Signal(2)", "Alone",
                   "Finish",    "Fail",     "Say(Failing)", "Until(Flag(2))", "Until(Failing)", "Hurried",   "Nested",
                   "Both[_|_]", "Again[_]", "Given[_]",     "Limited[_]",     "Beside[_]"};
    PProgram program;
    program.initialization = {"Hurried"};
    program.backdrops = {"Nested", "Hurried"};
    play.run.Manager.SetupPreExecution(program);
    // Simulates an app that sometimes starts or stops programs inside this callback, and sometimes throws.
    auto status = play.run.Runner.ExecutionStatusChanged.Connect([&, heard = 0](Execution&, bool) mutable {
        // Counting comes before the throw, so a failing call counts too. The divisors are distinct
        // primes and seldom meet: a stop and a start first share call 1147, which is 31 * 37.
        ++heard;
        if (heard % 31 == 0)
            play.run.Manager.GlobalStop();
        if (heard % 37 == 0)
            play.run.Manager.GlobalStart();
        if (heard % 41 == 0)
            throw std::runtime_error("a failing listener");
    });
    play.LeaveNothingBehind(2000);
}

} // namespace
