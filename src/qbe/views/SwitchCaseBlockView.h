#pragma once

#include "BlockView.h"

namespace Programming {

// The view of a switch, whose lanes the user can add and remove. Each lane except the last has a number. The block
// stores these numbers in its `AuxiliaryParameters`.
class SwitchCaseInstructionBlockView final : public InstructionBlockView {
public:
    explicit SwitchCaseInstructionBlockView(SwitchCaseInstructionBackgroundHandler& background)
        : InstructionBlockView(background) {}

    // Creates a lane for each stored number, and the last lane.
    void Initialize(ISnapBlockView& view) override;

    // Adds a lane before the last one. The new lane gets the smallest positive number that no other lane has.
    void AddCase();
    void RemoveCase(std::size_t lane);

private:
    SwitchCaseInstructionBackgroundHandler& Lanes() const {
        return static_cast<SwitchCaseInstructionBackgroundHandler&>(BackgroundHandler());
    }
    InstructionBlock& Instruction() const { return static_cast<InstructionBlock&>(Block()); }

    void SetupLiteralInput(std::size_t lane);
    void ConnectButtons();
    // Updates the layout and the connected blocks after a lane was added or removed.
    void SettleLanes();

    // Ignores the remove buttons for half a second after a lane was added. Otherwise a double tap would remove the new
    // lane, whose remove button appears under the finger.
    static Engine::Routine Rest();
    Engine::RoutineHandle rest;
};

} // namespace Programming
