// Empty on purpose: a target that only precompiles headers still needs a source file.
