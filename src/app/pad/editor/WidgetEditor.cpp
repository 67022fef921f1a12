/*
 * Shows a shelf on which the user edits one widget of the pad at a time. `SetFocusedWidget` loads
 * the widget's configuration, and `ShowOptions` turns it into rows of options. The callbacks of
 * these rows change `configuration`, the widget's definition or, through an event, the anchor;
 * then they call `Changed`, which saves and tells the play space what to show on the pad. The
 * arrows select another widget and run through the same path again, so `options.Selection` and
 * `configuration` must be replaced together, before the rows are built.
 */
#include "WidgetEditor.h"

#include "app/activities/DevelopmentSettings.h"
#include "app/dialogs/Naming.h"
#include "app/pad/Sounds.h"
#include "app/pad/library/WidgetPermutations.h"
#include "app/pad/widgets/Applicators.h"
#include "engine/services/Saving.h"
#include "foundation/util/PlatformSettings.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

// The `>>` operators store the created objects in the view. `Start` and `MoveSurroundings` use
// these references without checking them, so each button here must stay bound.
static Node WidgetEditorTemplate(WidgetEditorPresentation& view) {
    // Anchors for the name above the edited widget and the arrows below it. The pad moves so that the widget is a
    // quarter of the screen's width from the left.
    static constexpr Vector2 above{0.25f, 1}, below{0.25f, 0};
    // A wider name would not fit between the back button and the shelf on a small phone.
    float nameWidth = Common::PlatformUtil::IsPhone() ? 292 : 340;
    auto arrow = [](float way) {
        auto button = Pressable<SinkingButton>("Next", Anchored(below, 64, 64, 0, 0, Place::Bottom), 32, 5, OnMat,
                                               Icon("ui/icons/next.svg", 32, Ink));
        // A `way` of -1 mirrors the icon, so that both arrows can share one picture.
        button.view.face->Child(0).Rect().SetLocalScale({way, 1, 1});
        return button;
    };
    Node shelf = ShelfList("Widget editor", view, view.scrollView, 24,
                           Node{"Categories", Column({.spacing = 28, .expandWidth = true})} >> view.categoriesParent);
    // The name is clipped, because it can be longer than the button. The pencil takes 18 + 28 = 46
    // units at the right end, so the words end 50 units before it.
    shelf.Add(Node{"Around the widget", Stretched(), Canvas({.order = int(Layer::Shelf)}),
                   Pressable<SinkingButton>(
                       "Name", Anchored(above, nameWidth, 60, 0, 20, Place::Top), 30, 5, OnMat,
                       Node{"Words", Stretched({22, 0, 50, 0}), ClipRectangle(),
                            Node{"Name", Stretched(), Text("", ButtonLabel(Place::Left), Ink) >> view.widgetName}},
                       Icon("ui/icons/pencil.svg", 28, Ink, Anchored(Place::Right, 28, 28, 18))) >>
                       view.renameButton,
                   arrow(-1) >> view.leftCycleButton, arrow(1) >> view.rightCycleButton});
    return shelf;
}

// An empty name shows a prompt in a softer color. The prompt exists only in the label and never
// gets into the configuration.
void WidgetEditorPresentation::SetWidgetName(const std::string& name) {
    widgetName->SetText(name.empty() ? TextOf("kinetra/EditWidgetName") : name);
    widgetName->SetColor(name.empty() ? SoftInk : Ink);
}

void WidgetEditorPresentation::RemoveCategories() {
    // This loop ends only because `Destroy` takes the child off its parent at once. If that
    // happened later, the count would never reach 0.
    while (categoriesParent->ChildCount() > 0)
        categoriesParent->Child(0).Destroy();
}

// Returns the object below the header, not the category itself, so that callers can add their rows
// to it directly.
Object& WidgetEditorPresentation::AddCategory(const std::string& header) {
    auto& category = Instantiate(EditorCategoryTemplate, *categoriesParent);
    category.SetHeader(header);
    return category.GetOptionsParent();
}

void WidgetEditorPresentation::AddToggle(Object& category, const char* label, bool isOn,
                                         std::function<void(bool)> store) {
    auto style = ButtonLabel(Place::Left);
    style.wrap = true;
    Ref<AnimatedToggle> toggle;
    // The label ends 120 units before the right edge: 104 for the switch, and 16 as a gap.
    Node row{"Toggle", LayoutElement({.minimumHeight = 56}),
             Node{"Label", Stretched({0, 0, 120, 0}), Text(TextOf(label), style, Ink)},
             ToggleSwitch(Anchored(Place::Right, 104, 56)) >> toggle};
    category.AddChild(row.Take());
    // Sets the state before `store` is subscribed, so that showing a stored value can never save
    // it again.
    toggle->SetIsOn(isOn);
    toggle->Changed.Add(this, std::move(store));
}

