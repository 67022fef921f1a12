"""Draws the icons of blocks, on a grid of 24 x 24 with lines 2 wide.

Closed shapes are white and lines dark. Each icon has one coral pin, often on a part that turns or moves. Files are
216 wide for instructions, 144 for reporters and 108 for operators. Blocks show them at 92, 61 and 46 (see `IconSize` in
src/app/blocks/BlockIcons.cpp).
"""

import math

from pictures import INK, PAPER, PIN, write


def pin(x, y, r=2):
    return f'<circle cx="{x}" cy="{y}" r="{r}" fill="{PIN}" stroke="none"/>'


def dot(x, y, r=1.25):
    return f'<circle cx="{x}" cy="{y}" r="{r}" fill="{INK}" stroke="none"/>'


def line(d):
    return f'<path d="{d}"/>'


def shape(d, fill=PAPER):
    return f'<path fill="{fill}" d="{d}"/>'


def disc(x, y, r, fill=PAPER):
    return f'<circle fill="{fill}" cx="{x}" cy="{y}" r="{r}"/>'


def box(x, y, width, height, r, fill=PAPER):
    return f'<rect fill="{fill}" x="{x}" y="{y}" width="{width}" height="{height}" rx="{r}"/>'


def turn(x, y, r, begin, end, head=3.5):
    """A clockwise arrow around a point. Angles are in degrees, counter-clockwise from the right."""
    def at(angle):
        return x + r * math.cos(math.radians(angle)), y - r * math.sin(math.radians(angle))

    (x0, y0), (x1, y1) = at(begin), at(end)
    d = f'M{x0:.2f} {y0:.2f}A{r} {r} 0 {int((begin - end) % 360 > 180)} 1 {x1:.2f} {y1:.2f}'
    heading = math.radians(end + math.degrees(head / 2 / r))
    for side in (1, -1):
        away = math.radians(180 - 42 * side)
        dx, dy = math.sin(heading), math.cos(heading)
        d += (f'M{x1:.2f} {y1:.2f}L{x1 + head * (dx * math.cos(away) - dy * math.sin(away)):.2f} '
              f'{y1 + head * (dx * math.sin(away) + dy * math.cos(away)):.2f}')
    return d


def marked(icon, d):
    """The icon with a small mark on a dark disc. It tells similar blocks apart."""
    return (f'<g transform="scale(.95)">{icon}</g><g transform="translate(18 18)" stroke="{PAPER}">'
            f'<circle r="4.6" fill="{INK}" stroke-width="1.2"/><path stroke-width="1.3" d="{d}"/></g>')


def parameter(digit):
    """A reporter with its knob, and a digit on it."""
    return shape('M5 6.8h4.3a2.9 2.9 0 0 1 5.4 0H19a2.5 2.5 0 0 1 2.5 2.5v8.5a2.5 2.5 0 0 1-2.5 2.5H5a2.5 2.5 0 0 1'
                 '-2.5-2.5V9.3A2.5 2.5 0 0 1 5 6.8z') + line(digit) + pin(12, 5.5, 1.8)


# Marks for `marked`, centred on their disc.
TIME, ZERO = 'M0-2.4V0l1.7 1.2', 'M0-2.2c1.9 0 1.9 4.4 0 4.4s-1.9-4.4 0-4.4z'
FASTER, SLOWER = 'M-2.5 1.7h.9L.9-1.6h1.6', 'M-2.5-1.6h1.6L1.6 1.7h.9'
LIMIT, PLACE = 'M-2.2-2.3h4.4M0 2.5V-.3M-1.6 1.2 0-.4l1.6 1.6', 'M-2.6 2.3h5.2M0-2.5V.2M-1.7-1.3 0 .4l1.7-1.7'
SIDEWAYS, UPWARDS = 'M-2.5 0h4.8M.6-1.8 2.4 0 .6 1.8', 'M0 2.5v-4.8M-1.8-.6 0-2.4 1.8-.6'
GLOBE = 'M-4 0h8M0-4c-2.5 2-2.5 6 0 8M0-4c2.5 2 2.5 6 0 8'
AGAIN, ONWARDS, STOP = 'M2.1-.9A2.3 2.3 0 1 0 2.2.7M2.4-2.6v1.9H.6', 'M-1.9-1.8-.1 0l-1.8 1.8M.6-1.8 2.4 0 .6 1.8', \
    'M-1.4-1.4h2.8v2.8h-2.8z'
