#pragma once

#include "engine/core/ColorText.h"
#include "foundation/util/Json.h"

namespace Kinetra {

// Two colors that belong together. Files store them as texts such as "#1A36D9FF". An invalid text counts as
// transparent black.
struct ColorSet {
    std::string primaryString, secondaryString;

    Engine::Color Primary() const { return Parse(primaryString); }
    Engine::Color Secondary() const { return Parse(secondaryString); }
    void SetPrimary(Engine::Color color) { primaryString = Engine::ColorText(Engine::ToColor32(color)); }
    void SetSecondary(Engine::Color color) { secondaryString = Engine::ColorText(Engine::ToColor32(color)); }

    // Two sets are equal if their colors are equal, even if the texts of the colors are written differently.
    friend bool operator==(const ColorSet& a, const ColorSet& b) {
        return a.Primary() == b.Primary() && a.Secondary() == b.Secondary();
    }

    void Members(Common::JsonMembers& json) {
        json("primary", primaryString);
        json("secondary", secondaryString);
    }

private:
    static Engine::Color Parse(std::string_view text) {
        return Engine::ToColor(Engine::ParseColor(text).value_or(Engine::Color32{0, 0, 0, 0}));
    }
};

} // namespace Kinetra
