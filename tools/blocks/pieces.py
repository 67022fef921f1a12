"""The pieces that blocks are put together from.

Each is cut out of the outline of a whole block, so that all pieces of a block fit: no gap, no overlap. Units are canvas
units; x points right and y down from the corner where the block's pitch begins. A body is 2 smaller than its pitch at
the right and below. What is drawn in white gets the block's first colour, black the second.

A row: file below assets/blocks, outline, where it is cut (left, top, right, bottom), and the edges that stay as they are
when the piece is stretched (left, bottom, right, top). A piece with an edge of 0 is cut off straight there, and what is
stretched must look the same all along.
"""

PIECES = [
    # A plain instruction, 150 x 154. Its tongue reaches 14 beyond the pitch.
    ('instruction-left', 'instruction', (0, 0, 33, 154), (0, 112, 0, 22)),        # bite; also of all lanes' heads
    ('instruction-right', 'instruction', (105, 0, 164, 154), (0, 112, 47, 22)),   # tongue
    ('body', 'instruction', (33, 114, 45, 154), (0, 30, 0, 0)),                   # between sockets
    ('socket-number', 'instruction', (45, 104, 105, 154), (0, 30, 0, 0)),         # a value's hole in the lower edge
    ('socket-truth', 'instruction-truth', (45, 104, 105, 154), (0, 30, 0, 0)),
    ('round-left', 'start', (0, 0, 80, 154), (0, 0, 0, 0)),
    ('round-right', 'end', (105, 0, 197, 154), (0, 0, 80, 0)),                    # the pitch ends at 197

    # A loop, 174 high: head 150, lane 150, post 50. The roof is 18 high.
    ('loop-head', 'loop', (105, 0, 164, 174), (0, 112, 47, 24)),                  # tongue into the lane, roof above it
    ('loop-roof', 'loop', (290, 0, 300, 24), (0, 0, 4, 0)),                       # up to the post, with the inner corner
    ('loop-post', 'loop', (300, 0, 364, 174), (0, 112, 0, 24)),                   # bite and tongue

    # A loop without end: post 50, lane 150, round end 160.
    ('forever-left', 'forever', (0, 0, 64, 174), (0, 112, 0, 24)),                # the roof only up to 59
    ('forever-post', 'forever-tall', (200, 0, 229, 40), (0, 3, 0, 24)),           # the lowest 3 are clear
    ('forever-bite', 'forever', (200, 0, 272, 174), (0, 0, 0, 0)),
    ('forever-end', 'forever', (272, 0, 360, 174), (0, 0, 0, 0)),

    # If-else: head 150, post, two lanes of 150, post; 324 high. 'plain' posts have no bite: a bar ends the lane.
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
    ('lane-slot', 'lane-slot', (0, 0, 36, 36), (14, 14, 14, 14)),                 # the same for the palette's holes

    # A switch: head 150, column with a number for each lane, lanes of 150, column with buttons; three lanes, 494 high.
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
    ('context-head', 'context', (105, 16, 214, 176), (0, 0, 68, 0)),              # above 20 and below 172 only corners
    ('context-left-top', 'context', (150, 1, 214, 20), (0, 0, 0, 18)),
    ('context-left-bottom', 'context', (150, 172, 214, 191), (0, 18, 0, 0)),
    ('context-right', 'context', (350, 20, 414, 172), (0, 0, 0, 0)),
    ('context-right-top', 'context', (350, 1, 414, 20), (0, 0, 0, 18)),
    ('context-right-bottom', 'context', (350, 172, 414, 191), (0, 18, 0, 0)),
    ('context-bar-top', 'context', (300, 1, 310, 20), (0, 0, 0, 18)),
    ('context-bar-bottom', 'context', (300, 172, 310, 191), (0, 18, 0, 0)),
    ('context-floor', 'context-floor', (0, 0, 48, 40), (19, 0, 14, 0)),           # white at 12 %; both ends are clear

    # A value, 144 x 85 in a view of 87. The knob stands on its upper edge.
    ('value-left', 'value', (0, 0, 26, 87), (0, 0, 0, 0)),
    ('value-right', 'value', (102, 0, 144, 87), (0, 0, 26, 0)),
    ('value-body', 'value', (26, 0, 36, 87), (0, 0, 0, 0)),
    ('value-socket-number', 'value', (42, 0, 102, 87), (0, 0, 0, 0)),
    ('value-socket-truth', 'value-truth', (42, 0, 102, 87), (0, 0, 0, 0)),
    ('knob-number', 'value', (46, -14, 98, 0), (0, 0, 0, 0)),
    ('knob-truth', 'value-truth', (46, -14, 98, 0), (0, 0, 0, 0)),

    # An operator: a beam with two sockets, 356 x 31, and a column of 56 with the sign, 85 high.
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

    # With colours of their own.
    ('switch-add', 'button', (0, 0, 64, 69), (0, 0, 0, 0)),                       # white disc, edge 5, plus
    ('switch-remove', 'button', (0, 0, 64, 69), (0, 0, 0, 0)),                    # minus
    ('switch-default', 'dots', (0, 0, 60, 24), (0, 0, 0, 0)),                     # three dots
    ('signal', 'signal', (0, 0, 48, 48), (20, 20, 20, 20)),                       # a white plate behind the icon, radius 16
    ('field-number', 'field', (0, -14, 120, 62), (0, 0, 0, 0)),                   # a typed value: white, edge, knob
    ('field-truth', 'field-truth', (0, -14, 120, 62), (0, 0, 0, 0)),
    ('field-lane', 'field-lane', (0, 0, 106, 62), (0, 0, 0, 0)),                  # without a knob, in a switch's column
    ('comment', 'comment', (0, 0, 60, 60), (24, 28, 24, 24)),                     # paper with an edge
    ('eyelet', 'eyelet', (0, 0, 14, 14), (0, 0, 0, 0)),
]

