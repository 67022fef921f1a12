/*
 * Lays out pictures of the defined blocks in a scene with its own camera and services.
 * `OpenBlockGallery` sets up the services and the canvas first, then goes through the definitions
 * sorted by shape. For each it puts a display block, an empty block and a filled block on a
 * `Shelf`, which measures a picture before it gives it a place. `GalleryCamera` handles keys and
 * drags afterwards, and finds the blocks through `SnapBlockManager`.
 */
#include "BlockGallery.h"

#include "app/blocks/DefaultBlockSkinFactory.h"
#include "app/blocks/ExecutionHighlighter.h"
#include "app/blocks/KinetraBlockOverlayHandler.h"
#include "engine/scene/World.h"
#include "engine/services/Screen.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Keyboard.h"
#include "engine/ui/Pointer.h"
#include "engine/ui/Text.h"
#include "qbe/model/BlockDefinitionManager.h"
#include "qbe/model/BlockModelFactory.h"
#include "qbe/snap/SnapSystemFacade.h"
#include "qbe/views/BlockViewFactory.h"
#include "qbe/views/CanvasLinks.h"
#include "qbe/views/DisplayBlock.h"

namespace Kinetra {

using namespace Engine;
using namespace Programming;

namespace {

// Follows the mouse and the keys.
class GalleryCamera : public Component, public IBeginDrag, public IDrag {
public:
    explicit GalleryCamera(Camera& newCamera) : camera(newCamera) {}

    void Update() override {
        constexpr std::pair<Key, float> sizes[]{{Key(49), 10.0f}, {Key(50), 4.0f}, {Key(51), 1.5f}};
        for (auto& [key, size] : sizes)
            if (Keyboard::Current().WentDown(key))
                Zoom(size);
        if (Keyboard::Current().WentDown(Key(103)))
            ShowGhosts();
        if (Keyboard::Current().WentDown(Key(114)))
            ShowRunning();
        constexpr std::pair<Key, Vector2> ways[]{
            {Key::Left, {-1, 0}}, {Key::Right, {1, 0}}, {Key::Up, {0, 1}}, {Key::Down, {0, -1}}};
        // The step grows with the visible area: at size 4 an arrow key moves the camera by 4 world
        // units, at size 1.5 by 1.5.
        for (auto& [key, way] : ways)
            if (Keyboard::Current().WentDown(key))
                Move(way * camera->OrthographicSize());
    }
    void BeginDrag(Pointer&) override {}
    // The difference of two converted points leaves out the camera's own position. The camera
    // moves against the pointer, so the blocks seem to follow it.
    void Drag(Pointer& pointer) override { Move(camera->ToWorld({}) - camera->ToWorld(pointer.delta)); }

    // What is at the upper left stays there.
    void Zoom(float size) {
        // The corner has to be converted once before the size changes and once after. If it was at
        // (-2, 4) and is then at (1, 1), the camera moves by (-3, 3), and the corner shows (-2, 4)
        // again.
        Vector2 corner{0, camera->PixelSize().y}, before = camera->ToWorld(corner);
        camera->SetOrthographicSize(size);
        Move(before - camera->ToWorld(corner));
    }

private:
    // What a drag would leave behind.
    static void ShowGhosts() {
        auto& canvas = *SnapSystemConfiguration::Current().ProgrammingParentTransform;
        for (auto& block : SnapBlockManager::Instance->GetAllSnapBlocks()) {
            // The ghost is set from the block's current position, and only then is the block
            // itself hidden.
            block->View->SetGhostAtCurrentPosition(canvas);
            block->View->RootObject()->SetActive(false);
        }
    }

    // As the app lights up what runs; reporters show a value.
    static void ShowRunning() {
        for (auto& block : SnapBlockManager::Instance->GetAllSnapBlocks()) {
            // The cast to a reference throws if the content view isn't a `BlockView`, so every
            // block in the manager needs one.
            dynamic_cast<BlockView&>(*block->View->ContentView())
                .BackgroundHandler()
                .SetTint(ToColor(ExecutionHighlight::HighlightColor));
            // A reporter that isn't the root of its expression gets only the tint.
            if (auto reporter = dynamic_cast<DataBlock*>(block.get()); reporter && reporter->IsRootOfExpression()) {
                reporter->OutputDisplay->SetEnabled(true);
                reporter->OutputDisplay->SetDisplayedValue(7.5f, ParameterValueType::Decimal, ValueFlavour::Plain);
            }
        }
    }

