/*
 * Checks that sprites load by path, that a catalogue gives them borders and labels, and that
 * folders can be listed, all against a package held in memory. SetUp makes that package the
 * current storage, where the loading functions find it, and TearDown empties the storage again.
 * The picture files are short texts such as "30x20", which the fixture's codec turns into pictures
 * of that size.
 */
#include "tests/engine/PlainPictureCodec.h"
#include "tests/engine/Stage.h"

#include "engine/draw/Assets.h"
#include "engine/services/Storage.h"

using namespace Engine;

namespace {

struct MapPackage : IPackage {
    std::map<std::string, std::string, std::less<>> files;

    explicit MapPackage(decltype(files) newFiles) : files(std::move(newFiles)) {}
    std::optional<std::string> Read(std::string_view path) const override {
        auto found = files.find(path);
        return found == files.end() ? std::nullopt : std::optional(found->second);
    }
    // Names come out in the order of the map, which compares bytes: "NOTES" stands before "a
    // dog.png" because capitals sort first. The added slash keeps a folder such as "icons2" from
    // matching "icons".
    std::vector<std::string> List(std::string_view folder) const override {
        std::vector<std::string> names;
        for (auto& [path, content] : files)
            if (path.starts_with(std::string(folder) + "/"))
                names.push_back(path.substr(folder.size() + 1));
        return names;
    }
};

class AssetsTest : public Stage {
protected:
    PlainPictureCodec codec;

    void SetUp() override {
        // In a catalogue line the settings come first and the path is the rest, spaces included.
        // The empty line and the line ending in \r\n must not spoil the entries around them.
        Storage::SetCurrent({std::make_shared<MapPackage>(std::map<std::string, std::string, std::less<>>{
                                 {"catalogue.txt", "label=Animals border=1,2,3,4 icons/wild cat.png\n\n"
                                                   "label=Pets label=Animals icons/a dog.png\n"
                                                   "border=5 icons/panel.png\r\n"},
                                 {"icons/wild cat.png", "30x20"},
                                 {"icons/a dog.png", "10x10"},
                                 {"icons/panel.png", "64x64"},
                                 {"icons/broken.png", "?"},
                                 {"icons/NOTES", "drawn by hand"},
                                 {"icons/old/", ""},
                             }),
                             "", ""});
    }
    void TearDown() override {
        Storage::SetCurrent({});
        Stage::TearDown();
    }
};

TEST_F(AssetsTest, ASpriteHasItsSizeAtOnceAndIsSharedWhileItIsHeld) {
    auto cat = LoadSprite("icons/wild cat.png");
    EXPECT_EQ(cat->name, "wild cat");
    EXPECT_EQ(cat->size, (Vector2{30, 20}));
    EXPECT_EQ(cat->border, (Margins{1, 2, 3, 4}));
    EXPECT_EQ(LoadSprite("icons/panel.png")->border, (Margins{5, 5, 5, 5}));
    EXPECT_EQ(LoadSprite("icons/wild cat.png"), cat);
    // The weak pointer shows whether something besides `cat` still holds the sprite. A strong
    // reference kept by the loader would make the last check fail.
    std::weak_ptr watched = cat;
    cat.reset();
    EXPECT_TRUE(watched.expired());
}

TEST_F(AssetsTest, AMissingOrBrokenPictureIsReported) {
    EXPECT_FALSE(LoadSprite("icons/none.png"));
    EXPECT_FALSE(LoadSprite("icons/broken.png"));
    EXPECT_EQ(std::exchange(errors, {}), (std::vector<std::string>{"There is no picture \"icons/none.png\".",
                                                                   "There is no picture \"icons/broken.png\"."}));
}

TEST_F(AssetsTest, LabelsKeepTheCataloguesOrder) {
    EXPECT_EQ(AssetsWithLabel("Animals"), (std::vector<std::string>{"icons/wild cat.png", "icons/a dog.png"}));
    EXPECT_EQ(AssetsWithLabel("Pets"), std::vector<std::string>{"icons/a dog.png"});
    // "NOTES" is listed though it is no picture, while the entry "icons/old/" is left out.
    EXPECT_EQ(AssetsInFolder("icons"), (std::vector<std::string>{"icons/NOTES", "icons/a dog.png", "icons/broken.png",
                                                                 "icons/panel.png", "icons/wild cat.png"}));
}

TEST_F(AssetsTest, ASpriteOfPixelsIsAsLargeAsThey) {
    Picture picture{2, 1, {{1, 2, 3, 4}, {}}};
    auto sprite = MakeSprite(*codec.Decode(codec.EncodePng(picture)));
    EXPECT_EQ(sprite->size, (Vector2{2, 1}));
    EXPECT_EQ(sprite->picture->pixels, picture.pixels);
}

} // namespace
