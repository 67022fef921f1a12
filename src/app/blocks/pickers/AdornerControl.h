#pragma once

#include "AdornerPresentation.h"
#include "app/agents/Control.h"
#include "foundation/ui/tweening/Tweener.h"
#include "qbe/views/inputs/ArgumentHandle.h"

namespace Kinetra {

// Opens the right pickers beside a value that is tapped on the canvas, and stores what the user chooses. Events of
// `BlockArgumentHandler` tell when to open and close them.
class AdornerControl final : public Control<AdornerPresentation> {
public:
    static constexpr bool BeginsHidden = true;

    explicit AdornerControl(std::shared_ptr<KinetraParameterLookProvider> newLooks) : looks(std::move(newLooks)) {}

    void Start() override;

private:
    void Open(Programming::IArgumentHandle& newHandle);
    void ShowAdorners();
    void OnAdornerChanged(const AdornerChange& change);
    void EndChoice();

    std::shared_ptr<KinetraParameterLookProvider> looks;
    Engine::Ref<Programming::IArgumentHandle> handle;
    std::optional<Programming::Value> currentValue; // shown on the block, but not stored yet
    Tweening::Vector2Tweener cameraMovement;
};

// The best picker for a value, and another one to which the user can switch.
struct AdornerPair {
    AdornerViewType Primary{}, Alternative = AdornerViewType::None;
    friend bool operator==(const AdornerPair&, const AdornerPair&) = default;
};
AdornerPair GetViewTypes(Programming::ParameterValueType type, Programming::ValueFlavour flavour,
                         std::pair<float, float> limits);

} // namespace Kinetra
