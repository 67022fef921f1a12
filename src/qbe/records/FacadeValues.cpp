/*
 * Converts values and responses to text, and palette levels to integers. `ToText` passes each
 * field of a response through `TextOf`.
 */
#include "FacadeValues.h"

#include "engine/core/Numbers.h"
#include "foundation/logging/Log.h"

namespace Programming {

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.PaletteLevelExtensions");

std::string TextOf(const Value& value) {
    if (auto number = FindNumber(value))
        return Engine::ShortestText(*number);
    if (auto truth = std::get_if<bool>(&value))
        return *truth ? "True" : "False";
    // A value that is neither a number, a bool nor a string ends up as an empty text.
    auto text = std::get_if<std::string>(&value);
    return text ? *text : "";
}

std::string ToText(const ValueChangedResponse& response) {
    return "ValueChangedResponse { UnvalidatedValue = " + TextOf(response.UnvalidatedValue) +
           ", ValiddatedValue = " + TextOf(response.ValiddatedValue) + ", Success = " + TextOf(response.Success) + " }";
}

int ToInteger(PaletteLevel level) {
    // A level that was cast from a number without an enumerator has no name, so it is logged and
    // becomes 0.
    if (!Engine::EnumName(level).empty())
        return static_cast<int>(level);
    log.Error("Trying to set palette filter level to an invalid value: ", ToText(level), " disable filter for palette");
    return 0;
}

} // namespace Programming
