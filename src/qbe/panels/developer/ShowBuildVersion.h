#pragma once

#include "engine/ui/Text.h"
#include "foundation/managers/IManager.h"

namespace Programming {

// Shows the versions of this build, and logs them once.
class ShowBuildVersion final : public Engine::Component, public Common::IManager {
public:
    Engine::Ref<Engine::Text> buildText;

    void Initialize(const Common::ManagerBundle*) override;
};

} // namespace Programming
