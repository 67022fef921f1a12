#include "Guid.h"

#include <random>

namespace Common {

std::string NewGuid() {
    static thread_local std::mt19937_64 random(std::random_device{}());
    std::uniform_int_distribution<std::size_t> digit(0, 15);
    std::string guid = "xxxxxxxx-xxxx-4xxx-yxxx-xxxxxxxxxxxx";
    for (auto& character : guid)
        if (character == 'x')
            character = "0123456789abcdef"[digit(random)];
        else if (character == 'y')
            character = "89ab"[digit(random) % 4];
    return guid;
}

} // namespace Common