    void Move(Vector2 way) {
        auto& place = camera->Rect();
        place.SetWorldPosition(place.WorldPosition() + Vector3(way));
    }

    Ref<Camera> camera;
};

struct Services : Trackable {
    BlockDefinitionManager definitions;
    SnapBlockManager blocks;
    SnapSystemFacade snapping;
    BlockViewFactory views;
    DefaultBlockSkinFactory skins;
    KinetraBlockOverlayHandler overlays{std::make_shared<KinetraParameterLookProvider>()};

    Services() {
        // The skin factory is linked before the services are initialized, so it is already in
        // place for whatever they set up.
        CanvasLinks::Current().BlockSkinFactory = &skins;
        definitions.Initialize(nullptr);
        blocks.Initialize(nullptr);
        snapping.Initialize(nullptr);
        views.Initialize(nullptr);
    }
    // This runs before the members are destroyed, so the link doesn't outlive `skins`.
    ~Services() { CanvasLinks::Current().BlockSkinFactory = nullptr; }
};

// Keeps them as long as the scene.
struct ServicesHolder : Component {
    // A copy of this component shares the same services and doesn't start a second set.
    std::shared_ptr<Services> services = std::make_shared<Services>();
};

std::shared_ptr<Block> Make(const char* typeName) {
    return BlockModelFactory::CreateBlock(typeName);
}

// Connects the models only. The added block is noted in `made`, from which `Show` creates the
// views and measures the picture. The block must have a snap point with the given name.
void PlugIn(Block& block, std::string_view point, const char* typeName, std::vector<std::shared_ptr<Block>>& made) {
    auto added = Make(typeName);
    SnapSystemFacade::AttachSnapPoint(*added->AnchorSnapPoint, *block.GetSnapPointByName(point));
    made.push_back(added);
}

// A reporter in every second parameter, and blocks in all lanes but the last.
std::vector<std::shared_ptr<Block>> Fill(Block& block) {
    std::vector<std::shared_ptr<Block>> made;
    // With three parameters, the first and the third get a reporter, and the second keeps its own
    // look. The reporter has to fit the type: a comparison for a truth value, the timer for the
    // rest.
    for (std::size_t i = 0; i < block.Parameters().size(); i += 2)
        PlugIn(block, BlockModelFactory::GetParameterSnapPointName(i),
               block.Parameters()[i]->ParameterDefinition->ValueType == ParameterValueType::Boolean ? "LessThanOperator"
                                                                                                    : "TimerRead",
               made);
    if (auto instruction = dynamic_cast<InstructionBlock*>(&block))
        for (std::size_t lane = 0;
             lane < std::max<std::size_t>(instruction->InnerCount(), 2) - 1 && lane < instruction->InnerCount(); ++lane)
            for (auto name : {"WaitForTime", "CountLoop"})
                PlugIn(block, BlockModelFactory::GetInnerStartSnapPointName(lane), name, made);
    return made;
}

// What its pieces cover of the world.
struct Bounds {
    // Starts inside out, so the first corner sets both ends. Without a single image the bounds
    // stay infinite, so a picture needs at least one before a shelf can place it.
    Vector2 min{INFINITY, INFINITY}, max{-INFINITY, -INFINITY};

