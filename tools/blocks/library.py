#!/usr/bin/env python3
"""Writes the ready-made blocks to assets/QBE/BlockLibrary. Run it, then review the changes with `git diff`.

Each block is defined by the blocks inside it, in the notation of `notation.py`. N1 is the value of the first input if
that is a number, B1 if it is a boolean.
"""

import json
import pathlib

from notation import user_made, without_turns

ASSETS = pathlib.Path(__file__).resolve().parents[2] / 'assets/QBE'
ROOT = ASSETS / 'BlockLibrary'
# Each block has the icon of the same name in the icon library.
ICONS = {icon.stem: f'/{icon.parent.name}/{icon.stem}' for icon in ASSETS.glob('IconLibrary/*/*.svg')}

# The inputs of blocks: flavour, initial value, minimum and maximum.
PORT = ('HubPort', 0, 0, 3)
HUB = ('HubPort', -1, -1, -1)
PORT_OR_HUB = ('HubPort', 0, -1, 3)
POWER = ('Power', 50)
STEERING = ('Steering', 0)
COLOR = ('GlintColorIn', 9)
DISTANCE = ('Plain', 10, 0, None)
ORIENTATION = ('HubTiltOrientation', 1)
BUTTON = ('ButtonSensor', 1)
CHOICE = ('SmallInteger', 1, 1, 4)
SOUND = ('SoundID', 100)
CHANNEL = ('Plain', 0, 0, None)  # with a maximum, the app would offer a slider, too fine for a hundred channels
VALUE = ('Plain', 0)
AXIS = ('DimensionArrow', 0)


def measures(kind, condition):
    """Returns a condition that is only true if the sensor reports. Otherwise, it reads 0, or what it saw long ago."""
    return f'false:AndOperator(false:SensorIsReporting(0:N1, {kind}), false:{condition})'


SEES_COLOR = measures(0, 'EqualOperator(0:ColorSensor(0:N1), 0:N2)')
# A sensor may report a negative distance while it sees nothing. This must not count as near.
IS_NEAR = measures(1, 'AndOperator(false:GreaterThanOperator(0:GenericDistanceSensor(0:N1), -1), '
                      'false:LessThanOperator(0:GenericDistanceSensor(0:N1), 0:N2))')
IS_TILTED = measures(2, 'EqualOperator(0:DrivebaseTiltGetOrientationAddressablePort(-1:N1), 0:N2)')
JOYSTICK = '0:ReceiveVector2FloatEvent(0:N1, 0), 0:ReceiveVector2FloatEvent(0:N1, 1)'


def sounds(*firsts):
    """Each sound has four variants. After the fourth comes the first again, for dice and counters.

    0 is silent, so that a button or a slider in this input is only heard while somebody uses it."""
    choice = '0:Modulo(0:MinusOperator(0:N1, 1), 4)'
    return 'Start ' + ' '.join(f'PlaySoundWithEffects(0:PlusOperator({choice}, {first}))' for first in firsts)


