#pragma once

#include "engine/core/Clock.h"
#include "engine/core/FrameLoop.h"
#include "engine/core/Guard.h"
#include "engine/scene/World.h"

#include <gtest/gtest.h>

// A world without a device. Time only advances when a test runs frames, and `errors` contains errors and warnings.
class Stage : public testing::Test {
protected:
    Engine::ManualClock clock;
    Engine::FrameLoop loop{clock};
    Engine::World world{loop};
    std::vector<std::string> errors;

    // Closes the scenes before the members of the test are destroyed, because objects in the scenes may use them.
    void TearDown() override { world.CloseScenes(); }

    void Frame(double seconds = 0.02) {
        clock.Advance(seconds);
        loop.RunFrame();
    }
    void Frames(int count, double seconds = 0.02) {
        while (count-- > 0)
            Frame(seconds);
    }
    Engine::Object& NewObject(std::string name = "Object") { return world.Scene().AddChild(std::move(name)); }

private:
    Engine::Connection messages =
        Engine::Messages().Connect([this](Engine::MessageKind kind, const std::string& text, const std::string&) {
            if (kind != Engine::MessageKind::Log)
                errors.push_back(text);
        });
};
