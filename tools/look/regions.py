"""Areas that are bounded by lines and arcs. They can be combined, for example joined or cut.

An area is a list of edges. Each edge runs from left to right, with the area below it (`is_top`) or above it. Vertical
edges are left out, because they follow from the others. x points right and y down.
"""

import math
from collections import namedtuple


class Line(namedtuple('Line', 'slope offset')):
    def y(self, x):
        return self.slope * x + self.offset

    def moved(self, down):
        return Line(self.slope, self.offset + down)


class Arc(namedtuple('Arc', 'cx cy r side')):  # side: -1 for the upper half of the circle, 1 for the lower
    def y(self, x):
        return self.cy + self.side * math.sqrt(max(0, self.r ** 2 - (x - self.cx) ** 2))

    def moved(self, down):
        return self._replace(cy=self.cy + down)


Edge = namedtuple('Edge', 'left right curve is_top')


def crossings(a, b):
    """Returns the x coordinates at which two curves may cross."""
    if isinstance(a, Line) and isinstance(b, Line):
        return [(b.offset - a.offset) / (a.slope - b.slope)] if a.slope != b.slope else []
    if isinstance(a, Line):
        a, b = b, a
    if isinstance(b, Line):
        down = b.y(a.cx) - a.cy
        square = 1 + b.slope ** 2
        root = a.r ** 2 * square - down ** 2
        return [a.cx + (sign * math.sqrt(root) - b.slope * down) / square for sign in (-1, 1)] if root >= 0 else []
    dx, dy = b.cx - a.cx, b.cy - a.cy
    distance = math.hypot(dx, dy)
    if not abs(a.r - b.r) <= distance <= a.r + b.r or distance == 0:
        return []
    along = (distance ** 2 + a.r ** 2 - b.r ** 2) / (2 * distance)
    across = math.sqrt(max(0, a.r ** 2 - along ** 2))
    return [a.cx + (along * dx + sign * across * dy) / distance for sign in (-1, 1)]


def combine(rule, *areas):
    """Returns the area where `rule` is true. Its arguments say for each of the areas whether a point is inside."""
    edges = [(edge, i) for i, area in enumerate(areas) for edge in area]
    ends = {x for edge, _ in edges for x in edge[:2]}
    for i, (a, _) in enumerate(edges):
        for b, _ in edges[:i]:
            ends.update(x for x in crossings(a.curve, b.curve) if max(a.left, b.left) < x < min(a.right, b.right))
    ends = sorted(ends)
    ends = [x for x, before in zip(ends, [-math.inf] + ends) if x - before > 1e-7]

    result = []
    for left, right in zip(ends, ends[1:]):
        middle = (left + right) / 2
        crossed = sorted([(edge.curve.y(middle), i, edge.curve) for edge, i in edges
                          if edge.left < middle < edge.right], key=lambda each: each[0])
        inside, kept = [False] * len(areas), False
        for (y, i, curve), below in zip(crossed, crossed[1:] + [(math.inf,)]):
            inside[i] = not inside[i]
            if below[0] - y > 1e-7 and rule(*inside) != kept:
                kept = not kept
                result.append(Edge(left, right, curve, kept))
    return joined(result)


def joined(edges):
    result = {}
    for edge in edges:
        before = result.pop((edge.left, edge.curve, edge.is_top), edge)
        result[edge.right, edge.curve, edge.is_top] = edge._replace(left=before.left)
    return list(result.values())


def moved(area, down):
    return [edge._replace(curve=edge.curve.moved(down)) for edge in area]


# A round joint in a straight edge: the part of a circle around x and y that lies beyond the edge.
Joint = namedtuple('Joint', 'x y r')


