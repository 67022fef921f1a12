#include <QElapsedTimer>
#include <QFile>
#include <QImage>
#include <QProcess>
#include <QTemporaryDir>
#include <QThread>

#include <gtest/gtest.h>

#include <set>

#include <X11/Xutil.h>

namespace {

QByteArray Xdotool(const QString& arguments) {
    QProcess tool;
    tool.start("xdotool", arguments.split(' '));
    tool.waitForFinished(60000);
    return tool.readAllStandardOutput().trimmed();
}

// Controls the app's window from outside, through X11.
class AppWindow {
public:
    explicit AppWindow(qint64 process)
        : window(Xdotool(QString("search --sync --onlyvisible --pid %1").arg(process)).split('\n').first()) {}
    ~AppWindow() { XCloseDisplay(display); }

    bool HasFocus() const { return Xdotool("getwindowfocus") == window; }
    void Do(const QString& actions) const { Xdotool(QString(actions).replace("@", window)); }

    // Returns a screenshot of the lines in the log window. The text fields above them are left out, because a cursor
    // blinks there.
    QImage List() const {
        constexpr int left = 40, top = 200, width = 1200, height = 490;
        XImage* shot = XGetImage(display, window.toULong(), left, top, width, height, AllPlanes, ZPixmap);
        QImage list = QImage(reinterpret_cast<uchar*>(shot->data), width, height, QImage::Format_RGB32).copy();
        XDestroyImage(shot);
        return list;
    }

