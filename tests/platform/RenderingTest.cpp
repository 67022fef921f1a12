/*
 * Builds small scenes, renders them and checks single pixels or whole pictures. Most tests add
 * parts with `Place` and `Fill`, take a `Shot` and read it with `At`. Parts stay in the scene
 * until they are destroyed, so later steps of a test also see what earlier ones have added. Two
 * tests run the device's loop instead, where the components `Visitor` and `Flicker` change the
 * scene at fixed frame numbers and then quit. Tests that replace the current storage put the old
 * one back at their end.
 */
#include "Screen.h"

#include "engine/draw/Assets.h"
#include "engine/draw/PictureCodec.h"
#include "engine/draw/Renderer.h"
#include "engine/services/Screen.h"
#include "engine/services/Storage.h"
#include "engine/services/System.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

using namespace Engine;

namespace Engine {
// GoogleTest finds this function through the type of its argument, so it must be in the namespace
// of `Color32`. The casts make the stream print numbers instead of characters.
void PrintTo(Color32 c, std::ostream* out) {
    *out << "(" << int(c.r) << ", " << int(c.g) << ", " << int(c.b) << ", " << int(c.a) << ")";
}
} // namespace Engine

namespace {

constexpr Color red{1, 0, 0, 1}, green{0, 1, 0, 1}, white{1, 1, 1, 1};
constexpr Color32 nothing{0, 0, 0, 0};

// A canvas of 100 by 100 units that fills the picture. One unit is one pixel.
class RenderingTest : public ScreenTest {
protected:
    // Members are initialized in the order of their declaration. The canvas takes the camera's
    // address, so it must come after the camera.
    Object& cameraObject = NewObject("camera");
    Camera& camera = cameraObject.Add<Camera>();
    Object& canvas = NewObject("canvas").Add<Canvas>(&camera).GetObject();

    RenderingTest() {
        // The size is half the visible height: 50 shows 100 units on the 100 pixels of a shot.
        camera.SetOrthographicSize(50);
        canvas.Rect().SetSize({100, 100});
    }

