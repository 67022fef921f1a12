#pragma once

#include "ArgumentHandle.h"
#include "engine/draw/Sprite.h"

namespace Programming {

// Provides the icons, texts and colors of values. The app implements this class.
class IParameterLookProvider {
public:
    virtual ~IParameterLookProvider() = default;
    virtual std::shared_ptr<IParameterValueLook> GetLookFromFlavor(ValueFlavourType type, int value) = 0;
    virtual Engine::Color GetColorFromFlavor(ValueFlavour flavour, int value) = 0;
};

// The look of every value until the app has set its own `IParameterLookProvider`.
struct DefaultParameterValueLook final : IParameterValueLook {
    std::string Text = "N/A";
    Engine::Color Color{1, 0, 1, 1};
};

class DefaultParameterLookProvider final : public IParameterLookProvider {
public:
    std::shared_ptr<IParameterValueLook> GetLookFromFlavor(ValueFlavourType type, int value) override;
    Engine::Color GetColorFromFlavor(ValueFlavour flavour, int value) override;
};

// Notifies the app when the user taps a value, so that it opens a picker. Also gives access to the looks of values.
class BlockArgumentHandler {
public:
    static BlockArgumentHandler& Instance();

    Engine::Event<IArgumentHandle&> OnBlockArgumentChangeInitiated;
    Engine::Event<> OnBlockArgumentChangeEnded;

    IParameterLookProvider& ParameterLookProvider();
    void SetParameterLookProvider(std::shared_ptr<IParameterLookProvider> provider) {
        lookProvider = std::move(provider);
    }

    // Each of these functions returns the icon of the sound or variable with this number.
    Engine::SpritePtr GetLibraryIconForIndex(int sound) const;
    Engine::SpritePtr GetVariableIconForIndex(int variable) const;

private:
    std::shared_ptr<IParameterLookProvider> lookProvider;
};

} // namespace Programming
