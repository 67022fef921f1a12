#pragma once

#include "foundation/managers/IManager.h"
#include "qbe/model/Block.h"
#include "qbe/snap/SnapBlockWorld.h"

// Determines the flavours of values: what the numbers in a program mean, depending on how blocks are plugged into each
// other. Without any hint, a number has the flavour `Plain`.
namespace Programming {

namespace ValueFlavourCalculator {

// Returns the parameter that the block is plugged into. Returns null if the block is not plugged in or is no reporter.
Parameter* TopIsConnected(const Block& block);

ValueFlavour CalculateValueFlavour(const Parameter& parameter);
ValueFlavour CalculateOutputValueFlavour(const DataBlock& reporter);

} // namespace ValueFlavourCalculator

// Updates the flavours of the parameters on a canvas. A change can affect all reporters that are plugged into each
// other, so all their parameters are recalculated.
class ValueFlavourUpdater {
public:
    explicit ValueFlavourUpdater(const SnapBlockWorld& newWorld) : world(newWorld) {}

    void MarkEntireBlockAsDirty(Block& block) { dirty.push_back(block); }
    void MarkAllAsDirty();
    void UpdateFlavours();

private:
    const SnapBlockWorld& world;
    std::vector<Engine::Ref<Block>> dirty;
};

// Marks blocks on the visible canvas as dirty when they are added, plugged in or unplugged. `UpdateFlavours` then
// updates them.
class ValueFlavourManager final : public Engine::Trackable, public Common::IManager {
public:
    static Engine::Ref<ValueFlavourManager> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;
    void TearDown() override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override;

    ValueFlavourUpdater& Updater() { return *updater; }
    void UpdateFlavours() { updater->UpdateFlavours(); }

private:
    std::optional<ValueFlavourUpdater> updater;
    Engine::Connection added, inputs, outputs;
};

} // namespace Programming
