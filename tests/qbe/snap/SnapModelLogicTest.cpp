/*
 * Checks how blocks are joined, wrapped, picked up and dropped, mostly by comparing the program
 * text before and after. A dragged point and a placed point are first turned into a candidate,
 * which changes nothing until it is applied or dropped on a canvas. Between those two steps the
 * blocks may change, and some tests do exactly that. Other tests watch which blocks stay alive,
 * since a strip is held together by its connections.
 */
#include "tests/qbe/model/Programs.h"

using namespace Programming;
using enum BlockShape;

namespace {

using Words = std::vector<std::string>;

Words Names(const std::vector<SnapPoint*>& points) {
    Words names;
    for (auto point : points)
        names.push_back(NameOf(point->SnapBlock.Name()) + "." + point->Name);
    return names;
}

Words Names(const ConnectedBlocks& blocks) {
    Words names;
    for (auto& entry : blocks)
        names.push_back(NameOf(entry.Block->Name()));
    return names;
}

// The result of the lookup is dereferenced unchecked, so the name must be that of a point the
// block really has.
SnapPoint& Point(const std::shared_ptr<Block>& block, std::string_view name) {
    return *block->GetSnapPointByName(name);
}

// The order of the arguments matters: the first point belongs to the block that moves, the second
// to the one that stays.
std::optional<SnapCandidate> Fit(SnapPoint& dragged, SnapPoint& placed) {
    return SnapModelLogic::ValidateSnapCandidate(dragged, placed, true);
}

// Joins at an occupied point put the new block between the two that were connected there. A failed
// assertion leaves just this function, so the calling test carries on with the blocks unjoined.
void Join(const std::shared_ptr<Block>& block, const std::shared_ptr<Block>& placed, std::string_view at = "flow_out") {
    auto candidate = Fit(*block->AnchorSnapPoint, Point(placed, at));
    ASSERT_TRUE(candidate);
    candidate->Apply();
}

class AroundSnaps : public testing::Test {
protected:
    // The settings are global. This copy is taken before a test changes them and is written back
    // afterwards, so that tests do not depend on their order.
    SnapSystemConfiguration saved = SnapSystemConfiguration::Current();
    ~AroundSnaps() override { SnapSystemConfiguration::Current() = saved; }
};

TEST(SnapCandidates, TellWhatGoesBetweenTwoBlocks) {
    auto a = MakeBlock("A", Regular), b = MakeBlock("B", Regular), c = MakeBlock("C", Regular),
         loop = MakeBlock("L", Loop);
    auto appended = Fit(Point(b, "flow_in"), Point(a, "flow_out"));
    ASSERT_TRUE(appended);
    EXPECT_FALSE(appended->IsMiddleSnap() || appended->OtherPair());
    appended->Apply();

    // B already hangs from A.flow_out. Putting C there needs a second connection, from C.flow_out
    // to B.flow_in, which the candidate carries as its other pair. Approaching the same gap from
    // B's side, as below, is a middle snap as well.
    auto between = Fit(Point(c, "flow_in"), Point(a, "flow_out"));
    ASSERT_TRUE(between);
    EXPECT_TRUE(between->IsMiddleSnap());
    EXPECT_EQ(between->OtherPair()->Dragged, &Point(c, "flow_out"));
    EXPECT_EQ(between->OtherPair()->Placed, &Point(b, "flow_in"));
    auto before = Fit(Point(c, "flow_out"), Point(b, "flow_in"));
    ASSERT_TRUE(before);
    EXPECT_TRUE(before->IsMiddleSnap());

    // An empty lane also needs two connections, because C has to reach both the start and the end
    // of the lane. Having another pair therefore does not by itself mean that the candidate is a
    // middle snap.
    auto intoLane = Fit(Point(c, "flow_in"), Point(loop, "inner_start_0"));
    ASSERT_TRUE(intoLane);
    EXPECT_FALSE(intoLane->IsMiddleSnap());
    EXPECT_EQ(intoLane->OtherPair()->Placed, &Point(loop, "inner_end_0"));
    EXPECT_FALSE(Fit(Point(b, "flow_in"), Point(c, "flow_out"))) << "B is already attached to A";
}

TEST_F(AroundSnaps, StopWhereTheSettingsSay) {
    struct Case {
        bool disallowed, stopsAtEnds, afterStart, fits;
    };
    // A loop can enclose a strip unless a start block heads it, because nothing can stand before a
    // start block. With stopsAtEnds the start block is left outside, so Start A B becomes Start
    // L[A B]. The setting that disallows going around wins over the rest.
    for (auto [disallowed, stopsAtEnds, afterStart, fits] :
         {Case{false, false, false, true}, Case{false, false, true, false}, Case{false, true, true, true},
          Case{true, true, false, false}}) {
        SCOPED_TRACE(testing::Message() << disallowed << stopsAtEnds << afterStart);
        SnapSystemConfiguration::Current().DisallowAroundSnap = disallowed;
        SnapSystemConfiguration::Current().SpecialCaseStripEndsWhenAroundSnapping = stopsAtEnds;
        auto start = MakeBlock("Start", Start), a = MakeBlock("A", Regular), b = MakeBlock("B", Regular),
             loop = MakeBlock("L", Loop);
        Join(b, a);
        if (afterStart)
            Join(a, start);
        auto candidate = Fit(Point(loop, "inner_start_0"), Point(b, "flow_in"));
        ASSERT_EQ(candidate.has_value(), fits);
        if (!candidate)
            continue;
        candidate->Apply();
        // The loop is the first block when there is no start block, so the text has to be taken
        // from a different block in each case.
        EXPECT_EQ(Program(afterStart ? *start : *loop), afterStart ? "Start L[A B]" : "L[A B]");
        EXPECT_FALSE(Fit(Point(loop, "inner_start_0"), Point(MakeBlock("C", Regular), "flow_in")))
            << "the loop is not empty";
    }
}

TEST_F(AroundSnaps, GoAroundTheWholeStripThatHoldsThePlace) {
    auto before = MakeBlock("Before", Regular), outer = MakeBlock("Outer", Loop), a = MakeBlock("A", Regular),
         loop = MakeBlock("L", Loop);
    Join(outer, before);
    Join(a, outer, "inner_start_0");
    // The place is A, inside the lane of Outer, but the loop encloses the outermost strip. Going
    // around A alone would give Before Outer[L[A]].
    auto candidate = Fit(Point(loop, "inner_start_0"), Point(a, "flow_in"));
    ASSERT_TRUE(candidate);
    candidate->Apply();
    EXPECT_EQ(Program(*loop), "L[Before Outer[A]]");
}

TEST(PickUps, TakeWhatHangsFromTheBlock) {
    struct Case {
        std::string held;
        Words taken, left, edges;
        std::string rest;
    };
    // A picked block takes along what follows it and what sits inside it, but not what comes
    // before. Holding L takes r, B, C and Z and leaves A.flow_out open. Holding C, the last in its
    // lane, opens both B.flow_out and the end of the lane. The edges are the free outer ends of
    // the picked blocks, so a data block such as r has just its output.
    for (auto& [held, taken, left, edges, rest] :
         {Case{"A", {"A", "L", "r", "Z", "B", "C"}, {"Start.flow_out"}, {"Z.flow_out", "A.flow_in"}, "Start"},
          Case{"L", {"L", "r", "Z", "B", "C"}, {"A.flow_out"}, {"L.flow_in", "Z.flow_out"}, "Start A"},
          Case{"B", {"B", "C"}, {"L.inner_end_0", "L.inner_start_0"}, {"B.flow_in", "C.flow_out"}, "Start A L(r)[] Z"},
          Case{"C", {"C"}, {"L.inner_end_0", "B.flow_out"}, {"C.flow_out", "C.flow_in"}, "Start A L(r)[B] Z"},
          Case{"r", {"r"}, {"L.parameter_0"}, {"r.output"}, "Start A L[B C] Z"}}) {
        SCOPED_TRACE(held);
        // Picking up changes the program, so each case builds its blocks anew.
        std::map<std::string, std::shared_ptr<Block>> blocks{
            {"Start", MakeBlock("Start", Start)}, {"L", MakeBlock("L", Loop, 1)}, {"r", MakeBlock("r", RegularData)}};
        for (auto name : {"A", "B", "C", "Z"})
            blocks[name] = MakeBlock(name, Regular);
        Join(blocks["A"], blocks["Start"]);
        Join(blocks["L"], blocks["A"]);
        Join(blocks["Z"], blocks["L"]);
        // B goes in before C is hung behind it. At that moment the lane holds B alone, and the
        // next join puts C between B and the end of the lane.
        Join(blocks["B"], blocks["L"], "inner_start_0");
        Join(blocks["C"], blocks["B"]);
        Join(blocks["r"], blocks["L"], "parameter_0");
        ASSERT_EQ(Program(*blocks["Start"]), "Start A L(r)[B C] Z");

        auto picked = SnapModelLogic::PickUp(*blocks[held]);
        // The order of the results is not fixed, except that the held block comes first. That is
        // checked before sorting, which would hide it.
        auto sorted = [](Words words) {
            std::ranges::sort(words);
            return words;
        };
        EXPECT_EQ(Names(picked.Blocks).front(), held);
        EXPECT_EQ(sorted(Names(picked.Blocks)), sorted(taken));
        EXPECT_EQ(sorted(Names(picked.DisconnectedPoints)), sorted(left));
        EXPECT_EQ(sorted(Names(picked.EdgePoints)), sorted(edges));
        EXPECT_EQ(Program(*blocks["Start"]), rest);
    }
}

TEST(PickUps, OfOneBlockWithOneEmptyLaneCanGoAroundOthers) {
    auto edges = [](const std::shared_ptr<Block>& block) { return Names(SnapModelLogic::PickUp(*block).EdgePoints); };
    // A lone loop with an empty lane offers the start of the lane as a third edge, which is what
    // lets it be dropped around other blocks. The order of the edges is compared here too. The
    // if-else block below offers just its two flow points.
    EXPECT_EQ(edges(MakeBlock("L", Loop, 1)), (Words{"L.flow_out", "L.inner_start_0", "L.flow_in"}));
    auto either = MakeBlock("If", IfElse);
    EXPECT_EQ(edges(either), (Words{"If.flow_out", "If.flow_in"}));
}

// Without views, the blocks of a strip are destroyed as soon as they are no longer connected to the first block.
// Putting a loop around some of them must not destroy any.
TEST_F(AroundSnaps, LoseNoBlockOfTheStrip) {
    auto first = MakeBlock("First", Start);
    std::weak_ptr<Block> a, b, loop;
    // Each block goes directly behind First, in front of those appended earlier. B must therefore
    // be appended before A to give First A B. The weak pointer lets the test watch the block
    // without keeping it alive.
    auto append = [&](std::string name, BlockShape shape, auto& place) {
        auto block = MakeBlock(std::move(name), shape);
        Join(block, first);
        place = block;
    };
    append("B", Regular, b);
    append("A", Regular, a);
    EXPECT_EQ(Program(*first), "First A B");
    {
        // The last strong pointer of the test to the loop ends with this scope. From then on the
        // loop lives through its connections alone.
        auto around = MakeBlock("L", Loop);
        loop = around;
        SnapSystemConfiguration::Current().SpecialCaseStripEndsWhenAroundSnapping = true;
        auto candidate = Fit(Point(around, "inner_start_0"), Point(b.lock(), "flow_in"));
        ASSERT_TRUE(candidate);
        candidate->Apply();
    }
    EXPECT_EQ(Program(*first), "First L[A B]");
    // The result of PickUp is a temporary that holds B until the end of this statement. Afterwards
    // nothing owns B, as the next line shows.
    EXPECT_EQ(Names(SnapModelLogic::PickUp(*b.lock()).Blocks), Words{"B"});
    EXPECT_TRUE(b.expired());
    EXPECT_EQ(Program(*first), "First L[A]");
    first.reset();
    EXPECT_TRUE(a.expired() && loop.expired());
}

TEST(SnapModel, BlocksStayInPlaceWhenAListenerFails) {
    HeadlessCanvas canvas;
    std::vector<std::shared_ptr<Block>> blocks;
    for (auto name : {"A", "B", "C"}) {
        blocks.push_back(MakeBlock(name, Regular));
        canvas.Show(*blocks.back());
    }
    auto &a = blocks[0], &b = blocks[1], &c = blocks[2];
    Join(b, a);
    {
        auto quiet = Engine::Messages().Connect([](auto...) {});
        auto failing = BlockEvents::Instance().SnappedToTheRightOfAnInstructionBlock.Connect(
            [](const BlockEvents::SnappedToTheRight&) { throw std::runtime_error("no"); });
        // The listener throws while the drop is being reported. The drop must still count as done,
        // with both new connections in place, or C would hang from A while B was lost.
        EXPECT_TRUE(canvas.Drop(*Fit(Point(c, "flow_in"), Point(a, "flow_out"))));
        EXPECT_EQ(Program(*a), "A C B");
        EXPECT_EQ(FindFault(canvas), "");
        SnapModelLogic::PickUp(*b);
        EXPECT_EQ(Program(*a), "A C");
    }
    EXPECT_EQ(FindFault(canvas), "");
}

// While one finger drags blocks, another finger can change the program. If the dragged blocks no longer fit, they must
// not be connected.
TEST(SnapModel, ADropIsRefusedWhereTheBlocksHaveChanged) {
    HeadlessCanvas canvas;
    auto a = MakeBlock("A", Regular), b = MakeBlock("B", Regular), lanes = MakeBlock("S", SwitchCase);
    for (auto& block : {a, b, lanes})
        canvas.Show(*block);
    // This candidate is made while the lane exists and outlives it. Drop has to check it again
    // instead of relying on the earlier validation.
    auto intoLane = Fit(Point(a, "flow_in"), Point(lanes, "inner_start_0"));
    static_cast<InstructionBlock&>(*lanes).RemoveInner(0);
    canvas.World.PlaceStrip(*lanes);
    EXPECT_FALSE(canvas.Drop(*intoLane));

    // Valid when it is made, since A and B are still loose. The next drop hangs B behind A, so
    // applying this one as well would make each block follow the other.
    auto behindB = Fit(Point(a, "flow_in"), Point(b, "flow_out"));
    EXPECT_TRUE(canvas.Drop(*Fit(Point(b, "flow_in"), Point(a, "flow_out"))));
    EXPECT_FALSE(canvas.Drop(*behindB)) << "the blocks would form a circle";
    EXPECT_EQ(Program(*a), "A B");
    EXPECT_EQ(FindFault(canvas), "");
}

TEST(SnapModel, SizesAreRightWhateverWasAskedBeforeBlocksWereShown) {
    HeadlessCanvas canvas;
    auto a = MakeBlock("A", Regular), b = MakeBlock("B", Regular), c = MakeBlock("C", Regular);
    canvas.Show(*a);
    // B and C are joined to a block that is already shown, before they have views of their own.
    // Sizes worked out up to then must not be kept.
    Join(b, a);
    Join(c, b);
    canvas.Show(*b);
    EXPECT_EQ(FindFault(canvas), "");
    // A's upper point has to account for the whole strip of A, B and C, not just for A as it was
    // when it was shown.
    EXPECT_EQ(Point(a, "flow_in").CurrentDimensions.Depth, 450);
}

} // namespace
