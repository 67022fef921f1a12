/*
 * Checks where the icon of a composite block comes from and which error text is given when there
 * is none. Paths in the style of `/Animals/Cat` are looked up through the `LibraryIcon` handler,
 * the others among files that the test writes into the folder of the block.
 */
#include "qbe/views/CompositeBlockIcons.h"

#include "qbe/files/CompositeBlockFolders.h"
#include "qbe/files/ProjectFolder.h"
#include "qbe/files/pictures/ResourceScope.h"
#include "qbe/views/CanvasLinks.h"
#include "tests/engine/PlainPictureCodec.h"
#include "tests/foundation/Folders.h"

using namespace Programming;

namespace {

class CompositeBlockIconsTest : public FoldersTest {
protected:
    PlainPictureCodec codec;

    // Runs even when a test stops early, so no handler that refers to local variables of the test
    // is left behind.
    ~CompositeBlockIconsTest() override { CanvasLinks::Current() = {}; }
};

TEST_F(CompositeBlockIconsTest, ComeFromTheLibraryOrTheBlocksFolder) {
    auto cat = std::make_shared<Engine::Sprite>();
    CanvasLinks::Current().LibraryIcon = [&](auto& item) { return item == "/Animals/Cat" ? cat : nullptr; };
    auto project = std::make_shared<ProjectFolder>(data, SaveStrategy::NormalSave);
    PCompositeBlockDefinition block;
    block.typeName = "Crane";
    block.folder = std::make_shared<ProjectFolderCompositeBlockFolder>(project, "Crane");
    project->EnsureFolderExists("CompositeBlocks/Crane");
    project->SaveText("CompositeBlocks/Crane/own.png", "64x32 ");
    project->SaveText("CompositeBlocks/Crane/broken.png", "no picture");
    EXPECT_EQ(CompositeBlockIcons::GetCompositeSprite(block).second, "resourceScope not set on block: Crane");

    block.resourceScope = std::make_shared<ResourceScope>();
    struct Case {
        std::optional<std::string> icon;
        float width;
        std::string error;
    };
    // A width of -1 stands for no sprite, and 0 is the width of the empty `cat`. `own.png` gets
    // its 64 from the text `64x32 `. The last path leads out of the block's folder and must end in
    // a load error.
    for (auto& [icon, width, error] :
         {Case{"/Animals/Cat", 0, ""}, Case{"own.png", 64, ""},
          Case{"/Animals/Dog", -1, "Unknown icon in library. iconPath: /Animals/Dog BlockName: Crane"},
          Case{"missing.png", -1, "Could not find the icon in both"}, Case{std::nullopt, -1, "Could not find the icon"},
          Case{"broken.png", -1,
               "Can't load icon from composite block folder: iconPath: broken.png BlockName: Crane. "},
          Case{"../../metadata.json", -1, "Can't load icon from composite block folder: "}}) {
        SCOPED_TRACE(icon.value_or("(none)"));
        block.iconFilePath = icon;
        auto [sprite, text] = CompositeBlockIcons::GetCompositeSprite(block);
        EXPECT_EQ(text.substr(0, error.size()), error);
        // An empty prefix fits any text, so this check is what tells success from an error.
        EXPECT_EQ(text.empty(), error.empty());
        EXPECT_EQ(sprite ? sprite->size.x : -1, width);
    }
}

} // namespace
