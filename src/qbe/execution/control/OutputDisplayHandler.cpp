/*
 * Looks up the root reporters on the canvas in each update, switches their displays on or off as
 * they come and go, and shows their newly evaluated values.
 */
#include "OutputDisplayHandler.h"

#include "qbe/persistence/ProjectLinks.h"
#include "qbe/persistence/canvas/ValueFlavours.h"

namespace Programming {

namespace {

Value Converted(Value value, ParameterValueType type) {
    if (type == ParameterValueType::Decimal || type == ParameterValueType::Integer)
        return AsNumberValue(value);
    return type == ParameterValueType::Boolean ? AsBooleanValue(value) : value;
}

} // namespace

void OutputDisplayHandler::UpdateAllDisplays(IValueReadAccess& scope) {
    if (!SnapBlockManager::Instance)
        return;
    auto roots = GetExpressionRoots(*SnapBlockManager::Instance);
    // If 1 and 2 were visible and the roots are now 2 and 3, then 3 is enabled, 2 is left alone,
    // and 1 remains in `hidden` to be disabled.
    auto hidden = std::exchange(displays, {});
    for (auto& root : roots)
        if (root->OutputDisplay) {
            displays.emplace(root->Serial, root->OutputDisplay);
            if (hidden.erase(root->Serial) == 0)
                root->OutputDisplay->SetEnabled(true);
        }
    for (auto& [serial, display] : hidden)
        if (display)
            display->SetEnabled(false);

    // Evaluates only once `displays` is complete, because an exception from here leaves the
    // method.
    for (auto& root : roots)
        if (root->OutputDisplay) {
            auto value = root->ParameterValueProvider()->Evaluate(scope);
            root->OutputDisplay->SetDisplayedValue(Converted(std::move(value), root->ValueType()), root->ValueType(),
                                                   ValueFlavourCalculator::CalculateOutputValueFlavour(*root));
        }
}

} // namespace Programming
