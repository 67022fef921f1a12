#pragma once

#include "PalettePresentation.h"
#include "qbe/bridge/QBEBridge.h"

namespace Kinetra {

// A simpler palette that works without agents and only offers custom blocks. No screen uses it.
//
// The palette lists the custom blocks of the project and the packaged ones. While the inside of a custom block is
// edited, it also lists the blocks for its parameters. All other groups are empty.
class SimplePaletteCanvas final : public Engine::Component {
public:
    explicit SimplePaletteCanvas(Programming::QBEBridge& programs) : qbeBridge(programs) {}

    // Creates the palette, which is hidden until `Show` is called.
    void Created() override;
    void Show();
    void Hide() { palette->HideImmediate(); }
    void SelectGroup(PaletteGroup group);

private:
    void ShowPaletteGroup(PaletteGroup group);
    void CreateNewCompositeBlock();

    Engine::Ref<Programming::QBEBridge> qbeBridge;
    Engine::Ref<PalettePresentation> palette;
    PaletteGroup shownGroup = PaletteGroup::Flow;
    bool isEditingCompositeBlock = false;
    std::string openCompositeBlock; // the block that was last tapped or created
};

} // namespace Kinetra
