#include "Device.h"

#include "engine/core/Guard.h"
#include "engine/services/Preferences.h"
#include "engine/services/Storage.h"
#include "platform/device/Desktop.h"
#include "platform/device/Frames.h"
#include "platform/device/Locales.h"
#include "platform/device/Motion.h"
#include "platform/device/Network.h"
#include "platform/device/OnlyOne.h"
#include "platform/device/SoundInput.h"
#include "platform/device/SoundOutput.h"
#include "platform/draw/PictureCodec.h"
#include "platform/draw/Renderer.h"
#include "platform/text/TextShaper.h"

#include <QGuiApplication>
#include <QStandardPaths>

#include <clocale>
#ifdef __GLIBC__
#include <malloc.h>
#endif

namespace Platform {

using namespace Engine;

namespace {

QSurfaceFormat Format() {
    QSurfaceFormat format;
    // Uses OpenGL ES on tablets and phones, which have nothing else. On a desktop, KINETRA_OPENGL_ES selects it for
    // testing.
    if (QOpenGLContext::openGLModuleType() != QOpenGLContext::LibGL || qEnvironmentVariableIsSet("KINETRA_OPENGL_ES")) {
        format.setRenderableType(QSurfaceFormat::OpenGLES);
        format.setVersion(3, 0);
    } else {
        format.setVersion(3, 3);
        format.setProfile(QSurfaceFormat::CoreProfile);
    }
    format.setAlphaBufferSize(0);
    format.setDepthBufferSize(0);
    format.setStencilBufferSize(0);
    format.setOption(QSurfaceFormat::ResetNotification);
    return format;
}

std::filesystem::path Folder(QStandardPaths::StandardLocation location) {
    std::filesystem::path path = QStandardPaths::writableLocation(location).toStdString();
    std::error_code error;
    std::filesystem::create_directories(path, error);
    if (error)
        Report(MessageKind::Warning, "The folder \"" + path.string() + "\" cannot be created: " + error.message());
    return path;
}

std::shared_ptr<IPackage> Assets() {
    return std::make_shared<FolderPackage>(QCoreApplication::applicationDirPath().toStdString() + "/assets");
}

void PassOn(QtMsgType type, const QMessageLogContext&, const QString& text) {
    Report(type == QtDebugMsg || type == QtInfoMsg ? MessageKind::Log
           : type == QtWarningMsg                  ? MessageKind::Warning
                                                   : MessageKind::Error,
           text.toStdString());
}

// Collects Qt's messages until `QGuiApplication` exists. If there is no screen, Qt logs the error and several possible
// causes, then aborts. In that case, only the error is printed.
std::vector<std::pair<QtMsgType, QString>> early;
void PassOnLater(QtMsgType type, const QMessageLogContext&, const QString& text) {
    early.push_back({type, text});
    if (type != QtFatalMsg)
        return;
    std::fprintf(stderr, "Kinetra needs a screen: %s\n", qPrintable(early.front().second.trimmed()));
    std::_Exit(1);
}

struct Application : QGuiApplication {
    Application(int& argc, char** argv) : QGuiApplication(argc, argv) {
        qInstallMessageHandler(PassOn);
        for (auto& [type, text] : std::exchange(early, {}))
            PassOn(type, {}, text);
        // Qt sets the user's locale for the whole process, but our files need a point as the decimal separator.
        std::setlocale(LC_NUMERIC, "C");
        setApplicationName("Kinetra");
        setWindowIcon(QIcon(applicationDirPath() + "/assets/shell/icon.svg"));
        setQuitOnLastWindowClosed(false);
        setAttribute(Qt::AA_SynthesizeMouseForUnhandledTouchEvents, false);
    }
};

// Registers a service as the current one for as long as the object exists.
template <class Service, auto SetCurrent>
struct Offered : Service {
    template <class... Args>
    explicit Offered(Args&&... args) : Service(std::forward<Args>(args)...) {
        SetCurrent(this);
    }
    ~Offered() { SetCurrent(nullptr); }
};

#ifdef KINETRA_MICROPHONE
using BuiltInMicrophone = SoundInput;
#else
using BuiltInMicrophone = MicrophoneStub;
#endif

} // namespace

struct Device::Parts {
    Application application;
    OnlyOne onlyOne{Folder(QStandardPaths::AppDataLocation)};
    struct OpenStorage {
        OpenStorage() {
            Storage::SetCurrent(
                {Assets(), Folder(QStandardPaths::AppDataLocation), Folder(QStandardPaths::CacheLocation)});
        }
    } storage;
    Offered<Preferences, Preferences::SetCurrent> preferences{Storage::Current().data / "preferences.txt"};
    Offered<SystemClipboard, Clipboard::SetCurrent> clipboard;
    Offered<Desktop, System::SetCurrent> desktop;
    Offered<Motion, MotionSensors::SetCurrent> motion;
    Offered<Network, Web::SetCurrent> network;
    Offered<Locales, Cultures::SetKnown> locales;
    Offered<PictureCodec, IPictureCodec::SetCurrent> codec;
    Fonts fonts;
    Offered<TextShaper, ITextShaper::SetCurrent> shaper{fonts};
    Window window{Format()};
    Offered<Renderer, IRenderer::SetCurrent> renderer{Format(), fonts};
    SoundOutput sound;
    Offered<BuiltInMicrophone, Microphone::SetCurrent> microphone;

    Parts(int& argc, char** argv) : application(argc, argv) {
        Culture::Current() = locales.OfDevice();
        onlyOne.Show(window);
    }
};

Device::Device(int& argc, char** argv) {
#ifdef __GLIBC__
    // A software OpenGL driver frees several megabytes after each frame. malloc has to keep them, because getting them
    // back from the system would take longer than drawing the next frame.
    mallopt(M_TRIM_THRESHOLD, 64 << 20);
    mallopt(M_MMAP_THRESHOLD, 4 << 20);
    // Limits malloc to two memory pools (arenas). Without a limit, each thread that draws pictures would get its own
    // pool, which keeps megabytes.
    mallopt(M_ARENA_MAX, 2);
#endif
    qInstallMessageHandler(PassOnLater);
    try {
        parts = std::make_unique<Parts>(argc, argv);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "Kinetra cannot start: %s\n", error.what());
        std::_Exit(1);
    }
}

Device::~Device() {
    parts.reset();
    qInstallMessageHandler(nullptr);
}

void Device::SaveFirstPicture(std::string path) {
    parts->renderer.Grab([path](const Picture& picture) {
        Guard("the saving of the first picture",
              [&] { ReplaceFile(path, IPictureCodec::Current().EncodePng(picture)); });
    });
}

int Device::Run(FrameLoop& loop, World& world) {
    return Frames(loop, world, parts->window, parts->renderer).Run();
}

} // namespace Platform
