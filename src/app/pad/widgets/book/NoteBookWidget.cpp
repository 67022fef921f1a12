/*
 * Shows songs as a book that both the user and a program can control. The sheets for the index
 * come first, then one sheet for each song, so a sheet's index minus `indexPages` is its song. The
 * page turner asks for a sheet when it first needs it, and reports when a new one lies open, which
 * loads that song's recording. Commands arrive as numbers in `SetValue`, and `Publish` sends the
 * book's state back in each frame. A song that cannot start yet, because its clip is still being
 * decoded, waits for one of these frames.
 */
#include "NoteBookWidget.h"

#include "app/pad/widgets/WidgetKinds.h"
#include "engine/core/FrameLoop.h"
#include "engine/scene/World.h"
#include "engine/services/Screen.h"
#include "foundation/logging/LogFactory.h"
#include "foundation/ui/kit/Kit.h"
#include "foundation/util/Collections.h"
#include "foundation/util/PlatformSettings.h"

#include <random>

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

// Must equal the number of songs that `IndexPages` lists on its two pages, or else the index would
// skip or repeat songs.
static constexpr int songsAnIndexPage = 10;
static constexpr float coverWidth = 12, discSize = 64;

static std::minstd_rand& Random() {
    static std::minstd_rand random(std::random_device{}());
    return random;
}

// The songs, `indexPages` and `notes` must be ready before `pages->Open`, which calls `MakeSheet`
// for the first sheet at once.
void NoteBookWidget::Initialize() {
    AbstractWidget::Initialize();
    if (musicSheets.empty())
        musicSheets = LoadMusicSheets(Kind->Id);
    int count = int(musicSheets.size());
    // Rounds up, so 21 songs need (21 + 9) / 10 = 3 sheets.
    indexPages = (count + songsAnIndexPage - 1) / songsAnIndexPage;
    for (auto& sheet : musicSheets)
        beats.push_back(sheet.BPMPairs());
    notes.resize(musicSheets.size());

    // The source belongs to the scene and not to this widget, so `Destroyed` has to remove it.
    // Other methods also use it as the sign that the widget is initialized.
    audioSource = World::Current().Scene().AddChild("Song").Add<AudioSource>();
    audioSource->SetOutputGroup(Mixer::Current().FindGroup("NoFX"));

    pages->Open(indexPages + count, [this](int index) { return MakeSheet(index); });
    // This is called when a series of turns ends on a different sheet, not for the sheets passed
    // on the way. It is not called for the first sheet, so the buttons are updated separately
    // below.
    pages->Turned.Add(this, [this] {
        LoadCurrentPageAudio();
        UpdateButtons();
        MarkPreviewAsDirty();
    });
    leftButton->Clicked.Add(this, [this] { pages->TurnPage(-1); });
    rightButton->Clicked.Add(this, [this] { pages->TurnPage(1); });
    indexButton->Clicked.Add(this, [this] {
        // `TurnPage` ignores calls while a page is turning, but `TurnToIndex` would redirect the
        // turn, so this button needs its own check.
        if (!pages->IsPageTurning())
            pages->TurnToIndex(0);
    });
    Fit();
    UpdateButtons();
    FrameLoop::Current().Update.Add(this, [this] { Publish(); });
}

