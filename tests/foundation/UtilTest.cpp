/*
 * Checks small helpers: the conversion of joystick positions and steering into motor speeds,
 * hexadecimal text, a set of weak references, functions on lists and the default routine runner.
 * Most tests are tables of inputs and expected results, or short sequences of calls.
 */
#include "engine/services/Screen.h"
#include "foundation/util/Collections.h"
#include "foundation/util/HexStringUtil.h"
#include "foundation/util/RoutineRunner.h"
#include "foundation/util/SpeedAndSteering.h"
#include "foundation/util/WeakSet.h"
#include "tests/engine/Stage.h"

using namespace Common;

namespace {

TEST(SpeedAndSteering, SplitsIntoTwoMotors) {
    struct Case {
        int speed, steer, first, second;
    };
    // One motor keeps the speed, and the other gets speed * (100 - 2 * |steer|) / 100. A negative
    // steer swaps them. For 50 and 25 that is 50 * 50 / 100 = 25. Halves go to the even number:
    // 2.5 becomes 2 and 3.5 becomes 4. Results are limited to 100, so 80 steered 150 gives -160
    // and ends at -100.
    for (auto [speed, steer, first, second] :
         {Case{50, 25, 50, 25}, Case{75, -50, 0, 75}, Case{100, 100, 100, -100}, Case{40, -100, -40, 40},
          Case{150, 0, 100, 100}, Case{5, 25, 5, 2}, Case{7, 25, 7, 4}, Case{80, 150, 80, -100}, Case{30, 5, 30, 27},
          Case{-60, -25, -30, -60}}) {
        SCOPED_TRACE(testing::Message() << speed << " steered " << steer);
        EXPECT_EQ(SpeedAndSteering::GetMotorSpeedsFromSpeedAndSteering(speed, steer), std::pair(first, second));
    }
}

TEST(SpeedAndSteering, FollowsTheJoystick) {
    struct Case {
        float x, y, speed, steering;
    };
    // The speed is the distance from the center, limited to 100, with the sign of `y`. So 30, -40
    // gives -50, and its steering is negative as well although `x` is positive. A purely sideways
    // position means full steering.
    for (auto [x, y, speed, steering] :
         {Case{0, 0, 0, 0}, Case{60, 80, 100, 21.06f}, Case{30, -40, -50, -21.06f}, Case{100, 100, 100, 26.56f},
          Case{50, 0, 50, 100}, Case{-50, 0, 50, -100}, Case{0, -80, -80, 0}}) {
        SCOPED_TRACE(testing::Message() << x << ", " << y);
        EXPECT_FLOAT_EQ(SpeedAndSteering::CalculateSpeed(x, y), speed);
        EXPECT_NEAR(SpeedAndSteering::CalculateSteering(x, y), steering, 0.01f);
    }
}

TEST(HexStringUtil, WritesTwoDigitsAByte) {
    EXPECT_EQ(HexStringUtil::ByteArrayToString(std::vector<std::uint8_t>{10, 255}), "0aff");
}

struct Observer : Engine::Trackable {};

TEST(WeakSet, LosesWhatIsDestroyed) {
    WeakSet<Observer> set;
    Observer kept, removed;
    auto freed = std::make_unique<Observer>();
    // `kept` is added twice but counts once, which gives 3.
    for (auto observer : {freed.get(), &kept, &removed, &kept})
        set.Add(*observer);
    EXPECT_EQ(set.Count(), 3u);
    auto elements = set.GetElementSet();
    freed.reset();
    set.Remove(removed);
    // The list was taken before the destruction, and its reference has become empty by itself. The
    // set also drops the freed observer without a call to `Remove`.
    EXPECT_FALSE(elements[0]);
    EXPECT_EQ(set.GetElementSet(), std::vector<Engine::Ref<Observer>>{kept});
    EXPECT_FALSE(set.Contains(removed));
}

TEST(Collections, MemoCallsOncePerArgument) {
    int calls = 0;
    auto square = Memo<int>([&](int number) {
        ++calls;
        return number * number;
    });
    EXPECT_EQ(square(3), 9);
    EXPECT_EQ(square(3), 9);
    EXPECT_EQ(square(4), 16);
    EXPECT_EQ(calls, 2);
}

TEST(Collections, TryAddAndTryRemoveLookForEqualItems) {
    std::vector<std::string> list{"a", "b", "a"};
    TryAdd(list, "b");
    TryAdd(list, "c");
    // Removes the first "a" only. Adding "b" and removing "d" change nothing.
    TryRemove(list, "a");
    TryRemove(list, "d");
    EXPECT_EQ(list, (std::vector<std::string>{"b", "a", "c"}));
}

class RuntimeUtilTest : public Stage {};

TEST_F(RuntimeUtilTest, TheRoutineRunnerComesBackAfterItsDestruction) {
    auto& runner = RoutineRunner::GetDefault();
    EXPECT_EQ(&RoutineRunner::GetDefault(), &runner);
    runner.GetObject().Destroy();
    // The new runner must be there at once, without a frame in between.
    EXPECT_NE(&RoutineRunner::GetDefault(), &runner);
}

} // namespace
