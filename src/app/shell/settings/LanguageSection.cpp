/*
 * Lists the languages and switches the app's texts to the one that the user taps. `SetLanguages`
 * builds the rows; a tap moves the highlight within the view and then raises `SelectionChanged`,
 * on which the control sets the language and tracks the change.
 */
#include "LanguageSection.h"

#include "app/services/Languages.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

namespace {

class LanguageRow final : public Button {
public:
    Ref<Image> background, flag;
    Ref<Text> name;
    Ref<Object> checkMark;

    // Swaps the colors together, because a name in `Ink` wouldn't show on a background in `Ink`.
    void SetSelectionActive(bool isActive) {
        background->SetColor(isActive ? Ink : Field);
        name->SetColor(isActive ? Paper : Ink);
        checkMark->SetActive(isActive);
    }
};

Node LanguageRowTemplate(LanguageRow& row) {
    return {"Language",
            LayoutElement({.minimumHeight = SettingHeight}),
            Piece(24, Field) >> row.background,
            Node{"Flag", Anchored(Place::Left, 48, 32, 20), Image({.keepsAspect = true}) >> row.flag},
            Node{"Name", Stretched({88, 0, 0, 0}), Text("", ButtonLabel(Place::Left), Ink) >> row.name},
            Icon("ui/icons/check.svg", 32, Paper, Anchored(Place::Right, 32, 32, 20)) >> row.checkMark};
}

} // namespace

void LanguageSectionPresentation::SetLanguages(const std::vector<Common::Language>& languages,
                                               const Common::Language& selection) {
    auto& rows = *scrollRect->Content();
    // Rows are added to those already there, so call this once per view.
    for (auto& language : languages) {
        auto& row = Instantiate(LanguageRowTemplate, rows);
        row.flag->SetSprite(FlagOf(language.culture));
        row.name->SetText(language.name);
        // Compares cultures, not names; if none matches, no row is highlighted.
        row.SetSelectionActive(language.culture == selection.culture);
        row.Clicked.Add(this, [this, &row, language] {
            // Visits every row, which clears the old selection without having to remember it. A
            // tap on the selected row changes no colors, but still raises the event.
            for (auto other : scrollRect->Content()->FindAllInChildren<LanguageRow>())
                other->SetSelectionActive(other == &row);
            SelectionChanged(language);
        });
    }
}

Node LanguageSectionTemplate(LanguageSectionPresentation& view) {
    return Section("Language section", "kinetra/Language", view.scrollRect);
}

void LanguageSectionControl::Start() {
    View().SetLanguages(texts.Languages(), texts.CurrentLanguage());
    View().SelectionChanged.Add(this, [this](auto& language) {
        texts.SetLanguage(language.culture);
        Tell(EventTrackingEventArgs("default_language_changed", {{"culture", language.culture}}));
    });
    Tell(NavigationTrackingEventArgs("language_selection"));
}

} // namespace Kinetra
