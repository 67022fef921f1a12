/*
 * Checks in which order managers are started and ended, what each is given, and that a log file
 * goes with each start. The managers used here do nothing but write their letter into the shared
 * string `calls`, so a whole run can be compared as one short text. Sorting and bundles are tested
 * on their own first, then `AppManagers` with managers that are given, found in the scene or made
 * by factories. `calls` is global, so the fixture empties it before each test.
 */
#include "Folders.h"

#include "engine/core/FrameLoop.h"
#include "engine/scene/World.h"
#include "foundation/logging/Log.h"
#include "foundation/managers/AppManagers.h"
#include "foundation/managers/TopologicalSort.h"

#include <gmock/gmock.h>

using namespace Common;

namespace {

std::string calls;

// Records its start as "A", followed by the managers that it was given, such as "(BC)", and its end as "-A".
struct Noting : IManager {
    virtual char Letter() const = 0;
    void Initialize(const ManagerBundle* managers) override {
        calls += Letter();
        // A null bundle leaves out the parentheses, whereas an empty one writes "()". That keeps a
        // manager that declares nothing distinct from one that declares an empty list.
        if (!managers)
            return;
        calls += '(';
        for (auto manager : managers->GetManagersOfType<Noting>())
            calls += manager->Letter();
        calls += ')';
    }
    void TearDown() override { calls += {'-', Letter()}; }
};

template <char letter>
struct Free : Noting, Engine::Trackable {
    char Letter() const override { return letter; }
};

// With no `Needed` classes this still returns a list, though an empty one, as for 'E' below.
template <char letter, class... Needed>
struct Needing : Free<letter> {
    std::optional<ManagerTypes> DependencyTypes() const override { return DependsOn<Needed...>(); }
};

template <char letter>
struct InScene : Engine::Component, Noting {
    char Letter() const override { return letter; }
};

// `Hen` and `Egg` need each other. The body has to wait until `Egg` is defined, which in turn
// needs `Hen` as a type.
struct Hen : Free<'H'> {
    std::optional<ManagerTypes> DependencyTypes() const override;
};
using Egg = Needing<'E', Hen>;
std::optional<ManagerTypes> Hen::DependencyTypes() const {
    return DependsOn<Egg>();
}

// Gives the sorted managers as a string of their letters; the cast throws if one is not a
// `Noting`.
std::string Sorted(const ManagerList& managers) {
    std::string letters;
    for (auto& manager : TopologicalSort(managers))
        letters += dynamic_cast<Noting&>(*manager).Letter();
    return letters;
}

TEST(TopologicalSort, PutsAManagerRightBeforeTheFirstThatNeedsIt) {
    Free<'A'> a;
    Free<'C'> c;
    Free<'D'> d;
    Needing<'B', Free<'C'>> needsC;
    Needing<'B', Free<'C'>, Free<'D'>> needsBoth;
    // 'A' keeps its place and 'C' is pulled forward to just before 'B'.
    EXPECT_EQ(Sorted({a, needsC, c}), "ACB");
    // The needed managers come in the order in which 'B' declares them, not in the order of the
    // list, where 'D' is ahead of 'C'.
    EXPECT_EQ(Sorted({needsBoth, d, c}), "CDB");
    // 'C' is needed but not in the list.
    EXPECT_THROW(Sorted({needsBoth, d}), std::out_of_range);
    Hen hen;
    Egg egg;
    EXPECT_THROW(Sorted({a, hen, egg}), CycleDependencyException);
}

TEST(ManagerBundle, RefusesTwoOfAClassAndKnowsOnlyWhatItHolds) {
    Free<'A'> a, another;
    // Both entries have the same class as their key, although the objects differ.
    EXPECT_THROW(ManagerBundle({{typeid(a), a}, {typeid(a), another}}), std::invalid_argument);
    ManagerBundle bundle({{typeid(a), a}});
    EXPECT_EQ(bundle.GetManager<Free<'A'>>(), &a);
    // The lookup goes by the exact class, so a base class finds nothing. `GetManagersOfType` does
    // accept a base class.
    EXPECT_EQ(bundle.GetManager<Noting>(), nullptr);
}

class AppManagersTest : public FoldersTest {
protected:
    // The loop uses the clock and the world uses the loop, so they must be declared in this order.
    Engine::ManualClock clock;
    Engine::FrameLoop loop{clock};
    Engine::World world{loop};

