#pragma once

#include "Section.h"

namespace Kinetra {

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
