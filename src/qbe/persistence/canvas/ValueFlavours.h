#pragma once

#include "foundation/managers/IManager.h"
#include "qbe/model/Block.h"
#include "qbe/snap/SnapBlockWorld.h"

// What the numbers in a program mean, by what is plugged into what. Where nothing says it, they are plain.
namespace Programming {

namespace ValueFlavourCalculator {

// Where the reporter is plugged in; none for any other block.
Parameter* TopIsConnected(const Block& block);

ValueFlavour CalculateValueFlavour(const Parameter& parameter);
ValueFlavour CalculateOutputValueFlavour(const DataBlock& reporter);

} // namespace ValueFlavourCalculator

// Tells the parameters of a canvas their new flavours. A change reaches as far as reporters are plugged into each
// other, so all parameters there are worked out anew.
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

// Follows what is added and plugged in on the canvas that is seen.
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