CROSS, STAR, BARS = 'M-1.7-1.7l3.4 3.4M1.7-1.7l-3.4 3.4', 'M0-2.6v5.2M-2.2-1.3l4.4 2.6M2.2-1.3l-4.4 2.6', \
    'M-2.1 1.9V.7M0 1.9V-.6M2.1 1.9v-3.8'
PITCH = 'M-1.2 2.3v-4.6M-2.6-.9l1.4-1.5L.2-.9M1.7-2.2v4.5M.4.9l1.3 1.5L3 .9'
JAGGED = 'M-2.9.3l1.2-1.9L-.2 1.7 1.5-1.6 2.8.5'
ECHO = 'M-2-1a2 2 0 0 1 0 2M-.3-2a4 4 0 0 1 0 4M1.5-2.7a6 6 0 0 1 0 5.4'

wheel = disc(12, 15, 5.8) + line('M12 15v-2.6') + pin(12, 15)
motor = line(turn(12, 15, 10.6, 168, 22, 3.6)) + wheel
speed = wheel + line(turn(12, 15, 10.6, 168, 22, 3.6) + turn(12, 15, 10.6, 100, 84, 3.6))
position = disc(12, 13, 8) + line('M12 13l4-4.5M19.8 4.8l1-1.1') + pin(12, 13)
pair = line('M6 14.5h12') + disc(5.5, 14.5, 4) + disc(18.5, 14.5, 4) + pin(12, 14.5)
pair_above = line('M6 7.5h12M3 18.5h8M8 15.5l3 3-3 3') + disc(5.5, 7.5, 4) + disc(18.5, 7.5, 4) + pin(12, 7.5)
ahead = line('M5 5.5h13.5M15.5 2.5l3 3-3 3')
steer = disc(12, 12, 9) + line('M3.3 10.2c2.7 1.2 5.5 1.8 8.7 1.8s6-.6 8.7-1.8M12 12v8.8') + pin(12, 12)
tilt = shape('M12 11.5 7.5 20h9z') + line('M3 14.8 21 7.2') + pin(12, 11)
hub = box(4, 9.5, 16, 10.5, 3) + line('M6.2 5.8a8.3 8.3 0 0 1 11.6 0') + pin(12, 14.75)
level = box(2.5, 7.5, 19, 9, 4.5) + line('M8.5 7.5v9M15.5 7.5v9') + pin(12, 12)
pushed = box(7.5, 7.5, 9, 9, 2) + line('M2.8 9.5v5M21.2 9.5v5') + pin(12, 12)
drop = shape('M12 2.8c3.6 4.3 6.5 7.6 6.5 11.2a6.5 6.5 0 0 1-13 0c0-3.6 2.9-6.9 6.5-11.2z') + pin(12, 14.2)
tray = shape('M3.5 11.5V18a3 3 0 0 0 3 3h11a3 3 0 0 0 3-3v-6.5')
put = tray + line('M8.4 12 12 15.6l3.6-3.6M12 8.5v6.8') + pin(12, 4.4, 2.2)
take = tray + line('M8.4 6.6 12 3l3.6 3.6M12 3.5v8') + pin(12, 15.8, 2.2)
distance = box(2.5, 6, 8, 12, 2.5) + line('M14.3 9a5 5 0 0 1 0 6M18 6a10 10 0 0 1 0 12') + pin(6.5, 12)
sound = shape('M2.8 9.3v5.4h3.6L12 19.3V4.7L6.4 9.3z') + line('M15.4 9a4.3 4.3 0 0 1 0 6M18.4 6a8.7 8.7 0 0 1 0 12') + \
    pin(8.3, 12)
