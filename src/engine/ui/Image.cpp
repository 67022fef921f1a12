/*
 * Turns a sprite, or a plain area, into a mesh that suits the image's mode. The setters compare
 * first, then discard the mesh, and also report a changed wish if the preferred size may depend on
 * the value. `Build` later chooses between a stretched quad, a grid cut at the borders, repeated
 * quads and a partly opened shape. Positions come from the rectangle, and texture coordinates are
 * fractions of the sprite.
 */
#include "Image.h"

#include "Layout.h"

#include <numbers>

namespace Engine {

Image::Image(const ImageLook& look)
    : sprite(look.sprite.sprite), keepsAspect(look.keepsAspect), borderScale(look.borderScale) {
    if (look.fill) {
        mode = Mode::Filled;
        // Goes through the setter so that the amount is limited to 0 to 1.
        SetFill(*look.fill);
    } else if (sprite && sprite->border != Margins()) {
        mode = Mode::Sliced;
    }
    // An explicit mode wins over the derived one. A fill with the mode `Simple` is stored, but the
    // whole picture is shown.
    mode = look.mode.value_or(mode);
    SetColor(look.color);
    SetReceivesPointer(look.receivesPointer);
}

void Image::SetSprite(SpritePtr newSprite) {
    if (sprite == newSprite)
        return;
    sprite = std::move(newSprite);
    Rebuild();
    WishChanged(*this);
}

void Image::SetMode(Mode newMode) {
    if (mode == newMode)
        return;
    mode = newMode;
    Rebuild();
    WishChanged(*this);
}

void Image::SetKeepsAspect(bool keeps) {
    if (std::exchange(keepsAspect, keeps) != keeps)
        Rebuild();
}

void Image::SetNativeSize() {
    if (sprite)
        Rect().SetSize(sprite->size);
}

void Image::SetBorderScale(float scale) {
    if (std::exchange(borderScale, scale) == scale)
        return;
    Rebuild();
    WishChanged(*this);
}

void Image::SetPart(Area newPart) {
    if (std::exchange(part, newPart) != newPart)
        Rebuild();
}

void Image::SetFill(Fill newFill) {
    // `std::clamp` would let NaN through, and since NaN is unequal to itself, the comparison below
    // would then find a change at each call.
    newFill.amount = std::isnan(newFill.amount) ? 0 : std::clamp(newFill.amount, 0.0f, 1.0f);
    if (fill == newFill)
        return;
    fill = newFill;
    Rebuild();
}

void Image::SetFillAmount(float amount) {
    Fill changed = fill;
    changed.amount = amount;
    SetFill(changed);
}

void Image::SetFillClockwise(bool clockwise) {
    Fill changed = fill;
    changed.clockwise = clockwise;
    SetFill(changed);
}

// Returns the size of the sprite. For sliced and tiled images, returns the size of the borders, because the area
// between them may have any size.
Vector2 Image::NativeSize() const {
    if (!sprite)
        return {};
    // Borders of 8 on the left and right with a `borderScale` of 0.5 give a preferred width of 8.
    if (mode == Mode::Sliced || mode == Mode::Tiled)
        return Vector2{sprite->border.Horizontal(), sprite->border.Vertical()} * borderScale;
    return sprite->size;
}

void Image::Build(Mesh& mesh) {
    mesh.sprite = sprite;
    Area area = Rect().LocalArea();
    if (area.width <= 0 || area.height <= 0)
        return;
    // Sliced images without borders and tiled ones without a sprite end up in the last branch as a
    // stretched quad.
    if (mode == Mode::Filled)
        BuildFilled(mesh);
    else if (mode == Mode::Sliced && sprite && sprite->border != Margins())
        BuildSliced(mesh);
    else if (mode == Mode::Tiled && sprite)
        BuildTiled(mesh);
    else
        mesh.AddQuad(StretchedArea(), part);
}

Area Image::StretchedArea() const {
    Area area = Rect().LocalArea();
    if (!keepsAspect || !sprite || sprite->size.x <= 0 || sprite->size.y <= 0)
        return area;
    // The smaller ratio makes the whole sprite fit. A 50 x 50 sprite in a 200 x 100 area becomes
    // 100 x 100, and with a pivot of 0.5 it begins 50 from the left.
    Vector2 size = sprite->size * std::min(area.width / sprite->size.x, area.height / sprite->size.y);
    Vector2 corner = area.Min() + (area.Size() - size) * Rect().Pivot();
    return {corner.x, corner.y, size.x, size.y};
}

namespace {

// The cuts of a sliced image along one axis: their positions in the rectangle (`places`) and in the picture (`parts`).
struct Cuts {
    // 2 or 4. Entries from `count` on are unused.
    int count;
    float places[4], parts[4];
};

// A length of 100, a size of 30 and borders of 10 give the places 0, 10, 90, 100 and the parts 0,
// 1/3, 2/3, 1. With a length of 10, the scale drops to 0.5 and the places are 0, 5, 5, 10, so the
// middle strip is empty.
Cuts Cut(float low, float length, float size, float before, float after, float scale) {
    // If the rectangle is too small for both borders, they are scaled down.
    scale = std::min(scale, length / std::max(before + after, 1e-6f));
    float high = low + length;
    // The picture fits without stretching, so its borders need no cuts.
    if (std::abs(length - size * scale) < 0.01f)
        return {2, {low, high}, {0, 1}};
    return {4, {low, low + before * scale, high - after * scale, high}, {0, before / size, 1 - after / size, 1}};
}

} // namespace

// Neighbouring cells share their vertices, so a full grid needs 16 vertices and 54 indices.
void Image::BuildSliced(Mesh& mesh) const {
    Area area = Rect().LocalArea();
    auto& border = sprite->border;
    Cuts x = Cut(area.x, area.width, sprite->size.x, border.left, border.right, borderScale);
    Cuts y = Cut(area.y, area.height, sprite->size.y, border.bottom, border.top, borderScale);

    mesh.vertices.reserve(x.count * y.count);
    mesh.indices.reserve(6 * (x.count - 1) * (y.count - 1));
    for (int row = 0; row < y.count; ++row)
        for (int column = 0; column < x.count; ++column)
            mesh.vertices.push_back({{x.places[column], y.places[row]}, {x.parts[column], y.parts[row]}, {}});
    for (int row = 0; row + 1 < y.count; ++row)
        for (int column = 0; column + 1 < x.count; ++column) {
            // Skips strips without extent, which arise where a border is 0 or the borders take up
            // the whole length.
            if (x.places[column] >= x.places[column + 1] || y.places[row] >= y.places[row + 1])
                continue;
            // Rows run upwards. In a 4 x 4 grid, row 1 and column 2 give the corner 6 and the
            // triangles 6, 10, 11 and 6, 11, 7.
            int corner = row * x.count + column, above = corner + x.count;
            for (int index : {corner, above, above + 1, corner, above + 1, corner + 1})
                mesh.indices.push_back(static_cast<std::uint16_t>(index));
        }
}

void Image::BuildTiled(Mesh& mesh) const {
    Area area = Rect().LocalArea();
    Vector2 tile = sprite->size;
    if (tile.x <= 0 || tile.y <= 0)
        return;
    // If there are too many tiles for one mesh, they become larger.
    while (std::ceil(area.width / tile.x) * std::ceil(area.height / tile.y) * 4 > float(Mesh::MaximumVertices))
        tile = tile * 2;
    for (float y = 0; y < area.height; y += tile.y)
        for (float x = 0; x < area.width; x += tile.x) {
            // The last tile of a row or column is cut off, not squeezed: with tiles of 100 in a
            // width of 250, the third is 50 wide and shows half of the picture.
            Vector2 size{std::min(tile.x, area.width - x), std::min(tile.y, area.height - y)};
            mesh.AddQuad({area.x + x, area.y + y, size.x, size.y}, {0, 0, size.x / tile.x, size.y / tile.y});
        }
}

void Image::BuildFilled(Mesh& mesh) const {
    if (fill.amount <= 0)
        return;
    Area area = StretchedArea();
    // Uses the same fraction for position and texture, so the picture stays in place while more of
    // it appears.
    auto at = [&](Vector2 fraction) {
        return Vertex{area.Min() + area.Size() * fraction, part.Min() + part.Size() * fraction, {}};
    };
    if (fill.shape == Fill::Shape::Straight) {
        // With `from.x` 0 and an amount of 0.3, the quad reaches from 0 to 0.3; with `from.x` 1,
        // from 0.7 to 1. An axis on which `from` is 0.5 is covered completely.
        Vector2 low{fill.from.x == 1 ? 1 - fill.amount : 0, fill.from.y == 1 ? 1 - fill.amount : 0};
        Vector2 high{fill.from.x == 0 ? fill.amount : 1, fill.from.y == 0 ? fill.amount : 1};
        mesh.AddQuad({at(low), at({low.x, high.y}), at(high), at({high.x, low.y})});
        return;
    }

    // Builds a triangle fan around `center`, with a vertex at each corner of the image that the fan passes. Angles are
    // measured as if the image were a square, so that its corners are always on the diagonals.
    constexpr float pi = std::numbers::pi_v<float>;
    bool circle = fill.shape == Fill::Shape::Circle;
    float whole = circle ? 2 * pi : fill.shape == Fill::Shape::Half ? pi : pi / 2;
    Vector2 center = circle ? Place::Center : fill.from;
    // From a centre on an edge, the image extends over its full size on that axis; from the
    // middle, over half of it.
    Vector2 reach{center.x == 0.5f ? 0.5f : 1, center.y == 0.5f ? 0.5f : 1};
    float direction = fill.clockwise ? -1.0f : 1.0f;
    // Starts at the side `from` and steps back by half of the angle that the fan leaves out. A
    // clockwise `Half` from the bottom thus begins at the left and turns over the top to the
    // right.
    float begin = std::atan2(fill.from.y - 0.5f, fill.from.x - 0.5f) + direction * (2 * pi - whole) / 2;

    auto onEdge = [&](float turned) {
        float angle = begin + direction * turned;
        Vector2 ray{std::cos(angle), std::sin(angle)};
        // Dividing by the larger component moves the point from the circle to the edge of the
        // square: 45 degrees gives (1, 1), which is a corner.
        return at(center + ray / std::max(std::abs(ray.x), std::abs(ray.y)) * reach);
    };
    float end = whole * fill.amount;
    std::vector<float> turns{0, end};
    for (float corner : {pi / 4, 3 * pi / 4, 5 * pi / 4, 7 * pi / 4}) {
        // The angle the fan turns before it meets this corner. The added 4 pi keeps the argument
        // of `fmod` positive. For a clockwise circle from the bottom with amount 0.5, `end` is pi,
        // and the two left corners at pi / 4 and 3 pi / 4 are included.
        float turned = std::fmod(direction * (corner - begin) + 4 * pi, 2 * pi);
        if (turned < end)
            turns.push_back(turned);
    }
    std::sort(turns.begin(), turns.end());

    mesh.vertices.push_back(at(center));
    for (float turn : turns)
        mesh.vertices.push_back(onEdge(turn));
    // Vertex 0 is the centre and the edge vertices follow from 1, so n turns give n - 1 triangles.
    for (std::size_t i = 1; i < turns.size(); ++i)
        for (std::size_t index : {std::size_t(0), i, i + 1})
            mesh.indices.push_back(static_cast<std::uint16_t>(index));
}

} // namespace Engine
