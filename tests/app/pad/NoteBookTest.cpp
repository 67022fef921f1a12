#include "app/pad/widgets/WidgetKinds.h"
#include "app/pad/widgets/book/NoteBookWidget.h"
#include "engine/services/Screen.h"
#include "engine/services/Storage.h"
#include "tests/engine/PlainPictureCodec.h"
#include "tests/foundation/LogRecorder.h"
#include "tests/qbe/blocks/CoreBlockRun.h"

#include <gmock/gmock.h>

#include <random>
#include <thread>

namespace Kinetra {
namespace {

using Engine::Vector2;
using testing::ElementsAre;
using Phase = Engine::DeviceInput::Phase;

struct Pictures : PlainPictureCodec {
    Pictures() { Engine::Storage::SetCurrent({std::make_shared<Engine::FolderPackage>(ASSETS), {}, {}}); }
    ~Pictures() override { Engine::Storage::SetCurrent({}); }
    std::optional<Vector2> SizeOf(std::string_view) override { return Vector2{64, 64}; }
};

// A book beside a running program, on a screen of 1280 x 800. Its address is 50.
struct NoteBook : testing::Test, Programming::CoreBlockRun {
    Pictures pictures;
    Engine::Pointers pointers{loop};
    Engine::Object& pad = world.Scene().AddChild("Pad");
    std::optional<WidgetFactory> factory;
    NoteBookWidget* book = nullptr;

    NoteBook() {
        Engine::Screen::Current() = {};
        Engine::Screen::Current().size = {1280, 800};
        pad.Add<Engine::Canvas>();
        factory.emplace(pad);
    }
    ~NoteBook() override { Engine::Screen::Current() = {}; }

    NoteBookWidget& Open(int songs = 0) {
        book = dynamic_cast<NoteBookWidget*>(factory->Create(540));
        for (int i = 1; i <= songs; ++i)
            book->musicSheets.push_back({"Song " + std::to_string(i), "", 10 * i, {120, 60}, {0, 16}, "", 0});
        book->BindToChannel(50);
        book->ApplyConfiguration({});
        book->Initialize();
        Frames(2);
        return *book;
    }
    void Say(float command) { Programming::EventTrigger<KeyChannel::Pair>(50).TriggerEvent(std::pair(999999, command)); }
    // What programs know.
    float Told(int key) { return std::stof(Evaluate("ReceiveFloatDictionaryEvent(50, " + std::to_string(key) + ")")); }
    Engine::AudioSource& Song() { return *world.Find<Engine::AudioSource>(); }
    // Clips are decoded on a thread of their own.
    void Until(const std::function<bool()>& holds) {
        for (int frame = 0; !holds(); ++frame) {
            ASSERT_LT(frame, 5000);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            Frames(1);
        }
    }
};

TEST_F(NoteBook, TurnsToSongsAndPlaysThemAsTheProgramSays) {
    Open();
    Write("Start SendFloatDictionaryEvent(50, 999999, 1006) CountLoop(2)[SendFloatDictionaryEvent(50, 999999, 1002)"
          " WaitForTrue(EqualOperator(ReceiveFloatDictionaryEvent(50, 1), 0)) Say(ReceiveFloatDictionaryEvent(50, 0))"
          " SendFloatDictionaryEvent(50, 999999, 1) WaitForTime(ReceiveFloatDictionaryEvent(50, 2))] Say('end')");
    for (int run = 0; run < 2; ++run) {
        Manager.GlobalStart();
        Until([&] { return Song().IsPlaying(); });
        EXPECT_EQ(Told(0), 1);
        EXPECT_NEAR(Song().GetClip()->Seconds(), Told(2), 0.1);
        Until([&] { return !Song().IsPlaying(); });
        Until([&] { return Song().IsPlaying(); });
        EXPECT_EQ(Told(0), 2);
        Manager.GlobalStop();
        factory->ResetWidgets();
        EXPECT_FALSE(Song().IsPlaying());
    }
    EXPECT_THAT(Errors, testing::IsEmpty());
}

} // namespace
} // namespace Kinetra
