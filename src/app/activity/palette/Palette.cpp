#include "Palette.h"

#include "app/activities/DevelopmentSettings.h"
#include "qbe/bridge/QBEBridge.h"

namespace Kinetra {

using namespace Programming;

void PaletteControl::Start() {
    definition = GetPaletteDefinitionFromFile(*options.OpenActivity);
    groups =
        PaletteDefinitionUtility::GetAllGroupsContainingBlocks(definition, options.OpenActivity->GetExpertiseLevel());
    if (!groups.empty())
        selectedBlockGroup = groups.front();
    View().ShowGroups(groups, selectedBlockGroup);

    auto outdate = [this](auto&&...) { isOutdated = true; };
    programs->OnCanvasChanged.Add(this, [this](const std::optional<std::string>& block) {
        openCompositeBlock = block && !block->empty() ? block : std::nullopt;
        isOutdated = isNewCanvas = true;
        isOpening = false;
    });
    programs->BlockHandling->OnRecommendedPaletteChanged.Add(this, outdate);
    programs->OnCompositeBlockDefinitionDeleted.Add(this, outdate);
    // A step can bring a deleted user-made block back, and nothing else tells.
    programs->OnUndoRedoCountChanged.Add(this,
                                         [this](std::size_t, std::size_t) { isOutdated = areCountsOutdated = true; });
    BlockHandling::OnBlockDeleted().Add(this, [this](auto&&...) { areCountsOutdated = true; });

    auto& view = View();
    view.OnGroupToggleClicked.Add(this, [this](PaletteGroup group) {
        if (std::exchange(selectedBlockGroup, group) == group)
            return;
        View().ShowGroups(groups, group);
        isOutdated = true;
    });
    view.OnDisplayBlockDragged = [this](Engine::Pointer& pointer, DisplayBlock& block) {
        areCountsOutdated = true;
        return CanDragBlock(block.BlockDefinition()->TypeName()) &&
               programs->BlockHandling->CreateCodingBlockWithDrag(pointer, block.BlockDefinition(), &block.GetObject());
    };
    view.createCompositeBlockButton->Clicked.Add(this, &PaletteControl::CreateCompositeBlock);
    view.OnCompositeBlockClicked.Add(this, &PaletteControl::OpenCompositeBlock);
}

void PaletteControl::LateUpdate() {
    if (std::exchange(isOutdated, false))
        UpdatePalette();
    if (std::exchange(areCountsOutdated, false))
        RecolorConsumables();
}

void PaletteControl::UpdatePalette() {
    auto level = DevelopmentSettingsProvider::GetSettings().IsInternalPaletteEnabled
                     ? ExpertiseLevel::Internal
                     : options.OpenActivity->GetExpertiseLevel();
    std::vector<PaletteCell> offered;
    for (auto& block : PaletteDefinitionUtility::GetConsumableBlocksForGroup(&*definition, selectedBlockGroup, level))
        offered.push_back({block.Name, block.Count});
    for (auto& name : PaletteDefinitionUtility::GetStandardBlockNamesForGroup(
             &*programs, &*definition, selectedBlockGroup, level, openCompositeBlock))
        // The same block can be named several times, and has one cell.
        if (std::ranges::find(offered, name, &PaletteCell::name) == offered.end())
            offered.push_back({name});
    if (!std::exchange(isNewCanvas, false) && offered == cells)
        return;
    cells = std::move(offered);
    View().Fill(cells, selectedBlockGroup == PaletteGroup::Composite);
    areCountsOutdated = true;
}

bool PaletteControl::CanDragBlock(const std::string& name) const {
    auto cell = std::ranges::find(cells, name, &PaletteCell::name);
    if (cell == cells.end() || cell->count == 0)
        return true;
    auto used = SnapBlockManager::Instance->GetBlocksSatisfying([&name](ISnapBlock& any) {
        auto block = dynamic_cast<Block*>(&any);
        return block && block->Definition()->TypeName() == name;
    });
    return int(used.size()) < cell->count;
}

void PaletteControl::RecolorConsumables() {
    for (auto& cell : cells)
        if (cell.count > 0)
            View().SetConsumed(cell.name, !CanDragBlock(cell.name));
}

void PaletteControl::CreateCompositeBlock() {
    auto project = programs->ProjectHandler.ActiveProjectHandle();
    // A second tap while the canvas changes would leave an empty block behind.
    if (!project || std::exchange(isOpening, true))
        return;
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

void PaletteControl::OpenCompositeBlock(DisplayBlock& block) {
    if (definition->OverrideDefaultPaletteEntirely || !programs->ProjectHandler.ActiveProjectHandle() ||
        !programs->ProjectHandler.ActiveProjectHandle()->HasCompositeBlock(block.BlockDefinition()->TypeName()))
        return;
    Tell(CompositeBlockClickedEventArgs());
    BlockHandling::OpenCompositeBlock(block.BlockDefinition().get());
}

void AddPalette(AgentTable& agents, QBEBridge& programs) {
    agents.Add<PaletteControl>(PaletteTemplate, [&programs](CodeToolsOptions& options) {
        return PaletteControl(std::move(options), programs);
    });
}

} // namespace Kinetra
