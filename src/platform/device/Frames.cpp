#include "Frames.h"

#include "engine/core/Clock.h"
#include "engine/core/Numbers.h"
#include "engine/services/Preferences.h"
#include "engine/services/Saving.h"
#include "engine/services/Screen.h"
#include "engine/sound/Mixer.h"
#include "platform/draw/Renderer.h"

#include <QGuiApplication>

#include <csignal>

namespace Platform {

using namespace Engine;

// Ctrl+C and the end of the session quit the app in the same way as closing its window, so that open work is saved. The
// same signal a second time kills the app at once.
static volatile std::sig_atomic_t isAskedToEnd = 0;
static void AskToEnd(int signal) {
    std::signal(signal, SIG_DFL);
    isAskedToEnd = 1;
}

static void SavePreferences() {
    GuardSaving("saving the preferences", [] { Preferences::Current().FlushAndWait(); });
}

Frames::Frames(FrameLoop& newLoop, World& newWorld, Window& newWindow, Renderer& newRenderer)
    : loop(newLoop), world(newWorld), window(newWindow), renderer(newRenderer) {
    drawing = loop.Draw.Connect([this] { drawn = window.isExposed() && renderer.DrawWindow(window); });
    connect(qGuiApp, &QGuiApplication::applicationStateChanged, this, &Frames::ChangeState);
    next.setSingleShot(true);
    next.setTimerType(Qt::PreciseTimer);
    next.callOnTimeout(this, &Frames::RunFrame);
    time.start();
}

int Frames::Run() {
    window.exposed = [this] {
        renderer.Invalidate();
        next.start(0);
    };
    for (int signal : {SIGINT, SIGTERM, SIGHUP})
        std::signal(signal, AskToEnd);
    window.show();
    next.start(0);
    int exitCode = QGuiApplication::exec();
    window.exposed = nullptr;
    next.stop();
    world.NotifyQuit();
    SavePreferences();
    return exitCode;
}

void Frames::RunFrame() {
    if (isAskedToEnd)
        return QCoreApplication::exit(0);
    double begin = Milliseconds();
    drawn = false;
    loop.RunFrame();
    if (begin > nextSaving) {
        Preferences::Current().Flush();
        // After a failure, waits longer, because a full or read-only disk is not fixed within a second.
        bool isSaved = GuardSaving("saving the preferences", [] { Preferences::Current().ThrowFailure(); });
        nextSaving = begin + (isSaved ? 1000 : 10000);
    }
    // Starts the next frame 2 ms early if this one was drawn. Drawing waits for the screen (vsync) anyway, and a late
    // frame would miss the screen's next refresh.
    double interval = 1000.0 / Screen::Current().FrameRate() - (drawn ? 2 : 0);
    next.start(RoundHalfToEven(std::max(0.0, begin + interval - Milliseconds())));
}

void Frames::ChangeState(Qt::ApplicationState newState) {
    auto before = std::exchange(state, newState);
    auto changes = [&](auto holds) { return holds(before) != holds(newState); };
    auto hasFocus = [](Qt::ApplicationState each) { return each == Qt::ApplicationActive; };
    auto isPaused = [](Qt::ApplicationState each) { return each < Qt::ApplicationInactive; };
    if (changes(hasFocus))
        world.NotifyFocus(hasFocus(newState));
    if (changes(isPaused)) {
        loop.GetClock().SkipPause();
        Mixer::Current().SetPaused(isPaused(newState));
        world.NotifyPause(isPaused(newState));
    }
    if (isPaused(newState))
        SavePreferences();
}

} // namespace Platform
