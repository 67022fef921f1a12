#pragma once

#include "BehaviourBuilding.h"
#include "app/activities/UserSettings.h"
#include "app/blocks/ExecutionHighlighter.h"
#include "app/blocks/KinetraBlockOverlayHandler.h"
#include "app/pad/PlaySpace.h"
#include "app/pad/seasons/HolidaySpecials.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Button.h"
#include "foundation/ui/tweening/Tweener.h"

namespace Programming {
class ProjectHandle;
}

namespace Kinetra {

struct ActivityOptions {
    std::shared_ptr<Kinetra::Activity> Activity;
    std::optional<ActivityGroup> Group; // from which it was opened
};

// The screen has gone.
struct ActivityExitEventArgs : EventArgs {};

// A disc that grows around its words for a moment.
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
    Engine::Ref<Engine::Button> playCanvasButton, codeCanvasButton; // to get there
    Engine::Ref<Engine::Button> editButton, endEditingButton;
    Engine::Ref<ComingSoonAnimation> codingCanvasComingSoon;
    Engine::Ref<Engine::Object> decorations;               // above the pad
    std::vector<Engine::Ref<Engine::Object>> buttonPlaces; // while it plays, on whatever day

    // Today's decoration, if there is one, has a button that starts and stops it.
    void AddHolidaySpecial();
    // It stops when the button comes or goes.
    void ShowHolidayToggle(bool visible);

private:
    void Decorate(bool on);

    Engine::Ref<HolidaySpecial> holidaySpecial;
    Engine::Ref<Engine::Button> holidayToggle;
    bool isDecorated = false;
};

// One activity: its program on the code canvas, its pad on the play canvas. Decides which of them is seen, and when the
// program runs, is saved and ends.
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
    void StopProgram();
    void ResetExecution();
    void SaveSteps();
    void ShowButtons();
    void PauseChanged(bool paused) override;
    // Dialogs of the system take the focus only.
    void FocusChanged(bool focused) override { PauseChanged(!focused); }
    void GoBack();
    void RestArrow();
    void Leave();
    void Disposing() override;

    // Its program runs all the time, but never where nobody could reach the pad or a button to stop it.
    bool IsPadPlayed() const { return canvas == Canvas::Play && !isEditModeActive && !areHubsShown && !IsLeaving(); }
    bool IsControllerEditingAllowed() const { return canvas == Canvas::Play && metaData.IsControllerEditingAllowed; }

    std::shared_ptr<Activity> activity;
    std::optional<ActivityGroup> group;
    Engine::Ref<Programming::QBEBridge> programs;
    SettingsProvider& settings;
    Common::NotificationPresenter& notifications;
    KinetraBlockOverlayHandler blockOverlays;
    ExecutionHighlighter highlights;

    ActivityMetaData metaData; // as it was when the screen opened
    Canvas canvas = Canvas::Code;
    std::shared_ptr<Programming::ProjectHandle> project;
    Engine::Ref<WidgetsProjectHandle> pad; // saves and closes the project, too
    Engine::Ref<PlaySpaceControl> playSpace;
    Engine::Ref<BehaviourBuildingControl> behaviourBuildingControl; // from the first look at the code canvas on
    bool isRunning = false, isEditModeActive = false, isInCompositeBlock = false, isLibraryOpen = false;
    bool areHubsShown = false; // above the screen
    double arrowRestEnd = 0;
    std::optional<float> secondsSinceStep; // that changed the program and is not saved yet
};

void AddActivityScreen(AgentTable& agents, Programming::QBEBridge& programs, SettingsProvider& settings,
                       Common::NotificationPresenter& notifications);

} // namespace Kinetra