calculate = line('M5 7.5h6M8 4.5v6M14 7.5h6M5.5 14l5 5M10.5 14l-5 5') + pin(17, 16.5, 2.4)
lamp = shape('M9 16.8a7 7 0 1 1 6 0V20a1 1 0 0 1-1 1h-4a1 1 0 0 1-1-1z') + line('M9.3 17.6h5.4') + pin(12, 10.4)
plug = box(3, 6, 10, 12, 3) + line('M13 9.5h3M13 14.5h3') + box(16, 7.5, 5, 9, 1.8) + pin(8, 12)
clock = disc(12, 12, 9) + line('M12 6.8V12l3.7 2.7') + pin(12, 12)
joystick = box(4, 16, 16, 5, 2) + line('M12 16v-5') + disc(12, 7, 4.2) + pin(12, 7)
start = shape('M6.5 5.1v13.8a1.6 1.6 0 0 0 2.42 1.37l11.5-6.9a1.6 1.6 0 0 0 0-2.74L8.92 3.73A1.6 1.6 0 0 0 6.5 5.1z'
              ) + pin(11.9, 12)
own = shape('M5.5 3.5h10A2.5 2.5 0 0 1 18 6v3.2a3 3 0 0 1 0 5.6V18a2.5 2.5 0 0 1-2.5 2.5h-10A2.5 2.5 0 0 1 3 18V6'
            'a2.5 2.5 0 0 1 2.5-2.5z') + pin(18.2, 12)


def letter(x):
    return box(x, 6.5, 13, 11, 2.5) + line(f'M{x + 1} 8l5.5 4.3L{x + 12} 8') + pin(x + 6.5, 13)


