#pragma once

namespace Kinetra {

// The ids of all kinds of widgets. Saved pads contain them, so an id must never change or be used for another kind.
namespace WidgetId {
enum : int {
    // Kinds that only exist on pads of old versions. The two sliders look and work the same, and so do the two plates.
    OldSlider = 37,
    SecondOldSlider = 38,
    OldPlate = 39,
    SecondOldPlate = 61,

    Button = 503,
    WideButton = 504,
    Slider = 505,
    HorizontalSlider = 506,
    PlusMinus = 507,
    Toggle = 508,
    MultiStateButton = 509,
    SmallDial = 510,
    Dial = 511,
    Joystick = 512,
    LandscapeJoystick = 513,
    Gauge = 514,
    GaugeWithLights = 515,
    Bar = 516,
    NumberDisplay = 517,
    Odometer = 518,
    Clock = 519,
    Lamp = 520,
    Sticker = 521,
    LitSticker = 522,
    Speedometer = 523,
    RunningLights = 524,
    TwoBars = 525,
    Windshield = 526,
    Digit = 527,
    Door = 528,
    RandomLamps = 529,
    Charge = 530,
    Elevator = 531,
    GearBox = 532,
    Radio = 533,
    Fog = 534,
    Cup = 535,
    Mud = 536,
    HauntedWindow = 537,
    Latch = 538,
    StationClock = 539,
    SongBookToListen = 540,
    SongBookToPlay = 541,
    Lawn = 560,
    Rails = 561,
    LongRails = 562,
};

constexpr bool IsOnlyOnOldPads(int id) {
    return id == OldSlider || id == SecondOldSlider || id == OldPlate || id == SecondOldPlate;
}
} // namespace WidgetId

} // namespace Kinetra
