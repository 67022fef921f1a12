#include "PlaySpace.h"

#include "engine/ui/PointerTrigger.h"
#include "engine/ui/Pointers.h"
#include "qbe/bridge/QBEBridge.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

static constexpr float deleteAreaRadius = 115;

static Node PlaySpaceTemplate(PlaySpacePresentation& view) {
    constexpr float radius = deleteAreaRadius;
    // Pointers can only hit rectangles, so three of them fill the delete area. With a single one, a widget would also
    // be deleted when it is dropped beside the disc.
    auto part = [](float width, float height) {
        return Node{"Part", Sized(2 * width * radius, 2 * height * radius), Touched()};
    };
    return {
        "Play space", Build(LayoutSpaceTemplate) >> view.layoutSpace,
        Node{"Tools", OnScreen(Layer::Screen),
             TextButton("kinetra/AddYourFirstWidget", MainAction, Anchored(Place::Center, 320, ButtonHeight)) >>
                 view.firstAddButton,
             // The add button is to the left of the activity screen's large button. The pad keeps this corner of the
             // screen free of widgets.
             DiscButton("ui/icons/add.svg", 64, view.addButton,
                        Anchored(Place::TopRight, 64, 64, Common::PlatformUtil::ScreenMargin() + 92, 18), MainAction),
             Node{"Delete area", Anchored(Place::Bottom, 2 * radius, 2 * radius, 0, 0, Place::Center), Group(),
                  Piece(radius, Wrong), [](Object& object) { object.Get<Image>().SetReceivesPointer(false); },
                  part(0.92f, 0.39f), part(0.7f, 0.7f), part(0.39f, 0.92f),
                  Node{"Icon", Anchored(Place::Top, 56, 56, 0, 43),
                       Image({.sprite = "ui/icons/trash.svg", .color = Paper, .receivesPointer = false})},
                  Hidden} >>
                 view.deleteArea}};
}

void PlaySpacePresentation::Created() {
    deleteArea->Get<Group>().SetAlpha(0);
}

void PlaySpacePresentation::Show(AddButton shown) {
    firstAddButton->GetObject().SetActive(shown == AddButton::Big);
    addButton->GetObject().SetActive(shown == AddButton::Small);
}

void PlaySpacePresentation::ShowDeleteArea(bool shown) {
    auto& group = deleteArea->Get<Group>();
    group.SetBlocksPointer(shown);
    if (shown)
        deleteArea->SetActive(true);
    alphaTweener.OverSeconds(shown ? 0.2f : 0.25f);
    alphaTweener.Start(
        this, group.Alpha(), shown ? 1 : 0, [&group](float alpha) { group.SetAlpha(alpha); },
        [this, shown] { deleteArea->SetActive(shown); });
}

void PlaySpacePresentation::SetDeleteAreaSize(float size) {
    auto& rect = deleteArea->Rect();
    sizeTweener.OverSeconds(0.1f).Start(this, rect.LocalScale().x, size,
                                        [&rect](float scale) { rect.SetLocalScale(scale); });
}

void PlaySpaceControl::Start() {
    auto& view = View();
    auto& pad = *view.layoutSpace;
    // Adds an object in which new widgets are created before they move to the pad, because components do not start on a
    // hidden pad. The canvas of this object is disabled, so that it draws nothing.
    nursery = GetObject().Parent()->AddChild("New widgets");
    nursery->Add<Canvas>().SetEnabled(false);
    factory.emplace(*nursery);
    view.Show(PlaySpacePresentation::AddButton::None);
    pad.Open(*options.Activity, options.Buttons);
    project = options.OpenProjectFunc(QbeBridgeFacade(programs->ProjectHandler, pad, *factory));
    if (IsLeaving())
        return; // the activity could not be opened, so the whole screen closes
    pad.SetBackground();
    if (project)
        project->Saving.Add(this, [this] { AddWaitingWidgets(); });
    programs->OnExecutionEnvironmentReset.Add(this, [this] { factory->ResetWidgets(); });

    view.firstAddButton->Clicked.Add(this, [this] { OpenLibrary(); });
    view.addButton->Clicked.Add(this, [this] { OpenLibrary(); });
    // Ignores pointers that drag nothing. Otherwise a mouse that rests here would delete what a finger drags elsewhere.
    auto& trash = view.deleteArea->Get<Image>();
    AddEvent<IPointerEnter>(trash, this, [this](Pointer& pointer) {
        if (!pointer.dragging)
            return;
        wasOutsideDeleteArea |= PixelsFromMiddle(*View().deleteArea, pointer.pressPosition).Length() > deleteAreaRadius;
        HoverDeleteArea(true);
    });
    AddEvent<IPointerExit>(trash, this, [this](Pointer& pointer) {
        if (pointer.dragging)
            HoverDeleteArea(false);
    });
    pad.DragBegin.Add(this, [this](AbstractWidget& widget) {
        AddWaitingWidgets(); // otherwise the dragged widget could be dropped on a place that is meant for one of them
        dragged = widget;
        View().ShowDeleteArea(true);
        wasOutsideDeleteArea = false;
    });
    pad.DragEnd.Add(this, [this](AbstractWidget& widget) { HandleDragEnd(widget); });
    pad.Clicked.Add(this, [this](AbstractWidget& widget) { OpenEditor(widget); });
    view.HideImmediate();
}

void PlaySpaceControl::Disposing() {
    nursery->Destroy();
}

void PlaySpaceControl::EnableEditMode() {
    if (!project)
        return;
    // On a phone, a widget can lie below the button that begins the edit mode. A double tap on the button must not open
    // the editor of the widget.
    Pointers::Current().IgnoreSecondTap();
    View().layoutSpace->SetEditMode(true);
    ShowAddButton();
    factory->ResetWidgets();
}

