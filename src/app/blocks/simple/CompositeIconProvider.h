#pragma once

#include "foundation/util/Json.h"
#include "qbe/files/Folders.h"
#include "qbe/views/BlockOverlay.h"

namespace Kinetra {

// The number of a user-made block.
struct CompositeBlockData {
    std::string CompositeTypeName;
    int CompositeSpriteIndex = 0; // from 1 up

    void Members(Common::JsonMembers& json) {
        json("CompositeTypeName", CompositeTypeName);
        json("CompositeSpriteIndex", CompositeSpriteIndex);
    }
};
struct CompositeIconDataContainer {
    std::vector<CompositeBlockData> compositeDatas;

    void Members(Common::JsonMembers& json) { json("compositeDatas", compositeDatas); }
};

// Tells user-made blocks apart by pictures of numbers. A block keeps its number
// as long as it is there; the project stores them.
class CompositeIconProvider : public Engine::Trackable {
public:
    // Of 1 and so on; the last one stands for all higher numbers.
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
