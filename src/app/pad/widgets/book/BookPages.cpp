/*
 * Builds the double pages of a song book: index pages with entries to press, and song pages with
 * staves full of random notes. Both kinds start from the same template for the left and the right
 * page, add their own content and attach the result to the given parent. While a song's pages are
 * built, their notes are registered pair by pair, so that they can later jump in the same order.
 */
#include "BookPages.h"

#include "app/pad/widgets/WidgetPlate.h"
#include "foundation/ui/kit/Kit.h"

#include <random>

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

namespace {

constexpr float side = 32;

TextStyle Line(float size, Vector2 align, bool bold = true) {
    return {.size = size, .bold = bold, .wrap = false, .align = align};
}

// Returns the color of a song. All colors are light, so that dark text is readable on them.
Color ColorOf(int song) {
    static constexpr Color colors[]{Hex(0xFFD500), Hex(0x01DD8D), Hex(0xF29A89), Hex(0x8DB2FF), Hex(0xFFB27A)};
    return colors[std::size_t(song) % std::size(colors)];
}

Node NumberDisc(int song, float size, Placement placement) {
    return {"Index", placement, Piece(size / 2, ColorOf(song)),
            Node{"Number", Stretched(), Text(std::to_string(song + 1) + ".", Line(size * 0.46f, Place::Center), Ink)}};
}

// `isRight` mirrors the fold and the page number. It also counts as 1 in the sum below, so with
// `look.number` 7, the right page shows 8.
Node PageTemplate(const BookPageLook& look, bool isRight) {
    Vector2 outside = isRight ? Place::BottomRight : Place::BottomLeft;
    // A darker strip is the shadow at the book's fold.
    return {"Page", Piece(10, Paper),
            Node{"Fold", Docked(isRight ? Place::Left : Place::Right, 14), Image({.color = Field})},
            Node{"Page number", Anchored(outside, 80, 28, side, 10),
                 Text(std::to_string(look.number + isRight), Line(22, isRight ? Place::Right : Place::Left), SoftInk)},
            Node{"Bottom text", Anchored(Place::Bottom, 400, 28, 0, 10),
                 Text(Capitals(look.runningTitle), Line(22, Place::Center), SoftInk)}};
}

// Adds decorative notes in the colors of songs, at the top of right pages.
void AddOrnament(Node& page, int song) {
    int i = 0;
    for (auto picture : {"pad/book/note-1.svg", "pad/book/note-3.svg", "pad/book/note-2.svg"}) {
        float y = i % 2 ? 14 : 24;
        // Braces evaluate their parts from left to right, so the position still uses the old `i`
        // when `i++` in the next line raises it.
        page.Add(Node{"Ornament", Anchored(Place::TopRight, 36, 65, side + 52 * float(2 - i), y),
                      Image({.sprite = picture, .color = ColorOf(song + i++), .receivesPointer = false})});
    }
}

} // namespace

// Pairs jump in the order in which they were added, so the caller must add them in reading order.
void BookNotes::Add(Image& topNote, Image& bottomNote) {
    pairs.push_back({topNote, bottomNote, {}});
}

void BookNotes::AdvanceNotes() {
    constexpr float height = 20;
    if (pairs.empty())
        return;
    auto& pair = pairs[currentNote];
    // Starts again with the first pair after the last one. With 36 pairs, 35 is followed by 36 %
    // 36 = 0.
    currentNote = (currentNote + 1) % pairs.size();
    pair.tweener.OverSeconds(0.3f).EvaluatedBy(Tweening::Easings::Linear());
    pair.tweener.Start(0, 1, [top = pair.top, bottom = pair.bottom](float progress) {
        for (auto& note : {top, bottom})
            if (note) {
                // Notes rest at {0, 0}, because `NoteTemplate` puts their place into the anchors.
                // The parabola lifts them by 0 at the start, by 20 * 4 * 0.5 * 0.5 = 20 halfway,
                // and by 0 at the end.
                note->Rect().SetAnchoredPosition({0, height * 4 * progress * (1 - progress)});
                note->SetColor(progress < 1 ? Pin : Ink);
            }
    });
}

PageTurner::Sheet IndexPages(const BookPageLook& look, const std::vector<MusicSheet>& songs, int first, Object& parent,
                             std::function<void(int song)> onClick) {
    constexpr int entriesAPage = 5;
    // Entries are 85 - 72 = 13 units apart. Their touch areas reach 7 and 6 units beyond them, so
    // neighbouring areas meet without overlapping.
    constexpr float top = 96, pitch = 85, height = 72;
    PageTurner::Sheet sheet;
    for (bool isRight : {false, true}) {
        auto page = PageTemplate(look, isRight);
        if (!isRight)
            page.Add(Node{"Top text", Docked(Place::Top, 50, {side, 0, side, 30}),
                          Text(look.runningTitle, Line(40, Place::Left), Ink)});
        else
            AddOrnament(page, first);
        for (int i = 0; i < entriesAPage; ++i) {
            int song = first + i + (isRight ? entriesAPage : 0);
            // With 12 songs and `first` = 10, the left page lists songs 10 and 11 and the right
            // page has no entries. It is still created, because a sheet needs both pages.
            if (song >= int(songs.size()))
                break;
            // The binding must name all fields of `MusicSheet` in their order, so a new field
            // there needs a new name here.
            auto& [title, composer, clips, tempos, times, recording, seconds] = songs[std::size_t(song)];
            auto entry = Pressable<SinkingButton>(
                "Entry", Docked(Place::Top, height, {side - 8, 0, side - 8, top + pitch * float(i)}), 20, 5, {},
                NumberDisc(song, 52, Anchored(Place::Left, 52, 52, 10)),
                Node{"Title", Docked(Place::Top, 34, {76, 0, 12, 5}), Text(title, Line(26, Place::Left), Ink)},
                Node{"Composer", Docked(Place::Bottom, 28, {76, 6, 12, 0}),
                     Text(Capitals(composer), Line(22, Place::Left, false), SoftInk)});
            // Makes the touch area larger than the visible entry.
            entry.Add(Node{"Reach", Stretched({0, -7, 0, -6}), Touched()});
            entry.view.Clicked.Add(&entry.view, [onClick, song] { onClick(song); });
            page.Add(std::move(entry));
        }
        (isRight ? sheet.rightPage : sheet.leftPage) = parent.AddChild(page.Take());
    }
    return sheet;
}