    // With both anchors and the pivot at the lower left corner, the area counts from that corner
    // of the parent, and the size delta is the whole size.
    static Object& Place(Object& parent, Area area) {
        auto& object = parent.AddChild("part");
        object.Rect().SetAnchors({0, 0}, {0, 0});
        object.Rect().SetPivot({0, 0});
        object.Rect().SetAnchoredPosition(area.Min());
        object.Rect().SetSizeDelta(area.Size());
        return object;
    }
    Object& Fill(Area area, Color color, SpritePtr sprite = nullptr) {
        auto& object = Place(canvas, area);
        object.Add<Image>(ImageLook{.sprite = std::move(sprite), .color = color});
        return object;
    }
    Picture Shot() { return IRenderer::Current().Render(camera, 100, 100); }
    // Rows follow each other from the lowest up. There is no check of the range: an x beyond the
    // width reads from the next row.
    static Color32 At(const Picture& picture, int x, int y) { return picture.pixels[y * picture.width + x]; }
};

TEST_F(RenderingTest, ThePictureCountsFromTheBottomAndIsClearWhereNothingIs) {
    Fill({0, 0, 20, 10}, red.WithAlpha(0.5f));
    auto picture = Shot();
    // The colour is not multiplied by the alpha: red stays 255, and only the alpha becomes 128,
    // half of 255 rounded up.
    EXPECT_EQ(At(picture, 5, 5), (Color32{255, 0, 0, 128}));
    EXPECT_EQ(At(picture, 19, 9), (Color32{255, 0, 0, 128}));
    // An area of 20 by 10 covers the columns 0 to 19 and the rows 0 to 9.
    EXPECT_EQ(At(picture, 20, 5), nothing);
    EXPECT_EQ(At(picture, 5, 10), nothing);
    camera.SetBackground(green);
    EXPECT_EQ(At(Shot(), 50, 50), ToColor32(green));
}

TEST_F(RenderingTest, OnlyTheLayersOfTheMaskAreSeenAndTheLastIsOnTop) {
    Fill({0, 0, 100, 100}, red).SetLayer(3);
    Fill({0, 0, 50, 100}, green).SetLayer(4);
    EXPECT_EQ(At(Shot(), 10, 10), ToColor32(green));
    camera.SetLayerMask(1u << 3);
    EXPECT_EQ(At(Shot(), 10, 10), ToColor32(red));
    camera.SetLayerMask(1u << 4);
    // Only the red image of layer 3, which the mask now leaves out, reaches this far to the right.
    EXPECT_EQ(At(Shot(), 90, 10), nothing);
}

TEST_F(RenderingTest, WhatCoversEverythingHidesOnlyWhatLiesBelow) {
    Fill({0, 0, 50, 100}, green);
    Fill({0, 0, 100, 100}, white.WithAlpha(0.2f));
    // A fifth of white over green adds 0.2 * 255 = 51 to red and blue, while green stays at 255.
    EXPECT_EQ(At(Shot(), 10, 10), (Color32{51, 255, 51, 255}));
    Fill({-10, -10, 120, 120}, red);
    Fill({0, 0, 10, 10}, green);
    auto picture = Shot();
    EXPECT_EQ(At(picture, 5, 5), ToColor32(green));
    EXPECT_EQ(At(picture, 30, 30), ToColor32(red));
    EXPECT_EQ(At(picture, 99, 99), ToColor32(red));
}

TEST_F(RenderingTest, TurnedClipsHoldTogether) {
    auto& outer = Place(canvas, {20, 20, 60, 60});
    outer.Add<ClipRectangle>();
    // The part turns around its lower left corner. Its center, at (30, 30) from there, moves to
    // (0, 42.4264) when turned by 45 degrees, and 42.4264 - 12.4264 = 30 is the center of `outer`.
    auto& inner = Place(outer, {30, -12.4264f, 60, 60}); // has the same center as `outer`
    inner.Rect().SetLocalEulerAngles({0, 0, 45});
    inner.Add<ClipRectangle>();
    // Larger than both clips in each direction, so that they alone limit the red.
    auto& content = Place(inner, {-100, -100, 300, 300});
    content.Add<Image>().SetColor(red);

    auto picture = Shot();
    EXPECT_EQ(At(picture, 50, 50), ToColor32(red));
    EXPECT_EQ(At(picture, 50, 22), ToColor32(red));
    EXPECT_EQ(At(picture, 50, 18), nothing) << "below the outer clip";
    // The turned clip is a diamond that reaches 42.4 from the center (50, 50). This pixel is 26
    // away in both directions, and 26 + 26 is more than that.
    EXPECT_EQ(At(picture, 24, 24), nothing) << "in the outer clip, beside the inner one";
    EXPECT_EQ(At(picture, 10, 50), nothing) << "in the inner clip, beside the outer one";
}

TEST_F(RenderingTest, MaterialsTurnPicturesIntoColours) {
    // A black, a white and a transparent pixel, side by side.
    auto sprite = MakeSprite({3, 1, {{0, 0, 0, 255}, {255, 255, 255, 255}, {255, 255, 255, 0}}});
    Material block(Material::Kind::Block, {},
                   {{"_ColorPrimary", {0, 0.6f, 0, 1}}, {"_ColorSecondary", {0, 0, 0.6f, 1}}});
    Material ghost(Material::Kind::Ghost, {}, {{"_GhostColor", {0, 0, 1, 0.2f}}});
    EXPECT_TRUE(errors.empty());
    // Setting a property of another kind must report one error. The exchange also takes it out of
    // the list.
    block.SetColor("_GhostColor", red);
    EXPECT_EQ(std::exchange(errors, {}).size(), 1u) << "this property belongs to another kind of material";
    struct Case {
        const char* name;
        Color color;
        std::optional<Material> material;
        Color32 black, white;
    };
    for (auto& [name, color, material, black, light] :
         {Case{"tinted", red, {}, {0, 0, 0, 255}, {255, 0, 0, 255}},
          Case{"block", {0, 0, 0, 1}, block, {0, 0, 153, 255}, {0, 153, 0, 255}},
          Case{"lit block", {0.1f, 0, 0.2f, 1}, block, {208, 0, 255, 255}, {26, 153, 51, 255}},
          Case{"ghost", red, ghost, {0, 0, 255, 51}, {0, 0, 255, 51}}}) {
        SCOPED_TRACE(name);
        // Each of the three pixels becomes 33 wide, with centers at 16.5, 49.5 and 82.5. The
        // columns 10, 49 and 90 lie at a center or between one and the outer edge, where no
        // neighbour is mixed in.
        auto& object = Fill({0, 0, 99, 50}, color, sprite);
        if (material)
            object.Find<Image>()->SetMaterial(std::make_shared<Material>(*material));
        auto picture = Shot();
        EXPECT_EQ(At(picture, 10, 10), black);
        EXPECT_EQ(At(picture, 49, 10), light);
        EXPECT_EQ(At(picture, 90, 10), nothing);
        // Otherwise the next case would be drawn over this one, and the ghost would let it show
        // through.
        object.Destroy();
    }
}

TEST_F(RenderingTest, BlurMixesWhatLiesBehindOrThePicture) {
    auto blur = [](float radius) {
        return std::make_shared<Material>(Material::Kind::Blurred, std::map<std::string, float>{{"_Size", radius}});
    };
    // The sprite has the same red and green halves as the scene behind the cover, so the same
    // colours are expected in both rows.
    std::vector<Color32> halves(100, ToColor32(red));
    std::fill(halves.begin() + 50, halves.end(), ToColor32(green));
    auto sprite = MakeSprite({100, 1, halves});
    Fill({0, 0, 50, 100}, red);
    Fill({50, 0, 50, 100}, green);
    auto& cover = *Fill({0, 0, 100, 40}, white).Find<Image>();
    auto& picture = *Fill({0, 60, 100, 40}, white, sprite).Find<Image>();
    for (float radius : {0.0f, 12.0f}) {
        cover.SetMaterial(blur(radius));
        picture.SetMaterial(blur(radius));
        auto shot = Shot();
        // Row 20 runs through the cover, which has no sprite and blurs what is behind it. Row 80
        // runs through the picture, which blurs its own sprite.
        for (int y : {20, 80}) {
            SCOPED_TRACE(testing::Message() << "radius " << radius << ", row " << y);
            EXPECT_EQ(At(shot, 10, y).r, 255);
            EXPECT_EQ(At(shot, 90, y).g, 255);
            // Column 50 is the first green one. It has no red without a blur, and about half of
            // 255 with one.
            EXPECT_NEAR(At(shot, 50, y).r, radius > 0 ? 128 : 0, 20);
        }
        EXPECT_EQ(At(shot, 49, 50), ToColor32(red)) << "between the blurred areas";
    }
}

TEST_F(RenderingTest, CamerasRenderIntoPicturesThatOthersShow) {
    auto target = MakeSprite({10, 10, {}});
    auto& other = NewObject("other").Add<Camera>();
    other.SetTarget(target);
    other.SetBackground(green);
    // Without any layer, this camera draws nothing but its background.
    other.SetLayerMask(0);
    Fill({0, 0, 100, 100}, white, target);
    // The shot is taken with the main camera, but must also bring the target of `other` up to
    // date, or the image would show old pixels.
    EXPECT_EQ(At(Shot(), 50, 50), ToColor32(green));
    other.SetBackground(red);
    EXPECT_EQ(At(Shot(), 50, 50), ToColor32(red));

    // Green goes into another picture while `target` still holds red. When `target` comes back, it
    // must be rendered again although the camera's look has not changed since the last shot.
    other.SetTarget(MakeSprite({10, 10, {}}));
    other.SetBackground(green);
    Shot();
    other.SetTarget(target);
    EXPECT_EQ(At(Shot(), 50, 50), ToColor32(green));
}

TEST_F(RenderingTest, MorePicturesThanOnePageHolds) {
    constexpr int count = 1500, size = 40;
    std::vector<SpritePtr> sprites;
    // Red wraps around after 255, so green tells the rounds apart: 777 = 3 * 256 + 9 gives red 9
    // and green 120.
    auto colorOf = [](int i) { return Color32{std::uint8_t(i), std::uint8_t(i / 256 * 40), 77, 255}; };
    for (int i = 0; i < count; ++i)
        sprites.push_back(MakeSprite({size, size, std::vector<Color32>(size * size, colorOf(i))}));
    sprites.push_back(MakeSprite({1000, 3, std::vector<Color32>(3000, {9, 9, 9, 255})}));
    // Puts 50 pictures of 2 by 2 units in each row. The 1500 small ones fill 30 rows, so the wide
    // one, with the index 1500, starts the next row at y = 60.
    for (int i = 0; i <= count; ++i)
        Fill({float(i % 50) * 2, float(i / 50) * 2, 2, 2}, white, sprites[i]);
    auto picture = Shot();
    for (int i = 0; i < count; i += 7)
        ASSERT_EQ(At(picture, i % 50 * 2, i / 50 * 2), colorOf(i)) << i;
    EXPECT_EQ(At(picture, 0, 60), (Color32{9, 9, 9, 255}));

    // Zooms in on one picture. The renderer skips pictures outside the view, but must still draw the neighbours, which
    // are partly visible.
    camera.SetOrthographicSize(2);
    for (int i : {51, 777, 1448}) {
        // The canvas has its center at the world's origin. Picture 51 is in column 1 and row 1,
        // with its center at (3, 3) on the canvas, which is (-47, -47) in the world.
        camera.Rect().SetWorldPosition({float(i % 50 * 2 - 49), float(i / 50 * 2 - 49), 0});
        auto close = Shot();
        for (int y : {-1, 0, 1})
            for (int x : {-1, 0, 1})
                EXPECT_EQ(At(close, 50 + 49 * x, 50 + 49 * y), colorOf(i + x + 50 * y)) << i << " " << x << " " << y;
    }
}

TEST_F(RenderingTest, TextsFindRoomBesideAnyNumberOfPictures) {
    // These pictures fill all atlas pages that pictures may use, so that the text needs another page.
    for (int i = 0; i < 264; ++i) {
        int size = i < 256 ? 256 : 248;
        Fill({0, 0, 1, 1}, red, MakeSprite({size, size, std::vector<Color32>(size * size)}));
    }
    // Draws the pictures before the text exists, so that they take their room first.
    Shot();
    Place(canvas, {0, 0, 100, 100}).Add<Text>("W", TextStyle{.size = 90, .bold = true}).SetColor(red);
    auto picture = Shot();
    auto isRed = [](Color32 color) { return color == ToColor32(red); };
    // Counts only pure red, so the soft edges of the letter are left out. The tolerance allows for
    // them.
    EXPECT_NEAR(double(std::ranges::count_if(picture.pixels, isRed)), 2300, 400);
}

TEST_F(RenderingTest, ASpritesNewPixelsAreSeen) {
    auto sprite = MakeSprite({1, 2, {ToColor32(red), ToColor32(green)}});
    Fill({0, 0, 100, 100}, white, sprite);
    EXPECT_EQ(At(Shot(), 50, 10), ToColor32(red)) << "the first row is the lowest";
    EXPECT_EQ(At(Shot(), 50, 90), ToColor32(green));
    // The sprite object stays the same, but gets a picture of another size and a higher version.
    // The image must show it without being set again.
    sprite->picture = std::make_shared<Picture>(Picture{1, 1, {ToColor32(white)}});
    ++sprite->version;
    EXPECT_EQ(At(Shot(), 50, 10), ToColor32(white));
}

TEST_F(RenderingTest, APointFilterKeepsTheEdgesOfEnlargedPixels) {
    for (bool pointFilter : {false, true}) {
        auto sprite = MakeSprite({2, 1, {ToColor32(red), ToColor32(green)}});
        sprite->pointFilter = pointFilter;
        auto& object = Fill({0, 0, 100, 100}, white, sprite);
        auto picture = Shot();
        // The two pixels meet between the columns 49 and 50. Without the point filter, the colours
        // blend there, so neither column may be pure.
        EXPECT_EQ(At(picture, 49, 50) == ToColor32(red), pointFilter);
        EXPECT_EQ(At(picture, 50, 50) == ToColor32(green), pointFilter);
        object.Destroy();
    }
}

TEST_F(RenderingTest, TextsLieWhereTheyAreMeasured) {
    TextStyle style{.size = 40, .bold = true};
    auto& object = Place(canvas, {0, 0, 100, 100});
    object.Add<Text>("HH", style).SetColor(red);
    auto size = ShapeText("HH", style)->size;
    auto picture = Shot();
    // The limits start the wrong way round, so that the first pixel found sets them. If there is
    // none, the height is -100 and the test fails.
    int lowest = 100, highest = 0, leftmost = 100, rightmost = 0;
    for (int y = 0; y < 100; ++y)
        for (int x = 0; x < 100; ++x)
            if (At(picture, x, y).a > 128) {
                lowest = std::min(lowest, y), highest = std::max(highest, y);
                leftmost = std::min(leftmost, x), rightmost = std::max(rightmost, x);
            }
    EXPECT_NEAR(highest - lowest, 40 * 0.73, 2) << "capital letters have about 73 % of the font size";
    // The text starts at the top of its area, so its measured height reaches down from row 100.
    EXPECT_GE(lowest, 100 - size.y);
    EXPECT_LT(leftmost, 8);
    EXPECT_NEAR(rightmost, size.x, 8);
}

TEST_F(RenderingTest, LettersHaveNoHolesWhereTheirStrokesOverlap) {
    Place(canvas, {0, 0, 100, 100}).Add<Text>("œ", TextStyle{.size = 80, .bold = true}).SetColor(red);
    auto picture = Shot();
    int most = 0;
    for (int y = 0; y < 100; ++y) {
        int strokes = 0;
        // Counts the steps from clear to covered along the row, one for each stroke. A hole where
        // two strokes overlap would split one and add a step.
        for (int x = 1; x < 100; ++x)
            strokes += At(picture, x, y).a > 128 && At(picture, x - 1, y).a <= 128;
        most = std::max(most, strokes);
    }
    EXPECT_EQ(most, 3) << "the o and the e share the stroke between them";
}

TEST_F(RenderingTest, EmojiBringTheirOwnColoursAndLeaveTheNextLetterItsRoom) {
    TextStyle style{.size = 60};
    Place(canvas, {0, 0, 100, 100}).Add<Text>("🤖", style).SetColor({0, 0, 0, 1});
    auto picture = Shot();
    // The text colour is black, so a clear difference between red and blue can come only from the
    // emoji itself.
    EXPECT_GT(std::ranges::count_if(picture.pixels, [](Color32 c) { return std::abs(c.r - c.b) > 60; }), 200);
    // The first column beyond the measured width must look like the last column of the picture, so
    // the emoji may not reach out of its room.
    int end = int(std::ceil(ShapeText("🤖", style)->size.x));
    for (int y = 0; y < 100; ++y)
        EXPECT_EQ(At(picture, end, y), At(picture, 99, y));
    EXPECT_NEAR(ShapeText("🤖🤖", style)->size.x, 2 * ShapeText("🤖", style)->size.x, 1)
        << "drawing an emoji must not change the width of later ones";
}

TEST_F(RenderingTest, ALittleChangeLooksAsIfAllWereDrawnAnew) {
    auto& clip = Place(canvas, {10, 10, 60, 60});
    clip.Add<ClipRectangle>();
    for (int i = 0; i < 12; ++i) {
        // Every third part lies in the clip. The parts overlap and are partly transparent, so a
        // wrong order of drawing changes pixels too.
        auto& part = Place(i % 3 ? canvas : clip, {float(i * 7), float(i * 5), 20, 20});
        part.SetName("part" + std::to_string(i));
        part.Add<Image>().SetColor({float(i) / 12, 0.5f, 1 - float(i) / 12, 0.7f});
        Place(part, {0, 0, 40, 20}).Add<Text>(std::to_string(i));
    }
    // Looks the part up by name each time, because the changes below move and destroy siblings,
    // and indexes would shift.
    auto part = [&](int i) -> Object& { return *(i % 3 ? canvas : clip).FindChild("part" + std::to_string(i)); };
    // The changes add up, and their order matters: part 2 is gone after "one less", and "last one
    // less" removes the green image that "one more" has added.
    std::pair<const char*, std::function<void()>> changes[] = {
        {"nothing", [] {}},
        {"colour", [&] { part(4).Find<Image>()->SetColor(red); }},
        {"place",
         [&] {
             part(7).Rect().SetAnchoredPosition({50, 3});
         }},
        {"longer text", [&] { part(5).Child(0).Find<Text>()->SetText("longer"); }},
        {"shorter text", [&] { part(5).Child(0).Find<Text>()->SetText("-"); }},
        {"in the clip",
         [&] {
             part(3).Rect().SetAnchoredPosition({55, 55});
         }},
        {"the clip",
         [&] {
             clip.Rect().SetLocalEulerAngles({0, 0, 20});
         }},
        {"one less", [&] { part(2).Destroy(); }},
        {"order", [&] { part(8).SetAsFirstSibling(); }},
        {"one more",
         [&] {
             Fill({60, 60, 30, 30}, green);
         }},
        {"last one less", [&] { canvas.Child(canvas.ChildCount() - 1).Destroy(); }},
    };
    for (auto& [name, change] : changes) {
        change();
        auto after = Shot();
        // The copy consists of new objects and takes the place of the hidden original, so the
        // second shot draws all of them anew. It must equal the shot taken right after the change.
        auto& copy = canvas.CopyTo(world.Scene());
        canvas.SetActive(false);
        EXPECT_TRUE(after.pixels == Shot().pixels) << name;
        // Only one of the two may be visible, or the partly transparent parts would be drawn
        // twice.
        copy.Destroy();
        canvas.SetActive(true);
    }
}

// A package that returns the same content for each path, so the sprites can use any file name.
struct OneFile : IPackage {
    std::string content;
    explicit OneFile(std::string newContent) : content(std::move(newContent)) {}
    std::optional<std::string> Read(std::string_view) const override { return content; }
    std::vector<std::string> List(std::string_view) const override { return {}; }
};

TEST_F(RenderingTest, ACloseViewIsSharp) {
    auto storage = Storage::Current();
    Storage::SetCurrent({std::make_shared<OneFile>("<svg viewBox='0 0 2 1'><rect width='1' height='1' fill='#f00'/>"
                                                   "<rect x='1' width='1' height='1' fill='#0f0'/></svg>"),
                         storage.data, storage.cache});
    auto sprite = std::make_shared<Sprite>();
    sprite->path = "halves.svg";
    sprite->size = {20, 10};
    Fill({40, 55, 20, 10}, white, sprite);
    Place(canvas, {46, 30, 20, 20}).Add<Text>("I", TextStyle{.size = 12}).SetColor(red);
    // Draws both at normal size first, so that zooming in starts from what was made for 20 pixels.
    Shot();
    camera.SetOrthographicSize(5);

    // Moves the camera to a point of the canvas and counts the pixels of a row that are mixed
    // colours, neither clear nor pure red or green.
    auto countBetween = [&](Vector2 center, int row) {
        camera.Rect().SetWorldPosition({center - Vector2{50, 50}, 0});
        auto shot = Shot();
        int count = 0;
        for (int x = 0; x < 100; ++x) {
            Color32 color = At(shot, x, row);
            count += color != nothing && color != ToColor32(red) && color != ToColor32(green);
        }
        // An empty view has no mixed pixels and would pass otherwise.
        EXPECT_NE(At(shot, 50, row), nothing);
        return count;
    };
    // Ten units fill 100 pixels here. A texture made for the normal size would be enlarged ten
    // times and blur the edge between the halves over about ten pixels.
    EXPECT_LE(countBetween({50, 60}, 50), 2);
    camera.SetOrthographicSize(0.5f);
    EXPECT_LE(countBetween({50, 60}, 50), 2) << "the picture now has a texture of its own";
    camera.SetOrthographicSize(5);
    EXPECT_LE(countBetween({48, 43}, 50), 4) << "a letter's stem has two soft edges";
    Storage::SetCurrent(storage);
}

// Saves a screenshot, then zooms in and out again. Saves a second screenshot 50 frames later, which must look the same.
struct Visitor : Component {
    Platform::Device& device;
    Camera& camera;
    std::string before = testing::TempDir() + "before.png", after = testing::TempDir() + "after.png";

