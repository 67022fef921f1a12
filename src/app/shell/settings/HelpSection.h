#pragma once

#include "Section.h"

namespace Common {
class JsonMembers;
}

namespace Kinetra {

// Each address names a language and region, which gives way to the user's.
struct HelpPages {
    std::string faq, website, contact;
    std::string icp; // the register of content providers, as it stands; none where nobody asks for it

    void Members(Common::JsonMembers& json);
    static HelpPages Packaged();
};

class HelpSectionPresentation final : public Presentation {
public:
    Engine::Ref<Engine::ScrollView> scrollRect;
    Engine::Ref<LinkRow> faqTextButton, websiteTextButton, contactTextButton;
};
Engine::Node HelpSectionTemplate(HelpSectionPresentation& view);

// Web pages in the user's language, behind the parental gate.
class HelpSectionControl final : public Control<HelpSectionPresentation> {
public:
    explicit HelpSectionControl(const Common::PackagedTexts& newTexts) : texts(newTexts) {}
    void Start() override;

private:
    void OpenUrl(const std::string& url);

    const Common::PackagedTexts& texts;
};

} // namespace Kinetra
