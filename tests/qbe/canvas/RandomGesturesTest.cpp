/*
 * Plays ten thousand random gestures on the canvas while listeners fail and interactions end at
 * random, and checks that the blocks stay consistent. A gesture draws its choices with Below and
 * reports touches as a real finger would, and `fingers` remembers which of them are down. After
 * every 50 steps all fingers are lifted, FindFault examines the blocks, and after every second
 * check an undo and a redo must lead back to the same program. One generator with a fixed seed
 * feeds everything, so one more or one fewer draw changes all that follows.
 */
#include "CanvasTest.h"

#include "foundation/util/Json.h"
#include "qbe/canvas/ProgrammingCanvasView.h"
#include "qbe/canvas/undo/UndoRedoListener.h"
#include "qbe/model/BlockEvents.h"
#include "tests/engine/RandomPlay.h"

using namespace Programming;
using Engine::DeviceInput;

namespace {

// Touches the canvas at random with up to three fingers. `FindFault` then checks the blocks.
class RandomGestures : public CanvasTest {
public:
    RandomPlay random{20261};
    // The fingers that are down, with their last positions in pixels. A finger that is not in the
    // map is up.
    std::map<int, Vector2> fingers;

    // `count` must not be 0, so callers check for empty lists first.
    std::size_t Below(std::size_t count) { return random() % count; }
    // Braces evaluate their values from left to right, so x is drawn before y with every compiler.
    Vector2 Anywhere() { return {static_cast<float>(Below(1280)), static_cast<float>(Below(800))}; }
    static auto Blocks() { return SnapBlockManager::Instance->GetAllSnapBlocks(); }

    // Returns a point on the screen, in most cases on a block.
    Vector2 SomePlace() {
        auto blocks = Blocks();
        if (blocks.empty() || Below(4) == 0)
            return Anywhere();
        auto& rectangle = blocks[Below(blocks.size())]->View->RootObject()->Rect();
        // A point between 10% and 89% of the width and height, so it is not on the edge. For
        // example, a draw of 79 gives 0.1 + 0.79 = 0.89. The second value is negative because y
        // points up and the block extends downwards.
        Vector2 inside{0.1f + 0.01f * static_cast<float>(Below(80)), -0.1f - 0.01f * static_cast<float>(Below(80))};
        return camera->WorldToScreenPoint(rectangle.ToWorld(inside * rectangle.Size()));
    }

    void Press() {
        int finger = static_cast<int>(Below(3));
        // A finger that is down cannot go down again without being lifted.
        if (fingers.contains(finger))
            return;
        fingers[finger] = SomePlace();
        Report(Phase::Down, fingers[finger], finger);
    }
    void MoveOne() {
        if (fingers.empty())
            return Press();
        auto& [finger, place] = *std::next(fingers.begin(), static_cast<int>(Below(fingers.size())));
        // Two of three moves are small, at most 32 pixels sideways and 20 up or down. The others
        // jump. `place` refers into the map, so the map is up to date as well.
        place = Below(3) ? place + (Anywhere() - Vector2{640, 400}) * 0.05f : SomePlace();
        Report(Phase::Move, place, finger);
    }
    // Moves the blocks that a finger holds to the corner of a random block, where they may snap.
    void Aim() {
        // Only a pointer that has a drag target and is still down for this test can be aimed.
        for (auto& pointer : pointers.Fingers())
            if (pointer->dragTarget && fingers.contains(pointer->id) &&
                SnapBlockManager::Instance->AnyBlocksDragged()) {
                // The list contains at least the blocks that are being dragged, so Below does not
                // get 0.
                auto blocks = Blocks();
                auto& rectangle = blocks[Below(blocks.size())]->View->RootObject()->Rect();
                auto corner = rectangle.WorldCorners()[Below(4)];
                // The offset from the finger to the dragged object. Subtracted from the corner, it
                // gives the finger position that puts the object on this corner.
                auto hold =
                    pointer->dragTarget->Rect().WorldPosition().Flat() - camera->ScreenToWorldPoint(pointer->position);
                fingers[pointer->id] = camera->WorldToScreenPoint(corner - hold);
                Report(Phase::Move, fingers[pointer->id], pointer->id);
            }
    }
    void Lift() {
        if (fingers.empty())
            return Press();
        auto finger = std::next(fingers.begin(), static_cast<int>(Below(fingers.size())));
        // About one touch in twenty is cancelled instead of lifted. The entry is erased after the
        // report, because the report still reads it.
        Report(Below(20) ? Phase::Up : Phase::Cancel, finger->second, finger->first);
        fingers.erase(finger);
    }
    void LiftAll() {
        while (!fingers.empty())
            Lift();
        Frame();
        // Animations get a second to finish. Without it, FindFault would complain about blocks
        // that are still on their way.
        Frames(5, 0.2);
    }

