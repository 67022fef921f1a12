/*
 * Tells subscribers that a block's view exists and hands them what they need to decorate it. Plain
 * facts about the block are copied into the message, while the list of custom block names and the
 * icon are passed as functions, so that work is done when a subscriber asks for it.
 */
#include "BlockOverlay.h"

#include "CompositeBlockIcons.h"
#include "qbe/model/CompositeBlocks.h"
#include "qbe/persistence/ProjectLinks.h"

namespace Programming {

namespace {

// Distinguishes nullopt, when no project is open, from an empty list, when the project has no
// custom blocks.
std::optional<std::vector<std::string>> AllCompositeBlockNames() {
    auto project = ProjectLinks::Current().CurrentProject();
    if (!project)
        return std::nullopt;
    std::vector<std::string> names;
    for (auto& block : project->compositeBlockDefinitions)
        names.push_back(block->typeName);
    return names;
}

} // namespace

void BlockOverlay::AnnounceBlockOverlay(const std::shared_ptr<BlockDefinition>& definition, bool isDisplayBlock,
                                        std::vector<BlockOverlayContainer> blockOverlays) const {
    if (!OnBlockOverlayInstantiated.HasSubscribers())
        return;
    auto composite = dynamic_cast<const ICompositeBlockDefinition*>(definition.get());
    auto record = composite ? composite->SerializableBlockDefinition : nullptr;
    OnBlockOverlayInstantiated({
        .Definition = definition,
        .BlockName = definition->TypeName(),
        .NumberOfParameters = static_cast<int>(definition->ParameterDefinitions().size()),
        .AllCompositeBlockNames = AllCompositeBlockNames,
        .IsDisplayBlock = isDisplayBlock,
        .IsCompositeBlock = composite != nullptr,
        .BlockShape = definition->Shape(),
        .BlockOverlays = std::move(blockOverlays),
        .GetEmbeddedSprite = [record]() -> std::optional<DisposableSprite> {
            // `record` is captured by value because this function may be called after the
            // announcement has returned. It is null for blocks that are not custom.
            if (!record)
                return std::nullopt;
            auto [sprite, error] = CompositeBlockIcons::GetCompositeSprite(*record);
            return DisposableSprite{record->resourceScope, sprite, error};
        },
    });
}

} // namespace Programming
