#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Object.h"
#include "foundation/managers/IManager.h"

namespace Programming {

class InteractionLifespan;

// The edited canvas as it was before a change.
class UndoEvent {
public:
    enum class EventType { Instantiate, Move, AdornerValue, Duplicate, SwitchLaneCountChanged };

    // As it is now.
    explicit UndoEvent(EventType newType);

    EventType Type() const { return type; }
    // Puts it in the place of what is there, or throws and changes nothing.
    void Restore() const;

    // What else the step changed in the project, to be taken back, or done again.
    std::vector<std::function<void(bool isBack)>> Elsewhere;

private:
    EventType type;
    std::string editedBlock;
    std::size_t length;
    std::string packed;              // there is no limit to how many steps are kept
    std::vector<std::size_t> depths; // which strips lie upon others is stored nowhere else
};

// Steps back and forth. An interaction that can change the canvas is one step: the canvas as it was is taken when it
// begins, and kept if it ends with a change. Whatever else changes it says so before, by `CanvasContent::RecordStep`.
// Each canvas of the open project has its own steps.
//
// `Undo` and `Redo` do nothing while something else goes on. Who calls them ends it first, if it may be interrupted.
class UndoRedoListener final : public Engine::Component, public Common::IManager {
public:
    static Engine::Ref<UndoRedoListener> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;

    Engine::Event<std::size_t, std::size_t> OnStackSizesChanged; // steps to undo and to redo

    bool HasUndoActions() const { return !current->undo.empty(); }
    bool HasRedoActions() const { return !current->redo.empty(); }
    // The edited one, since the project was opened; what still goes on counts, too.
    bool HasCanvasChanged() const;

    void Undo() { UpdateStacks("Undo", &Stacks::undo, &Stacks::redo); }
    void Redo() { UpdateStacks("Redo", &Stacks::redo, &Stacks::undo); }

    // Another canvas is edited from here on: a user-made block's, or the main one, which has no name.
    void ChangeStacks(const std::string& editedBlockId);
    // What goes on now also changes something that is not on the canvas.
    void AddToStep(std::function<void(bool isBack)> change);
    // That canvas, which is not open, was changed by something else: no step leads back behind it.
    void ForgetSteps(const std::string& editedBlockId) { stacksByCanvas.erase(editedBlockId); }
    // The project is closed: no step leads anywhere until the next `ChangeStacks`.
    void ClearStacks() { stacksByCanvas.clear(); }

private:
    using Stack = std::vector<UndoEvent>;
    struct Stacks {
        Stack undo, redo;
        bool wereUsed = false; // a step that fails is gone, but not what it was to take back
    };

    void AddUndoEvent(UndoEvent undoEvent);
    void OnLifespanChanged(InteractionLifespan* ended, InteractionLifespan* begun);
    void UpdateStacks(std::string_view sound, Stack Stacks::*from, Stack Stacks::*to);
    bool ApplyEvent(const UndoEvent& undoEvent);
    void CallStackSizesChanged();

    std::map<std::string, std::shared_ptr<Stacks>> stacksByCanvas;
    std::shared_ptr<Stacks> current = stacksByCanvas[""] = std::make_shared<Stacks>();
    std::optional<UndoEvent> activeEvent; // of what is going on
    bool isSuspended = false;             // while one is applied
    Engine::Connection interactions, drags;
};

} // namespace Programming
