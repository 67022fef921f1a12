#pragma once

#include "devicesdk/IVoxaDevice.h"
#include "engine/ui/Template.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/TextField.h"
#include "foundation/ui/lists/DraggableScrollRect.h"
#include "foundation/ui/tweening/Tweener.h"
#include "foundation/util/TextValidator.h"

namespace Connection {

// A row in the list of hubs. The user taps it to connect the hub, slides it to the left to reveal the button that
// disconnects the hub, or drags its grip to change the hub's number.
class DeviceView final : public Common::DraggableView,
                         public Engine::IPointerClick,
                         public Engine::IPotentialDrag,
                         public Engine::IBeginDrag,
                         public Engine::IDrag,
                         public Engine::IEndDrag {
public:
    static constexpr float Height = 160; // appears smaller, because the list scales its rows down
    static constexpr float RemoveWidth = 220, Overshoot = 40;

    Engine::Ref<Engine::Object> content, namePlate, typingPlate, battery, spinner;
    Engine::Ref<Engine::Image> background, grip, picture, batteryFrame, batteryLevel;
    Engine::Ref<Engine::Object> badge;
    Engine::Ref<Engine::Text> number, name, firmware;
    Engine::Ref<Engine::TextField> nameField;
    Engine::Ref<Engine::Button> disconnectButton, editButton;

    Engine::Event<> OnClicked;
    Engine::Event<> OnDisconnectClicked;
    Engine::Event<const std::string&> OnUserUpdatedDeviceName;

    void Initialize(Common::DraggableScrollRect& newList);
    void UpdateView(const std::string& deviceName, Voxa::DeviceState state, bool isInBootloader,
                    float batteryPercentage, bool isLowBattery, const std::string& firmwareVersion);
    // Shows the hub's name, unless the user is editing it.
    void UpdateName(const std::string& deviceName);
    void ShowIndex(bool show);
    void UpdateIndex(std::optional<int> newIndex); // 1 for the first hub
    void SetPressedState(bool pressed);
    void SetSprite(Engine::SpritePtr sprite) { picture->SetSprite(std::move(sprite)); }
    // Briefly slides the row aside to hint at the button behind it.
    void TeaseDisconnect();
    float Uncovered() const { return uncovered; }

    void PointerClick(Engine::Pointer& pointer) override;
    void PotentialDrag(Engine::Pointer& pointer) override;
    void BeginDrag(Engine::Pointer& pointer) override;
    void Drag(Engine::Pointer& pointer) override;
    void EndDrag(Engine::Pointer& pointer) override;

private:
    void ShowState(Voxa::DeviceState state, bool isInBootloader);
    void ShowBattery(float percentage, bool isLow);
    void Uncover(float width);
    void SlideTo(float width, std::function<void()> then = {});

    Engine::Ref<Common::DraggableScrollRect> list;
    Tweening::ConnectionCenter::FloatTweener tweener;
    Common::TextValidator textValidator;
    std::optional<int> index;
    bool isConnected = false;
    float uncovered = 0; // how far the row has been slid to the left
};
Engine::Node DeviceViewTemplate(DeviceView& view);

} // namespace Connection
