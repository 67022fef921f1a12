#include "app/pad/seasons/ChristmasSpecial.h"
#include "app/pad/seasons/NewYearSpecial.h"
#include "engine/services/Preferences.h"
#include "engine/services/Storage.h"
#include "tests/engine/PlainPictureCodec.h"
#include "tests/engine/ui/TouchStage.h"

#include <thread>

using namespace Kinetra;
using namespace Engine;
using namespace std::chrono;

namespace {

class HolidaySpecialsTest : public TouchStage {
protected:
    struct Package {
        Package() { Storage::SetCurrent({std::make_shared<FolderPackage>(ASSETS), "", ""}); }
        ~Package() { Storage::SetCurrent({}); }
    } package;
    struct AnyPictures : PlainPictureCodec {
        std::optional<Vector2> SizeOf(std::string_view) override { return Vector2{66, 66}; }
    } pictures;
    Mixer mixer;

    HolidaySpecial* On(month_day day, HolidayPlace place = HolidayPlace::CustomController) {
        return MakeHolidaySpecial(place, canvas.GetObject(), local_days(2027y / day.month() / day.day()) + 13h);
    }
    template <class Condition>
    void WaitFor(Condition&& condition) {
        for (int tries = 0; tries < 3000 && !condition(); ++tries) {
            FinishDecoding();
            Frame(0);
        }
        ASSERT_TRUE(condition());
    }
};

TEST_F(HolidaySpecialsTest, EachHasItsDaysAndPlaces) {
    auto kind = [&](month_day day, HolidayPlace place) {
        auto special = On(day, place);
        return !special ? "" : dynamic_cast<ChristmasSpecial*>(special) ? "Christmas" : "New Year";
    };
    struct Case {
        month_day day;
        const char *onSplashScreen, *overPad;
    };
    for (auto [day, onSplashScreen, overPad] : {Case{November / 30, "", ""},
                                                {December / 1, "", "Christmas"},
                                                {December / 26, "", "Christmas"},
                                                {December / 27, "", ""},
                                                {December / 31, "New Year", "New Year"},
                                                {January / 1, "New Year", "New Year"},
                                                {January / 2, "", ""}}) {
        EXPECT_STREQ(kind(day, HolidayPlace::SplashScreen), onSplashScreen) << unsigned(day.month());
        EXPECT_STREQ(kind(day, HolidayPlace::CustomController), overPad) << unsigned(day.month());
    }
}

TEST_F(HolidaySpecialsTest, TheWireHangsBetweenItsFixedLights) {
    LightString wire;
    wire.Hang(1000);
    auto& lights = wire.Lights();
    ASSERT_EQ(lights.size(), 17u);
    EXPECT_FLOAT_EQ(lights.front().position.x + lights.back().position.x, 1000);
    for (int i = 0; i < 300; ++i)
        wire.Step(1 / 60.0f, {0, -1000}, [] { return false; });
    for (std::size_t i = 0; i < lights.size(); ++i) {
        float height = lights[i].position.y;
        EXPECT_TRUE(i % 4 == 0 ? height == 0 : height < -5) << height;
        if (i > 0) {
            EXPECT_NEAR((lights[i].position - lights[i - 1].position).Length(), 82, 1);
        }
    }
    wire.Step(1 / 60.0f, {0, -1000}, [] { return true; });
    EXPECT_FALSE(lights.front().isFixed);
}

TEST_F(HolidaySpecialsTest, ChristmasFadesInAndOut) {
    auto& special = dynamic_cast<ChristmasSpecial&>(*On(December / 24));
    int begun = 0, ended = 0;
    special.StartAnimation([&] { ++begun; });
    WaitFor([&] { return special.audioSource->IsPlaying(); });
    Frames(100);
    EXPECT_GT(special.sparks->Count(), 20u);
    float heard = special.audioSource->Volume();
    EXPECT_NEAR(heard, 0.5f, 0.05f);
    special.StopAnimation([&] { ++ended; });
    Frame();
    EXPECT_NEAR(special.audioSource->Volume(), heard, 0.02f);
    Frames(20);
    EXPECT_EQ(special.sparks->Count(), 0u) << "no sparks may be left, because they could cover a program";
    Frames(190);
    EXPECT_FALSE(special.audioSource->IsPlaying());
    EXPECT_FALSE(special.sparks->drawMore);
    EXPECT_EQ(begun, 0);
    EXPECT_EQ(ended, 1);
}

TEST_F(HolidaySpecialsTest, WhatIsStoppedBeforeItsSongIsThereNeverBegins) {
    auto& special = dynamic_cast<ChristmasSpecial&>(*On(December / 24));
    special.StartAnimation(nullptr);
    special.StopAnimation(nullptr);
    std::this_thread::sleep_for(milliseconds(200));
    Frames(10);
    EXPECT_FALSE(special.audioSource->IsPlaying());
    EXPECT_FALSE(special.sparks->drawMore);
}

TEST_F(HolidaySpecialsTest, ThreeRocketsTakeThreeSeconds) {
    auto special = On(December / 31);
    bool isComplete = false, hasEnded = false;
    special->Ended.Add(special, [&] { hasEnded = true; });
    special->StartAnimation([&] { isComplete = true; });
    Frame();
    FinishDecoding();
    Frame();
    EXPECT_TRUE(special->GetObject().FindInChildren<AudioSource>()->IsPlaying()) << "the first rocket must be heard";
    Frames(59);
    EXPECT_GT(dynamic_cast<NewYearSpecial&>(*special).sparks->Count(), 50u);
    Frames(85);
    EXPECT_FALSE(isComplete);
    Frames(10);
    EXPECT_TRUE(isComplete);
    EXPECT_TRUE(hasEnded);
}

} // namespace
