#include "Culture.h"

#include "engine/core/Text.h"

#include <cstdio>

namespace Engine {

namespace {

const Cultures* known = nullptr;

std::string Format(const char* format, int a, int b, int c) {
    char text[32];
    std::snprintf(text, sizeof text, format, a, b, c);
    return text;
}

} // namespace

Culture& Culture::Current() {
    static Culture culture;
    return culture;
}

std::optional<Culture> Cultures::Find(std::string_view name) const {
    return name == "en" ? std::optional<Culture>(std::in_place) : std::nullopt;
}

std::optional<Culture> Cultures::Find(int identifier) const {
    return identifier == Culture().identifier ? std::optional<Culture>(std::in_place) : std::nullopt;
}

std::string Cultures::Number(const Culture&, double value, int decimals) const {
    char text[400];
    std::snprintf(text, sizeof text, "%.*f", decimals, value);
    return text;
}

std::string Cultures::ShortDate(const Culture&, LocalTime time) const {
    std::chrono::year_month_day date(std::chrono::floor<std::chrono::days>(time));
    return Format("%d/%d/%04d", static_cast<int>(unsigned(date.month())), static_cast<int>(unsigned(date.day())),
                  int(date.year()));
}

std::string Cultures::DateAndTime(const Culture& culture, LocalTime time) const {
    std::chrono::hh_mm_ss clock(time - std::chrono::floor<std::chrono::days>(time));
    return ShortDate(culture, time) + Format(" %02d:%02d:%02d", static_cast<int>(clock.hours().count()),
                                             static_cast<int>(clock.minutes().count()),
                                             static_cast<int>(clock.seconds().count()));
}

std::string Cultures::ToUpper(const Culture&, std::string_view text) const {
    return ToUpperAscii(text);
}

const Cultures& Cultures::Known() {
    static const Cultures own;
    return known ? *known : own;
}

void Cultures::SetKnown(const Cultures* cultures) {
    known = cultures;
}

} // namespace Engine
