#pragma once

#include "engine/core/Clock.h"

#include <optional>
#include <string>
#include <string_view>

namespace Engine {

// A language, usually with a region.
struct Culture {
    std::string name = "en";             // for example "da-DK"
    std::string language = "en";         // for example "da"
    std::string displayName = "English"; // for example "Danish (Denmark)"
    int identifier = 9;                  // Microsoft's language number (LCID), for example 1030, or 0 if unknown

    friend bool operator==(const Culture&, const Culture&) = default;

    // The culture in which the app shows numbers and dates.
    static Culture& Current();
};

// The cultures that the device knows, and how they format numbers, dates and text. Without a device, there is only
// English.
class Cultures {
public:
    virtual ~Cultures() = default;

    virtual std::optional<Culture> Find(std::string_view name) const;
    virtual std::optional<Culture> Find(int identifier) const;
    // The culture that the user has chosen for the whole device.
    virtual Culture OfDevice() const { return {}; }

    virtual std::string Number(const Culture& culture, double value, int decimals) const;
    virtual std::string ShortDate(const Culture& culture, LocalTime time) const;
    virtual std::string DateAndTime(const Culture& culture, LocalTime time) const;
    virtual std::string ToUpper(const Culture& culture, std::string_view text) const;

    static const Cultures& Known();
    static void SetKnown(const Cultures* cultures);
};

} // namespace Engine
