#include "BlockDefinitionManager.h"

namespace Programming {

BlockDefinitionManager::MetadataViews BuiltinBlockDefinitions() {
    return {};
}

} // namespace Programming
