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
    Body,      // the face, for an icon
    Auxiliary, // a further place for one, beside a lane
    Literal,   // the value of a parameter
    NonAttachLiteral,
    Output // what a reporter gives while the program runs
};

// A place on a block that the app may decorate.
struct BlockOverlayContainer {
    Engine::Ref<Engine::Object> OverlayTransform;
    Programming::BlockOverlayType BlockOverlayType{};
    Engine::Ref<IArgumentHandle> ArgumentHandle{};
    Engine::Ref<Programming::OutputDisplay> OutputDisplay{};

    friend bool operator==(const BlockOverlayContainer&, const BlockOverlayContainer&) = default;
};

// The picture that a user gave to a block of his own, or why it cannot be shown.
struct DisposableSprite {
    std::shared_ptr<ResourceScope> Scope; // keeps the picture
    Engine::SpritePtr Sprite;
    std::string LoadingErrorMessage;
};

struct BlockOverlayConfigContainer {
    std::shared_ptr<BlockDefinition> Definition;
    std::string BlockName;
    int NumberOfParameters = 0;
    std::function<std::optional<std::vector<std::string>>()>
        AllCompositeBlockNames;  // of the open project, as it is now
    bool IsDisplayBlock = false; // in the palette
    bool IsCompositeBlock = false;
    Programming::BlockShape BlockShape{};
    std::vector<BlockOverlayContainer> BlockOverlays;
    std::function<std::optional<DisposableSprite>()> GetEmbeddedSprite; // none for a built-in block
};

// Tells the app of every new view of a block, so that it can put icons and values on it.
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
