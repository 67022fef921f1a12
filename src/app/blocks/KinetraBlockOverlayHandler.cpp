/*
 * Fills the overlays of blocks with icons, the values of literals and the results of reporters.
 * The constructor subscribes to two events of `BlockOverlay`, whose handlers build the nodes. From
 * then on, handlers on the argument or the output display keep the shown values up to date.
 */
#include "KinetraBlockOverlayHandler.h"

#include "BlockIcons.h"
#include "ValueView.h"
#include "foundation/ui/tweening/Tweener.h"
#include "qbe/views/inputs/OutputDisplay.h"

namespace Kinetra {

using namespace Engine;
using namespace Programming;

namespace {

using Looks = std::shared_ptr<KinetraParameterLookProvider>;

// Stores a reference to the new `ValueView` in `value`, so that the caller can update it later.
// The knob height shifts the tab and also goes to the view, so both must use the same number.
Node Tab(const char* picture, Vector2 size, float knob, Ref<ValueView>& value) {
    return {"Value", Anchored(Place::Top, size.x, size.y, 0, -knob),
            Image({.sprite = picture, .receivesPointer = false}), ValueView(knob) >> value};
}

Node TabBelow(ParameterValueType type, Ref<ValueView>& value) {
    return Tab(type == ParameterValueType::Boolean ? "blocks/field-truth.svg" : "blocks/field-number.svg", {120, 76},
               14, value);
}

void AddLiteral(const BlockOverlayContainer& overlay, const Looks& looks) {
    Ref<ValueView> value;
    // The handlers below run after this function has returned, so they capture these references
    // and not `overlay`.
    Ref<IArgumentHandle> handle = overlay.ArgumentHandle;
    overlay.OverlayTransform->AddChild((overlay.BlockOverlayType == BlockOverlayType::Literal
                                            ? TabBelow(handle->ValueType(), value)
                                            : Tab("blocks/field-lane.svg", {106, 62}, 0, value))
                                           .Take());
    auto show = [value, handle, looks](const Value& shown) {
        value->Show(shown, handle->ValueType(), handle->ValueFlavour(), *looks);
    };
    // Shows the first value directly, because the handlers only run on later changes.
    show(handle->GetCurrentValue());
    handle->OnValueChanged.Add(value.Get(), [value, show](const ValueChangedResponse& changed) {
        // If validation gave no value, the unvalidated one is shown. A failed change is then
        // marked as invalid.
        show(IsNone(changed.ValiddatedValue) ? changed.UnvalidatedValue : changed.ValiddatedValue);
        if (!changed.Success)
            value->ShowInvalidValue();
    });
    handle->OnValueFlavourChanged.Add(value.Get(), [show, handle] { show(handle->GetCurrentValue()); });
}

// Shows the result of a reporter, a block that returns a value, while the program runs. The result may change thousands
// of times per frame, so only the latest one is shown, in `LateUpdate`.
class BlockOutputOverlay final : public Component {
public:
    BlockOutputOverlay(const BlockOverlayContainer& overlay, Looks newLooks) : looks(std::move(newLooks)) {
        grow.OverSeconds(0.15f).EvaluatedBy(Tweening::Easings::CircOut());
        overlay.OutputDisplay->OnDisplayedValueChanged.Add(
            this, [this](const Value& value, ParameterValueType type, ValueFlavour flavour) {
                latest = {value, type, flavour};
            });
    }

    void Enabled() override {
        // Starts at zero each time, and the tween then grows the tab to full size. `Disabled`
        // stops the tween, which would otherwise go on scaling.
        Rect().SetLocalScale(0);
        grow.Start(0, 1, [this](float scale) { Rect().SetLocalScale(scale); });
    }
    void Disabled() override { grow.Stop(); }
    void LateUpdate() override {
        // If a result goes from 1 to 2 and back to 1 between two updates, nothing is drawn again.
        if (latest == shown)
            return;
        shown = latest;
        GetObject().Get<ValueView>().Show(shown.value, shown.type, shown.flavour, *looks);
    }

private:
    struct Content {
        Value value;
        ParameterValueType type{};
        ValueFlavour flavour;
        // Compares all three fields, so a new type or flavour updates the view even if the value
        // is the same.
        friend bool operator==(const Content&, const Content&) = default;
    };

    Looks looks;
    Content latest, shown;
    Tweening::FloatTweener grow;
};

void AddOutput(const BlockOverlayConfigContainer& block, const BlockOverlayContainer& overlay, const Looks& looks) {
    Ref<ValueView> value;
    // The cast is not checked, so the block must be one that returns a value.
    auto tab = TabBelow(static_cast<const DataBlockDefinition&>(*block.Definition).ValueType(), value);
    // Must be on the same object as the `ValueView`, because `LateUpdate` looks for the view
    // there.
    tab.Get().Add<BlockOutputOverlay>(overlay, looks);
    overlay.OverlayTransform->AddChild(tab.Take());
}

} // namespace

KinetraBlockOverlayHandler::KinetraBlockOverlayHandler(Looks looks) {
    auto& overlays = BlockOverlay::Instance();
    // Overlays of other types get nothing. The handler keeps its own share of `looks`, which it
    // needs after the constructor has returned.
    overlays.OnBlockOverlayInstantiated.Add(this, [looks](const BlockOverlayConfigContainer& block) {
        for (auto& overlay : block.BlockOverlays)
            if (overlay.BlockOverlayType == BlockOverlayType::Body)
                AddBlockIcon(block, *overlay.OverlayTransform);
            else if (overlay.BlockOverlayType == BlockOverlayType::Literal)
                AddLiteral(overlay, looks);
            else if (overlay.BlockOverlayType == BlockOverlayType::Output)
                AddOutput(block, overlay, looks);
    });
    overlays.OnNonAttachLiteralInputInstantiated.Add(
        this, [looks](const BlockOverlayContainer& overlay) { AddLiteral(overlay, looks); });
}

} // namespace Kinetra
