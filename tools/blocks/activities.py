#!/usr/bin/env python3
"""Writes the ready-made activities to assets/PredefinedActivities. Run it, then review the changes with `git diff`."""

import json
import pathlib
import re
import shutil
import uuid

from notation import Reader, user_made, without_turns

PROJECT = pathlib.Path(__file__).resolve().parents[2]
ROOT = PROJECT / 'assets/PredefinedActivities'
DATE = '2026-01-01T12:00:00'

# Kinds of widgets
BUTTON, WIDE_BUTTON, SLIDER, STEERING, PLUS_MINUS, TOGGLE, SIGNS = range(503, 510)
DIAL, JOYSTICK_WIDGET, GAUGE, BAR, LAMP, LIT_STICKER = 511, 512, 514, 516, 520, 522
SPEEDOMETER, RUNNING_LIGHTS, TWO_BARS, WINDOW, DIGIT, DOOR, RANDOM_LAMPS, CHARGE, LIFT, GEAR_BOX = range(523, 533)
RADIO, FOG, CUP, MUD, HAUNTED_WINDOW = range(533, 538)
LATCH, STATION_CLOCK, LISTEN_BOOK, PLAY_BOOK = range(538, 542)

# The keys of widgets that have several values. They must match the constants in the C++ code of the widget.
KEYS = {
    SPEEDOMETER: {'distance': 0, 'speed': 1},
    RUNNING_LIGHTS: {'lights': 0, 'lamp': 1, 'number': 2},
    TWO_BARS: {'left': 0, 'right': 1, 'light': 2},
    WINDOW: {'night': 0, 'rain': 1, 'motion': 2, 'headlight': 3, 'panning': 4},
    DOOR: {'is_open': 0, 'is_free': 1},
    FOG: {'comes': 0, 'seconds': 1},
    CUP: {'start': 0, 'seconds_for_a_way': 1, 'seconds_away': 2},
    MUD: {'start': 0, 'seconds_for_a_way': 1, 'seconds_of_mud': 2, 'seconds_below': 3, 'find': 4, 'finds': 10},
    # The open page, whether a page is turning, the number of tones in the song, and the length of a beat.
    LISTEN_BOOK: {'page': 0, 'turns': 1, 'tones': 4, 'beat': 6, 'command': 999999},
}
PLAY, NEXT_NOTE, FIRST_NOTE = 1, 1000, 1001  # commands for LISTEN_BOOK

# Motors are at the ports A (0), B (1) and D (3), a color and distance sensor is at C (2). 4 is the pair of A and B.
DRIVE, STEER = '/Generic/Motors/MotorStreamPower', '/Generic/Motors/MotorStreamServoSteering'
RED = 'false:EqualOperator(0:ColorSensor(2), 9)'
UNTIL_RED = '/Generic/Wait/WaitForColor(2, 9)'
IS_NEAR = 'false:IsNear(2, 3)'
UNTIL_POSITION = 'WaitForTime(0.5)'  # until a new hub has reported the positions of its motors
HOWL = '/FreePlay/Sounds/2100-Dog(4)'
# The program continues while these sounds play.
DOORBELL, STRIKE, BELL, WHISTLE = (
    f'PlaySoundNonBlockingEffectsChannel({sound}, 0)' for sound in (100, 5200, 1103, 3603))
HORN, COMIC_HORN, CAR, ROBOT, SHOT, CHEERING = (f'/FreePlay/Sounds/{name}' for name in (
    '1100-TrainHorns', '3300-ComicHorns', '1200-CarDriving', '4000-RobotSFX', '5200-Shooting', '3600-Chering'))
SHOW = '/CustomController/DisplayInstruction'
JOYSTICK_SPEED = '0:/CustomController/JoystickSpeedReporter(0)'
JOYSTICK = f'{JOYSTICK_SPEED}, 0:/CustomController/JoystickSteeringReporter(0)'


def pressed(channel):
    return f'false:/CustomController/ButtonReporter({channel})'


def switched_on(channel):
    return f'false:/CustomController/ToggleReporter({channel})'


