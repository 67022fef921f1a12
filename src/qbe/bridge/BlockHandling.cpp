/*
 * Connects the app to the canvas: it creates and opens blocks, passes on their events and works
 * out which parameter blocks the palette should offer. Blocks that are added or removed go through
 * Count, which keeps a number for each parameter type and compares the resulting palette with the
 * last one. Listeners hear of the palette only when it differs.
 */
#include "BlockHandling.h"

#include "qbe/canvas/drag/DragAndDrop.h"
#include "qbe/project/CanvasHandler.h"
#include "qbe/views/Interaction.h"

namespace Programming {

BlockHandling::BlockHandling() {
    auto& snapping = *SnapSystemFacade::Instance;
    snapping.BlockAddedCallback.Add(this, [this](ISnapBlock& block) { Count(block, 1); });
    snapping.BlockRemovedCallback.Add(this, [this](ISnapBlock& block) { Count(block, -1); });
    for (auto changes : {&snapping.BlockMovedCallback, &snapping.BlockResizedCallback})
        changes->Add(this, [this](ISnapBlock& block) { OnBlockMovedOrResized(block); });
    // Gives Count a palette to compare with. Otherwise the first counted block would always seem
    // to change it.
    recommended = GetRecommendedPalette();
}

DisplayBlock* BlockHandling::CreateDisplayBlock(const std::string& blockName, Engine::Object& parent) {
    auto definition = BlockDefinitionManager::Instance->GetBlockDefinition(blockName);
    return definition ? &DisplayBlockFactory::CreateDisplayBlock(definition, parent) : nullptr;
}

bool BlockHandling::CreateCodingBlockWithDrag(Engine::Pointer& pointer,
                                              const std::shared_ptr<BlockDefinition>& definition,
                                              const Engine::Object* pressed) {
    // The qualified name selects the free function. Without it, this method would call itself.
    if (!Programming::CreateCodingBlockWithDrag(pointer, definition, pressed))
        return false;
    OnBlockDraggedOntoCanvas(definition->TypeName());
    return true;
}

void BlockHandling::OpenCompositeBlock(BlockDefinition* definition) {
    if (!definition)
        return;
    auto userMade = dynamic_cast<ICompositeBlockDefinition*>(definition);
    if (!userMade)
        throw std::invalid_argument(definition->TypeName() + " is no user-made block");
    auto project = CanvasHandler::Instance->CurrentProject();
    if (project && InteractionLifespan::CurrentInteractionIsInterruptable())
        project->OpenCompositeBlock(*userMade);
}

void BlockHandling::SetDragAndDropEnabled(std::string_view blockName, bool enable) {
    SnapBlockManager::Instance->GetBlocksSatisfying([&](auto& block) { return block.Name() == blockName; })
        .at(0)
        ->DragEnabled = enable;
}

void BlockHandling::SetReporterVariable(int blockId, float value) {
    // Written to the root scope, under a kind of its own, so that it cannot overwrite a variable
    // of the program with the same number.
    ExecutionEngine::Instance->RootScope()->GlobalVariableScope().SetValue({VariableKind::FromOutside, blockId}, value);
}

std::vector<std::string> BlockHandling::GetRecommendedPalette() const {
    auto name = [](char type, int number) { return "Parameter-" + std::string(1, type) + std::to_string(number); };
    auto isUsed = [&](char type, int number) {
        auto found = parametersOnCanvas.find(name(type, number));
        // A type whose blocks have all been removed stays in the map with the count 0, so finding
        // it is not enough.
        return found != parametersOnCanvas.end() && found->second > 0;
    };
    std::vector<std::string> names;
    for (auto [type, other] : {std::pair('B', 'N'), std::pair('N', 'B')})
        for (int number = 1; number <= 4; ++number)
            if (!isUsed(other, number) && (number == 1 || isUsed('B', number - 1) || isUsed('N', number - 1)))
                names.push_back(name(type, number));
    names.push_back(StripParameterBlockDefinition::TypeNameFor(1));
    return names;
}

void BlockHandling::Count(ISnapBlock& any, int change) {
    auto block = dynamic_cast<Block*>(&any);
    if (!block || !ParameterDataBlockDefinition::OwnsTypeName(block->Definition()->TypeName()))
        return;
    parametersOnCanvas[block->Definition()->TypeName()] += change;
    auto names = GetRecommendedPalette();
    // The new list is stored before the event is raised, so a change made by a listener is
    // compared with the current palette. A second Parameter-N1, for example, leaves the list as it
    // is and raises nothing.
    if (std::exchange(recommended, names) != names)
        Engine::Guard("BlockHandling.OnRecommendedPaletteChanged", [&] { OnRecommendedPaletteChanged(names); });
}

} // namespace Programming
