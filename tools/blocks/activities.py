#!/usr/bin/env python3
"""Writes the ready-made activities: `tools/blocks/activities.py`, then look at the changes."""

import json
import pathlib

from notation import Reader

ROOT = pathlib.Path(__file__).resolve().parents[2] / 'assets/PredefinedActivities'
DATE = '2026-01-01T12:00:00'

# Motors are at A, B and D (0, 1, 3), a colour sensor at C (2).
DRIVE, WAIT_FOR_COLOR = '/Generic/Motors/MotorStreamPower', '/Generic/Wait/WaitForColor'
HORN, COMIC_HORN = '/FreePlay/Sounds/1100-TrainHorns', '/FreePlay/Sounds/3300-ComicHorns'

# Id, name, product, order in its browser, program.
ACTIVITIES = [
    ('73e9efc3-b000-42b1-aace-72149468a3d0', 'Freight Runner', 'freight-runner', 0, f'Start {HORN}(1) {DRIVE}(0, 50)'),
    ('4d1ea102-c9d1-433b-82f4-e9c8140f6ec4', 'Winter', 'parade-express', 0,
     f'Start LoopForever[MotorPower(0, 40) {WAIT_FOR_COLOR}(2, 9) MotorBrake(0) {HORN}(1) WaitForTime(2) '
     'MotorPower(0, 40) WaitForTime(1)]'),
    ('13555554-aebe-4870-b559-09310e2d7da7', 'Summer', 'parade-express', 1,
     f'Start {COMIC_HORN}(1) {DRIVE}(3, 40)'),
]

# New activities of the user's are copies of it.
EMPTY_PAD = 'cc3656e8-d872-4f7b-997b-2b57ed87d12e'


def write(folder, name, record):
    folder.mkdir(parents=True, exist_ok=True)
    (folder / name).write_text(json.dumps(record, indent=2))


def write_activity(guid, name, program, **metadata):
    folder = ROOT / guid
    strip = {'position': {'x': -4.0, 'y': 2.0}, 'PositionedObject': Reader(program).sequence()}
    write(folder, 'program.json', {
        'mainCanvas': {
            'positionedSequences': [strip],
            'positionedDataBlocks': [],
            'viewState': {'position': {'x': 0.0, 'y': 0.0}, 'scale': 4.0},
        },
        'showProgrammingCanvasAtStartup': True,
        'autoPlayOnStartup': False,
    })
    write(folder, 'metadata.json', {'creationDate': DATE, 'modificationDate': DATE, 'name': name,
                                    'thumbnail': 'thumbnail.png', 'paletteLevel': 0})
    write(folder, 'kinetra-metadata.json', {'ID': guid, **metadata})


write_activity(EMPTY_PAD, 'New', 'Start', EntryCanvas='Play', IsControllerEditingAllowed=True, LayoutType='Snapping',
               Contexts=['controller'])
write(ROOT / EMPTY_PAD, 'paletteDefinition.json', {})
for guid, name, product, order, program in ACTIVITIES:
    write_activity(guid, name, program, IsCanvasChangeAllowed=False, LayoutType='Snapping', Contexts=[product],
                   ColorScheme=product, Order=order,
                   UseDefaultThumbnail=(ROOT / guid / 'default-controller-preview.png').exists())  # tools/look draws it
