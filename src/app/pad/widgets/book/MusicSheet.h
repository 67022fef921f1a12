#pragma once

#include "foundation/util/Json.h"

namespace Kinetra {

// A song in the book.
struct MusicSheet {
    std::string title, composer;
    int numberOfAudioClips = 0; // how many tones it has, which programs can play one by one
    std::vector<float> beatsPerMinute;
    std::vector<int> deltaTime; // when each of these tempos begins
    std::string autoPlaySong;   // its recording; may be empty
    float seconds = 0;          // length of the recording

    void Members(Common::JsonMembers& json);

    // Returns the tempos in the form that programs receive: for each, its `deltaTime` and the seconds per beat. A pair
    // of 9999 and 0 marks the end.
    std::vector<float> BPMPairs() const;
};

// The title and the file of songs for a kind of book.
struct WidgetMusicContainer {
    int widgetId;
    const char* titleKey;
    const char* songs;
};
const WidgetMusicContainer* FindMusicContainer(int widgetId);
std::vector<MusicSheet> LoadMusicSheets(int widgetId);

} // namespace Kinetra
