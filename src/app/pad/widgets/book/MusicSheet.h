#pragma once

#include "foundation/util/Json.h"

namespace Kinetra {

// A song in the book.
struct MusicSheet {
    std::string title, composer;
    int numberOfAudioClips = 0; // its tones, for programs that play them one by one
    std::vector<float> beatsPerMinute;
    std::vector<int> deltaTime; // since when each of these tempos holds
    std::string autoPlaySong;   // its recording; may be empty
    float seconds = 0;          // the length of that

    void Members(Common::JsonMembers& json);

    // How programs get it: pairs of a delta time and the seconds that a beat takes from there, and an end.
    std::vector<float> BPMPairs() const;
};

// The songs of a book, by the kind of widget that it is.
struct WidgetMusicContainer {
    int widgetId;
    const char* titleKey;
    const char* songs;
};
const WidgetMusicContainer* FindMusicContainer(int widgetId);
std::vector<MusicSheet> LoadMusicSheets(int widgetId);

} // namespace Kinetra
