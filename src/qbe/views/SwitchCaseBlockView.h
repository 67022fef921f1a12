#pragma once

#include "BlockView.h"

namespace Programming {

// A switch, whose lanes a person adds and removes. Each but the last has a number, kept in an auxiliary parameter.
class SwitchCaseInstructionBlockView final : public InstructionBlockView {
public:
    explicit SwitchCaseInstructionBlockView(SwitchCaseInstructionBackgroundHandler& background)
        : InstructionBlockView(background) {}

    // Builds the lanes that the block was stored with.
    void Initialize(ISnapBlockView& view) override;

    // Before the last lane, with the smallest number that no other has.
    void AddCase();
    void RemoveCase(std::size_t lane);

private:
    SwitchCaseInstructionBackgroundHandler& Lanes() const {
        return static_cast<SwitchCaseInstructionBackgroundHandler&>(BackgroundHandler());
    }
    InstructionBlock& Instruction() const { return static_cast<InstructionBlock&>(Block()); }

    void SetupLiteralInput(std::size_t lane);
    void ConnectButtons();
    // After lanes came or went.
    void SettleLanes();

    // A new lane's button to remove it appears under the finger that asked for the lane.
    static Engine::Routine Rest();
    Engine::RoutineHandle rest;
};

} // namespace Programming
