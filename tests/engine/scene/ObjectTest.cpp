/*
 * Checks trees of scene objects: which callbacks their components get and when, how references
 * behave after destruction and copying, and how sizes, searches, routines and layers follow the
 * tree. Components such as `Probe` write their callbacks into the global `heard`. `Heard` hands
 * out that list and empties it, so an expectation covers what happened since the last call.
 * Destruction takes two steps that several tests rely on: references read as empty at once, while
 * the last callbacks and the freeing wait for the end of the frame.
 */
#include "tests/engine/Stage.h"

#include "engine/scene/Curve.h"

#include <gmock/gmock.h>

using namespace Engine;

namespace {

std::vector<std::string> heard;

struct Probe : Component {
    std::string name;
    Ref<Probe> friendly;
    Ref<Object> target;
    std::vector<Ref<Object>> targets;
    Event<> Changed;

    explicit Probe(std::string newName = "probe") : name(std::move(newName)) {}
    void Say(const char* what) { heard.push_back(name + " " + what); }
    void Created() override { Say("created"); }
    void Enabled() override { Say("enabled"); }
    void Started() override { Say("started"); }
    void Update() override { Say("update"); }
    void Disabled() override { Say("disabled"); }
    void Destroyed() override { Say("destroyed"); }
    void Resized() override { Say("resized"); }
};

struct Early : Component {
    static constexpr int UpdateOrder = UpdateOrders::Tweens;
    void Update() override { heard.push_back("early"); }
};

class ObjectTest : public Stage {
protected:
    void SetUp() override { heard.clear(); }
    std::vector<std::string> Heard() { return std::exchange(heard, {}); }
    using Words = std::vector<std::string>;
};

TEST_F(ObjectTest, ATreeHearsNothingBeforeItIsWholeAndJoins) {
    auto tree = std::make_unique<Object>("tree");
    tree->Add<Probe>("a");
    auto& hidden = tree->AddChild("hidden");
    hidden.SetActive(false);
    hidden.Add<Probe>("b");
    tree->AddChild("child").Add<Probe>("c");
    EXPECT_EQ(Heard(), Words{});
    world.Scene().AddChild(std::move(tree));
    // Created reaches the whole active tree before the first Enabled, so Enabled can rely on the
    // other parts being set up. Started waits for the next frame and comes before the first update
    // there. The hidden part gets its Created when it is first shown.
    EXPECT_EQ(Heard(), (Words{"a created", "c created", "a enabled", "c enabled"}));
    Frame();
    EXPECT_EQ(Heard(), (Words{"a started", "c started", "a update", "c update"}));
    hidden.SetActive(true);
    EXPECT_EQ(Heard(), (Words{"b created", "b enabled"}));
}

TEST_F(ObjectTest, EnabledFollowsTheWholeParentChainAndTheOwnSwitch) {
    auto& parent = NewObject();
    auto& probe = parent.AddChild("child").Add<Probe>("p");
    Frame();
    Heard();
    parent.SetActive(false);
    probe.SetEnabled(false);
    // The component's own switch is still off, so the parent's return gives no callback. Switching
    // it on later brings "enabled" without a second "started".
    parent.SetActive(true);
    Frame();
    EXPECT_EQ(Heard(), Words{"p disabled"});
    probe.SetEnabled(true);
    Frame();
    EXPECT_EQ(Heard(), (Words{"p enabled", "p update"}));
}

TEST_F(ObjectTest, ADestroyedObjectIsGoneAtOnceAndFreedAtTheEndOfTheFrame) {
    auto& parent = NewObject();
    auto& child = parent.AddChild("child");
    Ref<Probe> probe = child.AddChild("grandchild").Add<Probe>("p");
    Frame();
    Heard();
    child.Destroy();
    child.Destroy();
    EXPECT_FALSE(probe);
    EXPECT_EQ(parent.ChildCount(), 0u);
    EXPECT_EQ(Heard(), Words{});
    Frame();
    EXPECT_EQ(Heard(), (Words{"p disabled", "p destroyed"}));
}

struct Gauge : Component {
    Ref<Probe> needle;
    // Uses the reference unchecked: the last callbacks of a component still reach the parts that
    // are destroyed together with it.
    void Disabled() override { needle->Say("turned back"); }
    void Destroyed() override {
        if (needle)
            needle->Changed();
    }
};

TEST_F(ObjectTest, LastCallbacksReachTheirOwnPartsButNobodyElseDoes) {
    auto& gauge = NewObject().Add<Gauge>();
    auto& needle = gauge.GetObject().AddChild("needle").Add<Probe>("needle");
    gauge.needle = needle;
    // This reference belongs to the handler and not to a component being destroyed, so it reads as
    // empty at the same moment in which the gauge's own reference still works.
    needle.Changed.Add([seen = Ref(needle)] { heard.push_back(seen ? "seen" : "unseen"); });
    gauge.GetObject().Destroy();
    Heard();
    Frame();
    EXPECT_EQ(Heard(), (Words{"needle turned back", "unseen", "needle disabled", "needle destroyed"}));
}

TEST(World, ClosesItsScenesBeforeWhatTheyUse) {
    heard.clear();
    ManualClock clock;
    FrameLoop loop(clock);
    {
        // The gauge in the scene uses a service among the persistent objects. "turned back" must
        // come before the service's own end, so the scene has to close first. The block ends the
        // world while the loop and the clock still exist.
        World world(loop);
        auto& view = world.Scene().Add<Gauge>();
        view.needle = world.Persistent().AddChild("service").Add<Probe>("service");
    }
    EXPECT_EQ(heard, (std::vector<std::string>{"service created", "service enabled", "service turned back",
                                               "service disabled", "service destroyed"}));
}

struct Suicidal : Component {
    std::string text = "still here after its own destruction";
    void Update() override {
        // The component's memory outlives this call, so `text` can be read afterwards. The
        // exception then ends this update alone, and "q" is still updated.
        GetObject().Destroy();
        heard.push_back(text);
        throw std::runtime_error("and failing");
    }
};

TEST_F(ObjectTest, UpdatesComeInOrderAndSurviveDestructionAndErrors) {
    NewObject().Add<Probe>("p");
    NewObject().Add<Suicidal>();
    NewObject().Add<Probe>("q");
    // Added last but updated first, because of its `UpdateOrder`. The probes share an order and
    // keep the sequence in which they were added.
    NewObject().Add<Early>();
    Heard();
    Frame();
    EXPECT_EQ(Heard(), (Words{"p started", "q started", "early", "p update", "still here after its own destruction",
                              "q update"}));
    EXPECT_EQ(std::exchange(errors, {}), Words{"std::runtime_error: and failing"});
    Frame();
    EXPECT_EQ(Heard(), (Words{"early", "p update", "q update"}));
}

TEST_F(ObjectTest, ACopyRefersToItselfAndHasNoSubscribers) {
    auto& outside = NewObject("outside");
    auto& original = NewObject("original");
    auto& a = original.Add<Probe>("a");
    auto& childProbe = original.AddChild("child").Add<Probe>("b");
    a.friendly = childProbe;
    a.targets = {&original, &outside, original.Child(0)};
    childProbe.target = original;
    int raised = 0;
    a.Changed.Add([&] { ++raised; });

    // References into the copied tree must now point to the counterparts in the copy, while those
    // to the outside stay: `targets` {original, outside, child} becomes {copy, outside, the copy's
    // child}.
    auto& copy = original.CopyTo(world.Scene());
    auto& copiedA = *copy.Find<Probe>();
    EXPECT_EQ(copiedA.friendly.Get(), copy.Child(0).Find<Probe>());
    EXPECT_EQ(copiedA.friendly->target.Get(), &copy);
    EXPECT_EQ(copiedA.targets[0].Get(), &copy);
    EXPECT_EQ(copiedA.targets[1].Get(), &outside);
    EXPECT_EQ(copiedA.targets[2].Get(), &copy.Child(0));
    copiedA.Changed();
    EXPECT_EQ(raised, 0);
    EXPECT_EQ(a.friendly.Get(), &childProbe);
}

Routine Count(int* count) {
    while (true) {
        ++*count;
        co_await NextFrame();
    }
}

TEST_F(ObjectTest, WhatIsMissingIsNamedWithItsPlace) {
    auto& object = NewObject("panel").AddChild("row");
    auto& probe = object.Add<Probe>();
    auto textOf = [](auto use) {
        try {
            use();
        } catch (const MissingReference& missing) {
            return std::string(missing.what());
        }
        return std::string();
    };
    using testing::HasSubstr;
    EXPECT_EQ(&object.Get<Probe>(), &probe);
    EXPECT_THAT(textOf([&] { object.Get<Early>(); }), AllOf(HasSubstr("Early"), HasSubstr("Scene/panel/row")));
    EXPECT_THAT(textOf([&] { probe.target->SetLayer(1); }),
                AllOf(HasSubstr("Engine::Object"), HasSubstr("Probe"), HasSubstr("Scene/panel/row")));
    // The destroyed component keeps its memory and its place until the end of the frame, so the
    // message can still name both.
    probe.Destroy();
    EXPECT_THAT(textOf([&] { probe.target->SetLayer(1); }), AllOf(HasSubstr("Probe"), HasSubstr("Scene/panel/row")));
}

TEST_F(ObjectTest, ARoutineEndsWithItsObjectsActivity) {
    auto& object = NewObject();
    auto& probe = object.Add<Probe>();
    int count = 0;
    // Counts 1 at once, and 2 in the next frame although the component is switched off by then.
    // Deactivating the object ends the routine, and activating it again does not bring it back.
    probe.StartRoutine(Count(&count));
    probe.SetEnabled(false);
    Frame();
    EXPECT_EQ(count, 2);
    object.SetActive(false);
    object.SetActive(true);
    Frame();
    EXPECT_EQ(count, 2);
    // Starts although the component is still off, which adds 1. The object's destruction ends it
    // before the next frame could add more.
    probe.StartRoutine(Count(&count));
    object.Destroy();
    Frame();
    EXPECT_EQ(count, 3);
}

TEST_F(ObjectTest, ARoutineOfAHiddenComponentIsReportedAndBreaksNoEvent) {
    auto& probe = NewObject().Add<Probe>();
    probe.GetObject().SetActive(false);
    int count = 0;
    RoutineHandle routine;
    // The refused start must be reported without an exception, which would end the raise before
    // the second handler sets 10.
    probe.Changed.Add([&] { routine = probe.StartRoutine(Count(&count)); });
    probe.Changed.Add([&] { count = 10; });
    probe.Changed();
    EXPECT_EQ(count, 10);
    EXPECT_FALSE(routine.IsRunning());
    EXPECT_EQ(std::exchange(errors, {}).size(), 1u);
}

TEST_F(ObjectTest, FindsDepthFirstAndSkipsTheInactive) {
    auto& root = NewObject();
    auto& first = root.AddChild("first").Add<Probe>("1");
    auto& second = root.AddChild("second").AddChild("below").Add<Probe>("2");
    EXPECT_EQ(root.FindInChildren<Probe>(), &first);
    first.GetObject().SetActive(false);
    EXPECT_EQ(root.FindAllInChildren<Probe>(), std::vector<Probe*>{&second});
    EXPECT_EQ(root.FindAllInChildren<Probe>(Inactive::Include), (std::vector<Probe*>{&first, &second}));
    EXPECT_EQ(second.GetObject().FindInParents<Probe>(), &second);
}

TEST_F(ObjectTest, SizesFollowTheirParentInTheSameStatement) {
    auto& parent = NewObject();
    parent.Rect().SetSize({200, 100});
    auto& child = parent.AddChild("child");
    // The margins are left, bottom, right and top: 200 - 10 - 30 = 160 and 100 - 20 - 40 = 40.
    // Widening the parent by 100 later gives 260 without waiting for a frame.
    child.Rect().Stretch(10, 20, 30, 40);
    child.Add<Probe>("p");
    Heard();
    EXPECT_EQ(child.Rect().Size(), (Vector2{160, 40}));
    parent.Rect().SetSize({300, 100});
    EXPECT_EQ(child.Rect().Size(), (Vector2{260, 40}));
    EXPECT_EQ(Heard(), Words{"p resized"});
    EXPECT_EQ(child.Rect().OffsetMin(), (Vector2{10, 20}));
    EXPECT_EQ(child.Rect().OffsetMax(), (Vector2{-30, -40}));
}

struct Fleeting : Component {
    void Resized() override {
        Say();
        // In the test below, child 0 is this object itself: "a" goes first and its replacement is
        // added at the end, so "b" is child 0 when its turn comes.
        GetObject().Parent()->Child(0).Destroy();
        GetObject().Parent()->AddChild("new").Rect().Stretch();
    }
    void Say() { heard.push_back(GetObject().Name() + " " + std::to_string(int(Rect().Width()))); }
};

TEST_F(ObjectTest, SizeCallbacksComeWhenAllSizesAreRightAndMayChangeTheTree) {
    auto& parent = NewObject();
    for (auto name : {"a", "b", "c", "d"}) {
        parent.AddChild(name).Rect().Stretch();
        parent.FindChild(name)->Add<Fleeting>();
    }
    Heard();
    parent.Rect().SetSize({200, 100});
    EXPECT_EQ(Heard(), (Words{"a 200", "b 200", "c 200", "d 200"}));
    // The four replacements have no `Fleeting`, so their own sizing causes no further changes.
    EXPECT_EQ(parent.ChildCount(), 4u);
    EXPECT_EQ(parent.Child(3).Rect().Width(), 200);
}

void ExpectNear(Vector2 a, Vector2 b) {
    EXPECT_NEAR(a.x, b.x, 1e-3);
    EXPECT_NEAR(a.y, b.y, 1e-3);
}

TEST_F(ObjectTest, WorldCornersTurnCounterClockwiseAboutThePivot) {
    auto& parent = NewObject();
    parent.Rect().SetAnchoredPosition({100, 100});
    auto& object = parent.AddChild("turned");
    object.Rect().SetPivot({0, 0});
    object.Rect().SetSize({20, 10});
    object.Rect().SetLocalEulerAngles({0, 0, 90});
    // A turn by 90 degrees maps (x, y) to (-y, x). The corner (20, 10) becomes (-10, 20), which is
    // (90, 120) from the pivot at (100, 100). With the parent's scale of 2 it becomes (80, 140).
    auto corners = object.Rect().WorldCorners();
    ExpectNear(corners[0], {100, 100});
    ExpectNear(corners[1], {90, 100});
    ExpectNear(corners[2], {90, 120});
    ExpectNear(corners[3], {100, 120});
    parent.Rect().SetLocalScale(2);
    ExpectNear(object.Rect().WorldCorners()[2], {80, 140});
    EXPECT_TRUE(object.Rect().ContainsWorld({85, 130}));
    EXPECT_FALSE(object.Rect().ContainsWorld({105, 130}));
    parent.Rect().SetLocalScale(0);
    EXPECT_FALSE(object.Rect().ContainsWorld({100, 100}));
}

TEST_F(ObjectTest, AnObjectKeepsItsWorldPlaceOrItsLocalValuesWhenItMovesToAnotherParent) {
    auto& from = NewObject("from");
    auto& to = NewObject("to");
    to.Rect().SetAnchoredPosition({50, 0});
    to.Rect().SetLocalScale(2);
    to.Rect().SetLocalEulerAngles({0, 0, 90});
    auto& object = from.AddChild("moving");
    object.Rect().SetAnchoredPosition({10, 20});
    // In `to`, a local (10, 20) turns into (-20, 10), doubles to (-40, 20) and moves by (50, 0) to
    // (10, 20), so the position happens to stay the same. Keeping the world scale and angle takes
    // local values of 0.5 and -90 degrees.
    object.SetParent(to, Object::Keep::World);
    ExpectNear(object.Rect().WorldPosition().Flat(), {10, 20});
    EXPECT_EQ(object.Rect().WorldScale(), (Vector2{1, 1}));
    EXPECT_EQ(object.Rect().WorldEulerAngles(), Vector3(0, 0, 0));
    Vector2 local = object.Rect().AnchoredPosition();
    object.SetParent(from, Object::Keep::Local);
    EXPECT_EQ(object.Rect().AnchoredPosition(), local);
    EXPECT_THROW(to.SetParent(to.AddChild("below"), Object::Keep::Local), std::logic_error);
}

struct Jealous : Component {
    Ref<Object> child;
    void ChildrenChanged() override {
        if (child)
            child->Destroy();
    }
};

TEST_F(ObjectTest, WhatIsDestroyedTakesNoPartInTheTree) {
    auto& from = NewObject("from");
    auto& to = NewObject("to");
    auto& child = from.AddChild("child");
    child.Destroy();
    child.SetParent(to, Object::Keep::World);
    EXPECT_EQ(to.ChildCount(), 0u);

    auto& moving = from.AddChild("moving");
    from.Add<Jealous>().child = moving;
    // Leaving `from` calls `ChildrenChanged` there, which destroys the object during its move. It
    // must not be found in `to` afterwards.
    moving.SetParent(to, Object::Keep::World);
    EXPECT_EQ(to.ChildCount(), 0u);

    Ref<Object> late = to.AddChild("late");
    from.Destroy();
    // Moving under a destroyed parent makes the object's references empty at once, whereas a new
    // child added below stays valid until the frame ends.
    late->SetParent(from, Object::Keep::Local);
    EXPECT_FALSE(late);
    // A destroyed object exists until the end of the frame. Children that are added until then are destroyed with the
    // object.
    Ref<Probe> filled = from.AddChild("too late").Add<Probe>();
    EXPECT_TRUE(filled);
    Frame();
    EXPECT_FALSE(filled);
}

TEST_F(ObjectTest, SiblingsMoveAndChangesClimbToTheTop) {
    auto& parent = NewObject();
    for (auto name : {"a", "b", "c", "d"})
        parent.AddChild(name);
    auto order = [&] {
        std::string names;
        for (auto& child : parent.Children())
            names += child->Name();
        return names;
    };
    parent.Child(0).SetSiblingIndex(2);
    EXPECT_EQ(order(), "bcad");
    parent.Child(3).SetAsFirstSibling();
    EXPECT_EQ(order(), "dbca");
    parent.Child(0).SetAsLastSibling();
    EXPECT_EQ(order(), "bcad");

    // Clears the marks left by the setup, so that those found below come from moving the child,
    // which must mark its parent too.
    for (auto object : {&parent, parent.Parent(), &parent.Child(1)})
        object->TakeChanged();
    parent.Child(1).Rect().SetAnchoredPosition({1, 1});
    EXPECT_TRUE(parent.Child(1).TakeChanged());
    EXPECT_TRUE(parent.TakeChanged());
}

TEST(Curve, HoldsItsEndsAndPassesItsKeys) {
    Curve curve({{1, 10}, {2, 20}, {3, 0}});
    EXPECT_FLOAT_EQ(curve.Evaluate(-5), 10);
    // Halfway between the keys (1, 10) and (2, 20). Outside its keys the curve holds the nearest
    // end, and without keys it gives 0.
    EXPECT_FLOAT_EQ(curve.Evaluate(1.5f), 15);
    EXPECT_FLOAT_EQ(curve.Evaluate(2), 20);
    EXPECT_FLOAT_EQ(curve.Evaluate(99), 0);
    EXPECT_FLOAT_EQ(Curve::Linear(0, 0, 4, 8).Evaluate(1), 2);
    EXPECT_FLOAT_EQ(Curve().Evaluate(1), 0);
}

TEST_F(ObjectTest, WhatIsAddedLiesOnTheLayerOfItsPlace) {
    auto &canvas = NewObject("canvas"), &preview = NewObject("preview");
    canvas.SetLayer(8);
    preview.SetLayer(9);
    auto tree = std::make_unique<Object>("block");
    auto &face = tree->AddChild("face"), &scenery = tree->AddChild("scenery");
    scenery.SetLayer(12);
    // Moves the ownership and not the objects, so `face` and `scenery` stay valid. The block and
    // its face take layer 8, while `scenery` keeps its own 12, also when the block later moves to
    // layer 9.
    auto& block = canvas.AddChild(std::move(tree));
    auto& later = face.AddChild("later");
    EXPECT_EQ(std::tuple(block.Layer(), later.Layer(), scenery.Layer()), std::tuple(8, 8, 12));
    block.SetParent(preview, Object::Keep::Local);
    EXPECT_EQ(std::tuple(block.Layer(), later.Layer(), scenery.Layer()), std::tuple(9, 9, 12));
}

} // namespace
