"""Draws the icons of blocks, on a grid of 24 x 24 with lines 2 wide.

Closed shapes are white and lines dark. Each icon has one coral pin, often on a part that turns or moves. Files are
216 wide for instructions, 144 for reporters and 108 for operators. Blocks show them at 92, 61 and 46 (see `IconSize` in
src/app/blocks/BlockIcons.cpp).
"""

import math

from pictures import INK, MAT, PAPER, PIN, write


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


def spot(x, y, r, fill=PAPER):
    return f'<circle fill="{fill}" stroke="none" cx="{x}" cy="{y}" r="{r}"/>'


def box(x, y, width, height, r, fill=PAPER):
    return f'<rect fill="{fill}" x="{x}" y="{y}" width="{width}" height="{height}" rx="{r}"/>'


def ray(d, color):
    return f'<path stroke="{color}" stroke-width="2.8" d="{d}"/>'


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


def octagon(x, y, r):
    half = .414 * r  # of a side
    points = [(half, -r), (r, -half), (r, half), (half, r), (-half, r), (-r, half), (-r, -half), (-half, -r)]
    return shape('M' + 'L'.join(f'{x + dx:.2f} {y + dy:.2f}' for dx, dy in points) + 'z')


def motor_at(x, y, r):
    return disc(x, y, r) + line(f'M{x} {y}v-2.6') + pin(x, y)


def question(x, y):
    return line(f'M{x - 2.7} {y - 2.2}a2.7 2.6 0 1 1 4.3 2.3c-1.1.8-1.6 1.1-1.6 2.1M{x} {y + 4.7}v0')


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
SIDEWAYS, UPWARDS = 'M-2.5 0h4.8M.6-1.8 2.4 0 .6 1.8', 'M0 2.5v-4.8M-1.8-.6 0-2.4 1.8-.6'
AGAIN, ONWARDS, STOP = 'M2.1-.9A2.3 2.3 0 1 0 2.2.7M2.4-2.6v1.9H.6', 'M-1.9-1.8-.1 0l-1.8 1.8M.6-1.8 2.4 0 .6 1.8', \
    'M-1.4-1.4h2.8v2.8h-2.8z'
CROSS, STAR, BARS = 'M-1.7-1.7l3.4 3.4M1.7-1.7l-3.4 3.4', 'M0-2.6v5.2M-2.2-1.3l4.4 2.6M2.2-1.3l-4.4 2.6', \
    'M-2.1 1.9V.7M0 1.9V-.6M2.1 1.9v-3.8'
PITCH = 'M-1.2 2.3v-4.6M-2.6-.9l1.4-1.5L.2-.9M1.7-2.2v4.5M.4.9l1.3 1.5L3 .9'
JAGGED = 'M-2.9.3l1.2-1.9L-.2 1.7 1.5-1.6 2.8.5'
ECHO = 'M-2-1a2 2 0 0 1 0 2M-.3-2a4 4 0 0 1 0 4M1.5-2.7a6 6 0 0 1 0 5.4'

# A finger that touches something.
HAND, TOUCH = 'M8.5 14V7.3a2.2 2.2 0 0 1 4.4 0v4.4l5 1.1a2.5 2.5 0 0 1 2 2.8l-.5 3.4a2.5 2.5 0 0 1-2.5 2.2h-5' \
    'a3 3 0 0 1-2.4-1.2L5.3 15.3c-1-1.5.8-3 2.2-1.9z', 'M5.3 8.7a5.6 5.6 0 1 1 10.8 0'

# For icons that are about colors.
RED, SUN, LEAF, SEA = '#E3000B', '#FFD500', '#00A845', '#1A36D9'

wheel = motor_at(12, 15, 5.8)
motor = line(turn(12, 15, 10.6, 168, 22, 3.6)) + wheel
speed = wheel + line(turn(12, 15, 10.6, 168, 22, 3.6) + turn(12, 15, 10.6, 100, 84, 3.6))
angle = f'<path fill="{PAPER}" stroke="none" d="M3.5 19.5 12.5 4A17.5 17.5 0 0 1 21 19.5z"/>' + \
    line('M21 19.5H3.5L12.5 4') + pin(3.7, 19.5, 2.2)
