#pragma once

#include "FeatureToggle.h"
#include "devicesdk/protocol/HubRecords.h"
#include "engine/services/Culture.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Button.h"
#include "foundation/managers/AppManagers.h"

namespace Programming {

// The developers' panel: features, logging, the connected hub and its firmware, how fast the app runs. Its button is
// seen in early modes of the app; in a demonstration it has to be held, and in a release there is none.
class DevelopmentSettings final : public Engine::Component, public Common::IManager {
public:
    static Engine::Ref<DevelopmentSettings> Instance;

    Engine::Ref<Engine::Canvas> canvas;
    Engine::Ref<Engine::Button> devSettingsButton, closeButton, firmwareDropdown, selectedButton, latestButton,
        stableButton;
    Engine::Ref<Engine::Text> CultureInfo, firmwareText, updateFirmwareProgressText;
    Engine::Ref<Engine::Object> features, HardwareInfoContainer;
    Engine::Ref<Engine::Toggle> ToggleVerbose, ToggleCanvasBackground;
    std::vector<Engine::Ref<Engine::Text>> frameRates, timeScales; // each on a button

    void Initialize(const Common::ManagerBundle* managers) override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override;

    // For the facade: once at the end of its start, and whenever something of this changes.
    void SetDevSettingsState();
    void PopulateHardwareInfo(const Voxa::VoxaDeviceInfo* deviceInfo); // none without a hub
    void UpdateCultureInfo(const Engine::Culture& culture);

    void ToggleDevSettings();

    // Both take a number that somebody can read; a scale ends with a percent sign.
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

// What developers see: this panel, the build's versions and the frame counter. For whoever starts the managers.
void AddDeveloperTools(Common::ManagerFactories& factories);

} // namespace Programming
