"""Draws the models on the product cards, seen from the side, with a pin at each axle and joint."""

from pictures import BLUE, GREEN, INK, OLIVE, ORANGE, PAPER, PAPER_EDGE, PIN, PINK, YELLOW, write

GLASS = '#A9C4CC'


def pin(x, y, r=9):
    return f'<circle cx="{x}" cy="{y}" r="{r}" fill="{PIN}" stroke="none"/>'


def dot(x, y, r=6):
    return f'<circle cx="{x}" cy="{y}" r="{r}" fill="{INK}" stroke="none"/>'


def shape(d, fill=PAPER):
    return f'<path fill="{fill}" d="{d}"/>'


def plain(d, fill=GLASS):
    return f'<path fill="{fill}" stroke="none" d="{d}"/>'


def line(d, width=6):
    return f'<path stroke-width="{width}" d="{d}"/>'


def box(x, y, width, height, fill=PAPER, r=8):
    return f'<rect fill="{fill}" x="{x}" y="{y}" width="{width}" height="{height}" rx="{r}"/>'


def disc(x, y, r, fill=PAPER):
    return f'<circle fill="{fill}" cx="{x}" cy="{y}" r="{r}"/>'


def wheel(x, y, r):
    ring = f'<circle cx="{x}" cy="{y}" r="{r * .58:.0f}" stroke="{PAPER_EDGE}"/>' if r > 24 else ''
    return disc(x, y, r) + ring + pin(x, y, 9 if r > 24 else 7)


def wheels(y, r, *places):
    return ''.join(wheel(x, y, r) for x in places)


def turned(angle, x, y, parts):
    return f'<g transform="rotate({angle} {x} {y})">{parts}</g>'