# Most names are those of blocks.
INSTRUCTIONS = {
    'Start': start,
    'StartOnTrue': shape('M2 12S5.5 5.3 12 5.3 22 12 22 12 18.5 18.7 12 18.7 2 12 2 12z') + disc(12, 12, 2.9) +
    pin(12, 12),
    'WaitForTime': clock,
    'WaitForTrue': shape('M6.5 3h11v3.5c0 2.5-4 4-4 5.5s4 3 4 5.5V21h-11v-3.5c0-2.5 4-4 4-5.5s-4-3-4-5.5z') +
    line('M5 3h14M5 21h14') + pin(12, 17.4),
    'CountLoop': f'<circle fill="{PAPER}" stroke="none" cx="12" cy="12.5" r="8.5"/>' +
    line(turn(12, 12.5, 8.5, -12, 62)) + pin(20.3, 14.3),
    'WhileLoop': shape('M12 4.5 19.5 12 12 19.5 4.5 12z') + pin(12, 12),
    'LoopForever': shape('M12 12c-1.9-2.9-3.6-4.5-5.7-4.5a4.5 4.5 0 0 0 0 9c2.1 0 3.8-1.6 5.7-4.5s3.6-4.5 5.7-4.5'
                         'a4.5 4.5 0 0 1 0 9c-2.1 0-3.8-1.6-5.7-4.5z') + pin(12, 12),
    'IfSwitch': line('M2.5 12H8c3.6 0 3.4-6 7-6h6M8 12c3.6 0 3.4 6 7 6h6'
                     'M18.6 3.2 21.4 6l-2.8 2.8M18.6 15.2l2.8 2.8-2.8 2.8') + pin(7.6, 12, 2.3),
    'ForkJoin': line('M2.5 12H5c3 0 2.5-6.5 5.5-6.5h2c3 0 2.5 6.5 5.5 6.5h3.5'
                     'M5 12c3 0 2.5 6.5 5.5 6.5h2c3 0 2.5-6.5 5.5-6.5M18.7 9.2l2.8 2.8-2.8 2.8') + pin(5.2, 12, 2.3),
    'InterruptOthers': shape('M8.3 3h7.4L21 8.3v7.4L15.7 21H8.3L3 15.7V8.3z') + line('M8 12h8') + pin(12, 12),
    'StartOnEdge': line('M2.8 18.5H12v-13h9.2') + pin(12, 12, 2.4),
    'EventStart': line('M3 8.5 6.5 12 3 15.5') + letter(8.5),
    'EventTrigger': letter(2.5) + line('M17.8 8.5l3.5 3.5-3.5 3.5'),
    'MotorPower': motor,
    'MotorFloat': wheel +
    line('M1.8 13a10.4 10.4 0 0 1 2.1-4.7M8.6 5.2a10.4 10.4 0 0 1 6.8 0M20.1 8.3a10.4 10.4 0 0 1 2.1 4.7'),
    'MotorBrake': disc(12, 12, 5.5) + line('M4.8 5.2a10 10 0 0 0 0 13.6M19.2 5.2a10 10 0 0 1 0 13.6') + pin(12, 12),
    'TachoMotorSpeed': speed,
    'TachoMotorSpeedDuration': marked(speed, TIME),
    'TachoMotorSpeedDegrees': f'<path fill="{PAPER}" stroke="none" d="M3.5 19.5 12.5 4A17.5 17.5 0 0 1 21 19.5z"/>' +
    line('M21 19.5H3.5L12.5 4' + turn(3.5, 19.5, 11.2, 52, 17, 3.4)) + pin(3.7, 19.5, 2.2),
    'TachoMotorSpeedPosition': position,
    'TachoMotorPresetPosition': marked(position, ZERO),
    'TachoMotorHold': disc(12, 12, 5.5) + line('M6 3.5H3v17h3M18 3.5h3v17h-3') + pin(12, 12),
    'TachoMotorMaxPower': marked(motor, LIMIT),
    'TachoMotorAccelerationTime': marked(motor, FASTER),
    'TachoMotorDecelerationTime': marked(motor, SLOWER),
    'SynchroMotorPower': pair + line(turn(12, 14.5, 9.5, 145, 45, 3.6)),
    'SynchroTachoMotorSpeed': pair + ahead,
    'SynchroTachoMotorSpeedDuration': marked(pair_above, TIME),
    'SynchroTachoMotorSpeedPosition': marked(pair_above, PLACE),
    'SynchroTachoMotorSpeedSteering': steer,
    'SynchroTachoMotorSpeedSteeringDuration': marked(steer, TIME),
    'SynchroTachoMotorSpeedSteeringPosition': marked(steer, PLACE),
    'DrivebaseTiltConfigureOrientationAddressablePort': marked(tilt, ZERO),
    'PlaySoundWithoutEffects': sound,
    'SetHubLightIndexColorAddressablePort': lamp,
    'LightPercentage': shape('M9.9 16.6a5 5 0 1 1 4.2 0v3.6a.8.8 0 0 1-.8.8h-2.6a.8.8 0 0 1-.8-.8z') + pin(12, 12) +
    line('M12 2.5v1.3M2.8 12h1.3M19.9 12h1.3M5.4 5.4l.9.9M18.6 5.4l-.9.9'),
    'GlintSensorSetColorAddressablePort': drop + line('M3 6.5 5.3 8M2.5 13H3M21 6.5 18.7 8M21.5 13H21'),
    'SendIRMessage': box(7, 10, 10, 11.5, 2.5) + line('M8.8 6.6a4.6 4.6 0 0 1 6.4 0M5.8 3.6a8.8 8.8 0 0 1 12.4 0') +
    dot(12, 18) + pin(12, 13.8),
    'SetColorAndDistanceSensorMode': box(2.5, 4, 19, 9.5, 3) + disc(8, 8.75, 1.5) + pin(16, 8.75) +
    line('M6.5 19.5h11M9 17l-2.5 2.5L9 22M15 17l2.5 2.5L15 22'),
    'LocalVariableStore': put,
    'GlobalVariableStore': marked(put, GLOBE),
    'SendWidgetEvent': shape('M3 17.5a9 9 0 0 1 18 0z') + line('M12 15.5l3.4-4.6') + pin(12, 15.7),
    'CompositeBlockDefaultIcon': own,
    'TimerPreset': marked(clock, ZERO),
    'TimerReset': marked(clock, AGAIN),
    'TimerStop': marked(clock, STOP),
    'PortWithIOTypeAddressablePort': plug,
    'PlaySoundWithEffectsChannel': marked(sound, STAR),
    'PlaySoundNonBlockingEffectsChannel': marked(sound, ONWARDS),
    'PlaySoundLooping': marked(sound, AGAIN),
    'SoundEffectsPitchChannel': marked(sound, PITCH),
    'SoundEffectsDistortionChannel': marked(sound, JAGGED),
    'SoundEffectsEchoChannel': marked(sound, ECHO),
    'SoundEffectsOffChannel': marked(sound, CROSS),
    'BlockSoundVolumeChannel': marked(sound, BARS),
    'StopSoundChannel': marked(sound, STOP),
    'ZintleLEDMatrix': box(3, 3, 18, 18, 4) + ''.join(dot(x, y, 1.6) for x in (7.5, 12, 16.5) for y in (7.5, 12, 16.5)
                                                      if (x, y) != (12, 12)) + pin(12, 12),
    'Comment': line('M4.5 6.5h15M4.5 12h15M4.5 17.5h7') + pin(16.5, 17.5),
}

