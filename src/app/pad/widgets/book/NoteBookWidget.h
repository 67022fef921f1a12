#pragma once

#include "BookPages.h"
#include "app/pad/widgets/AbstractWidget.h"
#include "engine/sound/AudioSource.h"
#include "engine/sound/PackagedClip.h"
#include "engine/ui/controls/Button.h"

namespace Kinetra {

// A book of songs. Its first pages list them, and each has a double page of its own. All that the running program has
// to know is told in keys and values in every frame, and it sends commands, see `SetValue`.
//
// Programs also run while the pad is hidden: so does the book, but for fingers.
class NoteBookWidget final : public AbstractWidget {
public:
    static constexpr int CommandKey = 999999;

    Engine::Ref<Engine::Object> content; // as large as what the screen's buttons leave free
    Engine::Ref<Engine::Object> book;
    Engine::Ref<PageTurner> pages;
    Engine::Ref<Engine::Button> leftButton, rightButton, indexButton;

    // Unless they are given, those of its kind.
    std::vector<MusicSheet> musicSheets;

    void Initialize() override;
    // Tells the program everything, as it does in each frame.
    void Publish();
    void ResetWidget() override;
    void InformListeners(bool /*instant*/) override {}
    void Enabled() override;
    void Disabled() override;
    void Destroyed() override;

private:
    void Fit();
    PageTurner::Sheet MakeSheet(int index);
    void UpdateButtons();
    void ToggleNavigation(bool enable);

    int SongPage(int song) const { return indexPages + song; }
    // The song on the open page; none on index pages.
    std::optional<std::size_t> OpenSong() const;

    void SetValue(float newValue);
    void ListSongs(int first);
    void ShuffleSongs();
    void TurnToNextSong();

    void LoadCurrentPageAudio();
    void Play();
    void StopSong();

    KeyChannel channel{channels, [this](int key, float value) {
                           if (key == CommandKey && !IsGone() && audioSource)
                               SetValue(value);
                       }};
    std::optional<int> lastCommand;
    std::vector<int> songList; // their double pages, as the program queued them
    int indexPages = 0;
    std::vector<std::vector<float>> beats; // of each song
    std::vector<BookNotes> notes;          // of each song
    bool isNavigationOn = true;

    Engine::Ref<Engine::AudioSource> audioSource;
    std::shared_ptr<Engine::PackagedClip> audioResource;
    float songLength = 0;       // known before the clip is there
    bool isPlayWaiting = false; // for the clip
    Engine::Vector2 fittedSize;
};

Engine::Node NoteBookTemplate(NoteBookWidget& view);

} // namespace Kinetra
