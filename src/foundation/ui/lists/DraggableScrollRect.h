#pragma once

#include "DraggableView.h"
#include "engine/ui/controls/ScrollView.h"

#include <optional>

namespace Common {

// A vertical list whose rows can be dragged to other places, and which asks for a refresh when it is pulled far down.
class DraggableScrollRect : public Engine::ScrollView {
public:
    enum class ContentSize {
        FitRows, // the list sees to it
        LeaveToLayout,
    };
    explicit DraggableScrollRect(ContentSize newContentSize = ContentSize::FitRows)
        : ScrollView({.horizontal = false}), contentSize(newContentSize) {}

    Engine::Event<> DragBegan; // downwards, and for some way
    Engine::Event<> DragEnded;
    Engine::Event<> OnRefreshActivated;
    Engine::Event<const std::vector<DraggableView*>&> OnNewElementOrder;

    // Turns while the list is pulled down; two of its heights are enough for a refresh.
    void SetRefreshImage(Engine::Object* image) { refreshImage = image; }

    // Without an index the row becomes the last.
    void AddElement(DraggableView& newElement, std::optional<std::size_t> siblingIndex = {});
    void SetSiblingIndex(DraggableView& element, std::size_t newSiblingIndex);
    // The lowest place that a row can be dragged to; until it is set, that is the top.
    void SetMaxDraggableIndex(int index) { maxDraggableIndex = index; }

    std::vector<DraggableView*> GetElements() const;
    bool Contains(const DraggableView& view) const;

    void Enabled() override;
    void Started() override;
    void BeginDrag(Engine::Pointer& pointer) override;
    void Drag(Engine::Pointer& pointer) override;
    void EndDrag(Engine::Pointer& pointer) override;

private:
    Engine::Line& Layout() const { return Content()->Get<Engine::Line>(); }
    void UpdateRefreshIndicator();
    void BeginRowDrag(DraggableView& row);
    void DragRow(DraggableView& row, Engine::Vector2 pointerPosition);
    void EndRowDrag(DraggableView& row);
    void UpdateLayout();

    ContentSize contentSize;
    Engine::Ref<Engine::Object> refreshImage;
    bool refreshActivated = false;
    bool beginDragInvoked = false;
    Engine::Vector2 dragStartPosition;

    // Keeps the room where the dragged row would drop; inactive, and behind the rows, when there is none.
    Engine::Ref<Engine::Object> placeHolderElement;
    const DraggableView* draggedRow = nullptr;
    int maxDraggableIndex = 0;
};

} // namespace Common
