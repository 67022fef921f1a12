/*
 * Shows one policy as a page that slides over the section. The control looks up the content, asks
 * the sidebar to collapse and offers a way back; the view sets the header and adds the paragraphs
 * over several frames. Closing brings the sidebar back in `Disposing`.
 */
#include "LegalPage.h"

#include "SettingsScreen.h"
#include "app/agents/ParentalGate.h"
#include "engine/core/EnumText.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;
using Tweening::Easings;

void LegalPresentation::UpdateContent(const LegalContent& content) {
    header->SetText(content.Header);
    StartRoutine(AddParagraphs(this, content.PolicyBody));
}

Routine LegalPresentation::AddParagraphs(LegalPresentation* view, std::vector<std::string> body) {
    // Adds a few paragraphs per frame, so that a long text doesn't delay a frame.
    constexpr std::size_t atOnce = 7;
    auto style = Sentence();
    style.rich = true;
    for (std::size_t i = 0; i < body.size(); ++i) {
        // With 16 paragraphs, it waits before the indexes 7 and 14, which gives 7, 7 and 2 per
        // frame.
        if (i > 0 && i % atOnce == 0)
            co_await NextFrame();
        Node paragraph{"Paragraph", Text(body[i], style, Ink), ParentalGate::Links(),
                       LayoutElement({.preferredWidth = 760})};
        view->paragraphs->AddChild(paragraph.Take());
    }
}

void LegalPresentation::Show(std::function<void()> onComplete) {
    ShowImmediate();
    tweener.OverSeconds(0.3f).EvaluatedBy(Easings::QaurticOut());
    tweener.Start(
        this, 1, 0,
        [this](float away) {
            group->SetAlpha(1 - away);
            // Slides in from only a quarter of the width: at a width of 800, from 200 to 0. `Hide`
            // moves the full 800.
            Rect().SetAnchoredPosition({Rect().Width() * away * 0.25f, 0});
        },
        std::move(onComplete));
}

void LegalPresentation::Hide(std::function<void()> onComplete) {
    tweener.OverSeconds(0.25f).EvaluatedBy(Easings::QaurticOut());
    // The base class hides the page only after the tween, or the slide would not be seen.
    tweener.Start(
        this, 0, 1,
        [this](float away) {
            group->SetAlpha(1 - away);
            Rect().SetAnchoredPosition({Rect().Width() * away, 0});
        },
        [this, onComplete = std::move(onComplete)] { Presentation::Hide(onComplete); });
}

Node LegalTemplate(LegalPresentation& view) {
    Node page = Section("Legal page", {}, view.scrollRect, Node{"Paragraphs", Column()} >> view.paragraphs);
    // Relies on `Section` putting the header first among the children.
    view.header = page.Get().Child(0).Get<Text>();
    page.Add(Piece(PanelRadius, Paper));
    page.Add(Group() >> view.group);
    return page;
}

void LegalControl::Start() {
    View().UpdateContent(policies.GetContentFor(policy));
    Tell(CollapseSidebarEventArgs());
    Tell(NavigationTrackingEventArgs("policy_" + ToLowerAscii(EnumName(policy))));
    PushWayBack([this] { Close(); });
}

void LegalControl::Disposing() {
    // Pairs with the collapse in `Start`.
    Tell(ExpandSidebarEventArgs());
}

} // namespace Kinetra