void PlaySpaceControl::DisableEditMode() {
    AddWaitingWidgets();
    HoverDeleteArea(false); // otherwise ending the drag now would delete the widget
    View().layoutSpace->SetEditMode(false);
    View().Show(PlaySpacePresentation::AddButton::None);
}

void PlaySpaceControl::ShowAddButton(bool isAnyChosen) {
    using AddButton = PlaySpacePresentation::AddButton;
    if (!dynamic_cast<DiscreteGrid*>(&View().layoutSpace->Grid()))
        return; // widgets cannot be added to a pad without cells (`LayoutType::FreeForm`)
    View().Show(IsEmpty() && !isAnyChosen ? AddButton::Big : AddButton::Small);
}

void PlaySpaceControl::OpenLibrary() {
    AddWaitingWidgets();
    auto& pad = *View().layoutSpace;
    if (auto grid = dynamic_cast<DiscreteGrid*>(&pad.Grid()))
        library = CreateChild<WidgetLibraryControl>({}, {grid->GetEvaluationCopy(), pad.CellPixels()});
}

void PlaySpaceControl::OpenEditor(AbstractWidget& widget) {
    AddWaitingWidgets();
    std::vector<WidgetDefinitionPtr> selectables;
    for (auto& other : View().layoutSpace->Widgets())
        if (other && other->Definition->Item().ChannelId >= 0)
            selectables.push_back(other->Definition);
    CreateChild<WidgetEditorControl>({}, {options.Activity->GetActivityDirectory(), widget.Definition, selectables});
}

void PlaySpaceControl::HandleEdit(const WidgetEditorEvents::WidgetEvent& event) {
    using namespace WidgetEditorEvents;
    auto& pad = *View().layoutSpace;
    auto widget = pad.Find(event.ID);
    if (!widget)
        return;
    if (auto address = dynamic_cast<const AddressChanged*>(&event)) {
        widget->BindToChannel(address->Address);
        pad.HandleOf(*widget).ShowAddress(address->Address);
    } else if (auto anchored = dynamic_cast<const AnchorChanged*>(&event))
        pad.SetAnchor(*widget, anchored->Anchor);
    else if (auto changed = dynamic_cast<const ConfigurationChanged*>(&event)) {
        widget->ApplyConfiguration(changed->Configuration);
        // Shows the example again, because all widgets are reset when a hub connects or the app loses the focus.
        widget->ShowExample();
        widget->Definition->Dirty(); // so that the pad's preview picture is updated
    } else if (dynamic_cast<const FocusWidget*>(&event)) {
        widget->ShowExample(); // a gauge or bar at 0 would not show its color
        pad.FocusWidget(*widget);
    } else {
        widget->ResetWidget();
        pad.UnfocusWidget(*widget, dynamic_cast<const Closed*>(&event));
    }
}

Climb PlaySpaceControl::OnNotify(const EventPtr& event) {
    if (auto confirmed = As<WidgetLibraryEvents::SelectionConfirmed>(event)) {
        waiting = confirmed->SelectedWidgets;
        AddNextWidget();
    } else if (auto updated = As<WidgetLibraryEvents::SelectionUpdated>(event))
        ShowAddButton(!updated->SelectedWidgets.empty());
    else if (auto edit = As<WidgetEditorEvents::WidgetEvent>(event))
        HandleEdit(*edit);
    else
        return Climb::Continue;
    return Climb::Break;
}

void PlaySpaceControl::AddNextWidget() {
    if (waiting.empty() || !project)
        return;
    auto chosen = waiting.front();
    waiting.erase(waiting.begin());
    View().layoutSpace->SetNextWidgetConfiguration(chosen.Configuration);
    WidgetCreationOptions place;
    place.Position = chosen.FinalPosition;
    place.IsAddressEditable = chosen.Configuration.IsAddressEditable;
    project->AddWidget(chosen.WidgetId, place);
    spawnDelayTweener.OverSeconds(0.15f).Wait(this, [this] { AddNextWidget(); });
}

// Adds the remaining chosen widgets at once, before something else happens on the pad.
void PlaySpaceControl::AddWaitingWidgets() {
    if (library && library->IsLeaving())
        library->Dispose(); // reports the chosen widgets now, not after its animation
    while (!waiting.empty() && project)
        AddNextWidget();
}

void PlaySpaceControl::HoverDeleteArea(bool isOver) {
    // If a drag begins in the delete area, the finger must leave the area before it can delete the widget. Otherwise a
    // widget that lies there could not be moved a little.
    wasOutsideDeleteArea |= !isOver;
    if (!wasOutsideDeleteArea)
        return;
    isOverDeleteArea = isOver && dragged;
    View().SetDeleteAreaSize(isOverDeleteArea ? 1.2f : 1);
    if (!dragged)
        return;
    dragged->SetAlpha(isOver ? 0.5f : 1);
    View().layoutSpace->HandleOf(*dragged).AnimationsEnabled = !isOver;
}

void PlaySpaceControl::HandleDragEnd(AbstractWidget& widget) {
    dragged.Reset();
    bool wasOverDeleteArea = std::exchange(isOverDeleteArea, false);
    if (wasOverDeleteArea && project)
        project->RemoveWidget(widget.Definition->GetGuid());
    View().ShowDeleteArea(false);
    View().SetDeleteAreaSize(1);
    if (View().layoutSpace->IsInEditMode())
        ShowAddButton();
}

void AddPlaySpace(AgentTable& agents, Programming::QBEBridge& programs) {
    AddWidgetLibrary(agents);
    AddWidgetEditor(agents);
    agents.Add<PlaySpaceControl>(PlaySpaceTemplate, [&programs](const PlaySpaceOptions& options) {
        return PlaySpaceControl(options, programs);
    });
}

} // namespace Kinetra
