#pragma once

#include "ArgumentHandle.h"
#include "engine/draw/Sprite.h"

namespace Programming {

// How values look. The app brings it.
class IParameterLookProvider {
public:
    virtual ~IParameterLookProvider() = default;
    virtual std::shared_ptr<IParameterValueLook> GetLookFromFlavor(ValueFlavourType type, int value) = 0;
    virtual Engine::Color GetColorFromFlavor(ValueFlavour flavour, int value) = 0;
};

// Shows that the app has brought none yet.
struct DefaultParameterValueLook final : IParameterValueLook {
    std::string Text = "N/A";
    Engine::Color Color{1, 0, 1, 1};
};

class DefaultParameterLookProvider final : public IParameterLookProvider {
public:
    std::shared_ptr<IParameterValueLook> GetLookFromFlavor(ValueFlavourType type, int value) override;
    Engine::Color GetColorFromFlavor(ValueFlavour flavour, int value) override;
};

// Asks the app for a picker when a value is tapped, and for the looks of values.
class BlockArgumentHandler {
public:
    static BlockArgumentHandler& Instance();

    Engine::Event<IArgumentHandle&> OnBlockArgumentChangeInitiated;
    Engine::Event<> OnBlockArgumentChangeEnded;

    IParameterLookProvider& ParameterLookProvider();
    void SetParameterLookProvider(std::shared_ptr<IParameterLookProvider> provider) {
        lookProvider = std::move(provider);
    }

    // Pictures of what a number stands for.
    Engine::SpritePtr GetLibraryIconForIndex(int sound) const;
    Engine::SpritePtr GetVariableIconForIndex(int variable) const;

private:
    std::shared_ptr<IParameterLookProvider> lookProvider;
};

} // namespace Programming
