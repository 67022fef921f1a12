#include "SoundInput.h"

#include "engine/sound/Resampler.h"

#include <QAudioSource>
#include <QCoreApplication>
#include <QMediaDevices>
#include <QThread>

#include <cstdlib>

using namespace std::chrono_literals;

namespace Platform {

namespace {

constexpr int LongestStall = 10; // how many seconds of sound are kept until a slow frame fetches them

// Returns the device's preferred format, because others may not work at all.
QAudioFormat FormatOf(const QAudioDevice& device) {
    auto format = device.preferredFormat();
    if (format.sampleFormat() == QAudioFormat::Unknown)
        format.setSampleFormat(QAudioFormat::Int16);
    return format;
}

// Stops the source and discards the calls that Qt has queued for it. Otherwise they would still run after the device is
// closed, and abort the app.
struct StopAtEnd {
    QAudioSource& source;

    ~StopAtEnd() {
        source.stop();
        QCoreApplication::removePostedEvents(nullptr, QEvent::MetaCall);
    }
};

// Appends all available samples, with the channels mixed down to one.
void ReadAll(QIODevice& input, const QAudioFormat& format, std::vector<float>& samples) {
    QByteArray bytes(format.bytesForDuration(100'000), 0);
    while (auto length = std::max<qint64>(input.read(bytes.data(), bytes.size()), 0))
        for (auto frame = bytes.constData(); frame < bytes.constData() + length; frame += format.bytesPerFrame()) {
            float sum = 0;
            for (int channel = 0; channel < format.channelCount(); ++channel)
                sum += format.normalizedSampleValue(frame + channel * format.bytesPerSample());
            samples.push_back(sum / static_cast<float>(format.channelCount()));
        }
}

} // namespace

SoundInput::SoundInput() : thread(QThread::create([this] { Run(); })) {}

SoundInput::~SoundInput() {
    {
        std::lock_guard lock(mutex);
        hasEnded = true;
        wantedFrequency = 0;
    }
    changed.notify_one();
    // Ends the app without waiting any longer if the sound server does not respond. Qt would wait forever. Everything
    // is saved by now.
    if (!thread->wait(3000))
        std::_Exit(1);
}

bool SoundInput::IsPresent() {
    if (!thread->isRunning())
        thread->start(QThread::HighPriority);
    std::lock_guard lock(mutex);
    return isPresent;
}

void SoundInput::Start(int frequency) {
    {
        std::lock_guard lock(mutex);
        if (wantedFrequency == frequency)
            return;
        wantedFrequency = frequency;
        heard.clear();
    }
    IsPresent();
    changed.notify_one();
}

void SoundInput::Stop() {
    {
        std::lock_guard lock(mutex);
        wantedFrequency = 0;
    }
    changed.notify_one();
}

std::vector<float> SoundInput::Take() {
    std::lock_guard lock(mutex);
    return std::exchange(heard, {});
}

void SoundInput::Run() {
    do {
        QCoreApplication::processEvents();                // otherwise Qt never finds a restarted sound server
        auto device = QMediaDevices::defaultAudioInput(); // slow, so the mutex is not locked yet
        {
            std::lock_guard lock(mutex);
            isPresent = !device.isNull();
        }
        if (!device.isNull())
            Listen(device);
        else
            Miss("the device has none");
    } while (WaitUntilWanted());
}

void SoundInput::Miss(const QString& reason) {
    if (!std::exchange(isMissed, true))
        qInfo("There is no microphone: %s", qPrintable(reason));
}

bool SoundInput::WaitUntilWanted() {
    std::unique_lock lock(mutex);
    // Waits a second before the next attempt to record. The last attempt has usually failed, because the device is
    // missing or lost.
    if (wantedFrequency)
        changed.wait_for(lock, 1s);
    changed.wait(lock, [this] { return wantedFrequency || hasEnded; });
    return !hasEnded;
}

int SoundInput::WantedFrequency() {
    std::lock_guard lock(mutex);
    return wantedFrequency;
}

void SoundInput::Listen(const QAudioDevice& device) {
    int frequency = WantedFrequency();
    if (!frequency)
        return;
    auto format = FormatOf(device);
    QAudioSource source(device, format);
    StopAtEnd stop{source};
    auto input = source.start();
    if (!input || source.error() != QAudio::NoError) {
        Miss("\"" + device.description() + "\" does not open");
        return;
    }
    Engine::Resampler resampler(format.sampleRate(), frequency);
    std::vector<float> samples;
    // Checks about once a second whether the default microphone is still the same.
    for (int turn = 1; turn % 100 != 0 || QMediaDevices::defaultAudioInput() == device; ++turn) {
        QThread::msleep(10);
        QCoreApplication::processEvents(); // lets Qt notice that the sound server has ended
        if (source.error() != QAudio::NoError)
            return;
        ReadAll(*input, format, samples);
        std::lock_guard lock(mutex);
        if (wantedFrequency != frequency)
            return;
        resampler.Convert(samples, heard);
        if (auto most = static_cast<std::size_t>(LongestStall * frequency); heard.size() > most)
            heard.erase(heard.begin(), heard.end() - static_cast<std::ptrdiff_t>(most));
        samples.clear();
    }
}

} // namespace Platform
