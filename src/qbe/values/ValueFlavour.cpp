/*
 * Describes which numbers a flavour allows and what its named members are. Static tables link a
 * flavour either to an enumeration or to numeric limits, and small lookup functions serve the
 * methods of `ValueFlavour` from them. Conversions of a `Value` go through `AsNumberValue` unless
 * it holds an int, and the result is then compared with the member numbers. The methods that work
 * with members throw for a flavour without an enumeration, whereas unknown flavour names and
 * numbers in JSON become Plain with a warning.
 */
#include "ValueFlavour.h"

#include "engine/core/Numbers.h"
#include "foundation/logging/Log.h"

#include <algorithm>
#include <limits>
#include <nlohmann/json.hpp>
#include <stdexcept>

namespace Programming {

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.ValueFlavour");

namespace {

using Member = FlavourEnumeration::Member;
using enum ValueFlavourType;

// The numbers have gaps, here at 1. Being within the limits is therefore not enough to be a
// member, which is why `HasItemValue` searches the table.
constexpr Member HubColorOutColorCode[]{{"Off", 0},    {"Purple", 2}, {"Blue", 3},   {"Cyan", 4}, {"Green", 5},
                                        {"Green2", 6}, {"Yellow", 7}, {"Orange", 8}, {"Red", 9},  {"White", 10}};
constexpr Member GlintOutColorCode[]{{"Off", 0}, {"Blue", 3}, {"Green", 5}, {"Red", 9}, {"White", 10}};
constexpr Member GlintInColorCode[]{{"Off", 0},   {"Black", 1},  {"Purple", 2}, {"Blue", 3}, {"Cyan", 4},
                                    {"Green", 5}, {"Yellow", 7}, {"Orange", 8}, {"Red", 9},  {"White", 10}};
// The flavour `HubTiltOrientationConfig` has all these values, `HubTiltOrientation` has all except the last.
constexpr Member TiltOrientations[]{{"Normal", 0}, {"Forward", 1},    {"Backward", 2},          {"Left", 3},
                                    {"Right", 4},  {"UpsideDown", 5}, {"AutoActualAsNormal", 6}};
constexpr Member UnaryMathOperationCode[]{{"Round", 0},       {"Floor", 1},   {"Ceil", 2},  {"Abs", 3},
                                          {"SquareRoot", 10}, {"Square", 11}, {"Exp", 12},  {"Log10", 13},
                                          {"LogE", 14},       {"Sin", 20},    {"Cos", 21},  {"Tan", 22},
                                          {"Asin", 23},       {"Acos", 24},   {"Atan", 25}, {"Rad2Deg", 26}};
constexpr Member SmallIntegerCode[]{{"V0", 0}, {"V1", 1}, {"V2", 2}, {"V3", 3}, {"V4", 4},  {"V5", 5},
                                    {"V6", 6}, {"V7", 7}, {"V8", 8}, {"V9", 9}, {"V10", 10}};
constexpr Member HubPortCode[]{{"UNKNOWN", -2}, {"Internal", -1}, {"A", 0},  {"B", 1},
                               {"C", 2},        {"D", 3},         {"AB", 4}, {"CD", 5}};
constexpr Member IOTypeCode[]{{"Motor", 1},  {"Train", 2},   {"Light", 8},  {"Tilt", 34},   {"Motion", 35},
                              {"Glint", 37}, {"Tacho", 38},  {"GantL", 46}, {"GantXL", 47}, {"Accel", 57},
                              {"Gyro", 58},  {"Orient", 59}, {"Temp", 60}};
constexpr Member HubAddressCode[]{{"Hub1", 0}, {"Hub2", 1}, {"Hub3", 2}, {"Hub4", 3}};
constexpr Member RotationDirectionCode[]{{"Shortest", 0}, {"Positive", 1}, {"Negative", 2}};
constexpr Member DimensionCode[]{{"X", 0}, {"Y", 1}, {"Z", 2}};
constexpr Member ButtonSensorCode[]{{"Minus", -1}, {"NothingPressed", 0}, {"Plus", 1}, {"Power", 2}, {"Stop", 127}};
constexpr Member MotorEndStateCode[]{{"Drift", 0}, {"Brake", 1}, {"Hold", 2}};
// MIN and MAX repeat the numbers of x0 and xF. They must stay at the end, because a search by
// number returns the first match, so 15 is found as xF. A search by name still finds MAX.
constexpr Member HexadecimalCode[]{{"x0", 0},  {"x1", 1},  {"x2", 2},  {"x3", 3},  {"x4", 4},  {"x5", 5},
                                   {"x6", 6},  {"x7", 7},  {"x8", 8},  {"x9", 9},  {"xA", 10}, {"xB", 11},
                                   {"xC", 12}, {"xD", 13}, {"xE", 14}, {"xF", 15}, {"MIN", 0}, {"MAX", 15}};
constexpr Member DimensionArrowCode[]{{"X", 0}, {"Y", 1}};
constexpr Member GamepadAddressCode[]{{"GP1", 0}, {"GP2", 1}, {"GP3", 2}, {"GP4", 3}};
constexpr Member SpeedAndSteeringCode[]{{"Speed", 0}, {"Steering", 1}};
constexpr Member SendUpdateCode[]{{"NoUpdate", 0}, {"Update", 1}};
// The members are not sorted by number. The limits are still 0 and 8, because `LimitsOf` searches
// for the smallest and the largest number.
constexpr Member ZintleLEDMatrixCode[]{{"_11", 6}, {"_12", 3}, {"_13", 0}, {"_21", 7}, {"_22", 4},
                                       {"_23", 1}, {"_31", 8}, {"_32", 5}, {"_33", 2}};
constexpr Member BooleanCode[]{{"False", 0}, {"True", 1}};

// Links a flavour to its enumeration: the name, whether numbers are limited to a signed byte, and
// the members.
struct EnumEntry {
    ValueFlavourType flavour;
    FlavourEnumeration enumeration;
};

// The members are views of the arrays above, which exist as long as the program runs, so pointers
// to entries and members stay valid. `HubTiltOrientation` takes the first six orientations, so a
// new orientation inserted before the last would shift this selection.
const EnumEntry Enumerations[]{
    {HubColorOut, {"HubColorOutColorCode", true, HubColorOutColorCode}},
    {GlintColorOut, {"GlintOutColorCode", true, GlintOutColorCode}},
    {GlintColorIn, {"GlintInColorCode", true, GlintInColorCode}},
    {HubTiltOrientation, {"HubTiltOrientationCode", true, std::span(TiltOrientations).first(6)}},
    {UnaryMathOperation, {"UnaryMathOperationCode", false, UnaryMathOperationCode}},
    {SmallInteger, {"SmallIntegerCode", false, SmallIntegerCode}},
    {HubTiltOrientationConfig, {"HubTiltOrientationConfigCode", true, TiltOrientations}},
    {HubPort, {"HubPortCode", true, HubPortCode}},
    {IOType, {"IOTypeCode", true, IOTypeCode}},
    {HubAddress, {"HubAddressCode", false, HubAddressCode}},
    {RotationDirection, {"RotationDirectionCode", false, RotationDirectionCode}},
    {Dimension, {"DimensionCode", false, DimensionCode}},
    {ButtonSensor, {"ButtonSensorCode", false, ButtonSensorCode}},
    {MotorEndState, {"MotorEndStateCode", false, MotorEndStateCode}},
    {Hexadecimal, {"HexadecimalCode", false, HexadecimalCode}},
    {DimensionArrow, {"DimensionArrowCode", false, DimensionArrowCode}},
    {GamepadAddress, {"GamepadAddressCode", false, GamepadAddressCode}},
    {SpeedAndSteering, {"SpeedAndSteeringCode", false, SpeedAndSteeringCode}},
    {SendUpdate, {"SendUpdateCode", false, SendUpdateCode}},
    {ZintleLEDMatrix, {"ZintleLEDMatrixCode", false, ZintleLEDMatrixCode}},
    {Boolean, {"BooleanCode", false, BooleanCode}},
};

// Null means that the flavour has no enumeration. `Category`, `LimitsOf` and `GetEnumType` all
// base their decision on this.
const FlavourEnumeration* FindEnumeration(ValueFlavourType flavour) {
    auto found = std::ranges::find(Enumerations, flavour, &EnumEntry::flavour);
    return found == std::end(Enumerations) ? nullptr : &found->enumeration;
}

struct Limits {
    ValueFlavourType flavour;
    double min, max;
};

constexpr double Infinity = std::numeric_limits<double>::infinity();

// The limits of flavours without an enumeration. A flavour that is not in this table allows any number.
constexpr Limits NumberLimits[]{
    {Speed, -100, 100},
    {Power, -100, 100},
    {Steering, -100, 100},
    {SignedPercentage, -100, 100},
    {HorizontalSlider, -100, 100},
    {VerticalSlider, -100, 100},
    {Percentage, 0, 100},
    {DistancePercentage, 0, 100},
    {VolumeOut, 0, 100},
    {Volume, 0, 10},
    {Distance, 0, 10},
    {ReflectedLight, 0, 10},
    {Time, 0, Infinity},
};

Limits LimitsOf(ValueFlavour flavour) {
    // Must come before the search for an enumeration, so that an addressable flavour gets the
    // whole range of int even if its type has a table of members.
    if (flavour.IsAddressable())
        return {HubPort, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()};
    if (auto enumeration = FindEnumeration(flavour.Type())) {
        // For `ButtonSensor`, this gives -1 and 127, although most numbers between them are no
        // members.
        auto [min, max] = std::ranges::minmax_element(enumeration->members, {}, &Member::number);
        return {flavour.Type(), double(min->number), double(max->number)};
    }
    auto found = std::ranges::find(NumberLimits, flavour.Type(), &Limits::flavour);
    return found == std::end(NumberLimits) ? Limits{flavour.Type(), -Infinity, Infinity} : *found;
}

} // namespace

const Member* FlavourEnumeration::Find(int number) const {
    // If several members share a number, the first in the table wins.
    auto found = std::ranges::find(members, number, &Member::number);
    return found == members.end() ? nullptr : &*found;
}

const Member* FlavourEnumeration::Find(std::string_view memberName) const {
    // Both sides are converted to lower case, so "upsidedown" finds `UpsideDown`.
    auto wanted = Engine::ToLowerAscii(memberName);
    auto found = std::ranges::find(members, wanted, [](auto& member) { return Engine::ToLowerAscii(member.name); });
    return found == members.end() ? nullptr : &*found;
}

ValueFlavour ValueFlavour::FromString(std::string_view text) {
    if (auto known = Engine::ParseEnum<ValueFlavourType>(text))
        return *known;
    log.Warn("Unknown value flavour name: ", text);
    // An unknown name does not stop a project from loading. Plain has no entry in the tables, so
    // it allows any number.
    return Plain;
}

ValueFlavourCategory ValueFlavour::Category() const {
    return FindEnumeration(type) ? ValueFlavourCategory::Enum : ValueFlavourCategory::Default;
}

double ValueFlavour::MinValue() const {
    return LimitsOf(*this).min;
}

double ValueFlavour::MaxValue() const {
    return LimitsOf(*this).max;
}

const FlavourEnumeration& ValueFlavour::GetEnumType() const {
    if (auto enumeration = FindEnumeration(type))
        return *enumeration;
    // Callers that cannot be sure of the flavour should check `Category` first.
    // `FlavourDependentValueIndex`, `GetConvertedEnumValue`, `HasItemValue` and `ClosestValue`
    // pass this exception on.
    throw std::out_of_range(ToText(type));
}

int ValueFlavour::FlavourDependentValueIndex(std::string_view memberName) const {
    if (auto member = GetEnumType().Find(memberName))
        return member->number;
    // Unlike the search itself, which returns null, this treats an unknown member name as an
    // error. A flavour without an enumeration has already thrown a different exception by then.
    throw std::invalid_argument(std::string(memberName) + " is no member of " + std::string(GetEnumType().name));
}

int ValueFlavour::GetConvertedEnumValue(const Value& value) const {
    // An int is taken as it is, because the detour through float would change large numbers. Other
    // values are rounded, with halves going to the even neighbour: 2.5 becomes 2, and 3.5 becomes
    // 4. True becomes 1, and text becomes 0 with a warning.
    int number =
        std::holds_alternative<int>(value) ? std::get<int>(value) : Engine::RoundHalfToEven(AsNumberValue(value));
    // Numbers outside a signed byte stop at its ends instead of wrapping around. For
    // `HubColorOut`, 300 becomes 127, which is no member. A wrap would give 44, and 256 would even
    // turn into the member Off.
    return GetEnumType().isNarrow ? std::clamp(number, -128, 127) : number;
}

bool ValueFlavour::HasItemValue(const Value& value) const {
    // The value is rounded first, so for `HubColorOut` 2.4 counts as Purple, while 1 matches
    // nothing.
    return GetEnumType().Find(GetConvertedEnumValue(value));
}

int ValueFlavour::ClosestValue(const Value& value) const {
    auto wanted = AsNumberValue(value);
    // Compares the unrounded number, so for `HubColorOut` 1.4 leads to 2. At equal distance the
    // earlier member in the table wins: 1 lies between Off and Purple and gives 0. Reordering a
    // table can therefore change results.
    return std::ranges::min_element(GetEnumType().members, {},
                                    [&](auto& member) { return std::abs(static_cast<float>(member.number) - wanted); })
        ->number;
}

std::string ToText(ValueFlavour flavour) {
    return ToText(flavour.Type());
}

void to_json(nlohmann::ordered_json& json, const ValueFlavour& flavour) {
    // Written as a name, while `from_json` accepts both names and numbers.
    json = ToText(flavour);
}

void from_json(const nlohmann::ordered_json& json, ValueFlavour& flavour) {
    // A missing flavour is normal and gives Plain without a warning.
    if (json.is_null()) {
        flavour = Plain;
        return;
    }
    if (json.is_string()) {
        flavour = ValueFlavour::FromString(json.get<std::string>());
        return;
    }
    // Content of the wrong kind throws, in contrast to an unknown name or number, which is
    // replaced by Plain.
    if (!json.is_number())
        throw std::invalid_argument("Did not expect " + std::string(json.is_array()     ? "an array"
                                                                    : json.is_boolean() ? "a bool"
                                                                                        : "an object"));
    // The cast alone proves nothing, because an enumeration variable can hold numbers without an
    // enumerator. An empty result of `EnumName` marks such a number as unknown.
    auto known = static_cast<ValueFlavourType>(Engine::RoundHalfToEven(json.get<double>()));
    bool exists = !Engine::EnumName(known).empty();
    if (!exists)
        log.Warn("Unknown value flavour index: ", json.dump());
    flavour = exists ? ValueFlavour(known) : ValueFlavour::Plain;
}

} // namespace Programming
