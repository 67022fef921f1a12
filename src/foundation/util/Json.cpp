#include "Json.h"

#include <cstring>

namespace Common {

namespace {
// How deeply JSON can be nested when it is read or written. This is enough for hundreds of nested blocks, and prevents
// a stack overflow. Without the limit for writing, the app could write files that it cannot read.
constexpr int deepestNesting = 2000;

// The largest float, rounded up to eight digits as in the written files. Larger numbers are rejected when JSON is read.
constexpr double LargestFloat = 3.4028235e38;

bool EqualIgnoringCase(std::string_view a, std::string_view b) {
    auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? c + 32 : c; };
    return std::ranges::equal(a, b, {}, lower, lower);
}

} // namespace

void JsonWriter::Begin(char bracket) {
    text += bracket;
    newLine += "  ";
    if (newLine.size() > 2 * deepestNesting + 1)
        throw JsonException("nested too deeply");
    isEmpty = true;
}

void JsonWriter::Element() {
    if (!isEmpty)
        text += ',';
    isEmpty = false;
    BreakLine();
}

void JsonWriter::Member(std::string_view name) {
    Element();
    Text(name);
    text += form.compact ? ":" : ": ";
}

void JsonWriter::End(char bracket) {
    newLine.resize(newLine.size() - 2);
    if (!isEmpty)
        BreakLine();
    isEmpty = false;
    text += bracket;
}

// Writes a number with as few digits as possible. The JSON library's own function sometimes writes more than necessary.
void JsonWriter::Number(double value) {
    if (std::isnan(value))
        return Value(nullptr);
    // JSON has no infinity, so the largest float is written instead.
    auto number = Engine::ShortestText(std::isinf(value) ? std::copysign(LargestFloat, value) : value);
    text += number;
    if (number.find_first_of(".E") == number.npos)
        text += ".0";
}

void JsonWriter::Text(std::string_view value) {
    auto isPlain = [](char c) { return c >= ' ' && c <= '~' && c != '"' && c != '\\'; };
    if (std::ranges::all_of(value, isPlain)) {
        text.append(1, '"').append(value).append(1, '"');
        return;
    }
    // Replaces invalid UTF-8. Otherwise `dump` would throw an exception, and no JSON could be written at all.
    auto quoted = Json(value).dump(-1, ' ', false, Json::error_handler_t::replace);
    // Some programs treat these characters as line breaks, so they are escaped.
    for (auto [character, escaped] : {std::pair("\u0085", "\\u0085"), {"\u2028", "\\u2028"}, {"\u2029", "\\u2029"}})
        for (auto at = quoted.find(character); at != quoted.npos; at = quoted.find(character, at))
            quoted.replace(at, std::strlen(character), escaped);
    text += quoted;
}

void JsonWriter::Value(const Json& json) {
    if (json.is_array()) {
        Begin('[');
        for (auto& element : json) {
            Element();
            Value(element);
        }
        End(']');
    } else if (json.is_object()) {
        Begin('{');
        for (auto& [name, element] : json.items()) {
            Member(name);
            Value(element);
        }
        End('}');
    } else if (json.is_number_float())
        Number(json.get<double>());
    else if (json.is_string())
        Text(json.get_ref<const std::string&>());
    else
        text += json.dump();
}

void JsonWriter::BreakLine() {
    if (!form.compact)
        text += newLine;
}

const Json* JsonMembers::Find(std::string_view name) const {
    const Json* similar = nullptr;
    for (auto& [key, value] : source->get_ref<const Json::object_t&>()) {
        if (key == name)
            return &value;
        if (!similar && EqualIgnoringCase(key, name))
            similar = &value;
    }
    return similar;
}

Json ParseJson(std::string_view text) {
    try {
        return Json::parse(text, [](int depth, Json::parse_event_t, Json&) {
            if (depth > deepestNesting)
                throw JsonException("nested too deeply");
            return true;
        });
    } catch (const Json::exception& error) {
        throw JsonException(error.what());
    }
}

namespace JsonDetail {

std::int64_t Integer(const Json& json, std::int64_t minimum, std::int64_t maximum) {
    std::int64_t value = 0;
    if (json.is_number_float())
        value = Engine::RoundHalfToEven<std::int64_t>(json.get<double>());
    else if (json.is_number_unsigned() && json.get<std::uint64_t>() > std::numeric_limits<std::int64_t>::max())
        value = std::numeric_limits<std::int64_t>::max();
    else if (json.is_number_integer())
        value = json.get<std::int64_t>();
    else
        throw JsonException("expected a number");
    if (value < minimum || value > maximum)
        throw JsonException("the number " + json.dump() + " is out of range");
    return value;
}

double Number(const Json& json) {
    if (!json.is_number())
        throw JsonException("expected a number");
    return json.get<double>();
}

float Float(const Json& json) {
    auto value = Number(json);
    if (std::abs(value) > LargestFloat)
        throw JsonException("the number " + json.dump() + " is out of range");
    constexpr double largest = std::numeric_limits<float>::max();
    return static_cast<float>(std::clamp(value, -largest, largest));
}

void RequireObject(const Json& json) {
    if (!json.is_object())
        throw JsonException("expected an object");
}

} // namespace JsonDetail

} // namespace Common
