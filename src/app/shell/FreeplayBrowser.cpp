/*
 * Fills a horizontally scrolling row with a Create card and one card for each of the user's
 * activities. `Start` sorts the activities by date and hands them to the routine `CreateCards`,
 * which adds the cards over several frames and then scrolls to the activity that was closed last.
 * After that, events from the cards arrive in `OnNotify`, which copies or deletes activities
 * through `activities`, and adds cards where needed. All of these steps share the list `cards`,
 * whose references become empty when a card is gone.
 */
#include "FreeplayBrowser.h"

#include "app/activities/ActivityNames.h"
#include "app/dialogs/NotificationViews.h"
#include "engine/ui/Layout.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

Node FreeplayBrowserTemplate(FreeplayBrowserPresentation& view) {
    Node browser = CardsBrowser("Own activities", view);
    // The Create card is added before `Start` creates any other card, so it stays in front of
    // them. `CreateCard` relies on this order.
    view.scrollViewContent->AddChild(
        Card("Create", view.createButton, MainAction,
             Node{"Plus", Sized(136, 136), Node{"Edge", Stretched({0, -6, 0, 6}), Piece(68, PinEdge)},
                  Node{"Face", Stretched(), Piece(68, Paper)}, Icon("ui/icons/add.svg", 80, Ink)})
            .Take());
    return browser;
}

void FreeplayBrowserControl::Start() {
    View().createButton->Clicked.Add(this, [this] { Close(OpenCreationScreenEventArgs()); });
    // Gets the date of each activity only once, before sorting, because each call reads a file.
    std::vector<std::pair<std::string, Activity>> dated;
    for (auto& activity : activities.GetActivities(InternalModel::Read().FreeplayActivityGroup))
        dated.emplace_back(activity.GetModificationDate(), activity);
    // Compares the dates as text, in descending order. Activities with equal dates keep the order
    // in which `GetActivities` returned them.
    std::ranges::stable_sort(dated, std::greater(), &std::pair<std::string, Activity>::first);
    std::vector<Activity> own;
    for (auto& [date, activity] : dated)
        own.push_back(activity);
    StartRoutine(CreateCards(this, std::move(own)));
    Tell(NavigationTrackingEventArgs("browser_create"));
}

// Creates the first cards at once, and then a few in each frame, so that many activities don't delay a frame.
Routine FreeplayBrowserControl::CreateCards(FreeplayBrowserControl* self, std::vector<Activity> own) {
    constexpr std::size_t atOnce = 8;
    Ref<EditableActivityCardControl> closed;
    for (std::size_t i = 0; i < own.size(); ++i) {
        // With 20 activities, the routine waits before the indices 8 and 16, so the frames get 8,
        // 8 and 4 cards.
        if (i > 0 && i % atOnce == 0)
            co_await NextFrame();
        // Checked after each wait, because the browser may have started to close in the meantime.
        if (self->IsLeaving())
            co_return;
        self->CreateCard(own[i], false);
        if (own[i].GetID() == self->closedActivity && !self->cards.empty())
            closed = self->cards.back();
    }
    // Scrolls only after the loop, because the scroll position is a fraction of the width of all
    // cards.
    if (closed)
        self->ScrollTo(closed->GetObject());
}

void FreeplayBrowserControl::ScrollTo(const Object& card) {
    auto& scrollView = *View().scrollView;
    SettleLayout(*scrollView.Content());
    Area view = scrollView.Rect().WorldArea(), content = scrollView.Content()->Rect().WorldArea();
    Area place = card.Rect().WorldArea();
    // Puts the card in the middle of the view. With a view 1000 wide, content 3000 wide and a card
    // centered at 1800, the position is (1800 - 500) / 2000 = 0.65. A card centered at 2900 would
    // give 1.2, which is limited to 1, the right end.
    if (place.Max().x > view.Max().x)
        scrollView.SetHorizontalPosition(
            std::min((place.Center().x - content.x - view.width / 2) / (content.width - view.width), 1.0f));
}

// `isDuplicate` is also true for a card that returns after a failed deletion. Such a card goes to
// the front of the row, but to the end of `cards`, so the two orders can differ.
void FreeplayBrowserControl::CreateCard(const Activity& activity, bool isDuplicate) {
    auto card =
        CreateChild<EditableActivityCardControl>(View().scrollViewContent, std::make_shared<Activity>(activity));
    if (!card)
        return;
    cards.push_back(card);
    if (!isDuplicate)
        return;
    card->GetObject().SetSiblingIndex(1);
    View().scrollView->SetHorizontalPosition(0); // otherwise the new card could be out of sight
    card->FadeIn();
}

// Disables input for half a second. Otherwise a double tap on the copy button would open the card that has moved under
// the finger.
Routine FreeplayBrowserControl::Rest(FreeplayBrowserControl* self) {
    self->View().DisableInput();
    co_await Seconds(0.5f);
    if (!self->IsLeaving())
        self->View().EnableInput();
}

void FreeplayBrowserControl::Duplicate(const Activity& activity) {
    auto name = ActivityNameUtility::FindUniqueName(activity.GetName(), activities.GetUsedNames());
    try {
        CreateCard(activities.DuplicateActivity(activity, name), true);
    } catch (...) {
        ShowFailure(notifications, TextOf("kinetra/CreatingFailed"), 5);
        throw;
    }
}

void FreeplayBrowserControl::Delete(const Activity& activity) {
    try {
        activities.DeleteActivity(activity);
    } catch (...) {
        // Creates the card again, because it has already been removed.
        CreateCard(activity, true);
        ShowFailure(notifications, TextOf("kinetra/DeletingFailed"));
        throw;
    }
}

Climb FreeplayBrowserControl::OnNotify(const EventPtr& event) {
    // Drops the references to removed cards first, because the loops below use each reference
    // without a check.
    std::erase_if(cards, [](auto& card) { return !card; });
    if (As<ActivityBrowserEvents::ActivitySelected>(event)) {
        for (auto& card : cards)
            card->CloseEditMenu();
        Close(event);
    } else if (auto menu = As<EditableActivityCardEvents::EditMenuOpen>(event)) {
        for (auto& card : cards)
            if (card != &menu->Card)
                card->CloseEditMenu();
    } else if (auto copied = As<EditableActivityCardEvents::DuplicateActivity>(event)) {
        // Starts before the copy is made, so that input is already off when the new card shifts
        // the others.
        StartRoutine(Rest(this));
        Duplicate(copied->Activity);
    } else if (auto deleted = As<EditableActivityCardEvents::DeleteActivity>(event)) {
        Delete(deleted->Activity);
    } else {
        return Climb::Continue;
    }
    return Climb::Break;
}

} // namespace Kinetra
