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

// Until the device fails or the app ends. Finding the device takes a while, too.
void SoundOutput::Play() {
    auto device = QMediaDevices::defaultAudioOutput();
    if (device.isNull() || !device.isFormatSupported(Format())) {
        qInfo("There is no sound: the device has no output for it");
        return;
    }
    QAudioSink sink(device, Format());
    sink.setBufferSize(BufferLength);
    auto output = sink.start();
    auto works = [&] { return sink.error() == QAudio::NoError || sink.error() == QAudio::UnderrunError; };
    if (!output || !works()) {
        qWarning("There is no sound: the output \"%s\" does not open", qPrintable(device.description()));
        return;
    }
    output->write(QByteArray(BufferLength / 2, 0)); // the first moments are swallowed
    std::vector<float> samples;
    qsizetype silence = 0;
    // What is known is read first, or the app's end could be overslept.
    for (int known = begun; !QThread::currentThread()->isInterruptionRequested() && works(); known = begun) {
        auto pairs = std::max<qsizetype>(sink.bytesFree(), 0) / BytesInAPair;
        samples.resize(static_cast<std::size_t>(2 * pairs));
        silence = Mixer::Current().Render(samples) ? 0 : silence + pairs;
        output->write(reinterpret_cast<const char*>(samples.data()), pairs * BytesInAPair);
        if (silence > LongestSilence) {
            sink.suspend();
            begun.wait(known);
            sink.resume();
            silence = 0;
        }
        QThread::msleep(5);
    }
}

SoundOutput::SoundOutput()
    : thread(QThread::create([this] {
          Play();
          Mixer::Current().SetDevicePresent(false);
      })) {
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
