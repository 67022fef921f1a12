#pragma once

#include "BlockSkinSetting.h"
#include "qbe/snap/SnapPoint.h"

#include <vector>

namespace Programming {

class ISnapBlock;

void HideOnCanvas(Engine::Object& object, bool hide);

// Sizes the pieces of a block's background to fit the connected reporters and the blocks in its lanes. Must be on the
// root object of the background, which fills the block's view.
class BlockViewBackgroundHandler : public Engine::Component {
public:
    using Images = std::vector<Engine::Ref<BlockSkinSetting>>;

    // Where the app puts the block's icon.
    Engine::Ref<Engine::Object> BodyOverlay;
    Programming::BlockShape BlockShape{};
    // The colored area behind the icon of a custom block. It is transparent until the running block sets a color.
    std::vector<Engine::Ref<Engine::Image>> AllSignalImages;

    // Finds all pieces of the background, so that they can be painted. Call this when the tree of objects is complete.
    void CollectImages();
    const Images& BlockBackgroundImages() const { return blockImages; }
    void Paint(const BlockDefinition& definition);

    // `SetTint` adds a color to those of the block, `SetColors` replaces them. Both change the whole block except
    // icons and the light areas of lanes, and also apply to lanes that are added later.
    void SetTint(Engine::Color newTint);
    void SetColors(Engine::MaterialPtr newColors);

    void SetSignalColor(Engine::Color color);
    void ResetSignalColor() { SetSignalColor(normalSignalColor); }

    void SetGhostAtCurrentPosition(Engine::Object& ghostParent);
    void RemoveGhost(bool cleanup);
    void Destroyed() override { RemoveGhost(true); }

    // Arranges the pieces for the first time. The block must already have its snap points.
    virtual void Initialize(ISnapBlock& /*block*/) {}
    // Fits the pieces to the new size of a snap point. `onlyVisual` is true for the preview of a drop.
    virtual void UpdatePositionAndSize(const SnapPoint& /*point*/, const SnapPointDimension& /*dimension*/,
                                       bool /*connected*/, bool /*onlyVisual*/) {}
    // Gives the block the look that it has in the palette.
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
