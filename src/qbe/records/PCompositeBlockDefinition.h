#pragma once

#include "BlockKinds.h"
#include "PCanvas.h"
#include "qbe/values/ValueFlavourRules.h"

#include <memory>

namespace Programming {

class CompositeBlockAudioBank;
class ICompositeBlockFolder;
class ResourceScope;

// One parameter of a custom block, as it is stored.
struct PFormalParameter {
    PDataType type = PDataType::Bool;
    MaybeFlavour valueFlavour; // derived from how the inside of the block uses it
    std::optional<ProgramValue> defaultValue, minValue, maxValue;
    // When the user plugs this block into an input of another block, a parameter with this flag takes over the value of
    // that input. If the value is a port of a hub, the parameter also takes over the limits of that input.
    bool inheritMinMaxValues = false;
    std::optional<std::string> customFlavourIconPath, name;
    MaybeFlavour configuredFlavour; // chosen by the user

    MaybeFlavour EffectiveValueFlavour() const { return configuredFlavour ? configuredFlavour : valueFlavour; }

    void Members(Common::JsonMembers& json);
};

// A custom block, as it is stored.
struct PCompositeBlockDefinition {
    static constexpr const char* CompositeBlockColorName = "CompositeBlock";
    static constexpr int MostInnerSequences = 10;

    BlockType blockType = BlockType::Instruction;
    // What a tap on a trigger does: true starts its strip, false switches the trigger on or off.
    bool variant = false;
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

    // The members below are not stored. They are set when the block is loaded or created.
    std::string typeName; // the name of its folder
    std::shared_ptr<ICompositeBlockFolder> folder;
    std::shared_ptr<ResourceScope> resourceScope;                     // owns the pictures of the block
    std::shared_ptr<CompositeBlockAudioBank> compositeBlockAudioBank; // the sounds that were recorded for the block
    // Counts the changes of `canvas` that are made while another canvas is open. If the number has changed, existing
    // blocks of this type load the new content when they next run.
    int canvasRevision = 0;

    // Creates a new block with a unique type name.
    static std::shared_ptr<PCompositeBlockDefinition> New();

    ValueFlavour OutputFlavour() const { return outputFlavour.value_or(ValueFlavour::Plain); }

    void Members(Common::JsonMembers& json);
};

} // namespace Programming
