/*
 * Declares the language list: the view raises an event for the tapped row, and the control applies
 * that language to the texts.
 */
#pragma once

#include "Section.h"

namespace Kinetra {

class LanguageSectionPresentation final : public Presentation {
public:
    Engine::Ref<Engine::ScrollView> scrollRect;

    Engine::Event<const Common::Language&> SelectionChanged;

    void SetLanguages(const std::vector<Common::Language>& languages, const Common::Language& selection);
};
Engine::Node LanguageSectionTemplate(LanguageSectionPresentation& view);

class LanguageSectionControl final : public Control<LanguageSectionPresentation> {
public:
    explicit LanguageSectionControl(Common::PackagedTexts& newTexts) : texts(newTexts) {}
    void Start() override;

private:
    // Kept by reference, so the texts must outlive this control.
    Common::PackagedTexts& texts;
};

} // namespace Kinetra
