"""Draws the icons of values that users pick from a short list, such as math functions, and the icons of pickers.

Tinted icons are white lines, which the app shows dark on white or white on dark. The others look like icons of blocks.
"""

import icons
from buttons import BUTTONS, box, dot, line, ring, write_lines
from icons import AGAIN, disc, hub, marked, pin, write_icon
from pictures import INK, PAPER, write
from signs import outline

DIGITS = ['M10.4 9.9l2.2-1.65v7.5', 'M9.7 10.4a2.3 2.2 0 0 1 4.6 0c0 1.5-1.3 2.5-4.6 5.35h4.8',
          'M9.9 8.25h4.2l-2.5 2.95a2.3 2.3 0 1 1-2.1 3.3', 'M13 15.75v-7.5l-3.7 5.3h5.2']
X = 'M8.5 8.5l7 7M15.5 8.5l-7 7'


def text(words, size, middle=(12, 12)):
    return f'<path fill="{PAPER}" stroke="none" d="{outline(words, size, middle)}"/>'


TINTED = {
    'icnInputFalse': BUTTONS['close'],
    'icnInputTrue': BUTTONS['check'],
    'noColorIcon': ring(12, 12, 9) + line('M5.7 18.3 18.3 5.7'),
    'icnMath-round': line('M4 9.5c2.7-3 5.3-3 8 0s5.3 3 8 0M4 15.5c2.7-3 5.3-3 8 0s5.3 3 8 0'),
    'icnMath-floor': line(X + 'M4 4v16h3.5M20 4v16h-3.5'),
    'icnMath-ceil': line(X + 'M7.5 4H4v16M16.5 4H20v16'),
    'icnMath-abs': line(X + 'M4 4v16M20 4v16'),
    'icnMath-sqrt': line('M2.5 13.5 5 12l3.8 8L12 4h9.5M14 10.5l5.5 6M19.5 10.5l-5.5 6'),
    'icnMath-square': line('M4 10l8 9M12 10l-8 9M15.8 5.9a2.2 2.1 0 0 1 4.4 0c0 1.5-1.3 2.3-4.4 4.8h4.6'),
    'icnMath-exp': text('e', 19, (9, 14.5)) + line('M16 4l4.5 5M20.5 4 16 9'),
    'icnMath-log10': text('lg', 16),
    'icnMath-log': text('ln', 16),
    'icnMath-rad2deg': line('M16.5 19.5h-13L12 7') + ring(18.5, 6.5, 2.5),
    **{f'icnMath-{name}': text(name, 12.5) for name in ('sin', 'cos', 'tan')},
    **{f'icnMath-{name}': text(name, 9.6) for name in ('asin', 'acos', 'atan')},
    'icnPort-Internal': box(6, 5.5, 12, 13, 3.5) + dot(12, 12, 1.8) +
    line('M6 9.5H2.5M6 14.5H2.5M18 9.5h3.5M18 14.5h3.5'),
    **{f'icnGamepad{i + 1}': box(2.5, 5, 19, 14, 6) + dot(6.5, 12) + dot(17.5, 12) + line(d)
       for i, d in enumerate(DIGITS)},
    'icnArrow-X': line('M3.5 12h17M8 7.5 3.5 12 8 16.5M16 7.5l4.5 4.5-4.5 4.5'),
    'icnArrow-Y': line('M12 3.5v17M7.5 8 12 3.5 16.5 8M7.5 16l4.5 4.5 4.5-4.5'),
    'icnSpeed': line('M4 17a8 8 0 0 1 16 0M12 17l4.5-4.5'),
    'icnSteering': ring(12, 12, 9) + line('M3.3 10.2c2.7 1.2 5.5 1.8 8.7 1.8s6-.6 8.7-1.8M12 12v8.8'),
}

button = disc(12, 12, 9)

PLAIN = {
    **{f'icnHubTilt-{name}': f'<g transform="rotate({angle} 12 12)">{hub}</g>'
       for name, angle in (('normal', 0), ('left', -90), ('right', 90), ('upside_down', 180))},
    'icnHubTilt-upright': icons.box(3.5, 3.5, 17, 17, 3) + disc(12, 12, 4.2) + pin(12, 12),
    'icnHubTilt-bottom_up': icons.box(3.5, 3.5, 17, 17, 3) + line('M8 8.3h8M8 15.7h8') + pin(12, 12),
    'icnHubTilt-auto': marked(hub, AGAIN),
    'icnButton-Minus': button + line('M7.5 12h9') + pin(12, 12),
    'icnButton-Empty': button,
    'icnButton-Plus': button + line('M12 7.5v9M7.5 12h9') + pin(12, 12),
    'icnButton-Power': button + line('M9.2 8.8a4.3 4.3 0 1 0 5.6 0M12 6.8v3') + pin(12, 12.6, 1.6),
    'icnButton-Stop': button + icons.box(8.7, 8.7, 6.6, 6.6, .5, INK) + pin(12, 12),
}

PICKERS = {
    # For speed and steering, the app mirrors the icon of the lowest value to get the icon of the highest.
    'parameterSpeedMinValue': BUTTONS['restart'],
    'parameterPowerMinValue': line('M4 17a8 8 0 0 1 16 0M12 17l-4.5-4.5'),
    'parameterPowerMaxValue': TINTED['icnSpeed'],
    'parameterSteeringMinValue': line('M19 19.5V14a5.5 5.5 0 0 0-5.5-5.5H5M9.5 4 5 8.5 9.5 13'),
    'parameterDistanceMaxValue': line('M3 12h11.5M10 7.5l4.5 4.5-4.5 4.5M20 4.5v15'),
    'AdornerSwitcherLatinVariable': text('a', 24),
    'AdornerSwitcherCyrillicVariable': text('я', 24),
}

if __name__ == '__main__':
    for name, icon in TINTED.items():
        write_lines(f'SimpleParameterLooks/{name}', 108, icon)
    for name, icon in PLAIN.items():
        write_icon(f'SimpleParameterLooks/{name}', 108, icon)
    for name, icon in PICKERS.items():
        write_lines(f'pickers/{name}', 48, icon)
    write('pickers/disc', 216, 216, f'<circle cx="108" cy="108" r="108" fill="{PAPER}"/>')
    # The tip of a picker's panel, which points to the value that it changes.
    write('pickers/tip', 32, 50, f'<path fill="{PAPER}" d="M32 0v50L2.6 27.3a3 3 0 0 1 0-4.6z"/>')
