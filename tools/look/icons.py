"""The icons on blocks, on a grid of 24 x 24 with lines of 2.

Closed shapes are white, lines ink, and one coral pin sits at what turns or moves. Blocks show them at 0.4274 of their
size: 216 on instructions, 144 on values and 108 between the inputs of operators.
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
    """An arrow clockwise about a point; the angles count from the right, up."""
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


def parameter(digit):
    """A value with its knob."""
    return shape('M5 6.8h4.3a2.9 2.9 0 0 1 5.4 0H19a2.5 2.5 0 0 1 2.5 2.5v8.5a2.5 2.5 0 0 1-2.5 2.5H5a2.5 2.5 0 0 1'
                 '-2.5-2.5V9.3A2.5 2.5 0 0 1 5 6.8z') + line(digit) + pin(12, 5.5, 1.8)


motor = disc(12, 15, 5.8) + line('M12 15v-2.6' + turn(12, 15, 10.6, 168, 22, 3.6)) + pin(12, 15)
distance = box(2.5, 6, 8, 12, 2.5) + line('M14.3 9a5 5 0 0 1 0 6M18 6a10 10 0 0 1 0 12') + pin(6.5, 12)
sound = shape('M2.8 9.3v5.4h3.6L12 19.3V4.7L6.4 9.3z') + line('M15.4 9a4.3 4.3 0 0 1 0 6M18.4 6a8.7 8.7 0 0 1 0 12') + \
    pin(8.3, 12)
calculate = line('M5 7.5h6M8 4.5v6M14 7.5h6M5.5 14l5 5M10.5 14l-5 5') + pin(17, 16.5, 2.4)
clock = disc(12, 12, 9) + line('M12 6.8V12l3.7 2.7') + pin(12, 12)
joystick = box(4, 16, 16, 5, 2) + line('M12 16v-5') + disc(12, 7, 4.2) + pin(12, 7)
start = shape('M6.5 5.1v13.8a1.6 1.6 0 0 0 2.42 1.37l11.5-6.9a1.6 1.6 0 0 0 0-2.74L8.92 3.73A1.6 1.6 0 0 0 6.5 5.1z'
              ) + pin(11.9, 12)
own = shape('M5.5 3.5h10A2.5 2.5 0 0 1 18 6v3.2a3 3 0 0 1 0 5.6V18a2.5 2.5 0 0 1-2.5 2.5h-10A2.5 2.5 0 0 1 3 18V6'
            'a2.5 2.5 0 0 1 2.5-2.5z') + pin(18.2, 12)

# By the names of blocks.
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
    'MotorPower': motor,
    'MotorBrake': disc(12, 12, 5.5) + line('M4.8 5.2a10 10 0 0 0 0 13.6M19.2 5.2a10 10 0 0 1 0 13.6') + pin(12, 12),
    'TachoMotorSpeedDegrees': f'<path fill="{PAPER}" stroke="none" d="M3.5 19.5 12.5 4A17.5 17.5 0 0 1 21 19.5z"/>' +
    line('M21 19.5H3.5L12.5 4' + turn(3.5, 19.5, 11.2, 52, 17, 3.4)) + pin(3.7, 19.5, 2.2),
    'TachoMotorSpeedPosition': disc(12, 13, 8) + line('M12 13l4-4.5M19.8 4.8l1-1.1') + pin(12, 13),
    'SynchroTachoMotorSpeed': line('M6 14.5h12') + disc(5.5, 14.5, 4) + disc(18.5, 14.5, 4) +
    line('M5 5.5h13.5M15.5 2.5l3 3-3 3') + pin(12, 14.5),
    'SynchroTachoMotorSpeedSteering': disc(12, 12, 9) +
    line('M3.3 10.2c2.7 1.2 5.5 1.8 8.7 1.8s6-.6 8.7-1.8M12 12v8.8') + pin(12, 12),
    'PlaySoundWithoutEffects': sound,
    'SetHubLightIndexColorAddressablePort': shape('M9 16.8a7 7 0 1 1 6 0V20a1 1 0 0 1-1 1h-4a1 1 0 0 1-1-1z') +
    line('M9.3 17.6h5.4') + pin(12, 10.4),
    'LocalVariableStore': shape('M3.5 11.5V18a3 3 0 0 0 3 3h11a3 3 0 0 0 3-3v-6.5') +
    line('M8.4 12 12 15.6l3.6-3.6M12 8.5v6.8') + pin(12, 4.4, 2.2),
    'SendWidgetEvent': shape('M3 17.5a9 9 0 0 1 18 0z') + line('M12 15.5l3.4-4.6') + pin(12, 15.7),
    'CompositeBlockDefaultIcon': own,
    'Comment': line('M4.5 6.5h15M4.5 12h15M4.5 17.5h7') + pin(16.5, 17.5),
}

VALUES = {
    'TimerRead': clock,
    'ColorSensor': shape('M12 2.8c3.6 4.3 6.5 7.6 6.5 11.2a6.5 6.5 0 0 1-13 0c0-3.6 2.9-6.9 6.5-11.2z') + pin(12, 14.2),
    'GenericDistanceSensor': distance,
    'OrientationAngle': shape('M12 11.5 7.5 20h9z') + line('M3 14.8 21 7.2') + pin(12, 11),
    'ForceSensor': line('M12 2.8V11M8.3 7.6 12 11.3l3.7-3.7') + box(3, 14.5, 18, 6.5, 2) + pin(12, 17.75),
    'MicrophoneLevel': box(8.5, 2.5, 7, 12, 3.5) + line('M4.8 11.3a7.2 7.2 0 0 0 14.4 0M12 18.5v2.8') + pin(12, 6.6),
    'ReceiveWidgetEvent': joystick,
    'SliderInput': line('M2.8 12h18.4') + disc(9, 12, 5) + pin(9, 12),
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
    'Max': line('M5 4.5h14M12 20V9.5M7.5 13.5 12 9l4.5 4.5') + pin(12, 19.5, 2.4),
    'Min': line('M5 19.5h14M12 4v10.5M7.5 10.5 12 15l4.5-4.5') + pin(12, 4.5, 2.4),
}

# For blocks without an icon of their own, by their category.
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
