#pragma once

#include "Window.h"
#include "engine/core/FrameLoop.h"
#include "engine/scene/World.h"

#include <QElapsedTimer>

namespace Platform {

class Renderer;

// Runs one frame after the other, at the screen's rate or the one that was set. A hidden window only leaves out the
// drawing.
class Frames : public QObject {
public:
    Frames(Engine::FrameLoop& newLoop, Engine::World& newWorld, Window& newWindow, Renderer& newRenderer);

    // Until the window is closed or somebody ends the app. Answers its exit code.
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
