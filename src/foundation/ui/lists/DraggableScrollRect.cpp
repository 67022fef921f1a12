#include "DraggableScrollRect.h"

#include "LayoutGroupExtensions.h"
#include "engine/core/Numbers.h"
#include "engine/ui/Canvas.h"
#include "foundation/ui/TransformExtensions.h"

namespace Common {

// How far the user must pull the list down until `DragBegan` is raised, in pixels.
constexpr float dragBeginsAt = 75;

void DraggableScrollRect::AddElement(DraggableView& newElement, std::optional<std::size_t> siblingIndex) {
    if (!placeHolderElement) {
        float height = newElement.LayoutElement().MinimumHeight();
        placeHolderElement = Content()->AddChild("PlaceHolderElement");
        placeHolderElement->SetActive(false);
        SetSizeDeltaHeight(placeHolderElement->Rect(), height);
        placeHolderElement->Add<Engine::LayoutElement>(Engine::LayoutSizes{.minimumHeight = height});
    }
    newElement.GetObject().SetParent(*Content(), Engine::Object::Keep::Local);
    SetSiblingIndex(newElement, siblingIndex.value_or(Content()->ChildCount()));

    newElement.OnViewBeginsDrag.Add(this, &DraggableScrollRect::BeginRowDrag);
    newElement.OnViewDrag.Add(this, &DraggableScrollRect::DragRow);
    newElement.OnViewEndsDrag.Add(this, &DraggableScrollRect::EndRowDrag);
    if (contentSize == ContentSize::FitRows)
        UpdateScrollRectUI(*this);
    else
        SettleLayout(*Content());
}

void DraggableScrollRect::SetSiblingIndex(DraggableView& element, std::size_t newSiblingIndex) {
    element.GetObject().SetSiblingIndex(newSiblingIndex);
    if (!draggedRow)
        placeHolderElement->SetAsLastSibling();
}

std::vector<DraggableView*> DraggableScrollRect::GetElements() const {
    return Content()->FindAllInChildren<DraggableView>();
}

bool DraggableScrollRect::Contains(const DraggableView& view) const {
    return !view.IsGone() && view.GetObject().Parent() == Content();
}

void DraggableScrollRect::Enabled() {
    ScrollView::Enabled();
    // Restores the normal movement if the list was hidden during a drag and `EndDrag` has not been called.
    if (GetMovement() == Movement::Unrestricted)
        SetMovement(Movement::Elastic);
}

void DraggableScrollRect::Started() {
    Changed.Add(this, [this](Engine::Vector2) { UpdateRefreshIndicator(); });
}

void DraggableScrollRect::BeginDrag(Engine::Pointer& pointer) {
    beginDragInvoked = refreshActivated = false;
    dragStartPosition = pointer.position;
    SetMovement(Movement::Unrestricted);
    ScrollView::BeginDrag(pointer);
}

void DraggableScrollRect::Drag(Engine::Pointer& pointer) {
    Engine::Vector2 way = pointer.position - dragStartPosition;
    if (!beginDragInvoked && way.y <= -dragBeginsAt && -way.y >= std::abs(way.x)) {
        beginDragInvoked = true;
        DragBegan();
    }
    ScrollView::Drag(pointer);
}

void DraggableScrollRect::EndDrag(Engine::Pointer& pointer) {
    SetMovement(Movement::Elastic);
    ScrollView::EndDrag(pointer);
    DragEnded();
    if (std::exchange(refreshActivated, false))
        OnRefreshActivated();
}

void DraggableScrollRect::UpdateRefreshIndicator() {
    if (!refreshImage || !Content())
        return;
    auto& indicator = refreshImage->Rect();
    float height = indicator.SizeDelta().y, pulled = -Content()->Rect().AnchoredPosition().y;
    if (height <= 0)
        return;
    float turns = pulled / (2 * height);
    SetAnchoredYPosition(indicator, (height - pulled) / 2);
    indicator.SetLocalEulerAngles({0, 0, turns * -360});
    if (turns > 1)
        refreshActivated = true;
}

void DraggableScrollRect::BeginRowDrag(DraggableView& row) {
    // Ignores a second finger that tries to drag another row, because only one row can be dragged at a time.
    if (draggedRow || !Contains(row))
        return;
    draggedRow = &row;
    std::size_t index = row.GetObject().SiblingIndex();
    row.LayoutElement().SetIgnoresLayout(true);
    row.GetObject().SetAsLastSibling();
    placeHolderElement->SetSiblingIndex(index);
    placeHolderElement->SetActive(true);
    UpdateLayout();
}

void DraggableScrollRect::DragRow(DraggableView& row, Engine::Vector2 pointerPosition) {
    if (draggedRow != &row || !Contains(row))
        return;
    // Keeps the dragged row in front of rows that were added during the drag.
    int last = static_cast<int>(Content()->ChildCount()) - 1;
    if (&Content()->Child(last) != &row.GetObject())
        row.GetObject().SetAsLastSibling();

    float height = row.LayoutElement().MinimumHeight() + Layout().Style().spacing;
    float place = -Engine::PixelsToLocal(*Content(), pointerPosition).y / height;
    int lowest = std::clamp(maxDraggableIndex, 0, last - 1);
    Layout().MoveChild(*placeHolderElement, std::clamp(Engine::Truncate(place), 0, lowest));
}

void DraggableScrollRect::EndRowDrag(DraggableView& row) {
    bool isDragged = draggedRow == &row;
    if (isDragged)
        draggedRow = nullptr;
    // Stops here if the drag has ended because the whole list was destroyed.
    if (!Content())
        return;
    if (!isDragged) {
        Layout().MarkStale();
        return;
    }
    bool isHere = Contains(row);
    if (isHere) {
        // Drops the row at the placeholder, but not below the last allowed position. The placeholder can be lower if
        // the order of the rows has changed since the finger last moved.
        auto lowest = static_cast<std::size_t>(std::max(maxDraggableIndex, 0));
        row.GetObject().SetSiblingIndex(std::min(placeHolderElement->SiblingIndex(), lowest));
        row.LayoutElement().SetIgnoresLayout(false);
    }
    placeHolderElement->SetActive(false);
    placeHolderElement->SetAsLastSibling();
    UpdateLayout();
    if (isHere && OnNewElementOrder.HasSubscribers())
        OnNewElementOrder(GetElements());
}

void DraggableScrollRect::UpdateLayout() {
    if (contentSize == ContentSize::FitRows)
        UpdateScrollRectUI(*this);
    SettleLayout(*Content());
}

} // namespace Common
