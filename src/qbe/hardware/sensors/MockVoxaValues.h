#pragma once

#include "devicesdk/IVoxaService.h"

#include <random>

namespace Programming {

// Random readings, for developers who have no hub at hand.
class MockVoxaValues {
public:
    // Returns a new random reading, which is valid until the next call.
    const Voxa::VoxaValue& Draw(Voxa::IOType type, int mode);

private:
    std::mt19937 random{std::random_device()()};
    Voxa::VoxaValue value;
};

} // namespace Programming
