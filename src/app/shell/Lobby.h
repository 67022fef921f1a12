#pragma once

#include "FreeplayBrowser.h"
#include "ProductBrowser.h"

namespace Kinetra {

// A switch between "Play" and "Create", with the cards of the chosen side below it.
class LobbyPresentation final : public Presentation,
                                public Engine::IBeginDrag,
                                public Engine::IDrag,
                                public Engine::IEndDrag {
public:
    enum class Side { Play, Create };

    Engine::Ref<Engine::Object> content, slideArea, slide, slideContent;
    Engine::Ref<Engine::Image> backgroundPanel, marks, sliderImage;
    Engine::Ref<Engine::Button> productLobbyButton, freeplayLobbyButton, infoButton;

    Engine::Event<Side> SideChosen;

    void SwitchTo(Side side, bool isImmediate);

    void Created() override;
    // Reduces `speed` while the finger rests. Otherwise a drag that ends with a pause would count as a quick flick.
    void Update() override { speed *= 0.5f; }
    void BeginDrag(Engine::Pointer& pointer) override;
    void Drag(Engine::Pointer& pointer) override;
    void EndDrag(Engine::Pointer& pointer) override;

private:
    void Place(float newValue);
    void Paint(float progress);
    float ValueAt(const Engine::Pointer& pointer) const;

    float value = 0, color = 0; // 0 is Play, 1 is Create
    // Distance from the knob's left edge to the finger, in widths of the knob. Only set while dragging.
    std::optional<float> grip;
    float finger = 0;
    float speed = 0; // of the finger, in widths of the switch a second
    Tweening::FloatTweener tweener, colorTweener;
};
Engine::Node LobbyTemplate(LobbyPresentation& view);

class LobbyControl final : public Control<LobbyPresentation> {
public:
    void Start() override;
    Climb OnNotify(const EventPtr& event) override;

    void SetBrowser(LobbyPresentation::Side side, bool isImmediate);
    // True while the lobby or the browser of one side is closing.
    bool IsChanging() const { return IsLeaving() || !activeBrowser || activeBrowser->IsLeaving(); }

private:
    static Engine::Routine OfferSettings(LobbyControl* self);
    void CreateBrowser(LobbyPresentation::Side side);

    Engine::Ref<AnyControl> activeBrowser;
    std::optional<LobbyPresentation::Side> shownSide;
};

} // namespace Kinetra
