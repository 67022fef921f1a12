/*
 * Connects a world of snapping blocks with the objects that draw them, and answers where those
 * blocks are. `ProgrammingCanvasPropertyManager` gives each of the two views its world during
 * initialisation and publishes the main view to `CanvasContent` and the snap system. Most queries
 * of a view go through its world, so they may be called only after that. Bounds come from the
 * graphics that are drawn, while hit tests use the rectangles of the blocks.
 */
#include "ProgrammingCanvasView.h"

#include "CanvasContent.h"
#include "CanvasScene.h"
#include "camera/CameraManager.h"
#include "foundation/logging/Log.h"
#include "qbe/model/BlockDefinitionManager.h"
#include "qbe/model/BlockModelFactory.h"
#include "qbe/persistence/canvas/ProjectDeserializer.h"
#include "qbe/records/FeatureManager.h"
#include "qbe/snap/SnapSystemFacade.h"
#include "qbe/views/BlockView.h"

namespace Programming {

using namespace Engine;

namespace {

// Grows a box around the corners of all graphics in the object trees that it is given, in world
// coordinates.
class Bounds {
public:
    // An inactive object is left out together with everything below it. An object without a
    // graphic adds no corners, but its children are still visited.
    void Include(const Object& object) {
        if (!object.IsActiveSelf())
            return;
        for (auto& component : object.Components())
            if (component->GetRole() == ComponentRole::Graphic)
                for (auto corner : object.Rect().WorldCorners())
                    Include(corner);
        for (auto& child : object.Children())
            Include(*child);
    }
    Area Get() const { return {low.x, low.y, high.x - low.x, high.y - low.y}; }

private:
    void Include(Vector2 corner) {
        // The first corner sets both ends. Without this case, the box would also contain the
        // origin: blocks from x = 5 to x = 8 would give 0 to 8.
        low = isEmpty ? corner : Vector2{std::min(low.x, corner.x), std::min(low.y, corner.y)};
        high = isEmpty ? corner : Vector2{std::max(high.x, corner.x), std::max(high.y, corner.y)};
        isEmpty = false;
    }

