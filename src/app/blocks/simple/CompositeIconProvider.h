#pragma once

#include "foundation/util/Json.h"
#include "qbe/files/Folders.h"
#include "qbe/views/BlockOverlay.h"

namespace Kinetra {

// Stores which number the icon of a custom block shows.
struct CompositeBlockData {
    std::string CompositeTypeName;
    int CompositeSpriteIndex = 0;

    void Members(Common::JsonMembers& json) {
        json("CompositeTypeName", CompositeTypeName);
        json("CompositeSpriteIndex", CompositeSpriteIndex);
    }
};
struct CompositeIconDataContainer {
    std::vector<CompositeBlockData> compositeDatas;

    void Members(Common::JsonMembers& json) { json("compositeDatas", compositeDatas); }
};

// Gives each custom block an icon with a number, so that users can tell the blocks apart. A block keeps its number
// until it is deleted. The numbers are stored in the project. No screen uses this class.
class CompositeIconProvider : public Engine::Trackable {
public:
    // `numberSprites` are the icons for 1, 2 and so on. The last one is used for all higher numbers.
    explicit CompositeIconProvider(std::vector<Engine::SpritePtr> numberSprites);

    void LoadDataForProject(std::shared_ptr<Programming::IProjectFolder> folder);
    Engine::SpritePtr GetBlockIcon(const Programming::BlockOverlayConfigContainer& block);

private:
    void SaveToDisk() const;

    std::vector<Engine::SpritePtr> numberSpriteList;
    CompositeIconDataContainer compositeContainer;
    std::shared_ptr<Programming::IProjectFolder> projectFolder;
};

} // namespace Kinetra
