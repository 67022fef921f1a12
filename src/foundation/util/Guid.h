#pragma once

#include <string>

namespace Common {

// A name that nothing else has: 32 random digits, as 8-4-4-4-12.
std::string NewGuid();

} // namespace Common