pair = line('M6 14.5h12') + disc(5.5, 14.5, 4) + disc(18.5, 14.5, 4) + pin(12, 14.5)
pair_above = f'<g transform="translate(0 -7)">{pair}</g>'
ahead = line('M5 5.5h13.5M15.5 2.5l3 3-3 3')
steer = disc(12, 12, 9) + line('M3.3 10.2c2.7 1.2 5.5 1.8 8.7 1.8s6-.6 8.7-1.8M12 12v8.8') + pin(12, 12)
steer_above = disc(12, 7.8, 5.8) + line('M6.6 6.8c3.4 1.3 7.4 1.3 10.8 0M12 7.8v5.5') + pin(12, 7.8)
this_far = line('M3 17v4.5M21 17v4.5M6.8 19.25h10M14.2 16.65l2.6 2.6-2.6 2.6')
tilt = shape('M12 11.5 7.5 20h9z') + line('M3 14.8 21 7.2') + pin(12, 11)
hub = box(4, 9.5, 16, 10.5, 3) + line('M6.2 5.8a8.3 8.3 0 0 1 11.6 0') + pin(12, 14.75)
sideways = line('M4.6 5.2a11 11 0 0 1 14.8 0M4.4 1.7v3.7h3.7M19.6 1.7v3.7h-3.7')
forwards = line('M20.5 6c1.8 3.8 1.8 8.2 0 12M18.5 8.7l1.8-3 2.7 2M18.5 15.3l1.8 3 2.7-2')
eye = shape('M2 12S5.5 5.3 12 5.3 22 12 22 12 18.5 18.7 12 18.7 2 12 2 12z') + disc(12, 12, 2.9) + pin(12, 12)
colors = f'<g transform="translate(1.2 -1.8) scale(.9)">{eye}</g>' + spot(5, 18.5, 2.6, SEA) + \
    spot(12, 19.3, 2.6, SUN) + spot(19, 18.5, 2.6, LEAF)
sensor = box(5, 2.5, 14, 7.5, 3) + dot(9.5, 6.25, 1.5) + pin(14.5, 6.25, 1.6)
shining_hub = line('M5 15H2.5M5 19H2.5M19 15h2.5M19 19h2.5') + box(5, 12.5, 14, 9, 3) + pin(12, 17)
# Red, green and blue light, and what they look like where they overlap.
mixed = spot(12, 4.4, 3.6, RED) + spot(10.27, 7.4, 3.6, LEAF) + spot(13.73, 7.4, 3.6, SEA) + \
    ''.join(f'<path fill="{color}" stroke="none" transform="rotate({angle} 12 6.4)" '
            'd="M12 4.24a3.6 3.6 0 0 1 0 6.32 3.6 3.6 0 0 1 0-6.32z"/>'
            for color, angle in (('#5CE1E6', 0), (SUN, 120), ('#E85BD0', 240))) + \
    f'<path fill="{PAPER}" stroke="none" ' \
    'd="M12 4.24a3.6 3.6 0 0 1 1.87 3.24 3.6 3.6 0 0 1-3.74 0A3.6 3.6 0 0 1 12 4.24z"/>'
# A number in an open box. All rows share the one with people at its sides.
own_number = shape('M5 11v10h14V11') + line('M5 11 2.3 8M19 11l2.7-3M9.9 13.2h4.2l-2.5 4.8')
shared_number = ''.join(f'<path fill="{INK}" stroke="none" d="M{x - 3.5} 20.8a3.5 4 0 0 1 7 0z"/>' + dot(x, 13.8, 2.2)
                        for x in (4.5, 19.5)) + box(7.8, 11, 8.4, 10, 1) + line('M10.6 13.8h2.8l-1.7 4.4')
put = line('M12 3v5.5M9.3 6 12 8.7 14.7 6') + pin(12, 3, 1.8)
take = line('M12 8V2.5M9.3 5 12 2.3 14.7 5') + pin(12, 8, 1.8)
distance = box(2.5, 6, 8, 12, 2.5) + line('M14.3 9a5 5 0 0 1 0 6M18 6a10 10 0 0 1 0 12') + pin(6.5, 12)
sound = shape('M2.8 9.3v5.4h3.6L12 19.3V4.7L6.4 9.3z') + line('M15.4 9a4.3 4.3 0 0 1 0 6M18.4 6a8.7 8.7 0 0 1 0 12') + \
    pin(8.3, 12)