def sign(channel):
    return f'0:/CustomController/MultibuttonReporter({channel})'


def number(channel):
    return f'0:/CustomController/SliderReporter({channel})'


def forever(*blocks):
    return f'Start LoopForever[{" ".join(blocks)} WaitForTime(0.05)]'


def tell(widget, channel, **values):
    return ' '.join(f'SendFloatDictionaryEvent({channel}, {KEYS[widget][key]}, {value})'
                    for key, value in values.items())


def told(widget, channel, key):
    return f'0:ReceiveFloatDictionaryEvent({channel}, {KEYS[widget][key]})'


def share(truth):
    return f'0:IfNumber({truth}, 1, 0)'


def size_of(speed):
    return f'0:Max({speed}, 0:MinusOperator(0, {speed}))'


PAGE, TONES = told(LISTEN_BOOK, 0, 'page'), told(LISTEN_BOOK, 0, 'tones')
# Whether the user has turned away from the page of the song that is playing. Variable 0 contains this page.
HAS_TURNED = f'false:NotEqualOperator({PAGE}, 0:GlobalVariableFetch(0))'


def until_beat(share):
    """Waits until this share of the current beat has passed, or until the page is turned.

    Compares the time since the song began (N1), because the errors of separate short waits would add up.
    """
    beats = f'0:PlusOperator(0:GlobalVariableFetch(1), {share})'
    return (f'WaitForTrue(false:OrOperator({HAS_TURNED}, false:GreaterThanOperator(0:N1, '
            f'0:MultiplyOperator({beats}, {told(LISTEN_BOOK, 0, "beat")}))))')


# The fist, the shovel, the ghost and the nodding head turn the motor at D to a position and back to rest. REST is the
# position at rest. If the motor was just plugged in, or moved another model before, it reports a position far from REST.
# `keep_rest` recognises this and sets the current position to REST. In later runs, the position is near REST and stays
# unchanged, even if the program restarts during a move, or if the hub is lost and the motor runs on for half a turn.
#
# REST must be so large that `keep_rest` accepts no position of the lift (0 to 360), and that `ForgetTurns` of the lift
# does not accept REST.
REST = 720


def keep_rest(way):
    return without_turns(3, REST - 180, REST + way + 180, REST)


def start_turn(speed, position):
    """Returns a block that turns the motor at D to a position. The program continues at once, so it can react to the
    user even if the motor is blocked.
    """
    return f'TachoMotorAdvancedSpeedPosition(3, {speed}, {position}, 1, false)'


# Nods by position. If the motor ran forwards and back for the same time, the head would drift, because a motor has to
# stop before it reverses.
NOD, NOD_BACK = (start_turn(40, position) for position in (REST + 45, REST))

# The motor may be plugged in while the ghost howls, so its position is checked again before it turns back.
HAUNTING = (f'Haunt TachoMotorSpeedPosition(3, 50, {REST + 90}) {HOWL} WaitForTime(1) Aim '
            f'TachoMotorSpeedPosition(3, 50, {REST}) EndHaunting')

