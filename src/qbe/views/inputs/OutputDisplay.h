#pragma once

#include "engine/scene/Object.h"
#include "qbe/model/Block.h"

namespace Programming {

// The display behind a reporter that is not plugged in. The app shows the current value of the reporter on it, even if
// no program is running.
class OutputDisplay final : public Engine::Component, public IInternalOutputDisplay {
public:
    Engine::Event<const Value&, ParameterValueType, ValueFlavour> OnDisplayedValueChanged;
    // Tells the app that the display has become visible (true) or hidden (false).
    Engine::Event<bool> OnParentChangedActiveState;

    void SetSuspended(bool suspend) override {
        isSuspended = suspend;
        Apply();
    }
    void SetEnabled(bool enable) override {
        isEnabled = enable;
        Apply();
    }
    void SetDisplayedValue(const Value& value, ParameterValueType type, ValueFlavour flavour) override {
        OnDisplayedValueChanged(value, type, flavour);
    }

    void Enabled() override { OnParentChangedActiveState(true); }
    void Disabled() override { OnParentChangedActiveState(false); }

private:
    void Apply() { GetObject().SetActive(isEnabled && !isSuspended); }

    bool isEnabled = false, isSuspended = false;
};

} // namespace Programming
