// Gives the precompiled standard headers a target to belong to.
