"""Draws the icons of buttons and widgets on a grid of 24 x 24, with white lines, so that the app can tint them."""

from icons import HAND, TOUCH
from library import star
from pictures import PAPER, write


def dot(x, y, r=1.4):
    return f'<circle cx="{x}" cy="{y}" r="{r}" fill="{PAPER}" stroke="none"/>'


def line(d, more=''):
    return f'<path d="{d}"{more}/>'


def ring(x, y, r):
    return f'<circle cx="{x}" cy="{y}" r="{r}"/>'


def box(x, y, width, height, r):
    return f'<rect x="{x}" y="{y}" width="{width}" height="{height}" rx="{r}"/>'


def flake(x, y):
    return line(f'M{x} {y - 3}v6M{x - 2.6} {y - 1.5}l5.2 3M{x + 2.6} {y - 1.5}l-5.2 3')


def level(count):
    """Three stars. The first `count` of them are highlighted."""
    faint = ' opacity=".3"'
    return ''.join(f'<path d="{star(x, y, 4.6, 2)}" fill="{PAPER}" stroke-width=".8"{faint if i >= count else ""}/>'
                   for i, (x, y) in enumerate([(5.7, 16), (12, 7), (18.3, 16)]))


play, pause, halt = line('M7.5 5v14L19 12z'), line('M8 5.5v13M16 5.5v13'), \
    line('M7.5 5.5h9a2 2 0 0 1 2 2v9a2 2 0 0 1-2 2h-9a2 2 0 0 1-2-2v-9a2 2 0 0 1 2-2z')
plus, minus = line('M12 5v14M5 12h14'), line('M5 12h14')

