"""Draws the recorder's buttons: icons with white lines, so that the app can tint them, and a face for each voice."""

from pictures import INK, PIN, write

YELLOW, ORANGE, OLIVE, BLUE, GREEN = '#FFF197', '#FFCA98', '#BCC38B', '#6796F5', '#C0FFBF'


def dot(x, y, r, color='#fff'):
    return f'<circle cx="{x}" cy="{y}" r="{r}" fill="{color}" stroke="none"/>'


# Drawn on 24 x 24.
ICONS = {
    'record': '<rect x="8.5" y="2.5" width="7" height="12" rx="3.5"/>'
              '<path d="M4.8 11.3a7.2 7.2 0 0 0 14.4 0M12 18.5v2.8"/>',
    'play': '<path d="M6.5 5.1v13.8a1.6 1.6 0 0 0 2.42 1.37l11.5-6.9a1.6 1.6 0 0 0 0-2.74L8.92 3.73A1.6 1.6 0 0 0 '
            '6.5 5.1z"/>',
    'stop': '<rect x="5" y="5" width="14" height="14" rx="3" fill="#fff"/>',
    'icon': '<rect x="3.5" y="3.5" width="17" height="17" rx="4"/><path d="M4 17l4.5-4.5L12 16l3-3 5 5"/>'
            + dot(15.5, 8.5, 1.5),
    'own-voice': '<circle cx="12" cy="12" r="9"/><path d="M8 14.5a4.8 4.8 0 0 0 8 0"/>' + dot(8.8, 9.8, 1.3)
                 + dot(15.2, 9.8, 1.3),
}

# Drawn on 72 x 72.
VOICES = {
    'chipmunk': f'<g fill="{ORANGE}"><circle cx="15" cy="18" r="8"/><circle cx="57" cy="18" r="8"/>'
                '<path d="M36 9c14 0 21 8 22 19 1 6 9 9 9 18 0 12-14 18-31 18S5 58 5 46c0-9 8-12 9-18C15 17 22 9 36 '
                '9z"/></g><path d="M29 11v8M36 10v12M43 11v8" stroke-width="3"/>'
                '<path d="M36 40c4-5 11-6 16-3 6 4 6 12 1 16-4 3-10 5-17 5s-13-2-17-5c-5-4-5-12 1-16 5-3 12-2 16 3z" '
                'fill="#fff" stroke="none"/>'
                + dot(23, 31, 3, INK) + dot(49, 31, 3, INK)
                + '<path d="M29.5 48h13v9a2 2 0 0 1-2 2h-9a2 2 0 0 1-2-2zM36 48v11" fill="#fff" stroke-width="2.8"/>'
                + dot(36, 41, 5, PIN),
    'monster': f'<path d="M16 22 9 5l17 8zM56 22l7-17-17 8z" fill="{YELLOW}"/>'
               f'<path d="M8 62V36a28 28 0 0 1 56 0v26l-9.3-6-9.3 6-9.4-6-9.3 6-9.4-6z" fill="{GREEN}"/>'
               '<circle cx="36" cy="28" r="10" fill="#fff"/>'
               '<path d="M20 45h32M25 45l4 6 4-6M39 45l4 6 4-6" fill="#fff"/>' + dot(36, 28, 5, PIN),
    'robot': '<path d="M36 19V9M6 35v11M66 35v11"/>'
             f'<rect x="12" y="19" width="48" height="42" rx="10" fill="{BLUE}"/><g fill="#fff">'
             '<circle cx="26" cy="34" r="6.5"/><circle cx="46" cy="34" r="6.5"/>'
             '<rect x="23" y="47" width="26" height="8" rx="3"/></g><path d="M31.5 47v8M40.5 47v8" stroke-width="2.5"/>'
             + dot(26, 34, 2.4, INK) + dot(46, 34, 2.4, INK) + dot(36, 8, 5, PIN),
    'sloth': f'<circle cx="36" cy="36" r="29" fill="{OLIVE}"/>'
             '<path d="M36 22c6-6 22-3 22 14 0 14-11 21-22 21S14 50 14 36c0-17 16-20 22-14z" fill="#fff" '
             'stroke="none"/>'
             f'<path d="M17 41c2-8 8-11 14-9M55 41c-2-8-8-11-14-9" stroke="{OLIVE}" stroke-width="9"/>'
             '<path d="M21 36c2 2.5 6 2.5 8 0M43 36c2 2.5 6 2.5 8 0M26 49c5 5 15 5 20 0"/>' + dot(36, 43, 5, PIN),
}

if __name__ == '__main__':
    for pictures, size, units, color, width in ((ICONS, 48, 24, '#fff', 2), (VOICES, 72, 72, INK, 3.5)):
        for name, shapes in pictures.items():
            write(f'recorder/{name}', size, size, f'<g fill="none" stroke="{color}" stroke-width="{width}" '
                  f'stroke-linecap="round" stroke-linejoin="round">{shapes}</g>', (0, 0, units, units))
