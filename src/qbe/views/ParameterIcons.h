#pragma once

#include "engine/ui/Image.h"
#include "qbe/model/BlockDefinition.h"
#include "qbe/snap/SnapPointFormula.h"

#include <span>

namespace Programming {

// Small pictures along a block that tell what each of its parameters means. Blocks with one parameter show none unless
// they ask for it.
class ParameterIcons {
public:
    ParameterIcons() = default;
    ParameterIcons(const BlockDefinition& definition, Engine::Object& parent);

    // By the sizes of the parameters.
    void Place(std::span<const SnapPointDimension> sizes, bool inPalette) const;

private:
    BlockShape shape{};
    std::vector<Engine::Ref<Engine::Image>> icons;
};

} // namespace Programming
