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
    // Reads `begun` before it checks whether the app ends. The destructor requests the end, then changes `begun` to
    // wake the thread. In the other order, the thread could miss both and sleep forever.
    for (int known = begun; !QThread::currentThread()->isInterruptionRequested(); known = begun) {
        auto device = QMediaDevices::defaultAudioOutput();
        if (device.isNull() || !device.isFormatSupported(Format()))
            Miss("the device has no output for it");
        else if (Play(device))
            continue;
        Mixer::Current().SetDevicePresent(false);
        if (QMediaDevices::defaultAudioOutput() != device)
            continue;
        // Tries again after a second, or with the next sound, because the sound server may be back by then.
        QTimer again;
        again.callOnTimeout([this] { ++begun; });
        again.start(1000);
        Sleep(known);
    }
    // Waits for the last callbacks about the closed output. They would crash the app if they arrived while Qt
    // disconnects from the sound server, because Qt does not lock.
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
    output->write(QByteArray(BufferLength / 2, 0)); // silence, because the first samples are lost
    std::vector<float> samples;
    qsizetype silence = 0;
    int turn = 1, lastTurn = 0; // `lastTurn` is the last turn of the loop in which the device took samples
    for (int known = begun; !QThread::currentThread()->isInterruptionRequested(); ++turn, known = begun) {
        QCoreApplication::processEvents(); // lets Qt notice that the sound server has ended
        if (!works())
            return false;
        // An unplugged device does not always report an error, so one that takes no samples for 5 seconds counts as
        // lost. Some devices need seconds to start.
        if (turn - lastTurn > 1000 || (turn % 100 == 0 && QMediaDevices::defaultAudioOutput() != device))
            return false;
        auto pairs = std::max<qsizetype>(sink.bytesFree(), 0) / BytesInAPair;
        if (pairs > 0)
            lastTurn = turn;
        samples.resize(static_cast<std::size_t>(2 * pairs));
        silence = Mixer::Current().Render(samples) ? 0 : silence + pairs;
        output->write(reinterpret_cast<const char*>(samples.data()), pairs * BytesInAPair);
        if (silence > LongestSilence) {
            // Stops the sink instead of suspending it. A suspended sink aborts the app if the sound server ends.
            sink.stop();
            Sleep(known);
            return true;
        }
        QThread::msleep(5);
    }
    return false;
}

void SoundOutput::Wake() {
    if (auto dispatcher = thread->eventDispatcher()) // null while the thread is not running
        dispatcher->wakeUp();
}

SoundOutput::SoundOutput() : thread(QThread::create([this] { Run(); })) {
    Mixer::Current().WakeDevice = [this] {
        if (begun++ == 0) {
            // Reports the device before it is open. Otherwise the mixer would skip the beginning of the first sound.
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
    // Ends the app without waiting any longer if the sound server does not respond. Qt would wait forever. Everything
    // is saved by now.
    if (!thread->wait(3000))
        std::_Exit(1);
}

} // namespace Platform
