#include "EnumText.h"

namespace Engine::Detail {

MemberNames SplitMembers(std::string_view printed) {
    // Skips the opening bracket, whose kind depends on the compiler.
    constexpr std::string_view beginning = "Values = ", separator = ", ";
    printed.remove_prefix(printed.find(beginning) + beginning.size() + 1);
    printed.remove_suffix(2);
    MemberNames names;
    for (auto& name : names) {
        auto value = printed.substr(0, printed.find(separator));
        printed.remove_prefix(std::min(printed.size(), value.size() + separator.size()));
        name = value.substr(value.find_last_of(":)") + 1);
        // The compiler prints a value that is no member as a number.
        if (name.front() == '-' || (name.front() >= '0' && name.front() <= '9'))
            name = {};
    }
    return names;
}

} // namespace Engine::Detail