    void TurnWheel() { DeviceInput::Current().Wheel(Anywhere(), {0, static_cast<float>(Below(5)) - 2}); }
    void Duplicate() {
        // Copies can be copied again, so without the limit the number of blocks could grow fast
        // and slow the test down.
        if (InteractionLifespan::CurrentInteractionIsInterruptable() && Blocks().size() < 40)
            InteractionLifespan::SetInteraction(std::make_shared<DuplicationInteraction>(nullptr, nullptr));
    }
    void DeleteSome() {
        // Deletes a random block together with all that would come along if it were dragged.
        if (auto blocks = Blocks(); !blocks.empty())
            for (auto& entry : SnapModelLogic::PickUp(*blocks[Below(blocks.size())]).Blocks)
                entry.Block->View->DeleteBlock();
    }
    void UndoOrRedo() {
        // Undo and redo replace blocks, so they must not happen during an interaction that cannot
        // be interrupted, such as a drag.
        if (!InteractionLifespan::CurrentInteractionIsInterruptable())
            return;
        InteractionLifespan::SetInteraction(nullptr);
        // Two of three calls undo, so there is often something to redo.
        if (Below(3))
            UndoRedoListener::Instance->Undo();
        else
            UndoRedoListener::Instance->Redo();
    }
    void LockForAMoment() { Common::InteractionLocker::Instance->LockInteraction(this, 0.05f); }
    void PressLaneButton() {
        for (auto& block : Blocks())
            if (static_cast<Block&>(*block).Definition()->Shape() == BlockShape::SwitchCase) {
                auto buttons = block->View->RootObject()->FindAllInChildren<Engine::Button>();
                // Triggers the button directly, without a touch. So lanes can also change while
                // fingers hold blocks.
                if (!buttons.empty())
                    buttons[Below(buttons.size())]->Clicked();
                // Only the first SwitchCase is used, even if it has no buttons.
                return;
            }
    }
    void PullFromPalette() {
        if (fingers.empty() || Blocks().size() > 40)
            return;
        constexpr const char* types[]{"Start",       "WaitForTime", "CountLoop", "IfSwitch",     "SwitchCase",
                                      "LoopForever", "End",         "TimerRead", "PlusOperator", "LessThanOperator"};
        auto pointers = Engine::Pointers::Current().Fingers();
        // `fingers` is not empty here, but the engine may have no pointer for it, so its own list
        // is checked too. This local list hides the member with the same name.
        if (!pointers.empty())
            CreateCodingBlockWithDrag(
                *pointers.back(), BlockDefinitionManager::Instance->GetBlockDefinition(types[Below(std::size(types))]),
                panel ? &panel->GetObject() : nullptr);
    }
    // A drop zone at the bottom of the screen. At random, it refuses, deletes or keeps the blocks, or closes.
    struct Panel final : AbstractBlockDropZone {
        RandomGestures* player;

        explicit Panel(RandomGestures& newPlayer) : player(&newPlayer) {}
        int DropZonePriority() const override { return 1; }
        // Each question gets a new answer, so the zone can refuse blocks that it would have
        // accepted a moment before.
        bool WillAccept(const Blocks&) override { return player->Below(3); }
        void HandleDrop(const Blocks& blocks, Engine::Pointer&) override {
            // In one of three drops, the zone accepts the blocks but leaves them alone, and the
            // drag must cope with that too.
            if (player->Below(3))
                for (auto& block : blocks)
                    if (block->View)
                        block->View->DeleteBlock();
            // The zone may close while its own HandleDrop is still running.
            if (player->Below(3) == 0)
                CloseDropZone();
        }
    };
    Engine::Ref<Panel> panel;
    void OpenOrClosePanel() {
        if (panel)
            return panel->CloseDropZone();
        // All panels use this one canvas. The reference becomes empty when the object is
        // destroyed, so a repeated run of the test creates a new one.
        static Engine::Ref<Engine::Object> screen;
        if (!screen) {
            screen = NewObject("Screen");
            screen->Add<Engine::Canvas>();
        }
        panel = screen->AddChild("Panel").Add<Panel>(*this);
        panel->Rect().SetAnchors({}, {1, 0});
        panel->Rect().SetPivot({});
        panel->Rect().SetSizeDelta({0, 250});
    }
    void BringBackSomething() {
        static std::string stored;
        auto& content = CanvasContent::Current();
        if (!InteractionLifespan::CurrentInteractionIsInterruptable())
            return;
        InteractionLifespan::SetInteraction(nullptr);
        // The first call finds nothing stored and can only store. Later, half of the calls store,
        // and nine of ten others load what may be a much older canvas.
        if (stored.empty() || Below(2) == 0)
            stored = content.GetCanvasAsJson();
        else if (Below(10))
            content.LoadCanvas(stored, "");
        else
            EXPECT_THROW(content.LoadCanvas("{damaged", ""), Common::JsonException);
    }

