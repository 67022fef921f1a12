/*
 * Connects the palette view to the block handling and the active project. Tapping a tab, starting
 * to edit a composite block and a changed recommendation lead to `ShowPaletteGroup`, which builds
 * the whole list of cells again and passes it to the view. `shownGroup` keeps the last group, so
 * that a refresh needs no new choice. `SelectGroup` also moves the chosen tab, for changes that
 * don't come from a tap on it.
 */
#include "SimplePaletteCanvas.h"

namespace Kinetra {

using namespace Programming;

void SimplePaletteCanvas::Created() {
    GetObject().Add<Engine::Canvas>(Common::Kit::OnScreen(Common::Kit::Layer::Screen));
    palette = Engine::Instantiate(PaletteTemplate, GetObject());
    palette->DragThreshold = 25;
    std::vector<PaletteGroup> groups;
    // Counts through the numeric values of the enum up to and including `Widgets`. A group with a
    // greater value gets no tab.
    for (int group = 0; group <= int(PaletteGroup::Widgets); ++group)
        groups.push_back(PaletteGroup(group));
    palette->ShowGroups(groups);
    palette->OnGroupToggleClicked.Add(this, &SimplePaletteCanvas::ShowPaletteGroup);
    palette->OnDisplayBlockDragged = [this](Engine::Pointer& pointer, DisplayBlock& block) {
        return qbeBridge->BlockHandling->CreateCodingBlockWithDrag(pointer, block.BlockDefinition(),
                                                                   &block.GetObject());
    };
    // A tap only remembers the name. `CreateNewCompositeBlock` checks it later, before it adds
    // another block.
    palette->OnCompositeBlockClicked.Add(
        this, [this](DisplayBlock& block) { openCompositeBlock = block.BlockDefinition()->TypeName(); });
    palette->createCompositeBlockButton->Clicked.Add(this, &SimplePaletteCanvas::CreateNewCompositeBlock);

    auto& editing = *qbeBridge->CompositeBlockEditingHandler;
    // The flag must change before the refresh, because `ShowPaletteGroup` reads it to decide
    // whether to list the recommended blocks.
    editing.OnCompositeBlockEditingInitiated.Add(this, [this](auto&) {
        isEditingCompositeBlock = true;
        ShowPaletteGroup(shownGroup);
    });
    editing.OnCompositeBlockEditingEnded.Add(this, [this] {
        isEditingCompositeBlock = false;
        SelectGroup(PaletteGroup::Composite);
    });
    qbeBridge->BlockHandling->OnRecommendedPaletteChanged.Add(this, [this](auto&) { ShowPaletteGroup(shownGroup); });
    SelectGroup(PaletteGroup::Flow);
    Hide();
}

void SimplePaletteCanvas::Show() {
    palette->ShowImmediate();
    SelectGroup(PaletteGroup::Flow);
}

void SimplePaletteCanvas::SelectGroup(PaletteGroup group) {
    palette->ChooseGroup(group);
    ShowPaletteGroup(group);
}

void SimplePaletteCanvas::ShowPaletteGroup(PaletteGroup group) {
    shownGroup = group;
    std::vector<PaletteCell> cells;
    auto project = qbeBridge->ProjectHandler.ActiveProjectHandle();
    // Without an active project the list stays empty, even for the composite group.
    if (group == PaletteGroup::Composite && project) {
        auto add = [&cells](const std::vector<std::string>& names) {
            for (auto& name : names)
                cells.push_back({name});
        };
        if (isEditingCompositeBlock)
            add(qbeBridge->BlockHandling->GetRecommendedPalette());
        add(project->LocalCompositeBlockNames());
        add(BlockDefinitionManager::Instance->GetLibraryBlockNames());
    }
    palette->Fill(cells, group == PaletteGroup::Composite);
}

void SimplePaletteCanvas::CreateNewCompositeBlock() {
    auto project = qbeBridge->ProjectHandler.ActiveProjectHandle();
    if (!project)
        return;
    // Deletes the block that was last tapped or created if it is empty and not used. Otherwise each tap on the button
    // would leave another empty block behind.
    if (project->HasCompositeBlock(openCompositeBlock) && project->BlocksInCompositeBlock(openCompositeBlock).empty() &&
        project->CanDeleteLocalCompositeBlock(openCompositeBlock))
        project->DeleteLocalCompositeBlock(openCompositeBlock);
    // The new block becomes the one to check on the next tap. If a first tap creates A and a
    // second creates B, A is deleted first if it is still empty and unused.
    openCompositeBlock = project->CreateNewLocalCompositeBlock()->TypeName();
    ShowPaletteGroup(shownGroup);
}

} // namespace Kinetra
