"""Draws the parts of the control pad's animated and decorative widgets. A cell of the pad is 48 units wide."""

import math

from models import GLASS, box, disc, dot, line, pin, plain, shape, turned
from pictures import BLUE, GREEN, INK, OLIVE, ORANGE, PAPER, PIN, PINK, YELLOW, write

GROUND, MUD, NIGHT, DUSK = '#8FA06B', '#9C7B5B', '#2B3A55', '#46597D'


def lantern(light):
    return line('M60 12v10M38 22h44') + shape('M40 34h40l10 60H30z', light) + box(28, 94, 64, 12, INK, 3) + \
        line('M60 38v52') + pin(60, 14, 7)


def tree(light):
    bulbs = ''.join(f'<circle cx="{x}" cy="{y}" r="6" fill="{light}" stroke="none"/>'
                    for x, y in ((60, 40), (46, 62), (74, 62), (38, 84), (60, 82), (82, 84)))
    return box(52, 92, 16, 18, ORANGE, 2) + shape('M60 10 98 94H22z', GREEN) + bulbs + pin(60, 12, 7)


def home(light):
    return box(26, 52, 68, 56, ORANGE, 2) + shape('M14 56 60 14l46 42z', BLUE) + box(38, 66, 18, 18, light, 2) + \
        shape('M68 108V70h16v38') + pin(72, 92, 4)


def signal(light):
    return line('M60 76v32M42 108h36') + box(38, 10, 44, 68, r=12) + disc(60, 30, 10, light) + \
        disc(60, 57, 10, '#DCE4E8')


# Decorations for pads. Each is drawn with its light off, and on.
DECORATIONS = {'lantern': lantern, 'tree': tree, 'house': home, 'signal': signal}
OFF, ON = '#C3CFD6', '#FFD500'


def note(open_head=False, flag=''):
    """A white note, so that the app can tint it. The app places it by the middle of its head (15, 62)."""
    return f'<g stroke="{PAPER}"><ellipse cx="15" cy="62" rx="10" ry="7.5" transform="rotate(-20 15 62)" ' \
        f'stroke-width="4" fill="{"none" if open_head else PAPER}"/>{line("M24.5 59V10" + flag, 4)}</g>'


NOTES = [note(), note(True), note(flag='c2 12 14 12 10 26')]

def staves():
    """The two staves of a bar, with five lines each."""
    lines = ''.join(f'M0 {top + 11 * i}h526' for top in (9, 75) for i in range(5))
    clef = ('M17 54c-5 3-10 0-9-4M17 52 12 6c-1-9 8-11 8-3 0 9-14 12-15 24-1 9 7 14 14 13 9-1 12-12 4-15-6-2-11 4-8 9')
    return f'<path stroke="#9BAAB3" stroke-width="2" d="{lines}"/>' + \
        line('M1.5 9v110M518 9v110M524.5 9v110', 3) + \
        ''.join(f'<g transform="translate(9 {y}) scale(.92)">{line(clef, 3.5)}</g>' for y in (6, 72))


hand = box(42, 96, 46, 140, BLUE, 10) + box(34, 88, 62, 24, r=10) + \
    shape('M36 88V46a10 10 0 0 1 20 0V34a10 10 0 0 1 20 0v14a9 9 0 0 1 18 0v26c0 10-6 14-14 14z'
          'M36 74 22 58c-8-8-18 2-12 12l18 22h10', ORANGE) + line('M56 46v12M76 48v12')

FINDS = {
    'key': disc(22, 36, 14, YELLOW) + disc(22, 36, 4) + line('M36 36h28M54 36v10M64 36v8'),
    'bone': turned(-35, 36, 36, shape('M20 30a8 8 0 1 0-10 6 8 8 0 1 0 10 6h32a8 8 0 1 0 10-6 8 8 0 1 0-10-6z')),
    'gem': shape('M20 16h32l14 16-30 28L6 32z', GREEN) + line('M6 32h60M26 32l10 28 10-28'),
    'boot': shape('M18 8h24v30c0 6 22 4 22 16v8H18z', PINK) + line('M18 52h46'),
}


