/*
 * Works out which blocks the palette offers for a group and an expertise level. It starts from a
 * built-in table, adds the custom blocks of the active project and the blocks that the palette
 * file of the activity includes, and finally removes those that the file excludes. The file is
 * read as JSON into stored blocks, which are converted while loading, so that the later steps
 * compare enum values and not text. Two functions keep their latest result in a static variable:
 * one the definition of an activity directory, the other the groups of a definition.
 */
#include "PaletteDefinition.h"

#include "DevelopmentSettings.h"
#include "foundation/logging/LogFactory.h"

namespace Kinetra {

static Logging::ILog& logger = Logging::LogFactory::Create("Kinetra.PaletteModel");

namespace {

// Short names keep the table below readable. The filters compare levels with `<=`, so they depend
// on the order in which the enum declares its values.
constexpr auto B = ExpertiseLevel::Beginner, I = ExpertiseLevel::Intermediate, A = ExpertiseLevel::Advanced,
               X = ExpertiseLevel::Internal;

// An entry of the table. `name` does not own its characters, so it must refer to text that
// outlives the table, such as a string literal. `level` is the lowest level that offers the block.
struct DefaultBlock {
    std::string_view name;
    ExpertiseLevel level;
};

// The blocks of each group, in the order in which the palette shows them. If a block is listed several times, the
// palette shows it only once.
const std::pair<PaletteGroup, std::vector<DefaultBlock>> defaultBlocks[]{
    {PaletteGroup::Flow,
     {{"Start", B},
      {"StartOnTrue", I},
      {"StartOnEdge", A},
      {"EventStart", I},
      {"EventTrigger", I},
      {"WaitForTime", B},
      {"WaitForTrue", I},
      {"CountLoop", B},
      {"WhileLoop", I},
      {"LoopForever", B},
      {"IfSwitch", I},
      {"ForkJoin", I},
      {"SwitchCase", X},
      {"InterruptOthers", I},
      {"End", I},
      {"TimerPreset", X},
      {"TimerRead", X},
      {"TimerReset", X},
      {"TimerStop", X}}},
    {PaletteGroup::Motor,
     {{"PortWithIOTypeAddressablePort", X},
      {"MotorPower", B},
      {"MotorFloat", B},
      {"MotorBrake", B},
      {"TachoMotorGetSpeed", I},
      {"TachoMotorSpeed", I},
      {"TachoMotorSpeedDuration", I},
      {"TachoMotorGetPosition", I},
      {"TachoMotorSpeedDegrees", I},
      {"TachoMotorSpeedPosition", I},
      {"TachoMotorPresetPosition", I},
      {"TachoMotorHold", I},
      {"TachoMotorMaxPower", A},
      {"TachoMotorAccelerationTime", A},
      {"TachoMotorDecelerationTime", A},
      {"SynchroMotorPower", I},
      {"SynchroTachoMotorSpeed", I},
      {"SynchroTachoMotorSpeedDuration", I},
      {"SynchroTachoMotorSpeedPosition", I},
      {"SynchroTachoMotorSpeedSteering", I},
      {"SynchroTachoMotorSpeedSteeringDuration", I},
      {"SynchroTachoMotorSpeedSteeringPosition", I},
      {"/Generic/Motors/MotorStreamPower", B},
      {"/Generic/Motors/MotorStreamServoSteering", B}}},
    {PaletteGroup::Sensor,
     {{"/Generic/Trigger/TriggerOnColor", B},
      {"/Generic/Wait/WaitForColor", B},
      {"ColorSensor", B},
      {"GlintReflectionSensorAddressablePort", I},
      {"ForceSensor", I},
      {"GenericDistanceSensor", I},
      {"/Generic/Trigger/TriggerOnDistanceLessThan", B},
      {"/Generic/Wait/WaitForDistanceLessThan", B},
      {"/Generic/Trigger/TriggerOnOrientation", B},
      {"/Generic/Wait/WaitForOrientation", B},
      {"DrivebaseTiltGetOrientationAddressablePort", I},
      {"DrivebaseTiltGetAngleXAddressablePort", I},
      {"DrivebaseTiltGetAngleYAddressablePort", I},
      {"OrientationAngle", I},
      {"DrivebaseTiltConfigureOrientationAddressablePort", A},
      {"Accelerometer", I},
      {"DistanceSensorAddressablePort", I},
      {"TiltSensorXAddressablePort", I},
      {"TiltSensorYAddressablePort", I},
      {"AccelerometerX", I},
      {"AccelerometerY", I},
      {"/Generic/Hub66/Button", I}}},
    {PaletteGroup::SoundLight,
     {{"LightPercentage", B},
      {"SetHubLightIndexColorAddressablePort", B},
      {"SetHubLightRGBColorAddressablePort", B},
      {"GantrixDistanceSensorLightPercentage", B},
      {"GlintSensorSetColorAddressablePort", B},
      {"SendIRMessage", B},
      {"/FreePlay/Sounds/0100-InTheHouse", B},
      {"/FreePlay/Sounds/1100-TrainHorns", B},
      {"/FreePlay/Sounds/1140-1150-1160-TrainDriving", B},
      {"/FreePlay/Sounds/1200-CarDriving", B},
      {"/FreePlay/Sounds/1500-AirplanFlying", B},
      {"/FreePlay/Sounds/2100-Dog", B},
      {"/FreePlay/Sounds/2200-Cat", B},
      {"/FreePlay/Sounds/3100-Fart", B},
      {"/FreePlay/Sounds/3300-ComicHorns", B},
      {"/FreePlay/Sounds/3600-Chering", B},
      {"/FreePlay/Sounds/4000-RobotSFX", B},
      {"/FreePlay/Sounds/5200-Shooting", B},
      {"/FreePlay/Sounds/1200-CarDriving", B},
      {"/FreePlay/Sounds/1200-CarDriving", B},
      {"/FreePlay/Sounds/1200-CarDriving", B},
      {"/FreePlay/Sounds/1200-CarDriving", B},
      {"/FreePlay/Sounds/GenericSound", X},
      {"SendIRMessage", A},
      {"SetColorAndDistanceSensorMode", A},
      {"PlaySoundWithEffectsChannel", X},
      {"PlaySoundNonBlockingEffectsChannel", X},
      {"SoundEffectsPitchChannel", X},
      {"SoundEffectsDistortionChannel", X},
      {"SoundEffectsEchoChannel", X},
      {"SoundEffectsOffChannel", X},
      {"BlockSoundVolumeChannel", X},
      {"StopSoundChannel", X},
      {"ZintleLEDMatrix", X},
      {"PlaySound", X},
      {"PlaySoundWithEffects", X},
      {"PlaySoundLooping", X},
      {"SoundEffectsPitch", X},
      {"SoundEffectsDistortion", X},
      {"SoundEffectsEcho", X},
      {"SoundEffectsOff", X},
      {"BlockSoundVolume", X}}},
    {PaletteGroup::Math,
     {{"VoxaDeviceAddressAndPortSelection", I},
      {"LocalVariableFetch", I},
      {"LocalVariableStore", I},
      {"GlobalVariableFetch", A},
      {"GlobalVariableStore", A},
      {"RandomOperator", I},
      {"EqualOperator", I},
      {"LessThanOperator", I},
      {"GreaterThanOperator", I},
      {"NotEqualOperator", I},
      {"AndOperator", I},
      {"OrOperator", I},
      {"PlusOperator", I},
      {"MinusOperator", I},
      {"MultiplyOperator", I},
      {"DivisionOperator", I},
      {"AdvancedMath", I},
      {"Atan2", I},
      {"Exponent", I},
      {"Max", I},
      {"Min", I},
      {"Modulo", I}}},
    {PaletteGroup::Widgets,
     {{"/CustomController/ButtonReporter", B},
      {"/CustomController/ToggleReporter", B},
      {"/CustomController/MultibuttonReporter", B},
      {"/CustomController/DisplayInstruction", B},
      {"/CustomController/JoystickReporter", I},
      {"/CustomController/SliderReporter", B},
      {"/CustomController/JoystickSpeedReporter", B},
      {"/CustomController/JoystickSteeringReporter", B},
      {"SendBooleanEvent", X},
      {"SendFloatEvent", X},
      {"SendVector2FloatEvent", X},
      {"SendFloatDictionaryEvent", X},
      {"ReceiveBooleanEvent", X},
      {"ReceiveFloatEvent", X},
      {"ReceiveVector2FloatEvent", X},
      {"ReceiveFloatDictionaryEvent", X}}},
};

// A block as it is stored in the file of a `PaletteDefinition`.
struct StoredBlock {
    std::string name, group;
    int level = 0, count = 0;

