/*
 * Generates the meshes of a rounded picture, an arc and a rectangular outline from the local area
 * of each element. The two round shapes get their points from `Towards` and their number of steps
 * from `Pieces`, then connect them with `AddTriangle`. The outline consists of separate quads.
 * Both round shapes leave the mesh without triangles if their area is empty.
 */
#include "Shapes.h"

#include <numbers>

namespace Common::Kit {

using namespace Engine;

namespace {

constexpr float degree = std::numbers::pi_v<float> / 180;

Vector2 Towards(float clockwiseFromTop) {
    // Sine and cosine are swapped compared with the usual formula, because angles start at the top
    // and run clockwise: 0 gives (0, 1) and 90 gives (1, 0).
    return {std::sin(clockwiseFromTop * degree), std::cos(clockwiseFromTop * degree)};
}

// Returns how many straight lines are needed for an arc to look round.
int Pieces(float radius, float degrees) {
    // The number grows with the square root of the radius: a quarter circle takes 8 lines at
    // radius 16 and 16 lines at radius 64. The lower limit of 1 also protects the callers, which
    // divide by the result.
    return std::clamp(int(std::sqrt(std::max(radius, 1.0f)) * std::abs(degrees) / 45), 1, 90);
}

void AddTriangle(Mesh& mesh, std::size_t a, std::size_t b, std::size_t c) {
    for (auto index : {a, b, c})
        mesh.indices.push_back(static_cast<std::uint16_t>(index));
}

// Returns the part of an image that is visible when the image fills a place with another aspect ratio.
Area Covering(Vector2 place, const SpritePtr& sprite) {
    if (!sprite || sprite->size.x <= 0 || sprite->size.y <= 0)
        return {0, 0, 1, 1};
    Vector2 scale = place / sprite->size;
    // The axis that needs the larger scale shows the whole image, and the other one is cropped
    // equally on both sides. A 200 x 100 place and a square image give the part (1, 0.5), which
    // starts at (0, 0.25).
    Vector2 part = scale / std::max(scale.x, scale.y);
    return {(1 - part.x) / 2, (1 - part.y) / 2, part.x, part.y};
}

} // namespace

void RoundPicture::Build(Mesh& mesh) {
    mesh.sprite = GetSprite();
    Area area = Rect().LocalArea();
    if (area.width <= 0 || area.height <= 0)
        return;
    Area seen = Covering(area.Size(), mesh.sprite), part = Part();
    // `seen` is relative to `part`, so it is scaled and shifted into it. If `part` starts at 0.5
    // with width 0.5, and `seen` starts at 0.25 with width 0.5, the result starts at 0.625 with
    // width 0.25.
    Area uv{part.x + seen.x * part.width, part.y + seen.y * part.height, seen.width * part.width,
            seen.height * part.height};
    auto add = [&](Vector2 position) {
        Vector2 share = (position - area.Min()) / area.Size();
        mesh.vertices.push_back({position, uv.Min() + uv.Size() * share, {}});
    };
    // Limits the radius to half the shorter side, so that corners cannot overlap.
    float round = std::min({radius, area.width / 2, area.height / 2});
    // The center must be vertex 0, because every triangle below starts there.
    add(area.Center());
    int pieces = Pieces(round, 90);
    // Adds the four round corners clockwise, beginning with the upper right corner.
    for (int corner = 0; corner < 4; ++corner) {
        bool right = corner < 2, top = corner == 0 || corner == 3;
        Vector2 center{right ? area.Max().x - round : area.x + round, top ? area.Max().y - round : area.y + round};
        for (int i = 0; i <= pieces; ++i)
            add(center + Towards(float(corner) * 90 + 90 * float(i) / float(pieces)) * round);
    }
    // Leaves out the center. The modulo connects the last point of the rim to the first one and
    // closes the shape.
    std::size_t count = mesh.vertices.size() - 1;
    for (std::size_t i = 0; i < count; ++i)
        AddTriangle(mesh, 0, 1 + i, 1 + (i + 1) % count);
}

void Arc::SetAngles(float newFrom, float newTo) {
    if (std::pair(from, to) == std::pair(newFrom, newTo))
        return;
    from = newFrom;
    to = newTo;
    Rebuild();
}

void Arc::Build(Mesh& mesh) {
    Area area = Rect().LocalArea();
    // If the thickness reaches the outer radius, the inner radius is 0 and the arc becomes a
    // filled sector.
    float outer = std::min(area.width, area.height) / 2, inner = std::max(outer - thickness, 0.0f);
    if (outer <= 0 || from == to)
        return;
    int pieces = Pieces(outer, to - from);
    auto add = [&](Vector2 position) { mesh.vertices.push_back({position, {}, {}}); };
    for (int i = 0; i <= pieces; ++i) {
        Vector2 way = Towards(std::lerp(from, to, float(i) / float(pieces)));
        add(area.Center() + way * inner);
        add(area.Center() + way * outer);
        if (i == 0)
            continue;
        // Each step adds an inner and an outer point. Together with the previous pair they form a
        // quad, which is split into two triangles.
        std::size_t last = mesh.vertices.size() - 1;
        AddTriangle(mesh, last - 3, last - 2, last);
        AddTriangle(mesh, last - 3, last, last - 1);
    }
    // A full ring has no ends to round off.
    if (std::abs(to - from) >= 360)
        return;
    float middle = (outer + inner) / 2, half = (outer - inner) / 2, ahead = to > from ? 1.0f : -1.0f;
    // Adds half a disc at each end, pointing away from the arc.
    for (auto [angle, side] : {std::pair(from, -ahead), std::pair(to, ahead)}) {
        Vector2 center = area.Center() + Towards(angle) * middle;
        std::size_t begin = mesh.vertices.size();
        int bends = Pieces(half, 180);
        for (int i = 0; i <= bends; ++i)
            add(center + Towards(angle + side * 180 * float(i) / float(bends)) * half);
        // The first point of the half disc serves as the center of the fan, so 9 points give 7
        // triangles.
        for (int i = 1; i < bends; ++i)
            AddTriangle(mesh, begin, begin + i, begin + i + 1);
    }
}

void OutlineGraphic::Build(Mesh& mesh) {
    Area area = Rect().LocalArea();
    Vector2 size = area.Size();
    float half = Thickness / 2;
    auto dashes = [this](float length) {
        // Reserves a gap of at least one dash length per dash where the side is long enough. A
        // side of 50 with dashes of 10 gets 2 dashes, one every 25 units. A dash length of 0 gives
        // one solid line.
        int count = DashLength == 0 ? 1 : int(length / (2 * DashLength));
        return std::max(count, 1);
    };
    // The four sides, clockwise. Each side begins at a corner, and its first dash covers this corner.
    struct Side {
        Vector2 corner, way;
        float length;
    };
    const Side sides[]{{{area.x, area.Max().y}, {1, 0}, size.x},
                       {area.Max(), {0, -1}, size.y},
                       {{area.Max().x, area.y}, {-1, 0}, size.x},
                       {area.Min(), {0, 1}, size.y}};
    for (auto& side : sides) {
        int count = dashes(side.length);
        float dash = DashLength == 0 ? side.length : DashLength, step = side.length / float(count);
        for (int i = 0; i < count; ++i) {
            // Starting half a thickness early covers the corner. A solid side of 100 with
            // thickness 4 runs from -2 to 98, and the next side covers the rest.
            Vector2 begin = side.corner + side.way * (float(i) * step - half), end = begin + side.way * dash;
            // Two of the sides run in a negative direction, so the ends are sorted to keep the
            // width and height of the quad positive.
            Vector2 low{std::min(begin.x, end.x), std::min(begin.y, end.y)};
            Vector2 high{std::max(begin.x, end.x), std::max(begin.y, end.y)};
            Vector2 across{std::abs(side.way.y) * half, std::abs(side.way.x) * half};
            low = low - across;
            high = high + across;
            mesh.AddQuad(Area{low.x, low.y, high.x - low.x, high.y - low.y});
        }
    }
}

} // namespace Common::Kit
