/*
 * Drags, drops and removes blocks on a canvas without a display and checks the programs that
 * result. Most tests use a fixture: it makes named blocks, picks one up, asks `SnapModelLogic`
 * whether two snap points fit, lets the canvas carry out the drop and then searches for faults.
 * Its listeners turn connection events into short words, so a test can compare the events and
 * their order. Separate tests measure how loading time grows with the length of a strip and play
 * thousands of random moves, some of them with failing listeners.
 */
#include "Programs.h"

#include <chrono>
#include <random>

using namespace Programming;
using enum BlockShape;

namespace {

class BlockPrograms : public testing::Test {
protected:
    HeadlessCanvas canvas;
    // Weak, because the canvas must be the one that keeps the blocks alive. A block that was
    // deleted with its lane can then be recognised by its expired pointer.
    std::map<std::string, std::weak_ptr<Block>> blocks;
    std::vector<std::string> heard;

    Block& operator[](const std::string& name) { return *blocks.at(name).lock(); }
    void Add(std::string name, BlockShape shape, std::size_t parameters = 0) {
        auto block = MakeBlock(name, shape, parameters);
        blocks[name] = block;
        canvas.Show(*block);
    }
    SnapPoint& Point(const std::string& block, std::string_view name) {
        return *(*this)[block].GetSnapPointByName(name);
    }

