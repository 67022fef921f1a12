#pragma once

#include "MusicSheet.h"
#include "PageTurner.h"

#include <deque>

namespace Kinetra {

// The notes on the pages of a song. Each call of `AdvanceNotes` lets the next pair of notes jump.
class BookNotes {
public:
    static constexpr int BarsPerSheet = 6, NotePairsPerBar = 6, Count = BarsPerSheet * NotePairsPerBar;

    void Add(Engine::Image& topNote, Engine::Image& bottomNote);
    void AdvanceNotes();
    void Reset() { currentNote = 0; }

private:
    struct NotePair {
        Engine::Ref<Engine::Image> top, bottom;
        Tweening::FloatTweener tweener;
    };
    std::deque<NotePair> pairs; // in reading order
    std::size_t currentNote = 0;
};

struct BookPageLook {
    std::string runningTitle;
    int number = 0; // of the left page
};

// Creates a double page that lists up to ten songs, beginning with the song `first`.
PageTurner::Sheet IndexPages(const BookPageLook& look, const std::vector<MusicSheet>& songs, int first,
                             Engine::Object& parent, std::function<void(int song)> onClick);
PageTurner::Sheet MusicPages(const BookPageLook& look, const MusicSheet& song, int index, Engine::Object& parent,
                             BookNotes& notes);

} // namespace Kinetra