    AppManagersTest() {
        calls.clear();
        Logger::LogManager::SetRootLevel(Logger::LogLevel::DEBUG);
    }
    ~AppManagersTest() override { Logger::LogManager::RemoveAllAppenders(); }
};

TEST_F(AppManagersTest, StartsAllInOrderAndEndsThemInReverse) {
    Free<'G'> given;
    auto& scene = world.Scene().AddChild("Scene");
    scene.Add<InScene<'S'>>();
    auto& appManagers = scene.Add<AppManagers>();
    ManagerFactories factories;
    factories.AddTemplate([](Engine::Object& parent) -> Engine::Object& {
        auto& built = parent.AddChild("Built");
        // The manager sits on a child of the built object, so finding it takes a search below the
        // object that the factory returns.
        built.AddChild("Part").Add<InScene<'T'>>();
        return built;
    });
    factories.Add<InScene<'S'>>(); // already in the scene, so no second one may be created
    factories.Add<InScene<'C'>>();
    factories.Add<Needing<'B', InScene<'C'>, Free<'G'>>>();
    factories.Add<Needing<'E'>>();

    std::size_t all = 0;
    // This callback runs after the managers have started but before `DoneInitializing` turns true.
    appManagers.Initialize({given}, factories, [&](const ManagerBundle& managers) {
        EXPECT_FALSE(AppManagers::DoneInitializing());
        all = managers.GetManagersOfType<IManager>().size();
    });
    EXPECT_TRUE(AppManagers::DoneInitializing());
    // The given manager comes first, then those of the scene, the template and the remaining
    // factories. 'B' receives the two it declared, and 'E' an empty bundle.
    EXPECT_EQ(calls, "GSTCB(CG)E()");
    EXPECT_EQ(all, 6u);

    calls.clear();
    // 'T' is gone before the end, so it must be skipped: no "-T" appears, and the others still end
    // in reverse order.
    scene.FindInChildren<InScene<'T'>>()->GetObject().Destroy();
    appManagers.Dispose();
    EXPECT_FALSE(AppManagers::DoneInitializing());
    EXPECT_EQ(calls, "-E-B-C-S-G");
}

TEST_F(AppManagersTest, EveryStartHasALogFileThatItsEndCloses) {
    Ship("Logging/version", "2.1\n");
    Ship("PackageInformation/a.json", R"({"displayName": "Blocks", "version": "1.2", "commit": "abc"})");
    // A damaged file must not prevent the start or the line about the intact one.
    Ship("PackageInformation/b.json", "damaged");
    auto& log = Logger::LogManager::GetLogger("Some.Class");
    auto& appManagers = world.Scene().Add<AppManagers>();
    // The second start moves the first log aside, so "first" is expected in the previous file. The
    // same logger serves both runs.
    for (auto text : {"first", "second"}) {
        appManagers.Initialize({}, {});
        log.Info(text);
        appManagers.Dispose();
        log.Info("too late");
    }
    auto written = Data("qbe.log");
    EXPECT_THAT(written, testing::HasSubstr("\tLog framework version: 2.1\n"));
    EXPECT_THAT(written, testing::HasSubstr("\tPackageInformation: Blocks 1.2 abc\n"));
    EXPECT_THAT(written, testing::HasSubstr("\tsecond\n"));
    EXPECT_THAT(written, testing::Not(testing::HasSubstr("too late")));
    EXPECT_THAT(Data("qbe-previous.log"), testing::HasSubstr("\tfirst\n"));
}

} // namespace
