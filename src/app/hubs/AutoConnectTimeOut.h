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

// Tells the user that no hub was found. The retry button only sends an event: the parent closes this dialog and then
// searches again.
class AutoConnectTimeOutControl final : public Control<AutoConnectTimeOutPresentation> {
public:
    void Start() override;
};

} // namespace Kinetra
