#pragma once

#include "PanelView.h"
#include "foundation/util/LocalizedTexts.h"

// All panels of the connection center, except for the list of hubs and the panel for developers.
namespace Connection {

// Shows the tablet and the hub as two jigsaw pieces, which join when the hub is connected.
class AutoConnectView final : public PanelView<IAutoConnectView> {
public:
    Engine::Ref<Engine::Button> closeButton;
    Engine::Ref<Engine::Text> header, errorHeader, errorBody;
    Engine::Ref<Engine::Object> tablet, waves, hub, searching, badge, error;
    Engine::Ref<Engine::Image> plate, plateEdge, deviceImage, badgeColor, badgeIcon;

    void SetDeviceSprite(SpritePtr sprite) override { deviceImage->SetSprite(std::move(sprite)); }
    void Connecting() override;
    void ConnectSucceeded(std::function<void()> onComplete) override;
    void ConnectFailed() override;

    void Created() override;
    void Enabled() override { Search(); }
    // Calls the pending completion, because a hidden panel does not show the rest of the animation.
    void Disabled() override { Finish(); }

private:
    struct Look;
    void Search();
    void Become(const Look& look, std::function<void()> then = {});
    void Place();
    void Finish();

    Tweening::ConnectionCenter::FloatTweener tweener;
    float gap = 0;
    bool hasAdvice = false; // whether the panel says what to do after a failure
    double failedAt = 0;
    std::function<void()> onSucceededAnimationDone;
};

class PermissionPrimingView final : public PanelView<IPermissionPrimingView> {
public:
    Engine::Ref<Engine::Button> closeButton;
    Engine::Ref<Common::Kit::LabelButton> nextButton, learnMoreButton;
    Engine::Ref<Engine::Text> title, body;
    const Common::ILocalizedTextProvider* texts = nullptr;

    void ShowDefault() override;
    void ShowMoreInfo() override;
    void Created() override;
};

class PreFirmwareUpgradeCheckView final : public PanelView<IPreFirmwareUpgradeCheckView> {
public:
    Engine::Ref<Engine::Image> notReadyImage, readyImage;
    Engine::Ref<Engine::Text> descriptionText;

    void SetSprites(SpritePtr notReady, SpritePtr ready) override;
};

class FirmwareUpgradeView final : public PanelView<IFirmwareUpgradeView> {
public:
    Engine::Ref<Engine::Image> hubImage;
    Engine::Ref<Engine::Object> bar;
    Engine::Ref<Engine::Text> text, maskedText; // the same number outside and inside the filled part of the bar

    void UpdateFirmwareProgress(float newProgress) override { progress = newProgress; }
    void SetHubSprite(SpritePtr sprite) override { hubImage->SetSprite(std::move(sprite)); }
    void Enabled() override { progress = 0; }
    void Update() override;

private:
    float progress = 0, fill = 0;
};

// Returns the factories of these panels and of the panel for developers. `texts` must outlive the factories and the
// panels.
ViewFactories MakeViewFactories(const Common::ILocalizedTextProvider& texts);

} // namespace Connection