def sleepers(part):
    """One frame of rails that come nearer. `part` is the progress (0 to 1) until the next sleeper is reached."""
    rows = []
    for i in range(5):
        near = ((i + part) / 5) ** 2
        y, half = 118 + near * 122, 10 + near * 92
        rows.append(f'M{144 - half:.1f} {y:.1f}h{2 * half:.1f}v{2 + near * 12:.1f}h{-2 * half:.1f}z')
    return plain(''.join(rows), '#7A6650') + line('M138 118 62 240M150 118l76 122')


def view(sky, ground, light, star=''):
    return plain('M0 0h288v120H0z', sky) + plain('M0 118h288v122H0z', ground) + \
        plain('M0 120 60 70l46 50zM170 120l52-64 66 64z', light) + star


def drops(length, lean):
    d = ''.join(f'M{x + 17 * (y // 40 % 2)} {y}l{-lean} {length}'
                for y in range(14, 210, 40) for x in range(24, 280, 44))
    return f'<path stroke="{BLUE}" d="{d}"/>'


WINDSHIELD = {
    'day': view('#BFE3F2', GROUND, '#A9BF8B', disc(238, 34, 16, YELLOW)),
    'night': view(NIGHT, '#33453F', DUSK, plain('M230 18a20 20 0 1 0 18 28 16 16 0 0 1-18-28z', YELLOW)),
    **{f'rails-{i + 1}': sleepers(i / 4) for i in range(4)},
    'rain': drops(10, 0),
    'rain-moving': drops(20, 12),
    'headlight': f'<path fill="{YELLOW}" fill-opacity=".45" stroke="none" d="M128 118h32l96 122H32z"/>',
}


def ghost(part):
    """One frame of a ghost that rises, looks around and sinks. `part` is the progress (0 to 1)."""
    up, look = math.sin(math.pi * part), 6 * math.cos(2 * math.pi * part)
    return (f'<g transform="translate(0 {110 - 96 * up:.1f})">' +
            shape('M36 132V60a36 36 0 0 1 72 0v72l-12-10-12 10-12-10-12 10-12-10z') +
            dot(60 + look, 62) + dot(84 + look, 62) + line('M66 84q6 6 12 0') + '</g>')


def eyes(wide, look):
    """Two eyes. `wide` is how far they are open (0 to 1), `look` moves the pupils sideways."""
    return ''.join(disc(x, 72, 22) + dot(x + look, 72, 9) if wide == 1 else
                   f'<ellipse cx="{x}" cy="72" rx="22" ry="{22 * wide}" fill="{PAPER}"/>' for x in (44, 100))


# Half circles, each wider than the last.
SPIRAL = 'M72 72' + ''.join(f'a{r} {r} 0 0 1 {way * r} 0' for r, way in ((8.5, 2), (25.5, -2), (42.5, 2), (59.5, -2)))
DISPLAY = {
    **{f'ghost-{i + 1}': (144, 144, ghost((i + .5) / 6)) for i in range(6)},
    # Four frames side by side.
    'eyes': (576, 144, ''.join(f'<g transform="translate({144 * i} 0)">{eyes(*each)}</g>' for i, each in
                               enumerate(((1, -7), (.15, 0), (1, 7), (1, 0))))),
    'moon': (144, 144, disc(72, 72, 44, YELLOW) + disc(58, 60, 7, ORANGE) + disc(88, 84, 10, ORANGE)),
    'swirl': (144, 144, f'<path stroke="{PAPER}" stroke-width="9" d="{SPIRAL}"/>'),  # to be tinted
    'bat': (60, 40, shape('M30 14l4-6 4 6c6-6 14-6 20-2-6 4-6 8-6 14-6-2-12 0-14 6h-16c-2-6-8-8-14-6 0-6 0-10-6-14'
                          ' 6-4 14-4 20 2l4-6z', INK)),
    'chain': (24, 144, ''.join(f'<rect x="6" y="{y}" width="12" height="24" rx="6" stroke-width="4"/>'
                               for y in range(4, 124, 19))),
}

