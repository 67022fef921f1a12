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

# Motors are at A, B and D (0, 1, 3), a colour and distance sensor at C (2).
DRIVE = '/Generic/Motors/MotorStreamPower'
SEES_COLOR = 'false:EqualOperator(0:ColorSensor(2), {})'
HORN, COMIC_HORN = '/FreePlay/Sounds/1100-TrainHorns', '/FreePlay/Sounds/3300-ComicHorns'


def button(channel):
    return f'false:/CustomController/ButtonReporter({channel})'


def slider(channel):
    return f'0:/CustomController/SliderReporter({channel})'


BUTTON, SLIDER, PLUS_MINUS = 503, 505, 507

# Id, name, product, order in its browser; the strips of the program; the widgets of the pad. Each widget has a kind, a
# channel, an anchor with the cells between them, and its look: a colour, then icons. Phones have 16 x 8 cells, and the
# buttons of the screen in the upper corners.
ACTIVITIES = [
    ('73e9efc3-b000-42b1-aace-72149468a3d0', 'Freight Runner', 'freight-runner', 0, [
        f'Start {DRIVE}(0, {slider(0)})',
        f'StartOnEdge({button(1)}) {HORN}(1)',
    ], [
        (PLUS_MINUS, 0, 'BottomLeft', 1, 0, 'blue plus minus'),
        (BUTTON, 1, 'BottomRight', 1, 1, 'bright-red lumaTrack-horn'),
    ]),
    # At each red it stops, rings and goes on.
    ('4d1ea102-c9d1-433b-82f4-e9c8140f6ec4', 'Winter', 'parade-express', 0, [
        f'Start LoopForever[MotorPower(0, {slider(0)}) IfSwitch({SEES_COLOR.format(9)})[MotorBrake(0) {HORN}(2) '
        f'WaitForTime(1) MotorPower(0, {slider(0)}) WaitForTime(1)|] WaitForTime(0.05)]',
        f'StartOnEdge({button(1)}) {HORN}(1)',
    ], [
        (SLIDER, 0, 'BottomLeft', 1, 0, 'aqua-green'),
        (BUTTON, 1, 'BottomRight', 1, 1, 'bright-red lumaTrack-horn'),
    ]),
    ('13555554-aebe-4870-b559-09310e2d7da7', 'Summer', 'parade-express', 1, [
        f'Start {DRIVE}(3, {slider(0)})',
        f'StartOnEdge({button(1)}) {COMIC_HORN}(1)',
        f'StartOnEdge({button(2)}) {COMIC_HORN}(2)',
    ], [
        (SLIDER, 0, 'BottomLeft', 1, 0, 'pink'),
        (BUTTON, 1, 'BottomRight', 4, 0, 'bright-yellow lumaTrack-horn'),
        (BUTTON, 2, 'BottomRight', 1, 2, 'blue lumaTrack-horn'),
    ]),
]

# New activities of the user's are copies of it.
EMPTY_PAD = 'cc3656e8-d872-4f7b-997b-2b57ed87d12e'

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
        'return-to-zero-customizable': can('return-to-zero-customizable', False), 'return-to-zero': False,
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
    write(folder, 'program.json', {
        'mainCanvas': {
            'positionedSequences': [{'position': {'x': -4.0, 'y': 2.0 - 7 * row},
                                     'PositionedObject': Reader(strip).sequence()} for row, strip in enumerate(strips)],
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


write_activity(EMPTY_PAD, 'New', ['Start'], [], IsControllerEditingAllowed=True, Contexts=['controller'])
write(ROOT / EMPTY_PAD, 'paletteDefinition.json', {})
for guid, name, product, order, strips, widgets in ACTIVITIES:
    write_activity(guid, name, strips, widgets, Contexts=[product], ColorScheme=product, Order=order,
                   UseDefaultThumbnail=(ROOT / guid / 'default-controller-preview.png').exists())  # tools/look draws it
