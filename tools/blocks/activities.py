#!/usr/bin/env python3
"""Writes the ready-made activities: `tools/blocks/activities.py`, then look at the changes."""

import json
import pathlib
import re
import shutil
import uuid

from notation import Reader

PROJECT = pathlib.Path(__file__).resolve().parents[2]
ROOT = PROJECT / 'assets/PredefinedActivities'
DATE = '2026-01-01T12:00:00'

# Motors are at A, B and D (0, 1, 3; A with B is 4), a colour and distance sensor at C (2).
DRIVE, STEER = '/Generic/Motors/MotorStreamPower', '/Generic/Motors/MotorStreamServoSteering'
RED, BLUE = (f'false:EqualOperator(0:ColorSensor(2), {color})' for color in (9, 3))
IS_NEAR = 'false:LessThanOperator(0:GenericDistanceSensor(2), 3)'
HORN, COMIC_HORN, DOG, CAR, ROBOT, SHOT, CHEERING = (f'/FreePlay/Sounds/{name}' for name in (
    '1100-TrainHorns', '3300-ComicHorns', '2100-Dog', '1200-CarDriving', '4000-RobotSFX', '5200-Shooting',
    '3600-Chering'))
JOYSTICK = '0:/CustomController/JoystickSpeedReporter(0), 0:/CustomController/JoystickSteeringReporter(0)'


def pressed(channel):
    """A button or a toggle."""
    return f'false:/CustomController/ButtonReporter({channel})'


def number(channel):
    return f'0:/CustomController/SliderReporter({channel})'


def forever(*blocks):
    return f'Start LoopForever[{" ".join(blocks)} WaitForTime(0.05)]'


# Kinds of widgets
BUTTON, WIDE_BUTTON, SLIDER, STEERING, PLUS_MINUS, TOGGLE, SIGNS = range(503, 510)
DIAL, JOYSTICK_WIDGET, GAUGE, BAR, NUMBER, CLOCK, LAMP, LIT_STICKER = 511, 512, 514, 516, 517, 519, 520, 522

