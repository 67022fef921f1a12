#pragma once

#include "BookPages.h"
#include "app/pad/widgets/AbstractWidget.h"
#include "engine/sound/AudioSource.h"
#include "engine/sound/PackagedClip.h"
#include "engine/ui/controls/Button.h"

namespace Kinetra {

// The commands that programs send to a book of songs. Programs contain these numbers, so they must never change.
namespace BookCommand {
enum : int {
    PlaySong = 999, // all lower numbers also play the song
    NextNote = 1000,
    FirstNote = 1001,
    TurnToNextSong = 1002, // turns to the first song in the queue
    QueueFollowingSongs = 1003,
    QueueOtherSongsShuffled = 1004, // all songs except the open song
    TurnToIndexPages = 1005,
    QueueAllSongs = 1006,
    QueueAllSongsShuffled = 1007,
    ShuffleQueue = 1008,
    StopSong = 1020,
    EnableNavigation = 1021,
    DisableNavigation = 1022,
    EnableListenMode = 1030,  // has no effect
    DisableListenMode = 1031, // has no effect
    CancelPageTurn = 1032,
};
} // namespace BookCommand

// A book of songs. Its first pages are an index, followed by a double page for each song. In each frame, the book sends
// its state to the program, as keys with values. The program controls the book with the commands in `BookCommand`.
//
// Programs also run while the pad is hidden. A hidden book still obeys their commands, but ignores touches.
class NoteBookWidget final : public AbstractWidget {
public:
    static constexpr int CommandKey = 999999;

    Engine::Ref<Engine::Object> content; // the area that the screen's buttons leave free
    Engine::Ref<Engine::Object> book;
    Engine::Ref<PageTurner> pages;
    Engine::Ref<Engine::Button> leftButton, rightButton, indexButton;

    // If this is empty, `Initialize` loads the songs for this kind of book.
    std::vector<MusicSheet> musicSheets;

    void Initialize() override;
    // Sends the state of the book to the program. This happens in each frame, and right after some commands.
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
    // Returns the song on the open page. Empty on index pages.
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
    std::vector<int> songList; // the double pages of songs that the program has queued
    int indexPages = 0;
    std::vector<std::vector<float>> beats; // of each song
    std::vector<BookNotes> notes;          // of each song
    bool isNavigationOn = true;

    Engine::Ref<Engine::AudioSource> audioSource;
    std::shared_ptr<Engine::PackagedClip> audioResource;
    float songLength = 0;       // in seconds; known before the clip is decoded
    bool isPlayWaiting = false; // whether the song starts as soon as the clip is decoded
    Engine::Vector2 fittedSize;
};

Engine::Node NoteBookTemplate(NoteBookWidget& view);

} // namespace Kinetra
