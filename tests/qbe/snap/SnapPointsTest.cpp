/*
 * Checks the snap points themselves: which ones fit together, how their sizes follow from
 * formulas, and how connected blocks are released. It uses a minimal block instead of real program
 * blocks, so that each test decides exactly which points exist. Formulas are evaluated through an
 * environment, which looks either at the present connections or at those a candidate would make.
 */
#include "qbe/snap/SnapSystemFacade.h"
#include "tests/qbe/HeadlessView.h"

#include <gtest/gtest.h>

using namespace Programming;
using enum PhysicalDirection;
using enum SnapPointDimensionComponent;
using Formula = SnapPointFormula;

namespace {

// Wire is declared but not defined. It serves as a template argument that tells one kind of knob
// and socket from another, and Pipe below does the same.
struct Wire;

struct Knob : KnobBehaviour<Wire> {};
// Has the right kind for the socket but is turned away by the socket's own extra check, so the
// test can tell the two reasons for a refusal apart.
struct StrangeKnob final : Knob {};

struct Socket final : SocketBehaviour<Wire> {
    bool OtherCompatibilityCriteria(const SocketBehaviour::Knob& knob) const override {
        return !dynamic_cast<const StrangeKnob*>(&knob);
    }
};

struct OtherKnob final : KnobBehaviour<struct Pipe> {};

// The simplest block that the snap system can work with.
struct TinyBlock final : ISnapBlock {
    std::string Name() const override { return "Tiny"; }
    void OnPotentialDrag(Engine::Pointer&) override {}
    void OnSingleTap(Engine::Pointer&) override {}
    void OnDeleteBlock() override {}

