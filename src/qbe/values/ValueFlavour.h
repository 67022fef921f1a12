#pragma once

#include "Value.h"

#include <nlohmann/json_fwd.hpp>

#include <span>
#include <string_view>

namespace Programming {

// What a number means.
enum class ValueFlavourType {
    Plain,
    Speed,
    Power,
    Rotation,
    RotationPosition,
    Time,
    Steering,
    HubColorOut,
    GlintColorOut,
    GlintColorIn,
    Percentage,
    SignedPercentage,
    Volume,
    Distance,
    HubTiltOrientation,
    SoundID,
    VariableID,
    UnaryMathOperation,
    SmallInteger,
    HubTiltOrientationConfig,
    DistancePercentage,
    ReflectedLight,
    HorizontalSlider,
    VerticalSlider,
    RotationCCW,
    VolumeOut,
    HubPort,
    IOType,
    HubAddress,
    RotationDirection,
    Dimension,
    ButtonSensor,
    MotorEndState,
    Hexadecimal,
    DimensionArrow,
    GamepadInteraction,
    GamepadAddress,
    SpeedAndSteering,
    SendUpdate,
    ZintleLEDMatrix,
    Boolean
};

enum class ValueFlavourCategory { Enum, BigLib, Default };

// A fixed list of named values.
struct FlavourEnumeration {
    struct Member {
        std::string_view name;
        int number;
    };

    std::string_view name;
    bool isNarrow; // values are limited to the range from -128 to 127
    std::span<const Member> members;

    const Member* Find(int number) const;
    const Member* Find(std::string_view memberName) const; // ignores upper and lower case
};

// The meaning of a number. It determines which values the user can choose, and their limits.
class ValueFlavour {
public:
    constexpr ValueFlavour() = default;
    constexpr ValueFlavour(ValueFlavourType newType) : type(newType) {}
    static const ValueFlavour Plain;

    // Returns the flavour with this name. For an unknown name, logs a warning and returns `Plain`, so that projects
    // from newer versions of the app can still be loaded.
    static ValueFlavour FromString(std::string_view text);
    static bool IsFlavourLibraryNameFormat(std::string_view name) { return name.starts_with('/'); }

    ValueFlavourType Type() const { return type; }
    ValueFlavourCategory Category() const;
    // The limits of an enumeration are its smallest and its largest member. Ports of hubs are an exception: their
    // limits are those of `int`.
    double MinValue() const;
    double MaxValue() const;
    // Whether the values are ports of hubs.
    bool IsAddressable() const { return type == ValueFlavourType::HubPort; }

    // The following functions throw if the flavour has no enumeration.
    const FlavourEnumeration& GetEnumType() const;
    int FlavourDependentValueIndex(std::string_view memberName) const;
    int GetConvertedEnumValue(const Value& value) const;
    bool HasItemValue(const Value& value) const;
    int ClosestValue(const Value& value) const;

    friend constexpr bool operator==(ValueFlavour, ValueFlavour) = default;

private:
    ValueFlavourType type = ValueFlavourType::Plain;
};

inline constexpr ValueFlavour ValueFlavour::Plain{};

std::string ToText(ValueFlavour flavour);

// `to_json` writes the name of the flavour. `from_json` accepts the name or the number of the flavour.
void to_json(nlohmann::ordered_json& json, const ValueFlavour& flavour);
void from_json(const nlohmann::ordered_json& json, ValueFlavour& flavour);

} // namespace Programming
