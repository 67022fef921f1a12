/*
 * Supplies the time stamps of projects and maps their metadata and programs to JSON. Time stamps
 * are plain texts, made by `SortableTime` and stored unchanged.
 */
#include "PProject.h"

#include "engine/core/Clock.h"
#include "foundation/util/Json.h"

namespace Programming {

std::string SortableTime() {
    auto now = Engine::Clock::Current().Utc();
    // Splits the time into whole days and the rest of the day. Fractions of a second are dropped,
    // so 13:45:07.9 gives 13:45:07. Leading zeros keep the width fixed, so that comparing two
    // texts also compares their times.
    auto midnight = std::chrono::floor<std::chrono::days>(now);
    std::chrono::year_month_day date(midnight);
    std::chrono::hh_mm_ss time(std::chrono::floor<std::chrono::seconds>(now - midnight));
    char text[32];
    std::snprintf(text, sizeof text, "%04d-%02u-%02uT%02d:%02d:%02d", int(date.year()), unsigned(date.month()),
                  unsigned(date.day()), int(time.hours().count()), int(time.minutes().count()),
                  int(time.seconds().count()));
    return text;
}

PMetaData PMetaData::WithNewCreationAndModificationTimestamps() const {
    auto copy = *this;
    // One call serves both dates, so they are equal even if a second ends meanwhile. Name, picture
    // and level are kept.
    copy.creationDate = copy.modificationDate = SortableTime();
    return copy;
}

void PMetaData::Members(Common::JsonMembers& json) {
    json.Required("creationDate", creationDate);
    json.Required("modificationDate", modificationDate);
    json.Required("name", name);
    json("thumbnail", thumbnail);
    json("paletteLevel", paletteLevel);
}

void PProgram::Members(Common::JsonMembers& json) {
    json.Required("mainCanvas", mainCanvas);
    json("showProgrammingCanvasAtStartup", showProgrammingCanvasAtStartup);
    json("calibration", calibration);
    json("initialization", initialization);
    json("backdrops", backdrops);
    json.ByName("activeStartupCanvases", ObsoleteActiveStartupCanvases);
    json("autoPlayOnStartup", autoPlayOnStartup);
}

} // namespace Programming
