#include "BootModeGuard.h"

#include "engine/core/Text.h"
#include "engine/services/Storage.h"

namespace Voxa {

Bytes BootModeGuard() {
    auto setting = Engine::ReadAsset("Hub Boot Guard");
    auto text = setting ? Engine::Trim(*setting) : "GUARDTEXT";
    return std::span(reinterpret_cast<const std::uint8_t*>(text.data()), text.size());
}

} // namespace Voxa
