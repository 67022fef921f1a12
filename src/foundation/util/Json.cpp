#include "Json.h"

namespace Common {

namespace {
// Hundreds of blocks within each other, and still shallow enough for every stack. What is deeper is not written either:
// the file that is there already can at least be read.
constexpr int deepestNesting = 2000;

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
        else if (json.is_number_float() && std::isfinite(json.get<double>()))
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
        auto number = Engine::ShortestText(value);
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

} // namespace

const Json* JsonMembers::Find(std::string_view name) const {
    auto found = source->find(name);
    if (found == source->end()) {
        auto lower = Engine::ToLowerAscii(name);
        found = std::find_if(source->begin(), source->end(), [&, at = source->begin()](auto&) mutable {
            return Engine::ToLowerAscii((at++).key()) == lower;
        });
    }
    return found == source->end() || found->is_null() ? nullptr : &*found;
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

double Number(const Json& json, double limit) {
    if (!json.is_number())
        throw JsonException("expected a number");
    auto value = json.get<double>();
    if (!(std::abs(value) <= limit))
        throw JsonException("the number " + json.dump() + " is out of range");
    return value;
}

void RequireObject(const Json& json) {
    if (!json.is_object())
        throw JsonException("expected an object");
}

} // namespace JsonDetail

} // namespace Common
