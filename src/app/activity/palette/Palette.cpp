#include "Palette.h"

#include "app/activities/DevelopmentSettings.h"
#include "app/dialogs/NotificationViews.h"
#include "engine/ui/PointerTrigger.h"
#include "qbe/bridge/QBEBridge.h"
#include "qbe/views/Interaction.h"

namespace Kinetra {

using namespace Programming;

static bool IsInternalPalette() {
    return DevelopmentSettingsProvider::GetSettings().IsInternalPaletteEnabled;
}

void PaletteControl::Start() {
    definition = GetPaletteDefinitionFromFile(*options.OpenActivity);
    // An activity with blocks of only one group needs no tabs. Otherwise every group gets a tab, even if it is empty,
    // because the user can create blocks later.
    auto filled = PaletteDefinitionUtility::GetAllGroupsContainingBlocks(
        definition, IsInternalPalette() ? ExpertiseLevel::Internal : ExpertiseLevel::Advanced);
    std::vector<PaletteGroup> groups;
    if (filled.size() > 1)
        for (int group = 0; group <= int(PaletteGroup::Widgets); ++group)
            groups.push_back(PaletteGroup(group));
    if (!filled.empty())
        selectedBlockGroup = filled.front();
    View().ShowGroups(groups);
    View().ChooseGroup(selectedBlockGroup);

    auto outdate = [this](auto&&...) { isOutdated = true; };
    programs->OnCanvasChanged.Add(this, [this](const std::optional<std::string>& block) {
        if (openCompositeBlock)
            blockToReveal = openCompositeBlock;
        openCompositeBlock = block && !block->empty() ? block : std::nullopt;
        isOutdated = isToFill = true;
        isOpening = false;
    });
    programs->BlockHandling->OnRecommendedPaletteChanged.Add(this, outdate);
    programs->OnCompositeBlockDefinitionDeleted.Add(this, outdate);
    // Undo can bring back a deleted custom block, which the palette must show again. No other event reports this.
    programs->OnUndoRedoCountChanged.Add(this,
                                         [this](std::size_t, std::size_t) { isOutdated = areCountsOutdated = true; });
    BlockHandling::OnBlockDeleted().Add(this, [this](auto&&...) { areCountsOutdated = true; });

    auto& view = View();
    view.OnGroupToggleClicked.Add(this, [this](PaletteGroup group) {
        selectedBlockGroup = group;
        isOutdated = isToFill = true;
    });
    view.OnDisplayBlockDragged = [this](Engine::Pointer& pointer, DisplayBlock& block) {
        areCountsOutdated = true;
        return CanDragBlock(block.BlockDefinition()->TypeName()) &&
               programs->BlockHandling->CreateCodingBlockWithDrag(pointer, block.BlockDefinition(), &block.GetObject());
    };
    view.createCompositeBlockButton->Clicked.Add(this, &PaletteControl::CreateCompositeBlock);
    view.OnCompositeBlockClicked.Add(this, &PaletteControl::ShowCompositeBlockMenu);
    preview = CreateChild<CompositeBlockPreviewControl>(GetObject());
    preview->DeleteClicked.Add(this, &PaletteControl::AskToDelete);
    // Closes the preview when the palette scrolls, because the block would move away from below its preview.
    view.OnDragBegan.Add(this, &PaletteControl::CloseCompositePreview);
    Engine::AddEvent<Engine::IScroll>(*view.paletteScrollView, this,
                                      [this](Engine::Pointer&) { CloseCompositePreview(); });
}

void PaletteControl::LateUpdate() {
    if (std::exchange(isOutdated, false))
        UpdatePalette();
    if (std::exchange(areCountsOutdated, false))
        RecolorConsumables();
}

// Returns the number by which the palette sorts custom blocks. Built-in blocks have no number and come first.
static std::optional<std::int64_t> OrderOf(const PaletteCell& cell) {
    auto definition = BlockDefinitionManager::Instance->GetBlockDefinition(cell.name);
    auto own = dynamic_cast<ICompositeBlockDefinition*>(definition.get());
    return own ? std::optional(own->SerializableBlockDefinition->order) : std::nullopt;
}

void PaletteControl::UpdatePalette() {
    auto level = IsInternalPalette() ? ExpertiseLevel::Internal : options.OpenActivity->GetExpertiseLevel();
    std::vector<PaletteCell> offered;
    for (auto& block : PaletteDefinitionUtility::GetConsumableBlocksForGroup(&*definition, selectedBlockGroup, level))
        offered.push_back({block.Name, block.Count});
    auto names = PaletteDefinitionUtility::GetStandardBlockNamesForGroup(&*programs, &*definition, selectedBlockGroup,
                                                                         level, openCompositeBlock);
    for (auto& name : names)
        // A block that is listed several times gets only one cell.
        if (std::ranges::find(offered, name, &PaletteCell::name) == offered.end())
            offered.push_back({name});
    // Sorts the blocks in the order of `names`. Blocks that are not in `names` come first: these are the consumable
    // blocks, of which only a limited number may be used.
    std::ranges::stable_sort(offered, {}, [&names](auto& cell) {
        auto found = std::ranges::find(names, cell.name);
        return found == names.end() ? -1 : found - names.begin();
    });
    if (selectedBlockGroup == PaletteGroup::Composite)
        std::ranges::stable_sort(offered, {}, OrderOf);
    bool mustFill = std::exchange(isToFill, false);
    if (!mustFill && offered == cells)
        return;
    cells = std::move(offered);
    preview->CloseCompositePreview();
    View().Fill(cells, selectedBlockGroup == PaletteGroup::Composite);
    // A new custom block is the last one. The user would not find it if it was beyond the edge of the screen.
    if (selectedBlockGroup == PaletteGroup::Composite && !openCompositeBlock)
        if (auto name = std::exchange(blockToReveal, {}))
            View().Reveal(*name);
    areCountsOutdated = true;
}

bool PaletteControl::CanDragBlock(const std::string& name) const {
    auto cell = std::ranges::find(cells, name, &PaletteCell::name);
    if (cell == cells.end() || !cell->count)
        return true;
    auto used = SnapBlockManager::Instance->GetBlocksSatisfying([&name](ISnapBlock& any) {
        auto block = dynamic_cast<Block*>(&any);
        return block && block->Definition()->TypeName() == name;
    });
    return int(used.size()) < *cell->count;
}

void PaletteControl::RecolorConsumables() {
    for (auto& cell : cells)
        if (cell.count)
            View().SetConsumed(cell.name, !CanDragBlock(cell.name));
}

void PaletteControl::CreateCompositeBlock() {
    auto project = programs->ProjectHandler.ActiveProjectHandle();
    // Ignores the tap while a finger drags a block, because the new block could not be opened. Also ignores a second
    // tap while the new block opens, because it would leave an empty block behind.
    if (!project || !InteractionLifespan::CurrentInteractionIsInterruptable() || isOpening)
        return;
    isOpening = true;
    std::int64_t order = 0;
    for (auto& block : programs->CanvasHandling().CurrentProject()->Project().compositeBlockDefinitions)
        order = std::max(order, block->order);
    auto block = project->CreateNewLocalCompositeBlock();
    auto& record = *dynamic_cast<ICompositeBlockDefinition&>(*block).SerializableBlockDefinition;
    record.colorable = true;
    record.colorName = "BuiltInComposite";
    record.order = order + 1;
    BlockHandling::OpenCompositeBlock(block.get());
}

void PaletteControl::ShowCompositeBlockMenu(DisplayBlock& block) {
    auto project = programs->ProjectHandler.ActiveProjectHandle();
    auto& typeName = block.BlockDefinition()->TypeName();
    // Only custom blocks of this activity can be edited, not the packaged ones. If the activity replaces the whole
    // palette, its custom blocks cannot be edited either, except in development mode.
    bool isLocked =
        definition->OverrideDefaultPaletteEntirely && !DevelopmentSettingsProvider::GetSettings().DevelopmentMode;
    if (isLocked || !project || !project->HasCompositeBlock(typeName))
        return;
    Tell(CompositeBlockClickedEventArgs());
    View().ScrollTo(block, [this, cell = Engine::Ref(block), typeName] {
        auto open = programs->CanvasHandling().CurrentProject();
        auto record = open && cell ? open->FindCompositeBlock(typeName) : nullptr;
        if (record)
            preview->OpenCompositePreview(cell->GetObject(), record);
    });
}

// Also stops the palette if it still scrolls to the chosen block. Otherwise, the preview would open after the
// scrolling.
void PaletteControl::CloseCompositePreview() {
    View().StopScrolling();
    preview->CloseCompositePreview();
}

void PaletteControl::AskToDelete(const std::string& typeName) {
    using Common::Kit::TextOf;
    auto answer = [this, typeName](bool yes) {
        auto project = programs->ProjectHandler.ActiveProjectHandle();
        if (!yes || !project)
            return;
        preview->CloseCompositePreview();
        project->DeleteLocalCompositeBlock(typeName);
        isOutdated = true;
    };
    Ask(notifications, *this,
        {.ResponseAction = answer,
         .HeaderText = "  ",
         .BodyText = TextOf("kinetra/DeleteOwnBlock"),
         .OkButtonText = TextOf("kinetra/Yes"),
         .CancelButtonText = TextOf("kinetra/No"),
         .IsDeleting = true});
}

void AddPalette(AgentTable& agents, QBEBridge& programs, Common::NotificationPresenter& notifications) {
    AddCompositeBlockPreview(agents, programs);
    agents.Add<PaletteControl>(PaletteTemplate, [&programs, &notifications](CodeToolsOptions& options) {
        return PaletteControl(std::move(options), programs, notifications);
    });
}

} // namespace Kinetra
