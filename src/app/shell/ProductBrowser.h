#pragma once

#include "CardsBrowser.h"
#include "ShellEvents.h"
#include "app/activities/UserSettings.h"
#include "app/agents/AgentTable.h"

namespace Kinetra {

class ProductBrowserPresentation final : public ScrollableCardsBrowserPresentation {
public:
    Engine::Event<const ActivityGroup&> ProductSelected;

    void AddProduct(const ActivityGroup& product, bool isLocked);
};
Engine::Node ProductBrowserTemplate(ProductBrowserPresentation& view);

// The Play side of the lobby: a card for each product. A product that the user opens moves to the front of the row.
class ProductBrowserControl final : public Control<ProductBrowserPresentation> {
public:
    explicit ProductBrowserControl(SettingsProvider& newSettings) : settings(newSettings) {}
    void Start() override;
    Climb OnNotify(const EventPtr& event) override;

private:
    void Select(const ActivityGroup& product);

    SettingsProvider& settings;
};

} // namespace Kinetra
