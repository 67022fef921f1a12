"""Draws the icon library, and the pictures of the packaged sounds.

Icons have the grid and the lines of `icons.py`, because blocks show them, too. Animals, vehicles and the like have some
of the blocks' colours. The pictures of sounds and categories are larger and have finer lines. For new sounds,
run `tools/sounds/sounds.py` first.
"""

import json
import math

from icons import INSTRUCTIONS, LEAF, RED, SEA, VALUES, box, disc, dot, eye, line, marked, pin, shape, spot, \
    steer_above, turn, write_icon
from pictures import ASSETS, BLUE, GREEN, OLIVE, ORANGE, PAPER, PIN, PINK, YELLOW

GO = '#00A845'


def plain(d, fill=PAPER):
    return f'<path fill="{fill}" stroke="none" d="{d}"/>'


def fine(d):
    return f'<path stroke-width="1.5" d="{d}"/>'


def smile(x, y, width, depth):
    return fine(f'M{x - width} {y}q{width} {depth} {2 * width} 0')


def eyes(y, left, right, r=1.25):
    return dot(left, y, r) + dot(right, y, r)


def wheel(x, y=17, r=3, hub=1.3):
    return disc(x, y, r) + pin(x, y, hub)


def turned(angle, x, y, icon):
    return f'<g transform="rotate({angle} {x} {y})">{icon}</g>'


def mirrored(icon):
    return f'<g transform="matrix(-1 0 0 1 24 0)">{icon}</g>'


def curls(x, y, r, count):
    """A ring of round bumps, such as a mane."""
    points = [(x + r * math.sin(2 * math.pi * i / count), y - r * math.cos(2 * math.pi * i / count))
              for i in range(count + 1)]
    bump = 1.08 * r * math.sin(math.pi / count)
    return f'M{x} {y - r}' + ''.join(f'A{bump:.2f} {bump:.2f} 0 0 1 {px:.2f} {py:.2f}' for px, py in points[1:]) + 'z'


def star(x, y, outer, inner):
    points = [(r, math.radians(36 * i - 90)) for i, r in enumerate([outer, inner] * 5)]
    return 'M' + 'L'.join(f'{x + r * math.cos(angle):.2f} {y + r * math.sin(angle):.2f}' for r, angle in points) + 'z'


cat = shape('M4.3 3l4.5 2.9a11 11 0 0 1 6.4 0L19.7 3c.9 2.9 1.3 6 1.3 8.7 0 5.8-3.7 9.3-9 9.3s-9-3.5-9-9.3'
            'C3 9 3.4 5.9 4.3 3z', YELLOW) + eyes(11.3, 8, 16) + \
    fine('M12 15.5c-.2 1.8-2.5 2.4-3.5.8M12 15.5c.2 1.8 2.5 2.4 3.5.8') + pin(12, 14.3, 1.7)
dog_ear = shape('M7.5 4C4.5 3.7 2.7 7.5 3 12.3c.2 2.9 3.4 2.8 3.9 0 .3-3 .8-5.5.6-8.3z', ORANGE)
dog = shape('M12 3.5c5 0 7.8 3.4 7.8 8.3 0 5.5-3 9.2-7.8 9.2s-7.8-3.7-7.8-9.2C4.2 6.9 7 3.5 12 3.5z') + dog_ear + \
    mirrored(dog_ear) + eyes(10.7, 9.8, 14.2) + smile(12, 16.7, 2.7, 2.4) + pin(12, 14, 1.8)
sheep_ear = shape('M7.8 10.5c-1.6-1.8-4-1.6-4.8-.2.7 2 3 2.8 5 1.9z', PINK)
elephant_ear = shape('M7.5 5.5C4.5 4.8 2.8 7 3 10.5c.2 3 1.8 4.8 4.7 4.3z', PINK)
pig_ear = shape('M4.3 3.5l5.2 1.7-4 4.5z', PINK)

