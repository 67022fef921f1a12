#pragma once

namespace Programming {

// What user-made blocks do, and the blocks inside them that stand for what their user gives.
void AddCompositeBlocks();

} // namespace Programming