# Id, name, product, order in its browser; the strips of the program; the widgets of the pad. Each widget has a kind, a
# channel, an anchor with the cells between them, and its look: a colour, then icons. Phones have 16 x 8 cells, and the
# buttons of the screen in the upper corners.
ACTIVITIES = [
    ('73e9efc3-b000-42b1-aace-72149468a3d0', 'Freight Runner', 'freight-runner', 0, [
        f'Start {DRIVE}(0, {number(0)})',
        f'StartOnEdge({pressed(1)}) {HORN}(1)',
    ], [
        (PLUS_MINUS, 0, 'BottomLeft', 0, 0, 'blue plus minus'),
        (GAUGE, 0, 'Bottom', 0, 0, 'blue'),
        (BUTTON, 1, 'BottomRight', 1, 1, 'bright-red lumaTrack-horn'),
    ]),
    # At each red it stops, rings and goes on.
    ('4d1ea102-c9d1-433b-82f4-e9c8140f6ec4', 'Winter', 'parade-express', 0, [
        forever(f'MotorPower(0, {number(0)})', f'IfSwitch({RED})[MotorBrake(0) '
                f'SendFloatEvent(2, 0:PlusOperator({number(2)}, 1)) {HORN}(2) WaitForTime(1) '
                f'MotorPower(0, {number(0)}) WaitForTime(1)|]'),
        f'StartOnEdge({pressed(1)}) {HORN}(1)',
    ], [
        (SLIDER, 0, 'BottomLeft', 1, 0, 'aqua-green'),
        (LIT_STICKER, 0, 'Bottom', -2, 0, 'grey lantern lantern-lit'),
        (NUMBER, 2, 'Bottom', 2, 0, 'grey'),
        (BUTTON, 1, 'BottomRight', 1, 1, 'bright-red lumaTrack-horn'),
    ]),
    ('13555554-aebe-4870-b559-09310e2d7da7', 'Summer', 'parade-express', 1, [
        f'Start {DRIVE}(3, {number(0)})',
        f'StartOnEdge({pressed(1)}) {COMIC_HORN}(1)',
        f'StartOnEdge({pressed(2)}) {COMIC_HORN}(2)',
    ], [
        (DIAL, 0, 'BottomLeft', 0, 0, 'pink'),
        (BUTTON, 1, 'BottomRight', 5, 0, 'bright-yellow lumaTrack-horn'),
        (BUTTON, 2, 'BottomRight', 1, 2, 'blue lumaTrack-horn'),
    ]),
    # The driver drinks as long as the button is held.
    ('c2b27a19-fbd9-4aa6-a9e5-278a784872f3', 'Coach Runner', 'coach-runner', 0, [
        forever(f'IfSwitch({pressed(1)})[MotorPower(0, 0:DivisionOperator({number(0)}, 3))|MotorPower(0, {number(0)})]'),
        f'StartOnEdge({pressed(2)}) {CAR}(1)',
    ], [
        (SLIDER, 0, 'BottomLeft', 1, 0, 'bright-green'),
        (BUTTON, 1, 'BottomRight', 5, 0, 'bright-yellow pause'),
        (BUTTON, 2, 'BottomRight', 1, 2, 'bright-red lumaTrack-horn'),
    ]),
    ('10cb52ba-24c7-41f9-9736-a90b18742daf', 'Metro Commuter', 'metro-commuter', 0, [
        f'Start {DRIVE}(0, {number(0)})',
        f'StartOnEdge({pressed(1)}) {HORN}(3)',
    ], [
        (SLIDER, 0, 'BottomLeft', 1, 0, 'aqua-green'),
        (GAUGE, 0, 'Bottom', 0, 0, 'blue'),
        (CLOCK, -1, 'Bottom', 0, 5, 'grey'),
        (BUTTON, 1, 'BottomRight', 1, 1, 'bright-red lumaTrack-horn'),
    ]),
    # The lift goes to one of three levels.
    ('c4bba3cc-75db-4b6e-bf71-eec1644b8b4a', 'Metro Freight', 'metro-freight', 0, [
        f'Start {DRIVE}(0, {number(0)})',
        f'Start LoopForever[WaitForTrue(false:NotEqualOperator({number(1)}, 0:GlobalVariableFetch(0))) '
        f'GlobalVariableStore(0, {number(1)}) '
        'TachoMotorSpeedPosition(3, 50, 0:MultiplyOperator(0:GlobalVariableFetch(0), 180))]',
    ], [
        (SLIDER, 0, 'BottomLeft', 1, 0, 'aqua-green'),
        (SIGNS, 1, 'BottomRight', 1, 1, 'bright-yellow down02 stop up02'),
    ]),
    # Up to red, or down to blue.
    ('d437c8f4-49a0-43f5-9174-eee92ec08a2d', 'Alpine Gondola', 'alpine-gondola', 0, [
        f'Start LoopForever[WaitForTrue(false:OrOperator({pressed(0)}, {pressed(1)})) IfSwitch({pressed(0)})['
        f'MotorPower(0, 50) WaitForTrue({RED})|MotorPower(0, -50) WaitForTrue({BLUE})] MotorBrake(0) {HORN}(2)]',
        f'Start LoopForever[WaitForTrue({pressed(2)}) TachoMotorSpeedPosition(3, 30, 90) '
        f'WaitForTrue(false:Negate({pressed(2)})) TachoMotorSpeedPosition(3, 30, 0)]',
    ], [
        (BUTTON, 0, 'BottomLeft', 1, 3, 'bright-red up01'),
        (BUTTON, 1, 'BottomLeft', 1, 0, 'blue down01'),
        (TOGGLE, 2, 'BottomRight', 1, 1, 'bright-yellow'),
    ]),
    # Who comes near, or rings, wakes it.
    ('e2476632-95f3-40e2-b458-a16f0fcbb8be', 'Gloom Manor', 'gloom-manor', 0, [
        f'StartOnEdge(false:OrOperator({pressed(0)}, {IS_NEAR})) SendFloatEvent(1, 1) '
        f'TachoMotorSpeedPosition(3, 50, 90) {DOG}(3) WaitForTime(1) TachoMotorSpeedPosition(3, 50, 0) SendFloatEvent(1, 0)',
    ], [
        (LIT_STICKER, 1, 'Bottom', 0, 4, 'grey house house-lit'),
        (WIDE_BUTTON, 0, 'Bottom', 0, 1, 'red play'),
    ]),
    # The third hit ends the game.
    ('12214eb4-4f11-471a-ad1a-6817e98d3719', 'Battle', 'caped-squad', 0, [
        forever(f'SynchroTachoMotorSpeedSteering(4, {JOYSTICK})'),
        f'StartOnEdge({pressed(1)}) {SHOT}(1) TachoMotorSpeedDegrees(3, 100, 90) TachoMotorSpeedDegrees(3, -100, 90)',
        f'StartOnEdge({IS_NEAR}) SendFloatEvent(2, 0:PlusOperator({number(2)}, 1)) {SHOT}(3) '
        f'IfSwitch(false:EqualOperator({number(2)}, 3))[InterruptOthers MotorBrake(4) {CHEERING}(1)|]',
    ], [
        (JOYSTICK_WIDGET, 0, 'BottomLeft', 0, 0, 'bright-red'),
        (LAMP, 2, 'Bottom', 0, 0, 'grey'),
        (BUTTON, 1, 'BottomRight', 1, 1, 'black up02'),
    ]),
    # They race until the charge is gone.
    ('7c27f4f2-42ff-4bc3-bace-27bd27862b0c', 'Speed', 'caped-squad', 1, [
        f'Start SendFloatEvent(2, 100) WaitForTrue(false:LessThanOperator({number(2)}, 1)) InterruptOthers '
        f'MotorBrake(4) {CHEERING}(1)',
        forever(f'IfSwitch({pressed(1)})[SynchroMotorPower(4, 100, 100)|'
                f'SynchroMotorPower(4, {number(0)}, {number(0)})]'),
        f'Start LoopForever[WaitForTime(0.5) SendFloatEvent(2, 0:MinusOperator({number(2)}, '
        f'0:IfNumber({pressed(1)}, 5, 1)))]',
    ], [
        (SLIDER, 0, 'BottomLeft', 1, 0, 'aqua-green'),
        (BAR, 2, 'Bottom', 0, 0, 'bright-yellow'),
        (BUTTON, 1, 'BottomRight', 1, 1, 'bright-red up02'),
    ]),
    # The sign is the gear.
    ('dcc5f3b0-4d4e-49f2-8404-2942c27aec85', 'Drubb', 'orbit-rover', 0, [
        forever(f'SynchroTachoMotorSpeedSteering(4, 0:MultiplyOperator({number(0)}, 50), {number(1)})'),
    ], [
        (SIGNS, 0, 'BottomLeft', 1, 1, 'bright-green stop up01 up02'),
        (STEERING, 1, 'BottomRight', 1, 1, 'pink'),
    ]),
    ('efecf161-d659-4c0f-96e5-902c3ccacd3b', 'Skivvet', 'orbit-rover', 1, [
        forever(f'MotorPower(0, {number(0)})', f'MotorPower(1, {number(1)})',
                f'SendFloatEvent(2, 0:IfNumber({IS_NEAR}, 3, 1))'),
    ], [
        (SLIDER, 0, 'BottomLeft', 1, 0, 'aqua-green'),
        (LAMP, 2, 'Bottom', 0, 1, 'grey'),
        (SLIDER, 1, 'BottomRight', 1, 0, 'blue'),
    ]),
    # Drives alone, and turns away from what is near.
    ('4c850c00-5a9f-45f9-b158-7a8b9d6aa24e', 'k7t4', 'orbit-rover', 2, [
        forever(f'IfSwitch({pressed(0)})[SendFloatEvent(1, 1) IfSwitch({IS_NEAR})[SendFloatEvent(1, 3) {ROBOT}(1) '
                'SynchroTachoMotorSpeedSteeringDuration(4, -50, 50, 1)|SynchroTachoMotorSpeedSteering(4, 50, 0)]|'
                'SendFloatEvent(1, 0) MotorBrake(4)]'),
    ], [
        (LAMP, 1, 'Bottom', 0, 4, 'grey'),
        (TOGGLE, 0, 'Bottom', 0, 1, 'bright-green'),
    ]),
    # Digs until something comes up.
    ('4840c2ef-8260-47f4-b398-c80967201160', 'Mudlark', 'mudlark', 0, [
        forever(f'SynchroTachoMotorSpeedSteering(4, {JOYSTICK})'),
        f'StartOnEdge({pressed(1)}) SendFloatEvent(2, 0) TachoMotorSpeedDegrees(3, 50, 180) '
        f'SendFloatEvent(2, 0:RandomOperator(1, 3)) {CHEERING}(1) TachoMotorSpeedDegrees(3, -50, 180)',
    ], [
        (JOYSTICK_WIDGET, 0, 'BottomLeft', 0, 0, 'bright-yellow'),
        (LAMP, 2, 'Bottom', 0, 0, 'grey'),
        (BUTTON, 1, 'BottomRight', 1, 1, 'blue down02'),
    ]),
]