    Vector2 low, high;
    bool isEmpty = true;
};

Area BoundsOf(const SnapBlockWorld::BlockList& blocks) {
    Bounds bounds;
    for (auto& block : blocks)
        if (block->View)
            bounds.Include(*block->View->ViewObject());
    return bounds.Get();
}

} // namespace

void ProgrammingCanvasView::Initialize(const Common::ManagerBundle* managers) {
    backgroundHandler = managers->GetManager<BackgroundHandler>();
}

// A second call throws even if it passes the same world.
void ProgrammingCanvasView::SetSnapBlockWorld(Programming::SnapBlockWorld& newWorld) {
    if (world)
        throw std::logic_error("SnapBlockWorld set twice!");
    world = newWorld;
}

void ProgrammingCanvasView::SetAsChild(ISnapBlockView& view) {
    // Keeps the position relative to the parent, so that the numbers in canvas units stay the same
    // and the place in the world follows from the canvas.
    view.RootObject()->SetParent(GetObject(), Object::Keep::Local);
}

void ProgrammingCanvasView::AddCommentBox() {
    if (!FeatureManager::Instance->FeatureIsEnabled(Feature::CommentBlocks)) {
        Logger::LogManager::GetLogger("Programming.ProgrammingCanvasView")
            .Info("Unable to add comment blocks because the feature isn't enabled");
        return;
    }
    // Comes after the feature check, so that a refused call leaves no undo step, and before the
    // block is created, so that undo can remove it.
    CanvasContent::Current().RecordStep();
    auto comment = std::dynamic_pointer_cast<CommentBlock>(
        BlockModelFactory::CreateBlock(BlockDefinitionManager::Instance->GetBlockDefinition("Comment")));
    ProjectDeserializer::CreateAndPlaceStrip(comment, CameraManager::Instance->CurrentPosition(), *this);
    // Stores the text at once, because comments without a stored text are not loaded again by an undo or redo.
    comment->SetComment(comment->CommentContent);
}

Area ProgrammingCanvasView::CalculateCanvasContentWorldBounds() const {
    return world ? BoundsOf(world->GetAllSnapBlocks()) : Area();
}

Area ProgrammingCanvasView::CalculateWorldBoundsForBlockStrip(ISnapBlock& block) const {
    return BoundsOf(world->GetAllConnectedSnapBlocksForBlock(block));
}

// Only considers the part of a block that carries its icon. The user cannot recognise a block by an empty lane, however
// large the lane is.
bool ProgrammingCanvasView::ShowsBlocksIn(const Area& area) const {
    // Compares the overlap on one axis with half of the shorter range. For an area from 1 to 10
    // and a face from 0 to 1.5, the overlap is 0.5, which is less than 0.75, so the face is not
    // seen. If the area begins at 0.5, the overlap is 1 and the face is seen. Ranges that do not
    // touch give a negative overlap and fail too.
    auto isSeen = [](float low, float high, float begin, float end) {
        return std::min(high, end) - std::max(low, begin) > std::min(high - low, end - begin) / 2;
    };
    return std::ranges::any_of(world->GetAllSnapBlocks(), [&](auto& block) {
        // The content of each block must be a `BlockView`, because this cast throws
        // `std::bad_cast` for anything else.
        auto& view = dynamic_cast<BlockView&>(*block->View->ContentView());
        auto face = view.BackgroundHandler().BodyOverlay->Rect().WorldArea();
        return isSeen(area.x, area.Max().x, face.x, face.Max().x) && isSeen(area.y, area.Max().y, face.y, face.Max().y);
    });
}

bool ProgrammingCanvasView::ScreenPointOverViews(Vector2 pixels, const Camera& camera) const {
    // The point is converted to the world once, and then into the local space of each block, where
    // it can be compared with the block's own rectangle whatever the scale of the canvas is.
    return std::ranges::any_of(world->GetAllSnapBlocks(), [place = camera.ToWorld(pixels)](auto& block) {
        auto& area = block->View->ContentView()->RectTransform();
        return area.LocalArea().Contains(area.FromWorld(place));
    });
}

bool ProgrammingCanvasView::IsPointOverCanvas(const Pointer& pointer) const {
    // Two levels up is the root of the whole canvas, so a pointer over the background counts as
    // well. A pointer with nothing under it does not.
    return pointer.under && pointer.under->IsBelow(*GetObject().Parent()->Parent());
}

bool ProgrammingCanvasView::GetVisibility() const {
    return GetObject().Parent()->Get<Canvas>().IsEnabled();
}

// Needs `Initialize` to have run, because that sets the background handler.
void ProgrammingCanvasView::SetVisibility(bool visible) {
    GetObject().Parent()->Get<Canvas>().SetEnabled(visible);
    backgroundHandler->SetEnableBackground(visible);
}

Ref<ProgrammingCanvasPropertyManager> ProgrammingCanvasPropertyManager::Instance;

std::optional<Common::ManagerTypes> ProgrammingCanvasPropertyManager::DependencyTypes() const {
    return Common::DependsOn<SnapSystemFacade>();
}

void ProgrammingCanvasPropertyManager::Initialize(const Common::ManagerBundle*) {
    Instance = this;
    // The preview view has the same base class, but it is not below this object, so this search
    // cannot return it.
    MainCanvasView = GetObject().FindInChildren<ProgrammingCanvasView>();
    MainCanvasView->SetSnapBlockWorld(*SnapBlockManager::Instance);
    SnapSystemConfiguration::Current().ProgrammingParentTransform = MainCanvasView->GetObject();
    // This is a mask with one bit for each layer, not a layer number: layer 9 becomes 512.
    SnapSystemConfiguration::Current().IgnoreLayerMask = 1u << LayerManager::CompositePreviewLayer;
    // The functions of `CanvasContent` that load, save or copy use this view, so they must not be
    // called earlier.
    CanvasContent::Current().View = MainCanvasView;
    HeldBlocks = MainCanvasView->GetObject().FindChild("HeldBlocks");

    // The view only receives a reference to this world, so the member has to keep it alive.
    previewWorld = SnapSystemFacade::CreateSimpleSnapBlockWorld();
    PreviewCanvasView = GetObject().Parent()->FindInChildren<CompositePreviewCanvasView>();
    PreviewCanvasView->SetSnapBlockWorld(*previewWorld);
}

} // namespace Programming
