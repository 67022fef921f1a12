"""Draws what a product shows besides its model: the motors and sensors to plug in, and for products with several
activities a background and a name. Also draws the previews of activities, for which it needs librsvg2-bin.
"""

import re
import subprocess

import icons
from buttons import BUTTONS, WIDGETS
from models import MODELS, OLIVE, ORANGE, box, dot, line, pin, write_model
from panels import HUBS, hub
from pictures import ASSETS, INK, PAPER, write
from shell import knob, plate
from signs import FONT, extent, outline

THEMES = (ASSETS.parent / 'src/app/services/Themes.cpp').read_text()
MATS = {name: f'#{color}' for name, color in re.findall(r'{"([a-z-]+)", Hex\(0x(\w{6})\)}', THEMES)}


def sign(icon, x, y, size, color=INK):
    """An icon that is drawn on 24 x 24, with its centre at x and y."""
    return (f'<g transform="translate({x - size / 2} {y - size / 2}) scale({size / 24:.4f})" stroke="{color}" '
            f'stroke-width="2">{icon}</g>')


# What a motor moves or a sensor detects.
PARTS = {
    'drive': icons.disc(12, 12, 9) + icons.disc(12, 12, 4.5) + icons.pin(12, 12),
    'turn': icons.line(icons.turn(12, 12, 8.5, 170, 30) + icons.turn(12, 12, 8.5, -10, -150)) + icons.pin(12, 12),
    'lift': icons.line('M4.5 21V3M4.5 18h16M13.5 6V2.5M11 5l2.5-2.5L16 5') + icons.box(9, 9.5, 9, 8.5, 1) +
    icons.pin(4.5, 18),
    'door': icons.shape('M5 21V3h14v18z') + icons.line('M3 21h18') + icons.pin(15, 12.5),
    'strike': icons.box(7.5, 6, 11, 11, 3) + icons.line('M11.5 6v5M15 6v5M7.5 13.5H3') + icons.pin(3.5, 13.5),
    'dig': icons.shape('M12 11l8.5-1.5c1.5 6-1.5 10.5-8 10.5-2.5-3-2.500-6-.5-9z') + icons.line('M3 3.5l9 7.5') +
           icons.pin(12, 11),
    'nod': icons.disc(12, 8.5, 5.5) + icons.line('M12 14v7M8.5 21h7') + icons.pin(12, 15),
    'colour': icons.colors,
    'distance': icons.distance,
}

HARDWARE = {
    'freight-runner': {'A': 'drive'},
    'parade-express': {'A': 'drive', 'C': 'colour', 'D': 'turn'},
    'coach-runner': {'A': 'drive'},
    'metro-commuter': {'A': 'drive'},
    'metro-freight': {'A': 'drive', 'D': 'lift'},
    'alpine-gondola': {'A': 'drive', 'C': 'colour', 'D': 'door'},
    'gloom-manor': {'C': 'distance', 'D': 'door'},
    'caped-squad': {'A': 'drive', 'B': 'drive', 'C': 'distance', 'D': 'strike'},
    'orbit-rover': {'A': 'drive', 'B': 'drive', 'C': 'distance'},
    'mudlark': {'A': 'drive', 'B': 'drive', 'D': 'dig'},
    'concert-keys': {'C': 'distance', 'D': 'nod'},
}


def device(port, part, is_alone):
    """A motor or sensor with its wire, drawn on 600 x 300. Ports A and B are left of the hub, C and D right of it.

    A device that is alone on its side is level with the hub.
    """
    side, plug = (-1 if port in 'AB' else 1), (-14 if port in 'AC' else 14)
    y = 150 if is_alone else 150 + 5 * plug
    x = 300 + side * 158
    sensor = part in ('colour', 'distance')
    face = dot(x - 14, y) + pin(x + 14, y) if sensor else pin(x, y)
    begin = 150 + plug
    return line(f'M{300 + side * 50} {begin}C{300 + side * 90} {begin} {300 + side * 60} {y} {x} {y}') + \
        box(x - 38, y - 30, 76, 60, ORANGE if sensor else OLIVE, 14) + face + \
        sign(PARTS[part], 300 + side * 252, y, 76) + \
        f'<circle cx="{300 + side * 92}" cy="{y}" r="17" fill="{INK}" stroke="none"/>' + \
        f'<path fill="{PAPER}" stroke="none" d="{outline(port, 24, (300 + side * 92, y))}"/>'


