#include "BootModeGuard.h"

#include "engine/core/Text.h"
#include "engine/services/Storage.h"

namespace Voxa {

Bytes BootModeGuard() {
    auto& package = Engine::Storage::Current().package;
    auto setting = package ? package->Read("Hub Boot Guard") : std::nullopt;
    auto text = setting ? Engine::Trim(*setting) : "GUARDTEXT";
    return std::span(reinterpret_cast<const std::uint8_t*>(text.data()), text.size());
}

} // namespace Voxa
