#pragma once

#include "engine/draw/Sprite.h"
#include "engine/scene/Component.h"
#include "engine/sound/Clip.h"

namespace Programming {

// Draws a sound as a row of bars, each as high as the loudest moment in its part of the sound.
class DrawWaveform final : public Engine::Component {
public:
    static constexpr int barSpaceInPixels = 3, barWidthInPixels = 3;
    static constexpr double waveformUpdateInterval = 0.15;
    static constexpr Engine::Color32 hightLightColor{0, 0, 0, 255}, WaveformOutsideColor{255, 255, 255, 255};

    // The part of the sound that remains after the user has cut off its ends, in seconds. It is drawn in another color.
    float BeginRecordingTime = 0, EndRecordingTime = 0;

    // Creates and returns the picture into which `DrawWaveformToTexture` draws.
    Engine::SpritePtr Initialize(int textureWidthInPixels, int textureHeightInPixels);
    // Draws the clip. If it is null, the picture does not change.
    void DrawWaveformToTexture(Engine::ClipPtr clip);
    void Refresh() { DrawWaveformToTexture(currentAudioClip); }
    // Draws the clip again and again while the microphone is recording into it.
    void StartRecordingRendering(Engine::ClipPtr clip);

private:
    static Engine::Routine UpdateWaveForm(DrawWaveform* self);
    void MeasureBars();
    void PaintBars();

    std::shared_ptr<Engine::Picture> picture;
    std::shared_ptr<Engine::Sprite> waveformTexture;
    std::vector<float> bars; // the height of each bar, from 0 to 1
    Engine::ClipPtr currentAudioClip;
};

} // namespace Programming
