/*
 * Asks for pictures of the canvas and checks when, and with what, the receivers are called. A
 * request to the generator returns before its receiver is called; the frames that a test runs
 * afterwards render the picture through a renderer that draws nothing and notes the view instead.
 * PNG requests continue to the codec and, in the storage tests, to a file that is then read back.
 * The receivers write to variables of the test, so a test has to run frames before it looks at
 * them.
 */
#include "CanvasTest.h"

#include "qbe/canvas/ProgrammingCanvasView.h"
#include "qbe/canvas/pictures/ThumbnailManager.h"
#include "qbe/files/ProjectFolder.h"
#include "tests/engine/PlainPictureCodec.h"

using namespace Programming;
using Engine::SpritePtr;

namespace {

// Records the requested view as "x y zoom width height", and the names of the canvases that the camera would see.
struct NotingRenderer : Engine::IRenderer {
    std::string view;
    std::vector<std::string> seen;
    // While this is set, `Render` throws before it writes anything, so `view` and `seen` keep the
    // values of the last picture that succeeded.
    bool fails = false;

    // The renderer is current for as long as the fixture lives. The destructor leaves none behind,
    // rather than the one that was set before.
    NotingRenderer() { SetCurrent(this); }
    ~NotingRenderer() override { SetCurrent(nullptr); }

    Engine::Picture Render(const Engine::Camera& camera, int width, int height) override {
        if (fails)
            throw std::runtime_error("The graphics card is on fire.");
        std::ostringstream text;
        auto at = camera.Rect().WorldPosition();
        text << at.x << ' ' << at.y << ' ' << camera.OrthographicSize() << ' ' << width << ' ' << height;
        view = text.str();
        seen.clear();
        // One item on a visible layer is enough for a canvas to count. Positions are not compared
        // with the view, so a canvas beside the picture is noted too.
        for (auto canvas : Engine::Canvas::InDrawingOrder())
            if (std::ranges::any_of(canvas->GetDrawList().items, [&](auto& item) { return camera.Sees(item.layer); }))
                seen.push_back(canvas->GetObject().Name());
        // The cast comes before the multiplication, so the product is computed as `std::size_t`
        // and not as `int`.
        return {width, height, std::vector<Engine::Color32>(static_cast<std::size_t>(width) * height)};
    }
};

class ThumbnailsTest : public CanvasTest {
protected:
    // All 32 bits are set, so this mask excludes no layer.
    static constexpr std::uint32_t everything = ~0u;

    PlainPictureCodec codec;
    NotingRenderer renderer;
    // The references bind while the fixture is constructed, after its base class, so both
    // instances must exist by then.
    ThumbnailGenerator& generator = *ThumbnailGenerator::Instance;
    ThumbnailManager& thumbnails = *ThumbnailManager::Instance;