ANIMALS = {
    '2100-Dog': dog,
    '2200-Cat': cat,
    'Bear': disc(5.8, 6.5, 2.8, ORANGE) + disc(18.2, 6.5, 2.8, ORANGE) + disc(12, 12.8, 8.2, ORANGE) +
    plain('M7.8 16a4.2 3.3 0 0 1 8.4 0 4.2 3.3 0 0 1-8.4 0z') + eyes(10.8, 8.6, 15.4) + fine('M12 15v2.3') +
    pin(12, 14.5, 1.7),
    'Lion': shape(curls(12, 12, 8.2, 9), ORANGE) + spot(12, 12.3, 5.8, YELLOW) + eyes(10.8, 9.6, 14.4) +
    smile(12, 15.5, 2.1, 1.7) + pin(12, 13.5, 1.6),
    'Elephant': elephant_ear + mirrored(elephant_ear) +
    shape('M12 4c3.9 0 6 2.4 6 6 0 3-1.3 4.9-3.3 5.6V19a2 2 0 0 1-2 2h-1.4a2 2 0 0 1-2-2v-3.4C7.3 14.9 6 13 6 10'
          'c0-3.6 2.1-6 6-6z', BLUE) + eyes(9.8, 9.3, 14.7) + pin(12, 13, 1.6),
    'Monkey': disc(4.9, 12.5, 2.2, ORANGE) + disc(19.1, 12.5, 2.2, ORANGE) + disc(12, 12, 8, ORANGE) +
    plain('M12 8.2c1.9-2 5.8-.8 5.5 2.8-.1 1.2-.6 1.8-.6 2.7 0 2.7-2.2 4.3-4.9 4.3s-4.9-1.6-4.9-4.3'
          'c0-.9-.5-1.5-.6-2.7-.3-3.6 3.6-4.8 5.5-2.8z') + eyes(10.8, 9.5, 14.5) + smile(12, 15.2, 2.3, 1.8) +
    pin(12, 13.3, 1.4),
    'Chick': line('M12 4.5c-1.2-.8-1.2-2 0-2') + disc(12, 12.5, 8.5, YELLOW) + eyes(10.3, 8, 16) +
    shape('M12 12.2c2.6 0 4.7 1.3 4.7 2.7s-2.1 2.6-4.7 2.6-4.7-1.2-4.7-2.6 2.1-2.7 4.7-2.7z', ORANGE) +
    pin(12, 12.3, 1.5),
    'Rooster': shape('M7.3 8.5C5.3 5.3 7.6 3 9.6 4.3c.6-1.9 4.2-1.9 4.8 0 2-1.3 4.3 1 2.3 4.2z', PIN) +
    disc(12, 13.8, 7.2) + eyes(11.6, 8.4, 15.6) + f'<path stroke-width="1.5" fill="{YELLOW}" d="M9 13.6h6L12 18z"/>',
    'Owl': shape('M4.2 3.2c2.4 1.7 5 2.2 7.8 2.2s5.4-.5 7.8-2.2c.9 2.7 1.2 5.6 1.2 8.5 0 5.9-3.7 9.3-9 9.3s-9-3.4-9-9.3'
                 'c0-2.9.3-5.8 1.2-8.5z', OLIVE) + spot(8.2, 11.3, 3.5) + spot(15.8, 11.3, 3.5) +
    eyes(11.3, 8.6, 15.4, 1.6) + pin(12, 15.6, 1.8),
    'Frog': shape('M3 14.3c0-2 .5-3.4 1.5-4.6a3.7 3.7 0 1 1 5.9-3.1c1-.1 2.2-.1 3.2 0a3.7 3.7 0 1 1 5.9 3.1'
                  'c1 1.2 1.5 2.6 1.5 4.6 0 4.2-3.4 6.2-9 6.2s-9-2-9-6.2z', GREEN) + eyes(7, 6.8, 17.2) +
    smile(12, 15.5, 5.2, 3.5) + pin(12, 12.2, 1.6),
    'Pig': pig_ear + mirrored(pig_ear) + disc(12, 12.8, 8.2, PINK) + eyes(10.3, 8.3, 15.7) +
    plain('M8.6 15a3.4 2.6 0 0 1 6.8 0 3.4 2.6 0 0 1-6.8 0z', PIN) + eyes(15, 10.8, 13.2, .7),
    'Sheep': shape(curls(12, 9.8, 6.8, 8)) + sheep_ear + mirrored(sheep_ear) +
    shape('M12 8c3.2 0 4.6 1.9 4.6 4.6 0 4-1.6 8.4-4.6 8.4s-4.6-4.4-4.6-8.4C7.4 9.9 8.8 8 12 8z', PINK) +
    eyes(12.5, 10, 14) + pin(12, 16.8, 1.6),
}

car = shape('M4.5 17A1.5 1.5 0 0 1 3 15.5V13a2.5 2.5 0 0 1 2.5-2.5h1.3l2-4.1A2.5 2.5 0 0 1 11 5h3.2'
            'a2.5 2.5 0 0 1 2.2 1.3l2.3 4.2A2.5 2.5 0 0 1 21 13v2.5a1.5 1.5 0 0 1-1.5 1.5z', YELLOW) + \
    plain('M9 10.7l1.5-3.2h3.8l1.8 3.2z') + wheel(7.5) + wheel(16.5)
