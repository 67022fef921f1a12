"""Draws the animated icons of the palette's tabs, in 8 frames each.

Only the pin moves, and the parts that are attached to it. At rest, a tab shows the last frame, which looks like the
icon in `icons.py`.
"""

import math

from icons import calculate, disc, distance, joystick, line, motor, own, pencil, pin, sound, start, write_icon

FRAMES = 8


def swing(part, reach):
    return reach * math.sin(2 * math.pi * part)


def hop(part, height):
    return -height * abs(math.sin(2 * math.pi * part))


def turned(angle, x, y, icon):
    return f'<g transform="rotate({angle:.1f} {x} {y})">{icon}</g>'


def moved(x, y, icon):
    return f'<g transform="translate({x:.2f} {y:.2f})">{icon}</g>'


# Each tab: the icon, the part of it that moves, and the function that moves this part. Progress goes from 0 to 1.
TABS = {
    'Flow': (start, pin(11.9, 12), lambda part, it: moved(swing(part, 2.2), 0, it)),
    'Motor': (motor, line('M12 15v-2.6') + pin(12, 15), lambda part, it: turned(360 * part, 12, 15, it)),
    'Sensor': (distance, pin(6.5, 12), lambda part, it: moved(0, swing(part, 2.6), it)),
    'SoundLight': (sound, pin(8.3, 12), lambda part, it: moved(swing(2 * part, 1.6), 0, it)),
    'Math': (calculate, pin(17, 16.5, 2.4), lambda part, it: moved(0, hop(part, 4), it)),
    'Composite': (own, pencil, lambda part, it: moved(-5 * math.sin(math.pi * part), 0, it)),
    'Widgets': (joystick, line('M12 16v-5') + disc(12, 7, 4.2) + pin(12, 7),
                lambda part, it: turned(swing(part, 24), 12, 17, it)),
}

if __name__ == '__main__':
    for name, (icon, moving, move) in TABS.items():
        assert moving in icon
        for frame in range(1, FRAMES + 1):
            write_icon(f'blocks/tabs/{name}-{frame}', 72, icon.replace(moving, move(frame / FRAMES, moving)))
