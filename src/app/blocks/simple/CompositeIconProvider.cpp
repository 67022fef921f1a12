/*
 * Assigns numbers to custom blocks and returns the sprite for a block's number. LoadDataForProject
 * reads the list from the project folder. GetBlockIcon first drops entries whose blocks are no
 * longer in the program's list of names, then looks up the block or adds it, and a deletion event
 * removes entries as well. These changes are saved at once, provided that a project is loaded.
 */
#include "CompositeIconProvider.h"

#include "qbe/bridge/QBEBridge.h"

namespace Kinetra {

using namespace Programming;

static constexpr const char* saveName = "CompositeBlocksIcon.json";

CompositeIconProvider::CompositeIconProvider(std::vector<Engine::SpritePtr> numberSprites)
    : numberSpriteList(std::move(numberSprites)) {
    QBEBridge::Instance->OnCompositeBlockDefinitionDeleted.Add(this, [this](const std::string& typeName) {
        std::erase_if(compositeContainer.compositeDatas,
                      [&](auto& block) { return block.CompositeTypeName == typeName; });
        SaveToDisk();
    });
}

void CompositeIconProvider::LoadDataForProject(std::shared_ptr<IProjectFolder> folder) {
    projectFolder = std::move(folder);
    // Cleared first, so that a project without the file does not take over the numbers of the
    // previous project.
    compositeContainer = {};
    if (projectFolder->FileExists(saveName))
        compositeContainer = Common::DeserializeJson<CompositeIconDataContainer>(
            projectFolder->LoadText(saveName, Required::Yes).value_or("{}"));
}

Engine::SpritePtr CompositeIconProvider::GetBlockIcon(const BlockOverlayConfigContainer& block) {
    auto& blocks = compositeContainer.compositeDatas;
    auto isKnown = [](auto& names, const std::string& name) { return std::ranges::find(names, name) != names.end(); };
    if (auto names = block.AllCompositeBlockNames();
        names && std::erase_if(blocks, [&](auto& known) { return !isKnown(*names, known.CompositeTypeName); }))
        SaveToDisk();

    auto found = std::ranges::find(blocks, block.BlockName, &CompositeBlockData::CompositeTypeName);
    if (found == blocks.end()) {
        // Takes the lowest free number: if 1 and 3 are in use, the block gets 2.
        int number = 1;
        while (std::ranges::find(blocks, number, &CompositeBlockData::CompositeSpriteIndex) != blocks.end())
            ++number;
        blocks.push_back({block.BlockName, number});
        SaveToDisk();
        found = blocks.end() - 1;
    }
    // With 5 sprites, number 7 shows the fifth. The list must have at least one sprite.
    auto last = static_cast<int>(numberSpriteList.size());
    return numberSpriteList.at(static_cast<std::size_t>(std::clamp(found->CompositeSpriteIndex, 1, last) - 1));
}

void CompositeIconProvider::SaveToDisk() const {
    if (projectFolder)
        projectFolder->SaveText(saveName, Common::SerializeToJson(compositeContainer));
}

} // namespace Kinetra