# New activities of the user's are copies of these.
PADS = [
    ('cc3656e8-d872-4f7b-997b-2b57ed87d12e', 'New', ['Start'], []),
    ('4770f413-f076-4808-8cd2-949e99ab92f6', 'Classic car', [
        f'Start {DRIVE}(0, {number(0)})',
        f'Start {STEER}(1, {number(1)})',
        f'StartOnEdge({pressed(2)}) {CAR}(1)',
        f'Start LoopForever[WaitForTrue({pressed(3)}) SetHubLightIndexColorAddressablePort(-1, 10) '
        f'WaitForTrue(false:Negate({pressed(3)})) SetHubLightIndexColorAddressablePort(-1, 0)]',
    ], [
        (SLIDER, 0, 'BottomLeft', 1, 0, 'aqua-green'),
        (BUTTON, 2, 'Bottom', -2, 2, 'bright-red lumaTrack-horn'),
        (BUTTON, 3, 'Bottom', 1, 2, 'bright-yellow lamp'),
        (STEERING, 1, 'BottomRight', 0, 0, 'blue'),
    ]),
    ('e6145b0c-8bad-485b-a061-25ab88a213e3', 'Race car', [
        forever(f'SynchroTachoMotorSpeedSteering(4, {JOYSTICK})',
                'SendFloatEvent(2, 0:/CustomController/JoystickSpeedReporter(0))'),
        f'StartOnEdge({pressed(1)}) {CAR}(2)',
    ], [
        (JOYSTICK_WIDGET, 0, 'BottomLeft', 0, 0, 'bright-red'),
        (BUTTON, 1, 'BottomRight', 5, 5, 'black up02'),
        (GAUGE, 2, 'BottomRight', 0, 0, 'bright-yellow'),
    ]),
]

