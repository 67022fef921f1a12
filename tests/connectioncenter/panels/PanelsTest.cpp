/*
 * Puts the panels of the connection center on a simulated touch screen and checks what they show
 * and which requests they raise. `Handler` and `Lookup` stand in for the connection side: the
 * tests fill in hubs and numbers, fire the events by hand and read back the order that the list
 * stores. Requests from the presenter are merely recorded, so no hub changes its state unless a
 * test does it. Touches go to places on the screen, which is why positions are often taken before
 * rows move and used afterwards.
 */
#include "connectioncenter/panels/DeviceOverviewPresenter.h"
#include "connectioncenter/panels/DeviceSprites.h"
#include "connectioncenter/panels/SmallPanels.h"
#include "engine/services/Storage.h"
#include "tests/devicesdk/FakeVoxaDevice.h"
#include "tests/engine/FixedWidthShaper.h"
#include "tests/engine/PlainPictureCodec.h"
#include "tests/engine/ui/TouchStage.h"

#include <gmock/gmock.h>

using namespace Connection;
using testing::ElementsAre;
using testing::IsEmpty;
using Voxa::DeviceState;

namespace {

// Keeps the numbers in a plain map from address to id that tests may edit directly. Such an edit
// notifies nobody, so a test that has a list open calls `OnNewAddress` afterwards.
struct Lookup : Voxa::IDeviceAddressLookup {
    std::map<int, std::string> order;

    // Looks up without handing out a number, so a hub has one just when a test put it into
    // `order`.
    std::optional<int> TryGetAddressForVoxaDevice(Voxa::IVoxaDevice& device) override {
        return TryLookupDeviceAddress(device);
    }
    std::optional<int> TryLookupDeviceAddress(const Voxa::IVoxaDevice& device) const override {
        for (auto& [address, id] : order)
            if (id == device.DeviceID())
                return address;
        return std::nullopt;
    }
    std::shared_ptr<Voxa::IVoxaDevice> GetVoxaDeviceForAddress(int) const override { return nullptr; }
    std::vector<std::string> AllKnownDeviceIds() const override { return {}; }
    // The list calls this after a row was dragged, and the tests then compare `order`.
    void SetVoxaDeviceOrder(const std::map<int, std::string>& newOrder) override { order = newOrder; }
    void RemoveDevices(std::span<const std::string>) override {}
    void SetMaxAllowedDevices(int) override {}
    int GetMaxAllowedDevices() const override { return 4; }
};

// Reports the hubs in `devices` and ignores the requests. A hub added there is noticed when the
// list is activated or when a test fires `OnDeviceFound`.
struct Handler : IConnectionHandler {
    std::vector<DevicePtr> devices;
    Lookup lookup;

    void StartScanning() override {}
    void ContinueScanning() override {}
    void StopScanning() override {}
    bool GetIsScanning() const override { return true; }
    void RequestConnectToDevice(DevicePtr, std::function<void(bool)>) override {}
    void RequestDisconnectFromDevice(DevicePtr, std::function<void(bool)>) override {}
    std::vector<DevicePtr> GetAllKnownVoxaDevices() const override { return devices; }
    bool GetShouldAutoConnect() const override { return false; }
    bool IsNext(const Voxa::IVoxaDevice&, bool) const override { return false; }
    Voxa::IDeviceAddressLookup& GetDeviceAddressLookup() override { return lookup; }
    void MoveHubsUp() override {}
    // The panels must get along without the device manager. Throwing makes a test fail if one of
    // them asks for it.
    Voxa::IVoxaDeviceManager& VoxaSDK() override { throw std::logic_error("There is no hub."); }
};

// Reads every picture as a white square, because `PlainPictureCodec` cannot read the packaged ones.
struct AnyPictures : PlainPictureCodec {
    // The size does not depend on the data, so layouts with pictures are the same for each of
    // them.
    std::optional<Engine::Vector2> SizeOf(std::string_view) override { return Engine::Vector2{66, 66}; }
};

// Holds the stage for the panels, with the presenter connected to a list of requests, and helpers
// that find rows by name and touch them.
class Panels : public TouchStage {
protected:
    // Has to stay the first member: the texts and sprites below are constructed after the package
    // is in place and destroyed before it is taken away.
    struct Package {
        Package() { Engine::Storage::SetCurrent({std::make_shared<Engine::FolderPackage>(ASSETS), "", ""}); }
        ~Package() { Engine::Storage::SetCurrent({}); }
    } package;
    AnyPictures pictures;
    FixedWidthShaper shaper;
    Common::PackagedTexts texts;
    std::shared_ptr<DeviceSpriteProvider> sprites = std::make_shared<DeviceSpriteProvider>();
    Handler handler;
    std::shared_ptr<DeviceOverviewPresenter> presenter = Engine::Make<DeviceOverviewPresenter>(texts, sprites);
    std::vector<std::string> requests;

