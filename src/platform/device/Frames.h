#pragma once

#include "Window.h"
#include "engine/core/FrameLoop.h"
#include "engine/scene/World.h"

#include <QElapsedTimer>

namespace Platform {

class Renderer;

// Runs frames at the screen's refresh rate, or at the rate that the app has set. While the window is hidden, frames
// still run but draw nothing.
class Frames : public QObject {
public:
    Frames(Engine::FrameLoop& newLoop, Engine::World& newWorld, Window& newWindow, Renderer& newRenderer);

    // Runs frames until the window is closed or the app quits. Returns the exit code.
    int Run();

private:
    void RunFrame();
    void ChangeState(Qt::ApplicationState newState);
    double Milliseconds() const { return static_cast<double>(time.nsecsElapsed()) / 1e6; }

    Engine::FrameLoop& loop;
    Engine::World& world;
    Window& window;
    Renderer& renderer;
    Engine::Connection drawing;
    QTimer next;
    QElapsedTimer time;
    double nextSaving = 0;
    bool drawn = false;
    Qt::ApplicationState state = Qt::ApplicationInactive;
};

} // namespace Platform
