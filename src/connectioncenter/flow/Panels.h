#pragma once

#include "IConnectionHandler.h"
#include "foundation/util/View.h"

namespace Engine {
struct Sprite;
}

// The interfaces through which the presenters control the panels and receive their events. A panel is created when it
// is first shown, and destroyed when its presenter is deactivated. All panels are optional: hubs can also be connected
// without them.
namespace Connection {

using SpritePtr = std::shared_ptr<const Engine::Sprite>;

class IDeviceSpriteProvider {
public:
    virtual ~IDeviceSpriteProvider() = default;

    // Return a picture of this type of hub, or null if there is none. The second function prefers a picture that shows
    // whether the hub is ready for new firmware.
    virtual SpritePtr GetSprite(const Voxa::DeviceType& hub) const = 0;
    virtual SpritePtr GetSprite(const Voxa::DeviceType& hub, bool isFirmwareUpdateReady) const = 0;
};

class IConnectionCenterView : public Common::IView {};

class IAutoConnectView : public IConnectionCenterView {
public:
    virtual void SetDeviceSprite(SpritePtr sprite) = 0;
    virtual void Connecting() = 0;
    // Shows that the hub is connected. Calls `onComplete` at the end of the animation, or when the panel is hidden.
    virtual void ConnectSucceeded(std::function<void()> onComplete) = 0;
    virtual void ConnectFailed() = 0;

    Engine::Event<> OnClosedClicked;
};

class IPermissionPrimingView : public IConnectionCenterView {
public:
    virtual void ShowDefault() = 0;
    virtual void ShowMoreInfo() = 0;

    Engine::Event<> LearnMoreButtonClicked;
    Engine::Event<> CloseButtonClicked;
    Engine::Event<> NextButtonClicked;
};

class IPreFirmwareUpgradeCheckView : public IConnectionCenterView {
public:
    virtual void SetSprites(SpritePtr notReady, SpritePtr ready) = 0;
};

class IFirmwareUpgradeView : public IConnectionCenterView {
public:
    virtual void UpdateFirmwareProgress(float progress) = 0; // 0 to 1
    virtual void SetHubSprite(SpritePtr sprite) = 0;
};

class IConnectionCenter;

struct ViewFactories {
    std::function<IAutoConnectView*()> AutoConnect;
    std::function<IPermissionPrimingView*()> PermissionPriming;
    std::function<IPreFirmwareUpgradeCheckView*()> PreFirmwareUpgradeCheck;
    std::function<IFirmwareUpgradeView*()> FirmwareUpgrade;
    std::function<void(IConnectionCenter&)> Debugger{}; // opens the panel for developers
};

} // namespace Connection
