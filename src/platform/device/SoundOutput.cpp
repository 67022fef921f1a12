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

QAudioFormat Format() {
    QAudioFormat format;
    format.setSampleRate(Mixer::Frequency);
    format.setChannelCount(2);
    format.setSampleFormat(QAudioFormat::Float);
    return format;
}

// Until the device fails or the app ends. Finding the device takes a while, too.
void Play() {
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
    std::vector<float> samples;
    while (!QThread::currentThread()->isInterruptionRequested() && works()) {
        auto pairs = std::max<qsizetype>(sink.bytesFree(), 0) / BytesInAPair;
        samples.resize(static_cast<std::size_t>(2 * pairs));
        Mixer::Current().Render(samples);
        output->write(reinterpret_cast<const char*>(samples.data()), pairs * BytesInAPair);
        QThread::msleep(5);
    }
}

} // namespace

SoundOutput::SoundOutput()
    : thread(QThread::create([] {
          Play();
          Mixer::Current().SetDevicePresent(false);
      })) {
    Mixer::Current().OpenDevice = [this] {
        // The first sound waits for the device.
        Mixer::Current().SetDevicePresent(true);
        thread->start(QThread::TimeCriticalPriority);
    };
}

SoundOutput::~SoundOutput() {
    Mixer::Current().OpenDevice = {};
    thread->requestInterruption();
    thread->wait();
}

} // namespace Platform
