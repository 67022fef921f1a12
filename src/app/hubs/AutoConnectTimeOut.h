#pragma once

#include "app/agents/AgentTable.h"
#include "app/dialogs/ShelfPresentation.h"

namespace Kinetra {

struct RetryConnectionEventArgs : EventArgs {};

class AutoConnectTimeOutPresentation final : public ShelfPresentation {
public:
    AutoConnectTimeOutPresentation() : ShelfPresentation(0.5f) {}

    Engine::Ref<Engine::Text> title;
    Engine::Ref<Common::Kit::LabelButton> retryButton;
};
Engine::Node AutoConnectTimeOutTemplate(AutoConnectTimeOutPresentation& view);

// No hub was found. Whoever opened it closes it before he looks again.
class AutoConnectTimeOutControl final : public Control<AutoConnectTimeOutPresentation> {
public:
    void Start() override;
};

} // namespace Kinetra