    // Runs frames until the condition holds. Sleeps after each frame, because pictures are encoded and read in the
    // background.
    template <class Condition>
    void FramesUntil(Condition holds) {
        // The condition is checked before the first frame, so nothing runs if it holds already.
        // After 1000 frames the loop gives up silently, and the expectations that follow have to
        // notice.
        for (int i = 0; i < 1000 && !holds(); ++i) {
            Frame();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }
};

TEST_F(ThumbnailsTest, ShowWhatTheCameraSeesOfTheBlocksAtTheEndOfTheFrame) {
    Load("Start WaitForTime");
    camera->SetCurrentPosition({1, 2});
    camera->SetCurrentZoom(3);
    SpritePtr picture;
    auto keep = [&](auto& taken) { picture = taken; };
    generator.GenerateThumbnail({.CullingMask = camera->ProgrammingCamera().LayerMask()}, keep);
    camera->SetCurrentPosition({5, 5});
    camera->SetCurrentZoom(4);
    Engine::Screen::Current().size = {800, 600};
    EXPECT_EQ(picture, nullptr);
    Frame();
    ASSERT_TRUE(picture);
    EXPECT_FALSE(generator.GeneratingThumbnail());
    // The position is that of the request, 1 2, but the zoom is the 4 that was set after it. The
    // size does not follow the screen, which is 800 by 600 by now.
    EXPECT_EQ(renderer.view, "1 2 4 1280 800");
    EXPECT_THAT(renderer.seen, testing::ElementsAre("ProgrammingCanvas")) << "the thumbnail must not show the mat";
    EXPECT_EQ(picture->size, Vector2(1280, 800));

    // Fractions of a pixel are cut off, not rounded: 1124.9 by 540.2 becomes 1124 by 540.
    generator.GenerateThumbnail({.CullingMask = everything,
                                 .CameraWorldPosition = Vector2{-1, 0},
                                 .Zoom = 2.5f,
                                 .Dimensions = Vector2{1124.9f, 540.2f}},
                                keep);
    Frame();
    EXPECT_EQ(renderer.view, "-1 0 2.5 1124 540");
    // A zoom of 0 counts as no zoom at all, so the camera's 4 is used, just as its position 5 5
    // replaces the one that is left out.
    generator.GenerateThumbnail({.CullingMask = everything, .Zoom = 0.0f}, keep);
    Frame();
    EXPECT_EQ(renderer.view, "5 5 4 1280 800") << "without a stored view, the current one must be used";
}

TEST_F(ThumbnailsTest, ShowACanvasThatIsHidden) {
    Load("Start");
    auto& view = *ProgrammingCanvasPropertyManager::Instance->MainCanvasView;
    view.SetVisibility(false);
    // The canvas has to be visible to the camera during the render and hidden again afterwards, so
    // that taking a picture leaves no trace.
    generator.GenerateThumbnail({.CullingMask = everything}, [](auto&) {});
    Frame();
    EXPECT_THAT(renderer.seen, testing::ElementsAre("ProgrammingCanvas"));
    EXPECT_FALSE(view.GetVisibility());
}

// Each case makes three requests, the last of them from inside the receiver of the second, and
// disturbs the generator before a frame has run. The case that destroys the scene must stay last,
// because it takes the generator's parent object with it.
TEST_F(ThumbnailsTest, AreAnsweredWhateverHappens) {
    struct Case {
        const char* name;
        std::function<void()> happens;
        bool hasPicture;
    };
    for (auto& [name, happens, hasPicture] :
         {Case{"nothing", [] {}, true}, Case{"the managers end", [&] { generator.TearDown(); }, true},
          Case{"no display", [] { Engine::IRenderer::SetCurrent(nullptr); }, false},
          Case{"an error", [&] { renderer.fails = true; }, false},
          Case{"the scene ends", [&] { generator.GetObject().Parent()->Destroy(); }, false}}) {
        SCOPED_TRACE(name);
        // Two of the cases leave the renderer detached or failing, so both are reset before the
        // next one.
        Engine::IRenderer::SetCurrent(&renderer);
        renderer.fails = false;
        std::vector<bool> answers;
        ThumbnailView view{.CullingMask = everything, .CameraWorldPosition = Vector2(), .Dimensions = Vector2{2, 1}};
        generator.GenerateThumbnail(view, [&](auto& picture) {
            EXPECT_TRUE(generator.GeneratingThumbnail());
            answers.push_back(picture != nullptr);
            // A receiver that throws must not keep the other two requests from being answered.
            throw std::runtime_error("The receiver fails.");
        });
        generator.GeneratePng(view, [&](auto& png) {
            // A missing PNG gives false here. A present one must start with its size, 2x1, as the
            // view asks.
            answers.push_back(png && png->starts_with("2x1 "));
            generator.GenerateThumbnail(view, [&](auto& picture) { answers.push_back(picture != nullptr); });
        });
        happens();
        FramesUntil([&] { return answers.size() == 3; });
        EXPECT_EQ(answers, std::vector<bool>(3, hasPicture));
    }
    // Only the receiver's own exception may be reported. A missing display or a failing renderer
    // is told by a null picture instead.
    EXPECT_THAT(std::exchange(errors, {}), testing::Each("std::runtime_error: The receiver fails."));
}

class StoredThumbnailsTest : public ThumbnailsTest {
protected:
    std::filesystem::path path = Engine::Storage::Current().data / "project";
    PProject project{std::make_shared<PMetaData>(PMetaData{"", "", "Crane", "thumbnail.png"}),
                     std::make_shared<ProjectFolder>(path, SaveStrategy::NormalSave),
                     nullptr,
                     {}};
    std::vector<SpritePtr> loaded;

    StoredThumbnailsTest() { std::filesystem::create_directories(path); }
    // Within this fixture, this hides the `Load` that takes a program. The metadata is copied, so
    // that another name does not change `project` itself.
    void Load(const std::string& name = "thumbnail.png") {
        auto metaData = std::make_shared<PMetaData>(*project.metaData);
        metaData->thumbnail = name;
        thumbnails.LoadThumbnail(ProjectInfo(metaData, project.ProjectLocation),
                                 [this](auto& picture) { loaded.push_back(picture); });
    }
};

TEST_F(StoredThumbnailsTest, AreToldOfAndReadOnceTheyAreWhole) {
    std::vector<std::string> updated;
    thumbnails.OnThumbnailUpdated.Add([&](const ProjectInfo& info) { updated.push_back(info.Name()); });
    generator.GeneratePng({.CullingMask = everything, .Dimensions = Vector2{3, 2}},
                          [&](auto& png) { thumbnails.SaveThumbnail(project, png.value()); });
    // The old picture is on disk and its loading is requested before any frame has run, so the new
    // PNG is still to come. The load must wait for it and give 3 by 2, not 1 by 1.
    Engine::ReplaceFile(path / "thumbnail.png", "1x1 ");
    Load();
    FramesUntil([&] { return !loaded.empty(); });
    EXPECT_EQ(updated, std::vector<std::string>{"Crane"});
    EXPECT_EQ(loaded.at(0)->size, Vector2(3, 2)) << "the new thumbnail must be loaded, not the old one";
}

TEST_F(StoredThumbnailsTest, AreNoneWhereNothingCanBeRead) {
    // No file exists yet. This gives null without an error, which is why only three errors are
    // expected for four loads.
    Load();
    Engine::ReplaceFile(path.parent_path() / "secret.png", "1x1 ");
    // Both ways out of the project folder are tried, a relative path and an absolute one, to a
    // file that exists and could be decoded.
    Load("../secret.png");
    Load((path.parent_path() / "secret.png").string());
    EXPECT_EQ(loaded, std::vector<SpritePtr>(3)) << "refused paths must return null at once";
    Engine::ReplaceFile(path / "thumbnail.png", "no picture");
    Load();
    // Unlike a refused path, a file that exists is read in the background, so its failure arrives
    // only after some frames.
    FramesUntil([&] { return loaded.size() == 4; });
    EXPECT_EQ(loaded, std::vector<SpritePtr>(4));
    using testing::HasSubstr;
    EXPECT_THAT(std::exchange(errors, {}),
                testing::ElementsAre(HasSubstr("Unsafe filepath"), HasSubstr("Unsafe filepath"),
                                     HasSubstr("cannot decode the picture")));
}

} // namespace