    void Add(const Object& object) {
        for (auto piece : object.FindAllInChildren<Image>())
            for (auto corner : piece->Rect().WorldCorners()) {
                min = {std::min(min.x, corner.x), std::min(min.y, corner.y)};
                max = {std::max(max.x, corner.x), std::max(max.y, corner.y)};
            }
    }
};

// One picture after the other, row by row.
class Shelf {
public:
    // `place` puts the picture at a position and tells what it covers.
    void Add(const std::function<Bounds(Vector2)>& place) {
        // The picture is placed at the origin to be measured and then a second time where it
        // belongs, so `place` must be repeatable.
        auto bounds = place({});
        float width = bounds.max.x - bounds.min.x;
        // A picture 4 wide at x = 32 would end at 36, so it goes to a new row. This must be
        // settled before the position is used below.
        if (position.x + width > 34)
            NewRow();
        // Puts the upper left corner of the bounds on `position`. If they reach from (-1, -2) to
        // (3, 1), the picture is shifted by (1, -1).
        place(position - Vector2{bounds.min.x, bounds.max.y});
        position.x += width + gap;
        height = std::max(height, bounds.max.y - bounds.min.y);
    }
    void NewRow() {
        // Rows go downwards: after a row that starts at 0 and is 3 high, the next starts at -3.4.
        position = {0, position.y - height - gap};
        height = 0;
    }

private:
    static constexpr float gap = 0.4f;
    Vector2 position;
    float height = 0;
};

void Show(Shelf& shelf, const std::shared_ptr<Block>& block, bool fill) {
    auto made = fill ? Fill(*block) : std::vector<std::shared_ptr<Block>>();
    auto& world = *SnapBlockManager::Instance;
    // The block comes first, so its view is created before the views of the blocks plugged into
    // it.
    made.insert(made.begin(), block);
    for (auto& each : made)
        BlockViewFactory::CreateView(each, world);
    shelf.Add([&](Vector2 position) {
        world.PositionAndPlaceStrip(*block->View, position);
        Bounds bounds;
        // Plugged-in blocks can stick out of their host, so all of them count for the bounds.
        for (auto& each : made)
            bounds.Add(*each->View->RootObject());
        return bounds;
    });
}

} // namespace

void OpenBlockGallery(World& world) {
    auto& scene = world.OpenScene("Gallery");
    // This has to come first, because the code below uses the definitions and the view factory.
    scene.Add<ServicesHolder>();
    auto& camera = scene.AddChild("Camera").Add<Camera>();
    camera.SetBackground({0.31f, 0.455f, 0.5f, 1});
    camera.SetOrthographicSize(4);
    // The shelf starts at the origin and grows to the right and downwards, so the camera stands to
    // the right of it and below.
    camera.Rect().SetWorldPosition({6.8f, -3.7f, 0});

    auto& canvas = scene.AddChild("Canvas");
    canvas.Add<Canvas>(&camera);
    // 100 units of the canvas make one unit of the world, so the mat below is 1000 world units
    // wide and high.
    canvas.Rect().SetLocalScale(0.01f);
    SnapSystemConfiguration::Current().ProgrammingParentTransform = canvas;
    auto& mat = canvas.AddChild("Mat");
    mat.Rect().SetSize({100000, 100000});
    // The image is invisible, but it gives the pointer a surface, so the view can be dragged
    // between the blocks as well.
    mat.Add<Image>().SetAlpha(0);
    mat.Add<GalleryCamera>(camera);

    Shelf shelf;
    auto definitions = BlockDefinitionManager::Instance->BlockDefinitionMetadataViews();
    // Equal shapes come together, which the rows need. The stable sort keeps the given order
    // within a shape.
    std::ranges::stable_sort(definitions, std::greater(), [](auto& definition) { return definition->Shape(); });
    BlockShape last{};
    for (auto& entry : definitions) {
        auto definition = entry->GetBlockDefinition();
        if (std::exchange(last, definition->Shape()) != last)
            shelf.NewRow();
        Guard("the gallery", [&] {
            // A display block is moved by its own rectangle and not as a strip, so it has its own
            // function here instead of going through `Show`.
            auto& display = DisplayBlockFactory::CreateDisplayBlock(definition, canvas);
            shelf.Add([&](Vector2 position) {
                display.Rect().SetWorldPosition({position, 0});
                Bounds bounds;
                bounds.Add(display.GetObject());
                return bounds;
            });
            Show(shelf, BlockModelFactory::CreateBlock(definition), false);
            Show(shelf, BlockModelFactory::CreateBlock(definition), true);
        });
    }
}

} // namespace Kinetra
