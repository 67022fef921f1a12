/*
 * Builds the settings screen, with a list of sections on the left and a panel for the open one.
 * `SettingsControl::Start` filters the table of sections and adds an entry for each one offered. A
 * press on an entry goes through `SetSelection` to `SelectionChanged`, whose handler replaces the
 * old section in `content` with a new one. Events fold and unfold the list, which moves the left
 * edge of the panel. `AddSettings` has to run first, as it registers the templates and factories
 * for the controls.
 */
#include "SettingsScreen.h"

#include "AboutSection.h"
#include "DevOptionsSection.h"
#include "HelpSection.h"
#include "LanguageSection.h"
#include "PreferencesSection.h"
#include "app/activities/DevelopmentSettings.h"
#include "app/dialogs/SelectionDialog.h"
#include "app/services/AppVersion.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;
using Common::PlatformUtil;
using Tweening::Easings;

namespace {

constexpr float SelectorHeight = 72, BackSize = 64;

float SelectorWidth() {
    return PlatformUtil::IsPhone() ? 280 : 340;
}

// The panel with the open section is this far from the left edge of the screen: `FoldedWidth` while the list of
// sections is hidden, `UnfoldedWidth` while the list is visible.
float FoldedWidth() {
    // Leaves room for the back button, which stays visible when the list is hidden. With a margin
    // of 0, that is 64 + 20 = 84.
    return PlatformUtil::ScreenMargin() + BackSize + 20;
}
float UnfoldedWidth() {
    return PlatformUtil::ScreenMargin() + SelectorWidth() + 32;
}

Built<SectionSelector> Selector(const char* icon, const std::string& headerKey) {
    auto words = Words(headerKey, ButtonLabel(Place::Left));
    auto place = Stretched({68, 0, 12, 0});
    place.pivot = Place::Left; // so that the text grows to the right when the section is selected
    words.Add(place);
    // The references to the text and the image are taken before their nodes are moved into the
    // selector, because `words` and `sign` are spent after that.
    Text& header = words.view;
    Node sign = Icon(icon, 32, Ink, Anchored(Place::Left, 32, 32, 20));
    Image& image = sign.Get().Get<Image>();
    auto selector = Pressable<SectionSelector>("Selector", Sized(SelectorWidth(), SelectorHeight), 24, 5, OnMat,
                                               std::move(sign), std::move(words));
    selector.Add(LayoutElement({.minimumHeight = SelectorHeight}));
    selector.view.icon = image;
    selector.view.header = header;
    // The child is found by its name and used without a check, so it must be called "Edge" in what
    // `Pressable` builds.
    selector.view.edge = selector.Get().FindChild("Edge")->Get<Image>();
    return selector;
}

} // namespace

void SectionSelector::SetSelected(bool selected) {
    SetInteractable(!selected);
    face->Get<Image>().SetColor(selected ? Ink : Paper);
    edge->SetColor(selected ? Hex(0) : Edge);
    icon->SetColor(selected ? Paper : Ink);
    header->SetColor(selected ? Paper : Ink);
    auto style = header->Style();
    style.bold = selected;
    header->SetStyle(style);
    if (!selected)
        return;
    auto scale = [this](Vector3 value) { header->Rect().SetLocalScale(value); };
    tweener.OverSeconds(0.1f).EvaluatedBy(Easings::CircOut());
    // The header grows by 5 percent, and the callback then uses the same tweener to bring it back
    // to 1. Deselecting the entry in between doesn't stop this, so the header doesn't stay
    // enlarged.
    tweener.Start(this, {1, 1, 1}, {1.05f, 1.05f, 1.05f}, scale, [this, scale] {
        tweener.Start(this, header->Rect().LocalScale(), {1, 1, 1}, scale);
    });
}

void VersionLabel::PointerDown(Pointer&) {
    if (++tapCount > 2)
        Show(true);
}

void VersionLabel::Show(bool isDetailed) {
    auto [major, minor, build, revision] = AppVersion();
    // A negative part is written as 0, so 1, 4, -1 becomes "1.4.0".
    auto text = [](int part) { return std::to_string(std::max(part, 0)); };
    std::string version = text(major) + "." + text(minor) + "." + text(build);
    GetObject().Get<Text>().SetText("Version " + version + (isDetailed ? " (" + text(revision) + ")" : ""));
}

void SettingsPresentation::AddSection(const char* icon, const std::string& headerKey) {
    auto selector = Selector(icon, headerKey);
    // The index is captured before the entry is appended, so it equals the entry's later position
    // in `selectors`.
    selector.view.Clicked.Add(this, [this, index = int(selectors.size())] { SetSelection(index); });
    selectors.emplace_back(selector.view);
    selector.view.SetSelected(false);
    list->Content()->AddChild(selector.Take());
}

void SettingsPresentation::SetSelection(int index) {
    // A repeated selection ends here, so the open section isn't created again. As `selection`
    // starts at -1, the first call with 0 gets through.
    if (std::exchange(selection, index) == index)
        return;
    for (int i = 0; i < int(selectors.size()); ++i)
        selectors[i]->SetSelected(i == index);
    SelectionChanged(index);
}

void SettingsPresentation::Fold(float target, float seconds) {
    // The list reacts to presses only when it is to be fully visible. This changes at the start of
    // the movement, not at its end.
    listGroup->SetInteractable(target == 1);
    // The movement starts from the current share, so a change of direction halfway doesn't make
    // the panel jump. For example, on a phone with a margin of 0, the left edge moves between 84
    // and 312, and a share of 0.5 puts it at 198.
    tweener.OverSeconds(seconds).EvaluatedBy(Easings::CircInOut()).Start(this, expanded, target, [this](float share) {
        expanded = share;
        listGroup->SetAlpha(share);
        panel->Rect().SetOffsetMin({Lerp(FoldedWidth(), UnfoldedWidth(), share), 0});
    });
}

