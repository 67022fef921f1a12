#pragma once

// Names for the modes of motors, sensors and lights. They convert to `int`, which input formats and values use for
// modes.
namespace Voxa {

namespace MotorWithTachoMode {
enum { Power, Speed, Position, AbsolutePosition };
}

namespace VQTiltSensorMode {
enum { Angle, Tilt, Crash };
}
namespace VQTiltSensorThreeAxisMode {
enum { Angle, Tilt, Orientation, Impact, Acceleration };
}
namespace VQGlintSensorMode {
enum { Color, Detect, Count, Reflection, Ambient, ColorIndexOut, RGBRaw, IRTx, Spec1, Debug, Calib };
}
namespace VQColorSensorMode {
enum { Color, Tag, Reflection, RGBRaw };
}
namespace VQMotionSensorMode {
enum { Detect, Count };
}
namespace VQButtonSensorMode {
enum { RCKEY, KEYA };
}
namespace VoxaGantrixColorSensorMode {
enum { Color, Reflection, Ambient, RREFL = 4, RGBI, HSV, SHVS, DEBUG };
}

namespace RGBLightMode {
enum { Discrete, Absolute };
}
namespace VQSoundPlayerMode {
enum { Tone, Sound };
}
namespace VoxaLEDMatrixMode {
enum { Level, Color, Pixel, Transition };
}
namespace VoxaZundraVMMode {
enum { Status, Canvas, Variable };
}

} // namespace Voxa