# Drawn on 290 x 290. The names are the context ids of the products.
MODELS = {
    'freight-runner': box(28, 132, 92, 58, ORANGE) + line('M58 134v54M89 134v54') + box(16, 190, 116, 20, r=6) +
    line('M132 202h16') +
    shape('M148 210V112a12 12 0 0 1 12-12h46a12 12 0 0 1 10 5l22 33h22a14 14 0 0 1 14 14v58z', BLUE) +
    plain('M166 118h34l14 22h-48z', PAPER) + line('M190 172h56') + wheels(218, 20, 44, 104, 178, 244) +
    pin(140, 202, 7),
    'parade-express': box(16, 190, 112, 20, ORANGE, 6) + shape('M72 118l30 58H42z', PINK) + disc(72, 106, 17) +
    line('M52 150 30 128M92 150l22-22M72 176v14') + line('M128 202h20') +
    shape('M148 210V104h48v44h56a16 16 0 0 1 16 16v46z', GREEN) + line('M140 104h64M228 148v-34M214 112h28') +
    box(162, 120, 22, 26, r=4) + plain('M226 58l7 15 16 2-12 11 3 16-14-8-14 8 3-16-12-11 16-2z', YELLOW) +
    wheels(218, 20, 42, 102) + wheels(212, 26, 178) + wheels(218, 20, 240) + pin(72, 190, 8) + pin(138, 202, 7),
    'coach-runner': shape('M14 206v-82a18 18 0 0 1 18-18h146c42 0 72 34 92 76 6 14-2 24-16 24z', YELLOW) +
    box(34, 126, 36, 34) + box(84, 126, 36, 34) + box(134, 126, 36, 34) +
    shape('M188 126c24 2 42 16 54 38h-54z', GLASS) +
    line('M30 182h150') + wheels(214, 20, 52, 104, 176, 228),
    'metro-commuter': line('M96 96 126 62 96 40M66 40h60') + box(14, 96, 262, 110, BLUE, 22) + box(34, 116, 44, 40) +
    box(94, 116, 52, 90, r=4) + line('M120 118v86') + box(162, 116, 44, 40) +
    shape('M222 116h34a20 20 0 0 1 0 0v40h-34z', GLASS) +
    dot(258, 182) + wheels(214, 20, 52, 188, 240) + pin(126, 62, 8) + pin(96, 96, 8),
    'metro-freight': line('M56 60v130M84 60v130M56 84h28M56 122h28M56 160h28') + line('M84 140h74') +
    box(100, 88, 52, 50, ORANGE) + line('M126 90v46') +
    shape('M174 206v-96a14 14 0 0 1 14-14h44c24 0 40 20 40 50v60z', OLIVE) +
    shape('M194 116h34c14 0 22 12 24 32h-58z', GLASS) + box(16, 186, 158, 22, r=6) +
    wheels(216, 20, 44, 132, 204, 250) +
    pin(70, 140, 8),
    'alpine-gondola': line('M10 96 280 50') + line('M146 74v46') + line('M116 79l60-10') +
    shape('M74 140a20 20 0 0 1 20-20h104a20 20 0 0 1 20 20v76a28 28 0 0 1-28 28H102a28 28 0 0 1-28-28z', PINK) +
    shape('M74 146h144v42H74z', GLASS) + line('M122 146v42M170 146v42') + line('M100 216h92') + pin(116, 79) +
    pin(176, 69) +
    pin(146, 120, 8),
    'gloom-manor': shape('M186 130V76h56v160h-56z', OLIVE) + shape('M176 78l38-50 38 50z', BLUE) +
    box(46, 128, 144, 108, OLIVE, 0) + shape('M30 130 78 70h90l40 60z', BLUE) + box(66, 148, 30, 34, YELLOW, 4) +
    line('M81 150v30M68 165h26') + box(200, 98, 28, 32, YELLOW, 14) + shape('M118 236v-44a22 22 0 0 1 44 0v44z') +
    shape('M118 236v-44l-24 10v46z', ORANGE) +
    shape('M70 44c-8-12-22-14-34-8 8 2 10 8 10 14 8-4 14 0 18 8h12c4-8 10-12 18-8'
                                                     ' 0-6 2-12 10-14-12-6-26-4-34 8z', INK) + pin(118, 212, 8),
    'caped-squad': shape('M112 116C70 130 46 166 22 214c30 0 66-6 94-18z', ORANGE) + box(102, 108, 88, 92, BLUE, 18) +
    box(112, 42, 68, 60, r=16) + shape('M112 62h68v20h-68z', YELLOW) + dot(134, 72) + dot(160, 72) +
    plain('M146 134l7 15 16 2-12 11 3 16-14-8-14 8 3-16-12-11 16-2z', YELLOW) + line('M190 128l32-8') +
    box(220, 94, 48, 46, r=14) +
    line('M236 98v20M252 98v20') + box(84, 200, 124, 22, r=11) + wheels(232, 20, 104, 188) + pin(190, 128) +
    pin(110, 118),
    'orbit-rover': line('M104 130V82') + turned(-30, 104, 76, shape('M68 76a36 36 0 0 0 72 0z')) +
    line('M104 76 92 46') +
    shape('M60 130h132l24 40-18 30H52l-18-30z', YELLOW) + box(84, 148, 60, 30, GLASS, 6) +
    line('M206 150l34-38 30 20') +
    line('M70 200l-16 24M118 200v24M170 200l26 24') + wheels(230, 30, 50, 126, 202) + pin(104, 82) + pin(92, 46, 7) +
    pin(240, 112, 8) + pin(206, 152, 8),
    'mudlark': line('M40 222h128', 40) + plain('M42 212h124a10 10 0 0 1 0 20H42a10 10 0 0 1 0-20z', PAPER_EDGE) +
    shape('M34 196v-48a12 12 0 0 1 12-12h42V92a12 12 0 0 1 12-12h44a12 12 0 0 1 12 10l18 106z', GREEN) +
    shape('M104 98h34l8 48h-42z', GLASS) + shape('M158 150 206 62l20 10-40 92z', ORANGE) +
    shape('M204 60l22-2 42 84-20 10z', ORANGE) + shape('M236 148l38-14c10 32-6 58-40 58-10-12-10-28 2-44z') +
    pin(170, 150) +
    pin(216, 66) + pin(258, 144) + pin(46, 222, 8) + pin(162, 222, 8),
    'concert-keys': box(34, 96, 222, 92, PINK, 14) + box(20, 172, 250, 52, r=8) +
    line('M56 174v48M92 174v48M128 174v48M164 174v48M200 174v48M236 174v48') +
    plain('M46 172h20v28H46zM82 172h20v28H82zM154 172h20v28h-20zM190 172h20v28h-20zM226 172h20v28h-20z', INK) +
    line('M44 224v28M246 224v28') + line('M120 78V34l56-12v42') + disc(108, 78, 13, YELLOW) +
    disc(164, 66, 13, YELLOW) +
    line('M60 122h80M60 144h50') + disc(214, 134, 16) + pin(214, 134),
}


def write_model(name, width, height, drawing, view=None):
    write(name, width, height, f'<g fill="none" stroke="{INK}" stroke-width="6" stroke-linecap="round" '
          f'stroke-linejoin="round">{drawing}</g>', view)


if __name__ == '__main__':
    for name, model in MODELS.items():
        write_model(f'products/{name}/model', 290, 290, model)