# Custom blocks of the activities. They hide details, such as the keys of widgets, from the visible program. Each has an
# icon, inputs and the blocks inside it.
PORT, COLOR, POWER, DECIMAL, TRUTH = ('HubPort', 0, 0, 3), ('GlintColorIn', 9), ('Power', 0), ('Plain', 0), ('Bool',)
OWN_BLOCKS = {
    'RunningLights': ('Machines/Lamp', [POWER],
                      f'Start {tell(RUNNING_LIGHTS, 3, lights="0:N1", lamp="0:N1", number="0:N1")}'),
    'Window': ('Vehicles/1140-1150-1160-TrainDriving', [POWER, TRUTH, TRUTH], 'Start ' + tell(
        WINDOW, 3, night=share('false:B2'), rain=share('false:B3'), motion='0:N1', headlight=share('false:B2'))),
    'ShutDoor': ('Pads/ShutDoor', [], f'Start {tell(DOOR, 2, is_open=0, is_free=0)}'),
    # The pad shows a shut door whenever the program starts, but the program would still read the state from before.
    'FreeDoor': ('Pads/FreeDoor', [], f'Start {tell(DOOR, 2, is_open=0, is_free=1)}'),
    'DoorIsOpen': ('Pads/DoorIsOpen', [], f'=EqualOperator({told(DOOR, 2, "is_open")}, 1) Bool'),
    'Speedometer': ('Play/DisplayInstruction', [POWER, DECIMAL],
                    f'Start {tell(SPEEDOMETER, 3, distance="0:N2", speed="0:N1")}'),
    'TwoBars': ('Play/DisplayInstruction', [POWER, POWER, TRUTH], 'Start ' + tell(
        TWO_BARS, 2, left=size_of('0:N1'), right=size_of('0:N2'), light='0:IfNumber(false:B3, 3, 1)')),
    'OpenPage': ('Play/Star', [], f'={PAGE.removeprefix("0:")} Dec'),
    'SongIsOpen': ('Sounds/Note', [], f'=AndOperator(false:GreaterThanOperator({TONES}, 0), '
                   f'false:EqualOperator({told(LISTEN_BOOK, 0, "turns")}, 0)) Bool'),
    'PlaySong': ('Sounds/Guitar', [], f'Start {keep_rest(45)} {tell(LISTEN_BOOK, 0, command=FIRST_NOTE)} '
                 f'{tell(LISTEN_BOOK, 0, command=PLAY)} GlobalVariableStore(1, 0)'),
    'NextBeat': ('Sounds/Drum', [DECIMAL], f'Start {tell(LISTEN_BOOK, 0, command=NEXT_NOTE)} '
                 # The motor may be plugged in during a song, so its position is checked before each move.
                 f'{keep_rest(45)} {NOD} {until_beat(0.5)} {keep_rest(45)} {NOD_BACK} {until_beat(1)} '
                 'GlobalVariableStore(1, 0:PlusOperator(0:GlobalVariableFetch(1), 1)) '
                 # After the page was turned, -1 ends the song. Otherwise the song would continue if the user turned
                 # back to its page.
                 f'GlobalVariableStore(0, 0:IfNumber({HAS_TURNED}, -1, 0:GlobalVariableFetch(0)))'),
    'NextTone': ('Sounds/Bell', [], f'Start {tell(LISTEN_BOOK, 0, command=NEXT_NOTE)} '
                 'PlaySoundNonBlockingEffectsChannel('
                 f'0:PlusOperator(0:PlusOperator(6900, 0:MultiplyOperator({PAGE}, 100)), 0:GlobalVariableFetch(1)), 0) '
                 f'GlobalVariableStore(1, 0:Modulo(0:PlusOperator(0:GlobalVariableFetch(1), 1), {TONES})) '
                 f'{keep_rest(45)} {NOD} WaitForTime(0.2) {NOD_BACK}'),
    # Plays one tone. Run in a loop, it plays "Frère Jacques" over and over.
    'RadioTone': ('Sounds/Note', [], 'Start PlaySoundNonBlockingEffectsChannel(0:PlusOperator(7100, '
                  '0:GlobalVariableFetch(0)), 0) GlobalVariableStore(0, 0:Modulo(0:PlusOperator('
                  '0:GlobalVariableFetch(0), 1), 35)) WaitForTime(0.4)'),
    'Haunt': ('Animals/Owl', [], f'Start {keep_rest(90)} SendFloatEvent(1, 1) '
              f'{tell(FOG, 2, seconds=1, comes=1)}'),
    'EndHaunting': ('Animals/Rooster', [], f'Start SendFloatEvent(1, 0) {tell(FOG, 2, comes=0)}'),
    'DigUp': ('Play/Star', [DECIMAL], f'Start {keep_rest(180)} {tell(MUD, 2, find="0:N1", start=1)}'),
    # Runs only once, before the first move of a lift or a door. Later, the motor may be moving, or the user may have
    # turned it by hand.
    'ForgetTurns': ('Machines/Gear', [DECIMAL], f'Start {without_turns(3, -45, "0:N1")}'),
    'Aim': ('Machines/Gear', [], f'Start {keep_rest(90)}'),
    # Without a sensor, the distance reads 0. A sensor may report a negative distance while it sees nothing. Neither may
    # count as near.
    'IsNear': ('Pads/IsNear', [PORT, DECIMAL], '=AndOperator(false:SensorIsReporting(0:N1, 1), false:AndOperator('
               'false:GreaterThanOperator(0:GenericDistanceSensor(0:N1), -1), '
               'false:LessThanOperator(0:GenericDistanceSensor(0:N1), 0:N2))) Bool'),
    'MustStop': ('Pads/MustStop', [PORT, COLOR], '=OrOperator(false:Negate(false:SensorIsReporting(0:N1, 0)), '
                 'false:EqualOperator(0:ColorSensor(0:N1), 0:N2)) Bool'),
}

