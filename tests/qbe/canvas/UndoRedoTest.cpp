/*
 * Changes the canvas through fingers, buttons and interactions, then compares program, strip
 * positions and stack sizes before the change, after it, after undo and after redo. The listener
 * on the stack sizes keeps the last report as text, undo before redo, so "1 1" means one step each
 * way. Loading a program is not a step, which lets each test start from a known canvas. Some tests
 * replace functions of the shared `CanvasContent`, and the fixture puts them back.
 */
#include "CanvasTest.h"

#include "qbe/canvas/ProgrammingCanvasView.h"
#include "qbe/canvas/undo/UndoRedoListener.h"
#include "qbe/views/CanvasLinks.h"
#include "qbe/views/inputs/LiteralInput.h"

using namespace Programming;

namespace {

class UndoRedoTest : public CanvasTest {
protected:
    UndoRedoListener& steps = *UndoRedoListener::Instance;
    CanvasContent& content = CanvasContent::Current();
    CanvasContent links = content; // a copy, from which `TearDown` restores `content`
    std::string counts;
    // Declared after `counts`, so that it is destroyed before the string that its listener writes
    // to.
    Engine::Connection counting = steps.OnStackSizesChanged.Connect(
        [this](std::size_t undo, std::size_t redo) { counts = std::to_string(undo) + " " + std::to_string(redo); });

    void TearDown() override {
        // The functions that tests put into `content` refer to local variables of the test body,
        // which are gone by now. They must be replaced before the base class tears down and might
        // call them.
        content = links;
        CanvasTest::TearDown();
    }

    // Returns the program and the positions of its strips, in z-order from the bottom.
    std::string State() const {
        // The map sorts by sibling index, so two states also differ when the same strips lie in
        // the same places but overlap in another order.
        std::map<std::size_t, std::string> places;
        for (auto& start : GetSequences(*SnapBlockManager::Instance))
            places[start->View->RootObject()->SiblingIndex()] = At(PlaceOf(*start));
        auto state = Program();
        for (auto& [depth, place] : places)
            state += ", " + place;
        return state;
    }
    void DragAway(std::string_view typeName) { Drag(HandleOf(typeName), HandleOf(typeName) + Vector2{1, -3}); }
    // Setting an interaction replaces the current one, and setting null ends it, which is all that
    // `End` does.
    static void Begin(std::shared_ptr<InteractionLifespan> interaction) {
        InteractionLifespan::SetInteraction(std::move(interaction));
    }
    static void End() { Begin(nullptr); }
    static void EnterDuplication() { Begin(std::make_shared<DuplicationInteraction>(nullptr, nullptr)); }
    static LiteralInput& Field() { return *Find("WaitForTime").View->RootObject()->FindInChildren<LiteralInput>(); }
    static void OpenPicker() { Begin(std::make_shared<InputAdornerInteractionLifespan>(Field(), ValueFlavour::Plain)); }
    // Relies on the button for a new lane being the last one found below the block.
    static void PressAddLane() {
        Find("SwitchCase").View->RootObject()->FindAllInChildren<Engine::Button>().back()->Clicked();
    }
    void PullFromPalette(Vector2 to) {
        // The finger must be down before the block is created, because the block is dragged by the
        // newest finger.
        Down({3, -5});
        CreateCodingBlockWithDrag(*pointers.Fingers().back(),
                                  BlockDefinitionManager::Instance->GetBlockDefinition("TimerRead"));
        Move(to);
        Up(to);
    }
};

// A drop zone that covers everything left of x = -6. It deletes the blocks.
struct Bin final : AbstractBlockDropZone {
    // Set to false, the zone still covers its area but declines the blocks, so they stay where
    // they were let go.
    bool accepts = true;

