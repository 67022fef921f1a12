#pragma once

#include "engine/core/FrameLoop.h"
#include "engine/scene/World.h"
#include "engine/services/Screen.h"
#include "engine/services/Storage.h"
#include "platform/Device.h"

#include <QGuiApplication>
#include <QTimer>
#include <QWindow>
#include <ctime>

// Returns the time of a clock in milliseconds. `CLOCK_THREAD_CPUTIME_ID` counts only the CPU time of this thread, which
// other programs on a busy machine do not affect.
inline double Milliseconds(clockid_t clock) {
    timespec now{};
    clock_gettime(clock, &now);
    return double(now.tv_sec) * 1e3 + double(now.tv_nsec) / 1e6;
}

// Returns the device, with the packaged content. Creates it at the first call, because a process can have only one.
inline Platform::Device& TheDevice() {
    static int argumentCount = 1;
    static char name[] = "benchmark", *arguments[] = {name, nullptr};
    static auto device = [] {
        auto made = new Platform::Device(argumentCount, arguments);
        auto storage = Engine::Storage::Current();
        storage.package = std::make_shared<Engine::FolderPackage>(QCoreApplication::applicationDirPath().toStdString() +
                                                                  "/../assets");
        Engine::Storage::SetCurrent(storage);
        return made;
    }();
    return *device;
}

// Calls `measure` in an open window of 1280 × 800, and closes the window afterwards.
inline void MeasureInWindow(Engine::FrameLoop& loop, Engine::World& world, const std::function<void()>& measure) {
    QTimer::singleShot(0, [&] {
        auto window = QGuiApplication::topLevelWindows().front();
        window->resize(1280, 800);
        while (!window->isExposed() || Engine::Screen::Current().size.y < 800)
            QCoreApplication::processEvents();
        measure();
        QCoreApplication::exit();
    });
    TheDevice().Run(loop, world);
}
