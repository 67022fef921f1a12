"""Draws the pieces that blocks are put together from.

Each piece is cut out of the outline of a whole block, so that all pieces of a block fit without gaps or overlaps.
Coordinates are in canvas units. x points right and y down from the corner of the block's pitch, which is the space
that it takes among other blocks; its body is 2 units smaller at the right and below. The app replaces white with the
first colour of the block, and black with the second.

Each row of PIECES: file below assets/blocks, outline, where it is cut out (left, top, right, bottom), and the borders
that are not stretched with the piece (left, bottom, right, top). The part that is stretched must look the same
everywhere.
"""

from pictures import ASSETS, INK, PAPER, PAPER_EDGE, write
from regions import INNER, Joint, combine, moved, outline, path

PIECES = [
    # A plain instruction, 150 x 154. Its tongue reaches 14 beyond the pitch.
    ('instruction-left', 'instruction', (0, 0, 33, 154), (0, 112, 0, 22)),        # bite; also for blocks with lanes
    ('instruction-right', 'instruction', (105, 0, 164, 154), (0, 112, 47, 22)),   # tongue
    ('body', 'instruction', (33, 114, 45, 154), (0, 30, 0, 0)),                   # between sockets
    ('socket-number', 'instruction', (45, 104, 105, 154), (0, 30, 0, 0)),         # hole for the knob of a reporter
    ('socket-truth', 'instruction-truth', (45, 104, 105, 154), (0, 30, 0, 0)),
    ('round-left', 'start', (0, 0, 80, 154), (0, 0, 0, 0)),
    ('round-right', 'end', (105, 0, 197, 154), (0, 0, 80, 0)),                    # the pitch ends at 197

    # A loop, 174 high. From left to right: head 150, lane 150, post 50. The roof is 18 high.
    ('loop-head', 'loop', (105, 0, 164, 174), (0, 112, 47, 24)),                  # tongue into the lane, roof above it
    ('loop-roof', 'loop', (290, 0, 300, 24), (0, 0, 4, 0)),                       # up to the post, with its corner
    ('loop-post', 'loop', (300, 0, 364, 174), (0, 112, 0, 24)),                   # bite and tongue

    # An endless loop. From left to right: post 50, lane 150, round end 160.
    ('forever-left', 'forever', (0, 0, 64, 174), (0, 112, 0, 24)),
    ('forever-post', 'forever-tall', (200, 0, 229, 40), (0, 4, 0, 24)),           # stands on the end
    ('forever-bite', 'forever', (200, 0, 272, 174), (0, 0, 0, 0)),
    ('forever-end', 'forever', (272, 0, 360, 174), (0, 0, 0, 0)),

    # If-else, 324 high: head 150, post, two lanes of 150, post. 'plain' posts have no bite, as a bar ends the lane.
    ('head-end', 'if-else', (105, 0, 154, 158), (0, 0, 8, 0)),                    # inner corner at (154, 152)
    ('if-else-left-top', 'if-else', (154, 0, 208, 154), (0, 0, 0, 0)),            # tongue into the lane
    ('if-else-left-bottom', 'if-else', (154, 202, 208, 324), (0, 112, 0, 0)),
    ('if-else-right-top', 'if-else', (344, 0, 398, 154), (0, 0, 0, 0)),           # bite and tongue
    ('if-else-right-bottom', 'if-else', (344, 202, 398, 324), (0, 112, 0, 0)),
    ('if-else-right-top-plain', 'if-else-plain', (344, 0, 398, 154), (0, 0, 0, 0)),
    ('if-else-right-bottom-plain', 'if-else-plain', (344, 202, 398, 324), (0, 112, 0, 0)),
    ('lane-bar', 'lane-bar', (0, 39, 34, 115), (18, 0, 5, 0)),                    # its right end touches the post at 34
    ('if-else-palette', 'if-else-palette', (154, 0, 258, 154), (0, 0, 0, 0)),     # two holes for lanes
    ('lane-empty', 'lane-empty', (0, 0, 72, 72), (34, 34, 34, 34)),               # white at 20 %; 13 clear all round
    ('lane-slot', 'lane-slot', (0, 0, 36, 36), (14, 14, 14, 14)),                 # white at 20 %, for the palette

    # A switch with three lanes, 494 high: head 150, column with the lanes' numbers, lanes of 150, column with buttons.
    ('switch-left-top', 'switch', (154, 0, 316, 154), (0, 0, 0, 0)),
    ('switch-left', 'switch', (154, 202, 316, 324), (0, 112, 0, 0)),
    ('switch-left-bottom', 'switch', (154, 372, 316, 494), (0, 112, 0, 0)),
    ('switch-right-top', 'switch', (452, 0, 616, 154), (0, 0, 0, 0)),
    ('switch-right', 'switch', (452, 202, 616, 324), (0, 112, 0, 0)),
    ('switch-right-bottom', 'switch', (452, 372, 616, 494), (0, 112, 0, 0)),
    ('switch-right-top-plain', 'switch-plain', (452, 0, 616, 154), (0, 0, 0, 0)),
    ('switch-right-plain', 'switch-plain', (452, 202, 616, 324), (0, 112, 0, 0)),
    ('switch-right-bottom-plain', 'switch-plain', (452, 372, 616, 494), (0, 112, 0, 0)),
    ('switch-palette', 'switch-palette', (154, 0, 258, 154), (0, 0, 0, 0)),       # three holes for lanes

    # A context: head 150, and a frame of 50 + lane 150 + 50 that reaches 19 above and below it; 190 high from y = 1.
    ('context-head', 'context', (105, 20, 214, 172), (0, 0, 68, 0)),
    ('context-left-top', 'context', (150, 1, 198, 20), (0, 0, 0, 18)),
    ('context-left-bottom', 'context', (150, 172, 198, 191), (0, 18, 0, 0)),
    ('context-right', 'context', (350, 20, 414, 172), (0, 0, 0, 0)),
    ('context-right-top', 'context', (350, 1, 414, 20), (0, 0, 0, 18)),
    ('context-right-bottom', 'context', (350, 172, 414, 191), (0, 18, 0, 0)),
    ('context-bar-top', 'context', (300, 1, 310, 20), (0, 0, 0, 0)),
    ('context-bar-bottom', 'context', (300, 172, 310, 191), (0, 0, 0, 0)),
    ('context-floor', 'context-floor', (0, 0, 48, 40), (0, 0, 0, 0)),             # white at 12 %

    # A reporter, 144 x 85 in a view of 87. Its knob stands on its upper edge.
    ('value-left', 'value', (0, 0, 26, 87), (0, 0, 0, 0)),
    ('value-right', 'value', (102, 0, 144, 87), (0, 0, 26, 0)),
    ('value-body', 'value', (26, 0, 36, 87), (0, 0, 0, 0)),
    ('value-socket-number', 'value', (42, 0, 102, 87), (0, 0, 0, 0)),
    ('value-socket-truth', 'value-truth', (42, 0, 102, 87), (0, 0, 0, 0)),
    ('knob-number', 'value', (46, -14, 98, 0), (0, 0, 0, 0)),
    ('knob-truth', 'value-truth', (46, -14, 98, 0), (0, 0, 0, 0)),

    # An operator: a beam with two sockets, 356 x 31, and a column with the sign, 85 high.
    ('operator-left', 'operator', (0, 0, 30, 31), (20, 0, 0, 0)),
    ('operator-right', 'operator', (326, 0, 356, 31), (0, 0, 20, 0)),
    ('operator-body', 'operator', (30, 0, 40, 31), (0, 0, 0, 0)),
    ('operator-center', 'operator', (148, 0, 208, 85), (0, 0, 0, 0)),
    ('operator-socket-number', 'operator', (45, 0, 105, 31), (0, 0, 0, 0)),
    ('operator-socket-truth', 'operator-truth', (45, 0, 105, 31), (0, 0, 0, 0)),

    # An operator in the palette, 249 x 119: beam from y = 20 with sockets at 48 and 201, the sign between them, and a
    # field of 88 x 62 in each socket.
    ('palette-operator-number', 'palette-operator', (94, 6, 155, 105), (0, 0, 0, 0)),
    ('palette-operator-truth', 'palette-operator-truth', (94, 6, 155, 105), (0, 0, 0, 0)),
    ('palette-socket-left-number', 'palette-operator', (0, 20, 94, 51), (0, 0, 0, 0)),
    ('palette-socket-left-truth', 'palette-operator-truth', (0, 20, 94, 51), (0, 0, 0, 0)),
    ('palette-socket-right-number', 'palette-operator', (155, 20, 249, 51), (0, 0, 0, 0)),
    ('palette-socket-right-truth', 'palette-operator-truth', (155, 20, 249, 51), (0, 0, 0, 0)),
    ('palette-field-number', 'palette-field', (4, 37, 92, 115), (0, 0, 0, 0)),
    ('palette-field-truth', 'palette-field-truth', (4, 37, 92, 115), (0, 0, 0, 0)),

    # These pieces keep their own colors.
    ('switch-add', 'button', (0, 0, 64, 69), (0, 0, 0, 0)),                       # white disc, edge 5, plus
    ('switch-remove', 'button', (0, 0, 64, 69), (0, 0, 0, 0)),                    # minus
    ('switch-default', 'dots', (0, 0, 60, 24), (0, 0, 0, 0)),                     # three dots
    ('signal', 'signal', (0, 0, 48, 48), (20, 20, 20, 20)),                       # a white plate behind the icon
    ('field-number', 'field', (0, -14, 120, 62), (0, 0, 0, 0)),                   # a typed value: white, edge, knob
    ('field-truth', 'field-truth', (0, -14, 120, 62), (0, 0, 0, 0)),
    ('field-lane', 'field-lane', (0, 0, 106, 62), (0, 0, 0, 0)),                  # without a knob, in a switch's column
    ('comment', 'comment', (0, 0, 60, 60), (24, 28, 24, 24)),                     # paper with an edge
    ('eyelet', 'eyelet', (0, 0, 14, 14), (0, 0, 0, 0)),
]