def hardware(parts):
    """A hub and what is plugged in. The whole is centred, even if everything is on one side of the hub."""
    sides = ['AB' if port in 'AB' else 'CD' for port in parts]
    shift = 120 * (('AB' in sides) - ('CD' in sides))
    return f'<g transform="translate({shift} 0)">' + \
        ''.join(device(port, part, sides.count(side) == 1) for side, (port, part) in zip(sides, parts.items())) + \
        '<g transform="translate(237 87) scale(1.75)" stroke="none">' + \
        f'{hub(HUBS["hub"][0], HUBS["hub"][1], 0, "")}</g></g>'


def shade(d, strength=.12):
    return f'<path fill="{INK}" fill-opacity="{strength}" stroke="none" d="{d}"/>'


def circle(x, y, r):
    return f'M{x - r} {y}a{r} {r} 0 1 0 {2 * r} 0a{r} {r} 0 1 0 {-2 * r} 0z'


def note(x, y):
    return circle(x, y, 26) + f'M{x + 26} {y}V{y - 130}h-14v130z'


# Drawn on 1600 x 1000. Screens show the middle part.
BACKGROUNDS = {
    'parade-express': shade(''.join(f'M{x} 90h130l-65 110z' for x in range(35, 1600, 160)) + 'M0 78h1600v12H0z') +
    shade('M0 890h1600v16H0zM0 946h1600v16H0z' + ''.join(f'M{x} 870h24v112h-24z' for x in range(20, 1600, 90))),
    'caped-squad': shade('M0 1000V760h140V640h150v180h90V560h170v260h110V690h130v130h90V600h160v220h100V700h150v60h90'
                         'V620h130v160h90v220z') + shade(circle(1240, 250, 120)),
    'orbit-rover': shade('M0 1000V850Q400 700 800 800T1600 760V1000z') + shade(circle(1260, 260, 130)) +
    shade(circle(330, 300, 60)) + shade(''.join(circle(x, y, 8) for x, y in
                                                ((120, 140), (560, 180), (760, 330), (980, 120), (1500, 470)))),
    'concert-keys': shade(''.join(f'M0 {y}h1600v6H0z' for y in range(760, 921, 40))) +
    shade(''.join(note(x, y) for x, y in ((180, 843), (470, 803), (800, 883), (1090, 823), (1400, 783)))),
}

NAMES = {'parade-express': 'Parade Express', 'caped-squad': 'Caped Squad', 'orbit-rover': 'OrbitRover',
         'concert-keys': 'Concert Keys'}


def write_name(product, name, size=44):
    left, bottom, right, top = (each * size / FONT['head'].unitsPerEm for each in extent(name))
    width, height = round(right - left) + 4, round(top - bottom) + 4
    write(f'products/{product}/logo', width, height,
          f'<path fill="{PAPER}" d="{outline(name, size, (width / 2, height / 2))}"/>')


# Previews of activities, by id. They have the shape for phones. Tablets enlarge the middle 171 of their 286 units.
ACTIVITIES = {
    '4d1ea102-c9d1-433b-82f4-e9c8140f6ec4': ('parade-express', BUTTONS['season']),
    '13555554-aebe-4870-b559-09310e2d7da7': ('parade-express', BUTTONS['awake']),
    '12214eb4-4f11-471a-ad1a-6817e98d3719': ('caped-squad', icons.line('M13.5 2.5 5 13.5h6l-.5 8 8.5-11h-6z')),
    '7c27f4f2-42ff-4bc3-bace-27bd27862b0c': ('caped-squad', icons.line('M4 5l7 7-7 7M12.5 5l7 7-7 7')),
    'dcc5f3b0-4d4e-49f2-8404-2942c27aec85': ('orbit-rover', icons.line('M5 4v16M12 4v16M19 4v8M5 12h14')),
    'efecf161-d659-4c0f-96e5-902c3ccacd3b': ('orbit-rover', BUTTONS['widgets-control']),
    '4c850c00-5a9f-45f9-b158-7a8b9d6aa24e': ('orbit-rover', icons.line(
        'M2 12S5.5 5.3 12 5.3 22 12 22 12 18.5 18.7 12 18.7 2 12 2 12z'
        'M9.1 12a2.9 2.9 0 1 0 5.8 0 2.9 2.9 0 1 0-5.8 0')),
}


# Pictures for two activities that have no preview.
SONGS = {
    'VelmaroListen': icons.line('M4.5 14v-2a7.5 7.5 0 0 1 15 0v2') + box(3, 14, 4, 6.5, 'none', 1.5) +
    box(17, 14, 4, 6.5, 'none', 1.5),
    'VelmaroPlay': icons.line('M3.5 11h17v10h-17zM9.2 11v5M14.8 11v5M12 2.5v5M9.5 5.5 12 8l2.5-2.5'),
}


