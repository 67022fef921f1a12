"""Draws the signs of variables: letters of the typeface Manrope. Needs fonts-manrope and python3-fonttools.

Many Latin and Cyrillic letters look alike, and so do Cyrillic capitals and small letters. To tell them apart, Cyrillic
capitals have a square behind them, and small letters a disc.
"""

import json

from fontTools.pens.boundsPen import BoundsPen
from fontTools.pens.svgPathPen import SVGPathPen
from fontTools.pens.transformPen import TransformPen
from fontTools.ttLib import TTFont

from pictures import ASSETS, INK, PAPER, write

FONT = TTFont('/usr/share/fonts/truetype/manrope/Manrope-ExtraBold.ttf')
FOLDER = 'QBE/VariableSymbols'

LATIN = 'abcdefghijklmnopqrstuvwxyz'
CYRILLIC = 'АБВГДЕЁЖЗИЙКЛМНОПРСТУФХЦЧШЩЪЫЬЭЮЯ'
SQUARE = 'M7 2h10a5 5 0 0 1 5 5v10a5 5 0 0 1-5 5H7a5 5 0 0 1-5-5V7a5 5 0 0 1 5-5z'
DISC = 'M12 2a10 10 0 1 0 0 20 10 10 0 0 0 0-20z'


def spaced(text):
    """Yields the glyphs of a text, each with its x position."""
    glyphs, x = FONT.getGlyphSet(), 0
    for letter in text:
        glyph = glyphs[FONT.getBestCmap()[ord(letter)]]
        yield glyph, x
        x += glyph.width


def extent(text):
    """Returns the left, bottom, right and top of a text, in units of the font."""
    bounds = BoundsPen(FONT.getGlyphSet())
    for glyph, x in spaced(text):
        glyph.draw(TransformPen(bounds, (1, 0, 0, 1, x, 0)))
    return bounds.bounds


def outline(text, size, middle=(12, 12)):
    """Returns the SVG path of a text, by default for the middle of a grid of 24 x 24."""
    left, bottom, right, top = extent(text)
    scale = size / FONT['head'].unitsPerEm
    path = SVGPathPen(FONT.getGlyphSet(), lambda number: f'{number:.2f}'.rstrip('0').rstrip('.'))
    for glyph, x in spaced(text):
        glyph.draw(TransformPen(path, (scale, 0, 0, -scale, middle[0] + scale * (x - (left + right) / 2),
                                       middle[1] + scale * (bottom + top) / 2)))
    return path.getCommands()


def write_sign(name, d, color):
    write(name, 108, 108, f'<path fill="{color}" fill-rule="evenodd" d="{d}"/>', (0, 0, 24, 24))


def write_group(name, first, signs):
    for file, d in signs.items():
        write_sign(f'{FOLDER}/{name}/{file}', d, INK)
        write_sign(f'SimpleParameterLooks/{file}', d, PAPER)  # to be tinted
    return {'Name': name, 'StartIndex': first, 'Icons': list(signs)}


if __name__ == '__main__':
    plates = [SQUARE + outline(letter, 15.5) for letter in CYRILLIC] + \
        [DISC + outline(letter, 17.5) for letter in CYRILLIC.lower()]
    groups = [write_group('Latin', 0, {f'letter_{letter}': outline(letter, 21) for letter in LATIN}),
              write_group('Cyrillic', len(LATIN), {f'variableid_{i}': plate for i, plate in enumerate(plates)})]
    (ASSETS / FOLDER / 'variable-symbols.json').write_text(json.dumps({'Groups': groups}, indent=2) + '\n')