// Only the shelf receives `onComplete`. Nothing is told when the name and the arrows arrive, here
// or in `Hide`.
void WidgetEditorPresentation::Show(std::function<void()> onComplete) {
    ShelfPresentation::Show(std::move(onComplete));
    MoveSurroundings(1, 0, 0.3f, Tweening::Easings::CircOut());
}

void WidgetEditorPresentation::Hide(std::function<void()> onComplete) {
    MoveSurroundings(0, 1, 0.25f, Tweening::Easings::CircIn());
    ShelfPresentation::Hide(std::move(onComplete));
}

// Slides the name of the widget and the arrows into the screen or out of it. `from` and `to` are 0 for their normal
// positions, and 1 for positions outside the screen.
void WidgetEditorPresentation::MoveSurroundings(float from, float to, float seconds, Tweening::EasingEquation easing) {
    // On phones, the name above the widget would overlap the back button, so it moves to the right.
    auto& name = renameButton->Rect();
    // The smallest distance of the name's center from the left edge. With a margin of 0 and a
    // width of 292, it is 80 + 146 = 226. If the view is 800 wide, the widget is at 200 and the
    // name moves 26 aside; at 1000, the widget is at 250 and the name stays centered above it.
    float least = Common::PlatformUtil::ScreenMargin() + 80 + name.Width() / 2;
    float aside = std::max(least - Rect().Width() / 4, 0.0f);
    // On phones, there is no room for the arrows below a tall slider, so they are to its left and right.
    Vector2 arrow = Common::PlatformUtil::IsPhone() ? Vector2{108, 12} : Vector2{44, 28};
    // Captures the offsets by value, because the tween still calls this after the method has
    // returned.
    auto place = [this, aside, arrow](float share) {
        // Must exceed what the elements occupy at the edge, or they would remain partly visible:
        // 20 + 60 = 80 for the name, and up to 28 + 64 = 92 for the arrows.
        constexpr float way = 110;
        renameButton->Rect().SetAnchoredPosition({aside, share * way - 20});
        leftCycleButton->Rect().SetAnchoredPosition({-arrow.x, arrow.y - share * way});
        rightCycleButton->Rect().SetAnchoredPosition({arrow.x, arrow.y - share * way});
    };
    place(from);
    surroundingsTweener.OverSeconds(seconds).EvaluatedBy(std::move(easing)).Start(this, from, to, place);
}

void WidgetEditorControl::Start() {
    auto& view = View();
    // `Selected` is evaluated when the user closes the editor, so the event names the widget that
    // the arrows selected last, not the one the editor was opened with.
    auto close = [this] { Close(WidgetEditorEvents::Closed(Selected())); };
    PushWayBack(close);
    Tell(NavigationTrackingEventArgs("WidgetEditor"));
    view.CloseButtonClicked.Add(this, close);
    view.rightCycleButton->Clicked.Add(this, [this] {
        Play("Redo");
        Cycle(true);
    });
    view.leftCycleButton->Clicked.Add(this, [this] {
        Play("Undo");
        Cycle(false);
    });
    // The dialog answers with an event that arrives in `OnNotify`.
    view.renameButton->Clicked.Add(this, [this] {
        CreateChild<WidgetNamingControl>({}, {configuration.WidgetName.value_or(""), true});
    });
    SetFocusedWidget(options.Selection);
}

void WidgetEditorControl::SetFocusedWidget(const WidgetDefinitionPtr& widget) {
    // Must come before the selection changes, because `Selected` has to name the old widget here.
    // On the first call, from `Start`, it names the widget that gets the focus below.
    Tell(WidgetEditorEvents::UnfocusWidget(Selected()));
    options.Selection = widget;
    auto stored = options.ActivityDirectory->LoadWidgetConfiguration(Selected());
    // A widget without a stored configuration starts with the first variant of its kind. This is
    // not written until the user changes something.
    configuration = stored ? *stored : FirstVariant(widget->Item().WidgetId);
    ShowOptions();
    Tell(WidgetEditorEvents::FocusWidget(Selected()));
}

