/*
 * Fills the rows of the About section and opens a legal page or a web page from them. While a
 * legal page is open, the section takes no input; `OnNotify` turns it on again when that page is
 * disposed.
 */
#include "AboutSection.h"

#include "HelpSection.h"
#include "app/agents/ParentalGate.h"
#include "engine/services/System.h"

namespace Kinetra {

Engine::Node AboutSectionTemplate(AboutSectionPresentation& view) {
    return Section("About section", "kinetra/About", view.scrollRect, LinkTo() >> view.cookieTextButton,
                   LinkTo() >> view.privacyTextButton, LinkTo() >> view.termsOfUseTextButton,
                   LinkTo("kinetra/Icp") >> view.icpLabel);
}

void AboutSectionControl::Start() {
    for (auto [row, policy] : {std::pair(View().cookieTextButton, Policy::Cookie),
                               {View().privacyTextButton, Policy::Privacy},
                               {View().termsOfUseTextButton, Policy::TermsOfUse}}) {
        row->label->SetText(policies.GetTitleFor(policy));
        row->Clicked.Add(this, [this, policy = policy] {
            // Input is turned off only if the page was really created, because its disposal is
            // what turns input on again.
            if (CreateChild<LegalControl>({}, policy))
                View().DisableInput();
        });
    }
    auto address = HelpPages::Packaged().icp;
    // Without an address there is nothing to open, so the row is hidden.
    View().icpLabel->GetObject().SetActive(!address.empty());
    View().icpLabel->Clicked.Add(this, [this, address] {
        ParentalGate::Request(*this, [address] { Engine::System::Current().OpenLink(address); });
    });
    Tell(NavigationTrackingEventArgs("about"));
}

Climb AboutSectionControl::OnNotify(const EventPtr& event) {
    if (auto disposed = As<ControlDisposedEventArgs>(event); disposed && disposed->Is<LegalControl>()) {
        View().EnableInput();
        // Tracks the section again, because the user is back on it.
        Tell(NavigationTrackingEventArgs("about"));
    }
    return Climb::Continue;
}

} // namespace Kinetra
