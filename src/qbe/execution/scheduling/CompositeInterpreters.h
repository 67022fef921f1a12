#pragma once

namespace Programming {

// Registers the implementations of custom blocks, and of the block `StripParameter`. Inside a custom block,
// `StripParameter` runs the blocks that the user has put into the lane of the custom block.
void AddCompositeBlocks();

} // namespace Programming