VALUES = {
    'TimerRead': clock,
    'TachoMotorGetSpeed': speed,
    'TachoMotorGetPosition': position,
    'ColorSensor': drop,
    'GlintReflectionSensorAddressablePort': line('M4.5 3.5 12 15l7.5-11.5M14.7 4.2l4.8-.7 1 4.6M3 20.5h18') +
    pin(12, 15.2, 2.2),
    'DistanceSensorAddressablePort': marked(distance, SIDEWAYS),
    'GenericDistanceSensor': distance,
    'SensorIsReporting': marked(distance, 'M-2 .1l1.4 1.5L2-1.5'),
    'OrientationAngle': tilt,
    'DrivebaseTiltGetOrientationAddressablePort': f'<g transform="rotate(-25 12 12)">{hub}</g>',
    'DrivebaseTiltGetAngleXAddressablePort': marked(tilt, SIDEWAYS),
    'DrivebaseTiltGetAngleYAddressablePort': marked(tilt, UPWARDS),
    'TiltSensorXAddressablePort': marked(level, SIDEWAYS),
    'TiltSensorYAddressablePort': marked(level, UPWARDS),
    'Accelerometer': pushed,
    'AccelerometerX': marked(pushed, SIDEWAYS),
    'AccelerometerY': marked(pushed, UPWARDS),
    'ForceSensor': line('M12 2.8V11M8.3 7.6 12 11.3l3.7-3.7') + box(3, 14.5, 18, 6.5, 2) + pin(12, 17.75),
    'MicrophoneLevel': box(8.5, 2.5, 7, 12, 3.5) + line('M4.8 11.3a7.2 7.2 0 0 0 14.4 0M12 18.5v2.8') + pin(12, 6.6),
    'LocalVariableFetch': take,
    'GlobalVariableFetch': marked(take, GLOBE),
    'AdvancedMath': line('M3 13.5 6 12l4.5 8.5L14.5 4H21') + pin(17.3, 13, 2.4),
    'VoxaDeviceAddressAndPortSelection': plug,
    'ReceiveWidgetEvent': joystick,
    'SliderInput': line('M2.8 12h18.4') + disc(9, 12, 5) + pin(9, 12),
    'Negate': line('M4 8h16M16.5 4.5 20 8l-3.5 3.5M20 16H4M7.5 12.5 4 16l3.5 3.5') + pin(4.2, 8),
    'IfNumber': line('M2.5 12H8c3.6 0 3.4-6 7-6h2.5M8 12c3.6 0 3.4 6 7 6h2.5') + disc(19, 6, 2.5) + disc(19, 18, 2.5) +
    pin(7.6, 12, 2.3),
    'ButtonInput': shape('M6 14.5a6 6 0 0 1 12 0') + box(3, 14.5, 18, 5.5, 2) + pin(12, 11.8),
    'Parameter-B1': parameter('M10.4 11.8l2.2-1.65v7.5'),
    'Parameter-B2': parameter('M9.7 12.3a2.3 2.2 0 0 1 4.6 0c0 1.5-1.3 2.5-4.6 5.35h4.8'),
    'Parameter-B3': parameter('M9.9 10.15h4.2l-2.5 2.95a2.3 2.3 0 1 1-2.1 3.3'),
    'Parameter-B4': parameter('M13 17.65v-7.5l-3.7 5.3h5.2'),
}