namespace {

// Returns the picture of a note. `step` is the height of the note's head, in eighths of the staff. The picture's pivot
// is the middle of the head, so that the head lies exactly at this height.
Node NoteTemplate(std::minstd_rand& random, int step, float x) {
    constexpr Vector2 size{40, 72}, head{15, 10};
    constexpr float scale = 0.7f;
    static std::discrete_distribution<int> probabilities{5, 1, 2};
    static constexpr const char* pictures[2][3]{
        {"pad/book/note-1.svg", "pad/book/note-2.svg", "pad/book/note-3.svg"},
        {"pad/book/note-1-reversed.svg", "pad/book/note-2-reversed.svg", "pad/book/note-3-reversed.svg"}};
    // Heads at the middle of the staff (4 / 8 = 0.5) or higher use the reversed pictures.
    bool isReversed = step > 3;
    return {"Note",
            [&](Object& object) {
                auto& rect = object.Rect();
                // In a reversed picture, the head is at the opposite corner. The pivot is about
                // {0.38, 0.14} normally and {0.62, 0.86} when reversed.
                rect.SetPivot((isReversed ? size - head : head) / size);
                rect.SetAnchors({x, float(step) * 0.125f}, {x, float(step) * 0.125f});
                rect.SetSize(size * scale);
            },
            Image({.sprite = pictures[isReversed][probabilities(random)], .color = Ink, .receivesPointer = false})};
}

} // namespace

// Must run only once for each `notes`, because each run appends all pairs again. `PageTurner`
// ensures this by keeping the sheets that it has made.
PageTurner::Sheet MusicPages(const BookPageLook& look, const MusicSheet& song, int index, Object& parent,
                             BookNotes& notes) {
    constexpr float top = 104, pitch = 141, staffHeight = 44, gap = 22;
    constexpr int barsAPage = BookNotes::BarsPerSheet / 2;
    // This engine treats the seed 0 like 1, so without the + 1, the first two songs would have the
    // same notes. An additional draw anywhere below changes all notes after it.
    std::minstd_rand random(unsigned(index) + 1); // a fixed seed, so that a song always has the same notes
    PageTurner::Sheet sheet;
    for (bool isRight : {false, true}) {
        auto page = PageTemplate(look, isRight);
        if (!isRight) {
            page.Add(NumberDisc(index, 64, Anchored(Place::TopLeft, 64, 64, side, 24)));
            page.Add(Node{"Title", Docked(Place::Top, 42, {side + 80, 0, side, 20}),
                          Text(song.title, Line(34, Place::Left), Ink)});
            page.Add(Node{"Composer", Docked(Place::Top, 28, {side + 80, 0, side, 62}),
                          Text(Capitals(song.composer), Line(22, Place::Left, false), SoftInk)});
        } else
            AddOrnament(page, index);
        for (int bar = 0; bar < barsAPage; ++bar) {
            Node staves{"Bar", Docked(Place::Top, 2 * staffHeight + gap, {side, 0, side, top + 8 + pitch * float(bar)}),
                        Node{"Lines", Stretched({0, -9, 0, -9}),
                             Image({.sprite = "pad/book/staves.svg", .receivesPointer = false})}};
            Node topLines{"Top lines", Docked(Place::Top, staffHeight)},
                bottomLines{"Bottom lines", Docked(Place::Bottom, staffHeight)};
            for (int note = 0; note < BookNotes::NotePairsPerBar; ++note) {
                // The notes lie at 0.125, 3/12, 5/12 and so on up to 11/12 of the width. The
                // formula alone would put the first one at 1/12.
                float x = note == 0 ? 0.125f : float(2 * note + 1) / 12;
                // Both limits are included. Step -1 puts a head one eighth of the staff's height
                // below the upper staff, and step 8 puts it at the top edge of the lower staff.
                auto upper = NoteTemplate(random, std::uniform_int_distribution(-1, 6)(random), x);
                auto lower = NoteTemplate(random, std::uniform_int_distribution(1, 8)(random), x);
                // Must come before the moves below, which take the objects out of `upper` and
                // `lower`.
                notes.Add(upper.Get().Get<Image>(), lower.Get().Get<Image>());
                topLines.Add(std::move(upper));
                bottomLines.Add(std::move(lower));
            }
            staves.Add(std::move(topLines));
            staves.Add(std::move(bottomLines));
            page.Add(std::move(staves));
        }
        (isRight ? sheet.rightPage : sheet.leftPage) = parent.AddChild(page.Take());
    }
    return sheet;
}

} // namespace Kinetra
