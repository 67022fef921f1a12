#include "Json.h"

namespace Common {

namespace {
// Deeper than any program that people build, and shallow enough for every stack.
constexpr int deepestNesting = 500;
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
    // Text that is not UTF-8 loses its stray bytes, not the whole record.
    return json.dump(form.compact ? -1 : 2, ' ', false, Json::error_handler_t::replace);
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
