#pragma once

#include "engine/core/Clock.h"
#include "engine/core/FrameLoop.h"
#include "engine/core/Guard.h"
#include "engine/scene/World.h"

#include <gtest/gtest.h>

// A running world without a device: time goes on only when a test says so, and every reported error is kept.
class Stage : public testing::Test {
protected:
    Engine::ManualClock clock;
    Engine::FrameLoop loop{clock};
    Engine::World world{loop};
    std::vector<std::string> errors;

    // Before a test's own members, which its objects use.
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