LAYERS = {HAUNTED_WINDOW: -2, FOG: -1}  # drawn below widgets that can be pressed

# Each activity: id, name, product, order among the product's activities, background, strips of the program, widgets.
# Each widget: kind, channel, anchor, distance from the anchor in cells (x and y), color and icons.
# On phones, the pad has 16 x 8 cells, and the screen's buttons cover its upper corners.
ACTIVITIES = [
    ('73e9efc3-b000-42b1-aace-72149468a3d0', 'Freight Runner', 'freight-runner', 0, 'rails', [
        f'Start {DRIVE}(0, {number(0)})',
        f'StartOnEdge({pressed(1)}) {HORN}(1)',
    ], [
        (PLUS_MINUS, 0, 'Left', 0, -1, 'blue plus minus'),
        (GAUGE, 0, 'Center', 0, 0, 'blue'),
        (BUTTON, 1, 'Right', 0, 0, 'bright-red lumaTrack-horn'),
    ]),
    # The train stops at each red mark, sounds its horn and continues.
    ('4d1ea102-c9d1-433b-82f4-e9c8140f6ec4', 'Winter', 'parade-express', 0, 'rails', [
        f'Start {DRIVE}(0, 0:MultiplyOperator({number(0)}, 0:GlobalVariableFetch(0)))',
        f'Start {SHOW}(2, 0) GlobalVariableStore(0, 1) LoopForever[{UNTIL_RED} GlobalVariableStore(0, 0) '
        f'{SHOW}(2, 0:PlusOperator({number(2)}, 1)) {HORN}(4) GlobalVariableStore(0, 1) '
        f'WaitForTrue(false:Negate({RED}))]',
        f'StartOnEdge({pressed(1)}) {HORN}(3)',
    ], [
        (SLIDER, 0, 'Left', 1, -1, 'aqua-green'),
        (LIT_STICKER, 0, 'Center', -2, 0, 'grey lantern lantern-lit'),
        (DIGIT, 2, 'Center', 2, 0, 'grey'),
        (BUTTON, 1, 'Right', 1, 0, 'bright-red lumaTrack-horn'),
    ]),
    ('13555554-aebe-4870-b559-09310e2d7da7', 'Summer', 'parade-express', 1, 'meadow', [
        f'Start {DRIVE}(3, {number(0)})',
        forever(f'RunningLights({number(0)})'),
        f'StartOnEdge({pressed(1)}) {COMIC_HORN}(1)',
        f'StartOnEdge({pressed(2)}) {COMIC_HORN}(3)',
    ], [
        (DIAL, 0, 'Left', 0, -1, 'pink'),
        (RUNNING_LIGHTS, 3, 'Right', 1, 1, 'grey'),
        (BUTTON, 1, 'Right', 5, -2, 'bright-yellow lumaTrack-horn'),
        (BUTTON, 2, 'Right', 1, -2, 'blue lumaTrack-horn'),
    ]),
    # The coach drives slowly while the driver drinks from the cup.
    ('e11d9170-c4c4-4378-82a9-5a3b7d41a8a1', 'Coach Runner', 'coach-runner', 0, 'town', [
        forever(f'BlockSoundVolume({number(2)})', f'IfSwitch({pressed(1)})[MotorPower(0, 0:DivisionOperator({number(0)}, 3))|'
                f'MotorPower(0, {number(0)})]'),
        'Start GlobalVariableStore(0, 0) LoopForever[RadioTone]',
    ], [
        (SLIDER, 0, 'Left', 1, -1, 'bright-green'),
        (CUP, 1, 'Center', 0, -1, 'grey'),
        (RADIO, 2, 'Right', 1, -1, 'bright-yellow'),
    ]),
    ('37556a6d-c0d0-404b-ab90-88dd954ecae4', 'Metro Commuter', 'metro-commuter', 0, 'town', [
        f'Start {DRIVE}(0, {number(0)})',
        forever(f'Window({number(0)}, {switched_on(1)}, {switched_on(2)})'),
    ], [
        (SLIDER, 0, 'Left', 1, -1, 'aqua-green'),
        (WINDOW, 3, 'Center', 0, 0, 'grey'),
        (STATION_CLOCK, -1, 'Right', 0, 1, 'grey'),
        (TOGGLE, 1, 'Right', 0, -1, 'black'),
        (TOGGLE, 2, 'Right', 0, -3, 'blue'),
    ]),
    # The lift goes to one of three levels. When the program starts, the pad shows the lowest, so the lift goes there.
    ('ad20e3eb-73f8-40ed-83de-e08aab876865', 'Metro Freight', 'metro-freight', 0, 'rails', [
        f'Start {DRIVE}(0, {number(0)})',
        f'Start {UNTIL_POSITION} ForgetTurns(400) LoopForever[GlobalVariableStore(0, {sign(1)}) '
        f'{start_turn(50, "0:MultiplyOperator(0:GlobalVariableFetch(0), 180)")} '
        f'WaitForTrue(false:NotEqualOperator({sign(1)}, 0:GlobalVariableFetch(0)))]',
    ], [
        (SLIDER, 0, 'Left', 1, -1, 'aqua-green'),
        (LIFT, 1, 'Right', 5, -1, 'grey'),
        (SIGNS, 1, 'Right', 1, 0, 'bright-yellow down02 minus up02'),
    ]),
    # The gondola goes up to a red mark or down to a blue one. Its door is locked on the way. A gondola that is
    # already at its mark must stay there, however often the button is pressed: beyond the mark, it would never stop.
    # Without a sensor, it would not stop either.
    ('0aeef1f0-77f4-4182-b44f-65940a1a21d0', 'Alpine Gondola', 'alpine-gondola', 0, 'meadow', [
        f'StartOnEdge({pressed(0)}) ShutDoor MotorPower(0, 0:IfNumber(false:MustStop(2, 9), 0, 50)) {BELL} '
        'WaitForTrue(false:MustStop(2, 9)) MotorBrake(0) FreeDoor',
        f'StartOnEdge({pressed(1)}) ShutDoor MotorPower(0, 0:IfNumber(false:MustStop(2, 3), 0, -50)) {BELL} '
        'WaitForTrue(false:MustStop(2, 3)) MotorBrake(0) FreeDoor',
        f'Start FreeDoor {UNTIL_POSITION} ForgetTurns(135) LoopForever[{start_turn(30, 0)} '
        f'WaitForTrue(false:DoorIsOpen) {start_turn(30, 90)} WaitForTrue(false:Negate(false:DoorIsOpen))]',
    ], [
        (BUTTON, 0, 'Left', 1, 1, 'bright-red up01'),
        (BUTTON, 1, 'Left', 1, -2, 'blue down01'),
        (DOOR, 2, 'Right', 1, 0, 'grey'),
    ]),
    # The ghost wakes up when somebody comes near or rings the bell.
    ('99b6c5c1-aa6b-4f01-b7eb-f2d681926f3a', 'Gloom Manor', 'gloom-manor', 0, 'town', [
        f'/Generic/Trigger/TriggerOnDistanceLessThan(2, 3) {HAUNTING} WaitForTime(0.5)',
        f'StartOnEdge({pressed(0)}) {DOORBELL} {HAUNTING}',
    ], [
        (HAUNTED_WINDOW, 1, 'Center', 0, -1, 'grey'),
        (BUTTON, 0, 'Right', 1, 0, 'red bell'),
        (FOG, 2, 'Center', 0, 0, 'grey'),
    ]),
    # The lamp is green at first. The first hit turns it yellow, the second red, and the third off, which ends the game.
    # Later hits count as the third, because they may restart the strip before it has ended the game.
    ('12214eb4-4f11-471a-ad1a-6817e98d3719', 'Battle', 'caped-squad', 0, 'town', [
        # Counts no hit in the first moment: a new hub only now reports what is already near its sensor.
        f'Start WaitForTime(0.5) GlobalVariableStore(0, 1) {SHOW}(2, 1) '
        f'LoopForever[SynchroTachoMotorSpeedSteering(4, {JOYSTICK}) WaitForTime(0.05)]',
        # The sound does not delay the fist. Otherwise quick presses would restart the strip during the sound, and
        # the fist would not move.
        f'StartOnEdge({pressed(1)}) {STRIKE} Aim TachoMotorSpeedPosition(3, 100, {REST + 90}) '
        f'TachoMotorSpeedPosition(3, 100, {REST})',
        f'StartOnEdge({IS_NEAR}) GlobalVariableStore(0, 0:PlusOperator(0:GlobalVariableFetch(0), 1)) '
        f'{SHOW}(2, 0:Min(0:GlobalVariableFetch(0), 4)) {SHOT}(4) '
        'IfSwitch(false:GreaterThanOperator(0:GlobalVariableFetch(0), 3))'
        f'[InterruptOthers MotorBrake(4) {CHEERING}(2)|]',
    ], [
        (JOYSTICK_WIDGET, 0, 'Left', 0, -1, 'bright-red'),
        (LAMP, 2, 'Center', 1, -1, 'grey'),
        (BUTTON, 1, 'Right', 1, 0, 'black fist'),
    ]),
    # The latch starts a race at full speed, which lasts until the charge is used up.
    ('7c27f4f2-42ff-4bc3-bace-27bd27862b0c', 'Speed', 'caped-squad', 1, 'town', [
        f'Start LoopForever[GlobalVariableStore(0, {number(0)}) SynchroMotorPower(4, 0:GlobalVariableFetch(0), '
        f'0:GlobalVariableFetch(0)) WaitForTime(0.05) IfSwitch({switched_on(1)})[GlobalVariableStore(0, 100) '
        f'SendBooleanEvent(2, true) SynchroMotorPower(4, 100, 100) '
        f'WaitForTrue(false:LessThanOperator({number(2)}, 5)) SendBooleanEvent(1, false) {WHISTLE}|]]',
        f'Start GlobalVariableStore(1, 0) LoopForever[GlobalVariableStore(1, 0:PlusOperator(0:GlobalVariableFetch(1), '
        f'0:MultiplyOperator(0:GlobalVariableFetch(0), 0.01))) '
        f'Speedometer(0:GlobalVariableFetch(0), 0:GlobalVariableFetch(1)) WaitForTime(0.1)]',
    ], [
        (SLIDER, 0, 'Left', 1, -1, 'aqua-green'),
        (SPEEDOMETER, 3, 'Center', -1, 0, 'grey'),
        (CHARGE, 2, 'Right', 5, -1, 'bright-yellow'),
        (LATCH, 1, 'Right', 0, 0, 'bright-red'),
    ]),
    ('dcc5f3b0-4d4e-49f2-8404-2942c27aec85', 'Drubb', 'orbit-rover', 0, 'stars', [
        forever(f'SynchroTachoMotorSpeedSteering(4, 0:MultiplyOperator({number(0)}, 20), {number(1)})'),
        f'StartOnEdge(false:NotEqualOperator({number(0)}, 0)) {ROBOT}(3)',
    ], [
        (GEAR_BOX, 0, 'Left', 1, -1, 'bright-green'),
        (STEERING, 1, 'Right', 1, -1, 'pink'),
    ]),
    ('efecf161-d659-4c0f-96e5-902c3ccacd3b', 'Skivvet', 'orbit-rover', 1, 'stars', [
        forever(f'MotorPower(0, {number(0)})', f'MotorPower(1, {number(1)})',
                f'TwoBars({number(0)}, {number(1)}, {IS_NEAR})'),
    ], [
        (SLIDER, 0, 'Left', 1, -1, 'aqua-green'),
        (TWO_BARS, 2, 'Center', 0, 0, 'grey'),
        (SLIDER, 1, 'Right', 1, -1, 'blue'),
    ]),
    # The rover drives by itself and turns away from obstacles.
    ('4c850c00-5a9f-45f9-b158-7a8b9d6aa24e', 'k7t4', 'orbit-rover', 2, 'stars', [
        forever(f'SynchroTachoMotorSpeedSteering(4, 0:IfNumber({switched_on(0)}, 50, 0), 0:GlobalVariableFetch(0))'),
        # Checks the switch and the sensor together. Otherwise, a rover that was switched off would still react to the
        # hand that picks it up.
        f'Start LoopForever[WaitForTrue(false:AndOperator({switched_on(0)}, {IS_NEAR})) GlobalVariableStore(0, 100) '
        f'{ROBOT}(1) WaitForTime(1) GlobalVariableStore(0, 0)]',
    ], [
        (RANDOM_LAMPS, 0, 'Center', 0, 1, 'grey'),
        (TOGGLE, 0, 'Center', 0, -2, 'bright-green'),
    ]),
    # The shovel digs up a random object.
    ('f00dbeef-4b1d-0000-ab1e-fee1dead3720', 'Mudlark', 'mudlark', 0, 'meadow', [
        forever(f'SynchroTachoMotorSpeedSteering(4, {JOYSTICK})'),
        f'StartOnEdge({pressed(1)}) DigUp(0:RandomOperator(0, 3)) '
        f'TachoMotorSpeedPosition(3, 50, {REST + 180}) TachoMotorSpeedPosition(3, 50, {REST}) {CHEERING}(1)',
    ], [
        (JOYSTICK_WIDGET, 0, 'Left', 0, -1, 'bright-yellow'),
        (MUD, 2, 'Center', 1, -1, 'grey'),
        (BUTTON, 1, 'Right', 1, 0, 'blue shovel'),
    ]),
    # A song starts when its page is opened, and starts again when the page is reopened.
    ('6eb7c828-6d1b-4e5a-91e0-45196eb9d0f3', 'Listen', 'concert-keys', 0, 'default', [
        'Start LoopForever[WaitForTrue(false:SongIsOpen) GlobalVariableStore(0, 0:OpenPage) PlaySong TimerReset '
        'CountLoop(36)[IfSwitch(false:EqualOperator(0:OpenPage, 0:GlobalVariableFetch(0)))[NextBeat(0:TimerRead)|]] '
        'WaitForTrue(false:NotEqualOperator(0:OpenPage, 0:GlobalVariableFetch(0)))]',
    ], [(LISTEN_BOOK, 0, 'Bottom', 0, 0, 'grey')]),
    # Opening a page plays the first tone of its song. Each hand over the sensor plays the next tone.
    ('d19c9786-741c-49f6-8606-a6bd5a75898c', 'Play', 'concert-keys', 1, 'default', [
        f'StartOnEdge({IS_NEAR}) IfSwitch(false:SongIsOpen)[NextTone|]',
        'Start LoopForever[WaitForTrue(false:NotEqualOperator(0:OpenPage, 0:GlobalVariableFetch(0))) '
        'GlobalVariableStore(0, 0:OpenPage) GlobalVariableStore(1, 0) IfSwitch(false:SongIsOpen)[NextTone|]]',
    ], [(PLAY_BOOK, 0, 'Bottom', 0, 0, 'grey')]),
]