// Makes the book as large as the buttons of the screen allow. On tablets, the book's own buttons are below the book. On
// phones, they are at the top, beside the screen's buttons, so that the book is large enough to read.
void NoteBookWidget::Fit() {
    using Common::PlatformUtil;
    constexpr float top = 104, bottom = 12, gap = 12, pitch = discSize + gap;
    auto screen = fittedSize = Screen::Current().size;
    Vector2 whole = ScreenUnits();
    float unit = screen.y / whole.y, margin = PlatformUtil::ScreenMargin();
    Vector2 room = whole - Vector2{2 * margin, top + bottom};
    auto& area = content->Rect();
    area.SetSize(room);
    // Cancels the pad's own scale, so that one unit in the content is as large as one unit of the
    // screen, whatever the size of the pad.
    area.SetLocalScale(unit / Rect().WorldScale().x);
    area.SetWorldPosition(Vector2{screen.x / 2, (bottom + room.y / 2) * unit});

    bool isPhone = PlatformUtil::IsPhone();
    Vector2 size = book->Rect().Size();
    // On tablets, the buttons take 64 + 5 + 12 = 81 units below the book. The book is fitted into
    // the remaining height and moved up by half of that, 40.5.
    float below = isPhone ? 0 : discSize + 5 + gap;
    book->Rect().SetLocalScale(std::min(room.x / size.x, (room.y - below) / size.y));
    book->Rect().SetAnchoredPosition({0, below / 2});
    // The width of the screen's buttons, and how far their middle is from the top of the screen.
    constexpr float screenButtons = 232, middleOfThem = 50;
    Vector2 middle{0, (discSize - room.y) / 2 + 5};
    // Puts the row of three buttons directly left of the screen's buttons, but never right of the
    // middle. If the room is 600 wide, x is 300 - 232 - 114 = -46; if it is 1000 wide, 154 is
    // reduced to 0.
    if (isPhone)
        middle = {std::min(room.x / 2 - screenButtons - 1.5f * pitch, 0.0f), room.y / 2 + top - middleOfThem};
    leftButton->Rect().SetAnchoredPosition(middle - Vector2{pitch, 0});
    indexButton->Rect().SetAnchoredPosition(middle);
    rightButton->Rect().SetAnchoredPosition(middle + Vector2{pitch, 0});
}

PageTurner::Sheet NoteBookWidget::MakeSheet(int index) {
    auto container = FindMusicContainer(Kind->Id);
    // Each sheet has two pages, so sheet 3 has the numbers 7 and 8.
    BookPageLook look{container ? TextOf(container->titleKey) : "", 2 * index + 1};
    if (index < indexPages)
        return IndexPages(look, musicSheets, index * songsAnIndexPage, *pages->pageArea,
                          [this](int song) { pages->TurnToIndex(SongPage(song)); });
    int song = index - indexPages;
    // The pages add their notes to this element of `notes`, which `SetValue` later finds by the
    // same song index.
    return MusicPages(look, musicSheets[std::size_t(song)], song, *pages->pageArea, notes[std::size_t(song)]);
}

void NoteBookWidget::UpdateButtons() {
    int open = pages->CurrentDoublePageIndex();
    indexButton->GetObject().SetActive(open > 0);
    leftButton->GetObject().SetActive(open > 0);
    rightButton->GetObject().SetActive(open < pages->Count() - 1);
}

void NoteBookWidget::ToggleNavigation(bool enable) {
    isNavigationOn = enable;
    for (auto& button : {leftButton, rightButton, indexButton})
        button->SetInteractable(enable);
    // A disabled widget must not react to drags even if a program enables navigation. `Enabled`
    // applies the stored flag later. Commands can turn pages in either case.
    pages->SetEnabled(enable && IsEnabled());
}

void NoteBookWidget::Enabled() {
    pages->SetEnabled(isNavigationOn);
}

void NoteBookWidget::Disabled() {
    pages->SetEnabled(false);
}

void NoteBookWidget::ResetWidget() {
    if (!audioSource)
        return; // not initialized yet
    StopSong();
    // Otherwise, the first command after the reset would be ignored if it equals the last one
    // before it.
    lastCommand.reset();
    pages->EndChain();
    pages->LetGo();
    ToggleNavigation(true);
}

std::optional<std::size_t> NoteBookWidget::OpenSong() const {
    int song = pages->CurrentDoublePageIndex() - indexPages;
    return song < 0 ? std::nullopt : std::optional(std::size_t(song));
}

