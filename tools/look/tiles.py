"""Draws the tiles of control pads' backgrounds and of a widget, with white lines, so that the app can tint them."""

from pictures import PAPER, write

CELL = 48  # the size of a cell of the pad
# The tiles of all backgrounds: a small cross where nothing else fits, and larger tiles that only hold such a cross.
ALL = {'mark': (1, 1, 'M24 17v14M17 24h14'), 'air': (3, 2, 'M72 41v14M65 48h14'), 'gap': (2, 3, 'M48 65v14M41 72h14')}

# Each tile: width and height in cells, and its lines. Those that begin with "ground-" are only used at the bottom.
TILES = {
    # For the widget with rails, which continue in the next tile.
    'tiles': {'rails': (3, 1, 'M-9 16h162M-9 32h162M12 9v30M36 9v30M60 9v30M84 9v30M108 9v30M132 9v30')},
    'backgrounds/rails': {
        **ALL,
        'track': (3, 1, 'M10 16h124M10 32h124M24 9v30M48 9v30M72 9v30M96 9v30M120 9v30'),
        'signal': (1, 2, 'M24 88V44M14 88h20M16 10h16a6 6 0 0 1 6 6v22a6 6 0 0 1-6 6H16a6 6 0 0 1-6-6V16a6 6 0 0 1 6-6z'
                         'M24 20v.2M24 33v.2'),
        'wheel': (2, 2, 'M48 14a34 34 0 1 0 .1 0zM48 40a8 8 0 1 0 .1 0zM48 14v26M48 56v26M14 48h26M56 48h26'),
    },
    'backgrounds/stars': {
        **ALL,
        'star': (1, 1, 'M24 10c1.5 10 4 12.5 14 14-10 1.5-12.5 4-14 14-1.5-10-4-12.5-14-14 10-1.5 12.5-4 14-14z'),
        'moon': (2, 2, 'M58 16a34 34 0 1 0 22 46A28 28 0 0 1 58 16z'),
        'planet': (3, 2, 'M72 20a28 28 0 1 0 .1 0zM46 38C22 44 8 56 12 64s30 6 62-6 56-28 54-38c-2-6-14-7-32-2'),
    },
    'backgrounds/town': {
        **ALL,
        'lamp': (1, 2, 'M24 88V34M14 88h20M24 12a11 11 0 1 0 .1 0z'),
        'house': (2, 2, 'M12 44l36-30 36 30M20 40v44h56V40M42 84V62h12v22'),
        'tower': (2, 3, 'M22 132V22h52v110zM38 42v.2M58 42v.2M38 66v.2M58 66v.2M38 90v.2M58 90v.2M40 132v-20h16v20'),
    },
    'backgrounds/meadow': {
        **ALL,
        'ground-grass': (1, 1, 'M12 38c0-10-2-14-4-18M24 38V12M36 38c0-10 2-14 4-18'),
        'ground-flower': (1, 2, 'M24 88V44M24 74c8 0 12-4 14-12M24 18a8 8 0 1 0 .1 0zM24 18c-4-12 12-12 8 2'
                         'M33 22c12-2 10 14-2 11'
                         'M27 34c4 12-12 12-8 0M15 32C4 35 3 20 15 23M16 20c-5-11 9-14 8-2'),
        'cloud': (3, 2, 'M40 76a20 20 0 0 1-2-40 28 28 0 0 1 52-8 22 22 0 0 1 16 48z'),
    },
}

if __name__ == '__main__':
    for name, tiles in TILES.items():
        for tile, (width, height, d) in tiles.items():
            write(f'pad/{name}/{tile}', width * CELL, height * CELL, f'<path fill="none" stroke="{PAPER}" '
                  f'stroke-width="4" stroke-linecap="round" stroke-linejoin="round" d="{d}"/>')
