#include "Device.h"

#include "device/Window.h"
#include "draw/Renderer.h"
#include "engine/core/FrameLoop.h"
#include "engine/core/Guard.h"
#include "engine/core/Numbers.h"
#include "engine/scene/World.h"
#include "engine/services/Clipboard.h"
#include "engine/services/Screen.h"
#include "engine/services/Storage.h"
#include "text/TextShaper.h"

#include <QClipboard>
#include <QElapsedTimer>
#include <QGuiApplication>
#include <QStandardPaths>
#include <QTimer>

namespace Platform {

using namespace Engine;

namespace {

QSurfaceFormat Format() {
    QSurfaceFormat format;
    if (QOpenGLContext::openGLModuleType() == QOpenGLContext::LibGL) {
        format.setVersion(3, 3);
        format.setProfile(QSurfaceFormat::CoreProfile);
    } else {
        format.setVersion(3, 0);
    }
    format.setAlphaBufferSize(0);
    format.setDepthBufferSize(0);
    format.setStencilBufferSize(0);
    return format;
}

void OpenStorage() {
    auto folder = [](QStandardPaths::StandardLocation location) {
        std::filesystem::path path = QStandardPaths::writableLocation(location).toStdString();
        std::filesystem::create_directories(path);
        return path;
    };
    std::filesystem::path program = QCoreApplication::applicationDirPath().toStdString();
    Storage::SetCurrent({std::make_shared<FolderPackage>(program / "assets"), folder(QStandardPaths::AppDataLocation),
                         folder(QStandardPaths::CacheLocation)});
}

void PassOn(QtMsgType type, const QMessageLogContext&, const QString& text) {
    Report(type == QtDebugMsg || type == QtInfoMsg ? MessageKind::Log
           : type == QtWarningMsg                  ? MessageKind::Warning
                                                   : MessageKind::Error,
           text.toStdString());
}

struct Application : QGuiApplication {
    Application(int& argc, char** argv) : QGuiApplication(argc, argv) {
        setApplicationName("Kinetra");
        setQuitOnLastWindowClosed(false);
        setAttribute(Qt::AA_SynthesizeMouseForUnhandledTouchEvents, false);
    }
};

struct SystemClipboard : Clipboard {
    SystemClipboard() { SetCurrent(this); }
    ~SystemClipboard() override { SetCurrent(nullptr); }
    std::string GetText() const override { return QGuiApplication::clipboard()->text().toStdString(); }
    void SetText(std::string text) override { QGuiApplication::clipboard()->setText(QString::fromStdString(text)); }
};

} // namespace

struct Device::Parts {
    Application application;
    SystemClipboard clipboard;
    Fonts fonts;
    TextShaper shaper{fonts};
    Window window{Format()};
    Renderer renderer{Format(), fonts};
    QTimer timer;

    Parts(int& argc, char** argv) : application(argc, argv) {
        ITextShaper::SetCurrent(&shaper);
        timer.setSingleShot(true);
        timer.setTimerType(Qt::PreciseTimer);
    }
    ~Parts() { ITextShaper::SetCurrent(nullptr); }
};

Device::Device(int& argc, char** argv) {
    qInstallMessageHandler(PassOn);
    parts = std::make_unique<Parts>(argc, argv);
    OpenStorage();
}

Device::~Device() {
    parts.reset();
    qInstallMessageHandler(nullptr);
}

void Device::SaveFirstPicture(std::string path) {
    parts->renderer.Grab([path = QString::fromStdString(path)](const QImage& image) { image.save(path, "PNG"); });
}

int Device::Run(FrameLoop& loop, World& world) {
    auto& [application, clipboard, fonts, shaper, window, renderer, timer] = *parts;

    bool drawn = false;
    auto drawing = loop.Draw.Connect([&] { drawn = window.isExposed() && renderer.DrawWindow(window); });

    QElapsedTimer clock;
    clock.start();
    auto runFrame = [&] {
        // Showing a picture waits for the screen by itself; a frame without a new one has to wait here.
        double begin = static_cast<double>(clock.nsecsElapsed()) / 1e6;
        drawn = false;
        loop.RunFrame();
        double interval = 1000.0 / Screen::Current().refreshRate, patience = drawn ? interval - 2 : interval;
        double now = static_cast<double>(clock.nsecsElapsed()) / 1e6;
        timer.start(RoundHalfToEven(std::max(0.0, begin + patience - now)));
    };
    QObject::connect(&timer, &QTimer::timeout, runFrame);
    window.exposed = [&] {
        renderer.Invalidate();
        timer.start(0);
    };
    window.closed = [&] {
        world.NotifyQuit();
        application.exit(0);
    };
    QObject::connect(&application, &QGuiApplication::applicationStateChanged, [&](Qt::ApplicationState state) {
        static Qt::ApplicationState before = Qt::ApplicationInactive;
        bool wasPaused = before < Qt::ApplicationInactive, isPaused = state < Qt::ApplicationInactive;
        bool hadFocus = before == Qt::ApplicationActive, hasFocus = state == Qt::ApplicationActive;
        before = state;
        if (hadFocus != hasFocus)
            world.NotifyFocus(hasFocus);
        if (wasPaused != isPaused)
            world.NotifyPause(isPaused);
    });

    window.resize(1280, 720);
    window.show();
    timer.start(0);
    return application.exec();
}

} // namespace Platform
