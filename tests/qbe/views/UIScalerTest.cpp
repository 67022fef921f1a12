/*
 * Checks that canvas scale follows the screen's physical height: dots per inch over 72, cut to
 * three quarters below a height threshold in inches.
 */
#include "tests/engine/ui/TouchStage.h"

#include "qbe/views/UIScaler.h"

using namespace Programming;

namespace {

using UIScalerTest = TouchStage;

TEST_F(UIScalerTest, AUnitHasASizeInInches) {
    auto& screen = Engine::Screen::Current();
    screen.dotsPerInch = 192;
    canvas.GetObject().Add<UIScaler>();
    auto scaleAt = [&](float height) {
        screen.size = {1000, height};
        screen.Changed();
        return canvas.ScaleFactor();
    };
    EXPECT_FLOAT_EQ(scaleAt(4.7f * 192), 192 / 72.0f);
    EXPECT_FLOAT_EQ(UIScaler::ScaleFactor(), 1);
    // 4.69 inches is just under the threshold, so 0.75 * 192 / 72 = 2.
    EXPECT_FLOAT_EQ(scaleAt(4.69f * 192), 2);
    EXPECT_FLOAT_EQ(UIScaler::ScaleFactor(), 0.75f);
    EXPECT_FLOAT_EQ(scaleAt(1000), 192 / 72.0f);
    EXPECT_FLOAT_EQ(scaleAt(20), 192 / 72.0f) << "a window that shrinks to almost nothing must not change the scale";
    scaleAt(1000);
    // 1000 / 192 is about 5.2 inches, now below 6, and the scale must drop without another
    // Changed().
    UIScaler::SetHeightThreshold(6);
    EXPECT_FLOAT_EQ(canvas.ScaleFactor(), 2);
    // The threshold is static and outlives this test, so it is put back for later ones.
    UIScaler::SetHeightThreshold(4.7f);
    screen = {};
}

} // namespace
