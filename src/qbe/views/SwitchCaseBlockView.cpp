/*
 * Keeps three lists of a switch in step: the block's inner lanes, its number parameters and the
 * lane views. There is one more lane than there are numbers, because the last lane has none.
 * `AddCase` and `RemoveCase` change all three lists at the same index and then call `SettleLanes`,
 * which connects the buttons again and updates sizes and positions.
 */
#include "SwitchCaseBlockView.h"

#include "BlockOverlay.h"
#include "CanvasLinks.h"
#include "engine/core/Numbers.h"
#include "inputs/LiteralInput.h"
#include "qbe/snap/DimensionConsts.h"
#include "qbe/snap/SnapEngineUtil.h"

#include <set>

namespace Programming {

void SwitchCaseInstructionBlockView::Initialize(ISnapBlockView& view) {
    SetSnapBlockView(view);
    auto& block = Instruction();
    auto caseCount = block.AuxiliaryParameters.size();
    while (block.InnerCount() < caseCount + 1)
        block.AddInner();
    // New views go in before the last one, which therefore stays last. With three stored numbers
    // and two views, the new views get the indices 1 and 2, and the last one ends at 3.
    while (Lanes().lanes.size() < caseCount + 1)
        Lanes().InsertLane(Lanes().lanes.size() - 1, *block.Definition());
    for (std::size_t lane = 0; lane < caseCount; ++lane)
        SetupLiteralInput(lane);
    ConnectButtons();
    InstructionBlockView::Initialize(view);
}

void SwitchCaseInstructionBlockView::SetupLiteralInput(std::size_t lane) {
    auto& input = *Lanes().lanes[lane]->laneInputParameter;
    input.SetParameter(*Block().AuxiliaryParameters.at(lane));
    BlockOverlay::Instance().OnNonAttachLiteralInputInstantiated(
        {input.GetObject(), BlockOverlayType::NonAttachLiteral, input.Handle()});
}

void SwitchCaseInstructionBlockView::ConnectButtons() {
    for (std::size_t lane = 0; lane < Lanes().lanes.size(); ++lane) {
        auto& inner = *Lanes().lanes[lane];
        // The remove handler holds a lane index, which is out of date once a lane before it is
        // added or removed. All handlers are therefore replaced, and the old ones must go first,
        // or one click would act twice.
        inner.removeLaneButton->Clicked.RemoveAll(this);
        inner.addLaneButton->Clicked.RemoveAll(this);
        inner.removeLaneButton->Clicked.Add(this, [this, lane] {
            if (!rest.IsRunning())
                RemoveCase(lane);
        });
        inner.addLaneButton->Clicked.Add(this, [this] {
            AddCase();
            // Starts the wait again, so that it counts from the latest tap.
            StopRoutine(rest);
            rest = StartRoutine(Rest());
        });
    }
    Lanes().ArrangeLanes();
}

// The remove buttons are ignored until this routine ends. The half second only begins in the next frame. That frame can
// be late, because creating a lane takes time, and a second tap is not handled before it.
Engine::Routine SwitchCaseInstructionBlockView::Rest() {
    co_await Engine::NextFrame();
    co_await Engine::UnscaledSeconds(0.5);
}

void SwitchCaseInstructionBlockView::AddCase() {
    auto& block = Instruction();
    // The new lane takes the index of the last lane, which moves up by one. With three lanes this
    // is 2, also the index of the new parameter.
    auto lane = block.InnerCount() - 1;
    if (block.InnerCount() >= DimensionConsts::SwitchCaseMaximumLaneCount)
        return;
    CanvasLinks::Current().RecordSwitchLaneCountChanged();

    std::set<int> taken;
    for (auto& parameter : block.AuxiliaryParameters)
        taken.insert(Engine::Truncate(AsNumberValue(parameter->DefaultValueProvider->Value())));
    // Finds the first gap: if 1, 2 and 4 are taken, the new lane gets 3.
    int number = 1;
    while (taken.contains(number))
        ++number;
    auto definition =
        std::make_shared<ParameterDefinition>("center" + std::to_string(lane), ParameterValueType::Decimal);
    block.AuxiliaryParameters.push_back(
        std::make_unique<Parameter>(std::move(definition), block, static_cast<int>(lane)));
    block.AuxiliaryParameters.back()->DefaultValueProvider->SetValue(static_cast<float>(number));

    block.AddInner();
    Lanes().InsertLane(lane, *block.Definition());
    // Needs both the parameter and the lane view at this index, so it comes after they are added.
    SetupLiteralInput(lane);
    SettleLanes();
}

void SwitchCaseInstructionBlockView::RemoveCase(std::size_t lane) {
    auto& block = Instruction();
    if (block.InnerCount() <= DimensionConsts::SwitchCaseMinimumLaneCount)
        return;
    CanvasLinks::Current().RecordSwitchLaneCountChanged();

    block.RemoveInner(lane);
    auto& parameters = block.AuxiliaryParameters;
    Lanes().RemoveLane(lane);
    // The lane must be one with a number, because `erase` needs an existing element. The view,
    // whose input was given this parameter, is removed first.
    parameters.erase(parameters.begin() + static_cast<std::ptrdiff_t>(lane));
    // Names follow the index. After lane 1 is removed, `center2` becomes `center1` and `center3`
    // becomes `center2`.
    for (auto later = lane; later < parameters.size(); ++later)
        parameters[later]->ParameterDefinition->Name = "center" + std::to_string(later);
    SettleLanes();
}

void SwitchCaseInstructionBlockView::SettleLanes() {
    ConnectButtons();
    ConnectLanes();
    Lanes().ConnectLanes(Block());
    UpdateSizeOfBlock();
    std::vector<SnapPoint*> starts;
    for (auto& point : Block().SnapPoints)
        if (point->IsInner() && point->IsKnob())
            starts.push_back(point.get());
    NormalFormulaEnvironment environment;
    auto affected = BlockSetCalculator::AffectedSnapPoints(starts, environment);
    // The blocks to move are determined before the snap points are resized, and positioned
    // afterwards.
    auto pushed = BlockSetCalculator::BlocksPushedByResizing(affected, environment);
    SnapEngineUtil::RedimensionSnapPoints(affected, environment, false);
    SnapEngineUtil::PositionBlocks(pushed, false);
}

} // namespace Programming