# Each folder has a color and blocks. Each block: name, displayed name, inputs, and the blocks inside it. "=" marks a
# reporter, whose type and flavour stand at the end.
BLOCKS = [
    ('Generic/Motors', 'Motor', [
        # These blocks run forever, so that the motor follows a reporter that is plugged in.
        ('MotorStreamPower', 'Drive with', [PORT, POWER], 'Start LoopForever[MotorPower(0:N1, 0:N2) WaitForTime(0.05)]'),
        ('MotorStreamServoSteering', 'Steer with', [PORT, STEERING],
         # Corrects the motor's position only once, after a new hub has had time to report it. Another correction while
         # the motor moves would shift its zero position.
         f'Start WaitForTime(0.5) {without_turns("0:N1", -180, 180)} LoopForever['
         'TachoMotorAdvancedSpeedPosition(0:N1, 100, 0:MultiplyOperator(0:N2, 0.9), 2, false) WaitForTime(0.05)]'),
    ]),
    ('Generic/Trigger', 'Sensor', [
        ('TriggerOnColor', 'When it sees', [PORT_OR_HUB, COLOR], f'StartOnTrue({SEES_COLOR})'),
        ('TriggerOnDistanceLessThan', 'When it is near', [PORT, DISTANCE], f'StartOnTrue({IS_NEAR})'),
        ('TriggerOnOrientation', 'When it is tilted', [HUB, ORIENTATION], f'StartOnTrue({IS_TILTED})'),
    ]),
    ('Generic/Wait', 'Sensor', [
        ('WaitForColor', 'Wait for a colour', [PORT_OR_HUB, COLOR], f'Start WaitForTrue({SEES_COLOR})'),
        ('WaitForDistanceLessThan', 'Wait until it is near', [PORT, DISTANCE], f'Start WaitForTrue({IS_NEAR})'),
        ('WaitForOrientation', 'Wait until it is tilted', [HUB, ORIENTATION], f'Start WaitForTrue({IS_TILTED})'),
    ]),
    ('Generic/Hub66', 'Sensor', [
        ('Button', 'Remote control button', [PORT_OR_HUB, BUTTON], '=EqualOperator(0:ButtonSensor(0:N1), 0:N2) Bool'),
    ]),
    ('FreePlay/Sounds', 'Sound', [
        ('0100-InTheHouse', 'In the house', [CHOICE], sounds(100)),
        ('1100-TrainHorns', 'Train horn', [CHOICE], sounds(1100)),
        ('1140-1150-1160-TrainDriving', 'Train ride', [CHOICE], sounds(1140, 1150, 1160)),
        ('1200-CarDriving', 'Car', [CHOICE], sounds(1200)),
        ('1500-AirplanFlying', 'Airplane', [CHOICE], sounds(1500)),
        ('2100-Dog', 'Dog', [CHOICE], sounds(2100)),
        ('2200-Cat', 'Cat', [CHOICE], sounds(2200)),
        ('3100-Fart', 'Fart', [CHOICE], sounds(3100)),
        ('3300-ComicHorns', 'Comic horn', [CHOICE], sounds(3300)),
        ('3600-Chering', 'Cheering', [CHOICE], sounds(3600)),
        ('4000-RobotSFX', 'Robot', [CHOICE], sounds(4000)),
        ('5200-Shooting', 'Shooting', [CHOICE], sounds(5200)),
        ('GenericSound', 'Any sound', [SOUND], 'Start PlaySoundWithEffects(0:N1)'),
    ]),
    ('CustomController', 'Widget', [
        ('ButtonReporter', 'Button', [CHANNEL], '=ReceiveBooleanEvent(0:N1) Bool'),
        ('ToggleReporter', 'Toggle', [CHANNEL], '=ReceiveBooleanEvent(0:N1) Bool'),
        ('MultibuttonReporter', 'Up and down buttons', [CHANNEL], '=ReceiveFloatEvent(0:N1) Dec'),
        ('DisplayInstruction', 'Show', [CHANNEL, VALUE], 'Start SendFloatEvent(0:N1, 0:N2)'),
        ('JoystickReporter', 'Joystick', [CHANNEL, AXIS],
         '=ReceiveVector2FloatEvent(0:N1, 0:N2) Dec SignedPercentage'),
        ('SliderReporter', 'Slider', [CHANNEL], '=ReceiveFloatEvent(0:N1) Dec'),
        ('JoystickSpeedReporter', 'Joystick speed', [CHANNEL], f'=SpeedAndSteeringConverter({JOYSTICK}, 0) Dec Speed'),
        ('JoystickSteeringReporter', 'Joystick steering', [CHANNEL],
         f'=SpeedAndSteeringConverter({JOYSTICK}, 1) Dec Steering'),
    ]),
]


for folder, color, blocks in BLOCKS:
    for order, (name, text, takes, inside) in enumerate(blocks):
        path = ROOT / folder / name
        path.mkdir(parents=True, exist_ok=True)
        (path / 'compositeBlock.json').write_text(json.dumps(
            user_made(order, color, text, ICONS[name], takes, inside), indent=2))