    void Members(Common::JsonMembers& json) {
        json("name", name);
        json("level", level);
        json("group", group);
        json("Count", count);
    }

    // Converts the stored text and number to enum values. An empty group means `Widgets`. An
    // unknown group throws, and `GetPaletteDefinitionFromFile` then drops the whole definition,
    // not only this block.
    PaletteBlock Block() const {
        auto known = group.empty() ? PaletteGroup::Widgets : Engine::ParseEnum<PaletteGroup>(group);
        // Text that can be parsed is not enough: the name of the parsed value must also equal the
        // text exactly. An empty group skips this comparison, because it would never equal
        // "Widgets".
        if (!known || (!group.empty() && Engine::EnumName(*known) != group))
            throw Common::JsonException("Tried to parse " + group +
                                        " defined in PaletteDefinition.json, but it does not exist in the enum "
                                        "'DefaultPaletteDefinition.Group'!");
        return {name, static_cast<ExpertiseLevel>(level), *known, count};
    }
};

// Calls `add` for each block of the group that the level may use, in the order of the list. For
// example, an intermediate block is passed on for `Intermediate`, but not for `Beginner`. `add`
// receives a reference into the list, so it must copy what it wants to keep.
template <class Add>
void AddMatching(const std::vector<PaletteBlock>& blocks, PaletteGroup group, ExpertiseLevel level, Add add) {
    for (auto& block : blocks)
        if (block.Group == group && block.Level <= level)
            add(block);
}

} // namespace

// Appends to the lists without clearing them, so it needs a newly created definition when it
// reads. If a block throws, the lists stay partly filled, and the object must not be used.
void PaletteDefinition::Members(Common::JsonMembers& json) {
    json("OverrideDefaultPaletteEntirely", OverrideDefaultPaletteEntirely);
    json("LockCompositeBlocksForEditing", LockCompositeBlocksForEditing);
    auto read = [&json](const char* name) {
        std::vector<StoredBlock> blocks;
        json(name, blocks);
        return blocks;
    };
    // Converts the blocks now, so that an unknown group is an error here and not when the palette is used.
    for (auto& block : read("ConsumableBlocksToInclude"))
        ConsumableBlocksToInclude.push_back(block.Block());
    for (auto& block : read("BlocksToInclude"))
        BlocksToInclude.push_back(block.Block());
    // Keeps only the names. `Block` is not called here, so an unknown group in this list is not an
    // error.
    for (auto& block : read("BlocksToExclude"))
        BlocksToExclude.push_back(block.name);
}

// Remembers only the latest activity, which it recognizes by its directory object and not by the
// content of the file. A change to the file is therefore not noticed until another activity has
// been asked for in between.
PaletteDefinitionPtr GetPaletteDefinitionFromFile(const Activity& activity) {
    static std::pair<ActivityDirectoryPtr, PaletteDefinitionPtr> last;
    auto& directory = activity.GetActivityDirectory();
    // `last.second` is null only until the first result is stored. After that, a default
    // definition counts as a result, too.
    if (last.second && last.first == directory)
        return last.second;
    auto definition = std::make_shared<PaletteDefinition>();
    auto text = directory->LoadText(PaletteDefinition::FileName, Programming::Required::No);
    try {
        // Missing or blank text leaves the default definition, which changes nothing. The
        // assignment happens only after the whole text has been converted, so an exception cannot
        // leave half of the lists behind.
        if (text && !Engine::Trim(*text).empty())
            *definition =
                Common::DeserializeJson<std::optional<PaletteDefinition>>(*text).value_or(PaletteDefinition());
    } catch (const Common::JsonException& error) {
        logger.Error("GetPaletteDefinitionFromFile tried to deserialize PaletteDefinition.json, but the "
                     "deserialization threw an error: ",
                     error.what());
    }
    // Also remembers the default definition after an error. A damaged file is therefore logged
    // once, and not on each call for the same activity.
    last = {directory, definition};
    return definition;
}

namespace PaletteDefinitionUtility {

// Keeps the order and the duplicates of the table. `Flow` at `Beginner` gives Start, WaitForTime,
// CountLoop and LoopForever. `Composite` has no entry in the table, so its result is empty.
std::vector<std::string> GetDefaultBlockNamesForGroup(PaletteGroup group, ExpertiseLevel level) {
    std::vector<std::string> names;
    for (auto& [itsGroup, blocks] : defaultBlocks)
        if (itsGroup == group)
            for (auto& block : blocks)
                if (block.level <= level)
                    names.emplace_back(block.name);
    return names;
}

static void AddUserMadeBlocks(std::vector<std::string>& names, Programming::QBEBridge& programs,
                              const std::optional<std::string>& openCompositeBlockName) {
    // If no custom block is open, the optional is empty and differs from every name, so all custom
    // blocks are added.
    if (auto project = programs.ProjectHandler.ActiveProjectHandle())
        for (auto& name : project->LocalCompositeBlockNames())
            if (name != openCompositeBlockName)
                names.push_back(name);
    if (openCompositeBlockName)
        for (auto& name : programs.BlockHandling->GetRecommendedPalette())
            if (name.find("StripParameter") == name.npos)
                names.push_back(name);
}

std::vector<std::string> GetStandardBlockNamesForGroup(Programming::QBEBridge* programs,
                                                       const PaletteDefinition* definition, PaletteGroup group,
                                                       ExpertiseLevel level,
                                                       const std::optional<std::string>& openCompositeBlockName) {
    std::vector<std::string> names;
    // Tests for null first, because the next condition reads the definition. If the file replaces
    // the default palette, the custom blocks are left out as well. The setting for the internal
    // palette brings both back.
    if (!definition || !definition->OverrideDefaultPaletteEntirely ||
        DevelopmentSettingsProvider::GetSettings().IsInternalPaletteEnabled) {
        names = GetDefaultBlockNamesForGroup(group, level);
        if (group == PaletteGroup::Composite && programs)
            AddUserMadeBlocks(names, *programs, openCompositeBlockName);
    }
    if (!definition)
        return names;
    // Does not check whether a name is already in the list, so a block that the default palette
    // also offers occurs twice.
    AddMatching(definition->BlocksToInclude, group, level, [&](auto& block) { names.push_back(block.Name); });
    // Must come last, so that excluding a block wins over including it. This removes every copy of
    // the name, including those of custom blocks.
    std::erase_if(names, [&](auto& name) { return std::ranges::count(definition->BlocksToExclude, name) > 0; });
    return names;
}

// Returns whole blocks and not just names, because the caller needs `Count`. Neither
// `OverrideDefaultPaletteEntirely` nor `BlocksToExclude` affects them.
std::vector<PaletteBlock> GetConsumableBlocksForGroup(const PaletteDefinition* definition, PaletteGroup group,
                                                      ExpertiseLevel level) {
    std::vector<PaletteBlock> blocks;
    if (definition)
        AddMatching(definition->ConsumableBlocksToInclude, group, level, [&](auto& block) { blocks.push_back(block); });
    return blocks;
}

// Passes no `programs`, so `Composite` is only listed if the definition itself includes a block in
// it. Consumable blocks do not count either. Without a definition, `Beginner` gives every group
// except `Math` and `Composite`, because the lowest level in `Math` is `Intermediate`.
std::vector<PaletteGroup> GetAllGroupsContainingBlocks(const PaletteDefinitionPtr& definition, ExpertiseLevel level) {
    // The optional tells "nothing computed yet" from a null definition, which is a valid argument.
    // The stored pointer also keeps the definition alive, so a later one cannot get the same
    // address and match by mistake.
    static std::optional<std::pair<PaletteDefinitionPtr, std::vector<PaletteGroup>>> last;
    if (last && last->first == definition)
        return last->second;
    std::vector<PaletteGroup> groups;
    // Relies on `Flow` being 0 and `Widgets` being the last group. A group declared after
    // `Widgets` would be skipped.
    for (int group = 0; group <= static_cast<int>(PaletteGroup::Widgets); ++group)
        if (!GetStandardBlockNamesForGroup(nullptr, definition.get(), static_cast<PaletteGroup>(group), level).empty())
            groups.push_back(static_cast<PaletteGroup>(group));
    last = {definition, groups};
    return groups;
}

} // namespace PaletteDefinitionUtility

} // namespace Kinetra
