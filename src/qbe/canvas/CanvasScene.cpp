/*
 * Builds the object tree of the canvas from nested templates and hands it to the world. The small
 * helpers are steps that a template applies to an object, in the order in which they are listed.
 * `Open` creates the tree, gives its canvases their camera and only then adds it to the scene.
 */
#include "CanvasScene.h"

#include "camera/CameraAutoPan.h"
#include "camera/CanvasGestures.h"
#include "drag/DragAndDrop.h"
#include "drag/StripDuplicator.h"
#include "engine/ui/AboveScreen.h"
#include "engine/ui/Template.h"
#include "pictures/ThumbnailManager.h"
#include "undo/UndoRedoListener.h"

namespace Programming {

using namespace Engine;

namespace {

auto OnLayer(int layer) {
    return [layer](Object& object) { object.SetLayer(layer); };
}

// The fold over the comma adds the components from left to right.
template <class... Components>
void With(Object& object) {
    (object.Add<Components>(), ...);
}

// With a scale of 0.01, a block stored at x = 250 lies 2.5 world units from the origin of its
// canvas.
void InUnits(Object& object) {
    object.Rect().SetLocalScale(CanvasScene::UnitScale);
}

// The object must already have its `Group`, so list this step after the one that adds it.
void Untouchable(Object& object) {
    object.Get<Group>().SetBlocksPointer(false);
}

Node BackgroundTemplate(BackgroundHandler& background) {
    // The user can pull the view a little beyond the edge of the canvas, so the color continues there.
    constexpr float beyond = -10000;
    return {
        "Background",
        OnLayer(LayerManager::RenderLayer),
        Canvas(),
        Node{"Mat", [](Object& object) { object.SetTag(CanvasScene::BackgroundTag); },
             Node{"Color", OnLayer(LayerManager::SceneryLayer), Stretched({beyond, beyond, beyond, beyond}),
                  Image() >> background.BackgroundImage}},
        Node{"Marks", OnLayer(LayerManager::SceneryLayer), Anchored(Place::BottomLeft, 0, 0), With<MatMarks>},
    };
}

// Other code relies on this nesting. `ProgrammingCanvasPropertyManager` looks for the preview
// below its own parent and finds `HeldBlocks` by name, and `IsPointOverCanvas` goes up exactly two
// levels from `CanvasContent`.
Node RootTemplate() {
    return {
        "Canvas",
        With<PanInteractionHandler, ZoomInteractionHandler, EventSystemManager, BlockDragInteractionManager,
             StripDuplicator, UndoRedoListener>,
        Node{"Camera", With<Camera, CameraManager, CameraEdgeAutoPan>},
        Build(BackgroundTemplate),
        Node{"ProgrammingCanvas", OnLayer(LayerManager::RenderLayer), InUnits, Canvas(),
             With<ProgrammingCanvasPropertyManager>,
             Node{"CanvasContent", With<ProgrammingCanvasView>,
                  Node{"HeldBlocks", Canvas({.order = 1}), With<AboveScreen, Group>, Untouchable}}},
        Node{"CompositePreview", OnLayer(LayerManager::CompositePreviewLayer), InUnits, Canvas(),
             Node{"CanvasContent", With<CompositePreviewCanvasView>}},
        Node{"Pictures", [](Object& object) { object.Add<Camera>().SetEnabled(false); },
             With<ThumbnailGenerator, ThumbnailManager>},
    };
}

} // namespace

Object& CanvasScene::Open(World& world) {
    auto root = RootTemplate().Take();
    // `Pictures` has a camera too, a disabled one. The canvases need the one from the `Camera`
    // node, which comes first in the template.
    auto camera = root->FindInChildren<Camera>();
    // This includes the nested canvas of `HeldBlocks`. `MatMarks` uses the camera of its canvas in
    // `LateUpdate`, so it has to be set before the tree can receive updates.
    for (auto canvas : root->FindAllInChildren<Canvas>())
        canvas->SetCamera(camera);
    return world.AddScene(Name).AddChild(std::move(root));
}

} // namespace Programming