void NoteBookWidget::Publish() {
    static const std::vector<float> noBeats{0, 0};
    // Adapts the book to a new screen size. A hidden pad still has its old size, so the book waits until the pad is
    // visible.
    if (fittedSize != Screen::Current().size && GetObject().IsActive())
        Fit();
    if (isPlayWaiting)
        Play();
    auto song = OpenSong();
    auto sheet = song ? &musicSheets[*song] : nullptr;
    // The order determines the keys: 0 is the open sheet, 1 whether a page is turning, 2 the
    // song's length, 3 the length of the queue, 4 the number of clips. The tempos follow from key
    // 5, so a new value before them would shift them.
    int key = 0;
    for (float value : {float(pages->CurrentDoublePageIndex()), float(pages->IsPageTurning()), songLength,
                        float(songList.size()), sheet ? float(sheet->numberOfAudioClips) : 0})
        channel.TriggerEvent(key++, value);
    for (float value : song ? beats[*song] : noBeats)
        channel.TriggerEvent(key++, value);
}

// Returns the value as a command. A value with a fraction counts as 0, which plays the song.
static int CommandOf(float value) {
    // The limit keeps the conversion to `int` in range. Infinity fails it, and NaN is not equal to
    // itself, so both also become 0.
    return value == std::trunc(value) && std::abs(value) < 1e7f ? int(value) : 0;
}

void NoteBookWidget::SetValue(float newValue) {
    int command = CommandOf(newValue);
    auto song = OpenSong();
    // Only `NextNote` can be repeated. Other commands are ignored if they are the same as the last one.
    if (command == BookCommand::NextNote) {
        // Storing it also lets the previous command work again: `FirstNote`, `NextNote`,
        // `FirstNote` resets the notes twice.
        lastCommand = command;
        if (song)
            notes[*song].AdvanceNotes();
        return;
    }
    // Stores the new command and compares the old one. The values 0.5 and 0.25 both become 0, so
    // the second is ignored, while 1 and then 2 play the song twice.
    if (std::exchange(lastCommand, command) == command)
        return;
    switch (std::max<int>(command, BookCommand::PlaySong)) {
    case BookCommand::PlaySong: // all lower numbers also play the song
        return Play();
    case BookCommand::FirstNote:
        if (song)
            notes[*song].Reset();
        return;
    case BookCommand::TurnToNextSong:
        TurnToNextSong();
        break;
    case BookCommand::QueueFollowingSongs:
        // On an index page, this queues all songs. On the last song, the queue becomes empty.
        ListSongs(song ? int(*song) + 1 : 0);
        break;
    case BookCommand::QueueOtherSongsShuffled:
        ListSongs(0);
        // The queue contains sheet indices, not song indices. On an index page, nothing matches,
        // so all songs remain.
        Common::TryRemove(songList, pages->CurrentDoublePageIndex());
        ShuffleSongs();
        break;
    case BookCommand::TurnToIndexPages:
        pages->TurnToIndex(0);
        break;
    case BookCommand::QueueAllSongs:
        ListSongs(0);
        break;
    case BookCommand::QueueAllSongsShuffled:
        ListSongs(0);
        ShuffleSongs();
        break;
    case BookCommand::ShuffleQueue:
        ShuffleSongs();
        break;
    case BookCommand::StopSong:
        return StopSong();
    case BookCommand::EnableNavigation:
    case BookCommand::DisableNavigation:
        return ToggleNavigation(command == BookCommand::EnableNavigation);
    case BookCommand::CancelPageTurn:
        // Turning to the sheet that is already open makes a moving page fall back, and also ends a
        // longer series of turns.
        pages->TurnToIndex(pages->CurrentDoublePageIndex());
        break;
    default:
        return;
    }
    // Sends the new state at once, because the program's next block may ask whether a page is turning.
    Publish();
}

void NoteBookWidget::ListSongs(int first) {
    songList.clear();
    for (int song = first; song < int(musicSheets.size()); ++song)
        songList.push_back(SongPage(song));
}

void NoteBookWidget::ShuffleSongs() {
    songList = Common::Shuffle(std::move(songList), Random());
}

void NoteBookWidget::TurnToNextSong() {
    if (songList.empty())
        return;
    // The song leaves the queue before the page turns, so the queue's length in the `Publish` that
    // follows no longer includes it.
    int next = songList.front();
    songList.erase(songList.begin());
    pages->TurnToIndex(next);
}