ANCHORS = {'BottomLeft': (0, 0), 'Bottom': (0.5, 0), 'BottomRight': (1, 0), 'Top': (0.5, 1), 'Center': (0.5, 0.5)}
COLORS = dict(re.findall(r'{"([\w-]+)", {("#\w+", "#\w+")}}',
                         (PROJECT / 'src/app/grid/WidgetConfiguration.cpp').read_text()))
CHOICES = {}  # what the editor offers for each kind
for choice in json.loads((PROJECT / 'assets/pad/custom-controller-widget-overview.json').read_text())[
        'widget-property-sets']:
    CHOICES.setdefault(choice['prefab-id'], choice)


def write(folder, name, record):
    folder.mkdir(parents=True, exist_ok=True)
    (folder / name).write_text(json.dumps(record, indent=2))


def vector(x, y, z=0):
    return {'x': x, 'y': y, 'z': z}


def write_widget(folder, guid, kind, channel, anchor, x, y, look):
    origin = ANCHORS[anchor]
    color, *icons = look.split()
    primary, secondary = json.loads(f'[{COLORS[color]}]')
    can = CHOICES.get(kind, {}).get
    write(folder / 'Widgets', f'{guid}.json', {
        'guid': guid, 'channel-id': channel, 'widget-id': kind, 'layer-level': 0, 'origin': vector(*origin),
        'position': vector(-x if origin[0] == 1 else x, -y if origin[1] == 1 else y), 'scale': vector(1, 1, 1),
        'rotation-euler': vector(0, 0), 'ignore-snapping': False, 'edge-offset': None})
    write(folder / 'WidgetConfigurations', f'{guid}.json', {
        'version': 3,
        'color-editable': can('is-color-customizable', False), 'widget-name': None,
        'color-sets': [{'primary': primary, 'secondary': secondary}],
        'return-to-zero-customizable': can('return-to-zero-customizable', False), 'return-to-zero': kind == STEERING,
        'graphic-editable': can('is-graphic-customizable', False),
        'graphics': [{'identifier': icon} for icon in icons],
        'value-type-editable': can('is-value-type-customizable', False), 'value-type': 1 if kind == PLUS_MINUS else 0,
        'text': '', 'editable': can('is-editable', True), 'instant-reset': False,
        'instant-reset-customizable': can('instant-reset-customizable', False),
        'address-editable': can('is-address-editable', True), 'allow-change-within-program': False})