calculate = line('M5 7.5h6M8 4.5v6M14 7.5h6M5.5 14l5 5M10.5 14l-5 5') + pin(17, 16.5, 2.4)
# A hub with two ports, A and B, and a plug in the first.
ports = box(2, 9, 20, 12.5, 3) + line('M5.5 18.5l2-5.5 2 5.5M6.3 16.9h2.4M14.8 13v5.5h1.7a1.5 1.5 0 0 0 0-3h-1.7 1.3'
                                      'a1.25 1.25 0 0 0 0-2.5zM7.5 2v3') + \
    f'<g stroke="none"><rect fill="{PIN}" x="5" y="4.5" width="5" height="4.5" rx="1"/>' \
    f'<rect fill="{INK}" x="14" y="6.5" width="5" height="2"/></g>'
clock = disc(12, 12, 9) + line('M12 6.8V12l3.7 2.7') + pin(12, 12)
joystick = box(4, 16, 16, 5, 2) + line('M12 16v-5') + disc(12, 7, 4.2) + pin(12, 7)
start = shape('M6.5 5.1v13.8a1.6 1.6 0 0 0 2.42 1.37l11.5-6.9a1.6 1.6 0 0 0 0-2.74L8.92 3.73A1.6 1.6 0 0 0 6.5 5.1z'
              ) + pin(11.9, 12)
piece = shape('M5 4h9a2 2 0 0 1 2 2v3a3 3 0 0 1 0 6v3a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2v-3a3 3 0 0 0 0-6V6a2 2 0 0 1 2-2z')
pencil = shape('M11.5 21.8l.9-4 6.3-6.3 3.1 3.1-6.3 6.3z', SUN) + pin(20.2, 13.1)
own = piece + pencil


def letter(x):
    return box(x, 6.5, 13, 11, 2.5) + line(f'M{x + 1} 8l5.5 4.3L{x + 12} 8') + pin(x + 6.5, 13)


loop = spot(12, 12.5, 8.5) + line(turn(12, 12.5, 8.5, -12, 62)) + pin(20.3, 14.3)