OPERATORS = {
    'RandomOperator': box(3.5, 3.5, 17, 17, 4) + dot(8.2, 8.2) + dot(15.8, 8.2) + dot(8.2, 15.8) + dot(15.8, 15.8) +
    pin(12, 12),
    'LessThanOperator': line('M18.5 5 7 12l11.5 7') + pin(7.2, 12, 2.4),
    'GreaterThanOperator': line('M5.5 5 17 12 5.5 19') + pin(16.8, 12, 2.4),
    'EqualOperator': line('M5 8.5h14M5 15.5h14') + pin(5, 8.5, 2.4),
    'NotEqualOperator': line('M5 8.5h14M5 15.5h14M15.5 4l-7 16') + pin(12, 12, 2.4),
    'AndOperator': line('M5 18.5 12 7l7 11.5') + pin(12, 7.2, 2.4),
    'OrOperator': line('M5 5.5 12 17l7-11.5') + pin(12, 16.8, 2.4),
    'PlusOperator': line('M12 4.5v15M4.5 12h15') + pin(12, 12, 2.4),
    'MinusOperator': line('M4.5 12h15') + pin(12, 12, 2.4),
    'MultiplyOperator': line('M6.5 6.5l11 11M17.5 6.5l-11 11') + pin(12, 12, 2.4),
    'DivisionOperator': line('M4.5 12h15') + pin(12, 5.8, 2.4) + dot(12, 18.2, 1.8),
    'Modulo': line('M18 5 6 19') + pin(7, 7, 2.4) + dot(17, 17, 1.8),
    'Exponent': line('M4 9.5l9 9M13 9.5l-9 9') + pin(18.5, 6, 2.4),
    'Atan2': line('M19.5 18.5H5L15.5 5M13 18a9 9 0 0 0-2.6-6.2') + pin(5.2, 18.5, 2.4),
    'Max': line('M5 4.5h14M12 20V9.5M7.5 13.5 12 9l4.5 4.5') + pin(12, 19.5, 2.4),
    'Min': line('M5 19.5h14M12 4v10.5M7.5 10.5 12 15l4.5-4.5') + pin(12, 4.5, 2.4),
}

# The icons for blocks without one of their own, by the category of the block.
FAMILIES = {
    start: ['FlowControl'],
    motor: ['Hardware', 'AdvHardware'],
    distance: ['SensorReporter', 'AdvSensor', 'Undefined'],
    sound: ['Sound', 'UserSound'],
    calculate: ['Variable', 'Comparison', 'Math'],
    joystick: ['UIControl'],
    own: ['Composite'],
}


def write_icon(name, size, icon, line=2):
    write(name, size, size, f'<g fill="none" stroke="{INK}" stroke-width="{line}" stroke-linecap="round" '
          f'stroke-linejoin="round">{icon}</g>', (0, 0, 24, 24))


if __name__ == '__main__':
    families = {f'family {category}': icon for icon, categories in FAMILIES.items() for category in categories}
    for icons, size in ((INSTRUCTIONS, 216), (VALUES, 144), (OPERATORS, 108), (families, 216)):
        for name, icon in icons.items():
            write_icon(f'blocks/icons/{name}', size, icon)