EDGE = 7  # the height of the dark lower edge of shapes


class Tongue(Joint):
    """A joint with a pin in it."""


def tongue(pitch, y):
    return Tongue(pitch - 6, y, 20)


def bite(pitch, y):
    return Joint(pitch - 6, y, 22)


# The knob of a reporter, and the socket for it. `line` is the upper edge of the reporter, which hangs 2 units below its
# block. The socket is 2 units larger than the knob on all sides.
def knob(x, line, truth):
    if truth:
        return [(x - 21, line, INNER), (x - 8, line - 14, INNER), (x + 8, line - 14, INNER), (x + 21, line, INNER)]
    return [Joint(x, line + 6, 20)]


def socket(x, line, truth):
    if truth:
        return [(x + 22, line - 2, INNER), (x + 9, line - 16, INNER), (x - 9, line - 16, INNER),
                (x - 22, line - 2, INNER)]
    return [Joint(x, line + 6, 22)]


def box(left, top, right, bottom, r):
    return [(left, top, r), (right, top, r), (right, bottom, r), (left, bottom, r)]


def field(left, top, right, bottom, truth):
    """The field for a typed value. The corners of a field for a boolean are cut off."""
    if not truth:
        corners = box(left, top, right, bottom, 18)
        return [corners[0], *knob((left + right) / 2, top, False), *corners[1:]]
    return [(left, top + 16, 3), (left + 16, top, 3), *knob((left + right) / 2, top, True),
            (right - 16, top, 3), (right, top + 16, 3), (right, bottom - 16, 3), (right - 16, bottom, 3),
            (left + 16, bottom, 3), (left, bottom - 16, 3)]