# Most names are those of blocks.
INSTRUCTIONS = {
    'Start': start,
    'StartOnTrue': eye,
    'WaitForTime': clock,
    'WaitForTrue': shape('M3 3h9v3.7c0 2.3-3 3.8-3 5.3s3 3 3 5.3V21H3v-3.7c0-2.3 3-3.8 3-5.3S3 9 3 6.7z') +
    pin(7.5, 17.8, 1.8) + question(18.2, 11.3),
    'CountLoop': loop,
    'WhileLoop': loop + question(11.3, 13.2),
    'LoopForever': shape('M12 12c-1.9-2.9-3.6-4.5-5.7-4.5a4.5 4.5 0 0 0 0 9c2.1 0 3.8-1.6 5.7-4.5s3.6-4.5 5.7-4.5'
                         'a4.5 4.5 0 0 1 0 9c-2.1 0-3.8-1.6-5.7-4.5z') + pin(12, 12),
    'IfSwitch': line('M2.5 12H8c3.6 0 3.4-6 7-6h6M8 12c3.6 0 3.4 6 7 6h6'
                     'M18.6 3.2 21.4 6l-2.8 2.8M18.6 15.2l2.8 2.8-2.8 2.8') + pin(7.6, 12, 2.3),
    'ForkJoin': line('M2.5 12H5c3 0 2.5-6.5 5.5-6.5h2c3 0 2.5 6.5 5.5 6.5h3.5'
                     'M5 12c3 0 2.5 6.5 5.5 6.5h2c3 0 2.5-6.5 5.5-6.5M18.7 9.2l2.8 2.8-2.8 2.8') + pin(5.2, 12, 2.3),
    'InterruptOthers': line('M3 12h18M17.5 8.5 21 12l-3.5 3.5') +
    line('M2.5 4.5h6M12 3l3 3M15 3l-3 3M2.5 19.5h6M12 18l3 3M15 18l-3 3') + pin(4, 12, 2.2),
    'End': octagon(12, 12, 9) + line('M8 12h8') + pin(12, 12),
    'StartOnEdge': line('M2.8 18.5H12v-13h9.2') + pin(12, 12, 2.4),
    'EventStart': line('M3 8.5 6.5 12 3 15.5') + letter(8.5),
    'EventTrigger': letter(2.5) + line('M17.8 8.5l3.5 3.5-3.5 3.5'),
    'MotorPower': motor,
    'MotorFloat': motor + f'<path stroke="{PAPER}" stroke-width="4" d="M2.8 4.6 18.2 22"/>' +
    line('M2.8 4.6 18.2 22') + pin(12, 15),
    'MotorBrake': line('M17 12v9') + octagon(17, 7.5, 5.2) + line('M15.3 7.5h3.4') + motor_at(7.2, 15.8, 5.2),
    'TachoMotorSpeed': speed,
    'TachoMotorSpeedDuration': marked(speed, TIME),
    'TachoMotorSpeedDegrees': angle + line(turn(3.5, 19.5, 11.2, 52, 17, 3.4)),
    'TachoMotorSpeedPosition': motor_at(8.2, 16.2, 4.8) + line(turn(8.2, 16.2, 9, 138, 68, 3.4) + 'M17 21V3') +
    shape('M17 3l5 3.2-5 3.2z', INK),
    'TachoMotorPresetPosition': line('M7 12V3') + shape('M7 3h15l-2.5 4.5L22 12H7z') +
    line('M13.2 5.6c1.8 0 1.8 3.8 0 3.8s-1.8-3.8 0-3.8z') + motor_at(7, 16.8, 4.5),
    'TachoMotorHold': motor_at(9.2, 9.2, 6.7) + line('M14.7 14.5v-1.7a2.6 2.6 0 0 1 5.2 0v1.7') +
    box(12.9, 14.5, 8.8, 6.8, 1.5, INK),
    'TachoMotorMaxPower': motor_at(6.8, 16.2, 4.8) + line('M14 21v-2M17.5 21v-5M21 21v-8.5M12.5 7.5H22'),
    'TachoMotorAccelerationTime': marked(motor, FASTER),
    'TachoMotorDecelerationTime': marked(motor, SLOWER),
    'SynchroMotorPower': pair + line(turn(12, 14.5, 9.5, 145, 45, 3.6)),
    'SynchroTachoMotorSpeed': pair + ahead,
    'SynchroTachoMotorSpeedDuration': marked(pair_above + line('M3 18.5h8M8 15.5l3 3-3 3'), TIME),
    'SynchroTachoMotorSpeedPosition': pair_above + this_far,
    'SynchroTachoMotorSpeedSteering': steer,
    'SynchroTachoMotorSpeedSteeringDuration': marked(steer, TIME),
    'SynchroTachoMotorSpeedSteeringPosition': steer_above + this_far,
    'DrivebaseTiltConfigureOrientationAddressablePort': marked(tilt, ZERO),
    'PlaySoundWithoutEffects': sound,
    'SetHubLightIndexColorAddressablePort': shining_hub +
    ray('M6 8.5 3.8 6', RED) + ray('M12 7.5v-4', SUN) + ray('M18 8.5 20.2 6', LEAF),
    'SetHubLightRGBColorAddressablePort': shining_hub + mixed,
    'LightPercentage': shape('M9.9 16.6a5 5 0 1 1 4.2 0v3.6a.8.8 0 0 1-.8.8h-2.6a.8.8 0 0 1-.8-.8z') + pin(12, 12) +
    line('M12 2.5v1.3M2.8 12h1.3M19.9 12h1.3M5.4 5.4l.9.9M18.6 5.4l-.9.9'),
    'GantrixDistanceSensorLightPercentage': f'<g transform="translate(0 5.75)">{sensor}</g>' +
    ray('M5 5 3.4 3.4M19 5l1.6-1.6M5 19l-1.6 1.6M19 19l1.6 1.6', SUN),
    'GlintSensorSetColorAddressablePort': sensor +
    ''.join(f'<path fill="{color}" stroke="none" d="{d}"/>' for color, d in
            ((RED, 'M6 12h4L8.2 21.5H2z'), (SUN, 'M10 12h4l1.8 9.5H8.2z'), (LEAF, 'M14 12h4l4 9.5h-6.2z'))),
    'SendIRMessage': box(7, 10, 10, 11.5, 2.5) + line('M8.8 6.6a4.6 4.6 0 0 1 6.4 0M5.8 3.6a8.8 8.8 0 0 1 12.4 0') +
    dot(12, 18) + pin(12, 13.8),
    'SetColorAndDistanceSensorMode': sensor + spot(4.5, 14.5, 2.3, RED) + spot(4.5, 20, 2.3, LEAF) +
    spot(9, 17.25, 2.3, SUN) + line('M17.5 13.5v8M15 15.7l2.5-2.5 2.5 2.5M15 19.3l2.5 2.5 2.5-2.5'),
    'LocalVariableStore': own_number + put,
    'GlobalVariableStore': shared_number + put,
    'SendWidgetEvent': shape('M3 17.5a9 9 0 0 1 18 0z') + line('M12 15.5l3.4-4.6') + pin(12, 15.7),
    'CompositeBlockDefaultIcon': piece + pin(17.8, 12),
    'TimerPreset': marked(clock, ZERO),
    'TimerReset': marked(clock, AGAIN),
    'TimerStop': marked(clock, STOP),
    'PortWithIOTypeAddressablePort': ports,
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
    'TachoMotorGetPosition': angle + question(14.6, 12),
    'ColorSensor': colors,
    'GlintReflectionSensorAddressablePort': line('M4.5 3.5 12 15l7.5-11.5M14.7 4.2l4.8-.7 1 4.6M3 20.5h18') +
    pin(12, 15.2, 2.2),
    'DistanceSensorAddressablePort': box(2.5, 3, 6.5, 9.5, 2.5) + pin(5.75, 7.75, 1.9) +
    line('M12 5.5a4 4 0 0 1 0 4.5M15.3 3.8a8 8 0 0 1 0 7.9M20.7 2.5v10.7'
         'M3 18.5h18M6 15.8l-3 2.7 3 2.7M18 15.8l3 2.7-3 2.7'),
    'GenericDistanceSensor': distance,
    'SensorIsReporting': marked(distance, 'M-2 .1l1.4 1.5L2-1.5'),
    'OrientationAngle': tilt,
    'DrivebaseTiltGetOrientationAddressablePort': f'<g transform="rotate(-25 12 12)">{hub}</g>',
    'DrivebaseTiltGetAngleXAddressablePort': marked(tilt, SIDEWAYS),
    'DrivebaseTiltGetAngleYAddressablePort': marked(tilt, UPWARDS),
    'TiltSensorXAddressablePort': sideways + line('M7.5 16.5C4.5 17.5 5 20.5 2 20.5') +
    f'<g transform="rotate(-18 13 14)">{box(7.5, 9.5, 11, 9.5, 2.5)}</g>' + pin(13, 14.25),
    'TiltSensorYAddressablePort': forwards + line('M5 15.5c-2.5.5-1 4.5-3 5') + shape('M7.5 6.5h6l2.5 11H5z') +
    pin(10.5, 12.5),
    'Accelerometer': box(7.5, 7.5, 9, 9, 2) + line('M2.8 9.5v5M21.2 9.5v5') + pin(12, 12),
    'AccelerometerX': line('M3.5 10.5a9.5 9.5 0 0 1 5-6.3M2.6 7.3l.8 3.5 3.3-1.2M20.5 10.5a9.5 9.5 0 0 0-3-5.2'
                           'M21.4 7.3l-.8 3.5-3.3-1.2') +
    f'<g transform="rotate(-18 12 14)">{box(7.3, 6.3, 9.4, 16, 2.2)}'
    f'<path fill="{MAT}" stroke="none" d="M9.5 8.8h5v8.6h-5z"/>{pin(12, 19.5, 1.2)}</g>',
    'AccelerometerY': forwards + shape('M4.5 3.5H14l2.5 17H2z') +
    f'<path fill="{MAT}" stroke="none" d="M6.3 6h5.9l1.4 9.2H5z"/>' + pin(9.2, 18, 1.2),
    'ForceSensor': line('M12 2.8V11M8.3 7.6 12 11.3l3.7-3.7') + box(3, 14.5, 18, 6.5, 2) + pin(12, 17.75),
    'MicrophoneLevel': box(8.5, 2.5, 7, 12, 3.5) + line('M4.8 11.3a7.2 7.2 0 0 0 14.4 0M12 18.5v2.8') + pin(12, 6.6),
    'LocalVariableFetch': own_number + take,
    'GlobalVariableFetch': shared_number + take,
    'AdvancedMath': line('M3 13.5 6 12l4.5 8.5L14.5 4H21') + pin(17.3, 13, 2.4),
    'VoxaDeviceAddressAndPortSelection': ports,
    'ReceiveWidgetEvent': joystick,
    'SliderInput': line('M2.8 12h18.4') + disc(9, 12, 5) + pin(9, 12),
    'Negate': line('M4 8h16M16.5 4.5 20 8l-3.5 3.5M20 16H4M7.5 12.5 4 16l3.5 3.5') + pin(4.2, 8),
    'IfNumber': line('M2.5 12H8c3.6 0 3.4-6 7-6h2.5M8 12c3.6 0 3.4 6 7 6h2.5') + disc(19, 6, 2.5) + disc(19, 18, 2.5) +
    pin(7.6, 12, 2.3),
    'ButtonInput': line(TOUCH) + shape(HAND) + pin(10.7, 7.5, 1.7),
    'Parameter-B1': parameter('M10.4 11.8l2.2-1.65v7.5'),
    'Parameter-B2': parameter('M9.7 12.3a2.3 2.2 0 0 1 4.6 0c0 1.5-1.3 2.5-4.6 5.35h4.8'),
    'Parameter-B3': parameter('M9.9 10.15h4.2l-2.5 2.95a2.3 2.3 0 1 1-2.1 3.3'),
    'Parameter-B4': parameter('M13 17.65v-7.5l-3.7 5.3h5.2'),
}

