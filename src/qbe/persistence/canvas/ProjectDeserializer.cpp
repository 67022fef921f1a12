/*
 * Turns stored records into connected blocks and, if needed, shows them on a canvas. Each record
 * becomes a block through `Create`, which also fills its inputs; reporters and lanes are built
 * recursively and joined at named snap points. Any record that does not fit throws, so a program
 * is never built with parts left out unnoticed. `CreateSequences` passes such exceptions on, while
 * `LoadBlockViews` turns them into a message. Views are created last, when the blocks of a strip
 * are already connected.
 */
#include "ProjectDeserializer.h"

#include "foundation/logging/Log.h"
#include "qbe/model/BlockDefinitionManager.h"
#include "qbe/model/BlockModelFactory.h"
#include "qbe/records/FeatureManager.h"
#include "qbe/snap/SnapSystemFacade.h"

namespace Programming {

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.ProjectDeserializer");

using ProjectDeserializer::DeserializePDataBlock;
using ProjectDeserializer::DeserializeSequence;
using ProjectDeserializer::InstructionPtr;

namespace {

// Connects two blocks. Throws if that fails, because the next save would lose a block that is not connected.
void Attach(SnapPoint* point, Block& placed, std::string_view at) {
    auto target = placed.GetSnapPointByName(at);
    if (point && target)
        SnapSystemFacade::AttachSnapPoint(*point, *target);
    // Covers three failures at once: a missing point, a missing target and a refused connection.
    // The check works because the points come from newly created blocks, which have no earlier
    // connection that could hide a failure.
    if (!point || !point->IsConnected())
        throw std::invalid_argument("nothing can be attached to " + std::string(at) + " of " + placed.Name());
}

// Surplus literal values are ignored, and inputs without a stored value keep their default: with
// three parameters and two values, the third is untouched. Plugged reporters are not cut off like
// this, so one without a matching snap point makes `Attach` throw.
void SetParameters(const PBlock& record, Block& block) {
    auto& parameters = block.Parameters();
    if (record.literalParams)
        for (std::size_t i = 0; i < std::min(parameters.size(), record.literalParams->size()); ++i)
            parameters[i]->DefaultValueProvider->SetValue((*record.literalParams)[i]);
    if (!record.blockParams)
        return;
    // The position in the list selects the input, and a null entry means that nothing is plugged
    // in. A list of null and a reporter fills only the input with index 1.
    for (std::size_t i = 0; i < record.blockParams->size(); ++i)
        if (auto& plugged = (*record.blockParams)[i]) {
            auto reporter = DeserializePDataBlock(*plugged);
            Attach(reporter->GetTopSnapPoint(), block, BlockModelFactory::GetParameterSnapPointName(i));
        }
}

// Parameters that the new block already has are removed first, even if the record stores none, so
// that only stored cases remain.
void SetAuxiliaryParameters(const PBlock& record, Block& block) {
    auto& parameters = block.AuxiliaryParameters;
    parameters.clear();
    if (!record.auxiliaryParams)
        return;
    for (auto& value : *record.auxiliaryParams) {
        auto number = FindNumber(value);
        if (!number)
            throw std::invalid_argument("a case of " + block.Name() + " is no number");
        auto definition = std::make_shared<ParameterDefinition>("center", ParameterValueType::Decimal,
                                                                ValueFlavour::Plain, static_cast<float>(*number));
        // The current size serves as the index of the new parameter, so two stored cases get the
        // indices 0 and 1.
        parameters.push_back(std::make_unique<Parameter>(definition, block, static_cast<int>(parameters.size())));
    }
}

template <class T>
std::shared_ptr<T> Create(const PBlock& record) {
    // An operation can be unknown, for example if its definition is not loaded. This must not be
    // skipped silently, or the block would be missing in the next save.
    auto definition = BlockDefinitionManager::Instance->GetBlockDefinition(record.operation);
    if (!definition)
        throw std::invalid_argument("unknown operation: " + record.operation);
    // Rejects a record whose block exists but is of the wrong kind, such as a reporter in the
    // place of an instruction.
    auto block = std::dynamic_pointer_cast<T>(BlockModelFactory::CreateBlock(definition));
    if (!block)
        throw std::invalid_argument(record.operation + " is of another kind than its place");
    // The cases are restored here, before `CreateInstruction` compares the number of lanes.
    SetAuxiliaryParameters(record, *block);
    SetParameters(record, *block);
    return block;
}

InstructionPtr CreateInstruction(const PInstruction& record) {
    auto block = Create<InstructionBlock>(record);
    static const std::vector<PSequence> none;
    // A missing list counts as no lanes. `none` is static, so that the reference stays valid and
    // no list is copied.
    auto& lanes = record.innerSequences ? *record.innerSequences : none;
    // Checks the number of stored lanes. A switch must have a lane for each case, and a last lane that runs if no case
    // matches.
    if (lanes.size() != BlockModelFactory::GetBlockInnerCount(*block) || lanes.size() < block->InnerCount())
        throw std::invalid_argument(block->Name() + " has a wrong number of lanes");
    // Lanes can only be added here, so the check above has already rejected records with fewer
    // lanes than the new block. A block that starts with one lane and has three stored gets two
    // more. They must exist before the loop below attaches blocks to them.
    while (block->InnerCount() < lanes.size())
        block->AddInner();
    for (std::size_t lane = 0; lane < lanes.size(); ++lane)
        if (auto first = DeserializeSequence(lanes[lane]))
            Attach(first->GetSnapPointByName(BlockModelFactory::FlowInSnapPointName), *block,
                   BlockModelFactory::GetInnerStartSnapPointName(lane));
    return block;
}

} // namespace

// All blocks are built before the canvas is cleared, so a damaged record leaves the old contents
// in place. Returns an empty value on success, otherwise a general message, while the details go
// to the log.
std::optional<std::string> ProjectDeserializer::LoadBlockViews(const PCanvas& source, ICanvasView& destination) {
    try {
        std::vector<std::pair<std::shared_ptr<Block>, Engine::Vector2>> blocks;
        for (auto& [sequence, position] : source.positionedSequences)
            if (auto first = DeserializeSequence(sequence))
                blocks.emplace_back(first, position);
        for (auto& [reporter, position] : source.positionedDataBlocks)
            blocks.emplace_back(DeserializePDataBlock(reporter), position);
        auto& features = FeatureManager::Instance;
        if (source.positionedCommentBlocks && features && features->FeatureIsEnabled(Feature::CommentBlocks))
            for (auto& [record, position] : *source.positionedCommentBlocks) {
                auto comment = Create<CommentBlock>(record);
                comment->Identifier = record.identifier;
                // A comment whose text cannot be found is dropped without an error, unlike other
                // blocks that cannot be restored.
                if (auto text = ProjectLinks::Current().TryGetComment(record.identifier)) {
                    comment->CommentContent = *text;
                    blocks.emplace_back(comment, position);
                }
            }
        destination.SnapBlockWorld().DeleteAllSnapBlocks();
        for (auto& [block, position] : blocks)
            CreateAndPlaceStrip(block, position, destination);
        return std::nullopt;
    } catch (...) {
        constexpr const char* message = "Error when loading program";
        log.Error(message, ": ", Engine::Describe(std::current_exception()));
        return message;
    }
}

// Builds the strips without views. Empty strips are left out, so the positions in the result can
// differ from those on the canvas: if the second of three strips is empty, the result has two
// entries.
std::vector<InstructionPtr> ProjectDeserializer::CreateSequences(const PCanvas& canvas) {
    std::vector<InstructionPtr> sequences;
    for (auto& strip : canvas.positionedSequences)
        if (auto first = DeserializeSequence(strip.PositionedObject))
            sequences.push_back(std::move(first));
    return sequences;
}

// Each block is attached below the one before it: for A, B and C, B joins A and C joins B, and A
// is returned. An empty sequence gives null, which the callers must check.
InstructionPtr ProjectDeserializer::DeserializeSequence(const PSequence& sequence) {
    InstructionPtr first, previous;
    for (auto& record : sequence.instructions) {
        auto block = CreateInstruction(record);
        if (previous)
            Attach(block->GetSnapPointByName(BlockModelFactory::FlowInSnapPointName), *previous,
                   BlockModelFactory::FlowOutSnapPointName);
        else
            first = block;
        previous = std::move(block);
    }
    return first;
}

std::shared_ptr<DataBlock> ProjectDeserializer::DeserializePDataBlock(const PDataBlock& reporter) {
    return Create<DataBlock>(reporter);
}

ISnapBlockView& ProjectDeserializer::CreateStrip(const std::shared_ptr<Block>& start, ICanvasView& canvas) {
    // Covers the whole connected set, including plugged reporters and blocks in lanes. Blocks that
    // already have a view keep it. `CreateBlockView` must have been set by then, because calling
    // an empty function throws.
    for (auto& entry : BlockSetCalculator::ConnectedBlockSetFromBlock(*start))
        if (!entry.Block->View)
            canvas.SetAsChild(ProjectLinks::Current().CreateBlockView(std::static_pointer_cast<Block>(entry.Block),
                                                                      canvas.SnapBlockWorld()));
    return *start->View;
}

void ProjectDeserializer::CreateAndPlaceStrip(const std::shared_ptr<Block>& start, Engine::Vector2 position,
                                              ICanvasView& canvas) {
    // The views of the strip must exist before it is placed, since the world positions it through
    // the view of its first block.
    canvas.SnapBlockWorld().PositionAndPlaceStrip(CreateStrip(start, canvas), position);
}

} // namespace Programming