// The callbacks of the rows keep indices into `configuration`. The rows must therefore be built
// again whenever another configuration is loaded, because it can have fewer colors or icons.
void WidgetEditorControl::ShowOptions() {
    auto& view = View();
    view.SetWidgetName(configuration.WidgetName.value_or(""));
    view.RemoveCategories();
    if (configuration.IsColorCustomizable) {
        auto& category = view.AddCategory(TextOf("kinetra/Color"));
        for (std::size_t i = 0; i < configuration.ColorSets.size(); ++i)
            AddColors(category, i);
    }
    if (configuration.IsAddressEditable)
        AddAddresses(view.AddCategory(TextOf("kinetra/Address")));
    if (configuration.IsGraphicCustomizable) {
        auto& category = view.AddCategory(TextOf(configuration.Graphics.size() < 2 ? "kinetra/Icon" : "kinetra/Icons"));
        for (std::size_t i = 0; i < configuration.Graphics.size(); ++i)
            AddIcons(category, i);
    }
    if (DevelopmentSettingsProvider::GetSettings().DevelopmentMode)
        AddAnchors(view.AddCategory("Anchor"));
    // Without this check, the category would appear with a header but no options. A new advanced
    // option must be added to this condition too.
    if (!configuration.IsValueTypeCustomizable && !configuration.IsReturnToZeroCustomizable &&
        !configuration.IsInstantResetCustomizable)
        return;
    auto& advanced = view.AddCategory(TextOf("kinetra/AdvancedSettings"));
    if (configuration.IsValueTypeCustomizable)
        view.AddToggle(advanced, "kinetra/Incremental", configuration.ValueType == ValueTypeEnum::Relative,
                       [this](bool on) {
                           configuration.ValueType = on ? ValueTypeEnum::Relative : ValueTypeEnum::Absolute;
                           Changed();
                       });
    // Captures local variables by reference, which is fine only because it runs within this
    // method. The inner callback lives longer, so it copies `field`.
    auto add = [&](const char* label, bool WidgetConfiguration::*field) {
        view.AddToggle(advanced, label, configuration.*field, [this, field](bool on) {
            configuration.*field = on;
            Changed();
        });
    };
    if (configuration.IsReturnToZeroCustomizable)
        add("kinetra/ReturnToZero", &WidgetConfiguration::ReturnToZero);
    if (configuration.IsInstantResetCustomizable)
        add("kinetra/InstantReset", &WidgetConfiguration::InstantReset);
}

// The category takes over the row, so the returned reference is valid only until
// `RemoveCategories` destroys it.
static OptionRow& AddRow(Object& category, Built<OptionRow> row) {
    category.AddChild(row.Take());
    return row.view;
}

void WidgetEditorControl::AddColors(Object& category, std::size_t index) {
    auto& row = AddRow(category, OptionStrip());
    // Uses both colors as the key, so that sets with the same primary color remain separate
    // options.
    auto keyOf = [](const ColorSet& set) { return set.primaryString + set.secondaryString; };
    // The callback refers to the entry in `WidgetColorSets` and does not copy it, so the entries
    // must stay in place while the row exists.
    for (auto& [name, set] : WidgetProperties::WidgetColorSets)
        row.Add(keyOf(set), ColorOption(set.Primary(), set.Secondary()), [this, index, &chosen = set] {
            configuration.ColorSets[index] = chosen;
            Changed();
        });
    row.Choose(keyOf(configuration.ColorSets[index]));
}

void WidgetEditorControl::AddIcons(Object& category, std::size_t index) {
    auto& row = AddRow(category, OptionStrip());
    row.taps = OptionRow::Taps::ChooseOrClear;
    row.cleared = [this, index] {
        configuration.Graphics[index].reset();
        Changed();
    };
    // The first icon with an identifier wins, so an icon that is both in the library and in
    // `WidgetIcons` appears once. The callback copies the icon, so that it does not depend on the
    // list of variants generated below.
    auto add = [&](const SerializableSprite& icon) {
        if (!row.OptionOf(icon.graphicIdentifier))
            row.Add(icon.graphicIdentifier, IconOption(GetGraphic(icon, GraphicType::WidgetIcon)), [this, index, icon] {
                configuration.Graphics[index] = icon;
                Changed();
            });
    };
    // Also offers the icons that this kind of widget has in the library. Some of them, such as the lamp, are not in
    // `WidgetIcons`, so the user could not return to them after choosing another icon.
    for (auto& variant : GeneratePermutationData(LoadPropertySets()))
        for (auto& icon : variant.Configuration.Graphics)
            if (variant.WidgetId == options.Selection->Item().WidgetId && icon)
                add(*icon);
    for (auto& [name, icon] : WidgetProperties::WidgetIcons)
        add(icon);
    // If the widget has no icon, nothing is marked as chosen.
    if (auto& icon = configuration.Graphics[index])
        row.Choose(icon->graphicIdentifier);
}

void WidgetEditorControl::AddAddresses(Object& category) {
    auto& row = AddRow(category, OptionStrip());
    int own = options.Selection->Item().ChannelId;
    for (int address = 0; address < 100; ++address) {
        auto text = std::to_string(address);
        // The widget's own address never counts as taken, even if another widget shares it. With
        // an own address of 3 and others at 3 and 5, only 5 is marked.
        bool isTaken = address != own && std::ranges::any_of(options.Selectables, [address](auto& other) {
                           return other->Item().ChannelId == address;
                       });
        // A taken address gets the same callback as a free one, so widgets can share an address.
        // The address belongs to the definition and not to `configuration`, which is why `Changed`
        // reads it from there.
        row.Add(text, isTaken ? TakenOption(text) : TextOption(text), [this, address] {
            options.Selection->SetChannelId(address);
            Changed();
        });
    }
    row.Choose(std::to_string(own));
}