    void LoseFocus() const {
        XSetInputFocus(display, PointerRoot, RevertToPointerRoot, CurrentTime);
        XSync(display, False);
    }
    // Requests to close the window, as a window manager does for its close button.
    void Close() const {
        XEvent event{};
        event.xclient.type = ClientMessage;
        event.xclient.window = window.toULong();
        event.xclient.message_type = XInternAtom(display, "WM_PROTOCOLS", False);
        event.xclient.format = 32;
        event.xclient.data.l[0] = static_cast<long>(XInternAtom(display, "WM_DELETE_WINDOW", False));
        XSendEvent(display, window.toULong(), False, NoEventMask, &event);
        XFlush(display);
    }

private:
    QByteArray window;
    Display* display = XOpenDisplay(nullptr);
};

// Waits until `state` returns true, for at most a minute, because busy machines are slow.
bool Becomes(std::function<bool()> state) {
    QElapsedTimer time;
    for (time.start(); !state(); QThread::msleep(100))
        if (time.elapsed() > 60000)
            return false;
    return true;
}

// Returns whether two screenshots of the same size look the same. They need not be identical: after the list was
// scrolled, rounding errors can change the colors at the edges of letters by one or two levels.
bool LooksLike(const QImage& picture, const QImage& other) {
    auto isClose = [](int value, int otherValue) { return std::abs(value - otherValue) <= 4; };
    return std::equal(picture.constBits(), picture.constBits() + picture.sizeInBytes(), other.constBits(), isClose);
}

std::size_t ColorCount(const QImage& picture) {
    std::set<QRgb> colors;
    for (int y = 0; y < picture.height(); ++y)
        for (int x = 0; x < picture.width(); ++x)
            colors.insert(picture.pixel(x, y));
    return colors.size();
}

QProcessEnvironment With(const QTemporaryDir& folder) {
    auto environment = QProcessEnvironment::systemEnvironment();
    environment.insert("XDG_DATA_HOME", folder.filePath("data"));
    environment.insert("XDG_CACHE_HOME", folder.filePath("cache"));
    environment.insert("XDG_RUNTIME_DIR", folder.path());
    environment.remove("ASAN_OPTIONS");
    environment.insert("LSAN_OPTIONS", "print_suppressions=0:suppressions=" KNOWN_LEAKS);
    return environment;
}

// Stores the consent to the privacy policy. Otherwise the app would first ask for it.
void AgreeToTheTerms(const QTemporaryDir& folder) {
    QDir(folder.path()).mkpath("data/Kinetra");
    QFile preferences(folder.filePath("data/Kinetra/preferences.txt"));
    preferences.open(QFile::WriteOnly);
    preferences.write("settings\t{\"IsPrivacyPolicyAccepted\":true}\n");
}

// Checks that the app ends without a crash or a leak. The exit code does not count if the leak checker itself has
// failed. This can happen when threads of the graphics driver end during the check.
void ExpectToEndWell(QProcess& app) {
    ASSERT_TRUE(app.waitForFinished(60000));
    auto said = app.readAll();
    EXPECT_EQ(app.exitStatus(), QProcess::NormalExit);
    EXPECT_TRUE(app.exitCode() == 0 || said.contains("LeakSanitizer has encountered a fatal error"))
        << said.toStdString();
}

// Writes a lock file with the name of another device, as if a user had copied the app's data from there. The app must
// start nevertheless.
void LeaveALock(const QTemporaryDir& folder) {
    QFile lock(folder.filePath("data/Kinetra/app.lock"));
    lock.open(QFile::WriteOnly);
    lock.write("1\nkinetra\nanother-device\n4711\n4711\n");
}

TEST(App, ShowsAPictureAndLetsItselfBeUsedAndClosed) {
    QTemporaryDir folder;
    AgreeToTheTerms(folder);
    LeaveALock(folder);
    QProcess app;
    app.setProcessEnvironment(With(folder));
    app.setProcessChannelMode(QProcess::MergedChannels);
    app.start(KINETRA, {"--debug", "--hubs", "simulated", "--save-first-picture", folder.filePath("first.png")});

    // Waits until the first picture is saved, and until the log has 100 lines, which are enough to scroll.
    QImage picture;
    QFile log(folder.filePath("data/Kinetra/qbe.log"));
    QElapsedTimer time;
    for (time.start(); picture.isNull() || log.readAll().count('\n') < 100; QThread::msleep(50)) {
        ASSERT_LT(time.elapsed(), 60000) << app.readAll().toStdString();
        ASSERT_FALSE(app.waitForFinished(1)) << app.readAll().toStdString();
        picture.load(folder.filePath("first.png"));
        log.close();
        log.open(QFile::ReadOnly);
    }
    EXPECT_GT(ColorCount(picture), 5u) << "the first picture is blank";

    AppWindow window(app.processId());
    window.Do("windowfocus @");
    window.Do("key ctrl+l");
    QImage start;
    ASSERT_TRUE(Becomes([&] {
        QImage before = std::exchange(start, window.List());
        QThread::sleep(2);
        return start == before;
    })) << "the log does not stop changing";
    window.Do("mousemove --window @ 600 300 click --repeat 3 5");
    EXPECT_TRUE(Becomes([&] { return !LooksLike(window.List(), start); })) << "the wheel does not scroll the log";
    window.Do("mousedown 1 mousemove --window @ 600 350 sleep 0.1 mousemove --window @ 600 680 sleep 0.1 mouseup 1");
    EXPECT_TRUE(Becomes([&] { return LooksLike(window.List(), start); })) << "the log cannot be dragged back";
    window.Do("mousemove --window @ 950 160 click 1");
    // Types several times, because keys that arrive before the click are lost.
    EXPECT_TRUE(Becomes([&] {
        window.Do("type x");
        return ColorCount(window.List()) == 1;
    })) << "the filter still shows lines that do not contain its text";
    EXPECT_EQ(app.state(), QProcess::Running) << app.readAll().toStdString();

    window.LoseFocus();
    QProcess second;
    second.setProcessEnvironment(With(folder));
    second.start(KINETRA, {"--hubs", "simulated"});
    EXPECT_TRUE(second.waitForFinished(60000));
    EXPECT_TRUE(second.readAllStandardError().contains("already open"));
    EXPECT_TRUE(Becomes([&] { return window.HasFocus(); })) << "starting the app again does not show its open window";

    window.Close();
    ExpectToEndWell(app);
}

TEST(App, SaysInOneLineWhyItDoesNotStart) {
    QTemporaryDir folder;
    auto onScreen = With(folder), withoutScreen = onScreen;
    withoutScreen.insert("DISPLAY", ":4711");
    auto withoutOpenGL = withoutScreen;
    withoutOpenGL.insert("QT_QPA_PLATFORM", "offscreen");
    struct Case {
        const char* reason;
        QStringList flags;
        const QProcessEnvironment& environment;
    };
    for (auto& [reason, flags, environment] :
         {Case{"needs a screen", {"--debug"}, withoutScreen}, Case{"no OpenGL", {"--debug"}, withoutOpenGL},
          Case{"\"--hub\"", {"--debug", "--hub", "real"}, onScreen}, Case{"\"--hubs\"", {"--hubs", "many"}, onScreen},
          Case{"\"--save-first-picture\"", {"--save-first-picture"}, onScreen}}) {
        SCOPED_TRACE(reason);
        QProcess app;
        app.setProcessEnvironment(environment);
        app.setProcessChannelMode(QProcess::MergedChannels);
        app.start(KINETRA, flags);
        ASSERT_TRUE(app.waitForFinished(60000));
        EXPECT_EQ(app.exitStatus(), QProcess::NormalExit);
        EXPECT_NE(app.exitCode(), 0);
        auto said = app.readAll();
        EXPECT_TRUE(said.contains(reason)) << said.toStdString();
        EXPECT_EQ(said.count('\n'), 1) << said.toStdString();
    }
}

TEST(ConnectionSample, ConnectsAHub) {
    QTemporaryDir folder;
    QProcess sample;
    sample.setProcessEnvironment(With(folder));
    sample.setProcessChannelMode(QProcess::MergedChannels);
    sample.start(CONNECTION_SAMPLE, QStringList());
    AppWindow window(sample.processId());
    QByteArray said;
    EXPECT_TRUE(Becomes([&] {
        window.Do("mousemove --window @ 120 50 click 1"); // the button "Start"
        sample.waitForReadyRead(100);
        return (said += sample.readAll()).contains("Connection succeeded");
    })) << said.toStdString();
    window.Close();
    ExpectToEndWell(sample);
}

} // namespace
