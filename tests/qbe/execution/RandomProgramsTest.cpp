#include "ProgramRun.h"

#include <random>

using namespace Programming;

namespace {

// Whatever a child builds, starts, stops and deletes while it runs.
class Play {
public:
    ProgramRun run;

    explicit Play(unsigned seed) : random(seed) {
        PCompositeBlockDefinition record;
        run.Define("Hurried", "Start Pause(1); Start Pause(2) Say(1); When(1) Again[Pause(1)]");
        run.Define("Nested", "Start Hurried Hurried Finish; Start Hold(1)");
        record.numberOfInnerSequences = 1;
        run.Define("Given", "Start Both[StripParameter-1 | Pause(1) StripParameter-1] Hurried", record);
        record.blockType = BlockType::Trigger;
        record.numberOfInnerSequences = 0;
        run.Define("WhenInside", "When(Flag(1)) Nested; WhenAgain(Flag(2)) Pause(2) Nested", record);
    }

    bool OneOf(int count) { return random() % static_cast<unsigned>(count) == 0; }

    std::string Strip() {
        std::string text = Pick({"Start", "Start", "EventStart(1)", "EventStart(2)", "When(Flag(1))",
                                 "WhenAgain(Flag(2))", "When(Failing)", "WhenInside"});
        return text + Lane(0);
    }

    void Act() {
        auto& manager = run.Manager;
        switch (random() % 12) {
        case 0:
            manager.GlobalStart();
            break;
        case 1:
            manager.GlobalStop();
            break;
        case 2:
            manager.ResetCalibrationState();
            break;
        case 3:
        case 4:
            run.Flags = OneOf(2) ? std::set{1} : OneOf(2) ? std::set{2} : std::set{1, 2};
            break;
        case 5:
        case 6:
            made.push_back(run.Write(Strip()).weak_from_this());
            break;
        default:
            if (auto& views = run.Canvas.Views(); !views.empty())
                ActOn(views[random() % views.size()]->SnapBlock());
        }
    }

    // What a stop leaves behind.
    std::string Leftovers() {
        run.Manager.GlobalStop();
        if (run.Runner.RootScope()->IsExecuting())
            return "a thread";
        if (run.Dispatcher.Count() > 0)
            return "a wait";
        run.Canvas.World.DeleteAllSnapBlocks();
        if (!std::ranges::all_of(made, [](auto& block) { return block.expired(); }))
            return "a block";
        made.clear();
        return "";
    }

private:
    std::string Pick(std::initializer_list<const char*> words) { return words.begin()[random() % words.size()]; }

    std::string Lane(int depth) {
        std::string text;
        for (auto count = random() % 5; count > 0; --count) {
            text += " " + Pick({"Say(1)", "Pause(1)", "Pause(3)", "Hold(1)", "Signal(1)", "Signal(2)", "Alone",
                                "Finish", "Fail", "Say(Failing)", "Until(Flag(2))", "Until(Failing)", "Hurried",
                                "Nested", "Both", "Again", "Given"});
            if (text.ends_with("Both"))
                text += "[" + (depth < 3 ? Lane(depth + 1) + "|" + Lane(depth + 1) : "") + "]";
            else if (text.ends_with("Again") || text.ends_with("Given"))
                text += "[" + (depth < 3 ? Lane(depth + 1) : "") + "]";
        }
        return text;
    }

    void ActOn(ISnapBlock& block) {
        auto instruction = dynamic_cast<InstructionBlock*>(&block);
        if (instruction && !block.AnchorSnapPoint)
            if (dynamic_cast<TriggerBlockDefinition*>(instruction->Definition().get()))
                run.Manager.ToggleTriggerThread(*instruction);
            else
                run.Manager.StartRootExecutionThread(*instruction);
        else
            Move(SnapModelLogic::PickUp(block));
    }

    // To the bin, to another place or to nowhere.
    void Move(const PickedUpBlocks& picked) {
        auto places = run.Canvas.PlacesFor(picked);
        if (OneOf(3))
            HeadlessCanvas::Delete(picked);
        else if (!places.empty())
            run.Canvas.Drop(places[random() % places.size()]);
    }

    std::mt19937 random;
    std::vector<std::weak_ptr<Engine::SelfHolding>> made;
};

TEST(RandomPrograms, LeaveNothingBehind) {
    constexpr unsigned seed = 20262;
    SCOPED_TRACE("seed " + std::to_string(seed));
    Play play(seed);
    int said = 0;
    for (int program = 0; program < 2000; ++program) {
        for (int step = 0; step < 12; ++step) {
            play.Act();
            said += !play.run.Frames(1).empty();
        }
        ASSERT_EQ(play.Leftovers(), "") << "program " << program;
    }
    EXPECT_GT(said, 1000);
}

} // namespace