checkboxes = box(1.5, 7, 10, 10, 2) + box(12.5, 7, 10, 10, 2) + line('M4.5 12.3l1.4 1.5 2.5-3') + pin(12, 12, 1.7)
two_bars = box(3.5, 3, 7, 18, 1.5) + box(14, 12, 6.5, 9, 1.5)

OPERATORS = {
    'RandomOperator': box(3.5, 3.5, 17, 17, 4) + dot(8.2, 8.2) + dot(15.8, 8.2) + dot(8.2, 15.8) + dot(15.8, 15.8) +
    pin(12, 12),
    'LessThanOperator': line('M18.5 5 7 12l11.5 7') + pin(7.2, 12, 2.4),
    'GreaterThanOperator': line('M5.5 5 17 12 5.5 19') + pin(16.8, 12, 2.4),
    'EqualOperator': line('M5 8.5h14M5 15.5h14') + pin(5, 8.5, 2.4),
    'NotEqualOperator': line('M5 8.5h14M5 15.5h14M15.5 4l-7 16') + pin(12, 12, 2.4),
    'AndOperator': checkboxes + line('M15.6 12.3l1.4 1.5 2.5-3'),
    'OrOperator': checkboxes,
    'PlusOperator': line('M12 4.5v15M4.5 12h15') + pin(12, 12, 2.4),
    'MinusOperator': line('M4.5 12h15') + pin(12, 12, 2.4),
    'MultiplyOperator': line('M6.5 6.5l11 11M17.5 6.5l-11 11') + pin(12, 12, 2.4),
    'DivisionOperator': line('M4.5 12h15') + pin(12, 5.8, 2.4) + dot(12, 18.2, 1.8),
    'Modulo': line('M2.5 9.5h12M15 15.5l3 3') + dot(8.5, 4, 1.9) + dot(8.5, 15, 1.9) + pin(20, 20, 2.6),
    'Exponent': line('M4.6 11.8a3.9 3.8 0 1 1 7 2.3l-6.8 6.4H13M15.5 3.5h4.3l-2.6 2.9a2 1.9 0 1 1-1.9 2.9') +
    pin(4.6, 11.5, 2.2),
    'Atan2': line('M19.5 18.5H5L15.5 5M13 18a9 9 0 0 0-2.6-6.2') + pin(5.2, 18.5, 2.4),
    'Max': two_bars + pin(7, 7.3),
    'Min': two_bars + pin(17.25, 16.5),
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
