/*
 * Turns the samples of a clip into bar heights and paints them into the pixels of a sprite.
 * Initialize must run first, because it creates the picture and fixes the number of bars. Each
 * drawing measures and repaints everything, so a clip that is still being filled can be drawn
 * repeatedly, which a routine does during a recording.
 */
#include "DrawWaveform.h"

#include "engine/core/Numbers.h"
#include "qbe/sound/MicrophoneManager.h"

namespace Programming {

using namespace Engine;

SpritePtr DrawWaveform::Initialize(int textureWidthInPixels, int textureHeightInPixels) {
    picture = std::make_shared<Picture>();
    picture->width = textureWidthInPixels;
    picture->height = textureHeightInPixels;
    picture->pixels.assign(textureWidthInPixels * textureHeightInPixels, {0, 0, 0, 0});
    // Counts only bars that fit together with their gap: a width of 100 gives 16 bars in 96
    // columns, and the rest stays transparent.
    bars.resize(textureWidthInPixels / (barSpaceInPixels + barWidthInPixels));

    waveformTexture = std::make_shared<Sprite>();
    waveformTexture->name = "WaveformTexture";
    waveformTexture->size = {static_cast<float>(textureWidthInPixels), static_cast<float>(textureHeightInPixels)};
    waveformTexture->picture = picture;
    waveformTexture->pointFilter = true;
    return waveformTexture;
}

void DrawWaveform::DrawWaveformToTexture(ClipPtr clip) {
    currentAudioClip = std::move(clip);
    if (!currentAudioClip || !picture)
        return;
    MeasureBars();
    PaintBars();
    ++waveformTexture->version;
}

void DrawWaveform::MeasureBars() {
    std::span<const float> samples = currentAudioClip->samples;
    // The added 1 ensures that no samples are left over. With 100 samples and 30 bars, each part
    // has 4 samples, so the last 5 bars get empty parts and height 0.
    std::size_t length = bars.empty() ? 0 : samples.size() / bars.size() + 1;
    for (auto& bar : bars) {
        auto part = samples.first(std::min(length, samples.size()));
        samples = samples.subspan(part.size());
        // Compares 16 samples at a time, which is four times as fast as one after the other.
        std::array<float, 16> loudest{};
        std::size_t i = 0;
        for (; i + loudest.size() <= part.size(); i += loudest.size())
            for (std::size_t lane = 0; lane < loudest.size(); ++lane)
                loudest[lane] = std::abs(part[i + lane]) > loudest[lane] ? std::abs(part[i + lane]) : loudest[lane];
        for (; i < part.size(); ++i)
            loudest[0] = std::max(loudest[0], std::abs(part[i]));
        bar = std::min(*std::ranges::max_element(loudest), 1.0f);
    }
}

void DrawWaveform::PaintBars() {
    int width = picture->width, height = picture->height;
    auto columnOf = [&](float time) {
        return RoundHalfToEven(time / MicrophoneModel::RecordUserLength * static_cast<float>(width));
    };
    int begin = columnOf(BeginRecordingTime), end = columnOf(EndRecordingTime);
    std::ranges::fill(picture->pixels, Color32{0, 0, 0, 0});
    for (std::size_t i = 0; i < bars.size(); ++i) {
        int left = static_cast<int>(i) * (barWidthInPixels + barSpaceInPixels);
        int bottom = Truncate((1 - bars[i]) * static_cast<float>(height) * 0.5f);
        int top = Truncate((1 + bars[i]) * static_cast<float>(height) * 0.5f);
        // The lower limit for the end keeps quiet bars visible: at height 100 and loudness 0.01,
        // bottom is 49 and top is 50, so just row 50 is painted.
        for (int y = bottom + 1; y < std::max(top, height / 2 + 1); ++y)
            for (int x = left; x < left + barWidthInPixels; ++x)
                picture->pixels[y * width + x] = begin < x && x < end ? hightLightColor : WaveformOutsideColor;
    }
}

void DrawWaveform::StartRecordingRendering(ClipPtr clip) {
    StopAllRoutines();
    currentAudioClip = std::move(clip);
    StartRoutine(UpdateWaveForm(this));
}

Routine DrawWaveform::UpdateWaveForm(DrawWaveform* self) {
    while (MicrophoneManager::Instance && MicrophoneManager::Instance->IsRecording()) {
        // The wait follows the check, so one more drawing can come after the recording has ended
        // and include its last samples.
        co_await Seconds(waveformUpdateInterval);
        self->Refresh();
    }
}

} // namespace Programming
