/*
 * Declares the parts of one section of the settings: the view with its widgets, the template that
 * receives this view, and the control that is made from the shared settings services.
 */
#pragma once

#include "Section.h"

namespace Kinetra {

// Detects a long press, which is a hidden way to clear the preferences and quit.
class LongPressButton final : public Common::Kit::SinkingButton {
public:
    static constexpr double LongPress = 5; // seconds

    bool IsLongPress() const;
    void PointerDown(Engine::Pointer& pointer) override;

private:
    double pressedAt = 0;
};

class PreferencesSectionPresentation final : public Presentation {
public:
    Engine::Ref<Engine::ScrollView> scrollRect;
    Engine::Ref<Engine::Button> defaultPaletteLevelButton;
    Engine::Ref<Engine::Text> defaultPaletteLevelButtonText;
    Engine::Ref<Engine::Image> defaultPaletteLevelIcon;
    Engine::Ref<Common::Kit::AnimatedToggle> bluetoothAutoConnectToggle, neverSleepTimeoutToggle;
    Engine::Ref<LongPressButton> deleteAllProjectsButton;

    void SetExpertiseLevel(Engine::SpritePtr icon, const std::string& name);
};
Engine::Node PreferencesSectionTemplate(PreferencesSectionPresentation& view);

class PreferencesSectionControl final : public Control<PreferencesSectionPresentation> {
public:
    explicit PreferencesSectionControl(const SettingsServices& newServices) : services(newServices) {}
    void Start() override;

private:
    void ShowExpertiseLevel();
    void AskForExpertiseLevel();
    void UpdateExpertiseLevel(int selectedIndex);
    void AskToDeleteAllProjects();
    void DeleteAllProjects();
    void AskToClearDataAndQuit();

    SettingsServices services;
    // These two references are bound from `services`, so they must stay declared after it, because
    // members are initialized in the order of their declaration. They refer to the objects
    // outside, not into the copied struct, which itself holds nothing but references.
    SettingsProvider& settings = services.settings;
    const Common::PackagedTexts& texts = services.texts;
};

} // namespace Kinetra
