"""Programs as text: `CountLoop(2)[PlaySound(1) End]`, lanes between square brackets.

An input is a value, or a value and what is plugged in instead: `0:TimerRead`.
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