    // The reference stays valid when more points are added, because the vector holds pointers and
    // the points do not move. Points keep the order in which they were added, and the long strip
    // below relies on that.
    SnapPoint& Add(std::string name, SnapPointAttributes attributes, bool isKnob, SnapPointDimensionFormula formula) {
        std::unique_ptr<CommonSnapPointBehaviour> behaviour;
        if (isKnob)
            behaviour = std::make_unique<Knob>();
        else
            behaviour = std::make_unique<Socket>();
        SnapPoints.push_back(
            std::make_unique<SnapPoint>(std::move(name), attributes, *this, std::move(behaviour), std::move(formula)));
        return *SnapPoints.back();
    }
};

TEST(SnapBehaviours, OnlyGoTogetherWithTheirKind) {
    Socket socket;
    EXPECT_TRUE(socket.ValidateKnob(Knob()));
    EXPECT_FALSE(socket.ValidateKnob(StrangeKnob()));
    EXPECT_FALSE(socket.ValidateKnob(OtherKnob()));
    // A socket does not accept another socket, even one of the same kind.
    EXPECT_FALSE(socket.ValidateKnob(socket));
}

TEST(SnapPoints, MatchByKindDirectionAndSurface) {
    constexpr auto Outer = SnapSurface::Outer, Inner = SnapSurface::Inner;
    struct Case {
        bool knobA;
        PhysicalDirection a;
        SnapSurface surfaceA;
        bool knobB;
        PhysicalDirection b;
        SnapSurface surfaceB;
        bool fits, fitsWithinOneBlock;
    };
    // Two points fit if one is a knob and the other a socket, and if they face opposite ways, such
    // as Right and Left. Two inner surfaces fit just within one block, while an inner and an outer
    // one fit in both cases.
    for (auto& [knobA, a, surfaceA, knobB, b, surfaceB, fits, fitsWithin] :
         {Case{true, Right, Outer, false, Left, Outer, true, true},
          Case{false, Down, Outer, true, Up, Outer, true, true},
          Case{true, Right, Outer, true, Left, Outer, false, false},
          Case{false, Right, Outer, false, Left, Outer, false, false},
          Case{true, Right, Outer, false, Right, Outer, false, false},
          Case{true, Right, Outer, false, Up, Outer, false, false},
          Case{true, Right, Inner, false, Left, Outer, true, true},
          Case{true, Right, Inner, false, Left, Inner, false, true}}) {
        SCOPED_TRACE(testing::Message() << knobA << static_cast<int>(a) << " " << knobB << static_cast<int>(b));
        auto block = Engine::Make<TinyBlock>();
        auto &one = block->Add("one", {a, surfaceA, false}, knobA, {0, 0, 0}),
             &two = block->Add("two", {b, surfaceB, false}, knobB, {0, 0, 0});
        // Both points really belong to the same block. It is the flag that decides which rule
        // applies, not the owner, and the answer must not depend on which point is asked.
        EXPECT_EQ(one.Matches(two, false), fits);
        EXPECT_EQ(two.Matches(one, false), fits);
        EXPECT_EQ(one.Matches(two, true), fitsWithin);
    }
}

TEST(SnapPointSizes, FollowTheirFormulas) {
    auto block = Engine::Make<TinyBlock>();
    auto& wide = block->Add("wide", {Down, SnapSurface::Outer, true}, false, {10, 20, 30});
    struct Case {
        Formula formula;
        float value;
    };
    // MaxWithGapMinimum gives the larger value unless the second exceeds the first by less than
    // the gap. For 10, 20 and 23 the excess is 10, so the result is 20 + 23 = 43. For 10 and 40
    // the excess of 30 is enough and 40 stays. The weighted average is 0 * 0.75 + 10 * 0.25 = 2.5.
    // In the last case the point has no peer, so 4 remains.
    for (auto& [formula, value] :
         {Case{Formula::Of(wide, Side2) + 5, 25}, Case{Formula::Max(Formula::Of(wide, Depth), 7), 30},
          Case{Formula::WeightedAverage(0, 10, 0.25f), 2.5f}, Case{Formula::MaxWithGapMinimum(10, 20, 23), 43},
          Case{Formula::MaxWithGapMinimum(20, 20, 23), 20}, Case{Formula::MaxWithGapMinimum(10, 40, 23), 40},
          Case{Formula::MaxWithGapMinimum(33, 10, 23), 33}, Case{Formula::Max(4, Formula::Peer(Side1)), 4}}) {
        NormalFormulaEnvironment environment;
        EXPECT_EQ(formula.Evaluate(wide, environment), value);
    }
    EXPECT_EQ(wide.CurrentDimensions, SnapPointDimension(10, 20, 30));
    // A size that was not worked out yet must differ from a real size of zero, or it could be
    // mistaken for a finished result.
    EXPECT_NE(SnapPointDimension(), SnapPointDimension(0, 0, 0));
}

TEST(SnapPointSizes, CanBeAskedForAsIfASnapWereMade) {
    auto placed = Engine::Make<TinyBlock>(), dragged = Engine::Make<TinyBlock>();
    auto& slot = placed->Add("slot", {Down, SnapSurface::Outer, true}, false, {Formula::Peer(Side1), 0, 0});
    auto& output = dragged->Add("output", {Up, SnapSurface::Outer, false}, true, {12, 0, 0});
    auto candidate = SnapModelLogic::ValidateSnapCandidate(output, slot, true);
    ASSERT_TRUE(candidate);
    // The slot takes Side1 from its peer. As if the snap were made, that is the 12 of the output;
    // with the present connections there is no peer and the result is 0.
    EXPECT_EQ(HypotheticalFormulaEnvironment(*candidate).Evaluate(slot).Side1, 12);
    EXPECT_EQ(NormalFormulaEnvironment().Evaluate(slot).Side1, 0);
    // Neither evaluation may leave a trace: the points stay unconnected and no size is stored in
    // them.
    EXPECT_FALSE(slot.ConnectedTo() || slot.CurrentDimensions.Valid || output.CurrentDimensions.Valid);
    // The same pair twice would give one point two peers, which the environment refuses at
    // construction.
    candidate->ExtraPairs.push_back(candidate->MainPair);
    EXPECT_THROW(HypotheticalFormulaEnvironment{*candidate}, std::logic_error);
}

// The blocks of a strip must not be destroyed recursively, because a very long strip would overflow the stack.
TEST(SnapPoints, LetGoOfAVeryLongStrip) {
    std::shared_ptr<TinyBlock> first, last;
    for (int i = 0; i < 100000; ++i) {
        auto block = Engine::Make<TinyBlock>();
        auto& in = block->Add("in", {Left, SnapSurface::Outer, false}, false, {0, 0, 0});
        block->Add("out", {Right, SnapSurface::Outer, true}, true, {0, 0, 0});
        // SnapPoints[1] is the "out" point of the block before, as it was added second. Once the
        // loop moves on, the blocks in the middle are owned through these connections alone.
        if (last)
            SnapSystemFacade::AttachSnapPoint(in, *last->SnapPoints[1]);
        else
            first = block;
        last = block;
    }
    std::weak_ptr<TinyBlock> watched = last;
    last.reset();
    // The end of the strip is still alive without a pointer of its own, so the connections do own
    // the blocks. Releasing the first block must then free all 100000.
    EXPECT_FALSE(watched.expired());
    first.reset();
    EXPECT_TRUE(watched.expired());
}

} // namespace
