#pragma once

#include "BlockKinds.h"
#include "PCanvas.h"
#include "qbe/values/ValueFlavourRules.h"

#include <memory>

namespace Programming {

class CompositeBlockAudioBank;
class ICompositeBlockFolder;
class ResourceScope;

// One parameter of a user-made block, as it is stored.
struct PFormalParameter {
    PDataType type = PDataType::Bool;
    MaybeFlavour valueFlavour; // found by how the inside uses it
    std::optional<ProgramValue> defaultValue, minValue, maxValue;
    bool inheritMinMaxValues = false; // from what is plugged in
    std::optional<std::string> customFlavourIconPath, name;
    MaybeFlavour configuredFlavour; // chosen by the user

    MaybeFlavour EffectiveValueFlavour() const { return configuredFlavour ? configuredFlavour : valueFlavour; }

    void Members(Common::JsonMembers& json);
};

// A user-made block, as it is stored.
struct PCompositeBlockDefinition {
    static constexpr const char* CompositeBlockColorName = "CompositeBlock";
    static constexpr int MostInnerSequences = 10;

    BlockType blockType = BlockType::Instruction;
    bool variant = false; // a tap on the trigger starts its strip
    std::optional<BlockShape> shape;
    bool colorable = false;
    std::optional<std::string> displayName;
    std::optional<std::string> iconFilePath; // an item of the icon library, or a picture in the block's folder
    std::optional<std::string> colorName = CompositeBlockColorName;
    std::int64_t order = 0;
    bool editable = false;
    BlockCategory category = BlockCategory::Undefined;
    std::optional<std::vector<std::string>> tags;
    std::optional<std::vector<PFormalParameter>> parameters;
    int numberOfInnerSequences = 0;
    std::optional<PDataType> outputType;
    MaybeFlavour outputFlavour;
    bool showSingleParameterIcon = false;
    PCanvas canvas;

    // Known to whoever read it, and never stored.
    std::string typeName; // the name of its folder
    std::shared_ptr<ICompositeBlockFolder> folder;
    std::shared_ptr<ResourceScope> resourceScope;                     // owns its pictures
    std::shared_ptr<CompositeBlockAudioBank> compositeBlockAudioBank; // what was recorded in it
    int canvasRevision = 0; // counts changes by those who leave the blocks that use it where they are

    // A new block, with a name that no other has.
    static std::shared_ptr<PCompositeBlockDefinition> New();

    ValueFlavour OutputFlavour() const { return outputFlavour.value_or(ValueFlavour::Plain); }

    void Members(Common::JsonMembers& json);
};

} // namespace Programming