    std::string FindFault();
};

// Returns what is wrong with the blocks on the canvas, or an empty text.
std::string RandomGestures::FindFault() {
    // Calculates each size again, to compare it with the one that the snap point remembers.
    NormalFormulaEnvironment sizes;
    // These rules only hold at rest. During a drag, held blocks have another parent, and a preview
    // moves blocks and shows ghosts. So lift all fingers and let the animations end before calling
    // this.
    for (auto& block : Blocks()) {
        auto& view = *block->View;
        if (view.RootObject()->Parent() != SnapSystemConfiguration::Current().ProgrammingParentTransform.Get())
            return block->Name() + " lies outside of the canvas";
        if (At(view.VisualPosition()) != At(view.GetWorldPosition()))
            return block->Name() + " is drawn where it is not";
        if (view.RootObject()->Get<Engine::Group>().Alpha() != 1)
            return block->Name() + " is faded";
        if (auto drawn = view.RootObject()->FindInChildren<BlockView>();
            drawn && drawn->BackgroundHandler().Rect().LocalScale().x != 1)
            return block->Name() + " is as large as in the palette";
        if (view.RootObject()->FindChild("Ghosts"))
            return block->Name() + " has ghosts";
        for (auto& point : block->SnapPoints) {
            // A connection is stored at both ends, so each end must name the other.
            auto peer = point->ConnectedTo();
            if (peer && peer->ConnectedTo() != point.get())
                return point->FullName() + " is connected to what is not connected to it";
            if (!peer && point->IsInner())
                return point->FullName() + " is the open end of a lane";
            if (peer && !peer->SnapBlock.View)
                return point->FullName() + " is connected to a deleted block";
            // A size that is marked as not valid may be outdated. Only one that claims to be valid
            // has to be right.
            if (auto size = sizes.Evaluate(*point); point->CurrentDimensions.Valid && point->CurrentDimensions != size)
                return point->FullName() + " has a wrong size";
        }
        auto anchor = block->AnchorSnapPoint;
        // The first block of a strip hangs on nothing, so there is no place or order to compare.
        if (!anchor || !anchor->IsConnected())
            continue;
        auto& other = *anchor->ConnectedTo();
        auto place = [](const SnapPoint& point) { return point.AttachPoint->Rect().WorldPosition().Flat(); };
        // Random fingers can move blocks so far away that `float` only stores their positions roughly.
        float tolerance = std::max(0.001f, place(other).Length() * 2e-7f);
        if ((place(*anchor) - place(other)).Length() > tolerance)
            return block->Name() + " is off its place at " + other.FullName() + " by " +
                   At(place(*anchor) - place(other));
        // Later siblings are drawn on top, so a block must not come before the block that it is
        // attached to.
        if (view.RootObject()->SiblingIndex() < other.SnapBlock.View->RootObject()->SiblingIndex())
            return block->Name() + " lies below " + other.SnapBlock.Name();
    }
    return "";
}

TEST_F(RandomGestures, TenThousandLeaveAProgramAndACanvasThatAnswers) {
    // Makes about one in twenty calls of a listener fail.
    auto maybeFail = [&](auto&&...) {
        if (Below(20) == 0)
            throw std::runtime_error("a listener failed");
    };
    auto& snapping = *SnapSystemFacade::Instance;
    std::vector<Engine::Connection> listeners;
    int snaps = 0, undone = 0;
    listeners.push_back(snapping.AfterSnap.Connect([&] { ++snaps; }));
    listeners.push_back(snapping.BlockDraggingStartedCallback.Connect(maybeFail));
    listeners.push_back(snapping.BlockDraggingEndedCallback.Connect(maybeFail));
    listeners.push_back(snapping.BlocksPickedUp.Connect(maybeFail));
    listeners.push_back(snapping.AfterSnap.Connect(maybeFail));
    listeners.push_back(InteractionLifespan::OnLifespanChanged().Connect(maybeFail));
    // Other listeners sometimes end the current interaction.
    auto maybeEnd = [&](ISnapBlock&) {
        // Blocks move and resize very often, so the chance is much smaller than that of a failing
        // listener. Otherwise hardly any drag would reach its end.
        if (Below(2000) == 0)
            InteractionLifespan::SetInteraction(nullptr);
    };
    listeners.push_back(snapping.BlockMovedCallback.Connect(maybeEnd));
    listeners.push_back(snapping.BlockResizedCallback.Connect(maybeEnd));
    auto& steps = *UndoRedoListener::Instance;
    listeners.push_back(steps.OnStackSizesChanged.Connect(maybeFail));
    auto& content = CanvasContent::Current();
    content.SaveCanvas = content.RunAllBlockVisitors = maybeFail;
    content.FullStop = [&] {
        maybeFail();
        return false;
    };

    // The first number is a weight. The weights add up to 118, so a MoveOne comes in 50 of 118
    // steps, and a DeleteSome about 85 times in the whole test.
    const std::pair<std::size_t, void (RandomGestures::*)()> gestures[]{
        {20, &RandomGestures::Press},
        {50, &RandomGestures::MoveOne},
        {20, &RandomGestures::Aim},
        {12, &RandomGestures::Lift},
        {2, &RandomGestures::TurnWheel},
        {4, &RandomGestures::PullFromPalette},
        {2, &RandomGestures::Duplicate},
        {2, &RandomGestures::PressLaneButton},
        {1, &RandomGestures::DeleteSome},
        {1, &RandomGestures::BringBackSomething},
        {2, &RandomGestures::UndoOrRedo},
        {1, &RandomGestures::LockForAMoment},
        {1, &RandomGestures::OpenOrClosePanel},
    };
    std::vector<void (RandomGestures::*)()> choices;
    // Each gesture is in the list as often as its weight says, so an even draw from the list
    // respects the weights.
    for (auto& [weight, gesture] : gestures)
        choices.insert(choices.end(), weight, gesture);

    Load("Start WaitForTime(1:TimerRead) CountLoop(3)[WaitForTime(2)] End; SwitchCase(0 | 1, 2)[|End|]; =PlusOperator");
    for (int step = 0; step < 10000; ++step) {
        auto gesture = choices[Below(choices.size())];
        // Listeners may throw out of a gesture. The guard keeps that from ending the test.
        Engine::Guard("a gesture", [&] { (this->*gesture)(); });
        // In a third of the steps no frame passes, so several gestures can fall into the same
        // frame.
        if (Below(3))
            Frame();
        if (step % 50 != 49)
            continue;
        LiftAll();
        auto interaction = InteractionLifespan::CurrentInteraction();
        // An interaction may be left if it can be interrupted, for example a duplication that
        // waits for a touch. It is ended below, before the undo.
        ASSERT_TRUE(!interaction || interaction->Interruptable()) << "step " << step;
        ASSERT_FALSE(SnapBlockManager::Instance->AnyBlocksDragged()) << "step " << step;
        ASSERT_EQ(FindFault(), "") << "step " << step;
        InteractionLifespan::SetInteraction(nullptr);
        if (step % 100 != 99 || !steps.HasUndoActions())
            continue;
        // Taken before the undo, because the redo must lead back to exactly this text.
        auto program = Program();
        steps.Undo();
        ASSERT_EQ(FindFault(), "") << "undone after step " << step;
        ASSERT_TRUE(steps.HasRedoActions()) << "step " << step;
        ++undone;
        steps.Redo();
        ASSERT_EQ(Program(), program) << "step " << step;
    }
    // Make sure that the gestures really did something. Without snaps and undone steps, all the
    // checks above would prove little.
    EXPECT_GT(snaps, 10);
    EXPECT_GT(undone, 50);
    // From here on nothing may fail on purpose. The functions below are also replaced because the
    // old ones refer to local variables of this test.
    listeners.clear();
    content.SaveCanvas = content.RunAllBlockVisitors = [] {};
    content.FullStop = [] { return false; };
    if (panel)
        panel->CloseDropZone();
    Load("Start End");
    // The gestures may have moved the camera anywhere, so the new blocks have to be brought into
    // view before they can be touched.
    camera->ZoomToFit();
    Frames(40);
    Drag(HandleOf("End"), HandleOf("End") + Vector2{0, -3});
    EXPECT_EQ(Program(), "Start; End");
    // Removes the failures that the test has caused itself. Whatever is left is a real error.
    std::erase(errors, "std::runtime_error: a listener failed");
    EXPECT_THAT(std::exchange(errors, {}), testing::IsEmpty());
}

} // namespace
