#pragma once

#include "Section.h"

namespace Common {
class JsonMembers;
}

namespace Kinetra {

// Addresses of web pages. All except `icp` contain a language and region, such as "en-us", which are replaced by those
// of the user.
struct HelpPages {
    std::string faq, website, contact;
    // The page of the registration as an internet content provider (ICP). The address is empty where no registration is
    // required.
    std::string icp;

    void Members(Common::JsonMembers& json);
    static HelpPages Packaged();
};

class HelpSectionPresentation final : public Presentation {
public:
    Engine::Ref<Engine::ScrollView> scrollRect;
    Engine::Ref<LinkRow> faqTextButton, websiteTextButton, contactTextButton;
};
Engine::Node HelpSectionTemplate(HelpSectionPresentation& view);

// Opens web pages in the user's language, after the parental gate.
class HelpSectionControl final : public Control<HelpSectionPresentation> {
public:
    explicit HelpSectionControl(const Common::PackagedTexts& newTexts) : texts(newTexts) {}
    void Start() override;

private:
    void OpenUrl(const std::string& url);

    const Common::PackagedTexts& texts;
};

} // namespace Kinetra
