#pragma once

#include "BlockSkinSetting.h"
#include "qbe/snap/SnapPoint.h"

#include <vector>

namespace Programming {

class ISnapBlock;

// "QBEHidden" marks what a canvas hides.
void HideOnCanvas(Engine::Object& object, bool hide);

// Sizes the pieces of a block's background by what is plugged into the block and lies in its lanes. Sits on the root of
// the background, which fills the block's view.
//
// Of a rectangle, x and y are its anchored position; a left, right, top or bottom offset leads inwards from the anchor.
class BlockViewBackgroundHandler : public Engine::Component {
public:
    using Images = std::vector<Engine::Ref<BlockSkinSetting>>;

    // Where the app puts the block's icon.
    Engine::Ref<Engine::Object> BodyOverlay;
    Programming::BlockShape BlockShape{};
    // Clear at rest; a running user-made block colours them.
    std::vector<Engine::Ref<Engine::Image>> AllSignalImages;

    // Once the tree is complete.
    void CollectImages();
    const Images& BlockBackgroundImages() const { return blockImages; }
    void Paint(const BlockDefinition& definition);

    // Of the whole block, without icons and empty lanes: what is added to its colours, and others in place of its own.
    // Lanes that come later get them, too.
    void SetTint(Engine::Color newTint);
    void SetColors(Engine::MaterialPtr newColors);

    void SetSignalColor(Engine::Color color);
    void ResetSignalColor() { SetSignalColor(normalSignalColor); }

    void SetGhostAtCurrentPosition(Engine::Object& ghostParent);
    void RemoveGhost(bool cleanup);
    void Destroyed() override { RemoveGhost(true); }

    // The block's snap points are known.
    virtual void Initialize(ISnapBlock& /*block*/) {}
    // The point has another size. `connected` to another block; `onlyVisual` for the preview of a drop.
    virtual void UpdatePositionAndSize(const SnapPoint& /*point*/, const SnapPointDimension& /*dimension*/,
                                       bool /*connected*/, bool /*onlyVisual*/) {}
    // The block stands in the palette.
    virtual void SetPaletteSize() {}
    virtual float GetHeightWithoutKnob() const { return 0; }

protected:
    using GhostSources = std::vector<Engine::Image*>;
    virtual void CollectGhostSources(GhostSources& sources) const;

    void Add(BlockSkinSetting& image);
    void Remove(const BlockSkinSetting& image);

    Images blockImages, iconImages, placeholderImages;

private:
    struct Ghost {
        Engine::Ref<Engine::Image> source, image;
    };

    Images& ImagesOf(BlockSkinType type);
    void ShowGhost(Engine::Image& source, Engine::Object& ghostParent);

    std::optional<Engine::Color> tint;
    Engine::MaterialPtr colors;
    Engine::Color normalSignalColor;
    std::vector<Ghost> ghosts;
};

} // namespace Programming
