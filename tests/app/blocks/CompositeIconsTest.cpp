/*
 * Checks how composite blocks get the numbers of their icons and how these are kept in a JSON file
 * of the project. A number is given when an icon is first requested and stays with the block until
 * the block is deleted or no longer belongs to the project. The tests ask for icons and then read
 * the file back to compare the stored numbers with the pictures.
 */
#include "app/blocks/simple/CompositeIconProvider.h"
#include "qbe/files/ProjectFolder.h"
#include "tests/qbe/bridge/BridgeTest.h"

using namespace Programming;
using namespace Kinetra;

namespace {

struct CompositeIcons : BridgeTest {
    std::shared_ptr<ProjectFolder> projectFolder =
        std::make_shared<ProjectFolder>(folder / "project", SaveStrategy::NormalSave);
    std::vector<std::string> ofProject{"Lift", "Drive", "Turn", "Wave"};
    // The two sprites look alike, but they are separate objects, so a comparison of pointers tells
    // which one was handed out.
    std::vector<Engine::SpritePtr> numbers{Engine::MakeSprite({1, 1, {{}}}), Engine::MakeSprite({1, 1, {{}}})};

    // Returns the number of the block's icon, counted from 1.
    std::ptrdiff_t IconOf(CompositeIconProvider& icons, std::string block) {
        BlockOverlayConfigContainer config;
        config.BlockName = std::move(block);
        // The names are read when the provider asks for them, so a test can change `ofProject`
        // between two calls.
        config.AllCompositeBlockNames = [this] { return ofProject; };
        return std::ranges::find(numbers, icons.GetBlockIcon(config)) - numbers.begin() + 1;
    }
    // Lists the stored numbers in the order Lift, Drive, Turn, Wave, with 0 for a block that is
    // not in the file.
    std::vector<int> Stored() const {
        auto file = Common::DeserializeJson<CompositeIconDataContainer>(
            projectFolder->LoadText("CompositeBlocksIcon.json", Required::Yes).value());
        std::vector<int> found;
        for (auto& name : {"Lift", "Drive", "Turn", "Wave"}) {
            auto block = std::ranges::find(file.compositeDatas, name, &CompositeBlockData::CompositeTypeName);
            found.push_back(block == file.compositeDatas.end() ? 0 : block->CompositeSpriteIndex);
        }
        return found;
    }
};

TEST_F(CompositeIcons, ABlockKeepsItsNumberAsLongAsItIsThere) {
    CompositeIconProvider icons(numbers);
    icons.LoadDataForProject(projectFolder);
    EXPECT_FALSE(projectFolder->FileExists("CompositeBlocksIcon.json"));
    EXPECT_EQ(IconOf(icons, "Lift"), 1);
    EXPECT_EQ(IconOf(icons, "Drive"), 2);
    EXPECT_EQ(IconOf(icons, "Turn"), 2) << "all higher numbers must share the last picture";
    // Turn keeps its own number 3 although only two pictures exist. The limit applies to the
    // picture, not to what is stored.
    EXPECT_EQ(Stored(), (std::vector{1, 2, 3, 0}));

    // Deleting Lift frees number 1 while Drive and Turn keep theirs. Wave, which comes next, then
    // takes 1 and not 4.
    bridge->OnCompositeBlockDefinitionDeleted("Lift");
    EXPECT_EQ(Stored(), (std::vector{0, 2, 3, 0}));
    EXPECT_EQ(IconOf(icons, "Wave"), 1);

    CompositeIconProvider later(numbers);
    later.LoadDataForProject(projectFolder);
    // The file still knows Drive with number 2. The next request must drop it, because the project
    // no longer has such a block.
    ofProject = {"Turn", "Wave"};
    EXPECT_EQ(IconOf(later, "Wave"), 1);
    EXPECT_EQ(Stored(), (std::vector{0, 0, 3, 1})) << "only blocks of the project may be stored";
}

TEST_F(CompositeIcons, ADamagedFileIsToldAndReplaced) {
    projectFolder->SaveText("CompositeBlocksIcon.json", R"({"compositeDatas": [{"Comp)");
    CompositeIconProvider icons(numbers);
    // The error is reported, but the provider stays usable: it starts without numbers, so Drive
    // gets 1, and the damaged file is overwritten.
    EXPECT_THROW(icons.LoadDataForProject(projectFolder), std::exception);
    EXPECT_EQ(IconOf(icons, "Drive"), 1);
    EXPECT_EQ(Stored(), (std::vector{0, 1, 0, 0}));
}

} // namespace
