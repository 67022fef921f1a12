#pragma once

#include "app/activities/UserSettings.h"
#include "app/agents/Control.h"
#include "app/services/PolicyTexts.h"
#include "engine/ui/Template.h"
#include "foundation/ui/dialogs/NotificationPresenter.h"

namespace Kinetra {

struct PrivacyPolicyAccepted : EventArgs {};

// An empty background. `LegalConsentView` shows the texts in front of the background.
class LegalConsentPresentation final : public Presentation {};
Engine::Node LegalConsentTemplate(LegalConsentPresentation& view);

// Shows the terms and the privacy policy, and sends an event when the user has agreed to them. This screen can't be
// skipped.
class LegalConsentControl final : public Control<LegalConsentPresentation> {
public:
    LegalConsentControl(const Common::ILocalizedTextProvider& newTexts, SettingsProvider& newSettings,
                        Common::NotificationPresenter& newNotifications)
        : texts(newTexts), settings(newSettings), notifications(newNotifications) {}
    void Start() override;

private:
    LegalContent GetLegalContent() const;

    const Common::ILocalizedTextProvider& texts;
    SettingsProvider& settings;
    Common::NotificationPresenter& notifications;
};

} // namespace Kinetra