    int DropZonePriority() const override { return 1; }
    bool IsOverDropZone(Engine::Vector2 at) override { return at.x < -6; }
    bool WillAccept(const Blocks&) override { return accepts; }
    void HandleDrop(const Blocks& blocks, Engine::Pointer&) override {
        for (auto& block : blocks)
            block->View->DeleteBlock();
        // The zone closes itself after a drop, so whoever keeps a reference has to check it before
        // closing the zone again.
        CloseDropZone();
    }
};

// Each case names a change and the number of steps it must leave. The test undoes that many steps
// to reach the first state and redoes them to reach the last, so a case with 2 reports "2 0", then
// "0 2".
TEST_F(UndoRedoTest, WhatChangesTheCanvasIsOneStep) {
    const Vector2 overBin{-7, 2}, free{3, -4};
    Engine::Ref<Bin> bin;
    const std::tuple<const char*, int, std::function<void()>> cases[]{
        {"a drag", 1, [&] { DragAway("WaitForTime"); }},
        {"a drag into a bin", 1, [&] { Drag(HandleOf("WaitForTime"), overBin); }},
        {"a new block", 1, [&] { PullFromPalette(free); }},
        {"a new block that is thrown away", 0, [&] { PullFromPalette(overBin); }},
        {"a new block that the bin declines", 1,
         [&] {
             bin->accepts = false;
             PullFromPalette(overBin);
         }},
        {"an open picker", 0, [&] { OpenPicker(), End(); }},
        {"a picked value", 1, [&] { OpenPicker(), Field().SetValue(5), End(); }},
        {"the large library", 1, [&] { Begin(std::make_shared<BigLibLifespan>()), End(); }},
        {"an unused duplication", 0, [&] { EnterDuplication(), End(); }},
        {"a tapped strip's copy", 1, [&] { EnterDuplication(), Tap(HandleOf("WaitForTime")); }},
        {"a dragged strip's copy", 1, [&] { EnterDuplication(), DragAway("WaitForTime"); }},
        {"a copy whose listener wants another", 1,
         [&] {
             // The listener starts another duplication while the first copy is being reported.
             // That one stays unused and must not add a second step.
             auto again = steps.OnStackSizesChanged.Connect([](auto, auto) { EnterDuplication(); });
             EnterDuplication(), DragAway("WaitForTime");
         }},
        {"a copy and its next drag", 2,
         [&] { EnterDuplication(), DragAway("WaitForTime"), Frames(15), DragAway("SwitchCase"); }},
        {"panning", 0,
         [&] {
             Drag(free, free + Vector2{1, 1});
         }},
        {"a new lane", 1, [&] { PressAddLane(); }},
        {"a new lane while another finger drags", 1,
         [&] {
             Down(HandleOf("WaitForTime"));
             Move(free);
             PressAddLane();
             Up(free);
         }},
        {"a new lane while a picker is open", 1, [&] { OpenPicker(), Field().SetValue(5), PressAddLane(), End(); }},
    };
    for (auto& [what, expected, change] : cases) {
        SCOPED_TRACE(what);
        // Steps of the previous case would be counted in this one, so the stacks are emptied
        // first.
        steps.ClearStacks();
        steps.ChangeStacks("");
        bin = ProgrammingCanvasPropertyManager::Instance->GetObject().AddChild("Bin").Add<Bin>();
        // The panning case moves the camera, and the fixed positions in the cases need it at the
        // origin.
        camera->SetCurrentPosition({});
        Load("Start WaitForTime(1) End; SwitchCase(0 | 1)[|End]");
        auto before = State();
        change();
        // Lets work that waits for the next frames finish, so that `after` is the settled state
        // that redo must restore.
        Frames(2);
        auto after = State();
        EXPECT_EQ(counts, std::to_string(expected) + " 0");
        EXPECT_EQ(steps.HasCanvasChanged(), expected > 0);
        for (int i = 0; i < expected; ++i)
            steps.Undo();
        EXPECT_EQ(State(), before);
        EXPECT_EQ(counts, "0 " + std::to_string(expected));
        for (int i = 0; i < expected; ++i)
            steps.Redo();
        EXPECT_EQ(State(), after);
        if (bin)
            bin->CloseDropZone();
    }
}

TEST_F(UndoRedoTest, EachCanvasHasItsOwnSteps) {
    Load("Start WaitForTime(1) End");
    steps.ChangeStacks("");
    DragAway("End");
    DragAway("WaitForTime");
    // Two drags give "2 0", and one undo makes it "1 1". The other canvas starts with "0 0", and
    // switching back finds "1 1" again.
    steps.Undo();
    EXPECT_EQ(counts, "1 1");
    steps.ChangeStacks("Own");
    EXPECT_EQ(counts, "0 0");
    steps.ChangeStacks("");
    EXPECT_EQ(counts, "1 1");
    Frames(15);
    // A new change after an undo discards what could be redone: "1 1" becomes "2 0", not "2 1".
    DragAway("WaitForTime");
    EXPECT_EQ(counts, "2 0");
    auto program = Program();
    steps.ClearStacks();
    steps.Undo();
    EXPECT_EQ(Program(), program) << "undo must do nothing after the steps were cleared";
}

TEST_F(UndoRedoTest, AChangeThatIsUnderWayIsNotForgotten) {
    Load("WaitForTime(1)");
    OpenPicker();
    EXPECT_FALSE(steps.HasCanvasChanged());
    // The picker stays open, so no step has been completed yet, but the new value must already
    // count as a change.
    Field().SetValue(5);
    EXPECT_TRUE(steps.HasCanvasChanged());
}

TEST_F(UndoRedoTest, GoesNowhereWhileSomethingGoesOnAndStopsWhatRuns) {
    std::string heard;
    // This is a reference to the shared function, not a copy. `TearDown` does not restore it, so
    // the test replaces it at the end, before `heard` goes out of scope.
    auto& play = CanvasLinks::Current().PlayInteractionSound;
    play = [&](std::string_view clip) { heard += std::string(clip) + " "; };
    Load("Start End");
    DragAway("End");
    heard.clear();
    // While a drag is under way, undo must leave the program in two strips.
    Begin(std::make_shared<BlockDragInteraction>());
    steps.Undo();
    EXPECT_EQ(Program(), "Start; End");
    End();
    steps.Undo();

    heard.clear();
    camera->ZoomInSteps(1);
    auto zoom = camera->CurrentZoom();
    // Returning true stands for a program that was running. The undo is expected to play its own
    // clip, then `Interrupt`, and to save once.
    content.FullStop = [] { return true; };
    int saved = 0;
    content.SaveCanvas = [&] { ++saved; };
    steps.Undo();
    EXPECT_EQ(Program(), "Start End");
    EXPECT_EQ(heard, "ui_undo Interrupt ");
    EXPECT_EQ(camera->CurrentZoom(), zoom + 1);
    EXPECT_EQ(saved, 1);
    play = [](std::string_view) {};
}

TEST_F(UndoRedoTest, AStepThatCannotBeReadIsPassedOverAndOthersFollow) {
    Load("Start WaitForTime(1) End");
    DragAway("End");
    DragAway("WaitForTime");
    auto damaged = 1;
    // `load` takes the previous function before it is overwritten. The counter drops with each
    // call, so with `damaged` at 1 the first step gets half of its JSON and later ones get all of
    // it.
    content.LoadCanvas = [&, load = content.LoadCanvas](const std::string& json, const std::string& block) {
        load(damaged-- > 0 ? json.substr(0, json.size() / 2) : json, block);
    };
    auto fail = [] { throw std::runtime_error("broken"); };
    content.SaveCanvas = content.RunAllBlockVisitors = fail;
    // The comma gives the lambda the `bool` result that is needed here, though `fail` throws
    // before it is reached.
    content.FullStop = [=] { return fail(), false; };
    // Of two steps, the newer is unreadable and is dropped. The older one is restored in the same
    // call, so the counts go from "2 0" to "0 1", not "1 1".
    steps.Undo();
    EXPECT_EQ(Program(), "Start WaitForTime(1) End");
    EXPECT_EQ(counts, "0 1");
    damaged = 1;
    // The only step left to redo is unreadable too. It is dropped, nothing follows it, and the
    // program stays as it is.
    steps.Redo();
    EXPECT_EQ(Program(), "Start WaitForTime(1) End");
    EXPECT_EQ(counts, "0 0");
    Frames(15);
    // Steps must still be recorded and undone while saving, visiting and stopping all throw.
    DragAway("End");
    steps.Undo();
    EXPECT_EQ(Program(), "Start WaitForTime(1) End");
    EXPECT_THAT(std::exchange(errors, {}), testing::Each("std::runtime_error: broken"));
}

} // namespace
