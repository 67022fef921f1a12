#pragma once

#include "PalettePresentation.h"
#include "qbe/bridge/QBEBridge.h"

namespace Kinetra {

// A palette of user-made blocks alone, for an app that shows the program without the agents of its screens: those of
// the project and of the library, and, inside one, what stands for its parameters. Other groups are empty.
class SimplePaletteCanvas final : public Engine::Component {
public:
    explicit SimplePaletteCanvas(Programming::QBEBridge& programs) : qbeBridge(programs) {}

    // It begins hidden.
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
    std::string openCompositeBlock; // that was last tapped or made
};

} // namespace Kinetra