def preview(product, icon, size=1):
    """The model, and below it the icon of the activity. With a smaller size, there is room for a title."""
    scale = .52 * size
    return f'<rect width="286" height="240" fill="{MATS[product]}" stroke="none"/>' + \
        f'<g transform="translate({143 - 145 * scale:.1f} {80 * size - 148 * scale:.1f}) scale({scale:.3f})">' \
        f'{MODELS[product]}</g>' + sign(icon, 143, 188 * size, 84 * size, PAPER)


def button(x, y, size, colors, icon):
    return plate(x, y, size, size, colors, size / 2) + sign(icon, x + size / 2, y + size / 2, size * .5, PAPER)


def slider(x, colors, at):
    return plate(x, 21, 36, 94, r=10, edge=3) + \
        f'<rect x="{x + 15}" y="33" width="6" height="70" rx="3" fill="#DCE4E8"/>' + knob(x + 18, at, 12, colors)


RED, BLACK, LIME, SUN, SEA = ('#E3000B', '#9B0600'), ('#1E2324', '#000000'), ('#01DD8D', '#018756'), \
    ('#FFD500', '#EDBA00'), ('#1A36D9', '#062C6F')
# Previews of the templates for new activities, by id.
PADS = {
    'cc3656e8-d872-4f7b-997b-2b57ed87d12e':
        ''.join(f'<path d="M{x - 5} {y}h10M{x} {y - 5}v10" stroke="{PAPER}" stroke-opacity=".45" stroke-width="2"/>'
                for x in range(23, 286, 40) for y in (29, 69, 109)) +
        f'<circle cx="143" cy="69" r="27" fill="{PAPER}"/>' + sign(BUTTONS['add'], 143, 69, 34),
    '4770f413-f076-4808-8cd2-949e99ab92f6':
        slider(24, LIME, 52) + plate(74, 30, 98, 54, r=12, edge=3) +
        button(84, 39, 34, RED, WIDGETS['lumaTrack-horn']) + button(128, 39, 34, SUN, WIDGETS['lamp']) +
        plate(180, 50, 94, 36, r=10, edge=3) + '<rect x="192" y="65" width="70" height="6" rx="3" fill="#DCE4E8"/>' +
        knob(227, 68, 12, SEA),
    'e6145b0c-8bad-485b-a061-25ab88a213e3':
        plate(30, 21, 94, 94, r=12, edge=3) + '<circle cx="77" cy="68" r="38" fill="#EDF2F4"/>' +
        knob(86, 60, 18, RED) +
        plate(148, 21, 36, 94, r=10, edge=3) + '<rect x="157" y="33" width="12" height="70" rx="6" fill="#DCE4E8"/>'
        f'<rect x="157" y="57" width="12" height="46" rx="6" fill="{SUN[0]}"/>' +
        plate(202, 40, 54, 54, r=12, edge=3) + button(208, 45, 42, BLACK, WIDGETS['up02']),
}


def write_preview(activity, name, drawing, height=138, scale=2):
    """Writes a PNG file, because the app saves its own previews as PNG, too."""
    picture = (f'<svg xmlns="http://www.w3.org/2000/svg" width="{286 * scale}" height="{height * scale}" '
               f'viewBox="0 0 286 {height}"><g fill="none" '
               f'stroke-linecap="round" stroke-linejoin="round">{drawing}</g></svg>')
    file = ASSETS / 'PredefinedActivities' / activity / f'{name}.png'
    if file.parent.exists():  # only for activities that exist already
        subprocess.run(['rsvg-convert', '-o', file], input=picture.encode(), check=True)


if __name__ == '__main__':
    for name, parts in HARDWARE.items():
        write_model(f'products/{name}/hardware', 600, 300, hardware(parts))
    for name, drawing in BACKGROUNDS.items():
        write(f'products/{name}/background', 1600, 1000, f'<path fill="{MATS[name]}" d="M0 0h1600v1000H0z"/>{drawing}')
        write_name(name, NAMES[name])
    for name, icon in SONGS.items():
        write_model(f'products/concert-keys/{name}', 286, 240, preview('concert-keys', icon, .8))
    for activity, (product, icon) in ACTIVITIES.items():
        write_preview(activity, 'default-controller-preview',
                      f'<g stroke="{INK}" stroke-width="6">{preview(product, icon)}</g>', 240, 3)
    for activity, pad in PADS.items():
        write_preview(activity, 'controller-preview', f'<rect width="286" height="138" fill="#4F7480"/>{pad}')
