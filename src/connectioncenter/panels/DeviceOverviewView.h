#pragma once

#include "DeviceView.h"
#include "PanelView.h"
#include "engine/core/Clock.h"
#include "engine/ui/Pointers.h"
#include "foundation/util/LocalizedTexts.h"

namespace Connection {

// A list that raises `RefreshRequested` when the user pulls it down while it is scrolled to the top.
class DevicesScrollRect final : public Common::DraggableScrollRect {
public:
    static constexpr float DRAG_REFRESH_THRESHOLD = -120; // in pixels; negative, because the user pulls down

    Engine::Event<> RefreshRequested;
    Engine::Event<> DraggingBegan;
    Engine::Event<> DraggingEnded;

    void BeginDrag(Engine::Pointer& pointer) override;
    void Drag(Engine::Pointer& pointer) override;
    void EndDrag(Engine::Pointer& pointer) override;

private:
    Engine::Vector2 dragBegan;
    bool refreshRequested = false;
};

// The window with the list of hubs.
class DeviceOverviewView final : public PanelView<IConnectionCenterView>, public Common::ILocalizable {
public:
    Engine::Ref<DevicesScrollRect> list;
    Engine::Ref<Engine::Button> closeButton;
    Engine::Ref<Engine::Text> header;
    Engine::Ref<Common::Kit::Spinner> spinner;
    Engine::Ref<Engine::Object> moreBelow; // an arrow that tells that the list can be scrolled

    Engine::Event<> CloseButtonClicked;
    Engine::Event<> RefreshRequested; // raised at the end of the refresh animation

    void SetLocalizedTextProvider(const Common::ILocalizedTextProvider& provider) override { texts = &provider; }
    DeviceView& CreateRow();
    void PlaceRow(DeviceView& row, std::size_t index);
    // Must be called after a row was removed, because the rows below it move up.
    void CloseGap();
    // Returns whether a row has changed its place within the last half second.
    bool HaveRowsJustMoved() const { return Time().UnscaledTime() < rowsMovedAt + 0.5; }

    void Created() override;
    void Enabled() override;
    void Disabled() override { oneFinger.reset(); }

private:
    static Engine::Routine Refresh(Engine::Ref<DeviceOverviewView> view);

    const Common::ILocalizedTextProvider* texts = nullptr;
    std::shared_ptr<void> oneFinger;
    Engine::RoutineHandle refresh;
    double rowsMovedAt = -1;
};
Engine::Node DeviceOverviewTemplate(DeviceOverviewView& view);

} // namespace Connection
