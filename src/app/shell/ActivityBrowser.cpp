/*
 * Builds the screen on which the user picks one of a product's activities from a row of cards.
 * `Start` sorts the group's activities, has the presentation add a card for each, and then sets
 * the product's pictures. A click on a card travels from its button through the `ActivitySelected`
 * event to the control, which closes with the activity and its group. Cards of special activities
 * show a fixed icon, while the others request a preview of their control pad and show it when it
 * arrives.
 */
#include "ActivityBrowser.h"

#include "CardSlider.h"
#include "CardsBrowser.h"
#include "app/hubs/ConnectionCenterButton.h"
#include "foundation/util/PlatformSettings.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

namespace {

// Activities that are shown with an icon and a title. All others are shown with a preview of their control pad.
struct SpecialActivity {
    // A GUID as text. It is compared with the result of `ToText`, so the spelling must match
    // exactly.
    std::string_view id;
    const char* icon;
    const char* titleKey;
};
constexpr SpecialActivity specialActivities[]{
    {"6eb7c828-6d1b-4e5a-91e0-45196eb9d0f3", "products/concert-keys/VelmaroListen.svg", "kinetra/Listen"},
    {"d19c9786-741c-49f6-8606-a6bd5a75898c", "products/concert-keys/VelmaroPlay.svg", "kinetra/PlayInstrument"}};

// Returns a pointer into the constant table, or null for an ordinary activity. The control uses
// the entry for the title and the presentation uses it for the icon.
const SpecialActivity* FindSpecial(const Activity& activity) {
    auto special = std::ranges::find(specialActivities, ToText(activity.GetID()), &SpecialActivity::id);
    return special == std::end(specialActivities) ? nullptr : &*special;
}

} // namespace

void ActivityBrowserPresentation::AddActivity(const Activity& activity, const std::string& title) {
    Vector2 previewSize{286, CardSize().y - 80};
    Ref<Button> button;
    Ref<RoundPicture> preview;
    Node card = Card("Activity", button, OnMat,
                     Node{"Preview", Anchored(Place::Bottom, previewSize.x, previewSize.y, 0, 12),
                          RoundPicture(24, {.color = Nothing, .receivesPointer = false}) >> preview},
                     Node{"Title", Docked(Place::Bottom, 60, {28, 20, 28, 0}), Text(title, ButtonLabel(), Paper)});
    // Captures a copy of the activity, because the parameter is a reference that may be gone by
    // the time of the click.
    button->Clicked.Add(this, [this, activity] { ActivitySelected(activity); });
    scrollViewContent->AddChild(card.Take());
    // Captures `preview` by value, since the callback may run after this method has returned.
    auto show = [preview](const SpritePtr& picture) { ShowPreview(*preview, picture); };
    if (auto special = FindSpecial(activity))
        show(LoadSprite(special->icon));
    else
        activity.GetPlayPreviewSpriteAsync(*preview, previewSize * 2, show, activity.GetMetaData().UseDefaultThumbnail);
}

void ActivityBrowserPresentation::SetProduct(const ActivityGroup& product) {
    background->SetSprite(GetProductPicture(product, "background"));
    // Switches the image off if the product has no such picture, so that no image without a sprite
    // stays on the screen.
    background->GetObject().SetActive(background->GetSprite() != nullptr);
    logo->SetSprite(GetProductPicture(product, "logo"));
    logo->GetObject().SetActive(logo->GetSprite() != nullptr);
}

Node ActivityBrowserTemplate(ActivityBrowserPresentation& view) {
    // The extra 40 units are the row's padding of 20 above and 20 below the cards.
    float side = Common::PlatformUtil::ScreenMargin(), height = CardSize().y + 40;
    return {
        "Activity browser",
        OnScreen(Layer::Screen),
        MatWithMarks(),
        Node{"Background", Stretched(), Image() >> view.background},
        Node{"Cards", Docked(Place::Bottom, height, {0, height > 400 ? 104.0f : 28.0f, 0, 0}), Touched(),
             ScrollView({.vertical = false}) >> view.scrollView,
             Node{"Content", Anchored(Place::Left, 0, height),
                  Row({.spacing = 28, .padding = {side + 28, 20, side + 28, 20}, .align = Place::Left}),
                  SizeFitter({.width = true})} >>
                 view.scrollViewContent},
        Node{"Logo", Anchored(Place::Top, 420, 88, 0, 20),
             Image({.keepsAspect = true, .receivesPointer = false}) >> view.logo},
        DiscButton("ui/icons/arrow-left.svg", 64, view.backButton, Anchored(Place::TopLeft, 64, 64, side, 18), OnMat),
        Node{"Hubs", Anchored(Place::TopRight, 64, 64, side, 18)} >> view.connectionCenterButtonParent};
}

void ActivityBrowserControl::Start() {
    std::vector<std::pair<int, Activity>> ordered;
    for (auto& activity : activities.GetActivities(group))
        ordered.emplace_back(activity.GetMetaData().Order, activity);
    // Sorts by the order number alone. Activities with equal numbers keep the sequence in which
    // `GetActivities` returned them.
    std::ranges::stable_sort(ordered, {}, &std::pair<int, Activity>::first);
    for (auto& [order, activity] : ordered) {
        auto special = FindSpecial(activity);
        View().AddActivity(activity, special ? Common::Kit::TextOf(special->titleKey) : "");
    }
    View().SetProduct(group);
    Instantiate(CardSliderTemplate, GetObject()).Follow(*View().scrollView, Common::PlatformUtil::IsPhone() ? 2 : 50);
    View().ActivitySelected.Add(
        this, [this](const Activity& activity) { Close(ActivityBrowserEvents::ActivitySelected(activity, group)); });
    View().backButton->Clicked.Add(this, [this] { Close(ActivityBrowserEvents::Closed()); });
    // Gives the same result as the back button, so whoever opened the screen has only one case to
    // handle.
    PushWayBack([this] { Close(ActivityBrowserEvents::Closed()); });
    CreateChild<ConnectionCenterButtonControl>(View().connectionCenterButtonParent);
    Tell(NavigationTrackingEventArgs("browser_" + std::string(GetProductData(group.Id).TrackingName)));
}

} // namespace Kinetra
