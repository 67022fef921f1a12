/*
 * Turns a value and its flavour into something to draw: a color, an icon or a short text.
 * GetInternalLookFromFlavor consults its cache first, and for a new value asks HasLooks and then
 * Make. Make sends variables to SignOf, looks up other values in the enumeration of their flavour,
 * and then tries a color, a picture and finally the member's name. Failures become text looks in
 * the same cache, so callers do not get a null pointer.
 */
#include "ParameterLooks.h"

#include "engine/draw/Assets.h"
#include "foundation/logging/LogFactory.h"
#include "foundation/ui/kit/Kit.h"
#include "qbe/hardware/VoxaDeviceServiceLocator.h"

namespace Kinetra {

using namespace Programming;
using enum ValueFlavourType;

static Logging::ILog& log = Logging::LogFactory::Create("Kinetra.KinetraParameterLookProvider");

namespace {

// The icons for the values of one flavour, as names of files in assets/SimpleParameterLooks. The flavour says what a
// number means, for example a port or a gamepad.
struct Pictures {
    ValueFlavourType flavour;
    bool allowColorInversion;
    std::map<int, const char*> names;
};
// A flavour need not list all its members here. For a member without a picture, Make shows the
// name instead, as it does for a HubPort other than -1.
const Pictures pictures[]{
    {Boolean, true, {{0, "icnInputFalse"}, {1, "icnInputTrue"}}},
    {HubPort, true, {{-1, "icnPort-Internal"}}},
    {HubTiltOrientationConfig,
     false,
     {{0, "icnHubTilt-normal"},
      {1, "icnHubTilt-upright"},
      {2, "icnHubTilt-bottom_up"},
      {3, "icnHubTilt-left"},
      {4, "icnHubTilt-right"},
      {5, "icnHubTilt-upside_down"},
      {6, "icnHubTilt-auto"}}},
    {UnaryMathOperation,
     true,
     {{0, "icnMath-round"},
      {1, "icnMath-floor"},
      {2, "icnMath-ceil"},
      {3, "icnMath-abs"},
      {10, "icnMath-sqrt"},
      {11, "icnMath-square"},
      {12, "icnMath-exp"},
      {13, "icnMath-log10"},
      {14, "icnMath-log"},
      {20, "icnMath-sin"},
      {21, "icnMath-cos"},
      {22, "icnMath-tan"},
      {23, "icnMath-asin"},
      {24, "icnMath-acos"},
      {25, "icnMath-atan"},
      {26, "icnMath-rad2deg"}}},
    {GamepadAddress, true, {{0, "icnGamepad1"}, {1, "icnGamepad2"}, {2, "icnGamepad3"}, {3, "icnGamepad4"}}},
    {DimensionArrow, true, {{0, "icnArrow-X"}, {1, "icnArrow-Y"}}},
    {SpeedAndSteering, true, {{0, "icnSpeed"}, {1, "icnSteering"}}},
    {ButtonSensor,
     false,
     {{-1, "icnButton-Minus"},
      {0, "icnButton-Empty"},
      {1, "icnButton-Plus"},
      {2, "icnButton-Power"},
      {127, "icnButton-Stop"}}},
};

// Indexed directly by the color value, so the color flavours must keep their values within 0 to
// 10. Slot 0 is a filler, because ColorOf returns an icon for `off` before it reads this table.
constexpr unsigned colors[]{0,        0x292929, 0xD580FF, 0x4DB8FF, 0x66FFFF, 0x66FF66,
                            0x66FF66, 0xFFFF4D, 0xFF9933, 0xFF3333, 0xF5F4F0};
constexpr unsigned secondGreenOfHub = 0x66FFCC;
constexpr int off = 0, green = 5, white = 10;

ValueLook Picture(const std::string& name, bool allowColorInversion) {
    ValueLook look;
    look.Icon = Engine::LoadSprite("SimpleParameterLooks/" + name + ".svg");
    look.AllowColorInversion = allowColorInversion;
    return look;
}

ValueLook Words(std::string text) {
    ValueLook look;
    look.Text = std::move(text);
    return look;
}

// Only green depends on the flavour: value 5 gives 0x66FFCC for HubColorOut and 0x66FF66 for the
// other color flavours.
ValueLook ColorOf(ValueFlavourType flavour, int value) {
    if (value == off)
        return Picture("noColorIcon", true);
    ValueLook look;
    look.Color = Common::Kit::Hex(flavour == HubColorOut && value == green ? secondGreenOfHub : colors[value]);
    look.HasBorder = value == white;
    return look;
}

// Returns the icon of a variable: a letter for each of the first 26 variables, and an abstract symbol for each of the
// others.
std::optional<ValueLook> SignOf(int variable) {
    constexpr int letterCount = 26, signCount = 92;
    if (variable < 0 || variable >= signCount)
        return std::nullopt;
    // For example, 0 gives "letter_a", 25 gives "letter_z", 26 gives "variableid_0" and 91 gives
    // "variableid_65".
    return Picture(variable < letterCount ? std::string("letter_") + static_cast<char>('a' + variable)
                                          : "variableid_" + std::to_string(variable - letterCount),
                   true);
}

// Returns the number of the port without its hub, because ports have the same names on all hubs. Two values are
// special: 255 is the internal port, which has the number -1. Blocks that find no port for a sensor return 254, which
// becomes -2 and is shown as "?".
int PortOf(int value) {
    return value == 254 ? -2 : value == 255 ? -1 : DeviceAddressAndPort::From(value).PortIndex;
}

std::string NameOf(ValueFlavourType flavour, const FlavourEnumeration::Member& member) {
    switch (flavour) {
    case SmallInteger:
        return std::to_string(member.number);
    case HubAddress:
        return "HUB" + std::to_string(member.number + 1);
    case ZintleLEDMatrix: // "_12" becomes "1-2": row 1, column 2
        return {member.name[1], '-', member.name[2]};
    default:
        return member.name == "UNKNOWN" ? "?" : std::string(member.name);
    }
}

std::optional<ValueLook> Make(ValueFlavour flavour, int value) {
    if (flavour == VariableID)
        return SignOf(value);
    // The lookups below need the port index instead of the full address. The cache key keeps the
    // original value, so equal ports of two hubs have separate entries with the same content.
    if (flavour == HubPort)
        value = PortOf(value);
    // A picture or color is used only for a number that is a member of the enumeration. Variables
    // have returned by now, because SignOf checks their range itself.
    auto member = flavour.GetEnumType().Find(value);
    if (!member)
        return std::nullopt;
    auto type = flavour.Type();
    if (type == HubColorOut || type == GlintColorOut || type == GlintColorIn)
        return ColorOf(type, value);
    // HubTiltOrientation has no row of its own and borrows the pictures of
    // HubTiltOrientationConfig.
    for (auto& [named, allowColorInversion, names] : pictures)
        if (named == (type == HubTiltOrientation ? HubTiltOrientationConfig : type))
            if (auto name = names.find(value); name != names.end())
                return Picture(name->second, allowColorInversion);
    return Words(NameOf(type, *member));
}

} // namespace

bool HasLooks(ValueFlavour flavour) {
    return flavour == VariableID || flavour.Category() != ValueFlavourCategory::Default;
}

KinetraParameterLookProvider::LookPtr KinetraParameterLookProvider::GetInternalLookFromFlavor(ValueFlavour flavour,
                                                                                              int value) {
    // For a new key, this inserts a null pointer, and the reference lets the returns below fill
    // that same entry. A path that left it null would repeat the whole search on the next call.
    auto& known = looks[{flavour.Type(), value}];
    if (known)
        return known;
    if (!HasLooks(flavour)) {
        log.Error("Tried to get look from flavour, but did not find any dictionary of values for type ",
                  ToText(flavour));
        return known = std::make_shared<ValueLook>(Words("MISSING FLAVOR"));
    }
    auto look = Make(flavour, value);
    // Logged once for each flavour and value, because the replacement text is cached like a real
    // look. Variable 92, for example, is shown as "MISSING #92".
    if (!look)
        log.Error("Tried to get look from flavour, but the dictionary of ", ToText(flavour),
                  "-values did not contain an entry for index/value ", value);
    return known = std::make_shared<ValueLook>(look ? *look : Words("MISSING #" + std::to_string(value)));
}

Engine::Color KinetraParameterLookProvider::GetColorFromFlavor(ValueFlavour flavour, int) {
    return {0, 0, 0, flavour == HubPort ? 1.0f : 0.0f};
}

} // namespace Kinetra
