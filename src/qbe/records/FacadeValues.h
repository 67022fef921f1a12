#pragma once

#include "engine/core/Vectors.h"
#include "qbe/values/Value.h"

#include <memory>

namespace Engine {
struct Sprite;
}

// Small values that pass between the block programs and the app.
namespace Programming {

// The result of entering a value.
struct ValueChangedResponse {
    Value UnvalidatedValue;
    Value ValiddatedValue; // brought into the limits of the value's flavour
    bool Success = false;

    friend bool operator==(const ValueChangedResponse&, const ValueChangedResponse&) = default;
};

std::string ToText(const ValueChangedResponse& response);

// Returns the value as a text for users. The text is empty for null and for lists.
std::string TextOf(const Value& value);

// How the app shows the value of a parameter. There is a derived class for texts, one for icons and one for colors.
struct IParameterValueLook {
    virtual ~IParameterValueLook() = default;
};

struct TextParameterValueLook : IParameterValueLook {
    explicit TextParameterValueLook(std::string text) : Text(std::move(text)) {}
    std::string Text;
};

struct IconParameterValueLook : IParameterValueLook {
    explicit IconParameterValueLook(std::shared_ptr<const Engine::Sprite> icon) : Icon(std::move(icon)) {}
    std::shared_ptr<const Engine::Sprite> Icon;
};

struct ColorParameterValueLook : IParameterValueLook {
    explicit ColorParameterValueLook(Engine::Color color) : Color(color) {}
    ColorParameterValueLook(std::uint8_t red, std::uint8_t green, std::uint8_t blue)
        : Color(Engine::ToColor({red, green, blue})) {}
    Engine::Color Color;
};

// A level that is stored with each project. Despite its name, it does not change the palette.
enum class PaletteLevel { LevelNotSet, Level_1, Level_2, Level_3 };

// Returns the number that projects store for this level, or 0 if the level is unknown.
int ToInteger(PaletteLevel level);

struct ThumbnailGenerationOptions {
    std::string ProgramFileName = "program.json";
    Engine::Vector2 Dimensions{1024, 768};
};

struct ColorSet {
    std::string name;
    Engine::Color32 topColor, bottomColor, highlightColor, shadowColor;
};

} // namespace Programming
