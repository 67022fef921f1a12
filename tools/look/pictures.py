"""Colors and a function for the scripts in this folder, which draw the app's pictures and write them to assets/.

For example, `python3 tools/look/pieces.py` draws the pictures of blocks.
"""

import pathlib

ASSETS = pathlib.Path(__file__).parents[2] / 'assets'
INK, PAPER, PAPER_EDGE, MAT, PIN = '#1C2B33', '#fff', '#C3CFD6', '#4F7480', '#FF6A4D'
# The colors of blocks.
YELLOW, ORANGE, OLIVE, BLUE, GREEN, PINK = '#FFF197', '#FFCA98', '#BCC38B', '#6796F5', '#C0FFBF', '#FFD9D1'


def write(name, width, height, body, view=None):
    """Writes an SVG file below assets/. Its size is in canvas units.

    `view` is the part of the drawing that the file shows: left, top, width and height.
    """
    file = ASSETS / f'{name}.svg'
    file.parent.mkdir(parents=True, exist_ok=True)
    left, top, *size = view or (0, 0, width, height)
    file.write_text(f'<svg xmlns="http://www.w3.org/2000/svg" width="{width}" height="{height}" '
                    f'viewBox="{left} {top} {size[0]} {size[1]}">{body}</svg>\n')
