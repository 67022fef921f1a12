#pragma once

#include "Section.h"

namespace Kinetra {

class DevOptionsPresentation final : public Presentation {
public:
    Engine::Ref<Engine::ScrollView> scrollRect;

    struct Switch {
        std::string name;
        bool isOn;
        std::function<void(bool)> changed;
    };
    // Adds a row with one or several switches.
    void AddRow(const std::string& name, std::vector<Switch> switches);
};
Engine::Node DevOptionsTemplate(DevOptionsPresentation& view);

// Shows switches for developers, and three more switches for each ready-made activity.
class DevOptionsControl final : public Control<DevOptionsPresentation> {
public:
    explicit DevOptionsControl(const SettingsServices& newServices) : services(newServices) {}
    void Start() override;

private:
    SettingsServices services;
};

} // namespace Kinetra
