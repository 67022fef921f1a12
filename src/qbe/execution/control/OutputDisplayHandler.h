#pragma once

#include "qbe/model/Block.h"

#include <map>

namespace Programming {

// Shows what the reporters read that lie loose on the canvas, whether or not a program runs.
class OutputDisplayHandler {
public:
    // Reads them in that scope.
    void UpdateAllDisplays(IValueReadAccess& scope);

private:
    // The displays that are on, by their block.
    std::map<std::uint64_t, Engine::Ref<IInternalOutputDisplay>> displays;
};

} // namespace Programming