BUTTONS = {
    'add': plus,
    'arrow-left': line('M19.5 12h-15M10.5 5.5 4 12l6.5 6.5'),
    'back': line('M15 5l-7 7 7 7'),
    'check': line('M4.5 12.5 9.5 17.5 19.5 7'),
    'close': line('M6 6l12 12M18 6 6 18'),
    'copy': box(8.5, 8.5, 12, 12, 2.5) + line('M15.5 5.5a2 2 0 0 0-2-2h-8a2 2 0 0 0-2 2v8a2 2 0 0 0 2 2'),
    'delete': line('M8.5 5h10A2.5 2.5 0 0 1 21 7.5v9a2.5 2.5 0 0 1-2.5 2.5h-10L2.5 12zM11.5 9.5l5 5M16.5 9.5l-5 5'),
    'down': line('M5 9l7 7 7-7'),
    'dots': dot(5.5, 12, 1.9) + dot(12, 12, 1.9) + dot(18.5, 12, 1.9),
    'expand': line('M14 4.5h5.5V10M10 19.5H4.5V14M19.5 4.5l-6 6M4.5 19.5l6-6'),
    'fit': line('M4 9V5.5A1.5 1.5 0 0 1 5.5 4H9M15 4h3.5A1.5 1.5 0 0 1 20 5.5V9M20 15v3.5a1.5 1.5 0 0 1-1.5 1.5H15'
                'M9 20H5.5A1.5 1.5 0 0 1 4 18.5V15'),
    'grip': line('M5 9h14M5 15h14'),
    'help': ring(12, 12, 9) + line('M9.5 9.7a2.6 2.6 0 1 1 3.9 2.3c-.9.5-1.4 1-1.4 2') + dot(12, 16.9, 1.3),
    'info': ring(12, 12, 9) + line('M12 11v5.5') + dot(12, 7.6),
    'list': ''.join(dot(5, y, 1.6) + line(f'M10 {y}h10') for y in (6, 12, 18)),
    'lock': box(5, 10.5, 14, 10, 2.5) + line('M8 10.5V8a4 4 0 0 1 8 0v2.5'),
    'minus': minus,
    'next': line('M9 5l7 7-7 7'),
    'pencil': line('M4.5 19.5l1-4.5L16 4.5a2 2 0 0 1 2.8 0l.7.7a2 2 0 0 1 0 2.8L9 18.5z'),
    'play': play,
    'redo': line('M20 9.5H9.5a5 5 0 0 0 0 10H15M15.5 4.8l4.7 4.7-4.7 4.7'),
    'restart': line('M6.3 6.8a8.3 8.3 0 1 1-2.6 5.7M6 2.8v4.4h4.4'),
    'stop': f'<g fill="{PAPER}">{box(5, 5, 14, 14, 3)}</g>',
    'trash': line('M4 6.5h16M9.5 6.5V4h5v2.5M6 6.5l1 13a1.5 1.5 0 0 0 1.5 1.3h7A1.5 1.5 0 0 0 17 19.5l1-13'
                  'M10.3 11v5.5M13.7 11v5.5'),
    'undo': line('M4 9.5h10.5a5 5 0 0 1 0 10H9M8.5 4.8 3.8 9.5l4.7 4.7'),
    'unplug': line('M6.5 12l5.5 5.5-1 1a3.9 3.9 0 0 1-5.5-5.5zM5.5 18.5l-3 3M12 6.5l5.5 5.5 1-1A3.9 3.9 0 0 0 13 5.5z'
                   'M18.5 5.5l3-3'),

    # screens, hubs, settings and seasons
    'activities': box(5.5, 3, 13, 18, 3) + line('M9.5 16.5h5') + dot(12, 7.4),
    'awake': ring(12, 12, 4.2) + line('M12 2.8v1.7M12 19.5v1.7M2.8 12h1.7M19.5 12h1.7M5.5 5.5l1.2 1.2M17.3 17.3l1.2 1.2'
                                      'M18.5 5.5l-1.2 1.2M6.7 17.3l-1.2 1.2'),
    'code': line('M8 6.5h1a1 1 0 0 1 1 1V10a2 2 0 0 1 0 4v2.5a1 1 0 0 1-1 1H8a5.5 5.5 0 0 1 0-11z'
                 'M14.5 8.5v-1a1 1 0 0 1 1-1h5a1 1 0 0 1 1 1v9a1 1 0 0 1-1 1h-5a1 1 0 0 1-1-1v-1a4.5 4.5 0 0 0 0-7z'),
    # a phone and a hub
    'connect': box(2, 10.5, 6, 11, 2) + dot(5, 18, 1) + ring(16.2, 16, 4.9) + dot(16.2, 16, 1.4) +
    line('M9.2 7.2a4.6 4.6 0 0 1 5.6 0M6 3.7a9.2 9.2 0 0 1 12 0'),
    'language': ring(12, 12, 9) + line('M3.5 9.3h17M3.5 14.7h17M12 3c-5 5-5 13 0 18M12 3c5 5 5 13 0 18'),
    'level-1': level(1),
    'level-2': level(2),
    'level-3': level(3),
    'pad': box(2.5, 6, 19, 12, 4) + line('M8 10v4M6 12h4') + dot(15, 13.4) + dot(17.8, 10.6),
    'season': line('M12 6 7.5 11.5h2.3l-4.3 6h13l-4.3-6h2.3zM12 17.5v4') + dot(10.3, 15, .9) + dot(13.5, 14.3, .9) +
    f'<path d="{star(12, 4, 2.8, 1.2)}" fill="{PAPER}" stroke-width=".8"/>',
    'season-on': flake(7.5, 7) + flake(17, 11) + flake(8.5, 17.5),
    'settings': ring(14, 7.5, 3.2) + ring(10, 16.5, 3.2) + line('M3.5 7.5h7.3M17.2 7.5h3.3M3.5 16.5h3.3M13.2 16.5h7.3'),
    'fireworks': line('M12 21.5V12M12 7.5V3M15.7 8.3l3-3M8.3 8.3l-3-3M16.5 12h4M7.5 12h-4'),
    'fireworks-on': line('M12 7.8V3M12 16.2V21M7.8 12H3M16.2 12H21M9 9 5.6 5.6M15 9l3.4-3.4M9 15l-3.4 3.4'
                         'M15 15l3.4 3.4') + dot(12, 12, 1.2),
    'sound': line('M3.5 9.5v5H7l5 4.3V5.2L7 9.5zM15.5 9.2a4.3 4.3 0 0 1 0 5.6M18.6 6.2a8.7 8.7 0 0 1 0 11.6'),

    # types of custom blocks
    'type-instruction': line('M6 5h10a2 2 0 0 1 2 2v2.2a3 3 0 0 1 0 5.6V17a2 2 0 0 1-2 2H6a2 2 0 0 1-2-2v-2.2'
                             'a3 3 0 0 0 0-5.6V7a2 2 0 0 1 2-2z'),
    'type-trigger': line('M10 5h6a2 2 0 0 1 2 2v2.2a3 3 0 0 1 0 5.6V17a2 2 0 0 1-2 2h-6a7 7 0 0 1 0-14z'),
    'type-reporter': line('M5 8.5h4.2a3 3 0 0 1 5.6 0H19a2 2 0 0 1 2 2v6a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2v-6'
                          'a2 2 0 0 1 2-2z'),

    # groups of the library of widgets
    'widgets-button': line(HAND + TOUCH),
    'widgets-control': ring(7, 11, 3.2) + ring(17, 15, 3.2) + line('M7 3.5v4.3M7 14.2v6.3M17 3.5v8.3M17 18.2v2.3'),
    'widgets-display': line('M3.2 17.5a8.8 8.8 0 0 1 17.6 0zM12 14l2.7-3.4'),
    'widgets-decoration': line('M8.36 6.98A4 4 0 0 1 15.64 6.98A4 4 0 0 1 17.9 13.92A4 4 0 0 1 12 18.2'
                               'A4 4 0 0 1 6.1 13.92A4 4 0 0 1 8.36 6.98z') + ring(12, 12, 1.6),

    # ways to change a value
    'keypad': ''.join(dot(x, y, 1.7) for y in (6, 12, 18) for x in (6, 12, 18)),
    'slider-vertical': ring(12, 9, 3.6) + line('M12 3v2.4M12 12.6V21'),
    'slider-horizontal': ring(9, 12, 3.6) + line('M3 12h2.4M12.6 12H21'),
    'dial': ring(12, 12, 8.5) + line('M12 12V6.5'),
}

