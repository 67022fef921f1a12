/*
 * Puts a scene tree through random changes made from inside the callbacks of its own components.
 * Build adds small trees to the world, the frame loop calls the components back, and their
 * callbacks lead through Do to Act, which picks two components and one change, often causing
 * further callbacks. The static map of living components is the truth against which references are
 * checked. The limits on depth and actions are static too, so the test has to refill them before a
 * frame runs. After a frame, the test compares what the callbacks recorded with the state of the
 * tree.
 */
#include "engine/core/Clock.h"
#include "engine/core/FrameLoop.h"
#include "engine/core/Guard.h"
#include "engine/scene/World.h"

#include <gtest/gtest.h>

#include <random>

using namespace Engine;

namespace {

// Seeded anew for each round, so the seed in the trace of a failure replays the same decisions.
std::mt19937 dice;

// Gives 0 to sides - 1. The argument must not be 0, which is why Act looks for an empty list
// first.
unsigned Throw(std::size_t sides) {
    return static_cast<unsigned>(dice() % sides);
}

// Does random things to random objects in each of its callbacks. Checks the order of these callbacks, and that
// `friendly`, a reference to another component, becomes empty at the right time.
struct Imp : Component {
    // Holds the components between constructor and destructor, without owning them. A destroyed
    // component stays in here until it is freed.
    inline static std::map<int, Imp*> inMemory;
    inline static std::unique_ptr<Object> outside; // a tree that is not part of the world
    // Set by a destructor that runs outside of any action, cleared by the test before the next
    // frame.
    inline static bool isFreeing = false;
    // The numbers go on across seeds, so none is used twice. While depth falls back after an
    // action, actionsLeft only shrinks until the test refills it.
    inline static int made = 0, depth = 0, actionsLeft = 0;

    // The copy constructor does not mention this member, so a copy draws a number of its own and
    // does not take its original's place in the map.
    int number = ++made;
    Ref<Imp> friendly;
    // Remembered separately, because an empty reference can no longer tell whom it meant. 0 stands
    // for no friend, as numbers begin at 1.
    int friendsNumber = 0;
    bool created = false, on = false, destroyed = false;
    Event<> Poked;
    Connection pokes;
    RoutineHandle routine;

    explicit Imp(Ref<Imp> newFriend) : friendly(newFriend) { inMemory[number] = this; }
    // The flags start afresh, since a copy gets its own callbacks. It must not take over the
    // running routine of its original.
    Imp(const Imp& other) : Component(other), friendly(other.friendly), routine(other.routine) {
        inMemory[number] = this;
        EXPECT_FALSE(routine.IsRunning());
    }
    ~Imp() override {
        inMemory.erase(number);
        // Whoever was told of its creation must have been told of its destruction before it is
        // freed, unless the world is gone.
        EXPECT_TRUE(created == destroyed || !World::Exists());
        for (auto& [otherNumber, other] : inMemory)
            EXPECT_FALSE(created && !isFreeing && other->IsGone() && other->created && !other->destroyed)
                << "a component is freed before all destroyed components have been notified";
        // Turns off the check above for the rest of the frame. `ActSafely` may now destroy more objects, and other
        // components may be freed before these objects are notified.
        isFreeing = isFreeing || depth == 0;
        ActSafely();
    }

    void Created() override {
        EXPECT_FALSE(created);
        created = true;
        if (friendly)
            friendsNumber = friendly->number;
        else
            friendly.Reset();
        Live();
    }
    void Enabled() override {
        EXPECT_TRUE(created && !on);
        on = true;
        Live();
    }
    void Started() override { Live(); }
    void Update() override { Live(); }
    void LateUpdate() override { Live(); }
    void Resized() override { Live(); }
    void ChildrenChanged() override { Live(); }
    void Disabled() override {
        EXPECT_TRUE(on);
        on = false;
        // An object that is merely switched off can be enabled again. Only if it is gone do the
        // rules for the last callbacks apply.
        Do(IsGone());
    }
    void Destroyed() override {
        EXPECT_TRUE(created && !on && !destroyed);
        destroyed = true;
        Do(true);
    }

    void Live() {
        EXPECT_FALSE(IsGone());
        Do(false);
    }

    // Looks twice, because Act may destroy the friend, directly or through nested callbacks. If
    // Act throws, the second look is left out.
    void Do(bool isLast) {
        LookForFriend(isLast);
        Act();
        LookForFriend(isLast);
    }

    // If friend 7 is destroyed but still in memory, the reference must be empty in Update, yet
    // usable in Destroyed. Once 7 is freed, it must be empty in both.
    void LookForFriend(bool isLast) {
        auto found = inMemory.find(friendsNumber);
        EXPECT_EQ(bool(friendly), found != inMemory.end() && (isLast || !found->second->IsGone()));
    }