train = box(9, 9.5, 11.5, 7, 2, YELLOW) + shape('M4 16.5V5h7v11.5z', ORANGE) + line('M3 5h9M16.5 9V5.5M15 5h3') + \
    plain('M6 7.5h3v3H6z') + wheel(7.5, 17.3) + wheel(16.3, 17.3)
tram = box(7, 3, 10, 14.5, 3.5, GREEN) + \
    plain('M9 10V6.5A1.5 1.5 0 0 1 10.5 5h3A1.5 1.5 0 0 1 15 6.5V10z') + \
    line('M7 10.8h10M9.5 17.5l-2 3.3M14.5 17.5l2 3.3M3.7 7.5a8 8 0 0 0 0 6.5M20.3 7.5a8 8 0 0 1 0 6.5') + \
    pin(12, 14.2, 1.7)
plane = shape('M3.2 5h2.7l2.8 4.2h7.6a3.7 3.7 0 0 1 0 7.4H9.2a5 5 0 0 1-4.5-3z') + \
    shape('M10.5 12.7h4.8l-3.2 7H8.5z', YELLOW) + line('M20.7 8.3v9.2') + pin(20.3, 12.9, 1.9)

VEHICLES = {
    '1200-CarDriving': car,
    '1140-1150-1160-TrainDriving': train,
    '1100-TrainHorns': tram,
    '1500-AirplanFlying': plane,
    'Helicopter': shape('M3.5 9l4.8 1.2C9.3 8.8 10.8 8 12.8 8c4.2 0 7.2 2.7 7.2 5.7a2.5 2.5 0 0 1-2.5 2.5h-6'
                        'c-2 0-3.2-.9-3.8-2.7z', GREEN) + plain('M14.5 9.2c2.3.5 3.9 2 4.3 3.9h-3.3a1 1 0 0 1-1-1z') +
    line('M12.5 4.5V8M5.5 4h14M8 20.5h11M11.5 16.5v4M16 16.5v4') + pin(12.5, 4, 1.8),
    'Rocket': shape('M8 11.5L4.3 15v4L8 17M16 11.5l3.7 3.5v4L16 17', ORANGE) +
    shape('M12 2.8c2.7 2.3 4.3 5.4 4.3 9 0 2-.4 3.7-1 5.2H8.7c-.6-1.5-1-3.2-1-5.2 0-3.6 1.6-6.7 4.3-9z') +
    pin(12, 10.3) + line('M12 20v1'),
    'Truck': box(3, 4.5, 10.5, 12, 1.5, ORANGE) +
    shape('M13.5 8.5h3.4a1.5 1.5 0 0 1 1.2.6l2.5 3.4a2 2 0 0 1 .4 1.2v2.8h-7.5z') + wheel(7.3) + wheel(16.8),
    'Tractor': shape('M9 12V5h6.5l1.2 6H21v5h-8z', GREEN) + plain('M11 7h3l.8 4H11z') +
    line('M18.5 10.5v-4M8 5h8.5') + wheel(7.8, 15.8, 4.8, 1.8) + wheel(18.2, 17.8, 2.7, 1.2),
    'Digger': box(3, 16, 12, 5, 2.5) + shape('M4.5 16v-4.5H7v-4h5.5V16z', YELLOW) + line('M12.5 11L16 4l4 5.5') +
    shape('M17.5 10l4 .5c.3 2.5-1 4.5-4 4.5z', ORANGE) + pin(16, 4.3, 1.8),
    'Crane': line('M7 21V3.5M4 21h6.5M3.5 7h17M7 3.5L17.5 7v5') + box(14.5, 13.5, 6, 6, 1, ORANGE) + pin(7, 7),
    'Boat': shape('M11.8 6.5V14H4.5z', ORANGE) + shape('M11.8 3.5L19.5 14h-7.7z') + line('M11.8 3.5v13') +
    shape('M3 17h18l-1.6 2.6a3 3 0 0 1-2.6 1.4H7.2a3 3 0 0 1-2.6-1.4z', YELLOW) + pin(11.8, 3.9, 1.8),
    'Ufo': shape('M7 10.5a5 5.5 0 0 1 10 0') +
    shape('M12 9.8c5.5 0 9 1.7 9 3.7s-3.5 3.7-9 3.7-9-1.7-9-3.7 3.5-3.7 9-3.7z', OLIVE) +
    line('M7 18.5L5.5 21M17 18.5l1.5 2.5') + pin(12, 13.5, 1.8) + eyes(13.4, 7.2, 16.8, 1),
}

