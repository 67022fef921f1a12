#pragma once

#include "Section.h"
#include "app/agents/AgentTable.h"

namespace Kinetra {

struct SettingsClosedEventArgs : EventArgs {};

// Events that hide the list of sections, and show the list again. A page that needs the space of the list sends the
// first event when it opens, and the second event when it closes.
struct CollapseSidebarEventArgs : EventArgs {};
struct ExpandSidebarEventArgs : EventArgs {};

// An entry in the list of sections.
class SectionSelector final : public Common::Kit::SinkingButton {
public:
    Engine::Ref<Engine::Image> icon;
    Engine::Ref<Engine::Text> header;
    Engine::Ref<Engine::Graphic> edge;

    // Changes the colors of the entry. While the entry is selected, it can't be pressed.
    void SetSelected(bool selected);

private:
    Tweening::Vector3Tweener tweener;
};

// Shows the app's version. From the third tap on, it also shows the revision.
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
    Engine::Ref<Engine::Object> panel, content; // sections are children of `content`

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

// Shows the list of sections, and the selected section beside it. Each section is created again when it is selected.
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

// Adds the settings screen to the table, with all its sections and pages.
void AddSettings(AgentTable& agents, const SettingsServices& services, bool isChina);

} // namespace Kinetra
