#pragma once

#include "engine/core/Vectors.h"
#include "qbe/values/Value.h"

#include <memory>

namespace Engine {
struct Sprite;
}

// Small values that pass between the block programs and the app.
namespace Programming {

// What became of a value that somebody entered.
struct ValueChangedResponse {
    Value UnvalidatedValue;
    Value ValiddatedValue; // brought into the parameter's limits
    bool Success = false;

    friend bool operator==(const ValueChangedResponse&, const ValueChangedResponse&) = default;
};

std::string ToText(const ValueChangedResponse& response);

// The value as a person reads it; empty for none.
std::string TextOf(const Value& value);

// How the app shows a parameter's value; the kinds are told apart by their class.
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

// Which blocks a project's palette offers.
enum class PaletteLevel { LevelNotSet, Level_1, Level_2, Level_3 };

// The level as projects store it; an unknown one filters nothing.
int ToInteger(PaletteLevel level);

struct ThumbnailGenerationOptions {
    std::string ProgramFileName = "program.json";
    Engine::Vector2 Dimensions{1024, 768};
};

// The colours of a block's skin.
struct ColorSet {
    std::string name;
    Engine::Color32 topColor, bottomColor, highlightColor, shadowColor;
};

} // namespace Programming
