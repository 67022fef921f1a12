#include "ValueFlavours.h"

#include "qbe/model/BlockEvents.h"
#include "qbe/model/BlockSnapBehaviours.h"
#include "qbe/snap/SnapSystemFacade.h"

#include <unordered_map>
#include <unordered_set>

namespace Programming {

namespace {

// Determines the flavours in an expression: a block with all reporters that are plugged into it, directly or through
// others. The flavour that a reporter returns depends on the reporters that are plugged into it. The flavour of a
// parameter can also depend on the parameter that its block is plugged into.
class Expression {
public:
    // Calls the action with each parameter of the expression and its flavour. If `block` is plugged into a parameter,
    // `place` is the flavour of that parameter. `pushedDown` is the same flavour, but nullopt if it was derived from
    // the plugged-in reporters.
    template <class Action>
    void ForEachParameter(const Block& block, Action action, MaybeFlavour pushedDown = {}, MaybeFlavour place = {}) {
        auto inputs = InputsOf(block);
        for (auto& parameter : block.Parameters()) {
            auto& rule = parameter->ParameterDefinition->ValueFlavourRule;
            auto given = rule.Phase1ParameterFlavour(pushedDown);
            auto flavour = given ? given : rule.Phase3ParameterFlavour(inputs, place);
            action(*parameter, flavour.value_or(ValueFlavour::Plain));
            if (auto reporter = parameter->Reporter())
                ForEachParameter(*reporter, action, given, flavour);
        }
    }

    MaybeFlavour OutputOf(const DataBlock& reporter) {
        if (auto known = outputs.find(&reporter); known != outputs.end())
            return known->second;
        auto rule = reporter.DataBlockDefinition()->OutputValueFlavourRule();
        return outputs[&reporter] = rule.Phase2OutputFlavour(InputsOf(reporter));
    }

private:
    std::vector<MaybeFlavour> InputsOf(const Block& block) {
        std::vector<MaybeFlavour> inputs;
        for (auto& parameter : block.Parameters()) {
            auto reporter = parameter->Reporter();
            inputs.push_back(reporter ? OutputOf(*reporter) : std::nullopt);
        }
        return inputs;
    }

    std::unordered_map<const DataBlock*, MaybeFlavour> outputs;
};

const Block& RootOf(const Block& block) {
    auto place = ValueFlavourCalculator::TopIsConnected(block);
    return place ? RootOf(place->Block) : block;
}

} // namespace

Parameter* ValueFlavourCalculator::TopIsConnected(const Block& block) {
    auto reporter = dynamic_cast<const DataBlock*>(&block);
    if (!reporter || reporter->IsRootOfExpression())
        return nullptr;
    return &static_cast<DataInSnapPointBehaviour&>(*reporter->GetTopSnapPoint()->ConnectedTo()->Behaviour).Parameter();
}

ValueFlavour ValueFlavourCalculator::CalculateValueFlavour(const Parameter& parameter) {
    ValueFlavour found;
    Expression().ForEachParameter(RootOf(parameter.Block), [&](auto& each, ValueFlavour flavour) {
        if (&each == &parameter)
            found = flavour;
    });
    return found;
}

ValueFlavour ValueFlavourCalculator::CalculateOutputValueFlavour(const DataBlock& reporter) {
    return Expression().OutputOf(reporter).value_or(ValueFlavour::Plain);
}

void ValueFlavourUpdater::MarkAllAsDirty() {
    for (auto& block : world.GetAllSnapBlocks())
        MarkEntireBlockAsDirty(static_cast<Block&>(*block));
}

void ValueFlavourUpdater::UpdateFlavours() {
    std::unordered_set<const Block*> roots;
    for (auto& block : std::exchange(dirty, {}))
        if (block)
            roots.insert(&RootOf(*block));
    for (auto root : roots)
        Expression().ForEachParameter(*root, [](Parameter& parameter, ValueFlavour flavour) {
            if (parameter.ValueFlavour() != flavour)
                parameter.SetValueFlavour(flavour);
        });
}

Engine::Ref<ValueFlavourManager> ValueFlavourManager::Instance;

std::optional<Common::ManagerTypes> ValueFlavourManager::DependencyTypes() const {
    return Common::DependsOn<SnapSystemFacade>();
}

void ValueFlavourManager::Initialize(const Common::ManagerBundle* managers) {
    auto& canvas = SnapSystemFacade::RealSnapBlockWorld();
    updater.emplace(canvas);
    // Ignores blocks that are not on the canvas, such as those in pictures.
    auto& events = BlockEvents::Instance();
    inputs = events.InputChanged.Connect([this, &canvas](Parameter& parameter, SnapBlockWorld* world) {
        if (world == &canvas)
            updater->MarkEntireBlockAsDirty(parameter.Block);
    });
    outputs = events.OutputChanged.Connect([this, &canvas](DataBlock& reporter, SnapBlockWorld* world) {
        if (world == &canvas)
            updater->MarkEntireBlockAsDirty(reporter);
    });
    added = managers->GetManager<SnapSystemFacade>()->BlockAddedCallback.Connect(
        [this](ISnapBlock& block) { updater->MarkEntireBlockAsDirty(static_cast<Block&>(block)); });
    Instance = this;
}

void ValueFlavourManager::TearDown() {
    added.End();
    inputs.End();
    outputs.End();
    updater.reset();
}

} // namespace Programming
