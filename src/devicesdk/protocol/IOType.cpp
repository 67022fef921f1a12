#include "IOType.h"

#include <algorithm>
#include <array>

namespace Voxa::IOTypes {

namespace {

using enum IOType;

template <std::size_t N>
constexpr std::array<IOType, N> Types(const int (&numbers)[N]) {
    std::array<IOType, N> types{};
    std::transform(numbers, numbers + N, types.begin(), [](int number) { return static_cast<IOType>(number); });
    return types;
}

template <const auto& first, const auto& second>
constexpr std::array<IOType, first.size() + second.size()> Join() {
    std::array<IOType, first.size() + second.size()> all{};
    std::copy(second.begin(), second.end(), std::copy(first.begin(), first.end(), all.begin()));
    return all;
}

constexpr auto percentageSetableLights = std::array{VQIOTypeLight, VQIOTypeGantrixDistanceSensor};
constexpr auto colorSensors = std::array{VQIOTypeGlintSensor, VQIOTypePebbixTrainColorSensor, VQIOTypeQwibColorSensor};
constexpr auto externalSensors = std::array{VQIOTypeMotionSensor, VQIOTypeGlintSensor, VQIOTypeMoveSensor};
constexpr auto rgbLights = std::array{VQIOTypeRGBLight};
constexpr auto ledMatrices = std::array{VQIOTypeZintleLEDMatrix};
constexpr auto orrinServices = std::array{VQIOTypeORRINGameEngine, VQIOTypeORRINGesture, VQIOTypeORRINDisplay,
                                          VQIOTypeORRINPants,      VQIOTypeORRINTag,     VQIOTypeORRINFriendship};
constexpr auto allMotors = Join<TachoMotors, PowerOnlyMotors>();
constexpr auto hasUARTConnection = Join<TachoMotors, externalSensors>();
constexpr auto all = Types({0,  1,  2,  8,  20, 21, 22, 23, 64, 34, 35, 37, 38, 39, 40, 41, 42, 43, 44, 46,
                            47, 48, 49, 75, 76, 65, 57, 58, 59, 60, 63, 61, 62, 55, 70, 71, 72, 74, 73, 85});
constexpr auto allEvenUnknown = [] {
    std::array<IOType, 256> types{};
    for (int number = 0; number < 256; ++number)
        types[static_cast<std::size_t>(number)] = static_cast<IOType>(number);
    return types;
}();

} // namespace

constinit const List PercentageSetableLights = percentageSetableLights;
constinit const List ColorSensors = colorSensors;
constinit const List AbsolutePositionMotors = List(TachoMotors).subspan(2);
constinit const List ExternalSensors = externalSensors;
constinit const List RGBLights = rgbLights;
constinit const List LEDMatrices = ledMatrices;
constinit const List ORRINServices = orrinServices;
constinit const List AllMotors = allMotors;
constinit const List HasUARTConnection = hasUARTConnection;
constinit const List All = all;
constinit const List AllEvenUnknown = allEvenUnknown;

bool Contains(List list, IOType type) {
    return std::find(list.begin(), list.end(), type) != list.end();
}

} // namespace Voxa::IOTypes