// Lets developers choose the corner or edge of the pad from which the widget keeps its distance on other screens.
void WidgetEditorControl::AddAnchors(Object& category) {
    constexpr std::pair<GridAnchor, const char*> anchors[]{{GridAnchor::BottomLeft, "BottomLeft"},
                                                           {GridAnchor::BottomRight, "BottomRight"},
                                                           {GridAnchor::TopLeft, "TopLeft"},
                                                           {GridAnchor::TopRight, "TopRight"},
                                                           {GridAnchor::Top, "Top"},
                                                           {GridAnchor::Bottom, "Bottom"},
                                                           {GridAnchor::Center, "Center"},
                                                           {GridAnchor::Left, "Left"},
                                                           {GridAnchor::Right, "Right"}};
    auto& row = AddRow(category, OptionStrip());
    auto own = WidgetPlacementUtility::GetAnchorEnum(options.Selection->Item().Origin.Flat());
    for (auto [anchor, name] : anchors) {
        Node sign{"Text", Stretched(), Text(name, {.size = 9, .bold = true, .wrap = false, .align = Place::Center})};
        // Unlike the address, the anchor is not changed here. The play space receives the event
        // and sets the anchor on the pad.
        row.Add(name, FramedOption(std::move(sign), Ink), [this, chosen = anchor] {
            Tell(WidgetEditorEvents::AnchorChanged(Selected(), chosen));
            Changed();
        });
        if (anchor == own)
            row.Choose(name);
    }
}

// Writes the whole configuration each time, so the next change also stores what a failed attempt
// could not.
void WidgetEditorControl::Save() const {
    GuardSaving("saving a widget",
                [this] { options.ActivityDirectory->SaveWidgetConfiguration(Selected(), configuration); });
}

// Tells the address even if only a color has changed, so the receiver must accept the same address
// again. The configuration comes last, because its receiver shows the widget's example, which
// should then stay visible.
void WidgetEditorControl::Changed() {
    Save();
    Tell(WidgetEditorEvents::AddressChanged(Selected(), options.Selection->Item().ChannelId));
    Tell(WidgetEditorEvents::ConfigurationChanged(Selected(), configuration));
}

// Selects the widget with the next higher or lower address, and starts again at the other end after the last one.
void WidgetEditorControl::Cycle(bool isRight) {
    int current = options.Selection->Item().ChannelId;
    // Returns how far away a widget is in the chosen direction. Widgets on the other side get 2^32
    // added, so they come after all others, but in the right order. With addresses 2, 5 and 9,
    // going right from 5 gives 4 for 9 and 2^32 - 3 for 2, so 9 is next. From 9, the smallest
    // result is that of 2. The 64 bits keep the difference of two addresses from overflowing.
    auto distance = [&](const WidgetDefinitionPtr& widget) {
        auto way = std::int64_t(widget->Item().ChannelId) - current;
        way = isRight ? way : -way;
        return way > 0 ? way : way + (std::int64_t(1) << 32);
    };
    WidgetDefinitionPtr next;
    // Skips widgets that share the current address, including the selected one. If several share
    // the next address, the first in the list is selected.
    for (auto& widget : options.Selectables)
        if (widget->Item().ChannelId != current && (!next || distance(widget) < distance(next)))
            next = widget;
    // If no widget has another address, the selection and the rows stay as they are.
    if (next)
        SetFocusedWidget(next);
}

Climb WidgetEditorControl::OnNotify(const EventPtr& event) {
    // A new name is saved without `Changed`, so the pad is not told about it. Only the button in
    // this view shows it.
    if (auto named = As<NamingEvents::NameSelected>(event)) {
        configuration.WidgetName = named->Name;
        Save();
        View().SetWidgetName(named->Name);
        return Climb::Break;
    }
    // A cancelled dialog changes nothing, but its event ends here as well.
    return As<NamingEvents::RenameCancelled>(event) ? Climb::Break : Climb::Continue;
}

// Must run before the play space opens an editor. It also registers the naming dialog, which the
// editor creates as its child. The options are moved into the control, so the caller's object
// cannot be used for a second one.
void AddWidgetEditor(AgentTable& agents) {
    agents.Add<WidgetEditorControl>(WidgetEditorTemplate, [](CreateWidgetEditorOptions& options) {
        return WidgetEditorControl(std::move(options));
    });
    agents.Add<WidgetNamingControl>(NamingTemplate,
                                    [](NamingOptions& options) { return WidgetNamingControl(std::move(options)); });
}

} // namespace Kinetra
