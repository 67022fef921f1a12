#include "DeviceSprites.h"

#include "engine/draw/Assets.h"

namespace Connection {

using Voxa::DeviceType;

namespace {

// The pictures of one type of hub. Some hubs cannot get new firmware while something is plugged into port A: `notReady`
// shows such a hub, and `ready` shows the hub with a free port. Most types of hubs only have `sprite`.
struct Pictures {
    DeviceType type;
    const char *sprite, *ready = nullptr, *notReady = nullptr;
};
constexpr Pictures pictures[]{
    {DeviceType::Hub64, "connection/hub-64.svg"},
    {DeviceType::Hub65, "connection/hub-65.svg", "connection/hub-65-ready.svg", "connection/hub-65-not-ready.svg"},
    {DeviceType::Hub66, "connection/hub-66.svg"},
    {DeviceType::Hub67, "connection/hub-67.svg"},
    {DeviceType::Hub68, "connection/hub-68.svg"},
    {DeviceType::Hub69, "connection/hub-69.svg"},
    {DeviceType::Hub128, "connection/hub-128.svg"}};
constexpr Pictures generic{{}, "connection/hub.svg"};

const Pictures& PicturesOf(const DeviceType& hub) {
    auto found = std::ranges::find(pictures, hub, &Pictures::type);
    return found == std::end(pictures) ? generic : *found;
}

} // namespace

SpritePtr DeviceSpriteProvider::GetSprite(const DeviceType& hub) const {
    return Engine::LoadSprite(PicturesOf(hub).sprite);
}

SpritePtr DeviceSpriteProvider::GetSprite(const DeviceType& hub, bool isFirmwareUpdateReady) const {
    auto& own = PicturesOf(hub);
    auto path = isFirmwareUpdateReady ? own.ready : own.notReady;
    return Engine::LoadSprite(path ? path : own.sprite);
}

} // namespace Connection
