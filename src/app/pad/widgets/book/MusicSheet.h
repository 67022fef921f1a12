#pragma once

#include "foundation/util/Json.h"

namespace Kinetra {

// A song in the book.
struct MusicSheet {
    std::string title, composer;
    int numberOfAudioClips = 0; // number of tones, which programs can play one by one
    std::vector<float> beatsPerMinute;
    std::vector<int> deltaTime; // when each tempo begins; always 0 so far, because each song has a single tempo
    std::string autoPlaySong;   // file name of the song's recording; may be empty
    float seconds = 0;          // length of the recording

    void Members(Common::JsonMembers& json);

    // Returns the tempos as programs receive them. Each tempo consists of two numbers: its `deltaTime` and the seconds
    // per beat. The numbers 9999 and 0 mark the end.
    std::vector<float> BPMPairs() const;
};

// Describes a kind of book: the title on its pages, and the file that lists its songs.
struct WidgetMusicContainer {
    int widgetId;
    const char* titleKey;
    const char* songs;
};
const WidgetMusicContainer* FindMusicContainer(int widgetId);
std::vector<MusicSheet> LoadMusicSheets(int widgetId);

} // namespace Kinetra
