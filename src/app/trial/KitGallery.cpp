/*
 * Shows the pieces of the kit on one screen, with a button for each line of a table. A press calls
 * that line's function with the Listener, which opens dialogs as a Root and cards through its
 * presenter. The screen is built by a routine that opens the scene, registers how each control is
 * made and only then adds the buttons. Platform settings are put in place before that routine
 * starts, both at the first opening and when the Phone button builds everything again.
 */
#include "KitGallery.h"

#include "BlockGallery.h"
#include "app/agents/Root.h"
#include "app/blocks/ColorConstants.h"
#include "app/dialogs/ConfirmationDialog.h"
#include "app/dialogs/Naming.h"
#include "app/dialogs/NotificationViews.h"
#include "app/dialogs/OptionRow.h"
#include "app/dialogs/ParticleEffect.h"
#include "app/dialogs/SelectionDialog.h"
#include "engine/scene/World.h"
#include "foundation/ui/kit/Shapes.h"
#include "foundation/util/PlatformSettings.h"
#include "foundation/util/RoutineRunner.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

namespace {

// Declared ahead because the two need each other: BecomePhone starts this routine, and the routine
// builds its buttons from the table that names BecomePhone.
Routine Open();

struct OptionsView final : ShelfPresentation {
    Ref<ScrollView> list;
};
Node OptionsTemplate(OptionsView& view) {
    Node shelf = Shelf("Options", view, Scrolling(view.list, {.spacing = 32, .padding = {0, 24, 0, 14}}));
    return shelf;
}

struct OptionsControl final : Control<OptionsView> {
    // Fills the shelf with three sections, each holding one row of options. Options are chosen by
    // the same key they were added with, so each Choose must repeat a key exactly.
    void Start() override {
        // Gives back the place for the options inside the category, not the category itself, so
        // that a row lands below its header.
        auto section = [this](const char* title) -> Object& {
            auto& category = Instantiate(EditorCategoryTemplate, *View().list->Content());
            category.SetHeader(title);
            return category.GetOptionsParent();
        };
        // The row's object moves into the tree first. The view that is returned belongs to that
        // object, so options can still be added afterwards.
        auto add = [](Object& place, Built<OptionRow> row) -> OptionRow& {
            place.AddChild(row.Take());
            return row.view;
        };
        auto& colors = add(section("Colour"), OptionStrip());
        for (auto& [name, set] : ColorConstants::ColorSets())
            colors.Add(std::string(name), ColorOption(set.Primary(), set.Secondary()), {});
        // The first color set is taken as the choice, so there has to be at least one.
        colors.Choose(std::string(ColorConstants::ColorSets().front().first));
        auto& addresses = add(section("Address"), OptionStrip());
        // Every fifth option is shown as taken, starting with 3: 3, 8, 13 and so on up to 98,
        // twenty of the hundred. The chosen 7 leaves a remainder of 2 and is a plain one.
        for (int i = 0; i < 100; ++i)
            addresses.Add(std::to_string(i),
                          i % 5 == 3 ? TakenOption(std::to_string(i)) : TextOption(std::to_string(i)), {});
        addresses.Choose("7");
        auto& icons = add(section("Icons"), OptionGrid(5));
        icons.taps = OptionRow::Taps::ChooseOrClear;
        // The asset's path is the key, which is why the choice below is a whole path.
        for (auto& path : AssetsInFolder("ui/icons"))
            icons.Add(path, IconOption(LoadSprite(path)), {});
        icons.Choose("ui/icons/add.svg");
        View().CloseButtonClicked.Add(this, [this] { Close(); });
        PushWayBack([this] { Close(); });
    }
};

// Hears the answers of naming cards.
struct Listener final : Root {
    // Takes wayBack from the Root, which is complete before any member here is built. The
    // presenter below needs the factory in turn, so the two must stay in this order.
    std::shared_ptr<KinetraNotificationViewFactory> factory = std::make_shared<KinetraNotificationViewFactory>(wayBack);
    Common::NotificationPresenter presenter{factory};
    Common::PackagedTexts texts;

