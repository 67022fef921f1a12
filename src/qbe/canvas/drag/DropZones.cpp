#include "DropZones.h"

#include "qbe/canvas/ProgrammingCanvasView.h"

namespace Programming {

using namespace Engine;

static void Tell(const Ref<IDropZone>& zone, void (IDropZone::*show)(ISnapBlockView*), const ConnectedBlocks& blocks) {
    for (auto& entry : blocks)
        if (zone && entry.Block->View)
            ((*zone).*show)(entry.Block->View.Get());
}

void DropZones::RegisterDropZone(IDropZone& dropZone) {
    if (std::ranges::find(all, Ref<IDropZone>(dropZone)) == all.end())
        all.emplace_back(dropZone);
}

void DropZones::UnregisterDropZone(IDropZone& dropZone) {
    dropZone.ShowBlockAsNotOverZone(nullptr);
    for (auto zones : {&all, &hovered})
        std::erase_if(*zones, [&](auto& zone) { return !zone || zone == &dropZone; });
}

void DropZones::CloseForNewBlock() {
    for (auto& zone : Zones(all))
        if (zone && zone->CloseWhenNewBlockIsDraggedIntoCanvas())
            zone->CloseDropZone();
}

void DropZones::BlockPositionUpdated(const ConnectedBlocks& blocks, Vector2 pointerWorldPosition) {
    Zones entered;
    for (auto& zone : Zones(all)) {
        if (!zone)
            continue;
        auto known = std::ranges::find(hovered, zone);
        bool was = known != hovered.end(), now = zone->IsOverDropZone(pointerWorldPosition);
        if (was == now)
            continue;
        if (now) {
            hovered.push_back(zone);
            entered.push_back(zone);
            continue;
        }
        hovered.erase(known);
        Tell(zone, &IDropZone::ShowBlockAsNotOverZone, blocks);
    }
    for (auto& zone : entered)
        Tell(zone, &IDropZone::ShowBlockAsOverZone, blocks);

    auto zone = GetFirstAcceptingDropZone();
    auto parent = zone ? zone->DropZoneAsParent() : nullptr;
    SetConnectedBlocksParent(blocks, parent ? *parent : *ProgrammingCanvasPropertyManager::Instance->HeldBlocks);
}

void DropZones::BlocksLeft(const ConnectedBlocks& blocks) {
    for (auto& zone : std::exchange(hovered, {}))
        Tell(zone, &IDropZone::ShowBlockAsNotOverZone, blocks);
}

IDropZone* DropZones::GetFirstAcceptingDropZone() const {
    IDropZone* first = nullptr;
    for (auto& zone : hovered)
        if (zone && (!first || zone->DropZonePriority() > first->DropZonePriority()))
            first = zone.Get();
    return first;
}

void DropZones::SetConnectedBlocksParent(const ConnectedBlocks& blocks, Object& newParent) {
    for (auto& entry : blocks)
        if (auto root = entry.Block->View ? entry.Block->View->RootObject() : nullptr)
            root->SetParent(newParent, Object::Keep::World);
}

bool AbstractBlockDropZone::IsOverDropZone(Vector2 pointerWorldPosition) {
    auto corners = Rect().WorldCorners();
    Vector2 size = corners[2] - corners[0];
    return Area{corners[0].x, corners[0].y, size.x, size.y}.Contains(pointerWorldPosition);
}

void AbstractBlockDropZone::ShowBlockAsOverZone(ISnapBlockView* blockView) {
    if (blockView)
        blockView->Fade(true);
}

void AbstractBlockDropZone::ShowBlockAsNotOverZone(ISnapBlockView* blockView) {
    if (blockView)
        blockView->Fade(false);
}

} // namespace Programming
