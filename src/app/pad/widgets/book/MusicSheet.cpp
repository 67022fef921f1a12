/*
 * Loads the songs of a book from a JSON asset and converts their tempos to the list of numbers
 * that programs receive. The widget's id selects the asset. If the id is unknown, the asset is
 * missing or it lists no songs, the result is a single placeholder, so callers can rely on at
 * least one song.
 */
#include "MusicSheet.h"

#include "app/grid/WidgetId.h"
#include "engine/services/Storage.h"
#include "foundation/logging/LogFactory.h"

namespace Kinetra {

void MusicSheet::Members(Common::JsonMembers& json) {
    json("title", title);
    json("composer", composer);
    json("numberOfAudioClips", numberOfAudioClips);
    json("beatsPerMinute", beatsPerMinute);
    json("deltaTime", deltaTime);
    json("autoPlaySong", autoPlaySong);
    json("seconds", seconds);
}

std::vector<float> MusicSheet::BPMPairs() const {
    constexpr float StopCode = 9999, Padding = 0;
    std::vector<float> pairs;
    // Tempos without a counterpart in the other list are dropped. For 120 beats per minute from
    // time 0, the result is 0, 0.5, 9999, 0.
    for (std::size_t i = 0; i < std::min(beatsPerMinute.size(), deltaTime.size()); ++i) {
        pairs.push_back(float(deltaTime[i]));
        pairs.push_back(60 / beatsPerMinute[i]);
    }
    pairs.push_back(StopCode);
    pairs.push_back(Padding);
    return pairs;
}

const WidgetMusicContainer* FindMusicContainer(int widgetId) {
    static constexpr WidgetMusicContainer containers[]{
        {WidgetId::SongBookToListen, "kinetra/Listen", "VelmaroListenSongs/songs.json"},
        {WidgetId::SongBookToPlay, "kinetra/PlayInstrument", "VelmaroListenSongs/songs.json"},
    };
    auto container = std::ranges::find(containers, widgetId, &WidgetMusicContainer::widgetId);
    // The result points into the static table, so callers must not delete it.
    return container == std::end(containers) ? nullptr : container;
}

std::vector<MusicSheet> LoadMusicSheets(int widgetId) {
    auto container = FindMusicContainer(widgetId);
    auto text = container ? Engine::ReadAsset(container->songs) : std::nullopt;
    if (auto sheets = text ? Common::DeserializeJson<std::vector<MusicSheet>>(*text) : std::vector<MusicSheet>();
        !sheets.empty())
        return sheets;
    Logging::LogFactory::Create("Kinetra.NoteBookWidget")
        .Error("NoteBookWidget didn't find and music sheets for id: ", widgetId);
    // Its `autoPlaySong` is empty, so the book opens normally but has no recording to load.
    MusicSheet placeholder;
    placeholder.title = "No sheets for widget ID: " + std::to_string(widgetId);
    return {placeholder};
}

} // namespace Kinetra
