#include "Json.h"

namespace Common {

namespace {
// Hundreds of blocks within each other, and still shallow enough for every stack. What is deeper is not written either:
// the file that is there already can at least be read.
constexpr int deepestNesting = 2000;

// The largest float as it is written, which is a little more than it is.
constexpr double LargestFloat = 3.4028235e38;

// Lays the text out and writes the numbers; the library's own writer gives one in five hundred needless digits.
class Writer {
public:
    explicit Writer(bool newCompact) : compact(newCompact) {}

    std::string Text(const Json& json) {
        Write(json);
        // Other programs take these for the end of a line.
        Escape("\u0085", "\\u0085");
        Escape("\u2028", "\\u2028");
        Escape("\u2029", "\\u2029");
        return std::move(text);
    }

private:
    void Write(const Json& json) {
        if (json.is_structured() && !json.empty())
            WriteElements(json);
        else if (json.is_number_float() && !std::isnan(json.get<double>()))
            WriteNumber(json.get<double>());
        else
            // Text that is not UTF-8 loses its stray bytes, not the whole record.
            text += json.dump(-1, ' ', false, Json::error_handler_t::replace);
    }

    void WriteElements(const Json& json) {
        text += json.is_object() ? '{' : '[';
        newLine += "  ";
        if (newLine.size() > 2 * deepestNesting + 1)
            throw JsonException("nested too deeply");
        for (auto element = json.begin(); element != json.end(); ++element) {
            if (element != json.begin())
                text += ',';
            BreakLine();
            if (json.is_object()) {
                Write(element.key());
                text += compact ? ":" : ": ";
            }
            Write(*element);
        }
        newLine.resize(newLine.size() - 2);
        BreakLine();
        text += json.is_object() ? '}' : ']';
    }

    void WriteNumber(double value) {
        // There is no text for infinity.
        auto number = Engine::ShortestText(std::isinf(value) ? std::copysign(LargestFloat, value) : value);
        text += number;
        if (number.find_first_of(".E") == number.npos)
            text += ".0";
    }

    void BreakLine() {
        if (!compact)
            text += newLine;
    }

    void Escape(std::string_view character, std::string_view escaped) {
        for (auto at = text.find(character); at != text.npos; at = text.find(character, at))
            text.replace(at, character.size(), escaped);
    }

    const bool compact;
    std::string text, newLine = "\n";
};

bool EqualIgnoringCase(std::string_view a, std::string_view b) {
    auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? c + 32 : c; };
    return std::ranges::equal(a, b, {}, lower, lower);
}

} // namespace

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

std::string ToText(const Json& json, JsonForm form) {
    return Writer(form.compact).Text(json);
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
