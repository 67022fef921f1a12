#pragma once

#include "engine/ui/Template.h"
#include "foundation/managers/IManager.h"

#include <array>
#include <deque>
#include <functional>

namespace Programming {

// Shows the frame rate, memory use and execution speed above everything else, while the feature `FrameCounter` is
// enabled.
class FrameCounter final : public Engine::Component, public Common::IManager {
public:
    static constexpr std::size_t CalcFPSForLastXFrames = 20;

    // Add a function here to show its text in the upper right corner.
    inline static std::vector<std::function<std::string()>> PrintMe;

    Engine::Ref<Engine::Text> labels, values, printed;
    Engine::Ref<Engine::Object> plate;

    void Initialize(const Common::ManagerBundle* managers) override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override;
    void Update() override;

private:
    struct FrameInfo {
        double RecordedTime;
        float DeltaTime, RAMRate;
    };
    struct Reading {
        std::int64_t steps;
        double time;
    };

    void MeasureFrames(double now);
    void MeasureExecution(double now);
    void Show() const;

    std::deque<FrameInfo> frameInfos; // the newest last
    float fps = 0, maxDeltaTime = 0, maxRAMRate = 0;
    double ram = 0; // megabytes
    std::array<Reading, CalcFPSForLastXFrames> pastReadings{};
    std::size_t nextReading = 0;
    double executionSpeed = 0; // how many steps the running programs execute per second
    double shownAt = -1;
};
Engine::Node FrameCounterTemplate(FrameCounter& counter);

} // namespace Programming
