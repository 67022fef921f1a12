#pragma once

#include "BehaviourBuilding.h"
#include "app/activities/UserSettings.h"
#include "app/blocks/ExecutionHighlighter.h"
#include "app/blocks/KinetraBlockOverlayHandler.h"
#include "app/pad/PlaySpace.h"
#include "app/pad/seasons/HolidaySpecials.h"
#include "engine/scene/World.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Button.h"
#include "foundation/ui/tweening/Tweener.h"

namespace Programming {
class ProjectHandle;
}

namespace Kinetra {

struct ActivityOptions {
    std::shared_ptr<Kinetra::Activity> Activity;
    std::optional<ActivityGroup> Group; // the group in which the user chose the activity
};

struct ActivityExitEventArgs : EventArgs {};

// Animates the button that replaces `codeCanvasButton` if the code canvas is not available yet. A tap widens the button
// for a moment to show the text "Coming soon".
class ComingSoonAnimation final : public Engine::Component {
public:
    Engine::Ref<Engine::Button> button;
    Engine::Ref<Engine::Text> words;

    void Created() override;

private:
    void Grow(float from, float to, std::function<void()> onComplete);

    Tweening::FloatTweener tweener;
};

class ActivityPresentation final : public Presentation {
public:
    Engine::Ref<Engine::Object> tools, connectionCenterButtonGroup;
    Engine::Ref<Engine::Button> backButton, startButton, stopButton, restartButton;
    Engine::Ref<Engine::Button> playCanvasButton, codeCanvasButton;
    Engine::Ref<Engine::Button> editButton, endEditingButton;
    Engine::Ref<ComingSoonAnimation> codingCanvasComingSoon;
    Engine::Ref<Engine::Object> decorations; // contains the holiday decoration, in front of the pad
    // The areas in which buttons can appear while the pad is played. Users cannot place widgets there.
    std::vector<Engine::Ref<Engine::Object>> buttonPlaces;

    // Adds today's holiday decoration, if there is one, and the button that starts and stops it.
    void AddHolidaySpecial();
    // Shows or hides the button of the decoration. Hiding the button also stops the decoration, because the user could
    // not stop it without the button.
    void ShowHolidayToggle(bool visible);

private:
    void Decorate(bool on);

    Engine::Ref<HolidaySpecial> holidaySpecial;
    Engine::Ref<Engine::Button> holidayToggle;
    bool isDecorated = false;
};

// The screen of an open activity, with its program on the code canvas and its control pad on the play canvas. Decides
// which canvas is visible, and when the program runs, stops and is saved.
class ActivityControl final : public Control<ActivityPresentation, ActivityOptions> {
public:
    ActivityControl(ActivityOptions options, Programming::QBEBridge& newPrograms, SettingsProvider& newSettings,
                    Common::NotificationPresenter& newNotifications,
                    std::shared_ptr<KinetraParameterLookProvider> looks)
        : activity(std::move(options.Activity)),
          group(std::move(options.Group)),
          programs(newPrograms),
          settings(newSettings),
          notifications(newNotifications),
          blockOverlays(std::move(looks)) {}

    void Start() override;
    void Update() override;

private:
    using Canvas = ActivityMetaData::Canvas;

    void ListenToView();
    void ListenToPrograms();
    void OpenActivity();
    void HandleProjectClosed();
    void TellWhatHardwareIsNeeded();
    void GiveUp();

    void Enter(Canvas newCanvas);
    void SetEditMode(bool on);
    void StartProgram();
    void RestStartButton();
    void StopProgram();
    void ResetExecution();
    void StartPad();
    void SaveSteps();
    void ShowButtons();
    void PauseChanged(bool paused) override;
    void FocusChanged(bool focused) override;
    void GoBack();
    void RestArrow();
    void Leave();
    void Disposing() override;

    // Returns whether the user can play with the control pad. This is false while a panel of the connection center
    // covers the pad, because the user could not reach a button to stop the program. It is also false while the app is
    // paused or has lost the focus, because a hub may connect then, and motors must not run unattended.
    bool IsPadPlayed() const {
        return canvas == Canvas::Play && !isEditModeActive && !areHubsShown && !IsLeaving() &&
               Engine::World::Current().IsInUse();
    }
    bool IsControllerEditingAllowed() const { return canvas == Canvas::Play && metaData.IsControllerEditingAllowed; }

    std::shared_ptr<Activity> activity;
    std::optional<ActivityGroup> group;
    Engine::Ref<Programming::QBEBridge> programs;
    SettingsProvider& settings;
    Common::NotificationPresenter& notifications;
    KinetraBlockOverlayHandler blockOverlays;
    ExecutionHighlighter highlights;

    ActivityMetaData metaData; // loaded when the screen opened; only `EntryCanvas` is kept up to date
    Canvas canvas = Canvas::Code;
    std::shared_ptr<Programming::ProjectHandle> project;
    Engine::Ref<WidgetsProjectHandle> pad; // its `Save` and `Close` include the program
    Engine::Ref<PlaySpaceControl> playSpace;
    Engine::Ref<BehaviourBuildingControl> behaviourBuildingControl; // created when the code canvas is first shown
    bool isRunning = false, isEditModeActive = false, isInCompositeBlock = false, isLibraryOpen = false;
    bool areHubsShown = false; // whether a panel of the connection center is open, such as the list of hubs
    double arrowRestEnd = 0, startRestEnd = 0;
    double stoppedAt = -1; // when the user has last tapped "stop", and in which frame
    std::int64_t stoppedFrame = -10;
    std::optional<float> sensorWait; // how many seconds the program of the pad still waits for its sensors, or null
    std::optional<float> secondsSinceStep; // since the last change of the program; null if nothing has to be saved
};

void AddActivityScreen(AgentTable& agents, Programming::QBEBridge& programs, SettingsProvider& settings,
                       Common::NotificationPresenter& notifications);

} // namespace Kinetra
