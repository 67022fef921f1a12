#pragma once

#include "app/activities/UserSettings.h"
#include "app/agents/Control.h"
#include "app/services/PolicyTexts.h"
#include "engine/ui/Template.h"
#include "foundation/ui/dialogs/NotificationPresenter.h"

namespace Kinetra {

struct PrivacyPolicyAccepted : EventArgs {};

// A bare mat below the card that asks.
class LegalConsentPresentation final : public Presentation {};
Engine::Node LegalConsentTemplate(LegalConsentPresentation& view);

// Shows terms and privacy policy, and tells when the user has agreed to them. There is no way past it.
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
