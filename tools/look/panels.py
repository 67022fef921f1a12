#!/usr/bin/env python3
"""Draws the pieces that panels are made of: icons as white lines, to be tinted, and the pictures of the connection center."""
from pathlib import Path

ASSETS = Path(__file__).resolve().parents[2] / "assets"
INK, MAT, PIN, FIELD = "#1C2B33", "#4F7480", "#FF6A4D", "#EDF2F4"

# On a grid of 24 x 24.
ICONS = {
    "close": '<path d="M6 6l12 12M18 6 6 18"/>',
    "check": '<path d="M4.5 12.5 9.5 17.5 19.5 7"/>',
    "next": '<path d="M9 5l7 7-7 7"/>',
    "grip": '<path d="M5 9h14M5 15h14"/>',
    "pencil": '<path d="M4.5 19.5l1-4.5L16 4.5a2 2 0 0 1 2.8 0l.7.7a2 2 0 0 1 0 2.8L9 18.5z"/>',
    "unplug": '<path d="M6.5 12l5.5 5.5-1 1a3.9 3.9 0 0 1-5.5-5.5zM5.5 18.5l-3 3M12 6.5l5.5 5.5 1-1A3.9 3.9 0 0 0 13 5.5z'
              'M18.5 5.5l3-3"/>',
}


# Each type of hub by its arc of light, its wires and one mark.
GREEN, BLUE, YELLOW, PINK, PALE = "#66FF66", "#4DB8FF", "#F5C600", "#FF8FB1", "#F5F4F0"
MARKS = {
    "none": "",
    "dot": f'<circle cx="36" cy="51" r="3" fill="{INK}"/>',
    "bar": f'<path d="M29 51h14" stroke="{INK}" stroke-width="4" stroke-linecap="round"/>',
    "grid": f'<path d="M30 50h2M35 50h2M40 50h2M30 55h2M35 55h2M40 55h2" stroke="{INK}" stroke-width="2.5"/>',
    "plus": f'<path d="M36 47v8M32 51h8" stroke="{INK}" stroke-width="3" stroke-linecap="round"/>',
}
LEFT, RIGHT = "M8 28H1M8 44H1", "M64 28h7M64 44h7"
HUBS = {
    "hub": (PALE, LEFT + RIGHT, "none"),
    "hub-64": (GREEN, LEFT + RIGHT, "none"),
    "hub-65": (GREEN, "M8 36H1M64 36h7", "dot"),
    "hub-66": (BLUE, "", "plus"),
    "hub-67": (YELLOW, "", "dot"),
    "hub-68": (PINK, "", "dot"),
    "hub-69": (BLUE, "", "dot"),
    "hub-128": (BLUE, LEFT + RIGHT + "M8 36H1M64 36h7", "grid"),
}


def hub(arc, wires, mark):
    return (f'<path d="{wires}" fill="none" stroke="{INK}" stroke-width="3.5" stroke-linecap="round"/>'
            f'<g stroke="{INK}" stroke-width="3.5"><circle cx="36" cy="40" r="29" fill="#C3CFD6"/>'
            f'<circle cx="36" cy="34" r="29" fill="#fff"/></g>'
            f'<path d="M19 34a17 17 0 0 1 34 0" fill="none" stroke="{arc}" stroke-width="7" stroke-linecap="round"/>'
            f'<circle cx="36" cy="36" r="6" fill="{PIN}"/>{MARKS[mark]}')


def plugged(out):
    """A hub with a motor in its port, or pulled out of it by so much."""
    x = 58 - out
    line = f'stroke="{INK}" stroke-width="4" stroke-linecap="round" stroke-linejoin="round"'
    return (f'<g transform="translate(76 27) scale(1.2)">{hub(GREEN, RIGHT, "none")}</g>'
            f'<path d="M{x} 70H38a10 10 0 0 0-10 10V136a10 10 0 0 0 10 10H66M{x + 20} 65h6M{x + 20} 75h6" fill="none" {line}/>'
            f'<rect x="{x}" y="59" width="20" height="22" rx="5" fill="{INK}"/>'
            f'<rect x="66" y="124" width="52" height="44" rx="10" fill="#BCC689" {line}/>'
            f'<circle cx="92" cy="146" r="7" fill="{PIN}"/>')


def write(name, width, height, body, view=None):
    path = ASSETS / name
    path.parent.mkdir(parents=True, exist_ok=True)
    box = f' viewBox="{view}"' if view else ""
    path.write_text(f'<svg xmlns="http://www.w3.org/2000/svg" width="{width}" height="{height}"{box}>{body}</svg>\n')


def main():
    for name, body in ICONS.items():
        write(f"ui/icons/{name}.svg", 48, 48,
              '<g fill="none" stroke="#fff" stroke-width="2" stroke-linecap="round" stroke-linejoin="round">'
              f"{body}</g>", "0 0 24 24")
    # One white piece for all round corners; a nine-slice scales them.
    write("ui/piece.svg", 66, 66, '<rect width="66" height="66" rx="32" fill="#fff"/>')
    write("ui/ring.svg", 40, 40, '<circle cx="20" cy="20" r="17" fill="none" stroke="#fff" stroke-width="6"/>')
    write("connection/battery.svg", 50, 28,
          '<rect x="1.5" y="3" width="40" height="22" rx="6" fill="none" stroke="#fff" stroke-width="3"/>'
          '<rect x="44.5" y="10" width="4" height="8" rx="2" fill="#fff"/>')
    for name, parts in HUBS.items():
        write(f"connection/{name}.svg", 72, 72, hub(*parts))
    write("connection/hub-65-not-ready.svg", 175, 180, plugged(0))
    write("connection/hub-65-ready.svg", 175, 180, plugged(20))
    # Tablet and hub click together like blocks: a tongue with its pin, and a bite.
    write("connection/tablet.svg", 89, 115,
          f'<g fill="#000000" transform="translate(0 4)"><rect width="76" height="110" rx="13"/><circle cx="73.5" cy="57" r="13"/></g>'
          f'<g fill="{INK}"><rect width="76" height="110" rx="13"/><circle cx="73.5" cy="57" r="13"/></g>'
          f'<rect x="9" y="9" width="58" height="92" rx="7" fill="{MAT}"/><circle cx="75" cy="57" r="3.6" fill="{PIN}"/>'
          '<path d="M27 33H23a8 8 0 0 0 0 16h4z" fill="#FFF19C"/><rect x="29" y="33" width="16" height="16" rx="2.5" fill="#6A96F7"/>')
    write("connection/plate.svg", 120, 115,
          '<path d="M13 0H107a13 13 0 0 1 13 13V97a13 13 0 0 1-13 13H13A13 13 0 0 1 0 97V71.500a14.500 14.500 0 0 0 0-29V13'
          'A13 13 0 0 1 13 0z" fill="#fff"/>')


if __name__ == "__main__":
    main()
