/*
 * Moves a block's outer view either for real or as a preview. A real move changes this object's
 * rect, while a preview shifts only the content and keeps the shift in `localOffset`, so the world
 * position stays as it was. `Initialize` must run before moves and resizes, because it finds
 * `contentView`.
 */
#include "SnapBlockView.h"

#include "engine/scene/World.h"
#include "qbe/snap/SnapSystemFacade.h"

namespace Programming {

using namespace Engine;

void SnapBlockView::Initialize(Programming::SnapBlockWorld& newWorld) {
    contentView = GetObject().FindInChildren<ISnapBlockContentView>();
    if (!contentView)
        throw std::logic_error("You must set a ContentView on the SnapBlockView before calling initialize");
    block->View = this;
    newWorld.AddView(*this);
    contentView->Initialize(*this);
}

Object* SnapBlockView::ViewObject() const {
    auto component = dynamic_cast<Component*>(contentView.Get());
    return component ? &component->GetObject() : nullptr;
}

void SnapBlockView::SetPositionInstantly(Vector2 position, bool onlyVisual) {
    Vector2 offset = onlyVisual ? position - GetWorldPosition() : Vector2();
    // Applies only the change since the last offset. A preview from x 100 to 130 shifts the
    // content by 30. A real move to 130 then shifts it back by 30 and moves the whole view, so the
    // preview does not count twice.
    if (offset != localOffset)
        contentView->SetVisualPosition(contentView->VisualPosition() + offset - localOffset);
    localOffset = offset;
    if (!onlyVisual)
        Rect().SetWorldPosition({position, Rect().WorldPosition().z});
    if (world && world->Observer())
        world->Observer()->OnBlockMoved(*block);
}

std::function<void()> SnapBlockView::ActionToResetToCurrentPosition() {
    // The position is read now, with the offset of a preview, so the action later makes a real
    // move to where the block is seen now.
    return IfExists(this, [this, position = VisualPosition()] { SetPositionInstantly(position, false); });
}

void SnapBlockView::UpdatePositionRelativeTo(const SnapPoint& cause, const SnapPoint& own, bool onlyVisual) {
    // Does nothing at the end of a lane, which has no attach point. The blocks in a lane are positioned from its start.
    if (!cause.AttachPoint || !own.AttachPoint)
        return;
    auto position = [](const SnapPoint& point) { return point.AttachPoint->Rect().WorldPosition().Flat(); };
    // Keeps the distance from the block to its own attach point. If the cause is at x 300, the own
    // point at 140 and the block at 100, the block goes to 260.
    SetPositionInstantly(position(cause) - (position(own) - VisualPosition()), onlyVisual);
}

void SnapBlockView::UpdateSizeForSnapPoint(const SnapPoint& point, const SnapPointDimension& dimension, bool connected,
                                           bool onlyVisual) {
    // Only the first preview records positions, before the content changes. A later one would
    // record points that were already moved.
    if (!onlyVisual)
        nonPreviewPositions.clear();
    else if (nonPreviewPositions.empty())
        for (auto& own : block->SnapPoints)
            if (own->AttachPoint)
                nonPreviewPositions.emplace_back(own.get(), own->AttachPoint->Rect().WorldPosition().Flat());
    contentView->UpdateSizeForSnapPoint(point, dimension, connected, onlyVisual);
}

Vector2 SnapBlockView::NonPreviewAttachPointPosition(const SnapPoint& point) const {
    for (auto& [known, position] : nonPreviewPositions)
        if (known == &point)
            return position;
    // Without a record the live position is used, so the point must have an attach point.
    return point.AttachPoint->Rect().WorldPosition().Flat();
}

void SnapBlockView::DrawOver(ISnapBlockView& other) {
    auto theirs = other.RootObject()->SiblingIndex();
    if (GetObject().SiblingIndex() < theirs)
        GetObject().SetSiblingIndex(theirs);
}

void SnapBlockView::DrawUnder(ISnapBlockView& other) {
    auto theirs = other.RootObject()->SiblingIndex();
    if (theirs < GetObject().SiblingIndex())
        GetObject().SetSiblingIndex(theirs);
}

void SnapBlockView::Fade(bool fadeOut) {
    constexpr float faded = 0.5f, seconds = 0.2f;
    float target = fadeOut ? faded : 1;
    auto& group = *GetObject().Find<Group>();
    // A running fade is judged by its target. At 0.8 on the way to 0.5, another fade out changes
    // nothing, but a fade in starts from 0.8.
    if ((fade.IsRunning() ? targetAlpha : group.Alpha()) == target)
        return;
    targetAlpha = target;
    fade.OverSeconds(seconds).EvaluatedBy(Tweening::Easings::Linear()).Start(group.Alpha(), targetAlpha, [&](float a) {
        group.SetAlpha(a);
    });
}

void SnapBlockView::SetAlphaForBlock(float alpha) {
    GetObject().Find<Group>()->SetAlpha(alpha);
}

void SnapBlockView::ResetBlockView() {
    GetObject().SetParent(*SnapSystemConfiguration::Current().ProgrammingParentTransform, Object::Keep::World);
    Fade(false);
}

void SnapBlockView::DeleteBlock() {
    // The block is notified while its view still exists.
    block->OnDeleteBlock();
    Destroy();
}

void SnapBlockView::Destroy() {
    if (world)
        world->RemoveView(*this);
    GetObject().Destroy();
}

SnapBlockView& SnapSystemViewFactory::CreateSnapBlockView(std::unique_ptr<Object> content,
                                                          std::shared_ptr<ISnapBlock> block, SnapBlockWorld& world) {
    // The name is read before the block is moved into the view.
    auto object = std::make_unique<Object>(block->Name());
    object->Rect().SetPivot(Place::TopLeft);
    object->Add<Group>();
    auto& view = object->Add<SnapBlockView>(std::move(block));
    object->AddChild(std::move(content));
    auto canvas = SnapSystemConfiguration::Current().ProgrammingParentTransform.Get();
    (canvas ? *canvas : World::Current().Scene()).AddChild(std::move(object));
    view.Initialize(world);
    return view;
}

} // namespace Programming
