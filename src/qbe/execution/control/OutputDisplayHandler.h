#pragma once

#include "qbe/model/Block.h"

#include <map>

namespace Programming {

// Shows the current values of the reporters that lie unconnected on the canvas, even if no program is running.
class OutputDisplayHandler {
public:
    void UpdateAllDisplays(IValueReadAccess& scope);

private:
    // The displays that are visible now. The key is the `Serial` of the reporter.
    std::map<std::uint64_t, Engine::Ref<IInternalOutputDisplay>> displays;
};

} // namespace Programming