# The templates that the user's new activities are copied from. Here, the screen has more buttons, which cover 8 x 2
# cells in the upper right corner.
PADS = [
    ('cc3656e8-d872-4f7b-997b-2b57ed87d12e', 'New', ['Start'], []),
    ('4770f413-f076-4808-8cd2-949e99ab92f6', 'Classic car', [
        f'Start {DRIVE}(0, {number(0)})',
        f'StartOnEdge({pressed(2)}) {COMIC_HORN}(1)',
        f'Start {STEER}(1, {number(1)})',
        f'Start LoopForever[WaitForTrue({pressed(3)}) SetHubLightIndexColorAddressablePort(-1, 10) '
        f'WaitForTrue(false:Negate({pressed(3)})) SetHubLightIndexColorAddressablePort(-1, 0)]',
    ], [
        (SLIDER, 0, 'Left', 1, -1, 'aqua-green'),
        (BUTTON, 2, 'Center', -2, 0, 'bright-red lumaTrack-horn'),
        (BUTTON, 3, 'Center', 1, 0, 'bright-yellow lamp'),
        (STEERING, 1, 'Right', 0, -1, 'blue'),
    ]),
    ('e6145b0c-8bad-485b-a061-25ab88a213e3', 'Race car', [
        forever(f'SynchroTachoMotorSpeedSteering(4, {JOYSTICK})',
                f'{SHOW}(2, {size_of(JOYSTICK_SPEED)})'),
        f'StartOnEdge({pressed(1)}) {CAR}(2)',
    ], [
        (JOYSTICK_WIDGET, 0, 'Left', 0, -1, 'bright-red'),
        (BAR, 2, 'Right', 5, -1, 'bright-yellow'),
        (BUTTON, 1, 'Right', 1, 0, 'black up02'),
    ]),
]

