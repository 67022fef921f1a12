/*
 * Declares the About section: the view holds the rows that the template fills in, and the control
 * supplies their titles and actions.
 */
#pragma once

#include "LegalPage.h"

namespace Kinetra {

class AboutSectionPresentation final : public Presentation {
public:
    Engine::Ref<Engine::ScrollView> scrollRect;
    // `icpLabel` is a link like the others, but is hidden when it has no address.
    Engine::Ref<LinkRow> cookieTextButton, privacyTextButton, termsOfUseTextButton, icpLabel;
};
Engine::Node AboutSectionTemplate(AboutSectionPresentation& view);

// Shows links to the policies.
class AboutSectionControl final : public Control<AboutSectionPresentation> {
public:
    explicit AboutSectionControl(PolicyTexts newPolicies) : policies(newPolicies) {}

    void Start() override;
    Climb OnNotify(const EventPtr& event) override;

private:
    PolicyTexts policies;
};

} // namespace Kinetra