Node SettingsTemplate(SettingsPresentation& view) {
    float margin = PlatformUtil::ScreenMargin();
    Node list = Scrolling(view.list, {.spacing = 16, .padding = {0, 12, 0, 36}});
    list.Add(Stretched({margin, 48, 0, 100}));
    return {"Settings",
            OnScreen(Layer::Screen),
            MatWithMarks(),
            Node{"Side", Docked(Place::Left, margin + SelectorWidth()), Group() >> view.listGroup, std::move(list),
                 Node{"Version", Anchored(Place::BottomLeft, 300, 30, margin + 4, 15),
                      Text("", Sentence(Place::Left), Paper), VersionLabel()}},
            DiscButton("ui/icons/arrow-left.svg", BackSize, view.backButton,
                       Anchored(Place::TopLeft, BackSize, BackSize, margin, 18), OnMat),
            Node{"Panel", Stretched({UnfoldedWidth(), 0, 0, 0}),
                 Node{"Paper", Stretched({0, 0, -PanelRadius, 0}), Piece(PanelRadius, Paper)},
                 Node{"Content", Stretched(), ClipRectangle()} >> view.content} >>
                view.panel};
}

struct SettingsControl::SectionRow {
    const char* icon;
    const char* headerKey;
    void (SettingsControl::*create)();
    // A row without its own test is offered in all cases.
    bool (*isOffered)(const SettingsControl&) = [](auto&) { return true; };
};

const SettingsControl::SectionRow SettingsControl::sections[]{
    {"ui/icons/language.svg", "kinetra/Language", &SettingsControl::CreateSection<LanguageSectionControl>},
    {"ui/icons/settings.svg", "kinetra/Settings", &SettingsControl::CreateSection<PreferencesSectionControl>},
    {"ui/icons/info.svg", "kinetra/About", &SettingsControl::CreateSection<AboutSectionControl>},
    {"ui/icons/help.svg", "kinetra/HelpAndSupport", &SettingsControl::CreateSection<HelpSectionControl>,
     [](auto& settings) { return !settings.isChina; }},
    {"ui/icons/dial.svg", "kinetra/Options", &SettingsControl::CreateSection<DevOptionsControl>,
     [](auto&) { return DevelopmentSettingsProvider::GetSettings().DevelopmentMode; }},
};

template <class TSection>
void SettingsControl::CreateSection() {
    // There is no section yet at the first call. Later, the old section is told to go before its
    // successor is created in the same place.
    if (activeSection)
        activeSection->DisposeAsync();
    activeSection = CreateChild<TSection>(View().content);
}

void SettingsControl::Start() {
    for (auto& section : sections)
        if (section.isOffered(*this)) {
            // Keeps `offered` in step with the entries of the list. If the help section is left
            // out but the options are offered, the options have index 3 here, although they are at
            // 4 in `sections`.
            offered.push_back(&section);
            View().AddSection(section.icon, section.headerKey);
        }
    View().SelectionChanged.Add(this, [this](int index) { (this->*offered[index]->create)(); });
    // The button only reports that back was pressed. What closes the screen is the function given
    // to `PushWayBack`.
    View().backButton->Clicked.Add(this, [this] { Tell(BackPressedEventArgs()); });
    PushWayBack([this] { Close(SettingsClosedEventArgs()); });
    // This must come after the handler for `SelectionChanged` is added, or the first section
    // wouldn't be created. Index 0 exists in all cases, because the language row has no test.
    View().SetSelection(0);
}

Climb SettingsControl::OnNotify(const EventPtr& event) {
    if (As<CollapseSidebarEventArgs>(event))
        return View().CollapseSidebar(), Climb::Break;
    if (As<ExpandSidebarEventArgs>(event))
        return View().ExpandSidebar(), Climb::Break;
    // Puts the legal page into the panel beside the list. The event is only changed here and then
    // climbs on, unlike the two sidebar events, which end at this control.
    if (auto request = As<CreateControlEventArgs>(event); request && request->Is<LegalControl>())
        request->PresentationRoot = View().content;
    return Climb::Continue;
}

void AddSettings(AgentTable& agents, const SettingsServices& services, bool isChina) {
    PolicyTexts policies(services.texts);
    // The factories capture copies, but a copy of `services` still refers to the same objects.
    // These must therefore live as long as the factories can be called.
    agents.Add<SettingsControl>(SettingsTemplate, [isChina] { return SettingsControl(isChina); });
    agents.Add<LanguageSectionControl>(LanguageSectionTemplate,
                                       [services] { return LanguageSectionControl(services.texts); });
    agents.Add<PreferencesSectionControl>(PreferencesSectionTemplate,
                                          [services] { return PreferencesSectionControl(services); });
    // The question is handed over with `std::move`, so the arguments shouldn't be read after the
    // dialog is made.
    agents.Add<SelectionDialogControl>(SelectionDialogTemplate, [](SelectionEventArgs& question) {
        return SelectionDialogControl(std::move(question));
    });
    agents.Add<AboutSectionControl>(AboutSectionTemplate, [policies] { return AboutSectionControl(policies); });
    agents.Add<LegalControl>(LegalTemplate, [policies](Policy policy) { return LegalControl(policies, policy); });
    agents.Add<HelpSectionControl>(HelpSectionTemplate, [services] { return HelpSectionControl(services.texts); });
    agents.Add<DevOptionsControl>(DevOptionsTemplate, [services] { return DevOptionsControl(services); });
}

} // namespace Kinetra
