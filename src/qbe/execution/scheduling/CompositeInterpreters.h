#pragma once

namespace Programming {

// Registers the implementations of custom blocks, and of `StripParameter`, which runs a lane of the custom block
// from inside.
void AddCompositeBlocks();

} // namespace Programming