ANCHORS = {'BottomLeft': (0, 0), 'Bottom': (0.5, 0), 'BottomRight': (1, 0), 'Left': (0, 0.5), 'Center': (0.5, 0.5),
           'Right': (1, 0.5)}
COLORS = dict(re.findall(r'{"([\w-]+)", {("#\w+", "#\w+")}}',
                         (PROJECT / 'src/app/grid/WidgetConfiguration.cpp').read_text()))
CHOICES = {}  # what the editor can change, by kind of widget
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
        'guid': guid, 'channel-id': channel, 'widget-id': kind, 'layer-level': LAYERS.get(kind, 0),
        'origin': vector(*origin),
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
    for old in 'Widgets', 'WidgetConfigurations', 'CompositeBlocks':
        shutil.rmtree(folder / old, ignore_errors=True)
    for order, (block, (icon, takes, inside)) in enumerate(OWN_BLOCKS.items()):
        own = str(uuid.uuid5(uuid.UUID(guid), block))
        if any(re.search(rf'\b{block}\b', strip) for strip in strips):
            write(folder / 'CompositeBlocks' / own, 'compositeBlock.json',
                  user_made(order, 'Widget', '', f'/{icon}', takes, inside))
        strips = [re.sub(rf'\b{block}\b', own, strip) for strip in strips]
    # Leaves room between the strips, because the app does not separate overlapping ones. Two short strips in a row are
    # placed side by side.
    placed, y, below, was_short = [], 2.0, 0, False
    for strip in strips:
        sequence = Reader(strip).sequence()
        is_short = '[' not in strip and len(sequence['instructions']) == 2
        is_beside = is_short and was_short
        y = y if is_beside else round(y - below, 1)
        placed.append({'position': {'x': 3.0 if is_beside else -4.0, 'y': y}, 'PositionedObject': sequence})
        below = 4.2 + 0.5 * ('LoopForever' in strip) + 2.8 * ('IfSwitch' in strip) + 0.5 * ('IfNumber' in strip)
        was_short = is_short and not is_beside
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
for guid, name, product, order, background, strips, widgets in ACTIVITIES:
    write_activity(guid, name, strips, widgets, Contexts=[product], ColorScheme=product, Order=order,
                   Background=background,
                   UseDefaultThumbnail=(ROOT / guid / 'default-controller-preview.png').exists())  # see tools/look
