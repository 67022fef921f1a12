#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Object.h"
#include "foundation/managers/IManager.h"

namespace Programming {

class InteractionLifespan;

// A state of the edited canvas to which undo or redo can return.
class UndoEvent {
public:
    enum class EventType { Instantiate, Move, AdornerValue, Duplicate, SwitchLaneCountChanged };

    // Stores the current state of the canvas.
    explicit UndoEvent(EventType newType);

    EventType Type() const { return type; }
    // Restores the stored state. Does nothing if another canvas is open by now. If the state cannot be restored, throws
    // and changes nothing.
    void Restore() const;

    // What the step has changed in the project outside this canvas. Each function undoes its change if `isBack` is
    // true, and otherwise repeats it.
    std::vector<std::function<void(bool isBack)>> Elsewhere;

private:
    EventType type;
    std::string editedBlock;
    std::size_t length;
    std::string packed;              // compressed, because the number of steps is not limited
    std::vector<std::size_t> depths; // the z-order of the strips, which `packed` does not contain
};

// Undo and redo. Most interactions that change the canvas become one step each: the canvas is recorded when the
// interaction begins, and the step is added when it ends. Before other changes, call `CanvasContent::RecordStep`. Each
// canvas of the open project has its own steps.
//
// `Undo` and `Redo` change nothing during an interaction. The caller has to end it first, if it may be interrupted.
class UndoRedoListener final : public Engine::Component, public Common::IManager {
public:
    static Engine::Ref<UndoRedoListener> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;

    Engine::Event<std::size_t, std::size_t> OnStackSizesChanged; // how many steps can be undone and redone

    bool HasUndoActions() const { return !current->undo.empty(); }
    bool HasRedoActions() const { return !current->redo.empty(); }
    // Returns whether the edited canvas may have changed since the project was opened. Changes by the current
    // interaction count, too. Stays true after an undo.
    bool HasCanvasChanged() const;

    void Undo() { UpdateStacks("Undo", &Stacks::undo, &Stacks::redo); }
    void Redo() { UpdateStacks("Redo", &Stacks::redo, &Stacks::undo); }

    // Switches to the undo steps of another canvas. `editedBlockId` is the type name of the custom block whose inside
    // is on this canvas, or empty for the main canvas.
    void ChangeStacks(const std::string& editedBlockId);
    // Adds a change outside the edited canvas to the current step, for example a change inside a custom block. Undo and
    // redo then call `change`, which has to undo or repeat it.
    void AddToStep(std::function<void(bool isBack)> change);
    // Deletes the steps of a canvas that is not open. Call this after changing the blocks of the canvas, because undo
    // would lose that change.
    void ForgetSteps(const std::string& editedBlockId) { stacksByCanvas.erase(editedBlockId); }
    // Deletes the steps of all canvases. Call this when the project is closed. Undo and redo do nothing until the next
    // `ChangeStacks`.
    void ClearStacks() { stacksByCanvas.clear(); }

private:
    using Stack = std::vector<UndoEvent>;
    struct Stacks {
        Stack undo, redo;
        // Whether any step was ever added. Empty stacks do not mean that the canvas is unchanged: a step that cannot be
        // restored is removed, but its change remains.
        bool wereUsed = false;
    };

    void AddUndoEvent(UndoEvent undoEvent);
    void OnLifespanChanged(InteractionLifespan* ended, InteractionLifespan* begun);
    void UpdateStacks(std::string_view sound, Stack Stacks::*from, Stack Stacks::*to);
    bool ApplyEvent(const UndoEvent& undoEvent);
    void CallStackSizesChanged();

    std::map<std::string, std::shared_ptr<Stacks>> stacksByCanvas;
    std::shared_ptr<Stacks> current = stacksByCanvas[""] = std::make_shared<Stacks>();
    std::optional<UndoEvent> activeEvent; // the step that the current interaction will add
    bool isSuspended = false;             // true while a step is restored; no other step can be restored then
    Engine::Connection interactions, drags;
};

} // namespace Programming
