/*
 * Tracks which registered zones the finger is over during a drag, and lets those zones change the
 * look of the dragged blocks. `BlockPositionUpdated` compares each zone with `hovered` and
 * notifies it on a change, and the drop target is later chosen from `hovered`. Afterwards,
 * `BlockDropped` just clears the state, while `BlocksLeft` also restores the look. Loops that call
 * zones run over copies of the member lists, because a zone can unregister during the call.
 */
#include "DropZones.h"

#include "engine/services/Screen.h"
#include "engine/ui/Canvas.h"
#include "qbe/canvas/camera/CameraManager.h"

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
    auto remove = [&](Zones& zones) {
        // Also clears out entries whose zone no longer exists.
        return std::erase_if(zones, [&](auto& zone) { return !zone || zone == &dropZone; }) > 0;
    };
    remove(all);
    if (!remove(hovered))
        return;
    for (auto& entry : ConnectedBlocks(held))
        if (entry.Block->View)
            dropZone.ShowBlockAsNotOverZone(entry.Block->View.Get());
}

void DropZones::CloseForNewBlock() {
    for (auto& zone : Zones(all))
        if (zone && zone->CloseWhenNewBlockIsDraggedIntoCanvas())
            zone->CloseDropZone();
}

void DropZones::BlockPositionUpdated(const ConnectedBlocks& blocks, Vector2 pointerWorldPosition) {
    // Remembered so that a zone that is disabled during the drag can still reset these blocks.
    held = blocks;
    Zones entered;
    bool hasLeft = false;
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
        // Erased before the zone is called, because that call could change `hovered` and make the
        // iterator invalid.
        hovered.erase(known);
        hasLeft = true;
        Tell(zone, &IDropZone::ShowBlockAsNotOverZone, blocks);
    }
    // `ShowBlockAsNotOverZone` has reset the look of the blocks. If they are still over another zone, that zone has to
    // change their look again.
    if (hasLeft && entered.empty() && !hovered.empty())
        entered.push_back(hovered.back());
    // Zones are told about entering after all others were told about leaving. When the finger
    // jumps from one zone to another, the reset by the old one would otherwise undo the look set
    // by the new one.
    for (auto& zone : entered)
        Tell(zone, &IDropZone::ShowBlockAsOverZone, blocks);
}

void DropZones::BlockDropped() {
    hovered.clear();
    held.clear();
}

void DropZones::BlocksLeft(const ConnectedBlocks& blocks) {
    for (auto& zone : std::exchange(hovered, {}))
        Tell(zone, &IDropZone::ShowBlockAsNotOverZone, blocks);
    // Makes the blocks opaque again. Usually, the zones have just done this, but a zone that was closed in this frame
    // is no longer notified.
    for (auto& entry : blocks)
        if (entry.Block->View)
            entry.Block->View->Fade(false);
}

// Goes by priority alone and does not ask `WillAccept`. With equal priorities, the zone entered
// first wins: for 1, 3, 3 it is the second. Returns null if no zone is hovered.
IDropZone* DropZones::GetFirstAcceptingDropZone() const {
    IDropZone* first = nullptr;
    for (auto& zone : hovered)
        if (zone && (!first || zone->DropZonePriority() > first->DropZonePriority()))
            first = zone.Get();
    return first;
}

bool RectOverlaps(const Rectangle& first, const Rectangle& second) {
    auto a = first.WorldCorners(), b = second.WorldCorners();
    // Takes corner 0 as the minimum and corner 2 as the maximum, which holds for rectangles that
    // are not rotated. Ranges 0 to 10 and 10 to 20 do not overlap, since 10 < 10 is false.
    return a[0].x < b[2].x && b[0].x < a[2].x && a[0].y < b[2].y && b[0].y < a[2].y;
}

bool AbstractBlockDropZone::IsOverDropZone(Vector2 pointerWorldPosition) {
    auto canvas = GetObject().FindInParents<Canvas>();
    // With a camera, the canvas lies in the world, so the world position fits. Without one, the
    // rectangle is measured in screen pixels and the position has to be converted.
    if (canvas && canvas->GetCamera())
        return Rect().ContainsWorld(pointerWorldPosition);
    // Treats a pointer on or beyond the edge of the screen as just inside it, so that it can reach zones there.
    constexpr float inside = 0.5f;
    Vector2 pixels = CameraManager::Instance->WorldToScreenPoint(pointerWorldPosition), size = Screen::Current().size;
    // On a screen 1080 pixels wide, an x of 1083 becomes 1079.5 and -4 becomes 0.5.
    return Rect().ContainsWorld(
        Vector2{std::clamp(pixels.x, inside, size.x - inside), std::clamp(pixels.y, inside, size.y - inside)});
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