house = shape('M5 11v8.5A1.5 1.5 0 0 0 6.5 21h11a1.5 1.5 0 0 0 1.5-1.5V11l-7-6.5z') + \
    line('M3 12.3l9-8.5 9 8.5') + shape('M9.5 21v-5.5h5V21', YELLOW) + pin(12, 10.7, 1.8)
cloud = shape('M9.5 8.5a4.2 4.2 0 0 1 8-.5 3.7 3.7 0 0 1 .5 7.3 3.9 3.9 0 0 1-6.5 2.5 3.6 3.6 0 0 1-4.7-5.1'
              'a3.3 3.3 0 0 1 2.7-4.2z', GREEN) + line('M3 8.5h2M3 17.5h1.2') + eyes(10.8, 11.6, 15.6) + \
    pin(13.6, 14, 1.5)
horn = shape('M12.5 10.2c3.3-.4 5.8-2 8-5.2v14c-2.2-3.2-4.7-4.8-8-5.2z', YELLOW) + line('M10 12h2.5') + \
    disc(6.7, 12, 3.8, ORANGE) + pin(6.7, 12, 1.8)
cheering = shape('M8.5 21v-4.5a3.5 3.5 0 0 1 7 0V21', GREEN) + \
    line('M8.5 16.5L4 9.5M15.5 16.5l4.5-7M4 5V4M20 5V4') + disc(12, 8, 4.3, YELLOW) + pin(12, 9.2, 1.5)
robot = line('M12 7V3.5M3 12v3.5M21 12v3.5') + box(5, 7, 14, 13.5, 3, ORANGE) + spot(9.2, 12, 1.9) + \
    spot(14.8, 12, 1.9) + eyes(12, 9.2, 14.8, .9) + line('M9.5 16.5h5') + pin(12, 3.8, 1.8)
cannon = turned(-30, 9, 14, shape('M5 10.5h10.5V17H5a3.25 3.25 0 0 1 0-6.5z', OLIVE)) + wheel(8.5, 17, 4, 1.7) + \
    dot(19.5, 5.5, 2.2)
note = line('M8 17.5v-12L19 3v12.5') + disc(5.7, 17.5, 2.7, PIN) + disc(16.7, 15.5, 2.7)

SOUNDS = {
    '0100-InTheHouse': house,
    '3100-Fart': cloud,
    '3300-ComicHorns': horn,
    '3600-Chering': cheering,
    '4000-RobotSFX': robot,
    '5200-Shooting': cannon,
    'GenericSound': INSTRUCTIONS['PlaySoundWithoutEffects'],
    'Note': note,
    'Drum': shape('M4 10.5v7c0 1.9 3.6 3.5 8 3.5s8-1.6 8-3.5v-7', ORANGE) +
    shape('M4 10.5a8 3 0 0 1 16 0 8 3 0 0 1-16 0z') + line('M4.5 3.5l6 6M19.5 3.5l-5 3.5') + pin(11, 10, 1.8),
    'Bell': shape('M5 17c1.5-1.5 2-3 2-6.5a5 5 0 0 1 10 0c0 3.5.5 5 2 6.5z', YELLOW) + line('M12 5.5V3') +
    pin(12, 19.8),
    'Guitar': line('M14 10l5.5-5.5M18 3l3 3') +
    shape('M9.5 9.5c1.7-1.7 3.5-1 4.3-.1s1.6 2.6-.1 4.3c-.9.9-.6 1.6-.8 3a4.6 4.6 0 1 1-5.9-5.9'
          'c1.4-.2 1.7-.5 2.5-1.3z', ORANGE) + pin(9.2, 14.8, 1.8),
    'Microphone': VALUES['MicrophoneLevel'],
}

colour = f'<g transform="translate(1.2 -1.5) scale(.75)">{eye}</g>' + spot(4.8, 17.5, 2.6, SEA) + \
    spot(11, 17.5, 2.6, LEAF)
