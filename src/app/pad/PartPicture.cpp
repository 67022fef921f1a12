/*
 * Renders a part of the user interface into a sprite. The overload for an object moves the part
 * and its descendants to a separate layer, has the other overload draw only that layer, and then
 * restores the layers.
 */
#include "PartPicture.h"

#include "engine/draw/Assets.h"
#include "engine/ui/Layout.h"
#include "foundation/logging/LogFactory.h"

namespace Kinetra {

using namespace Engine;

namespace {

constexpr int WidgetPreviewLayer = 13;

void CollectLayers(Object& object, std::vector<std::pair<Object*, int>>& layers) {
    layers.emplace_back(&object, object.Layer());
    for (auto& child : object.Children())
        CollectLayers(*child, layers);
}

} // namespace

SpritePtr PictureOf(Canvas& canvas, const Area& world, int width, int height, std::uint32_t layers) {
    Object eye("Camera"); // not part of the scene, so it does not draw into the window
    auto& camera = eye.Add<Camera>();
    eye.Rect().SetWorldPosition(world.Center());
    // The orthographic size is half the visible height: an area 4 units high needs a size of 2.
    camera.SetOrthographicSize(world.height / 2);
    camera.SetLayerMask(layers);
    SettleLayout(canvas.GetObject());
    auto usual = canvas.GetCamera();
    canvas.SetCamera(&camera);
    SpritePtr picture;
    // An exception from rendering is caught here, so the canvas still gets its usual camera back
    // and the caller receives a null picture.
    try {
        picture = MakeSprite(IRenderer::Current().Render(camera, width, height));
    } catch (const std::exception& error) {
        Logging::LogFactory::Create("Kinetra.PartPicture").Warn("There is no picture: ", error.what());
    }
    canvas.SetCamera(usual);
    return picture;
}

SpritePtr PictureOf(Object& part, float scale) {
    auto canvas = part.FindInParents<Canvas>();
    if (!canvas)
        return nullptr;
    // Keeps the layer of each object, because descendants may be on different layers.
    std::vector<std::pair<Object*, int>> layers;
    CollectLayers(part, layers);
    for (auto [object, layer] : layers)
        object->SetLayer(WidgetPreviewLayer);
    Area area = part.Rect().WorldArea();
    // Halves round to the even number: 2.5 pixels become 2, and 3.5 become 4.
    auto picture = PictureOf(canvas->Top(), area, RoundHalfToEven(area.width * scale),
                             RoundHalfToEven(area.height * scale), 1u << WidgetPreviewLayer);
    for (auto [object, layer] : layers)
        object->SetLayer(layer);
    return picture;
}

} // namespace Kinetra
