/*
 * Builds the meshes of two line drawings from plain quads: a centred lattice of crosses, and a
 * frame of dashes with an arc at each corner. Both take the size of their rectangle at the time of
 * the build. The frame consists of straight strokes and tapered caps, so its curves are short
 * strokes in a row.
 */
#include "Marks.h"

#include <numbers>

namespace Kinetra {

using namespace Engine;

void CellMarks::Build(Mesh& mesh) {
    auto size = Rect().Size();
    auto center = Rect().LocalArea().Center();
    // Counts whole steps from the centre, so there is a cross in the middle and the rest is
    // symmetrical. A width of 7 with a step of 2 gives 7 / 2 / 2 = 1.75, thus 1 cross on each
    // side.
    int across = int(size.x / 2 / step), up = int(size.y / 2 / step);
    for (int y = -up; y <= up; ++y)
        for (int x = -across; x <= across; ++x) {
            Vector2 at = center + Vector2{float(x), float(y)} * step;
            mesh.AddQuad(Area{at.x - arm, at.y - line / 2, 2 * arm, line});
            // The upright is split around the horizontal bar, so that the quads do not overlap and
            // a translucent colour stays even.
            mesh.AddQuad(Area{at.x - line / 2, at.y + line / 2, line, arm - line / 2});
            mesh.AddQuad(Area{at.x - line / 2, at.y - arm, line, arm - line / 2});
        }
}

void DashedFrame::Build(Mesh& mesh) {
    Area area = Rect().LocalArea();
    auto stroke = [&](Vector2 from, Vector2 to) {
        Vector2 way = (to - from) / std::max((to - from).Length(), 1e-6f);
        Vector2 side = Vector2{-way.y, way.x} * (line / 2);
        mesh.AddQuad({Vertex{from - side, {}, {}}, {from + side, {}, {}}, {to + side, {}, {}}, {to - side, {}, {}}});
    };
    // Adds a rounded end to a stroke.
    auto cap = [&](Vector2 end, Vector2 outwards) {
        Vector2 way = outwards * (line / 2 / std::max(outwards.Length(), 1e-6f)), side{-way.y, way.x};
        Vector2 tip = end + way * 0.9f;
        mesh.AddQuad({Vertex{end - side, {}, {}},
                      {end + side, {}, {}},
                      {tip + side * 0.5f, {}, {}},
                      {tip - side * 0.5f, {}, {}}});
    };
    // Each side gets dashes of equal length, and each corner an arc.
    Vector2 low = area.Min() + Vector2{radius, radius}, high = area.Max() - Vector2{radius, radius};
    auto dashes = [&](Vector2 from, Vector2 to) {
        // With a line of 2, a side of 96 gets 96 / 10 = 9.6, rounded to 10 dashes with a pitch of
        // 9.6.
        float dash = 5 * line;
        int count = std::max(1, int(std::round((to - from).Length() / dash)));
        Vector2 each = (to - from) / float(count);
        for (int i = 0; i < count; ++i) {
            Vector2 begin = from + each * (float(i) + 0.28f), end = from + each * (float(i) + 0.72f);
            stroke(begin, end);
            cap(begin, begin - end);
            cap(end, end - begin);
        }
    };
    dashes({low.x, area.y}, {high.x, area.y});
    dashes({low.x, area.Max().y}, {high.x, area.Max().y});
    dashes({area.x, low.y}, {area.x, high.y});
    dashes({area.Max().x, low.y}, {area.Max().x, high.y});
    constexpr int pieces = 8;
    // The arc runs from 17 to 73 degrees, evenly about the diagonal at 45.
    constexpr float begin = 17, sweep = 56;
    for (auto [center, turn] :
         {std::pair(high, 0.0f), {{low.x, high.y}, 90.0f}, {low, 180.0f}, {{high.x, low.y}, 270.0f}}) {
        auto at = [&, middle = center, start = turn + begin](int i) {
            float angle = (start + sweep * float(i) / pieces) * std::numbers::pi_v<float> / 180;
            return middle + Vector2{std::cos(angle), std::sin(angle)} * radius;
        };
        for (int i = 0; i < pieces; ++i)
            stroke(at(i), at(i + 1));
        cap(at(0), at(0) - at(1));
        cap(at(pieces), at(pieces) - at(pieces - 1));
    }
}

} // namespace Kinetra
