#include "DeviceOverviewView.h"

#include "foundation/ui/lists/LayoutGroupExtensions.h"
#include "foundation/util/PlatformSettings.h"

namespace Connection {

using namespace Engine;

void DevicesScrollRect::BeginDrag(Pointer& pointer) {
    DraggingBegan();
    refreshRequested = false;
    dragBegan = pointer.position;
    DraggableScrollRect::BeginDrag(pointer);
}

void DevicesScrollRect::Drag(Pointer& pointer) {
    DraggableScrollRect::Drag(pointer);
    auto way = pointer.position - dragBegan;
    bool isPulled = VerticalPosition() >= 1 && way.y <= DRAG_REFRESH_THRESHOLD && -way.y >= std::abs(way.x);
    if (isPulled && !refreshRequested) {
        refreshRequested = true;
        RefreshRequested();
    }
}

void DevicesScrollRect::EndDrag(Pointer& pointer) {
    DraggingEnded();
    DraggableScrollRect::EndDrag(pointer);
}

void DeviceOverviewView::Created() {
    closeButton->Clicked.Add(this, [this] {
        // The second tap of a slow double tap would press what lies below the panel. On a phone, this is the button
        // that starts the program.
        Pointers::Current().IgnoreSecondTap();
        CloseButtonClicked();
    });
    list->RefreshRequested.Add(this, [this] {
        if (!refresh.IsRunning())
            refresh = StartRoutine(Refresh(this));
    });
    list->Changed.Add(this, [this](Vector2 position) {
        bool isLong = list->Content()->Rect().Height() > list->Rect().Height(); // a short list can be pulled down, too
        moreBelow->SetActive(isLong && position.y > 0.01f);
    });
}

void DeviceOverviewView::Enabled() {
    header->SetText(texts->GetText("kinetra/Connect"));
    oneFinger = Pointers::Current().HoldOneFinger();
}

Routine DeviceOverviewView::Refresh(Ref<DeviceOverviewView> view) {
    view->spinner->ResetAnimation();
    co_await UnscaledSeconds(2);
    view->RefreshRequested();
}

DeviceView& DeviceOverviewView::CreateRow() {
    auto built = Build(DeviceViewTemplate);
    auto& row = built.view;
    list->Content()->AddChild(built.Take());
    row.Initialize(*list);
    list->AddElement(row);
    return row;
}

void DeviceOverviewView::PlaceRow(DeviceView& row, std::size_t index) {
    if (row.GetObject().SiblingIndex() != index)
        rowsMovedAt = Time().UnscaledTime();
    list->SetSiblingIndex(row, index);
}

void DeviceOverviewView::CloseGap() {
    rowsMovedAt = Time().UnscaledTime();
    Common::UpdateScrollRectUI(*list);
}

Node DeviceOverviewTemplate(DeviceOverviewView& view) {
    using namespace Common::Kit;
    // The rows are scaled down, because `DeviceView` uses smaller units than the screen. A tablet has room for four
    // rows, as many hubs as can be connected.
    constexpr float rowScale = 0.625f, width = 740, rowPitch = 116;
    // The height must be a multiple of `rowPitch`, which is a row and the gap below it. Otherwise the list could stop
    // scrolling with the first row cut off.
    float listHeight = (Common::PlatformUtil::IsPhone() ? 3 : 4) * rowPitch, height = listHeight + 128;
    return OverScreen(
        "Device overview", width + 24, view,
        Panel("Panel", Anchored(Place::Center, width, height), 32,
              Node{"Title", Anchored(Place::TopLeft, 400, 56, 36, 22), Text("", Title(), Ink) >> view.header},
              Node{"Searching", Anchored(Place::Top, 40, 40, 0, 30), Build(SpinnerTemplate) >> view.spinner},
              CloseDisc(view.closeButton, 24, 22),
              Node{"Hubs", Anchored(Place::Top, (width - 56) / rowScale, listHeight / rowScale, 0, 112),
                   [=](Object& object) { object.Rect().SetLocalScale(rowScale); }, Image({.color = Hex(0, 0)}),
                   ClipRectangle(), DevicesScrollRect() >> view.list,
                   Node{"Rows", Docked(Place::Top, 0), Column({.spacing = 16 / rowScale, .expandWidth = true})}},
              Node{"More", Anchored(Place::Bottom, 40, 40, 0, -6), Hidden, Icon("ui/icons/down.svg", 40, Ink)} >>
                  view.moreBelow));
}

} // namespace Connection
