/*
 * Measures the frame rate, memory use and execution speed, and shows them in front of the canvas.
 * `Update` records one entry per frame, from which `MeasureFrames` and `MeasureExecution` derive
 * their results. `Show` then formats the latest results, but less often than they are measured.
 * The feature `FrameCounter` decides whether the object is active.
 */
#include "FrameCounter.h"

#include "engine/draw/Renderer.h"
#include "engine/services/Culture.h"
#include "engine/services/System.h"
#include "engine/sound/Clip.h"
#include "qbe/execution/scheduling/Execution.h"
#include "qbe/records/FeatureManager.h"

namespace Programming {

using namespace Engine;

// Where the column of values begins: the labels start at 8 and are 150 wide, which makes 158. The
// width of the plate in `Show` depends on it too.
static constexpr float valuesBegin = 158;

void FrameCounter::Initialize(const Common::ManagerBundle* managers) {
    auto& features = *managers->GetManager<FeatureManager>();
    features.OnFeatureToggled.Add(this, [this](Feature feature, bool isOn) {
        if (feature == Feature::FrameCounter)
            GetObject().SetActive(isOn);
    });
    GetObject().SetActive(features.FeatureIsEnabled(Feature::FrameCounter));
}

std::optional<Common::ManagerTypes> FrameCounter::DependencyTypes() const {
    return Common::DependsOn<FeatureManager>();
}

void FrameCounter::Update() {
    double now = Time().RealTime();
    // Gives the first frame a predecessor, so that `back()` is valid and the pause is 0.
    if (frameInfos.empty())
        frameInfos.push_back({now, 0, 0});
    // `UnscaledDeltaTime` leaves out the time during which the app was paused, but the frame rate must include it. Long
    // frames are therefore measured in real time.
    double pause = now - frameInfos.back().RecordedTime;
    // A gap of 0.5 s counts as 0.5 s, while one of 0.02 s takes the engine's own value.
    float length = pause > 0.35 ? static_cast<float>(pause) : Time().UnscaledDeltaTime();
    // `ram` is in millions of bytes. Without an earlier reading the rate is 0, or else all memory
    // in use would count as growth. A rise from 200 to 201 within 0.02 s gives 50 per second.
    double before = std::exchange(ram, static_cast<double>(System::Current().MemoryInUse()) / 1e6);
    frameInfos.push_back({now, length, before > 0 && length > 0 ? static_cast<float>(ram - before) / length : 0});
    MeasureFrames(now);
    MeasureExecution(now);
    // Updates the text only twice a second. Each update makes the app render the window again, and nobody can read
    // faster.
    if (now < shownAt + 0.5)
        return;
    shownAt = now;
    Show();
}

void FrameCounter::MeasureFrames(double now) {
    if (frameInfos.size() <= CalcFPSForLastXFrames)
        return;
    maxDeltaTime = maxRAMRate = 0;
    double sum = 0;
    // Goes from the newest frame to the oldest. The newest `CalcFPSForLastXFrames` give the sum
    // for the frame rate, while the older ones count only towards the maxima, which cover about
    // five seconds.
    for (std::size_t age = 0; age < frameInfos.size(); ++age) {
        auto frame = frameInfos.end() - 1 - static_cast<std::ptrdiff_t>(age);
        maxDeltaTime = std::max(maxDeltaTime, frame->DeltaTime);
        maxRAMRate = std::max(maxRAMRate, frame->RAMRate);
        if (age < CalcFPSForLastXFrames) {
            sum += frame->DeltaTime;
        } else if (frame->RecordedTime < now - 5) {
            // Removes everything before `frame` but keeps `frame` itself, so more than
            // `CalcFPSForLastXFrames` entries remain and the check at the top still passes. The
            // loop must end here, because erasing invalidates the iterators.
            frameInfos.erase(frameInfos.begin(), frame);
            break;
        }
    }
    // If 30 frames took 0.5 s together, this gives 60.
    fps = static_cast<float>(CalcFPSForLastXFrames / sum);
}

void FrameCounter::MeasureExecution(double now) {
    // The readings form a ring, so the slot to be overwritten next holds the oldest one. The speed
    // is the average since then: 300 steps in 0.5 s give 600. The tiny summand prevents a division
    // by zero.
    auto& past = pastReadings[nextReading];
    nextReading = (nextReading + 1) % pastReadings.size();
    executionSpeed = static_cast<double>(Execution::StepCount - past.steps) / (now - past.time + 0.000001);
    past = {Execution::StepCount, now};
}

void FrameCounter::Show() const {
    auto number = [](double value, int decimals) {
        return Cultures::Known().Number(Culture::Current(), value, decimals);
    };
    // The lines must match those of `numbers` in order and count, because the two texts stand side
    // by side.
    std::string names = "FPS: \nmaxDeltaTime: \nRAM: \nMaxRAMRate: \nExecution speed: ";
    auto digits = ShortestText(fps);
    // Keeps as many decimals as the shortest text has: "59.94" has its point at 2, so 5 - 1 - 2 =
    // 2. Without a point, as in "60", the last index stands in and the result is 0.
    auto point = std::min(digits.find('.'), digits.size() - 1);
    std::string numbers = number(fps, static_cast<int>(digits.size() - 1 - point)) + "\n" + number(maxDeltaTime, 4) +
                          "\n" + number(ram, 2) + "mb\n" + number(maxRAMRate, 2) + "mb/s\n" +
                          number(executionSpeed, 3) + " ins/s";
    if (FeatureManager::Instance->FeatureIsEnabled(Feature::ResourceCount)) {
        names = "ResCount: \n" + names;
        numbers = "Textures: " + std::to_string(IRenderer::Current().PictureCount()) +
                  " Audios: " + std::to_string(Clip::Counter::count) + "\n" + numbers;
    }
    labels->SetText(std::move(names));
    values->SetText(std::move(numbers));
    // Comes after `SetText`, because the preferred size depends on the new text.
    plate->Rect().SetSizeDelta({valuesBegin + values->PreferredWidth() + 4, values->PreferredHeight() + 8});

    std::string lines;
    // Calls each function in `PrintMe` for one line. If there are none, the text becomes empty.
    for (auto& print : PrintMe)
        lines += print() + "\n";
    printed->SetText(std::move(lines));
}

Node FrameCounterTemplate(FrameCounter& counter) {
    constexpr Color red{1, 0, 0};
    auto text = [&](Vector2 align) {
        Text made("", {.size = 16, .bold = true, .wrap = false, .align = align}, red);
        // This canvas lies in front of the developer panel, so its texts must let presses through
        // to the controls behind them.
        made.SetReceivesPointer(false);
        return made;
    };
    return {
        "FrameCounter",
        Canvas({.order = 1000, .reference = {1280, 800}}),
        // Makes the red text readable in front of blocks of any color.
        Node{"Plate", Anchored(Place::BottomLeft, 0, 0, 4, 4),
             Image({.color = {1, 1, 1, 0.7f}, .receivesPointer = false})} >>
            counter.plate,
        Node{"Labels", Anchored(Place::BottomLeft, 150, 200, 8, 8), text(Place::BottomLeft) >> counter.labels},
        Node{"Values", Anchored(Place::BottomLeft, 300, 200, valuesBegin, 8),
             text(Place::BottomLeft) >> counter.values},
        Node{"Printed", Anchored(Place::TopRight, 600, 200, 8, 8), text(Place::TopRight) >> counter.printed},
    };
}

} // namespace Programming
