#pragma once

#include "DraggableView.h"
#include "engine/ui/controls/ScrollView.h"

#include <optional>

namespace Common {

// A vertical list whose rows can be dragged to other positions. Pulling the list down far enough requests a refresh.
class DraggableScrollRect : public Engine::ScrollView {
public:
    enum class ContentSize {
        FitRows, // the list sets the height of its content
        LeaveToLayout,
    };
    explicit DraggableScrollRect(ContentSize newContentSize = ContentSize::FitRows)
        : ScrollView({.horizontal = false}), contentSize(newContentSize) {}

    Engine::Event<> DragBegan; // raised once per drag, when the list has been pulled down some distance
    Engine::Event<> DragEnded;
    Engine::Event<> OnRefreshActivated;
    Engine::Event<const std::vector<DraggableView*>&> OnNewElementOrder;

    // The image rotates while the list is pulled down. Pulling by twice the image's height requests a refresh.
    void SetRefreshImage(Engine::Object* image) { refreshImage = image; }

    // Adds a row at the given index, or at the end if there is no index.
    void AddElement(DraggableView& newElement, std::optional<std::size_t> siblingIndex = {});
    void SetSiblingIndex(DraggableView& element, std::size_t newSiblingIndex);
    // Sets the last index that a row can be dragged to. The default is 0, the top of the list.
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

    // Reserves the space where the dragged row would be dropped. While no row is dragged, the placeholder is inactive
    // and comes after all rows.
    Engine::Ref<Engine::Object> placeHolderElement;
    const DraggableView* draggedRow = nullptr;
    int maxDraggableIndex = 0;
};

} // namespace Common
