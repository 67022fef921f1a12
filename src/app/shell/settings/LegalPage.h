/*
 * Declares a page for a single policy: the control gets the policy when it's created, and the view
 * shows its text and animates the page.
 */
#pragma once

#include "Section.h"
#include "app/services/PolicyTexts.h"

namespace Kinetra {

// A page with a legal text, which slides in over the About section.
class LegalPresentation final : public Presentation {
public:
    Engine::Ref<Engine::ScrollView> scrollRect;
    Engine::Ref<Engine::Text> header;
    Engine::Ref<Engine::Object> paragraphs;
    Engine::Ref<Engine::Group> group;

    void UpdateContent(const LegalContent& content);
    void Show(std::function<void()> onComplete) override;
    void Hide(std::function<void()> onComplete) override;

private:
    // Takes the text by value, because the coroutine still reads it in later frames.
    static Engine::Routine AddParagraphs(LegalPresentation* view, std::vector<std::string> body);

    // Drives both `Show` and `Hide`.
    Tweening::FloatTweener tweener;
};
Engine::Node LegalTemplate(LegalPresentation& view);

class LegalControl final : public Control<LegalPresentation, Policy> {
public:
    LegalControl(PolicyTexts newPolicies, Policy newPolicy) : policies(newPolicies), policy(newPolicy) {}

    void Start() override;
    void Disposing() override;

private:
    PolicyTexts policies;
    Policy policy;
};

} // namespace Kinetra
