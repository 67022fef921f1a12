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

// The end of the session or Ctrl+C ends the app as its window does, which saves what is open. A second one is at once.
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
        // A full or read-only disk stays so for a while.
        bool isSaved = GuardSaving("saving the preferences", [] { Preferences::Current().ThrowFailure(); });
        nextSaving = begin + (isSaved ? 1000 : 10000);
    }
    // A new picture has waited for the screen already: being a little early keeps the next one from missing its turn.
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
