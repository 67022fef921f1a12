/*
 * Checks the services that the engine gets from the platform, from cultures and picture files to
 * web requests and memory figures, by calling the real implementations. The fixture keeps one
 * shared device alive for all tests. Results that arrive later, from the network or from another
 * process, depend on the Qt event loop, so those tests process events until the result is there or
 * a deadline has passed.
 */
#include "Screen.h"

#include "engine/draw/PictureCodec.h"
#include "engine/services/Clipboard.h"
#include "engine/services/Culture.h"
#include "engine/services/System.h"
#include "engine/services/Web.h"
#include "platform/device/Motion.h"
#include "platform/device/OnlyOne.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QProcess>
#include <QTemporaryDir>
#include <gmock/gmock.h>

using namespace Engine;

namespace {

using ServicesTest = ScreenTest;

TEST_F(ServicesTest, CulturesAreFoundByNameAndNumber) {
    auto& cultures = Cultures::Known();
    EXPECT_EQ(cultures.Find(1031), cultures.Find("de-DE"));
    EXPECT_EQ(cultures.Find("de-DE"), (Culture{"de-DE", "de", "German (Germany)", 1031}));
    // Case does not matter, and a language without a region is a culture of its own: "DE" finds
    // "de" with number 7, not "de-DE" with 1031.
    EXPECT_EQ(cultures.Find("DE"), (Culture{"de", "de", "German", 7}));
    EXPECT_EQ(cultures.Find(4)->name, "zh");
    // A known language does not help an unknown region: "de-XX" must not fall back to "de".
    for (auto name : {"", "C", "xx-YY", "de-XX", "nonsense"})
        EXPECT_FALSE(cultures.Find(name)) << name;
    EXPECT_FALSE(cultures.Find(-1));
}

TEST_F(ServicesTest, CulturesWriteInTheirManner) {
    auto& cultures = Cultures::Known();
    auto german = *cultures.Find("de-DE"), turkish = *cultures.Find("tr-TR"), english = *cultures.Find("en-US");
    EXPECT_EQ(cultures.Number(german, 1234.5, 2), "1234,50");
    EXPECT_EQ(cultures.Number(*cultures.Find("ar-EG"), -1.5, 1), "-1.5") << "only the digits on the number pad";
    LocalTime time(std::chrono::local_days(std::chrono::year(2026) / 3 / 7) + std::chrono::hours(15));
    EXPECT_EQ(cultures.ShortDate(german, time), "07.03.2026");
    // Newer systems write a narrow space before "PM".
    EXPECT_THAT(cultures.DateAndTime(english, time), testing::MatchesRegex("3/7/2026 3:00:00(\xE2\x80\xAF| )PM"));
    EXPECT_EQ(cultures.ToUpper(turkish, "i"), "İ");
}

TEST_F(ServicesTest, PicturesSurviveTheirFile) {
    auto& codec = IPictureCodec::Current();
    // The low alpha values matter. If the codec multiplied colours by alpha on the way, {1, 2, 3,
    // 1} would round to black and could not be restored.
    Picture picture{2, 2, {{255, 0, 0, 255}, {0, 255, 0, 128}, {0, 0, 255, 255}, {1, 2, 3, 1}}};
    std::string file = codec.EncodePng(picture);
    auto read = codec.Decode(file);
    ASSERT_TRUE(read);
    EXPECT_EQ(read->pixels, picture.pixels);
    EXPECT_EQ(codec.SizeOf(file), (Vector2{2, 2}));
    EXPECT_EQ(codec.SizeOf("<svg viewBox='0 0 30 40'/>"), (Vector2{30, 40}));
    // Twenty bytes of a PNG reach just past the width in its header, so the file is recognisable
    // but incomplete.
    for (std::string broken : {std::string(), file.substr(0, 20), std::string("<svg width='9' height='9'/>")})
        EXPECT_FALSE(codec.Decode(broken)) << broken;
}

TEST_F(ServicesTest, GravityPullsDownOnAPhoneThatLiesOnItsSide) {
    // Turning by 90 degrees takes (x, y) to (-y, x), so (-9.8, 0) becomes (0, -9.8). Turning by
    // 270 takes it to (y, -x), which brings (9.8, 0) to the same place.
    Vector3 toLeftEdge{-9.8f, 0, 0}, toRightEdge{9.8f, 0, 0}, down{0, -9.8f, 0};
    EXPECT_EQ(Platform::Motion::OnScreen(toLeftEdge, 90), down);
    EXPECT_EQ(Platform::Motion::OnScreen(toRightEdge, 270), down);
}

TEST_F(ServicesTest, TheClipboardKeepsTheText) {
    Clipboard::Current().SetText("Grüße");
    EXPECT_EQ(Clipboard::Current().GetText(), "Grüße");
}

TEST_F(ServicesTest, LinksOpenNoFiles) {
    for (auto address : {"file:///etc/passwd", "/bin/sh", "javascript:alert()", ""}) {
        System::Current().OpenLink(address);
        // The exchange also empties the list, so the count for the next address starts at zero.
        EXPECT_EQ(std::exchange(errors, {}).size(), 1u) << address;
    }
}

TEST_F(ServicesTest, NothingIsFetchedInTheClear) {
    // The first two addresses have the wrong scheme. The third has the right one, but normally
    // nothing listens on port 1, so the connection itself fails.
    for (std::string url : {"http://localhost/image", "file:///etc/passwd", "https://localhost:1/image"}) {
        std::vector<Web::Answer> answers;
        Web::Current().Get(url, [&](Web::Answer answer) { answers.push_back(std::move(answer)); });
        // The callback must not run inside Get, even if the address can be refused at once.
        EXPECT_TRUE(answers.empty());
        QDeadlineTimer patience(30000);
        while (answers.empty() && !patience.hasExpired())
            QCoreApplication::processEvents(QEventLoop::AllEvents, 10);
        ASSERT_EQ(answers.size(), 1u) << url;
        EXPECT_FALSE(answers[0].error.empty()) << url;
    }
}

TEST_F(ServicesTest, ASecondStartSendsWhatTheOpenWindowNeedsToComeToTheFront) {
    QTemporaryDir folder;
    QDir(folder.path()).mkpath("Kinetra");
    Platform::OnlyOne open(folder.filePath("Kinetra").toStdString());
    QWindow window;
    open.Show(window);
    auto environment = QProcessEnvironment::systemEnvironment();
    // Leads the second process to the same temporary folder in which the first instance was
    // registered, away from the user's own data.
    environment.insert("XDG_DATA_HOME", folder.path());
    environment.insert("XDG_ACTIVATION_TOKEN", "a token");
    QProcess second;
    second.setProcessEnvironment(environment);
    second.start(KINETRA, QStringList());
    // QProcess notices the end of its program through the event loop, so merely sleeping here
    // would wait the full minute.
    for (QDeadlineTimer end(60000); second.state() != QProcess::NotRunning && !end.hasExpired();)
        QCoreApplication::processEvents(QEventLoop::AllEvents, 10);
    // Only the second process was given the token, so finding it in this process shows that it was
    // handed over.
    EXPECT_EQ(qgetenv("XDG_ACTIVATION_TOKEN"), "a token");
    qunsetenv("XDG_ACTIVATION_TOKEN");
}

TEST_F(ServicesTest, TheMemoryInUseGrowsWithWhatIsKept) {
    auto before = System::Current().MemoryInUse();
    EXPECT_GT(before, 1'000'000);
    // Filling with 'x' writes to every page. Memory that is reserved but untouched may not count
    // as in use.
    std::vector<char> kept(100'000'000, 'x');
    EXPECT_GT(System::Current().MemoryInUse(), before + 90'000'000);
}

} // namespace
