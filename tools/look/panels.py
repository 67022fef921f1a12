"""Draws the parts of panels, and the pictures of the connection center."""

import math

from pictures import INK, MAT, PAPER, PAPER_EDGE, PIN, write
from pieces import EDGE, bite, box, tongue
from regions import combine, moved, outline, path

PALE, GREEN, BLUE, YELLOW, PINK = '#F5F4F0', '#66FF66', '#4DB8FF', '#F5C600', '#FF8FB1'

# Types of hubs differ in their light (color, and shining arcs in degrees, counter-clockwise from the right), in the
# number of wires at each side, and in a mark.
HUBS = {
    'hub': (PALE, [(0, 180)], 2, ''),
    'hub-64': (GREEN, [(0, 180)], 2, ''),
    'hub-65': (GREEN, [(0, 180)], 1, '<circle cx="36" cy="51" r="3"/>'),
    'hub-66': (YELLOW, [(55, 125)], 0, '<path d="M17 36h8M21 32v8M47 36h8"/>'),
    'hub-67': (BLUE, [(15, 70), (110, 165)], 2, '<path d="M29 51h14"/>'),
    'hub-68': (PINK, [(15, 70), (110, 165)], 2, '<path d="M32 48v6M40 48v6"/>'),
    'hub-69': (YELLOW, [(0, 180)], 1, '<path d="M30 49l6 5 6-5"/>'),
    'hub-128': (BLUE, [(-25, 205)], 3, '<path d="M28.5 51h.01M36 51h.01M43.5 51h.01"/>'),
}


def hub(light, arcs, wires, mark, left=True):
    """Drawn on 72 x 72."""
    def at(angle):
        return f'{36 + 17 * math.cos(math.radians(angle)):.2f} {34 - 17 * math.sin(math.radians(angle)):.2f}'

    heights = {0: [], 1: [36], 2: [28, 44], 3: [24, 36, 48]}[wires]
    ports = ''.join((f'M8 {y}H1' if left else '') + f'M64 {y}h7' for y in heights)
    shining = ''.join(f'M{at(end)}A17 17 0 {int(end - begin > 180)} 1 {at(begin)}' for begin, end in arcs)
    return (f'<g fill="none" stroke="{INK}" stroke-width="3.5" stroke-linecap="round" stroke-linejoin="round">'
            + (f'<path d="{ports}"/>' if ports else '') +
            f'<path d="M7 34v6a29 29 0 0 0 58 0v-6" fill="{PAPER_EDGE}"/>'
            f'<circle cx="36" cy="34" r="29" fill="{PAPER}"/>'
            f'<path d="{shining}" stroke="{light}" stroke-width="7"/>{mark}</g>'
            f'<circle cx="36" cy="36" r="6" fill="{PIN}"/>')


def plugged(out):
    """A hub with a motor. The plug is in port A if `out` is 0, otherwise it is pulled out by that distance."""
    x = 58 - out
    return (f'<g transform="translate(76 27) scale(1.2)">{hub(*HUBS["hub-65"], left=False)}</g>'
            f'<g fill="none" stroke="{INK}" stroke-width="4" stroke-linecap="round" stroke-linejoin="round">'
            f'<path d="M{x} 70H38a10 10 0 0 0-10 10V136a10 10 0 0 0 10 10H66M{x + 20} 65h6M{x + 20} 75h6"/>'
            f'<path d="M62.5 49l5.5-13.5 5.5 13.5M64.5 45h7" stroke-width="3"/>'
            f'<rect x="{x}" y="59" width="20" height="22" rx="5" fill="{INK}" stroke="none"/>'
            f'<rect x="66" y="124" width="52" height="44" rx="10" fill="#BCC38B"/></g>'
            f'<circle cx="92" cy="146" r="7" fill="{PIN}"/>')


# The tablet has a tongue that fits into the plate behind a hub, like the connectors of two blocks. Tablet and plate are
# drawn at 0.655 of the size of blocks.
def tablet():
    body = outline((0, 0, 20), (116, 0, 20), tongue(118, 88), (116, 174, 20), (0, 174, 20))
    face = combine(lambda here, below: here and below, body, moved(body, -EDGE))
    return (f'<path d="{path(body)}"/><path fill="{INK}" d="{path(face)}"/>'
            f'<circle cx="115" cy="88" r="5.5" fill="{PIN}"/>'
            f'<rect x="14" y="14" width="76" height="139" rx="10" fill="{MAT}"/>'
            f'<path d="M42 50H36a12 12 0 0 0 0 24h6z" fill="#FFF197"/>'
            f'<rect x="45" y="50" width="24" height="24" rx="4" fill="#6796F5"/>')


# The bin. Two blocks look out of it, and its lid is open.
thrown = ((66, 34, -14, '#FFF197'), (98, 58, 12, '#6796F5'))
bin_ = f'<g fill="{PAPER}" stroke="{INK}" stroke-width="5.5" stroke-linecap="round" stroke-linejoin="round">' + \
    ''.join(f'<rect x="{x}" y="{y}" width="34" height="34" rx="9" fill="{color}" '
            f'transform="rotate({angle} {x + 17} {y + 17})"/>' for x, y, angle, color in thrown) + \
    '<path d="M44 90h112l-9 86a12 12 0 0 1-12 10.8H65a12 12 0 0 1-12-10.8z"/><path d="M84 114l3 48M116 114l-3 48"/>' \
    '<g transform="rotate(38 157 75)"><path fill="none" d="M84 66v-6a8 8 0 0 1 8-8h16a8 8 0 0 1 8 8v6"/>' \
    f'<rect x="34" y="66" width="132" height="18" rx="9"/></g></g><circle cx="157" cy="75" r="9" fill="{PIN}"/>'


if __name__ == '__main__':
    # A white piece for surfaces with round corners. It is scaled as a nine-slice.
    write('ui/piece', 66, 66, '<rect width="66" height="66" rx="32" fill="#fff"/>')
    write('ui/ring', 40, 40, '<circle cx="20" cy="20" r="17" fill="none" stroke="#fff" stroke-width="6"/>')
    write('ui/frame-corner', 36, 36, '<path d="M0 0h36v8A28 28 0 0 0 8 36H0z" fill="#fff"/>')
    write('ui/bin', 228, 228, bin_, (2, -14, 206, 206))
    write('connection/battery', 50, 28,
          '<rect x="1.5" y="3" width="40" height="22" rx="6" fill="none" stroke="#fff" stroke-width="3"/>'
          '<rect x="44.5" y="10" width="4" height="8" rx="2" fill="#fff"/>')
    for name, parts in HUBS.items():
        write(f'connection/{name}', 72, 72, hub(*parts))
    write('connection/hub-65-not-ready', 175, 180, plugged(0))
    write('connection/hub-65-ready', 175, 180, plugged(20))
    write('connection/tablet', 89, 115, tablet(), (0, 0, 136, 176))
    write('connection/waves', 24, 40,
          '<path d="M138.9 75.8a17 17 0 0 1 0 24.4M150.8 63.5a34 34 0 0 1 0 49" fill="none" '
          f'stroke="{INK}" stroke-width="7" stroke-linecap="round"/>', (134, 57.5, 37, 61))
    plate = outline(*box(0, 0, 182, 167, 20), bite(0, 88))
    write('connection/plate', 120, 115, f'<path fill="{PAPER}" d="{path(plate)}"/>', (0, 0, 184, 176))