    // The current provider is a plain pointer to a member of this object, so the destructor has to
    // take it back.
    Listener() { Common::ILocalizedTextProvider::SetCurrent(&texts); }
    ~Listener() override { Common::ILocalizedTextProvider::SetCurrent(nullptr); }
    // The naming controls' answers end here, as there is no project to name. Every other event
    // goes on to the Root.
    void Notify(const EventPtr& event) override {
        if (!As<NamingEvents::NameSelected>(event) && !As<NamingEvents::RenameCancelled>(event) &&
            !As<ActivityCreationEvents::Cancelled>(event) && !As<ActivityCreationEvents::UpdateHeader>(event))
            Root::Notify(event);
    }
};

// On any screen.
void BecomePhone() {
    // Replaced before the routine starts, so that the new screen is laid out with these settings.
    Common::PlatformUtil::PlatformSettings = std::make_shared<Common::PlatformSettings>(
        Common::DeserializeJson<Common::PlatformSettings>(R"({"isPhoneDiagonalSizeThreshold": 1000})"));
    Common::RoutineRunner::GetDefault().StartRoutine(Open());
}

// A plain function pointer, so the functions in the table can't capture anything. What they need
// comes from the root or from the current world.
struct Entry {
    const char* text;
    void (*open)(Listener& root);
};
// Buttons appear in this order. A control that is opened through the root also needs its
// registration in Open(), while the cards go through the presenter and need none there.
const Entry entries[]{
    {"Blocks", [](Listener&) { OpenBlockGallery(World::Current()); }},
    {"Yes or no",
     [](Listener& root) {
         root.Open<ConfirmationDialogControl>(
             {}, {.Header = "Is the rover ready?",
                  .BodySprite = LoadSprite("products/orbit-rover/model.svg"),
                  .BodyText = "Check that its wheels are on\nand that every cable is plugged in.",
                  .Yes = "Yes",
                  .No = "No"});
     }},
    {"A notice",
     [](Listener& root) {
         // The same dialog as above with only a body and one answer given.
         root.Open<ConfirmationDialogControl>({}, {.BodyText = TextOf("kinetra/BitDeprecationBody"), .Yes = "Ok"});
     }},
    {"One of many",
     [](Listener& root) {
         // The choice at the start is 1, which is Intermediate, as the levels count from 0.
         root.Open<SelectionDialogControl>({}, {.Selectables = {{"Beginner", LoadSprite("ui/icons/level-1.svg"), 0},
                                                                {"Intermediate", LoadSprite("ui/icons/level-2.svg"), 1},
                                                                {"Advanced", LoadSprite("ui/icons/level-3.svg"), 2}},
                                                .InitialSelectedIndex = 1,
                                                .Header = TextOf("kinetra/DefaultPaletteLevel")});
     }},
    {"Options", [](Listener& root) { root.Open<OptionsControl>(); }},
    {"A name",
     [](Listener& root) {
         root.Open<WidgetNamingControl>({}, {"Crane arm", true});
     }},
    {"A page",
     [](Listener& root) {
         root.Open<WidgetNamingControl>({}, {"", false});
     }},
    {"A card",
     [](Listener& root) {
         root.presenter.Show<NotificationView>(std::make_shared<NotificationData>(
             NotificationData{.ShowCloseButton = true,
                              .HeaderText = TextOf("kinetra/DeleteAllActivitiesButton"),
                              .BodyText = TextOf("kinetra/DeleteAllProjectsConfirmation"),
                              .OkButtonText = TextOf("kinetra/Ok"),
                              .CancelButtonText = TextOf("kinetra/Cancel"),
                              .IsDeleting = true}));
     }},
    {"A small card",
     [](Listener& root) {
         root.presenter.Show<SmallNotificationView>(std::make_shared<SmallNotificationData>(SmallNotificationData{
             .bodyText = "Could not load project", .notificationIcon = "products/orbit-rover/model.svg"}));
     }},
    {"Hardware",
     [](Listener& root) {
         root.presenter.Show<HardwareRequiredNotificationView>(
             std::make_shared<HardwareRequiredNotificationData>(
                 HardwareRequiredNotificationData{"products/mudlark/hardware.svg"}),
             false);
     }},
    {"Consent",
     [](Listener& root) {
         PolicyTexts policies(root.texts);
         root.presenter.Show<LegalConsentView>(
             std::make_shared<LegalConsentData>(LegalConsentData{
                 {},
                 {TextOf("kinetra/PrivacyAndTermsHeader"),
                  {},
                  {policies.GetContentFor(Policy::TermsOfUse), policies.GetContentFor(Policy::Privacy)}},
                 TextOf("kinetra/Agree")}),
             false);
     }},
    {"A burst",
     [](Listener& root) {
         // Found by the names that GalleryTemplate gives its nodes. The results are used
         // unchecked, so a node renamed there must be renamed here as well.
         auto& place = *World::Current().Scene().FindChild("Kit")->FindChild("Screen")->FindChild("Burst place");
         // The effect is added to the root on the first press and used again on later ones, so
         // presses don't pile up components.
         auto effect = root.GetObject().Find<ParticleEffect>();
         (effect ? *effect : root.GetObject().Add<ParticleEffect>())
             .Play({{3.2f, 3.2f}, 0.1f, 0.1f, 0.2f, 0.8f, ColorConstants::ColorSets().front().second}, place);
     }},
    {"Phone", [](Listener&) { BecomePhone(); }},
    {"Language",
     [](Listener& root) {
         // German changes to English and any other language to German. From en-US the first press
         // gives de-DE and the second en-US again.
         root.texts.SetLanguage(root.texts.CurrentLanguage().culture == "de-DE" ? "en-US" : "de-DE");
     }},
};

// Needs the finished root, since each button keeps a reference to it for its presses.
Node GalleryTemplate(Listener& root) {
    Node buttons{"Buttons", Anchored(Place::TopLeft, 700, 400, Common::PlatformUtil::ScreenMargin(), 20),
                 Flow({.spacing = {12, 17}})};
    for (auto& [text, open] : entries) {
        Ref<Button> button;
        buttons.Add(TextButton(text, OnMat) >> button);
        // Keeps its own copy of the function pointer and a Ref to the root, as the press comes
        // long after the loop's variables are gone.
        button->Clicked.Add([open = open, root = Ref(root)] { open(*root); });
    }
    // The kit's functions want somewhere to put what they make. Nothing listens to these three,
    // they are only there to be looked at.
    Ref<Button> card, disc;
    Ref<AnimatedToggle> toggle;
    OutlineGraphic outline;
    outline.Thickness = 4;
    outline.DashLength = 9;
    // The burst place is 4 by 4 at a scale of 48, so it takes up 192 by 192 on the screen. The
    // arcs are two rings on top of each other: a full one as the track, and one over part of it.
    return {"Kit",
            Node{"Screen", OnScreen(Layer::Screen), MatWithMarks(), std::move(buttons),
                 Node{"Card place", Anchored(Place::TopRight, 310, CardSize().y, 40, 20),
                      Card("Card", card, OnMat,
                           Node{"Preview", Anchored(Place::Top, 286, 138, 0, 104),
                                RoundPicture(20, {.sprite = "products/caped-squad/background.svg"})},
                           Node{"Name", Anchored(Place::TopLeft, 240, 60, 28, 260),
                                Words("kinetra/NameYourProject", Sentence())})},
                 Node{"Burst place", Sized(4, 4), [](Object& place) { place.Rect().SetLocalScale(48); }},
                 Node{"Arcs", Anchored(Place::BottomLeft, 108, 108, 40, 40), Arc(23, Track),
                      Node{"Part", Stretched(), Arc(23, Ink, 0, 130)}},
                 Node{"Outline", Anchored(Place::BottomLeft, 200, 108, 180, 40), std::move(outline)},
                 ToggleSwitch(Anchored(Place::BottomLeft, 104, 56, 420, 60)) >> toggle,
                 DiscButton("ui/icons/play.svg", 80, disc, Anchored(Place::BottomLeft, 80, 80, 560, 46), MainAction)}};
}

// Once there is a window, which tells how large the screen is.
Routine Open() {
    co_await NextFrame();
    auto& root = World::Current().OpenScene("Kit").Add<Listener>();
    // Pairs a template with a function that makes the control from the arguments given to
    // root.Open. All four are registered before the buttons are added, so no press can come too
    // early.
    root.agents.Add<ConfirmationDialogControl>(ConfirmationDialogTemplate, [](ConfirmationEventArgs& question) {
        return ConfirmationDialogControl(question);
    });
    root.agents.Add<SelectionDialogControl>(
        SelectionDialogTemplate, [](SelectionEventArgs& question) { return SelectionDialogControl(question); });
    root.agents.Add<WidgetNamingControl>(NamingTemplate,
                                         [](NamingOptions& options) { return WidgetNamingControl(options); });
    root.agents.Add<OptionsControl>(OptionsTemplate, [] { return OptionsControl(); });
    World::Current().Scene().AddChild(GalleryTemplate(root).Take());
}

} // namespace

void OpenKitGallery() {
    // Gives the world a scene at once, as the routine opens the real one only a frame later.
    World::Current().OpenScene("Gallery");
    Common::PlatformUtil::PlatformSettings = Common::PlatformSettings::LoadBuiltInPlatformSettings();
    Common::RoutineRunner::GetDefault().StartRoutine(Open());
}

} // namespace Kinetra