    // For destructors, because an exception that leaves one ends the process.
    void ActSafely() {
        try {
            Act();
        } catch (const std::exception&) {
        }
    }

    void Act();
};

void Build(Object& parent) {
    auto tree = std::make_unique<Object>("tree");
    tree->Rect().Stretch();
    tree->SetActive(Throw(4) > 0);
    auto& root = tree->Add<Imp>(nullptr);
    // The two components refer to each other, so the second reference can only be set once both
    // exist.
    root.friendly = tree->AddChild("part").Add<Imp>(root);
    parent.AddChild(std::move(tree));
}

// Lives in the routine's frame. Its destructor checks that the component is still reachable when
// the routine ends, and makes changes at that moment.
struct Clinging {
    Ref<Imp> imp;
    ~Clinging() {
        EXPECT_TRUE(imp);
        imp->ActSafely();
    }
};

Routine Cling(Ref<Imp> imp) {
    Clinging clinging{imp};
    // Has no end of its own. The routine finishes when Live throws or when its frame is destroyed,
    // and both run the destructor above.
    while (true) {
        co_await NextFrame();
        imp->Live();
    }
}

void Imp::Act() {
    if (!World::Exists() || depth == 4 || actionsLeft == 0)
        return;
    // A destructor counts depth back, because the actions below leave by return or by exception.
    struct Level {
        Level() { ++depth, --actionsLeft; }
        ~Level() { --depth; }
    } level;

    auto all = World::Current().FindAll<Imp>(Inactive::Include);
    // Prefers the acting component in one of four throws, so that callbacks often change the
    // object they run on. With an empty list it may return a component without an object, hence
    // the check below.
    auto any = [&]() -> Imp& {
        return all.empty() || (HasObject() && Throw(4) == 0) ? *this : *all[Throw(all.size())];
    };
    Imp &imp = any(), &other = any();
    if (!imp.HasObject() || !other.HasObject())
        return;
    Object &object = imp.GetObject(), &place = other.GetObject();
    // Above 150 components, building and copying turn into destroying, which keeps the tree from
    // growing without end.
    bool isFull = inMemory.size() > 150;

    switch (Throw(18)) {
    case 0:
    case 1:
        return isFull ? object.Destroy() : Build(place);
    case 2:
    case 3:
        return object.SetParent(place, Throw(2) ? Object::Keep::World : Object::Keep::Local);
    case 4:
        return isFull ? object.Destroy() : void(object.CopyTo(place));
    case 5:
    case 6:
        return object.SetActive(!object.IsActiveSelf());
    case 7:
        return imp.SetEnabled(!imp.IsEnabled());
    case 8:
        return object.Destroy();
    case 9:
        return imp.Destroy();
    case 10:
        return object.Rect().SetSize({float(Throw(9)), 5});
    case 11:
        return object.SetSiblingIndex(Throw(3));
    case 12:
        imp.routine = imp.StartRoutine(Cling(imp));
        return;
    case 13:
        return imp.Poked();
    case 14:
        pokes = imp.Poked.Connect(this, [this] { Live(); });
        return;
    case 15:
        if (outside)
            return object.SetParent(*outside, Object::Keep::Local);
        outside = std::make_unique<Object>("outside");
        return;
    case 16:
        if (outside && Throw(2))
            return outside->Destroy();
        // The pointer is already null when the tree is freed at the end of this statement, so
        // destructors that act can store a new tree here.
        std::exchange(outside, nullptr);
        return;
    default:
        // One throw in 18 ends here, so callbacks also fail in the middle of other changes.
        throw std::runtime_error("mischief");
    }
}

TEST(RandomTree, HoldsWhateverItsCallbacksDoToIt) {
    auto mischief = Messages().Connect([](auto, auto&, auto&) {});
    for (unsigned seed = 0; seed < 40 && !testing::Test::HasFailure(); ++seed) {
        SCOPED_TRACE(seed);
        dice.seed(seed);
        {
            ManualClock clock;
            FrameLoop loop(clock);
            World world(loop);
            for (int frame = 0; frame < 30; ++frame) {
                Imp::actionsLeft = 200;
                Imp::isFreeing = false;
                Build(world.Scene());
                clock.Advance(0.02);
                loop.RunFrame();
                for (auto imp : world.FindAll<Imp>(Inactive::Include)) {
                    EXPECT_FALSE(imp->IsGone() || imp->GetObject().IsGone());
                    EXPECT_EQ(imp->on, imp->IsEnabled() && imp->GetObject().IsActive());
                }
            }
            // Lets the callbacks make changes during the teardown too, as long as the world
            // exists.
            Imp::actionsLeft = 200;
        }
        // This tree does not belong to the world and has to be freed separately before the map can
        // be empty.
        Imp::outside.reset();
        EXPECT_TRUE(Imp::inMemory.empty());
    }
}

} // namespace