def write_activity(guid, name, strips, widgets, **metadata):
    folder = ROOT / guid
    for old in 'Widgets', 'WidgetConfigurations':
        shutil.rmtree(folder / old, ignore_errors=True)
    placed, y = [], 2.0
    for strip in strips:
        placed.append({'position': {'x': -4.0, 'y': y}, 'PositionedObject': Reader(strip).sequence()})
        y -= 8 if 'IfSwitch' in strip else 6  # nothing moves them apart
    write(folder, 'program.json', {
        'mainCanvas': {
            'positionedSequences': placed,
            'positionedDataBlocks': [],
            'viewState': {'position': {'x': 0.0, 'y': 0.0}, 'scale': 4.0},
        },
        'showProgrammingCanvasAtStartup': True,
        'autoPlayOnStartup': False,
    })
    write(folder, 'metadata.json', {'creationDate': DATE, 'modificationDate': DATE, 'name': name,
                                    'thumbnail': 'thumbnail.png', 'paletteLevel': 0})
    write(folder, 'kinetra-metadata.json', {'ID': guid, 'EntryCanvas': 'Play', **metadata, 'LayoutType': 'Snapping'})
    for number, widget in enumerate(widgets):
        write_widget(folder, str(uuid.uuid5(uuid.UUID(guid), str(number))), *widget)


for order, (guid, name, strips, widgets) in enumerate(PADS):
    write_activity(guid, name, strips, widgets, IsControllerEditingAllowed=True, Contexts=['controller'], Order=order)
    write(ROOT / guid, 'paletteDefinition.json', {})
for guid, name, product, order, strips, widgets in ACTIVITIES:
    write_activity(guid, name, strips, widgets, Contexts=[product], ColorScheme=product, Order=order,
                   UseDefaultThumbnail=(ROOT / guid / 'default-controller-preview.png').exists())  # tools/look draws it
