"""Makes the sounds for the days on which the app is decorated. Needs oggenc (vorbis-tools).

At Christmas, the app also plays `JingleBells` from songs.py.
"""

import random

from songs import STEPS, bars, recording
from sounds import ASSETS, at, fade, glide, mix, noise, swell, times, together, tone, write

TANNENBAUM = "d | g/ g/ g1.5 a/ | b/ b/ b1.5 b/ | a/ b/ c' f# | a g1.5 d'/ | d'/ b/ e'1.5 d'/ | d'/ c'/ c'1.5 c'/ | " \
    "c'/ a/ d'1.5 c'/ | c'/ b/ b d | g/ g/ g1.5 a/ | b/ b/ b1.5 b/ | a/ b/ c' f# | a g2"


def crackle(seconds):
    source = random.Random(4)
    return mix(*((source.uniform(0.15, seconds), noise(0.03, at(0.8), fade(0.008), i)) for i in range(60)))


SOUNDS = {
    'Tannenbaum': lambda: recording(bars(TANNENBAUM), 60 / 100, STEPS['g']),
    'Rocket': lambda: together(noise(0.9, glide(0.1, 0.6, 0.9), swell(0.9, 0.3)),
                               tone(0.9, glide(500, 1900, 0.9), times(at(0.15), swell(0.9, 0.3)))),
    'Burst': lambda: together(tone(1.3, glide(120, 40, 0.3), fade(0.2), [1, 0.3]),
                              noise(1.3, glide(0.5, 0.03, 0.5), fade(0.2)), [s * 0.5 for s in crackle(1.2)]),
}

if __name__ == '__main__':
    target = ASSETS.parent / 'seasons'
    target.mkdir(exist_ok=True)
    for name, make in SOUNDS.items():
        write(target / f'{name}.ogg', make())
