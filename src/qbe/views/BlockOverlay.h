#pragma once

#include "engine/draw/Sprite.h"
#include "engine/scene/Object.h"
#include "inputs/ArgumentHandle.h"
#include "qbe/files/pictures/ResourceScope.h"
#include "qbe/model/BlockDefinition.h"

#include <functional>

namespace Programming {

class OutputDisplay;

enum class BlockOverlayType {
    Body,             // the face of the block, for its icon
    Auxiliary,        // a place for an icon beside a lane
    Literal,          // the field for the value of a parameter
    NonAttachLiteral, // the field for the number of a lane in a switch; no reporter can be connected to it
    Output            // the current value of a reporter that is not plugged in
};

// A place on a block where the app can add an icon or a value.
struct BlockOverlayContainer {
    Engine::Ref<Engine::Object> OverlayTransform;
    Programming::BlockOverlayType BlockOverlayType{};
    Engine::Ref<IArgumentHandle> ArgumentHandle{};
    Engine::Ref<Programming::OutputDisplay> OutputDisplay{};

    friend bool operator==(const BlockOverlayContainer&, const BlockOverlayContainer&) = default;
};

// The icon of a custom block, or the reason why it could not be loaded.
struct DisposableSprite {
    std::shared_ptr<ResourceScope> Scope; // keeps the picture loaded
    Engine::SpritePtr Sprite;
    std::string LoadingErrorMessage;
};

struct BlockOverlayConfigContainer {
    std::shared_ptr<BlockDefinition> Definition;
    std::string BlockName;
    int NumberOfParameters = 0;
    std::function<std::optional<std::vector<std::string>>()>
        AllCompositeBlockNames;  // returns the type names of all custom blocks in the open project
    bool IsDisplayBlock = false; // true for a block in the palette
    bool IsCompositeBlock = false;
    Programming::BlockShape BlockShape{};
    std::vector<BlockOverlayContainer> BlockOverlays;
    std::function<std::optional<DisposableSprite>()> GetEmbeddedSprite; // the icon of a custom block, otherwise nullopt
};

// Notifies the app of new views of blocks, so that the app can add icons and values to them.
class BlockOverlay {
public:
    static BlockOverlay& Instance() {
        static BlockOverlay overlay;
        return overlay;
    }

    Engine::Event<const BlockOverlayConfigContainer&> OnBlockOverlayInstantiated;
    Engine::Event<const BlockOverlayContainer&> OnNonAttachLiteralInputInstantiated;

    void AnnounceBlockOverlay(const std::shared_ptr<BlockDefinition>& definition, bool isDisplayBlock,
                              std::vector<BlockOverlayContainer> blockOverlays) const;
};

} // namespace Programming
