/*
 * Maps custom blocks and their parameters to JSON, and creates new ones. The `Members` functions
 * also fill in and check values: a missing category is replaced, and the number of inner sequences
 * must be in range. The type name is not among the stored members, so it has to be set separately
 * after loading.
 */
#include "PCompositeBlockDefinition.h"

#include "foundation/util/Guid.h"
#include "foundation/util/Json.h"

namespace Programming {

void PFormalParameter::Members(Common::JsonMembers& json) {
    json.ByName("type", type);
    json("valueFlavour", valueFlavour);
    json("defaultValue", defaultValue);
    json("minValue", minValue);
    json("maxValue", maxValue);
    json.UnlessDefault("inheritMinMaxValues", inheritMinMaxValues);
    json("customFlavourIconPath", customFlavourIconPath);
    json("name", name);
    json("configuredFlavour", configuredFlavour);
}

std::shared_ptr<PCompositeBlockDefinition> PCompositeBlockDefinition::New() {
    auto made = std::make_shared<PCompositeBlockDefinition>();
    made->typeName = Common::NewGuid();
    // A new block has an empty list of parameters, not nullopt, so "parameters" appears in its
    // JSON text.
    made->parameters.emplace();
    return made;
}

void PCompositeBlockDefinition::Members(Common::JsonMembers& json) {
    json("blockType", blockType);
    json("variant", variant);
    json.ByName("shape", shape);
    json("colorable", colorable);
    json("displayName", displayName);
    json("iconFilePath", iconFilePath);
    json("colorName", colorName);
    json("order", order);
    json("editable", editable);
    // The initial value is `Undefined`, so a text without a category needs this replacement. It
    // must come before the member is mapped.
    if (json.Lacks("category"))
        category = BlockCategory::Composite;
    json.ByName("category", category);
    json("tags", tags);
    json("parameters", parameters);
    json("numberOfInnerSequences", numberOfInnerSequences);
    // Allows 0 to 10, both included: -1 and 11 throw.
    if (numberOfInnerSequences < 0 || numberOfInnerSequences > MostInnerSequences)
        throw Common::JsonException("numberOfInnerSequences is out of range");
    json.ByName("outputType", outputType);
    json("outputFlavour", outputFlavour);
    json.UnlessDefault("showSingleParameterIcon", showSingleParameterIcon);
    json.Required("canvas", canvas);
}

} // namespace Programming
