/*
 * Builds the panel as a tree of nodes and then connects its controls to the managers behind them.
 * The functions in the unnamed namespace create the nodes, and `>>` stores a reference to a
 * control in a field of the view, so that `Initialize` finds these fields filled. `Initialize`
 * adds the handlers, and from then on presses drive the panel: they open or close its canvas,
 * switch features, step through the firmware revisions, or set a rate that is read from the
 * pressed label. The button that opens the panel has a canvas of its own, so it stays usable while
 * the panel's canvas is disabled.
 */
#include "DevelopmentSettings.h"

#include "DeviceFlasher.h"
#include "FrameCounter.h"
#include "HardwareInfo.h"
#include "ShowBuildVersion.h"
#include "engine/core/Text.h"
#include "engine/services/Screen.h"
#include "engine/ui/PointerTrigger.h"
#include "engine/ui/controls/ScrollView.h"
#include "foundation/logging/Log.h"
#include "foundation/ui/kit/Kit.h"
#include "qbe/canvas/BackgroundHandler.h"
#include "qbe/hardware/firmware/DeviceFirmwareManager.h"
#include "qbe/project/CanvasNameDisplay.h"
#include "qbe/views/CanvasLinks.h"

namespace Programming {

using namespace Engine;
using namespace Common::Kit;
using Logger::LogLevel;
using Logger::LogManager;

Ref<DevelopmentSettings> DevelopmentSettings::Instance;

namespace {

// Relies on `OnlyOneDevice` being the last feature and on values that run from 0 without gaps,
// because `FeaturesTemplate` casts each number below this count to a `Feature`. A feature added
// behind it would get no row.
constexpr int FeatureCount = static_cast<int>(Feature::OnlyOneDevice) + 1;

Node Label(std::string text) {
    return {"Label", Text(std::move(text), {.size = 16, .bold = true, .wrap = false}, SoftInk)};
}

Node Switch(std::string name, Ref<Toggle>& toggle) {
    // The track is drawn at 70 percent, and the node around it asks for the matching width: 104 *
    // 0.7 = 72.8.
    constexpr float scale = 0.7f;
    Node track = ToggleSwitch() >> toggle;
    track.Get().Rect().SetLocalScale(scale);
    return {name, Row({.spacing = 12, .align = Place::Left}),
            Node{"Track", LayoutElement({.minimumWidth = 104 * scale, .minimumHeight = 46}), std::move(track)},
            Node{"Label", Text(name, {.size = 16, .bold = true, .wrap = false}, Ink)}};
}

Node Key(std::string name, Ref<Button>& button, Ref<Text>& label) {
    auto key = TextButton();
    key.view.GetObject().Get<LayoutElement>().SetFlexibleWidth(1);
    // Taken before `key` is moved away below. For the keys made by `Keys`, this label is also the
    // way back to the button.
    label = key.view.label;
    auto style = label->Style();
    style.size = 16;
    label->SetStyle(style);
    label->SetText(std::move(name));
    return std::move(key) >> button;
}

Node Keys(std::initializer_list<const char*> names, std::vector<Ref<Text>>& labels) {
    Node row{"Keys", Row({.spacing = 12})};
    for (auto name : names) {
        Ref<Button> button;
        // `emplace_back` returns a reference into the vector, which `Key` fills before the next
        // round can move the elements. The button is not kept, because `Initialize` finds it again
        // among the parents of the label.
        row.Add(Key(name, button, labels.emplace_back()));
    }
    return row;
}

template <class... Parts>
Node Section(std::string name, float width, Parts&&... parts) {
    return {std::move(name), LayoutElement({.minimumWidth = width}), Column({.spacing = 12, .expandWidth = true}),
            std::forward<Parts>(parts)...};
}

Node ShowBuildVersionTemplate(ShowBuildVersion& view) {
    return {"Build", Text("", Sentence(), Ink) >> view.buildText};
}

Node FeaturesTemplate(Ref<Object>& features) {
    Node column{"Features", Column({.spacing = 4})};
    for (int feature = 0; feature < FeatureCount; ++feature) {
        Ref<Toggle> toggle;
        column.Add(Switch(ToText(static_cast<Feature>(feature)), toggle));
        // Must be on the same object as the toggle, because `ConfigureToggle` looks for the toggle
        // there. The rows stand in the order of the enumerators, which `ShowFeatures` relies on.
        toggle->GetObject().Add<FeatureToggle>();
    }
    return std::move(column) >> features;
}

Node DevelopmentSettingsTemplate(DevelopmentSettings& view) {
    // The captions of these three buttons stay as they are, so the references end here.
    // `firmwareText` is kept in the view, because `ChooseFirmware` changes it.
    Ref<Text> selected, latest, stable;
    return {
        "DevelopmentSettingsCanvas", Canvas({.order = 900, .reference = {1280, 800}}) >> view.canvas,
        Panel("Panel", Stretched({20, 28, 20, 20}), PanelRadius,
              Node{"Title", Anchored(Place::TopLeft, 400, 56, 28, 16), Text("Developers", Title(), Ink)},
              CloseDisc(view.closeButton, 22, 16),
              Node{"Content", Stretched({28, 16, 28, 84}), Image({.color = Hex(0, 0)}), ClipRectangle(), ScrollView(),
                   Node{"HorizontalGroup", Anchored(Place::TopLeft, 0, 0), Row({.spacing = 28}), SizeFitter(),
                        Section("Information", 340, Node{"Culture", Text("", Sentence(), Ink) >> view.CultureInfo},
                                Node{"Canvas", Text("", Sentence(), Ink), CanvasNameDisplay()}, Label("Hub"),
                                Node{"Hub", Column({.spacing = 4})} >> view.HardwareInfoContainer,
                                Build(ShowBuildVersionTemplate)),
                        FeaturesTemplate(view.features),
                        Section(
                            "Actions", 380, Switch("Verbose logging", view.ToggleVerbose),
                            Switch("Canvas background", view.ToggleCanvasBackground),
                            Label("Frames a second (0: as the screen)"), Keys({"0", "15", "30", "60"}, view.frameRates),
                            Label("Speed of time"), Keys({"10%", "50%", "100%", "200%"}, view.timeScales),
                            Label(std::string("Firmware version supported: ") +
                                  FeatureManager::SupportedHubFirmwareVersion),
                            Node{"Packaged", Row({.spacing = 12}), Key("", view.firmwareDropdown, view.firmwareText),
                                 Key("Flash", view.selectedButton, selected)},
                            Node{"Downloaded", Row({.spacing = 12}), Key("Flash latest", view.latestButton, latest),
                                 Key("Flash stable", view.stableButton, stable)},
                            Node{"Progress", LayoutElement({.minimumHeight = 24}),
                                 Text("", Sentence(), Ink) >> view.updateFirmwareProgressText})}})};
}

Node DeveloperTools() {
    // Built before the button, because the view has to exist to receive `devSettingsButton`. The
    // order 899 of the button's canvas is one below the 900 of the panel.
    auto settings = Build(DevelopmentSettingsTemplate);
    Node button{"DevSettings", Anchored(Place::Left, 56, 56, 20), Piece(28, Paper),
                Button() >> settings.view.devSettingsButton,
                Node{"Text", Text("Dev", {.size = 16, .bold = true, .wrap = false, .align = Place::Center}, Ink)}};
    return {"Developer tools", Node{"Button", Canvas({.order = 899, .reference = {1280, 800}}), std::move(button)},
            std::move(settings), Build(FrameCounterTemplate)};
}

} // namespace

void DevelopmentSettings::Initialize(const Common::ManagerBundle* managers) {
    Instance = this;
    canvas->SetEnabled(false);
    // While the button is invisible, a click must do nothing. Otherwise a short press would open
    // the panel and make the long press pointless.
    devSettingsButton->Clicked.Add(this, [this] {
        if (devButtonVisible)
            ToggleDevSettings();
    });
    AddEvent<IPointerDown>(*devSettingsButton, this, [this](Pointer&) { DevButtonDown(); });
    AddEvent<IPointerUp>(*devSettingsButton, this, [this](Pointer&) { StopRoutine(devButtonDownRoutine); });
    closeButton->Clicked.Add(this, [this] { ToggleDevSettings(); });
    MakeDevButtonVisible(false);

    ShowFeatures();
    PopulateHardwareInfo(nullptr);
    UpdateCultureInfo(Culture::Current());

    // The level found here is captured, so switching verbose logging off returns to it. The toggle
    // is set before its handler is added, so showing the state does not write a level.
    auto level = LogManager::RootLevel();
    ToggleVerbose->SetOn(level == LogLevel::VERBOSE);
    ToggleVerbose->Changed.Add(this,
                               [level](bool isOn) { LogManager::SetRootLevel(isOn ? LogLevel::VERBOSE : level); });
    Ref<BackgroundHandler> background = managers->GetManager<BackgroundHandler>();
    ToggleCanvasBackground->SetOn(background->EnableBackground());
    ToggleCanvasBackground->Changed.Add(this, [background](bool isOn) { background->SetEnableBackground(isOn); });

    // Pairs each row of labels with its setter. The handler passes the label itself, so the text
    // of a key is its value: a new rate needs only another name in the template.
    for (auto [labels, set] : {std::pair(&frameRates, &SetTargetFrameRate), {&timeScales, &SetTimeScale}})
        for (auto& label : *labels)
            label->GetObject().FindInParents<Button>()->Clicked.Add(this, [label, set = set] { set(*label); });

    // Each press moves on by one revision, and `ChooseFirmware` wraps around at the end.
    firmwareDropdown->Clicked.Add(this, [this] { ChooseFirmware(selectedFirmware + 1); });
    selectedButton->Clicked.Add(this, [this] {
        // With an empty list, `selectedFirmware` is 0 and so is the size, so nothing is flashed.
        if (selectedFirmware < firmwareRevisions.size())
            DeviceFlasher::UpdateFirmware(firmwareRevisions[selectedFirmware]);
    });
    latestButton->Clicked.Add(this, [] { DeviceFlasher::UpdateFirmwareLastest(); });
    stableButton->Clicked.Add(this, [] { DeviceFlasher::UpdateFirmwareStable(); });
    // `firmwareRevisions` is first filled in `ToggleDevSettings`, so this shows "None".
    ChooseFirmware(0);
    DeviceFlasher::ShowProgress(*updateFirmwareProgressText);
}

// `Initialize` needs both: `BackgroundHandler` from the bundle, and `FeatureManager` less visibly,
// through its `Instance` in `ConfigureToggle`.
std::optional<Common::ManagerTypes> DevelopmentSettings::DependencyTypes() const {
    return Common::DependsOn<FeatureManager, BackgroundHandler>();
}

void DevelopmentSettings::SetDevSettingsState() {
    auto mode = FeatureManager::Instance->ActiveMode();
    // Compares by the order of the enumerators, so a new mode changes the result depending on
    // where it is inserted.
    if (mode <= Mode::Daily)
        MakeDevButtonVisible(true);
    if (mode != Mode::Release || !devSettingsButton)
        return;
    // The button is not a child of this object but stands on a separate canvas, so it has to be
    // removed separately.
    devSettingsButton->GetObject().Destroy();
    GetObject().SetActive(false); // without its button, nobody can open the panel
}

void DevelopmentSettings::MakeDevButtonVisible(bool visible) {
    devButtonVisible = visible;
    auto& button = devSettingsButton->GetObject();
    // Only the color and the caption change. The object stays active, because it must still
    // receive the pointer events that start the long press.
    button.Get<Image>().SetColor(visible ? Color{} : Color{0, 0, 0, 0});
    button.Child(0).SetActive(visible);
}

void DevelopmentSettings::DevButtonDown() {
    // Ends a wait that is still running, so that at most one routine can open the panel.
    StopRoutine(devButtonDownRoutine);
    if (!devButtonVisible)
        devButtonDownRoutine = StartRoutine(OpenAfterLongPress(this));
}

// Opens the panel only if the pointer stays down for `LongPressTime`, because `IPointerUp` stops
// the routine before that. The reference is passed by value, so the coroutine holds its own copy
// during the wait.
Routine DevelopmentSettings::OpenAfterLongPress(Ref<DevelopmentSettings> settings) {
    co_await Seconds(CanvasLinks::Current().LongPressTime);
    settings->canvas->SetEnabled(true);
}

void DevelopmentSettings::ShowFeatures() {
    int feature = 0;
    // Matches rows to features by position alone: the first row gets feature 0, the second feature
    // 1. The column must therefore list them in the order of the enumerators.
    for (auto row : features->FindAllInChildren<FeatureToggle>())
        row->ConfigureToggle(static_cast<Feature>(feature++));
}

void DevelopmentSettings::ToggleDevSettings() {
    canvas->SetEnabled(!canvas->IsEnabled());
    if (!canvas->IsEnabled())
        return;
    // The features may have been switched elsewhere while the panel was closed, so the toggles are
    // read again on opening.
    ShowFeatures();
    if (auto catalogue = DeviceFirmwareManager::Instance.Get())
        firmwareRevisions = catalogue->AvailableFirmwareRevisions();
    // The new list can be shorter than the last one, so the old index may no longer fit.
    ChooseFirmware(0);
}

void DevelopmentSettings::ChooseFirmware(std::size_t index) {
    // An index past the end becomes 0. With three revisions and the last one selected, the next
    // press passes 3 and returns to the first.
    selectedFirmware = index < firmwareRevisions.size() ? index : 0;
    firmwareText->SetText(firmwareRevisions.empty() ? "None" : firmwareRevisions[selectedFirmware]);
}

void DevelopmentSettings::PopulateHardwareInfo(const Voxa::VoxaDeviceInfo* deviceInfo) {
    HardwareInfo::Fill(*HardwareInfoContainer, deviceInfo);
}

void DevelopmentSettings::UpdateCultureInfo(const Culture& culture) {
    CultureInfo->SetText("Culture info:\n" + culture.language + " " + culture.displayName);
}

// Throws for a text that does not parse, so a key with a wrong caption fails when it is pressed
// instead of setting a wrong value.
static double NumberOf(const std::string& text) {
    if (auto number = ParseNumber(text))
        return *number;
    throw std::invalid_argument("\"" + text + "\" is no number.");
}

void DevelopmentSettings::SetTargetFrameRate(const Text& target) {
    Screen::Current().targetFrameRate = static_cast<float>(NumberOf(target.GetText()));
}

void DevelopmentSettings::SetTimeScale(const Text& target) {
    auto& percent = target.GetText();
    // Cuts off the last character, which must be the percent sign, and turns the rest into a
    // factor: "50%" becomes 50 and then 0.5.
    Clock::Current().SetTimeScale(static_cast<float>(NumberOf(percent.substr(0, percent.size() - 1)) / 100));
}

void AddDeveloperTools(Common::ManagerFactories& factories) {
    factories.AddTemplate([](Object& parent) -> Object& { return parent.AddChild(DeveloperTools().Take()); });
}

} // namespace Programming