# The names are those that the files of widgets use.
WIDGETS = {
    'up01': line('M5.5 15.5 12 9l6.5 6.5'),
    'down01': line('M5.5 8.5 12 15l6.5-6.5'),
    'up02': line('M5.5 12.5 12 6l6.5 6.5M5.5 18.5 12 12l6.5 6.5'),
    'down02': line('M5.5 5.5 12 12l6.5-6.5M5.5 11.5 12 18l6.5-6.5'),
    'plus': plus,
    'minus': minus,
    'play': play,
    'pause': pause,
    'stop': halt,
    'lumaTrack-horn': line('M3 10v4h3.5L16 19.5v-15L6.5 10zM19.5 9.5a4 4 0 0 1 0 5'),
    'lamp': line('M9 16.8a7 7 0 1 1 6 0V20a1 1 0 0 1-1 1h-4a1 1 0 0 1-1-1z'),
    # On ready-made pads only.
    'bell': line('M5 17c1.5-1.5 2-3 2-6.5a5 5 0 0 1 10 0c0 3.5.5 5 2 6.5zM12 5.5V3M10.3 20.5h3.4'),
    'fist': line('M6 9a2.5 2.5 0 0 1 2.5-2.5h8A2.5 2.5 0 0 1 19 9v6a4 4 0 0 1-4 4h-5a4 4 0 0 1-4-4z'
                 'M10.3 6.5v5M14.7 6.5v5M6 13H3'),
    'shovel': line('M19 3l2 2M20 4l-8.5 8.5M8.5 9.5l6 6-2.5 3.5c-2.5 2-6 2-8.5 1.5-.5-2.5-.5-6 1.5-8.5z'),
}


def write_lines(name, size, icon):
    write(name, size, size, f'<g fill="none" stroke="{PAPER}" stroke-width="2" stroke-linecap="round" '
          f'stroke-linejoin="round">{icon}</g>', (0, 0, 24, 24))


if __name__ == '__main__':
    for folder, icons in (('ui/icons', BUTTONS), ('pad/IconAtlas', WIDGETS)):
        for name, icon in icons.items():
            write_lines(f'{folder}/{name}', 48, icon)