def outline(*items):
    """Returns the area within corners (x, y and, if they are round, a radius) and the joints between them."""
    corners = [i for i, item in enumerate(items) if not isinstance(item, Joint)]
    steps = []  # the end point of each line or arc, and the centre if it is an arc

    def neighbour(i, step):
        i += step
        while i % len(items) not in corners:
            i += step
        return items[i % len(items)]

    for i, item in enumerate(items):
        before, after = neighbour(i, -1), neighbour(i, 1)
        x, y = item[:2]
        if isinstance(item, Joint):
            length = math.dist(before[:2], after[:2])
            along = (after[0] - before[0]) / length, (after[1] - before[1]) / length
            across = along[1], -along[0]
            depth = (before[0] - x) * across[0] + (before[1] - y) * across[1]
            if depth < 0:
                across, depth = (-across[0], -across[1]), -depth
            # At both ends, a small circle on the side of the joint rounds the corner between the edge and the joint.
            reach = math.sqrt((item.r + INNER) ** 2 - (depth + INNER) ** 2)
            at = lambda u, v: (x + u * along[0] + v * across[0], y + u * along[1] + v * across[1])
            part = item.r / (item.r + INNER)
            steps += [(at(-reach, depth), None), (at(-reach * part, (depth + INNER) * part), at(-reach, depth + INNER)),
                      (at(reach * part, (depth + INNER) * part), (x, y)), (at(reach, depth), at(reach, depth + INNER))]
        elif len(item) == 2:
            steps.append(((x, y), None))
        else:
            r = item[2]
            u, v = ([(other[k] - item[k]) / math.dist(other[:2], item[:2]) for k in (0, 1)]
                    for other in (before, after))
            half = math.acos(u[0] * v[0] + u[1] * v[1]) / 2
            away = r / math.tan(half)
            middle = math.hypot(u[0] + v[0], u[1] + v[1]) * math.sin(half) / r
            steps += [((x + u[0] * away, y + u[1] * away), None),
                      ((x + v[0] * away, y + v[1] * away), (x + (u[0] + v[0]) / middle, y + (u[1] + v[1]) / middle))]

    edges = []
    for (start, _), (end, center) in zip(steps[-1:] + steps, steps):
        if center is None:
            if abs(start[0] - end[0]) > 1e-7:
                slope = (end[1] - start[1]) / (end[0] - start[0])
                edges.append(Edge(*sorted((start[0], end[0])), Line(slope, start[1] - slope * start[0]), None))
            continue
        cx, cy = center
        r = math.dist(center, start)
        begin, turn = (math.atan2(p[1] - cy, p[0] - cx) for p in (start, end))
        turn = (turn - begin + math.pi) % (2 * math.pi) - math.pi
        # An `Arc` is the upper or the lower half of a circle, so arcs are divided where the halves meet.
        breaks = [begin] + sorted((k * math.pi for k in (-2, -1, 0, 1, 2) if 0 < (k * math.pi - begin) / turn < 1),
                                  reverse=turn < 0) + [begin + turn]
        for a, b in zip(breaks, breaks[1:]):
            side = 1 if math.sin((a + b) / 2) > 0 else -1
            left, right = sorted((cx + r * math.cos(a), cx + r * math.cos(b)))
            if right - left > 1e-7:
                edges.append(Edge(left, right, Arc(cx, cy, r, side), None))
    return combine(lambda inside: inside, edges)


INNER = 3.5  # the radius of small corners, such as those beside joints


def path(area):
    """Returns the path of the area for an SVG file."""
    def begin(edge):
        return edge.left if edge.is_top else edge.right

    def end(edge):
        return edge.right if edge.is_top else edge.left

    # Connects each edge that ends at x to one that begins there: at the same point if possible, otherwise by a vertical
    # line.
    following = {}
    points = sorted({round(x, 5) for edge in area for x in edge[:2]})
    for x in points:
        here = sorted([(round(edge.curve.y(begin(edge)), 4), 0, edge) for edge in area if round(begin(edge), 5) == x] +
                      [(round(edge.curve.y(end(edge)), 4), 1, edge) for edge in area if round(end(edge), 5) == x],
                      key=lambda each: each[:2])
        for same_point in (True, False):
            i = 0
            while i + 1 < len(here):
                a, b = here[i], here[i + 1]
                if a[1] != b[1] and (not same_point or abs(a[0] - b[0]) < 0.001):
                    ending, beginning = (a, b) if a[1] else (b, a)
                    following[ending[2]] = beginning[2]
                    del here[i:i + 2]
                else:
                    i += 1
        assert not here, here

    def number(value):
        return f'{round(value, 2) + 0:g}'

    text = ''
    while following:
        first = edge = next(iter(following))
        x, y = begin(edge), edge.curve.y(begin(edge))
        text += f'M{number(x)} {number(y)}'
        while edge in following:
            start = begin(edge), edge.curve.y(begin(edge))
            if abs(start[1] - y) > 0.005:
                text += f'V{number(start[1])}'
            x, y = end(edge), edge.curve.y(end(edge))
            if isinstance(edge.curve, Arc):
                r = number(edge.curve.r)
                clockwise = int(edge.is_top == (edge.curve.side < 0))
                text += f'A{r} {r} 0 0 {clockwise} {number(x)} {number(y)}'
            elif abs(y - start[1]) < 0.005:
                text += f'H{number(x)}'
            else:
                text += f'L{number(x)} {number(y)}'
            edge = following.pop(edge)
        assert edge == first
        text += 'z'
    return text
