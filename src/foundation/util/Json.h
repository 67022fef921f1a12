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

// Records as JSON text. A record names its members once, for reading and writing, those of its base first:
//
//     void PInstruction::Members(JsonMembers& json) {
//         PBlock::Members(json);
//         json.Required("operation", operation);
//         json("innerSequences", innerSequences);
//     }
//
// A member can be a number, a text, an enumeration, a vector or colour, another record, a list or map of these, a
// `Json` of any kind, and any type with nlohmann's `to_json` and `from_json`. One that can be missing is a
// `std::optional` or a smart pointer. A `std::variant` keeps a number, truth or text in the form it was read in.
namespace Common {

using Json = nlohmann::ordered_json;

// The text is damaged or does not fit the record.
class JsonException : public std::runtime_error {
    using runtime_error::runtime_error;
};

struct JsonForm {
    bool compact = false;
    bool writeNulls = false; // members without a value are written as null instead of left out
    bool enumNames = false;  // enumerations are written by name instead of number; both are read
};

// Lays the text out and writes the numbers.
class JsonWriter {
public:
    explicit JsonWriter(JsonForm newForm) : form(newForm) {}

    void Begin(char bracket);
    // What follows is the next element of a list, or the next member of an object.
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
    bool isEmpty = true; // so far, the list or object that was begun last
};

// Any supported value, in the middle of a conversion.
template <class T>
void ReadJson(const Json& json, T& value);
template <class T>
void WriteJson(JsonWriter& json, const T& value);

class JsonMembers {
public:
    // A member that is absent from the text or null there keeps its value. Names match whatever their case, exact ones
    // first; members that no record asks for are ignored.
    template <class T>
    void operator()(std::string_view name, T& value);

    // An enumeration, or some, written by name.
    template <class T>
    void ByName(std::string_view name, T& value) {
        if (source)
            return (*this)(name, value);
        auto names = std::exchange(target->form.enumNames, true);
        (*this)(name, value);
        target->form.enumNames = names;
    }

    // Reading fails when it is absent or null.
    template <class T>
    void Required(std::string_view name, T& value) {
        if (source && IsNull(Find(name)))
            throw JsonException(std::string(name) + " is missing");
        (*this)(name, value);
    }

    // Left out when it has the value of a new `T`.
    template <class T>
    void UnlessDefault(std::string_view name, T& value) {
        if (source || !(value == T()))
            (*this)(name, value);
    }

    // Whether the text that is read has nothing of that name, not even null.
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

// One of the classes that may stand where a `Base` is declared, by the name that files give it in "$type". `Base` is
// then held by pointer, its `Members` are virtual, and it lists the classes:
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
    // Growing costs more than writing, and a record is about as long as the last one of its kind.
    static thread_local std::size_t usualLength = 0;
    JsonWriter json(form);
    json.text.reserve(usualLength);
    WriteJson(json, value);
    usualLength = json.text.size();
    return std::move(json.text);
}

// Fails with `JsonException`, whatever is wrong.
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
