#include "SoundOutput.h"

#include "engine/sound/Mixer.h"

#include <QAbstractEventDispatcher>
#include <QAudioSink>
#include <QCoreApplication>
#include <QMediaDevices>
#include <QThread>
#include <QTimer>

#include <algorithm>
#include <cstdlib>

namespace Platform {

using namespace Engine;

namespace {

constexpr int BytesInAPair = 2 * sizeof(float);
constexpr int BufferLength = Mixer::Frequency / 25 * BytesInAPair; // 40 ms
constexpr qsizetype LongestSilence = 5 * Mixer::Frequency;

QAudioFormat Format() {
    QAudioFormat format;
    format.setSampleRate(Mixer::Frequency);
    format.setChannelCount(2);
    format.setSampleFormat(QAudioFormat::Float);
    return format;
}

} // namespace

void SoundOutput::Run() {
    // What is known is read first, or the app's end could be overslept.
    for (int known = begun; !QThread::currentThread()->isInterruptionRequested(); known = begun) {
        auto device = QMediaDevices::defaultAudioOutput(); // which takes a while
        if (device.isNull() || !device.isFormatSupported(Format()))
            Miss("the device has no output for it");
        else if (Play(device))
            continue;
        Mixer::Current().SetDevicePresent(false);
        if (QMediaDevices::defaultAudioOutput() != device)
            continue;
        // The next sound may have more luck, and so may one that still plays: a sound server can come back.
        QTimer again;
        again.callOnTimeout([this] { ++begun; });
        again.start(1000);
        Sleep(known);
    }
    // Qt leaves the sound server without a lock. What that still says about the closed output would end in a crash.
    QThread::msleep(100);
}

void SoundOutput::Sleep(int known) {
    while (begun == known)
        QThread::currentThread()->eventDispatcher()->processEvents(QEventLoop::WaitForMoreEvents);
}

void SoundOutput::Miss(const QString& reason) {
    if (!std::exchange(isMissed, true))
        qInfo("There is no sound: %s", qPrintable(reason));
}

bool SoundOutput::Play(const QAudioDevice& device) {
    QAudioSink sink(device, Format());
    sink.setBufferSize(BufferLength);
    auto output = sink.start();
    auto works = [&] { return sink.error() == QAudio::NoError || sink.error() == QAudio::UnderrunError; };
    if (!output || !works()) {
        Miss("\"" + device.description() + "\" does not open");
        return false;
    }
    Mixer::Current().SetDevicePresent(true);
    output->write(QByteArray(BufferLength / 2, 0)); // the first moments are swallowed
    std::vector<float> samples;
    qsizetype silence = 0;
    int turn = 1, lastTurn = 0; // in which the device took something
    for (int known = begun; !QThread::currentThread()->isInterruptionRequested(); ++turn, known = begun) {
        QCoreApplication::processEvents(); // closes the output when the sound server ends
        if (!works())
            return false;
        // One that was unplugged does not always say so. Others need seconds to begin.
        if (turn - lastTurn > 1000 || (turn % 100 == 0 && QMediaDevices::defaultAudioOutput() != device))
            return false;
        auto pairs = std::max<qsizetype>(sink.bytesFree(), 0) / BytesInAPair;
        if (pairs > 0)
            lastTurn = turn;
        samples.resize(static_cast<std::size_t>(2 * pairs));
        silence = Mixer::Current().Render(samples) ? 0 : silence + pairs;
        output->write(reinterpret_cast<const char*>(samples.data()), pairs * BytesInAPair);
        if (silence > LongestSilence) {
            // Suspended, it would abort the app if the sound server ended meanwhile.
            sink.stop();
            Sleep(known);
            return true;
        }
        QThread::msleep(5);
    }
    return false;
}

void SoundOutput::Wake() {
    if (auto dispatcher = thread->eventDispatcher()) // none yet: it does not sleep
        dispatcher->wakeUp();
}

SoundOutput::SoundOutput() : thread(QThread::create([this] { Run(); })) {
    Mixer::Current().WakeDevice = [this] {
        if (begun++ == 0) {
            // The first sound waits for the device.
            Mixer::Current().SetDevicePresent(true);
            thread->start(QThread::TimeCriticalPriority);
        }
        Wake();
    };
}

SoundOutput::~SoundOutput() {
    Mixer::Current().WakeDevice = {};
    thread->requestInterruption();
    ++begun;
    Wake();
    // Qt waits for ever for a sound server that does not answer. All is saved by now.
    if (!thread->wait(3000))
        std::_Exit(1);
}

} // namespace Platform
