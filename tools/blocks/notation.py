"""Reads programs that are written as text, such as `CountLoop(2)[PlaySound(1) End]`, and makes their JSON records.

Lanes stand in square brackets, separated by `|`. An input is a value, or a value and the block that is plugged in
instead of it: `0:TimerRead`.
"""

import json
import re


class Reader:
    def __init__(self, text):
        self.words = re.findall(r'[\w./-]+|[^\s\w]', text)

    def next(self):
        return self.words[0] if self.words else ''

    def take(self, word):
        return self.next() == word and bool(self.words.pop(0))

    def block(self):
        name = self.words.pop(0)
        name = re.sub(r'^([NB])(\d)$', r'Parameter-\1\2', name)
        literals, plugged, lanes = [], [], []
        if self.take('('):
            while not self.take(')'):
                literals.append(json.loads(self.words.pop(0)))
                plugged.append(self.block() if self.take(':') else None)
                self.take(',')
        if self.take('['):
            lanes.append(self.sequence())
            while self.take('|'):
                lanes.append(self.sequence())
            self.take(']')
        record = {'operation': name}
        if literals:
            record['literalParams'] = [v if isinstance(v, bool) else float(v) for v in literals]
        if any(plugged):
            record['blockParams'] = plugged
        if lanes:
            record['innerSequences'] = lanes
        return record

    def sequence(self):
        instructions = []
        while self.next() not in ('', '|', ']'):
            instructions.append(self.block())
        return {'instructions': instructions}


def parameter(flavour, initial=0, least=None, most=None):
    if flavour == 'Bool':
        return {'type': 'Bool', 'defaultValue': False}
    record = {'type': 'Dec', 'valueFlavour': flavour, 'defaultValue': float(initial)}
    if least is not None:
        record['minValue'] = float(least)
    if most is not None:
        record['maxValue'] = float(most)
    return record


def user_made(order, color, text, icon, takes, inside):
    """Returns the record of a block that is made of the blocks in `inside`.

    "=" at its beginning marks a reporter. Its type and, optionally, its flavour stand at the end.
    """
    reader = Reader(inside.lstrip('='))
    placed = {'position': {'x': -4.0, 'y': 2.0}}
    is_reporter = inside.startswith('=')
    placed['PositionedObject'] = reader.block() if is_reporter else reader.sequence()
    endless = 'LoopForever' in inside
    return {
        'blockType': 2 if is_reporter else 1 if inside.startswith('StartOnTrue') else 0,
        'variant': False,
        **({'shape': 'End'} if endless else {}),
        'colorable': False,
        'displayName': text,
        'iconFilePath': icon,
        'colorName': color,
        'order': order,
        'editable': False,
        'category': 'Composite',
        'parameters': [parameter(*each) for each in takes],
        'numberOfInnerSequences': 0,
        **({'outputType': reader.words.pop(0)} if is_reporter else {}),
        **({'outputFlavour': reader.words.pop(0)} if reader.words else {}),
        'canvas': {
            'positionedSequences': [] if is_reporter else [placed],
            'positionedDataBlocks': [placed] if is_reporter else [],
            'viewState': {'position': {'x': 0.0, 'y': 0.0}, 'scale': 4.0},
        },
    }


def without_turns(port, least, most, middle=0):
    """Returns a block that sets the motor's current position to `middle`, unless it is between `least` and `most`.

    Another model may have turned the motor many times. A block that moves to a position would first undo all these
    turns. `least` and `most` lie somewhat beyond the positions that the model uses. Between them, the position must not
    be set, because the motor may be moving, and the hub reports its position late.
    """
    position = f'0:TachoMotorGetPosition({port})'
    return (f'IfSwitch(false:OrOperator(false:LessThanOperator({position}, {least}), '
            f'false:GreaterThanOperator({position}, {most})))[TachoMotorPresetPosition({port}, {middle})|]')
