#include "SoundOutput.h"

#include "engine/sound/Mixer.h"

#include <QAudioSink>
#include <QMediaDevices>
#include <QThread>

#include <algorithm>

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
        else
            Play(device);
        Mixer::Current().SetDevicePresent(false);
        if (QMediaDevices::defaultAudioOutput() == device)
            begun.wait(known); // perhaps the next sound has more luck
    }
    // Qt leaves the sound server without a lock. What that still says about the closed output would end in a crash.
    QThread::msleep(100);
}

void SoundOutput::Miss(const QString& reason) {
    if (!std::exchange(isMissed, true))
        qInfo("There is no sound: %s", qPrintable(reason));
}

void SoundOutput::Play(const QAudioDevice& device) {
    QAudioSink sink(device, Format());
    sink.setBufferSize(BufferLength);
    auto output = sink.start();
    auto works = [&] { return sink.error() == QAudio::NoError || sink.error() == QAudio::UnderrunError; };
    if (!output || !works()) {
        Miss("\"" + device.description() + "\" does not open");
        return;
    }
    Mixer::Current().SetDevicePresent(true);
    output->write(QByteArray(BufferLength / 2, 0)); // the first moments are swallowed
    std::vector<float> samples;
    qsizetype silence = 0;
    int turn = 1, lastTurn = 0; // in which the device took something
    for (int known = begun; !QThread::currentThread()->isInterruptionRequested() && works(); ++turn, known = begun) {
        // One that was unplugged does not always say so. Others need seconds to begin.
        if (turn - lastTurn > 1000 || (turn % 100 == 0 && QMediaDevices::defaultAudioOutput() != device))
            return;
        auto pairs = std::max<qsizetype>(sink.bytesFree(), 0) / BytesInAPair;
        if (pairs > 0)
            lastTurn = turn;
        samples.resize(static_cast<std::size_t>(2 * pairs));
        silence = Mixer::Current().Render(samples) ? 0 : silence + pairs;
        output->write(reinterpret_cast<const char*>(samples.data()), pairs * BytesInAPair);
        if (silence > LongestSilence) {
            sink.suspend();
            begun.wait(known);
            sink.resume();
            silence = 0;
            lastTurn = turn = 99;
        }
        QThread::msleep(5);
    }
}

SoundOutput::SoundOutput() : thread(QThread::create([this] { Run(); })) {
    Mixer::Current().WakeDevice = [this] {
        if (begun++ == 0) {
            // The first sound waits for the device.
            Mixer::Current().SetDevicePresent(true);
            thread->start(QThread::TimeCriticalPriority);
        }
        begun.notify_one();
    };
}

SoundOutput::~SoundOutput() {
    Mixer::Current().WakeDevice = {};
    thread->requestInterruption();
    ++begun;
    begun.notify_one();
    thread->wait();
}

} // namespace Platform
