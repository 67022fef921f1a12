#pragma once

#include "Section.h"
#include "app/agents/AgentTable.h"

namespace Kinetra {

struct SettingsClosedEventArgs : EventArgs {};

// Sent by a page that needs the room of the list of sections.
struct CollapseSidebarEventArgs : EventArgs {};
struct ExpandSidebarEventArgs : EventArgs {};

// An entry in the list of sections.
class SectionSelector final : public Common::Kit::SinkingButton {
public:
    Engine::Ref<Engine::Image> icon;
    Engine::Ref<Engine::Text> header;
    Engine::Ref<Engine::Graphic> edge;

    // The chosen one can't be pressed again.
    void SetSelected(bool selected);

private:
    Tweening::Vector3Tweener tweener;
};

// The app's version, and from the third tap on all of it.
class VersionLabel final : public Engine::Component, public Engine::IPointerDown {
public:
    void Enabled() override { Show(false); }
    void PointerDown(Engine::Pointer& pointer) override;

private:
    void Show(bool isDetailed);

    int tapCount = 0;
};

class SettingsPresentation final : public Presentation {
public:
    Engine::Ref<Engine::Button> backButton;
    Engine::Ref<Engine::ScrollView> list;
    Engine::Ref<Engine::Group> listGroup;
    Engine::Ref<Engine::Object> panel, content; // the sections lie in the latter

    Engine::Event<int> SelectionChanged;

    void AddSection(const char* icon, const std::string& headerKey);
    void SetSelection(int index);
    int Selection() const { return selection; }
    void ExpandSidebar() { Fold(1, 0.25f); }
    void CollapseSidebar() { Fold(0, 0.2f); }

private:
    void Fold(float target, float seconds);

    std::vector<Engine::Ref<SectionSelector>> selectors;
    int selection = -1;
    float expanded = 1;
    Tweening::FloatTweener tweener;
};
Engine::Node SettingsTemplate(SettingsPresentation& view);

// The list of sections, and the one that is chosen. Each is built anew whenever it is.
class SettingsControl final : public Control<SettingsPresentation> {
public:
    explicit SettingsControl(bool newIsChina) : isChina(newIsChina) {}

    void Start() override;
    Climb OnNotify(const EventPtr& event) override;

private:
    struct SectionRow;
    static const SectionRow sections[];

    template <class TSection>
    void CreateSection();

    bool isChina;
    std::vector<const SectionRow*> offered;
    Engine::Ref<AnyControl> activeSection;
};

// The screen with all its sections and pages.
void AddSettings(AgentTable& agents, const SettingsServices& services, bool isChina);

} // namespace Kinetra
