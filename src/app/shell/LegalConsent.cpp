/*
 * Puts the legal texts in a dialog over an empty background, and closes the screen with an event
 * once the user agrees.
 */
#include "LegalConsent.h"

#include "app/dialogs/NotificationViews.h"

namespace Kinetra {

Engine::Node LegalConsentTemplate(LegalConsentPresentation&) {
    using namespace Common::Kit;
    return {"Legal consent", OnScreen(Layer::Screen), MatWithMarks()};
}

LegalContent LegalConsentControl::GetLegalContent() const {
    PolicyTexts policies(texts);
    return {texts.GetText("kinetra/PrivacyAndTermsHeader"),
            {},
            {policies.GetContentFor(Policy::TermsOfUse), policies.GetContentFor(Policy::Privacy)}};
}

void LegalConsentControl::Start() {
    auto accept = Engine::IfExists(this, [this] {
        // Stored before closing, because `Main::StartApp` reads this setting again after the event
        // and would otherwise reopen this screen.
        settings.SetIsPrivacyPolicyAccepted(true);
        Close(PrivacyPolicyAccepted());
    });
    notifications.Show<LegalConsentView>(
        std::make_shared<LegalConsentData>(LegalConsentData{accept, GetLegalContent(), texts.GetText("kinetra/Agree")}),
        false);
}

} // namespace Kinetra
