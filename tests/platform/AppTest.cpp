#include <QDir>
#include <QElapsedTimer>
#include <QImage>
#include <QProcess>
#include <QTemporaryDir>
#include <QThread>

#include <gtest/gtest.h>

#include <set>

#include <X11/Xlib.h>

namespace {

// As a window manager does when its close button is pressed.
void CloseWindow(Window window) {
    Display* display = XOpenDisplay(nullptr);
    XEvent event{};
    event.xclient.type = ClientMessage;
    event.xclient.window = window;
    event.xclient.message_type = XInternAtom(display, "WM_PROTOCOLS", False);
    event.xclient.format = 32;
    event.xclient.data.l[0] = static_cast<long>(XInternAtom(display, "WM_DELETE_WINDOW", False));
    XSendEvent(display, window, False, NoEventMask, &event);
    XCloseDisplay(display);
}

QByteArray Xdotool(const QString& arguments) {
    QProcess tool;
    tool.start("xdotool", arguments.split(' '));
    tool.waitForFinished(60000);
    return tool.readAllStandardOutput().trimmed();
}

TEST(App, ShowsAPictureAndLetsItselfBeUsedAndClosed) {
    QTemporaryDir folder;
    auto environment = QProcessEnvironment::systemEnvironment();
    environment.insert("XDG_DATA_HOME", folder.filePath("data"));
    environment.insert("XDG_CACHE_HOME", folder.filePath("cache"));
    environment.remove("ASAN_OPTIONS");
    environment.insert("LSAN_OPTIONS", "print_suppressions=0:suppressions=" KNOWN_LEAKS);
    QProcess app;
    app.setProcessEnvironment(environment);
    app.setProcessChannelMode(QProcess::MergedChannels);
    app.start(KINETRA, {"--debug", "--save-first-picture", folder.filePath("first.png")});

    QImage picture;
    QElapsedTimer time;
    for (time.start(); picture.isNull(); QThread::msleep(50)) {
        ASSERT_LT(time.elapsed(), 60000) << app.readAll().toStdString();
        ASSERT_FALSE(app.waitForFinished(1)) << app.readAll().toStdString();
        picture.load(folder.filePath("first.png"));
    }
    std::set<QRgb> colors;
    for (int y = 0; y < picture.height(); ++y)
        for (int x = 0; x < picture.width(); ++x)
            colors.insert(picture.pixel(x, y));
    EXPECT_GT(colors.size(), 5u) << "the first picture is blank";

    auto window = Xdotool(QString("search --sync --onlyvisible --pid %1").arg(app.processId())).split('\n').first();
    Xdotool("windowfocus " + window);
    Xdotool("mousemove --window " + window + " 200 200 mousedown 1 mousemove --window " + window +
            " 500 300 mousemove --window " + window + " 400 100 mouseup 1 click 3 click 5");
    Xdotool("type --delay 20 Kinetra");
    Xdotool("key --delay 20 Tab Return BackSpace");
    EXPECT_EQ(app.state(), QProcess::Running) << app.readAll().toStdString();

    CloseWindow(window.toULong());
    ASSERT_TRUE(app.waitForFinished(60000));
    EXPECT_EQ(app.exitStatus(), QProcess::NormalExit);
    EXPECT_EQ(app.exitCode(), 0) << app.readAll().toStdString();
}

} // namespace