# A square with a round window in it: only white corners remain.
FRAME = 'M0 0h48v48H0zM16 0A16 16 0 0 0 0 16V32A16 16 0 0 0 16 48H32A16 16 0 0 0 48 32V16A16 16 0 0 0 32 0z'

# Each scene: width, height and drawing.
SCENES = {
    'cup/cup': (96, 110, line('M58 30 66 6h14') + shape('M16 34h64l-8 64a8 8 0 0 1-8 7H32a8 8 0 0 1-8-7z') +
                plain('M21 54h54l-3 24H24z', PIN) + box(10, 26, 76, 12, YELLOW, 5)),
    'hand': (110, 240, hand),  # for the cup and the mud
    'mud/mud': (288, 110, shape('M4 106c0-40 30-34 44-56s44-20 58-4 30-30 62-20 26 34 50 34 66 10 66 46z', MUD) +
                line('M60 82h22M130 70h30M204 86h26')),
    'mud/splash': (28, 36, shape('M14 4c6 9 10 13 10 19a10 10 0 0 1-20 0c0-6 4-10 10-19z', MUD)),
    **{f'mud/{name}': (72, 72, find) for name, find in FINDS.items()},
    'door/shut': (120, 120, box(24, 8, 72, 104, OLIVE, 4) + box(36, 22, 48, 32, GLASS, 4) + pin(84, 70, 7)),
    'door/open': (120, 120, box(24, 8, 72, 104, NIGHT, 4) + shape('M24 8l-14 10v104l14-10z', OLIVE) + pin(24, 60, 7)),
    'charge/flame': (72, 72, shape('M36 4c4 14 24 22 24 42a24 22 0 0 1-48 0c0-12 8-16 10-26 6 2 8 6 8 10'
                                   ' 6-8 8-16 6-26z', PIN) +
                     plain('M36 38c8 8 12 12 12 18a12 11 0 0 1-24 0c0-6 6-10 12-18z', YELLOW)),
    'frame': (48, 48, f'<path fill="{PAPER}" fill-rule="evenodd" stroke="none" d="{FRAME}"/>'),
    'fog/fog': (768, 336, ''.join(f'<ellipse cx="{x}" cy="{y}" rx="{rx}" ry="70" fill="{PAPER}" '
                                  'stroke="none"/>' for x, y, rx in
                                  ((170, 90, 160), (430, 78, 190), (640, 120, 120), (250, 190, 220), (560, 220, 190),
                                   (130, 264, 120), (384, 264, 230), (430, 160, 200)))),
    **{f'windshield/{name}': (288, 240, parts) for name, parts in WINDSHIELD.items()},
    **{f'display/{name}': parts for name, parts in DISPLAY.items()},
    # Layers that move at different speeds. They are larger than the visible part of 232.
    'landscape/sky': (290, 290, plain('M0 0h290v290H0z', '#BFE3F2') + disc(210, 74, 22, YELLOW)),
    'landscape/hills': (290, 290, shape('M-9 299V170l70-62 60 54 64-80 114 96v121z', '#A9BF8B')),
    'landscape/meadow': (290, 290, shape('M-9 299V214q80-40 150-10t158-14v109z', GROUND) +
                         line('M58 236v-24M232 232v-30') + disc(58, 200, 14, GREEN) + disc(232, 190, 16, GREEN)),
}


def write_scene(name, width, height, parts):
    write(f'pad/{name}', width, height, f'<g fill="none" stroke="{INK}" stroke-width="5" stroke-linecap="round" '
          f'stroke-linejoin="round">{parts}</g>')


if __name__ == '__main__':
    for name, draw in DECORATIONS.items():
        write_scene(f'StickerAtlas/{name}', 120, 120, draw(OFF))
        write_scene(f'StickerAtlas/{name}-lit', 120, 120, draw(ON))
    for i, parts in enumerate(NOTES, 1):
        write_scene(f'book/note-{i}', 40, 72, parts)
        write_scene(f'book/note-{i}-reversed', 40, 72, f'<g transform="rotate(180 20 36)">{parts}</g>')
    write_scene('book/staves', 526, 128, staves())
    for name, scene in SCENES.items():
        write_scene(f'scenes/{name}', *scene)