void NoteBookWidget::LoadCurrentPageAudio() {
    // Clears everything first, so that a waiting start cannot play the new song, and a page
    // without a recording keeps nothing of the old one.
    isPlayWaiting = false;
    audioSource->SetClip(nullptr);
    audioResource.reset();
    songLength = 0;
    auto song = OpenSong();
    if (!song || musicSheets[*song].autoPlaySong.empty())
        return;
    try {
        audioResource = LoadClip("VelmaroListenSongs/" + musicSheets[*song].autoPlaySong + ".ogg");
        // Set only after loading succeeded, so a failure leaves the length at 0.
        songLength = musicSheets[*song].seconds;
    } catch (const std::runtime_error& error) {
        Logging::LogFactory::Create("Kinetra.NoteBookWidget")
            .Error("Failed to load audio clip from Resources. ", error.what());
    }
}

// Plays the song. If its clip is still being decoded, `Publish` tries again in the next frame.
void NoteBookWidget::Play() {
    auto clip = audioResource ? audioResource->Get() : nullptr;
    if (!clip) {
        // Waits only while decoding is in progress. Without a recording, or if decoding ended
        // without a clip, the request is dropped.
        isPlayWaiting = audioResource && audioResource->IsDecoding();
        return;
    }
    isPlayWaiting = false;
    audioSource->SetClip(clip);
    audioSource->Play();
}

void NoteBookWidget::StopSong() {
    // Without this, `Publish` would still start the song once its clip is decoded.
    isPlayWaiting = false;
    audioSource->Stop();
    if (auto song = OpenSong())
        notes[*song].Reset();
}

void NoteBookWidget::Destroyed() {
    AbstractWidget::Destroyed();
    if (audioSource)
        audioSource->GetObject().Destroy();
}

Node NoteBookTemplate(NoteBookWidget& view) {
    constexpr float width = 2 * PageTurner::PageWidth, height = PageTurner::PageHeight;
    auto disc = [](const char* icon, Ref<Button>& button) {
        return DiscButton(icon, discSize, button, Sized(discSize, discSize), OnMat);
    };
    // Returns a stack of pages that lies below the open pages. Only the edges of the stack are visible.
    auto stack = [](float wider, Color color) { return Node{"Stack", Sized(width + wider, height), Piece(10, color)}; };
    // Each button and part is stored in a field of `view`, where `Initialize` and `Fit` expect it.
    auto left = disc("ui/icons/back.svg", view.leftButton), right = disc("ui/icons/next.svg", view.rightButton),
         index = disc("ui/icons/list.svg", view.indexButton);
    Node cover{"Book",
               Sized(width + 2 * coverWidth + 8, height + 2 * coverWidth),
               Node{"Edge", Stretched({0, -9, 0, 9}), Piece(24, Hex(0x101A1F))},
               Node{"Cover", Stretched(), Piece(24, Ink)},
               stack(10, Edge),
               stack(5, Track),
               Build(PageTurnerTemplate) >> view.pages};
    return {"Book of songs", Anchored(Place::BottomLeft, 1, 1), Group(),
            Node{AbstractWidget::PartsName, Stretched(), Canvas(),
                 Node{"Content", Sized(0, 0), std::move(cover) >> view.book, std::move(left), std::move(index),
                      std::move(right)} >>
                     view.content}};
}

std::span<const WidgetKind> BookKinds() {
    // Both kinds share one template and differ only in their id, which selects the title and
    // songs. An id without an entry in `FindMusicContainer` would show the placeholder song. The
    // table is static because the returned span refers to it.
    static constexpr WidgetKind kinds[]{
        {WidgetId::SongBookToListen, CategoryType::Button, {16, 6}, Made<NoteBookTemplate>},
        {WidgetId::SongBookToPlay, CategoryType::Button, {16, 6}, Made<NoteBookTemplate>},
    };
    return kinds;
}

} // namespace Kinetra