distance = box(3, 3, 6, 9.5, 2.3) + line('M12.3 5.3a5 5 0 0 1 0 4.8M15.8 3.3a10 10 0 0 1 0 7.6') + pin(6, 7.75, 1.8)
tilt = shape('M8.5 9.5L5 16.5h7z') + line('M3 11.8l11-5.6') + pin(8.5, 9, 1.9)
begin = shape('M16 14.2v6.6l5-3.3z')
wait = shape('M15.8 14H21c0 2-1.4 2.5-1.4 3.5S21 19 21 21h-5.2c0-2 1.4-2.5 1.4-3.5S15.8 16 15.8 14z')
blade = shape('M12 12.8C8.3 10.5 7.7 5.3 11.5 3c4.3 1 4.7 6.5.5 9.8z', ORANGE)
slider = line('M3 19h18') + disc(15, 19, 2.7)
gear = ''.join(turned(45 * i, 12, 12, '<path stroke-width="3.4" stroke-linecap="butt" d="M12 2.3V6"/>')
               for i in range(8)) + disc(12, 12, 6.7, OLIVE) + spot(12, 12, 3.2) + pin(12, 12, 1.9)

MACHINES = {
    'MotorStreamPower': disc(12, 10.8, 4) + line(turn(12, 10.8, 8.3, 168, 20, 3.4)) + pin(12, 10.8) + slider,
    'MotorStreamServoSteering': steer_above + slider,
    'TriggerOnColor': colour + begin,
    'TriggerOnDistanceLessThan': distance + begin,
    'TriggerOnOrientation': tilt + begin,
    'Button': box(7, 7, 10, 15, 3) + line('M9 3.5a5.5 5.5 0 0 1 6 0') + eyes(15.5, 10, 14, 1) + eyes(18.8, 10, 14, 1) +
    pin(12, 11.3),
    'WaitForColor': colour + wait,
    'WaitForDistanceLessThan': distance + wait,
    'WaitForOrientation': tilt + wait,
    'Gear': gear,
    'Propeller': ''.join(turned(120 * i, 12, 12.8, blade) for i in range(3)) + pin(12, 12.8, 2.1),
    'Lamp': shape('M9 16.8a7 7 0 1 1 6 0V20a1 1 0 0 1-1 1h-4a1 1 0 0 1-1-1z', YELLOW) + line('M9.3 17.6h5.4') +
    pin(12, 10.4),
}

joystick = VALUES['ReceiveWidgetEvent']

PLAY = {
    'JoystickReporter': joystick,
    'JoystickSpeedReporter': disc(12, 12, 4.3) + line('M8.3 5.7L12 3l3.7 2.7M8.3 18.3L12 21l3.7-2.7') + pin(12, 12),
    'JoystickSteeringReporter': disc(12, 12, 4.3) + line('M5.7 8.3L3 12l2.7 3.7M18.3 8.3L21 12l-2.7 3.7') + pin(12, 12),
    'ButtonReporter': VALUES['ButtonInput'],
    'MultibuttonReporter': box(5.5, 3, 13, 18, 3) + line('M9.2 8.8L12 6l2.8 2.8M9.2 15.2L12 18l2.8-2.8') +
    pin(12, 12, 1.8),
    'ToggleReporter': box(3, 6.5, 18, 11, 5.5) + disc(15.5, 12, 5.5) + pin(15.5, 12),
    'SliderReporter': VALUES['SliderInput'],
    'DisplayInstruction': INSTRUCTIONS['SendWidgetEvent'],
    'Star': shape(star(12, 12.7, 9.6, 4.6), YELLOW) + pin(12, 12.8),
    'Heart': shape('M12 20.5C7 17 3 13.5 3 9a4.7 4.7 0 0 1 9-2 4.7 4.7 0 0 1 9 2c0 4.5-4 8-9 11.5z', PINK) +
    pin(12, 11.5),
    'Flag': shape('M6.5 4h13l-3 4.5 3 4.5h-13', ORANGE) + line('M6.5 3.5V20') + pin(6.5, 20),
    'Cup': line('M7 6H3.5c0 4 1.5 5.5 4 6M17 6h3.5c0 4-1.5 5.5-4 6M12 15v5M8 21h8') +
    shape('M7 3.5h10V10a5 5 0 0 1-10 0z', YELLOW) + pin(12, 8.8, 1.9),
}