# Where blocks are until their outlines are drawn: bodies without corners and joints. The flag says whether a dark edge
# ends them below.
BODIES = {
    'instruction': [(0, 0, 148, 152, 1), (148, 63, 164, 91, 0)],
    'start': [(0, 0, 195, 152, 1)], 'end': [(0, 0, 195, 152, 1)],
    'loop': [(0, 0, 148, 172, 1), (148, 0, 300, 18, 1), (148, 83, 164, 111, 0), (300, 0, 348, 172, 1),
             (348, 83, 364, 111, 0)],
    'forever': [(0, 0, 48, 172, 1), (48, 0, 59, 18, 1), (48, 83, 64, 111, 0), (200, 0, 358, 172, 1)],
    'forever-tall': [(200, 0, 229, 37, 0)],
    'if-else': [(0, 0, 154, 152, 1), (154, 0, 192, 322, 1), (192, 63, 208, 91, 0), (192, 233, 208, 261, 0),
                (344, 0, 382, 322, 1), (382, 63, 398, 91, 0)],
    'lane-bar': [(0, 43, 34, 111, 1)],
    'if-else-palette': [(154, 0, 242, 152, 1), (242, 63, 258, 91, 0)],
    'switch-palette': [(154, 0, 242, 152, 1), (242, 63, 258, 91, 0)],
    'lane-empty': [(13, 13, 59, 59, 0)], 'lane-slot': [(0, 0, 36, 36, 0)],
    'switch': [(154, 0, 300, 492, 1), (300, 63, 316, 91, 0), (300, 233, 316, 261, 0), (300, 403, 316, 431, 0),
               (452, 0, 600, 492, 1), (600, 63, 616, 91, 0)],
    'context': [(105, 20, 150, 172, 1), (150, 1, 198, 191, 1), (198, 83, 214, 111, 0), (198, 1, 350, 18, 1),
                (198, 174, 350, 191, 1), (350, 1, 398, 191, 1), (398, 83, 414, 111, 0)],
    'context-floor': [(19, 0, 34, 40, 0)],
    'value': [(0, 0, 144, 83, 1), (51, -14, 93, 0, 0)],
    'operator': [(0, 0, 356, 29, 1), (152, 0, 204, 83, 1)],
    'palette-operator': [(0, 20, 249, 49, 1), (98, 20, 151, 103, 1), (104, 6, 146, 20, 0)],
    'palette-field': [(4, 51, 92, 113, 1), (27, 37, 69, 51, 0)],
    'button': [(0, 0, 64, 69, 1)], 'dots': [(0, 6, 60, 18, 0)], 'signal': [(0, 0, 48, 48, 0)],
    'field': [(0, 0, 120, 62, 1), (39, -14, 81, 0, 0)], 'field-lane': [(0, 0, 106, 62, 1)],
    'comment': [(0, 0, 60, 60, 1)], 'eyelet': [(0, 0, 14, 14, 0)],
}


def stand_in(name, outline, cut):
    x0, y0, x1, y1 = cut
    body = next(BODIES[key] for key in (outline, outline.replace('-truth', ''), outline.replace('-plain', ''))
                if key in BODIES)
    if name == 'context-head':
        cut = (x0, 20, x1, 172)
    shapes = []
    own_colours = outline.startswith(('field', 'comment', 'button'))
    for left, top, right, bottom, edge in body:
        for a, b, colour in ((top, bottom - 7 * edge, '#fff'), (bottom - 7, bottom, '#C3CFD6' if own_colours else '#000')):
            if colour != '#fff' and not edge:
                continue
            l, t, r, d = max(left, cut[0]), max(a, cut[1]), min(right, cut[2]), min(b, cut[3])
            if l < r and t < d:
                shapes.append(f'<rect x="{l - x0}" y="{t - y0}" width="{r - l}" height="{d - t}" fill="{colour}"/>')
    opacity = {'lane-empty': ' opacity="0.2"', 'lane-slot': ' opacity="0.2"', 'context-floor': ' opacity="0.12"'}
    return (f'<svg xmlns="http://www.w3.org/2000/svg" width="{x1 - x0}" height="{y1 - y0}"{opacity.get(outline, "")}>'
            + ''.join(shapes) + '</svg>\n')


if __name__ == '__main__':
    import pathlib
    assets = pathlib.Path(__file__).parents[2] / 'assets'
    catalogue = assets / 'catalogue.txt'
    lines = [line for line in catalogue.read_text().splitlines() if ' blocks/' not in line]
    for name, outline, cut, border in PIECES:
        (assets / 'blocks' / f'{name}.svg').write_text(stand_in(name, outline, cut))
        if any(border):
            lines.append(f'border={",".join(map(str, border))} blocks/{name}.svg')
    catalogue.write_text('\n'.join(lines) + '\n')