    Visitor(Platform::Device& newDevice, Camera& newCamera) : device(newDevice), camera(newCamera) {}
    void Update() override {
        // The steps lie at least ten frames apart, so the view changes only some time after the
        // first screenshot was requested, and the app runs on for a while after the second
        // request.
        switch (++frame) {
        case 10:
            return device.SaveFirstPicture(before);
        case 20:
            return camera.SetOrthographicSize(30);
        case 30:
            return camera.SetOrthographicSize(50);
        case 80:
            return device.SaveFirstPicture(after);
        case 90:
            System::Current().Quit(0);
        }
    }

private:
    int frame = 0;
};

TEST_F(RenderingTest, AViewAtRestLooksAsIfItHadNeverMoved) {
    auto storage = Storage::Current();
    Storage::SetCurrent({std::make_shared<OneFile>("<svg viewBox='0 0 9 9'><circle cx='4' cy='5' r='3'/></svg>"),
                         storage.data, storage.cache});
    auto sprite = std::make_shared<Sprite>();
    sprite->path = "circle.svg";
    sprite->size = {33, 33};
    // The position is not on whole pixels, so even a shift by a part of a pixel would change the
    // soft edge of the circle.
    Fill({10.3f, 20.1f, 33, 33}, white, sprite);
    camera.SetBackground(green);
    auto& visitor = canvas.Add<Visitor>(Device(), camera);
    Device().Run(loop, world);
    auto read = [](const std::string& path) { return IPictureCodec::Current().Decode(ReadFile(path)); };
    auto before = read(visitor.before), after = read(visitor.after);
    // Ends the test if a screenshot is missing or unreadable, because both are dereferenced next.
    ASSERT_TRUE(before && after);
    EXPECT_TRUE(before->pixels == after->pixels);
    Storage::SetCurrent(storage);
}

// Makes the renderer free the memory that it no longer needs for pictures. To do so, deletes the `crowd` of pictures,
// and later lets more than 600 frames pass in which nothing changes.
struct Flicker : Component {
    Ref<Object> crowd;
    void Update() override {
        if (++frame == 5)
            crowd->Destroy();
        // The colour changes in each frame up to 129. From then on nothing changes until frame
        // 750, which makes about 620 frames at rest.
        if (frame < 130)
            GetObject().Get<Image>().SetColor(frame % 2 ? red : green);
        if (frame == 750)
            System::Current().Quit(0);
    }

private:
    int frame = 0;
};

TEST_F(RenderingTest, WhatIsLeftOfManyPicturesLooksTheSame) {
    auto sprite = [](int i, int size) {
        Color32 color{std::uint8_t(i), std::uint8_t(i / 256 * 40), 77, 255};
        return MakeSprite({size, size, std::vector<Color32>(size * size, color)});
    };
    std::vector<SpritePtr> kept, crowd;
    auto& many = Place(canvas, {0, 0, 100, 100});
    // Every tenth round also adds a small picture that stays. These 30 stripes, each 3 wide, fill
    // the columns 0 to 89 in the upper half, and the crowd lies in the lower half.
    for (int i = 0; i < 300; ++i) {
        auto& object = Place(many, {0, 0, 100, 50});
        object.Add<Image>(ImageLook{.sprite = crowd.emplace_back(sprite(i, 200)), .color = white});
        if (i % 10 == 0)
            Fill({float(i / 10) * 3, 50, 3, 50}, white, kept.emplace_back(sprite(i, 30)));
    }
    auto& flicker = Fill({90, 0, 10, 10}, red).Add<Flicker>();
    flicker.crowd = many;
    auto before = Shot();
    // Gives up the test's own references to the sprites, which would otherwise outlive the crowd's
    // objects. Those in `kept` remain.
    crowd.clear();
    // At this rate, the 750 frames take about one and a half seconds.
    Screen::Current().targetFrameRate = 500;
    Device().Run(loop, world);
    Screen::Current().targetFrameRate = 0;
    auto after = Shot();
    // Row 75 runs through the stripes. The flickering image covers only columns from 90 on, in the
    // lowest rows.
    for (int x = 0; x < 90; ++x)
        ASSERT_EQ(At(before, x, 75), At(after, x, 75)) << x;
}

} // namespace
