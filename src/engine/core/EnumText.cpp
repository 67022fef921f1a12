#include "EnumText.h"

namespace Engine::Detail {

MemberNames SplitMembers(std::string_view printed) {
    // The list of members begins after "Values = " and an opening bracket. The kind of bracket depends on the compiler.
    constexpr std::string_view beginning = "Values = ", separator = ", ";
    printed.remove_prefix(printed.find(beginning) + beginning.size() + 1);
    printed.remove_suffix(2);
    MemberNames names;
    for (auto& name : names) {
        auto value = printed.substr(0, printed.find(separator));
        printed.remove_prefix(std::min(printed.size(), value.size() + separator.size()));
        name = value.substr(value.find_last_of(":)") + 1);
        // For a value that is no member, the compiler prints a number. Such a value gets an empty name.
        if (name.front() == '-' || (name.front() >= '0' && name.front() <= '9'))
            name = {};
    }
    return names;
}

} // namespace Engine::Detail
