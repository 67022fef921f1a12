#pragma once

#include "engine/ui/Text.h"
#include "foundation/managers/IManager.h"

namespace Programming {

// Says which build this is, here and once in the log.
class ShowBuildVersion final : public Engine::Component, public Common::IManager {
public:
    Engine::Ref<Engine::Text> buildText;

    void Initialize(const Common::ManagerBundle*) override;
};

} // namespace Programming