def outlines(truth):
    """The outlines of whole blocks: corners and joints, clockwise. An outline inside another one is a hole."""
    return {
        'instruction': [[(0, 0, 20), (148, 0, 20), tongue(150, 77), (148, 152, 20), *socket(75, 154, truth),
                         (0, 152, 20), bite(0, 77)]],
        'start': [[(0, 0, 76), (195, 0, 20), (195, 152, 20), (0, 152, 76)]],
        'end': [[(0, 0, 20), (195, 0, 76), (195, 152, 76), (0, 152, 20)]],
        'loop': [[(0, 0, 20), (348, 0, 20), tongue(350, 97), (348, 172, 20), (300, 172, 20), bite(300, 97),
                  (300, 18, INNER), (148, 18, INNER), tongue(150, 97), (148, 172, 20), (0, 172, 20)]],
        'forever': [[(0, 0, 20), (358, 0, 86), (358, 172, 86), (200, 172, 20), bite(200, 97), (200, 18, INNER),
                     (48, 18, INNER), tongue(50, 97), (48, 172, 20), (0, 172, 20), bite(0, 97)]],
        'forever-tall': [[(0, 0), (225, 0, 20), (225, 40, INNER), (300, 40), (300, 80), (200, 80), (200, 18), (0, 18)]],
        'if-else': [[(0, 0), (192, 0, 19), tongue(194, 77), tongue(194, 247), (192, 322, 19), (154, 322, 19),
                     (154, 152, INNER), (0, 152)],
                    [(344, 0, 19), (382, 0, 19), tongue(384, 77), (382, 322, 19), (344, 322, 19), bite(344, 247),
                     bite(344, 77)]],
        'if-else-plain': [[(344, 0, 19), (382, 0, 19), tongue(384, 77), (382, 322, 19), (344, 322, 19)]],
        'lane-bar': [[(0, 43, 10), (34, 43, INNER), (34, 0), (80, 0), (80, 160), (34, 160), (34, 111, INNER),
                      (0, 111, 10), bite(0, 77)]],
        'if-else-palette': [[(0, 0), (242, 0, 20), tongue(244, 77), (242, 152, 20), (0, 152)],
                            box(160, 14, 222, 64, 12), box(160, 78, 222, 128, 12)],
        'switch': [[(0, 0), (300, 0, 20), tongue(302, 77), tongue(302, 247), tongue(302, 417), (300, 492, 20),
                    (154, 492, 20), (154, 152, INNER), (0, 152)],
                   [(452, 0, 20), (600, 0, 20), tongue(602, 77), (600, 492, 20), (452, 492, 20), bite(452, 417),
                    bite(452, 247), bite(452, 77)]],
        'switch-plain': [[(452, 0, 20), (600, 0, 20), tongue(602, 77), (600, 492, 20), (452, 492, 20)]],
        'switch-palette': [[(0, 0), (242, 0, 20), tongue(244, 77), (242, 152, 20), (0, 152)],
                           box(160, 14, 222, 46, 12), box(160, 60, 222, 92, 12), box(160, 106, 222, 138, 12)],
        'context': [[(0, 20), (150, 20), (150, 1, 13), (398, 1, 13), tongue(400, 97), (398, 191, 13), (150, 191, 13),
                     (150, 172), (0, 172)],
                    [(198, 18), (350, 18), bite(350, 97), (350, 174), (198, 174), tongue(200, 97)]],
        'value': [[(0, 0, 18), *knob(72, 0, truth), (144, 0, 18), (144, 83, 18), *socket(72, 85, truth), (0, 83, 18)]],
        'operator': [[(0, 0, 14), (356, 0, 14), (356, 29, 14), (204, 29, INNER), (204, 83, 16), (152, 83, 16),
                      (152, 29, INNER), *socket(75, 31, truth), (0, 29, 14)]],
        'palette-operator': [[(0, 20, 14), *knob(124.5, 20, truth), (249, 20, 14), (249, 49, 14),
                              *socket(201, 51, truth), (151, 49, INNER), (151, 103, 16), (98, 103, 16), (98, 49, INNER),
                              *socket(48, 51, truth), (0, 49, 14)]],
        'palette-field': [field(4, 51, 92, 113, truth)],
        'field': [field(0, 0, 120, 62, truth)],
        'field-lane': [box(0, 0, 106, 62, 18)],
        'comment': [box(0, 0, 60, 60, 8)],
    }


