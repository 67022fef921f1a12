"""Draws the app's icon, and the pictures of its first screens: its name, flags, and the kinds of new activities.

Also draws the holly for Christmas.
"""

from icons import INSTRUCTIONS
from pictures import INK, PAPER, PAPER_EDGE, PIN, write
from pieces import EDGE, bite, tongue
from regions import combine, moved, outline, path
from signs import outline as lettering

FLOW, MOTOR = ('#FFF197', '#C1B55F'), ('#BCC38B', '#6C7D59')
WHITE = (PAPER, PAPER_EDGE)


def piece(corners, colors, pitch=None):
    """A block in its colours. If its pitch is given, there is a pin on its tongue."""
    body = outline(*corners)
    face = combine(lambda here, below: here and below, body, moved(body, -EDGE))
    return f'<path fill="{colors[1]}" d="{path(body)}"/><path fill="{colors[0]}" d="{path(face)}"/>' + \
        (f'<circle cx="{pitch - 3}" cy="77" r="5.5" fill="{colors[1]}"/>' if pitch else '')


def on_block(icon, x, size=92):
    return (f'<g transform="translate({x - size / 2} {73 - size / 2}) scale({size / 24:.4f})" fill="none" '
            f'stroke="{INK}" stroke-width="2" stroke-linecap="round" stroke-linejoin="round">{icon}</g>')


def regular(width, colors):
    return piece([(0, 0, 20), (width - 2, 0, 20), tongue(width, 77), (width - 2, 152, 20), (0, 152, 20), bite(0, 77)],
                 colors, width)


flag = (f'<path fill="{PAPER}" d="M6 4.5h12.5l-3 4.25 3 4.25H6"/><path d="M6 3.5V20"/>'
        f'<circle cx="6" cy="20" r="2" fill="{PIN}" stroke="none"/>')
start = piece([(0, 0, 76), (170, 0, 20), tongue(172, 77), (170, 152, 20), (0, 152, 76)], FLOW, 172) + \
    on_block(INSTRUCTIONS['Start'], 94)
end = piece([(0, 0, 20), (170, 0, 76), (170, 152, 76), (0, 152, 20), bite(0, 77)], FLOW) + on_block(flag, 78)
NAME = lettering('Kınetra', 100, (225.7, 74.75))  # the dot of its i is a pin
name = regular(440, WHITE) + \
    f'<path fill="{INK}" fill-rule="evenodd" d="{NAME}"/>' + \
    f'<circle cx="124.3" cy="40.5" r="10" fill="{PIN}"/>'


# Aligned to a grid of 16 x 16, so that it is still sharp at that size.
icon = piece([(0, 0, 20), (140, 0, 20), tongue(142, 70), (140, 140, 20), (0, 140, 20), bite(0, 70)], FLOW) + \
    f'<path fill="{INK}" d="{lettering("K", 125, (73, 65))}"/><circle cx="137" cy="70" r="12" fill="{PIN}"/>'


def row(*pieces):
    """Places pieces side by side, each by its pitch. Earlier ones are drawn on top."""
    places, x = [], 0
    for drawn, pitch in pieces:
        places.append(f'<g transform="translate({x} 0)">{drawn}</g>')
        x += pitch
    return ''.join(reversed(places))


coding = row((start, 172), (regular(150, MOTOR) + on_block(INSTRUCTIONS['MotorPower'], 74), 150), (end, 172))


def plate(x, y, width, height, color=WHITE, r=18, edge=6):
    return (f'<rect x="{x}" y="{y + edge}" width="{width}" height="{height}" rx="{r}" fill="{color[1]}"/>'
            f'<rect x="{x}" y="{y}" width="{width}" height="{height}" rx="{r}" fill="{color[0]}"/>')


def knob(x, y, r, color):
    return plate(x - r, y - r, 2 * r, 2 * r, color, r) + f'<circle cx="{x}" cy="{y}" r="{r / 6:.1f}" fill="{PAPER}"/>'


GREEN, BLUE, YELLOW = ('#01DD8D', '#018756'), ('#1A36D9', '#062C6F'), ('#FFD500', '#EDBA00')
FIELD = ('#EDF2F4', WHITE[1])  # darker than the white card below it
controller = plate(0, 0, 190, 190, FIELD) + '<circle cx="95" cy="95" r="78" fill="#DCE4E8"/>' + knob(112, 82, 38, BLUE) + \
    plate(212, 0, 66, 190, FIELD) + '<rect x="239" y="24" width="12" height="142" rx="6" fill="#DCE4E8"/>' + \
    knob(245, 74, 22, GREEN) + plate(300, 0, 130, 190, FIELD) + plate(312, 12, 106, 74, YELLOW, 12) + \
    plate(312, 98, 106, 74, YELLOW, 12) + \
    f'<path d="M365 36v26M352 49h26M352 135h26" stroke="{INK}" stroke-width="5" stroke-linecap="round"/>'

# Flags, drawn on 48 x 32. Their outer stripes have round corners.
german = '<path fill="#000" d="M6 0h36a6 6 0 0 1 6 6v4.7H0V6a6 6 0 0 1 6-6z"/>' \
    '<path fill="#D8232A" d="M0 10.6h48v10.8H0z"/>' \
    '<path fill="#FFCC1A" d="M0 21.3h48V26a6 6 0 0 1-6 6H6a6 6 0 0 1-6-6z"/>'
american = f'<rect width="48" height="32" rx="6" fill="{PAPER}"/>' \
    '<path fill="#C62839" d="M6 0h36a6 6 0 0 1 5.8 4.6H.2A6 6 0 0 1 6 0z' \
    'M.2 27.4h47.6A6 6 0 0 1 42 32H6a6 6 0 0 1-5.8-4.6z' \
    f'M0 9.15h48v4.55H0zM0 18.3h48v4.55H0z"/><path fill="#2B4C9B" d="M6 0h16v18.3H0V6a6 6 0 0 1 6-6z"/>' + \
    ''.join(f'<circle cx="{x}" cy="{y}" r="1.4" fill="{PAPER}"/>' for x, y in
            [(x, y) for y in (4.2, 9.2, 14.2) for x in (5, 11, 17)])

leaf = 'M0 0C4-10 8-12 16-12q0-8 8-12 6 6 14 4 6-6 14-2-2 8 4 13-4 8-12 8-2 8-11 8-6 6-14 3Q8 10 0 0z'
holly = ''.join(f'<g transform="translate(70 {y}) rotate({angle})"><path fill="{color}" stroke="{INK}" '
                f'stroke-width="3" stroke-linejoin="round" d="{leaf}"/><path stroke="{INK}" stroke-width="2.5" '
                'stroke-linecap="round" d="M8-1 42-7"/></g>' for y, angle, color in ((50, 20, '#5FAE6B'), (48, 172, '#5FAE6B'))) + \
    ''.join(f'<circle cx="{x}" cy="{y}" r="9" fill="{PIN}" stroke="{INK}" stroke-width="3"/>'
            for x, y in ((62, 54), (78, 56), (70, 42)))

if __name__ == '__main__':
    write('shell/icon', 256, 256, icon, (0, -10, 160, 160))
    write('shell/splash-start', 186, 152, start)
    write('shell/splash-name', 454, 152, name)
    write('shell/splash-end', 170, 152, end)
    write('shell/coding', 290, 90, coding, (0, 0, 492, 152))
    write('shell/controller', 290, 132, controller, (0, 0, 430, 196))
    write('flags/de-DE', 48, 32, german)
    write('flags/en-US', 48, 32, american)
    write('seasons/holly', 140, 100, holly)
