#pragma once

#include "FeatureToggle.h"
#include "devicesdk/protocol/HubRecords.h"
#include "engine/services/Culture.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Button.h"
#include "foundation/managers/AppManagers.h"

namespace Programming {

// The panel for developers: features, logging, the connected hub and its firmware, the frame rate and the speed of
// time. The button that opens it is visible in the modes `Development` and `Daily`. In `Demo` it is invisible and needs
// a long press. In `Release` there is none.
class DevelopmentSettings final : public Engine::Component, public Common::IManager {
public:
    static Engine::Ref<DevelopmentSettings> Instance;

    Engine::Ref<Engine::Canvas> canvas;
    Engine::Ref<Engine::Button> devSettingsButton, closeButton, firmwareDropdown, selectedButton, latestButton,
        stableButton;
    Engine::Ref<Engine::Text> CultureInfo, firmwareText, updateFirmwareProgressText;
    Engine::Ref<Engine::Object> features, HardwareInfoContainer;
    Engine::Ref<Engine::Toggle> ToggleVerbose, ToggleCanvasBackground;
    std::vector<Engine::Ref<Engine::Text>> frameRates, timeScales; // labels of the buttons for these values

    void Initialize(const Common::ManagerBundle* managers) override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override;

    // Shows, hides or removes the button that opens this panel, depending on `FeatureManager::ActiveMode`.
    void SetDevSettingsState();
    void PopulateHardwareInfo(const Voxa::VoxaDeviceInfo* deviceInfo); // null if there is no hub
    void UpdateCultureInfo(const Engine::Culture& culture);

    void ToggleDevSettings();

    // Set the frame rate or the speed of time. `target` is the label of the button that was pressed. Its text is the
    // new value, such as "30" or "50%".
    static void SetTargetFrameRate(const Engine::Text& target);
    static void SetTimeScale(const Engine::Text& target);

private:
    void MakeDevButtonVisible(bool visible);
    void DevButtonDown();
    static Engine::Routine OpenAfterLongPress(Engine::Ref<DevelopmentSettings> settings);
    void ShowFeatures();
    void ChooseFirmware(std::size_t index);

    bool devButtonVisible = false;
    Engine::RoutineHandle devButtonDownRoutine;
    std::vector<std::string> firmwareRevisions;
    std::size_t selectedFirmware = 0;
};

// Adds the managers that show this panel, the versions of the build, and the frame counter. Call this before the
// managers are started.
void AddDeveloperTools(Common::ManagerFactories& factories);

} // namespace Programming
