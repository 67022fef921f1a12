#pragma once

#include "ProgramRun.h"
#include "tests/engine/RandomPlay.h"

#include <gtest/gtest.h>

#include <random>

namespace Programming {

// Builds random programs, and changes, starts, stops and deletes them while they run. A stop must leave nothing behind.
template <class Run = ProgramRun>
class RandomPrograms {
public:
    Run run;

    // The blocks to choose from, as text. Each "_" is replaced by random blocks. A "!" marks a block that no other
    // block can follow, such as an endless loop.
    std::vector<const char*> StripHeads, Blocks;

    int FramesPerStep = 1;
    // `ActOutside` changes something that programs use, for example disconnects a hub. `LeftOutside` returns what still
    // runs after a stop, for example a motor, or an empty text.
    std::function<void(std::mt19937& random)> ActOutside = [](auto&) {};
    std::function<std::string()> LeftOutside = [] { return std::string(); };
    // For programs that end by themselves: the number of frames after which they must have ended.
    int FramesToEnd = 0;

    void LeaveNothingBehind(int programs) {
        int said = 0;
        for (int program = 0; program < programs; ++program) {
            for (int step = 0; step < 12; ++step) {
                Act();
                ActOutside(random);
                said += run.Frames(FramesPerStep).find_first_not_of(" |") != std::string::npos;
            }
            ASSERT_EQ(Leftovers(), "") << "program " << program;
        }
        EXPECT_GT(said, programs / 20);
    }

private:
    bool OneOf(int count) { return random() % static_cast<unsigned>(count) == 0; }

    const char* Pick(const std::vector<const char*>& words) { return words[random() % words.size()]; }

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
            made.push_back(run.Write(Pick(StripHeads) + Lane(0)).weak_from_this());
            break;
        default:
            if (auto& views = run.Canvas.Views(); !views.empty())
                ActOn(views[random() % views.size()]->SnapBlock());
        }
    }

    // Stops the program and returns what it has left behind, or an empty text.
    std::string Leftovers() {
        for (int frame = 0; frame < FramesToEnd && run.Runner.RootScope()->IsExecuting(); ++frame)
            run.Frames(1);
        if (FramesToEnd > 0 && run.Runner.RootScope()->IsExecuting())
            return "a block that waits for ever";
        run.Manager.GlobalStop();
        if (run.Runner.RootScope()->IsExecuting())
            return "a thread";
        if (run.Dispatcher.Count() > 0)
            return "a wait";
        run.Canvas.World.DeleteAllSnapBlocks();
        if (!std::ranges::all_of(made, [](auto& block) { return block.expired(); }))
            return "a block";
        made.clear();
        return LeftOutside();
    }

    std::string Lane(int depth) {
        std::string text;
        for (auto count = random() % 5; count > 0; --count) {
            text += " ";
            for (char c : std::string_view(Pick(Blocks)))
                if (c == '!')
                    return text;
                else if (c != '_')
                    text += c;
                else if (depth < 3)
                    text += Lane(depth + 1);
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

    // Deletes the blocks, or drops them in a random place where they fit.
    void Move(const PickedUpBlocks& picked) {
        auto places = run.Canvas.PlacesFor(picked);
        if (OneOf(3))
            HeadlessCanvas::Delete(picked);
        else if (!places.empty())
            run.Canvas.Drop(places[random() % places.size()]);
    }

    RandomPlay random{20262};
    std::vector<std::weak_ptr<Engine::SelfHolding>> made;
};

} // namespace Programming
