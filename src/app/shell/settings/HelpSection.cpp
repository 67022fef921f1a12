/*
 * Reads the web addresses from a packaged file and opens them from the rows of the Help section. A
 * tap goes through `OpenUrl`, which asks the parental gate first and adapts the address to the
 * user's language after that, and is then tracked.
 */
#include "HelpSection.h"

#include "app/agents/ParentalGate.h"
#include "app/services/Languages.h"
#include "engine/services/Storage.h"
#include "engine/services/System.h"
#include "foundation/util/Json.h"

namespace Kinetra {

void HelpPages::Members(Common::JsonMembers& json) {
    json("faq", faq);
    json("website", website);
    json("contact", contact);
    json("icp", icp);
}

HelpPages HelpPages::Packaged() {
    // A missing file is treated as an empty JSON object rather than as a failure.
    return Common::DeserializeJson<HelpPages>(Engine::ReadAsset("shell/help-pages.json").value_or("{}"));
}

Engine::Node HelpSectionTemplate(HelpSectionPresentation& view) {
    return Section("Help section", "kinetra/HelpAndSupport", view.scrollRect,
                   LinkTo("kinetra/Faq") >> view.faqTextButton,
                   LinkTo("kinetra/KinetraOnline") >> view.websiteTextButton,
                   LinkTo("kinetra/ContactUs") >> view.contactTextButton);
}

void HelpSectionControl::Start() {
    auto pages = HelpPages::Packaged();
    auto open = [this](LinkRow& row, const std::string& url, const char* name) {
        // The address is copied, because `pages` ends with `Start`. `name` can stay a pointer,
        // because the callers pass literals.
        row.Clicked.Add(this, [this, url, name] {
            OpenUrl(url);
            Tell(EventTrackingEventArgs(name));
        });
    };
    open(*View().faqTextButton, pages.faq, "url_opened_faq");
    open(*View().websiteTextButton, pages.website, "url_opened_website");
    open(*View().contactTextButton, pages.contact, "url_opened_contact");
    Tell(NavigationTrackingEventArgs("help_and_support"));
}

void HelpSectionControl::OpenUrl(const std::string& url) {
    // An empty address throws here, so the tap isn't tracked either.
    if (url.empty())
        throw std::invalid_argument("Attempted to open a URL with url: " + url);
    ParentalGate::Request(*this, [this, url] {
        Engine::System::Current().OpenLink(LocalizedAddress(url, texts.CurrentLanguage().culture));
    });
}

} // namespace Kinetra