    // Connects a snap point of the dragged block to the snap point `at` of the placed block. Returns false if they do
    // not fit.
    bool Drop(const std::string& dragged, std::string_view point, const std::string& placed, std::string_view at) {
        // Picking up comes first, so the dragged block has left its old place even if the check
        // then fails and `Drop` returns false.
        SnapModelLogic::PickUp((*this)[dragged]);
        auto candidate = SnapModelLogic::ValidateSnapCandidate(Point(dragged, point), Point(placed, at), true);
        if (candidate)
            canvas.Drop(*candidate);
        EXPECT_EQ(FindFault(canvas), "");
        return candidate.has_value();
    }
    void Append(const std::string& dragged, const std::string& placed) {
        EXPECT_TRUE(Drop(dragged, "flow_in", placed, "flow_out"));
    }
    void PickUp(const std::string& name) {
        SnapModelLogic::PickUp((*this)[name]);
        EXPECT_EQ(FindFault(canvas), "");
    }
    // Empties the list as well, so each call reports only the events since the previous one.
    std::vector<std::string> Heard() { return std::exchange(heard, {}); }
    using Words = std::vector<std::string>;

private:
    Engine::Connection flow = BlockEvents::Instance().SnappedToTheRightOfAnInstructionBlock.Connect(
        [this](const BlockEvents::SnappedToTheRight& event) {
            // Writes `A+B` for a new connection and `A-B` for a broken one, with the lane at the
            // end if there is one, as in `Loop+A@0`. A missing neighbour has no name: `A-` means
            // that no block follows A.
            heard.push_back(NameOf(event.Left) + (event.Connected ? "+" : "-") + NameOf(event.Right) +
                            (event.InnerIndex < 0 ? "" : "@" + std::to_string(event.InnerIndex)));
        });
    Engine::Connection data =
        BlockEvents::Instance().SnappedToAParameter.Connect([this](const BlockEvents::SnappedToParameter& event) {
            // Writes `A.1=r` when reporter r goes into parameter 1 of A, and `A.1=none` when the
            // parameter becomes free.
            heard.push_back(NameOf(event.Owner) + "." + std::to_string(event.Position) +
                            (event.Connected ? "=" : "=none") + NameOf(event.Reporter));
        });
};

TEST_F(BlockPrograms, ABlockGoesIntoTheMiddleOfAStripAndOutAgain) {
    for (auto name : {"A", "B", "C"})
        Add(name, Regular);
    Append("B", "A");
    EXPECT_EQ(Heard(), Words{"A+B"});
    // A already has B behind it, so C goes between them. B is attached to C without a separate
    // event for the break between A and B.
    Append("C", "A");
    EXPECT_EQ(Program((*this)["A"]), "A C B");
    EXPECT_EQ(Heard(), (Words{"A+C", "C+B"}));
    // A block takes along everything that follows it, so B leaves with C.
    PickUp("C");
    EXPECT_EQ(Program((*this)["A"]), "A");
    EXPECT_EQ(Program((*this)["C"]), "C B");
    EXPECT_EQ(Heard(), Words{"A-C"});
    EXPECT_TRUE(static_cast<InstructionBlock&>((*this)["C"]).IsFirstInstructionInSequence());
}

TEST_F(BlockPrograms, NothingFollowsAnEndButTheEndOfALane) {
    for (auto name : {"A", "B"})
        Add(name, Regular);
    Add("End", End);
    Add("Loop", Loop);
    Append("B", "A");
    EXPECT_FALSE(Drop("End", "flow_in", "A", "flow_out"));
    Append("End", "B");
    EXPECT_FALSE(Drop("Loop", "flow_in", "End", "flow_out"));
    EXPECT_TRUE(Drop("End", "flow_in", "Loop", "inner_start_0"));
    EXPECT_EQ(Program((*this)["Loop"]), "Loop[End]");
}

TEST_F(BlockPrograms, LanesGrowWithTheirBlocksAndCloseAgain) {
    for (auto name : {"A", "B", "After"})
        Add(name, Regular);
    Add("Outer", Loop);
    Add("Loop", Loop, 1);
    Append("After", "Outer");
    EXPECT_TRUE(Drop("Loop", "flow_in", "Outer", "inner_start_0"));
    Heard();
    EXPECT_TRUE(Drop("A", "flow_in", "Loop", "inner_start_0"));
    EXPECT_EQ(Heard(), (Words{"Loop+A@0", "A-"}));
    Append("B", "A");
    EXPECT_EQ(Program((*this)["Outer"]), "Outer[Loop[A B]] After");
    // The last number is the width: 200 for each of the two loops, and 150 for each of the three other blocks.
    EXPECT_EQ(ToText(Point("Outer", "flow_in").CurrentDimensions), "117 162 850");
    // A is the first block of its lane, but the loop stands before it, so it does not count as the
    // start of a sequence.
    EXPECT_FALSE(static_cast<InstructionBlock&>((*this)["A"]).IsFirstInstructionInSequence());
    PickUp("B");
    EXPECT_EQ(Program((*this)["Outer"]), "Outer[Loop[A]] After");
    PickUp("A");
    EXPECT_EQ(Program((*this)["Outer"]), "Outer[Loop[]] After");
}

TEST_F(BlockPrograms, ALoopGoesAroundAStrip) {
    for (auto name : {"A", "B"})
        Add(name, Regular);
    Add("Loop", Loop);
    Add("Outer", Loop);
    Append("B", "A");
    // Dropped at B, yet the loop encloses the whole strip from its first block A.
    EXPECT_TRUE(Drop("Loop", "inner_start_0", "B", "flow_in"));
    EXPECT_EQ(Program((*this)["Loop"]), "Loop[A B]");
    EXPECT_TRUE(Drop("Outer", "inner_start_0", "A", "flow_in"));
    EXPECT_EQ(Program((*this)["Outer"]), "Outer[Loop[A B]]");
}

TEST_F(BlockPrograms, ReportersGoIntoFreeParametersAndGiveTheirValue) {
    Add("A", Regular, 2);
    Add("r", RegularData);
    Add("s", RegularData);
    Add("plus", BinaryInput, 2);
    EXPECT_TRUE(Drop("r", "output", "A", "parameter_1"));
    EXPECT_EQ(Heard(), Words{"A.1=r"});
    EXPECT_FALSE(Drop("s", "output", "A", "parameter_1"));
    EXPECT_TRUE(Drop("r", "output", "plus", "parameter_0"));
    EXPECT_EQ(Heard(), (Words{"A.1=none", "plus.0=r"}));
    EXPECT_TRUE(Drop("plus", "output", "A", "parameter_0"));
    EXPECT_EQ(Program((*this)["A"]), "A(plus(r))");
    PickUp("plus");
    EXPECT_EQ(Program((*this)["A"]), "A");
}

TEST_F(BlockPrograms, OnlyADroppedReporterTakesOverTheValueThatItCovers) {
    struct Case {
        bool dropped;
        Value covered;
        float expected;
    };
    // Numbers from stored programs are doubles. 50 is beyond the limits of the reporter's parameter.
    for (auto& [dropped, covered, expected] :
         {Case{true, 7.0f, 7}, Case{true, 7.0, 7}, Case{true, 50.0f, 1}, Case{false, 7.0f, 1}}) {
        auto owner = MakeBlock("A", Regular, 1);
        owner->FirstParameter().DefaultValueProvider->SetValue(covered);
        BlockDefinitionRecord record{.TypeName = "r", .Shape = RegularData};
        // The two parameters differ only in whether they inherit. With a limit of 10 and a default
        // of 1, the first takes 7, as float or double, but keeps 1 for 50 or if the reporter is
        // not dropped. The second keeps 1 each time.
        for (bool inherits : {true, false})
            record.ParameterDefinitions.push_back(
                std::make_shared<ParameterDefinition>("value", ParameterValueType::Decimal, ParameterValueFlavourRule(),
                                                      1.0f, std::nullopt, 10.0f, inherits));
        auto reporter =
            BlockModelFactory::CreateBlock(std::make_shared<ConstantDefinition>(record, ParameterValueType::Decimal));
        SnapModelLogic::ValidateSnapCandidate(*reporter->AnchorSnapPoint, *owner->GetSnapPointByName("parameter_0"),
                                              dropped)
            ->Apply();
        EXPECT_EQ(AsNumberValue(reporter->Parameters()[0]->DefaultValueProvider->Value()), expected);
        EXPECT_EQ(AsNumberValue(reporter->Parameters()[1]->DefaultValueProvider->Value()), 1);
    }
}

TEST_F(BlockPrograms, ABlockThatRunsLightsUpWithAllItsReporters) {
    Add("A", Regular, 1);
    Add("plus", BinaryInput, 2);
    Add("r", RegularData);
    EXPECT_TRUE(Drop("r", "output", "plus", "parameter_1"));
    EXPECT_TRUE(Drop("plus", "output", "A", "parameter_0"));
    Words shown;
    auto connection = BlockEvents::Instance().ExecutionShown.Connect([&](const BlockEvents::Execution& event) {
        EXPECT_EQ(event.Instruction, &(*this)["A"]);
        shown.push_back(NameOf(event.Block.Name()) + (event.Executing ? " on" : " off"));
    });
    auto& block = static_cast<InstructionBlock&>((*this)["A"]);
    // Nothing is lit yet, so this call must not report anything: the list below starts with `A
    // on`.
    block.ShowAsExecuting({}, nullptr);
    block.ShowAsExecuting(block.StripID(), &block);
    EXPECT_EQ((*this)["r"].HighlightedBy(), block.HighlightedBy());
    block.ShowAsExecuting({}, nullptr);
    EXPECT_FALSE((*this)["r"].HighlightedBy());
    EXPECT_EQ(shown, (Words{"A on", "plus on", "r on", "A off", "plus off", "r off"}));
}

TEST_F(BlockPrograms, ASwitchGetsAndLosesLanesWithWhatIsInThem) {
    for (auto name : {"A", "B", "C", "D"})
        Add(name, Regular);
    Add("Switch", SwitchCase);
    Add("Loop", Loop);
    EXPECT_TRUE(Drop("Switch", "flow_in", "Loop", "inner_start_0"));
    EXPECT_TRUE(Drop("A", "flow_in", "Switch", "inner_start_0"));
    EXPECT_TRUE(Drop("B", "flow_in", "Switch", "inner_start_1"));
    auto& block = static_cast<InstructionBlock&>((*this)["Switch"]);
    auto expect = [&](const std::string& program) {
        EXPECT_EQ(Program((*this)["Loop"]), "Loop[Switch" + program + "]");
        // Recomputes the valid sizes from scratch and compares them with the stored ones, so a
        // size that was not updated after a change shows up, also in the loop around the switch.
        FreshSizes fresh;
        for (auto& name : {"Switch", "Loop"})
            for (auto& point : (*this)[name].SnapPoints)
                if (point->CurrentDimensions.Valid) {
                    EXPECT_EQ(ToText(point->CurrentDimensions), ToText(fresh.Of(*point))) << point->FullName();
                }
    };
    // A new lane goes in before the last one. B stays in the last lane, whose index therefore
    // changes from 1 to 2.
    block.AddInner();
    expect("[A||B]");
    canvas.World.PlaceStrip((*this)["Loop"]);
    EXPECT_TRUE(Drop("C", "flow_in", "Switch", "inner_start_1"));
    Append("D", "C");
    Heard();
    expect("[A|C D|B]");
    PickUp("B");
    EXPECT_EQ(Heard(), (Words{"B-", "Switch-B@2"}));
    EXPECT_TRUE(Drop("B", "flow_in", "Switch", "inner_start_2"));
    // Deletes the blocks in the lane too: C and D expire, and B moves down from lane 2 to lane 1.
    block.RemoveInner(1);
    expect("[A|B]");
    EXPECT_TRUE(blocks["C"].expired() && blocks["D"].expired());
    // Leaves B alone in a single lane. The new lane then goes in before it, which gives an empty
    // lane 0 and B in lane 1.
    block.RemoveInner(0);
    block.AddInner();
    expect("[|B]");
}

// Builds a strip in the same way as the app does when it reads a stored program. The blocks have no views, and each
// block is attached to the previous one.
std::shared_ptr<Block> LoadStrip(int length) {
    std::shared_ptr<Block> first, last;
    for (int i = 0; i < length; ++i) {
        auto block = MakeBlock("A", Regular, 1);
        if (last)
            SnapSystemFacade::AttachSnapPoint(*block->GetSnapPointByName("flow_in"),
                                              *last->GetSnapPointByName("flow_out"));
        else
            first = block;
        last = block;
    }
    // The caller holds just the first block; the connections keep the others alive.
    return first;
}

TEST(BlockStrips, LoadInLinearTimeAndGoWithTheirFirstBlock) {
    auto seconds = [](int length) {
        double best = 1e9;
        // The shortest of five runs counts, since other work on the machine tends to make a run
        // longer. `first` is destroyed after the time is taken, so freeing the strip is not
        // measured.
        for (int attempt = 0; attempt < 5; ++attempt) {
            auto start = std::chrono::steady_clock::now();
            auto first = LoadStrip(length);
            best = std::min(best, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
        }
        return best;
    };
    auto some = seconds(200), many = seconds(1600);
    // The loading time must grow in proportion to the length. The second strip is eight times as long, so with
    // quadratic time it would take 64 times as long.
    EXPECT_LT(many, some * 24);
    auto first = LoadStrip(200);
    std::weak_ptr<ISnapBlock> second = first->GetSnapPointByName("flow_out")->ConnectedTo()->SnapBlock.Share();
    HeadlessCanvas canvas;
    canvas.Show(*first);
    EXPECT_EQ(canvas.Views().size(), 200u);
    EXPECT_EQ(FindFault(canvas), "");
    // The canvas lets go of its blocks here, but `first` still holds the strip. Only its reset
    // frees the second block.
    canvas.World.DeleteAllSnapBlocks();
    EXPECT_FALSE(second.expired());
    first.reset();
    EXPECT_TRUE(second.expired());
}

// After any random drops, all connections and sizes must be right.
TEST(BlockPlay, TenThousandRandomDropsLeaveEveryLinkAndSizeRight) {
    constexpr unsigned seed = 20261;
    SCOPED_TRACE("seed " + std::to_string(seed));
    std::mt19937 random(seed);
    // Takes the remainder instead of a standard distribution, whose results may differ between
    // libraries. `count` must not be 0.
    auto below = [&](std::size_t count) { return random() % count; };
    constexpr BlockShape shapes[]{
        Regular, Regular,    Start,       End,         Loop, Loop, LoopForever, BlockShape::Context,
        IfElse,  SwitchCase, RegularData, BinaryInput, Pill};
    // Outlives the canvas below, so that the last check can see whether a block was kept alive.
    std::vector<std::weak_ptr<Block>> made;
    std::size_t snaps = 0, around = 0, lanes = 0, refused = 0, failures = 0;
    // Makes about one in ten calls of the listener fail.
    auto failing = BlockEvents::Instance().SnappedToTheRightOfAnInstructionBlock.Connect([&](auto&) {
        // `++failures` runs only if the first condition holds and is not 0 there, so it counts
        // exactly the exceptions thrown.
        if (below(10) == 0 && ++failures)
            throw std::runtime_error("a listener failed");
    });
    auto quiet = Engine::Messages().Connect([](auto...) {});
    {
        HeadlessCanvas canvas;
        auto changeLanes = [&](InstructionBlock& block) {
            ++lanes;
            // Keeps a switch between two and six lanes: at two it can only grow, and at six it
            // either shrinks or stays.
            if (auto count = block.InnerCount(); count > 2 && below(2))
                block.RemoveInner(below(count));
            else if (count < 6)
                block.AddInner();
            canvas.World.PlaceStrip(BlockSetCalculator::InitialSnapBlockInBlockSet(block));
        };
        auto anyBlock = [&] { return canvas.Views()[below(canvas.Views().size())]->SnapBlock().Share(); };
        auto isSwitch = [](const std::shared_ptr<ISnapBlock>& block) {
            return static_cast<Block&>(*block).Definition()->Shape() == SwitchCase;
        };
        // Changes the program between the choice of a place and the drop there. The chosen place
        // may be out of date by then, so the canvas can refuse the drop.
        auto useAnotherFinger = [&] {
            auto block = anyBlock();
            if (isSwitch(block))
                changeLanes(static_cast<InstructionBlock&>(*block));
            else if (auto places = canvas.PlacesFor(SnapModelLogic::PickUp(*block)); !places.empty())
                canvas.Drop(places[below(places.size())]);
        };
        for (int step = 0; step < 10000; ++step) {
            std::string action;
            // At most one block is added in a step and only below 24, so the canvas never holds
            // more than 24 and is not empty when a block is picked next.
            if (canvas.Views().size() < 24) {
                auto shape = shapes[below(std::size(shapes))];
                auto block = MakeBlock(ToText(shape), shape, shape == BinaryInput ? 2 : below(3));
                made.push_back(block);
                canvas.Show(*block);
            }
            auto held = anyBlock();
            if (isSwitch(held) && below(3) == 0) {
                changeLanes(static_cast<InstructionBlock&>(*held));
                action = "lanes of " + held->Name();
            } else {
                auto picked = SnapModelLogic::PickUp(*held);
                action = "pick up " + held->Name();
                auto candidates = canvas.PlacesFor(picked);
                if (canvas.Views().size() >= 24 && below(4) == 0) {
                    HeadlessCanvas::Delete(picked);
                } else if (!candidates.empty() && below(8) != 0) {
                    auto& candidate = candidates[below(candidates.size())];
                    action = ToText(candidate);
                    around += candidate.MainPair.Dragged->IsInner();
                    if (below(3) == 0)
                        useAnotherFinger();
                    ++(canvas.Drop(candidate) ? snaps : refused);
                }
            }
            ASSERT_EQ(FindFault(canvas), "") << "step " << step << ": " << action;
        }
    }
    // Checks that each case has occurred often enough.
    EXPECT_GT(snaps, 3000u);
    EXPECT_GT(around, 100u);
    EXPECT_GT(lanes, 100u);
    EXPECT_GT(refused, 30u);
    EXPECT_GT(failures, 100u);
    // The canvas is gone, so a block that is still alive here would be held by a leftover
    // reference, such as a connection that was not undone.
    EXPECT_TRUE(std::ranges::all_of(made, [](auto& block) { return block.expired(); }));
}

} // namespace
