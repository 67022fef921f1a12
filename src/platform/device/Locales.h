/*
 * Declares the engine's culture service on top of Qt. It holds no state, so a `Culture` from
 * either `Find` is all that the formatting methods need.
 */
#pragma once

#include "engine/services/Culture.h"

namespace Platform {

// Formats numbers, dates and texts for all cultures that Qt knows.
class Locales : public Engine::Cultures {
public:
    std::optional<Engine::Culture> Find(std::string_view name) const override;
    // Accepts a number with a region, such as 1031, or a language alone, such as 7.
    std::optional<Engine::Culture> Find(int identifier) const override;
    Engine::Culture OfDevice() const override;

    std::string Number(const Engine::Culture& culture, double value, int decimals) const override;
    std::string ShortDate(const Engine::Culture& culture, Engine::LocalTime time) const override;
    std::string DateAndTime(const Engine::Culture& culture, Engine::LocalTime time) const override;
    std::string ToUpper(const Engine::Culture& culture, std::string_view text) const override;
};

} // namespace Platform