# For the custom blocks of ready-made activities. The picker does not offer them.
door = shape('M6 21V3h12v18z') + line('M3.5 21h17') + pin(14.7, 12.5, 1.8)
PADS = {
    'ShutDoor': marked(door, 'M-2-.3h4v2.5h-4zM-1.2-.3v-1a1.2 1.2 0 0 1 2.4 0v1'),
    'FreeDoor': marked(door, 'M-2 .1l1.4 1.5L2-1.5'),
    'DoorIsOpen': line('M6 21V3h12v18M3.5 21h17') + shape('M6 3l7.5 2.5v16L6 21z', ORANGE) + pin(11, 13.5, 1.8),
    'IsNear': box(2.5, 6, 8, 12, 2.5) + line('M14.3 9a5 5 0 0 1 0 6M20 4v16') + pin(6.5, 12),
    'MustStop': colour + shape('M16 15h5v5h-5z', RED),
}

# In the order of the picker. Each category has its icons, and the picture that represents it.
CATEGORIES = {'Animals': (ANIMALS, dog), 'Vehicles': (VEHICLES, car), 'Sounds': (SOUNDS, note),
              'Machines': (MACHINES, gear), 'Play': (PLAY, joystick)}
# These icons are for reporters, which have less room.
SMALL = ['Button', 'DoorIsOpen', 'IsNear', 'MustStop', *(name for name in PLAY if name.endswith('Reporter'))]

engine = shape('M4.5 17V9.5H10V17z', ORANGE) + line('M3.3 9.3h8M15.8 11.5V9M14.3 8.7h3') + \
    box(10, 11.8, 9.8, 5.2, 1.6, YELLOW) + plain('M6 11.3h2.3v2.3H6z') + wheel(7.2, 18.3, 2.6) + wheel(15.6, 18.3, 2.6)

BANKS = {
    '0100-InTheHouse': house,
    '1100-TrainHorns': tram,
    '1140-1150-1160-TrainDriving': engine + disc(5.5, 4.7, 2.2, GO) + line('M11 4.7h8M16.5 2.5l2.6 2.2-2.6 2.2'),
    '1150-TrainRides': engine + line('M3.5 3h8M7.5 6h9'),
    '1160-TrainArrives': engine + disc(5.5, 4.7, 2.2, PIN) + line('M10.5 4.7h6M14 2.5l2.6 2.2L14 6.9M20 2.7v4'),
    '1200-CarDriving': car,
    '1500-AirplanFlying': turned(-12, 12, 12, plane),  # so that the number does not cover its pin
    '2100-Dog': dog,
    '2200-Cat': cat,
    '3100-Fart': cloud,
    '3300-ComicHorns': horn,
    '3600-Chering': cheering,
    '4000-RobotSFX': robot,
    '5200-Shooting': cannon,
}

# Marks for `marked`, centred on their disc.
DIGITS = ['M-.8-1.2l1.2-.9v4.2', 'M-1.3-.9a1.3 1.25 0 0 1 2.6 0c0 .9-.75 1.4-2.6 3h2.7',
          'M-1.2-2.1h2.4L-.2-.45a1.3 1.3 0 1 1-1.2 1.85', 'M.5 2.1v-4.2l-2.1 3h3']


def write_picture(name, icon):
    write_icon(name, 288, icon.replace('stroke-width="1.5"', 'stroke-width="1.2"'), 1.5)


def write_index(name, index):
    (ASSETS / name).write_text(json.dumps(index, indent=2) + '\n')


if __name__ == '__main__':
    for category, (icons, face) in CATEGORIES.items():
        folder = f'QBE/IconLibrary/{category}'
        write_picture(f'{folder}/category', face)
        for name, icon in icons.items():
            write_icon(f'{folder}/{name}', 144 if name in SMALL else 216, icon)
        write_index(f'{folder}/category.json', {'items': list(icons)})
    for name, icon in PADS.items():
        write_icon(f'QBE/IconLibrary/Pads/{name}', 144 if name in SMALL else 216, icon)
    write_index('QBE/IconLibrary/library.json', {'categories': list(CATEGORIES)})

    for bank, face in BANKS.items():
        folder = f'QBE/SoundLibrary/{bank}'
        write_picture(f'{folder}/category', face)
        sounds = json.loads((ASSETS / folder / 'soundbank.json').read_text())['Sounds']
        for name, digit in zip(sounds.values(), DIGITS):
            write_picture(f'{folder}/{name}', marked(face, digit))
    write_index('QBE/SoundLibrary/library.json', {'categories': list(BANKS)})

    write_icon('QBE/unknown', 216, box(3, 3, 18, 18, 4.5) +
               line('M9 9.2a3 2.9 0 1 1 4.7 2.4c-1.1.8-1.7 1.3-1.7 2.4') + pin(12, 17.3, 1.5))
