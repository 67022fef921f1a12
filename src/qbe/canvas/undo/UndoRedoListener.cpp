#include "UndoRedoListener.h"

#include "foundation/logging/Log.h"
#include "qbe/canvas/CanvasContent.h"
#include "qbe/canvas/Interactions.h"
#include "qbe/canvas/camera/CameraManager.h"
#include "qbe/canvas/drag/StripDuplicator.h"
#include "qbe/snap/SnapSystemFacade.h"
#include "qbe/views/CanvasLinks.h"
#include "qbe/views/inputs/LiteralInput.h"

#include <typeindex>
#include <zlib.h>

namespace Programming {

using namespace Engine;
using EventType = UndoEvent::EventType;

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.UndoRedoListener");

namespace {

std::string Pack(const std::string& text) {
    auto length = compressBound(text.size());
    std::string packed(length, '\0');
    if (compress2(reinterpret_cast<Bytef*>(packed.data()), &length, reinterpret_cast<const Bytef*>(text.data()),
                  text.size(), Z_BEST_SPEED) != Z_OK)
        throw std::bad_alloc();
    return packed.substr(0, length);
}

std::string Unpack(const std::string& packed, uLongf length) {
    std::string text(length, '\0');
    if (uncompress(reinterpret_cast<Bytef*>(text.data()), &length, reinterpret_cast<const Bytef*>(packed.data()),
                   packed.size()) != Z_OK)
        throw std::bad_alloc();
    return text;
}

// Returns the first block of each strip, then reporters and comments, in the order in which they are saved and loaded.
std::vector<std::shared_ptr<ISnapBlock>> FirstBlocks() {
    auto& world = CanvasContent::Current().View->SnapBlockWorld();
    std::vector<std::shared_ptr<ISnapBlock>> blocks;
    std::ranges::copy(GetSequences(world), std::back_inserter(blocks));
    std::ranges::copy(GetExpressionRoots(world), std::back_inserter(blocks));
    std::ranges::copy(GetCommentBlocks(world), std::back_inserter(blocks));
    return blocks;
}

std::optional<EventType> StepOf(const InteractionLifespan* interaction) {
    static const std::map<std::type_index, EventType> steps{
        {typeid(BlockDragInteraction), EventType::Move},
        {typeid(BlockViewInstantiation), EventType::Instantiate},
        {typeid(InputAdornerInteractionLifespan), EventType::AdornerValue},
        {typeid(BigLibLifespan), EventType::AdornerValue},
        {typeid(DuplicationInteraction), EventType::Duplicate},
    };
    auto step = interaction ? steps.find(typeid(*interaction)) : steps.end();
    return step == steps.end() ? std::nullopt : std::optional(step->second);
}

bool HasChangedCanvas(const InteractionLifespan* interaction) {
    if (auto picker = dynamic_cast<const InputAdornerInteractionLifespan*>(interaction))
        return picker->HasValueChanged();
    return !dynamic_cast<const DuplicationInteraction*>(interaction) || StripDuplicator::Instance->HasEvent();
}

} // namespace

UndoEvent::UndoEvent(EventType newType) : type(newType), editedBlock(CanvasContent::Current().EditedBlockId()) {
    auto json = CanvasContent::Current().GetCanvasAsJson();
    length = json.size();
    packed = Pack(json);
    for (auto& block : FirstBlocks())
        depths.push_back(block->View->RootObject()->SiblingIndex());
}

void UndoEvent::Restore() const {
    SnapSystemFacade::ChangesHeldBack untilAllIsThere;
    auto& content = CanvasContent::Current();
    content.LoadCanvas(Unpack(packed, length), editedBlock);
    std::multimap<std::size_t, std::shared_ptr<ISnapBlock>> fromBelow;
    for (std::size_t i = 0; auto& block : FirstBlocks())
        fromBelow.emplace(i < depths.size() ? depths[i++] : i, block);
    for (auto& [depth, block] : fromBelow)
        content.View->SnapBlockWorld().RaiseBlocks(BlockSetCalculator::ConnectedBlockSetFromBlock(*block));
}

Ref<UndoRedoListener> UndoRedoListener::Instance;

void UndoRedoListener::Initialize(const Common::ManagerBundle*) {
    Instance = this;
    interactions = InteractionLifespan::OnLifespanChanged().Connect(
        this, [this](auto ended, auto begun) { OnLifespanChanged(ended, begun); });
    // Adds no undo step for a block that is dragged from the palette straight into a drop zone, because the block was
    // never on the canvas.
    drags = CanvasContent::Current().BlockDragEnding.Connect(this, [this](bool intoDropZone) {
        if (intoDropZone && activeEvent && activeEvent->Type() == EventType::Instantiate)
            activeEvent.reset();
    });
    auto record = [](EventType type) {
        return [self = Instance, type] {
            if (self)
                self->AddUndoEvent(UndoEvent(type));
        };
    };
    CanvasContent::Current().RecordStep = record(EventType::Instantiate);
    CanvasLinks::Current().RecordSwitchLaneCountChanged = record(EventType::SwitchLaneCountChanged);
}

void UndoRedoListener::OnLifespanChanged(InteractionLifespan* ended, InteractionLifespan* begun) {
    // Creating a new block and dragging it to its place are a single undo step.
    if (dynamic_cast<BlockViewInstantiation*>(ended) && dynamic_cast<BlockDragInteraction*>(begun))
        return;
    auto undoEvent = std::exchange(activeEvent, {});
    if (undoEvent && HasChangedCanvas(ended)) {
        // Copying a strip and dragging the copy are a single undo step, so the end of the drag adds no second step.
        auto& duplicator = *StripDuplicator::Instance;
        if (duplicator.HasEvent() && !dynamic_cast<DuplicationInteraction*>(ended))
            duplicator.ClearCurrentEvent();
        else
            AddUndoEvent(std::move(*undoEvent));
    }
    activeEvent.reset(); // a listener may have set it again by beginning another interaction
    if (auto type = StepOf(begun))
        activeEvent.emplace(*type);
}

bool UndoRedoListener::HasCanvasChanged() const {
    return current->wereUsed || (activeEvent && HasChangedCanvas(InteractionLifespan::CurrentInteraction()));
}

void UndoRedoListener::AddUndoEvent(UndoEvent undoEvent) {
    // If another finger changes the canvas during an interaction, both changes become one step, which restores the
    // canvas from before the interaction. Two separate steps would be on the stack in the wrong order.
    current->undo.push_back(activeEvent ? *std::exchange(activeEvent, {}) : std::move(undoEvent));
    current->redo.clear();
    current->wereUsed = true;
    CallStackSizesChanged();
}

void UndoRedoListener::ChangeStacks(const std::string& editedBlockId) {
    auto& stacks = stacksByCanvas[editedBlockId];
    if (!stacks)
        stacks = std::make_shared<Stacks>();
    current = stacks;
    CallStackSizesChanged();
}

// Adds the change to the undo step of the current interaction. Usually, this step is still in `activeEvent`. While a
// copy is dragged, or if another finger has changed the canvas during the interaction, the step is already on the
// stack.
void UndoRedoListener::AddToStep(std::function<void(bool isBack)> change) {
    bool isRecorded = !activeEvent || StripDuplicator::Instance->HasEvent();
    if (!isRecorded)
        activeEvent->Elsewhere.push_back(std::move(change));
    else if (HasUndoActions())
        current->undo.back().Elsewhere.push_back(std::move(change));
}

void UndoRedoListener::UpdateStacks(std::string_view sound, Stack Stacks::*from, Stack Stacks::*to) {
    auto stacks = current;
    auto& events = *stacks.*from;
    if (events.empty() || stacksByCanvas.empty())
        return;
    if (auto& sounds = SnapSystemConfiguration::Current().SnapSoundRepo)
        sounds->PlaySound(sound);
    if (isSuspended || InteractionLifespan::CurrentInteraction())
        return;
    CameraManager::Instance->FinishAnimation();
    for (bool isApplied = false; !isApplied && !events.empty();) {
        UndoEvent now(events.back().Type());
        auto chosen = std::move(events.back());
        events.pop_back();
        isApplied = ApplyEvent(chosen);
        if (!isApplied)
            continue;
        now.Elsewhere = std::move(chosen.Elsewhere);
        for (auto& change : now.Elsewhere)
            Guard("what a step changes elsewhere", [&] { change(from == &Stacks::undo); });
        (*stacks.*to).push_back(std::move(now));
    }
    CallStackSizesChanged();
}

bool UndoRedoListener::ApplyEvent(const UndoEvent& undoEvent) {
    auto& content = CanvasContent::Current();
    auto& camera = *CameraManager::Instance;
    isSuspended = true;
    Guard("what stops the program", [&] {
        if (content.FullStop())
            CanvasLinks::Current().PlayInteractionSound("Interrupt");
    });
    auto position = camera.CurrentPosition();
    bool isApplied = true;
    try {
        undoEvent.Restore();
    } catch (...) {
        log.Error("Failed to apply UndoEvent: ", Engine::Describe(std::current_exception()));
        isApplied = false;
    }
    Guard("who stores the canvas", [&] { content.SaveCanvas(); });
    camera.SetCameraWorldPosition(position);
    isSuspended = false;
    return isApplied;
}

void UndoRedoListener::CallStackSizesChanged() {
    Guard("who looks for used blocks", [] { CanvasContent::Current().RunAllBlockVisitors(); });
    Guard("who counts the steps", [&] { OnStackSizesChanged(current->undo.size(), current->redo.size()); });
}

} // namespace Programming