    Panels() {
        // The tests touch fixed places and count on how many rows fit, so the screen size must not
        // vary. The destructor resets it for other tests.
        Engine::Screen::Current().size = {1280, 800};
        texts.SetLanguage("de-DE");
        presenter->RequestConnectToDevice.Add([this](auto& hub) { requests.push_back("connect " + hub->DeviceID()); });
        presenter->RequestDisconnectFromDevice.Add(
            [this](auto& hub) { requests.push_back("disconnect " + hub->DeviceID()); });
    }
    ~Panels() override { Engine::Screen::Current() = {}; }

    // The returned reference stays valid because `handler.devices` shares ownership of the hub.
    // Name and id are equal, so rows and requests can be compared by the same word.
    FakeVoxaDevice& NewHub(const std::string& id, DeviceState state) {
        auto hub = std::make_shared<FakeVoxaDevice>();
        hub->id = hub->name = id;
        hub->state = state;
        handler.devices.push_back(hub);
        return *hub;
    }
    // Returns the rows of the list from top to bottom, such as "02 two": the hub's number, if it is shown, and its
    // name.
    std::vector<std::string> Rows() {
        std::vector<std::string> rows;
        // Relies on `FindAll` returning the rows in the order in which they stand in the list.
        for (auto view : world.FindAll<DeviceView>())
            rows.push_back((view->badge->IsActive() ? view->number->GetText() + " " : "") + view->name->GetText());
        return rows;
    }
    // Matches the shown name, not the id. Since rows move and may be replaced, the tests ask again
    // after a change.
    DeviceView& Row(std::string_view name) {
        for (auto view : world.FindAll<DeviceView>())
            if (view->name->GetText() == name)
                return *view;
        throw std::logic_error("no such row");
    }
    static Vector2 PlaceOf(const Engine::Component& part) { return part.GetObject().Rect().WorldArea().Center(); }
    void Drag(Vector2 from, Vector2 way) {
        Down(from);
        // Moves in ten equal steps, as a finger would: a way of 130 arrives as 13, 26 and so on up
        // to 130. A single jump would not show whether the row follows.
        for (int i = 1; i <= 10; ++i)
            Move(from + way * (0.1f * static_cast<float>(i)));
        Up(from + way);
        // Leaves time for a row to slide into its final place before the test looks.
        Frames(30);
    }
};

// Opens four panels at once and calls their less usual functions. Running 200 frames afterwards
// shows that their animations get through without an exception.
TEST_F(Panels, OpenWithoutAFault) {
    auto factories = MakeViewFactories(texts);
    factories.AutoConnect()->ConnectFailed();
    factories.PermissionPriming()->ShowMoreInfo();
    factories.PreFirmwareUpgradeCheck()->SetSprites(sprites->GetSprite(Voxa::DeviceType::Hub65, false),
                                                    sprites->GetSprite(Voxa::DeviceType::Hub65, true));
    factories.FirmwareUpgrade()->UpdateFirmwareProgress(0.999f);
    Frames(200);
    // 0.999 must be shown as 100%, not cut down to 99%.
    EXPECT_EQ(world.Find<FirmwareUpgradeView>()->text->GetText(), "100%");
}

// The callback normally waits for the end of the animation. It must come at once when the view is
// hidden meanwhile, or when it is hidden already, since whoever waits for it could not go on
// otherwise.
TEST_F(Panels, NobodyWaitsForAnAnimationThatNobodySees) {
    auto view = MakeViewFactories(texts).AutoConnect();
    int done = 0;
    view->ConnectSucceeded([&] { ++done; });
    Frames(10);
    EXPECT_EQ(done, 0);
    view->HideImmediate();
    EXPECT_EQ(done, 1);
    view->ConnectSucceeded([&] { ++done; });
    EXPECT_EQ(done, 2);
}

// A hub that does not answer fails and is tried again a moment later, over and over.
TEST_F(Panels, TheAdviceAfterAFailureCanBeRead) {
    auto& view = static_cast<AutoConnectView&>(*MakeViewFactories(texts).AutoConnect());
    // The next attempt starts 5 frames after the failure, too soon to have read the advice, so the
    // advice has to stay during that attempt. The second round makes sure that this also holds for
    // a repeated failure.
    for (int attempt = 0; attempt < 2; ++attempt) {
        view.ConnectFailed();
        Frames(5);
        view.Connecting();
        Frames(150);
        EXPECT_TRUE(view.error->IsActive());
    }
    // This time the advice has been visible for 150 frames before the next attempt, so that
    // attempt may remove it.
    view.ConnectFailed();
    Frames(150); // the user turns the hub off and on
    view.Connecting();
    EXPECT_FALSE(view.error->IsActive());
}

// A view that is fading out must still catch taps, or a second tap on it would hit whatever lies
// below. Once it is hidden at once, or has gone completely, taps must pass again.
TEST_F(Panels, TakeTheTapsUntilTheyHaveGone) {
    Vector2 middle{640, 400};
    int taps = 0, completions = 0;
    // Fills the whole screen below the views, so `taps` counts each touch that gets past them.
    NewSurface("Below", {0, 0, 1280, 800}).Add<Engine::Button>().Clicked.Add([&] { ++taps; });
    auto complete = [&] { ++completions; };
    auto factories = MakeViewFactories(texts);
    for (auto& make : std::vector<std::function<IConnectionCenterView*()>>{
             factories.AutoConnect, factories.PermissionPriming, factories.PreFirmwareUpgradeCheck,
             factories.FirmwareUpgrade}) {
        Engine::Ref view = make();
        view->Show({});
        view->Hide({});
        // Cuts the closing short, so the tap reaches the button right away and proves that the
        // button works.
        view->HideImmediate();
        Tap(middle);
        EXPECT_EQ(taps, 1);
        taps = completions = 0;
        for (int i = 0; i < 3; ++i) {
            view->Show(complete); // from the second round on, the view is still closing
            EXPECT_TRUE(view->IsActive());
            Frames(20);
            Tap(middle);
            view->Hide(complete);
            // The view already counts as inactive here although it is still visible, and the tap 5
            // frames later must not get through.
            EXPECT_FALSE(view->IsActive());
            Frames(5);
            Tap(middle);
        }
        view->Destroy();
        // Even a destroyed view catches taps while it fades: after 2 frames the button gets none,
        // after 10 more it gets one.
        Frames(2);
        Tap(middle);
        EXPECT_EQ(taps, 0);
        Frames(10);
        Tap(middle);
        EXPECT_EQ(std::exchange(taps, 0), 1);
        // Three rounds with one callback for `Show` and one for `Hide` make 6. Reopening a view
        // that is still closing must neither lose nor repeat a callback.
        EXPECT_EQ(completions, 6);
        // The `Ref` must have noticed that its object is gone.
        EXPECT_FALSE(view);
    }
}

// Opens the list three times, the first two times closing it after 5 frames, in the middle of its
// animation. Leftovers of those rounds would show up as a second row.
TEST_F(Panels, TheListOpensAgainWhileItStillGoes) {
    NewHub("near", DeviceState::DisconnectedAdvertising);
    for (int i = 0; i < 3; ++i) {
        presenter->Activate(handler);
        Frames(i < 2 ? 5 : 60);
        if (i < 2)
            presenter->Deactivate();
    }
    EXPECT_THAT(Rows(), ElementsAre("near"));
    // Both places are taken while the list is open, because the second tap follows when it is
    // already closing and must not connect the hub.
    auto cross = PlaceOf(*world.Find<DeviceOverviewView>()->closeButton), row = PlaceOf(*Row("near").background);
    Tap(cross);
    EXPECT_FALSE(presenter->IsShowing());
    Tap(row);
    EXPECT_THAT(requests, IsEmpty());
}

TEST_F(Panels, HubsWithANumberStandOnTopAndAreReordered) {
    NewHub("near", DeviceState::DisconnectedAdvertising);
    NewHub("two", DeviceState::InterrogationFinished);
    NewHub("one", DeviceState::InterrogationFinished);
    NewHub("away", DeviceState::DisconnectedNotAdvertising);
    // Addresses count from 0, the rows from 1 with two digits, so "one" appears as "01 one". The
    // hub "away" has no number and does not advertise, and therefore gets no row.
    handler.lookup.order = {{0, "one"}, {1, "two"}};
    presenter->Activate(handler);
    Frames(60);
    EXPECT_THAT(Rows(), ElementsAre("01 one", "02 two", "near"));
    // Positive y points up, so this carries the second row over the first.
    Drag(PlaceOf(*Row("two").grip), {0, 130});
    EXPECT_THAT(Rows(), ElementsAre("01 two", "02 one", "near"));
    // The new order must be written back to the lookup, not just shown.
    EXPECT_EQ(handler.lookup.order, (std::map<int, std::string>{{0, "two"}, {1, "one"}}));
    EXPECT_THAT(requests, IsEmpty());

    presenter->Deactivate();
    Frames(20);
    EXPECT_THAT(Rows(), IsEmpty());
    handler.OnDeviceFound(handler.devices[0]); // a hub that is found while the list is closed must not get a second row
    presenter->Activate(handler);
    Frames(60);
    EXPECT_THAT(Rows(), ElementsAre("01 two", "02 one", "near"));
}

// A found hub goes straight to the place of its number: "four" is not connected, but as it has
// address 3 it stands above "near", which was there first.
TEST_F(Panels, AHubThatComesWhileTheListIsOpenStandsWhereItsNumberSays) {
    NewHub("near", DeviceState::DisconnectedAdvertising);
    NewHub("two", DeviceState::InterrogationFinished);
    handler.lookup.order = {{1, "two"}};
    presenter->Activate(handler);
    Frames(60);
    NewHub("four", DeviceState::DisconnectedAdvertising);
    handler.lookup.order[3] = "four";
    handler.OnDeviceFound(handler.devices.back());
    EXPECT_THAT(Rows(), ElementsAre("02 two", "04 four", "near"));

    // The order must still be right if the numbers of hubs change while the user drags a row.
    Frames(30);
    auto grip = PlaceOf(*Row("four").grip);
    Down(grip);
    for (float up : {10.0f, 20.0f, 30.0f})
        Move(grip + Vector2{0, up});
    // Announces new numbers in the middle of the drag. The drop then counts the numbered rows
    // afresh, so 02 and 04 become 01 and 02. A move by 30 is too short to swap them.
    handler.lookup.OnNewAddress();
    Up(grip + Vector2{0, 30});
    Frames(30);
    EXPECT_THAT(Rows(), ElementsAre("01 two", "02 four", "near"));

    // If the dragged hub loses its number to another hub, its row must end up below the numbered hubs.
    grip = PlaceOf(*Row("two").grip);
    Down(grip);
    for (float down : {10.0f, 20.0f, 30.0f})
        Move(grip - Vector2{0, down});
    // While the finger holds "two", its address 1 goes to "four" and "near" enters at 0. The drop
    // must not give the number back to "two".
    handler.lookup.order = {{0, "near"}, {1, "four"}};
    handler.lookup.OnNewAddress();
    Up(grip - Vector2{0, 30});
    Frames(30);
    EXPECT_THAT(Rows(), ElementsAre("01 near", "02 four", "two"));
}

// New rows must not disturb a drag. The finger holds "two" over the place of "one", so "one" has
// moved down and a gap is open on top.
TEST_F(Panels, ADraggedHubDropsUnderTheFingerThoughAnotherHubWasJustFound) {
    NewHub("one", DeviceState::InterrogationFinished);
    NewHub("two", DeviceState::InterrogationFinished);
    handler.lookup.order = {{0, "one"}, {1, "two"}};
    presenter->Activate(handler);
    Frames(60);
    auto from = PlaceOf(*Row("two").grip), to = PlaceOf(*Row("one").grip);
    Down(from);
    Move((from + to) * 0.5f);
    Move(to);
    NewHub("near", DeviceState::DisconnectedAdvertising);
    handler.OnDeviceFound(handler.devices.back());
    // Gives the list one frame to arrange the rows with "near" among them. For "far" below there
    // is no such frame, and the drop must be right nevertheless.
    Frames(1);
    EXPECT_EQ(PlaceOf(*Row("one").grip), from) << "the gap must stay under the finger";
    NewHub("far", DeviceState::DisconnectedAdvertising);
    handler.OnDeviceFound(handler.devices.back());
    Up(to); // in the same frame
    EXPECT_THAT(Rows(), ElementsAre("01 two", "02 one", "near", "far"));
}

TEST_F(Panels, ARowIsTappedToConnectAndSlidToSwitchOff) {
    auto& near = NewHub("near", DeviceState::DisconnectedAdvertising);
    NewHub("on", DeviceState::InterrogationFinished);
    presenter->Activate(handler);
    Frames(60);
    EXPECT_EQ(Row("near").firmware->GetText(), ""); // the version is only shown in debug builds
    Tap(PlaceOf(*Row("near").background));
    Tap(PlaceOf(*Row("on").background)); // ignored, because this hub is already connected
    EXPECT_THAT(requests, ElementsAre("connect near"));

    auto& row = Row("on");
    Drag(PlaceOf(*row.picture) + Vector2{100, 0}, {-60, 0}); // too short, so the row slides back
    EXPECT_EQ(row.Uncovered(), 0);
    Drag(PlaceOf(*row.picture) + Vector2{200, 0}, {-200, 0});
    // Once the slide is long enough the row stops at a fixed width, however far the finger went
    // on.
    EXPECT_EQ(row.Uncovered(), DeviceView::RemoveWidth);
    Tap(PlaceOf(*row.disconnectButton) + Vector2{20, 0});
    EXPECT_THAT(requests, ElementsAre("connect near", "disconnect on"));
    // A hub that is not connected has nothing to switch off, so its row does not slide.
    Drag(PlaceOf(*Row("near").background), {-200, 0});
    EXPECT_EQ(Row("near").Uncovered(), 0);

    // A hub in its bootloader cannot be renamed, only disconnected.
    near.bootLoader = true;
    near.state = DeviceState::InterrogationFinished;
    Row("near").OnUserUpdatedDeviceName("Rover");
    EXPECT_FALSE(Row("near").battery->IsActive());
    EXPECT_NE(Row("near").background->GetColor(), Row("on").background->GetColor());
    Drag(PlaceOf(*Row("near").background), {-200, 0});
    Tap(PlaceOf(*Row("near").disconnectButton) + Vector2{20, 0});
    EXPECT_THAT(requests, ElementsAre("connect near", "disconnect on", "disconnect near"));
    Row("on").OnUserUpdatedDeviceName("   ");
    // "Rover" was typed while the hub was in its bootloader and must not have reached it.
    EXPECT_EQ(near.name, "near");
}

TEST_F(Panels, QuickTapsConnectOneHubAndShowIt) {
    for (auto id : {"1", "2", "3", "4", "5", "6"})
        NewHub(id, DeviceState::DisconnectedAdvertising);
    // Plays the part of the connection center: the tapped hub gets number 0 immediately, so its
    // row jumps to the top while the user is still tapping.
    presenter->RequestConnectToDevice.Add([this](auto& hub) {
        handler.lookup.order = {{0, hub->DeviceID()}};
        handler.lookup.OnNewAddress();
    });
    presenter->Activate(handler);
    Frames(60);
    auto& list = *world.Find<DeviceOverviewView>()->list;
    // 0 is the lower end of the list, where row 6 stands.
    list.SetVerticalPosition(0);
    Frames(1);
    Vector2 place = PlaceOf(*Row("6").background);
    // Five taps come 10 frames apart at the same place. Just the first may count, as the others
    // hit rows that slid under the finger.
    for (int tap = 0; tap < 5; ++tap) {
        Tap(place); // from the second tap on, another hub is here
        Frames(10);
    }
    EXPECT_THAT(requests, ElementsAre("connect 6"));
    // The list has to scroll along with the row, which would otherwise be out of sight at the top.
    EXPECT_TRUE(list.Rect().WorldArea().Contains(PlaceOf(*Row("6").background)));

    // After this pause the list is quiet again and a tap is taken as meant for the row it hits.
    Frames(60);
    list.SetVerticalPosition(0.9f);
    Tap(PlaceOf(*Row("6").background));
    EXPECT_NEAR(list.VerticalPosition(), 0.9f, 0.01f) << "the row keeps its place, and must stay under the finger";
}

// The protection against taps on a row that has just moved must not last so long that a deliberate
// tap on another hub is ignored.
TEST_F(Panels, QuickTapsOnASecondHubConnectIt) {
    for (auto id : {"1", "2", "3", "4"})
        NewHub(id, DeviceState::DisconnectedAdvertising);
    presenter->RequestConnectToDevice.Add([this](auto& hub) {
        handler.lookup.order = {{0, hub->DeviceID()}};
        handler.lookup.OnNewAddress();
    });
    presenter->Activate(handler);
    struct Case {
        const char *first, *second;
        double seconds;
    };
    // After the tap on hub 3, hub 2 is in its place. A tap there could still be meant for hub 3.
    for (auto [first, second, seconds] : {Case{"2", "4", 0.8}, Case{"3", "2", 2.5}}) {
        SCOPED_TRACE(second);
        // Takes the numbers away again, so that each case starts from the rows 1, 2, 3, 4.
        handler.lookup.order.clear();
        handler.lookup.OnNewAddress();
        Frames(60);
        requests.clear();
        Tap(PlaceOf(*Row(first).background));
        // Taps every 18 frames until the second request arrives or the time is up. The comparison
        // below also fails if the first hub was requested twice.
        for (double begin = clock.Time(); clock.Time() < begin + seconds && requests.size() < 2;) {
            Frames(18);
            Tap(PlaceOf(*Row(second).background));
        }
        EXPECT_THAT(requests, ElementsAre(std::string("connect ") + first, std::string("connect ") + second));
    }
}

TEST_F(Panels, QuickTapsConnectAHubThoughTheListHasJustOpened) {
    NewHub("near", DeviceState::DisconnectedAdvertising);
    NewHub("one", DeviceState::InterrogationFinished);
    handler.lookup.order = {{0, "one"}};
    presenter->Activate(handler);
    for (int tap = 0; tap < 5; ++tap) {
        Frames(10);
        Tap(PlaceOf(*Row("near").background));
    }
    // Early taps may be ignored while the rows still settle, but one of the five has to get
    // through.
    EXPECT_THAT(requests, testing::Contains("connect near"));
}

TEST_F(Panels, TheRowsBelowAHubThatHasGoneMoveUp) {
    for (auto id : {"1", "2", "3", "4", "5"})
        NewHub(id, DeviceState::DisconnectedAdvertising);
    presenter->Activate(handler);
    Frames(60);
    auto& view = *world.Find<DeviceOverviewView>();
    EXPECT_TRUE(view.moreBelow->IsActive());
    Vector2 place = PlaceOf(*Row("2").background);
    // Hub 1 vanishes, so hub 3 moves to the place where hub 2 was. The tap comes 2 frames later
    // and was meant for hub 2, so it must connect nobody.
    static_cast<FakeVoxaDevice&>(*handler.devices[0]).state = DeviceState::DisconnectedNotAdvertising;
    view.RefreshRequested();
    Frames(2);
    Tap(place); // another hub is here now
    EXPECT_THAT(requests, IsEmpty());
    // Five rows are too many for the visible part of the list, four fit, so the hint has to go as
    // well.
    EXPECT_FALSE(view.moreBelow->IsActive()) << "all hubs are visible";
}

// An overridden state lasts across other news from the hub, such as its battery level, and ends
// when the hub reports a change of its own state.
TEST_F(Panels, ARowShowsAnotherStateUntilTheHubsOwnChanges) {
    auto& hub = NewHub("near", DeviceState::DisconnectedAdvertising);
    // Set before the list is activated, so it must be remembered until the row exists.
    presenter->OverrideState(handler.devices[0], DeviceState::Connecting);
    presenter->Activate(handler);
    Frames(60);
    hub.OnBatteryLevelPercentageUpdated(hub, 50);
    EXPECT_TRUE(Row("near").spinner->IsActive());
    hub.state = DeviceState::DisconnectedNotAdvertising;
    hub.OnDeviceStateUpdated(hub, DeviceState::DisconnectedAdvertising, hub.state);
    EXPECT_FALSE(Row("near").spinner->IsActive());
}

// A hub that disconnects can no longer take a new name. Editing has to end at once, the typed text
// is dropped, and the row and the hub both keep the old name.
TEST_F(Panels, AHubThatGoesWhileItsNameIsEditedKeepsIt) {
    auto& hub = NewHub("on", DeviceState::InterrogationFinished);
    presenter->Activate(handler);
    Frames(60);
    auto& row = Row("on");
    Tap(PlaceOf(*row.editButton));
    row.nameField->SetText("Rover");
    EXPECT_TRUE(row.nameField->IsEnabled());
    hub.state = DeviceState::DisconnectedNotAdvertising;
    hub.OnDeviceStateUpdated(hub, DeviceState::InterrogationFinished, hub.state);
    EXPECT_FALSE(row.nameField->IsEnabled());
    EXPECT_EQ(row.name->GetText(), "on");
    EXPECT_EQ(hub.name, "on");
}

TEST(HubNames, HaveNoSymbols) {
    // One validator serves all cases, since it remembers what came before. That makes their order
    // part of the test.
    Common::TextValidator validator;
    using enum Common::ValidationResult;
    struct Case {
        char16_t typed;
        Common::ValidationResult result;
    };
    // The mark 0x0301 needs a letter before it: it is accepted after 'A' and refused after the two
    // surrogates, which were not accepted themselves. Symbols outside the basic plane arrive as
    // such pairs of surrogates, so refusing either half keeps them out, while letters such as
    // 0x00DF and 0x4E2D pass.
    for (auto [typed, result] :
         {Case{'A', Success}, Case{0x0301, Success}, Case{0xD83D, IsSurrogate}, Case{0xDE00, IsSurrogate},
          Case{0x0301, IsIllegalNonSpacingMark}, Case{0x00DF, Success}, Case{0x2602, IsOtherSymbol},
          Case{0xFE0F, IsSymbolVariationSelector}, Case{'b', Success}, Case{0x4E2D, Success}})
        EXPECT_EQ(validator.ValidateChar(typed), result) << std::hex << int(typed);
}

} // namespace