def draw(name, cut):
    truth = name.endswith('-truth')
    loops = outlines(truth)[name.removesuffix('-truth')]
    area = [edge for loop in loops for edge in outline(*loop)]
    left, top, right, bottom = cut
    # 1 unit larger than the cut on all sides, so that the picture is filled up to its borders.
    window = outline((left - 1, top - 1), (right + 1, top - 1), (right + 1, bottom + 1), (left - 1, bottom + 1))
    # The face and the dark edge overlap a little, so that nothing shines through between them.
    face = combine(lambda *inside: all(inside), area, moved(area, 3 - EDGE), window)
    edge = combine(lambda here, below, seen: here and not below and seen, area, moved(area, -EDGE), window)
    pins = [f'<circle cx="{item.x + 3}" cy="{item.y}" r="5.5"/>' for loop in loops for item in loop
            if isinstance(item, Tongue) and left < item.x < right and top < item.y < bottom]
    dark = f' fill="{PAPER_EDGE}"' if name.startswith(('field', 'comment')) else ''
    drawn = [f'<path{colour} d="{path(part)}"/>' for colour, part in ((f' fill="{PAPER}"', face), (dark, edge)) if part]
    return ''.join(drawn + pins)


def disc(sign):
    return (f'<circle cx="32" cy="37" r="32" fill="{PAPER_EDGE}"/><circle cx="32" cy="32" r="32" fill="#fff"/>'
            f'<path d="{sign}" stroke="{INK}" stroke-width="2.7" stroke-linecap="round"/>')


PLAIN = {
    'switch-add': disc('M32 22.7v18.6M22.7 32h18.6'),
    'switch-remove': disc('M22.7 32h18.6'),
    'switch-default': ''.join(f'<circle cx="{x}" cy="12" r="4.7" fill="{INK}"/>' for x in (13.8, 30, 46.2)),
    'signal': '<rect width="48" height="48" rx="16" fill="#fff"/>',
    'lane-empty': '<rect x="13" y="13" width="46" height="46" rx="20" fill="#fff" opacity="0.2"/>',
    'lane-slot': '<rect width="36" height="36" rx="12" fill="#fff" opacity="0.2"/>',
    'context-floor': '<rect width="48" height="40" fill="#fff" opacity="0.12"/>',
    'eyelet': f'<circle cx="7" cy="7" r="4.9" fill="#fff" stroke="{INK}" stroke-width="4.2"/>',
}


if __name__ == '__main__':
    catalogue = ASSETS / 'catalogue.txt'
    lines = [line for line in catalogue.read_text().splitlines() if ' blocks/' not in line]
    for name, outline_name, cut, border in PIECES:
        left, top, right, bottom = cut
        size = right - left, bottom - top
        write(f'blocks/{name}', *size, PLAIN.get(name) or draw(outline_name, cut), (left, top, *size))
        if any(border):
            lines.append(f'border={",".join(map(str, border))} blocks/{name}.svg')
    catalogue.write_text('\n'.join(lines) + '\n')
