#pragma once

#include "engine/core/EnumText.h"
#include "engine/core/Numbers.h"
#include "engine/core/Vectors.h"

#include <nlohmann/json.hpp>

#include <concepts>
#include <map>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <typeindex>
#include <utility>
#include <variant>
#include <vector>

// Reads and writes records as JSON. A record lists its members once for both directions, those of its base class first:
//
//     void PCommentBlock::Members(JsonMembers& json) {
//         PBlock::Members(json);
//         json("identifier", identifier);
//     }
//
// A member can be a number, a string, an enumeration, a vector or color, another record, a list or map of these, any
// `Json`, or a type with nlohmann's `to_json` and `from_json`. Use `std::optional` or a smart pointer for members that
// can be missing. A `std::variant` keeps the type that a value has in the text: a number, boolean or string.
namespace Common {

using Json = nlohmann::ordered_json;

// Thrown if the text is damaged or does not match the record.
class JsonException : public std::runtime_error {
    using runtime_error::runtime_error;
};

struct JsonForm {
    bool compact = false;
    bool writeNulls = false; // members without a value are written as null instead of left out
    bool enumNames = false;  // enumerations are written by name instead of number; reading accepts names and numbers
};

// Builds the JSON text: its layout, numbers and strings.
class JsonWriter {
public:
    explicit JsonWriter(JsonForm newForm) : form(newForm) {}

    void Begin(char bracket);
    // Call `Element` before each element of a list, and `Member` before the value of each member of an object. Both
    // write the necessary commas and line breaks.
    void Element();
    void Member(std::string_view name);
    void End(char bracket);

    void Number(double value);
    void Text(std::string_view value);
    void Value(const Json& json);

    JsonForm form;
    std::string text;

private:
    void BreakLine();

    std::string newLine = "\n";
    bool isEmpty = true; // whether the innermost open list or object is still empty
};

// Convert a single value of any supported type. For a whole text, use `DeserializeJson` and `SerializeToJson`.
template <class T>
void ReadJson(const Json& json, T& value);
template <class T>
void WriteJson(JsonWriter& json, const T& value);

class JsonMembers {
public:
    // Reads or writes a member. A member that is missing or null in the text keeps its value. Names are not
    // case-sensitive, but an exact match is preferred. Unknown members in the text are ignored.
    template <class T>
    void operator()(std::string_view name, T& value);

    // Like `operator()`, but enumerations are written by name.
    template <class T>
    void ByName(std::string_view name, T& value) {
        if (source)
            return (*this)(name, value);
        auto names = std::exchange(target->form.enumNames, true);
        (*this)(name, value);
        target->form.enumNames = names;
    }

    // Like `operator()`, but reading throws if the member is missing or null.
    template <class T>
    void Required(std::string_view name, T& value) {
        if (source && IsNull(Find(name)))
            throw JsonException(std::string(name) + " is missing");
        (*this)(name, value);
    }

    // Like `operator()`, but a member with the default value of its type, such as 0, is not written.
    template <class T>
    void UnlessDefault(std::string_view name, T& value) {
        if (source || !(value == T()))
            (*this)(name, value);
    }

    // Whether the text that is being read has no member of this name. A member that is null counts as present.
    bool Lacks(std::string_view name) const { return source && !Find(name); }

private:
    template <class T>
    friend void ReadJson(const Json& json, T& value);
    template <class T>
    friend void WriteJson(JsonWriter& json, const T& value);

    explicit JsonMembers(const Json& newSource) : source(&newSource) {}
    explicit JsonMembers(JsonWriter& newTarget) : target(&newTarget) {}

    const Json* Find(std::string_view name) const;
    static bool IsNull(const Json* json) { return !json || json->is_null(); }

    const Json* source = nullptr;
    JsonWriter* target = nullptr;
};

// Describes one class that is derived from `Base`, so that records can contain its objects. The JSON text contains
// `name` as the member "$type", which tells the reader which class to create. The member of the record must be a
// pointer to `Base`. `Members` must be virtual, and `Base` must list the derived classes:
//
//     std::span<const JsonType<Shape>> Shape::DerivedTypes() {
//         static const JsonType<Shape> types[]{JsonType<Shape>::Of<Circle>("Shapes.Circle, Drawing")};
//         return types;
//     }
template <class Base>
struct JsonType {
    std::string_view name;
    std::type_index type;
    std::unique_ptr<Base> (*make)();

    template <std::derived_from<Base> Derived>
    static JsonType Of(std::string_view name) {
        return {name, typeid(Derived), [] { return std::unique_ptr<Base>(std::make_unique<Derived>()); }};
    }
};

Json ParseJson(std::string_view text);

template <class T>
std::string SerializeToJson(const T& value, JsonForm form = {}) {
    // Reserves as much space as the last text of this type needed. Otherwise the string would have to grow several
    // times, which takes longer than writing the JSON.
    static thread_local std::size_t usualLength = 0;
    JsonWriter json(form);
    json.text.reserve(usualLength);
    WriteJson(json, value);
    usualLength = json.text.size();
    return std::move(json.text);
}

// Creates a `T` from JSON text. Throws a `JsonException` if this fails.
template <class T>
T DeserializeJson(std::string_view text) {
    auto json = ParseJson(text);
    T value{};
    try {
        ReadJson(json, value);
    } catch (const Json::exception& error) {
        throw JsonException(error.what());
    }
    return value;
}

} // namespace Common

#include "JsonValues.h"
