"""The signs of variables, drawn after the letters of Manrope: needs fonts-manrope and python3-fonttools.

Several alphabets share many shapes, and Cyrillic capitals look like their small letters: so each row of letters has
a plate of its own.
"""

import json

from fontTools.pens.boundsPen import BoundsPen
from fontTools.pens.svgPathPen import SVGPathPen
from fontTools.pens.transformPen import TransformPen
from fontTools.ttLib import TTFont

from pictures import ASSETS, INK, write

FONT = TTFont('/usr/share/fonts/truetype/manrope/Manrope-ExtraBold.ttf')
FOLDER = 'QBE/VariableSymbols'

LATIN = 'abcdefghijklmnopqrstuvwxyz'
CYRILLIC = 'АБВГДЕЁЖЗИЙКЛМНОПРСТУФХЦЧШЩЪЫЬЭЮЯ'
SQUARE = 'M7 2h10a5 5 0 0 1 5 5v10a5 5 0 0 1-5 5H7a5 5 0 0 1-5-5V7a5 5 0 0 1 5-5z'
DISC = 'M12 2a10 10 0 1 0 0 20 10 10 0 0 0 0-20z'


def outline(letter, size):
    """In the middle of a grid of 24 x 24."""
    glyphs = FONT.getGlyphSet()
    glyph = glyphs[FONT.getBestCmap()[ord(letter)]]
    bounds = BoundsPen(glyphs)
    glyph.draw(bounds)
    left, bottom, right, top = bounds.bounds
    scale = size / FONT['head'].unitsPerEm
    x, y = 12 - scale * (left + right) / 2, 12 + scale * (bottom + top) / 2
    path = SVGPathPen(glyphs, lambda number: f'{number:.2f}'.rstrip('0').rstrip('.'))
    glyph.draw(TransformPen(path, (scale, 0, 0, -scale, x, y)))
    return path.getCommands()


def write_group(name, first, signs):
    for file, d in signs.items():
        write(f'{FOLDER}/{name}/{file}', 108, 108, f'<path fill="{INK}" fill-rule="evenodd" d="{d}"/>', (0, 0, 24, 24))
    return {'Name': name, 'StartIndex': first, 'Icons': list(signs)}


if __name__ == '__main__':
    plates = [SQUARE + outline(letter, 15.5) for letter in CYRILLIC] + \
        [DISC + outline(letter, 17.5) for letter in CYRILLIC.lower()]
    groups = [write_group('Latin', 0, {f'letter_{letter}': outline(letter, 21) for letter in LATIN}),
              write_group('Cyrillic', len(LATIN), {f'variableid_{i}': plate for i, plate in enumerate(plates)})]
    (ASSETS / FOLDER / 'variable-symbols.json').write_text(json.dumps({'Groups': groups}, indent=2) + '\n')
