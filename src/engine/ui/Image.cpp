#include "Image.h"

#include "Layout.h"

#include <numbers>

namespace Engine {

Image::Image(const ImageLook& look)
    : sprite(look.sprite.sprite), keepsAspect(look.keepsAspect), borderScale(look.borderScale) {
    if (look.fill) {
        mode = Mode::Filled;
        SetFill(*look.fill);
    } else if (sprite && sprite->border != Margins()) {
        mode = Mode::Sliced;
    }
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

// A sliced or tiled image can do with any size that shows its borders.
Vector2 Image::NativeSize() const {
    if (!sprite)
        return {};
    if (mode == Mode::Sliced || mode == Mode::Tiled)
        return Vector2{sprite->border.Horizontal(), sprite->border.Vertical()} * borderScale;
    return sprite->size;
}

void Image::Build(Mesh& mesh) {
    mesh.sprite = sprite;
    Area area = Rect().LocalArea();
    if (area.width <= 0 || area.height <= 0)
        return;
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
    Vector2 size = sprite->size * std::min(area.width / sprite->size.x, area.height / sprite->size.y);
    Vector2 corner = area.Min() + (area.Size() - size) * Rect().Pivot();
    return {corner.x, corner.y, size.x, size.y};
}

void Image::BuildSliced(Mesh& mesh) const {
    Area area = Rect().LocalArea();
    const Margins& border = sprite->border;
    // In a rectangle that is too small for both borders, they share it.
    float across = std::min(borderScale, area.width / std::max(border.Horizontal(), 1e-6f));
    float up = std::min(borderScale, area.height / std::max(border.Vertical(), 1e-6f));
    Vector2 low = area.Min(), high = area.Max(), size = sprite->size;
    float x[] = {low.x, low.x + border.left * across, high.x - border.right * across, high.x};
    float y[] = {low.y, low.y + border.bottom * up, high.y - border.top * up, high.y};
    float u[] = {0, border.left / size.x, 1 - border.right / size.x, 1};
    float v[] = {0, border.bottom / size.y, 1 - border.top / size.y, 1};

    mesh.vertices.reserve(16);
    mesh.indices.reserve(54);
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column)
            mesh.vertices.push_back({{x[column], y[row]}, {u[column], v[row]}, {}});
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column) {
            if (x[column] >= x[column + 1] || y[row] >= y[row + 1])
                continue;
            int corner = row * 4 + column;
            for (int index : {corner, corner + 4, corner + 5, corner, corner + 5, corner + 1})
                mesh.indices.push_back(static_cast<std::uint16_t>(index));
        }
}

void Image::BuildTiled(Mesh& mesh) const {
    Area area = Rect().LocalArea();
    Vector2 tile = sprite->size;
    if (tile.x <= 0 || tile.y <= 0)
        return;
    // A pattern that is too fine for one mesh gets coarser.
    while (std::ceil(area.width / tile.x) * std::ceil(area.height / tile.y) * 4 > float(Mesh::MaximumVertices))
        tile = tile * 2;
    for (float y = 0; y < area.height; y += tile.y)
        for (float x = 0; x < area.width; x += tile.x) {
            Vector2 size{std::min(tile.x, area.width - x), std::min(tile.y, area.height - y)};
            mesh.AddQuad({area.x + x, area.y + y, size.x, size.y}, {0, 0, size.x / tile.x, size.y / tile.y});
        }
}

void Image::BuildFilled(Mesh& mesh) const {
    if (fill.amount <= 0)
        return;
    Area area = StretchedArea();
    auto at = [&](Vector2 fraction) {
        return Vertex{area.Min() + area.Size() * fraction, part.Min() + part.Size() * fraction, {}};
    };
    if (fill.shape == Fill::Shape::Straight) {
        Vector2 low{fill.from.x == 1 ? 1 - fill.amount : 0, fill.from.y == 1 ? 1 - fill.amount : 0};
        Vector2 high{fill.from.x == 0 ? fill.amount : 1, fill.from.y == 0 ? fill.amount : 1};
        mesh.AddQuad({at(low), at({low.x, high.y}), at(high), at({high.x, low.y})});
        return;
    }

    // A fan about the middle, the side or the corner, with a point wherever the edge turns. Angles are measured as if
    // it reached equally far to all sides: the corners lie on the diagonals.
    constexpr float pi = std::numbers::pi_v<float>;
    bool circle = fill.shape == Fill::Shape::Circle;
    float whole = circle ? 2 * pi : fill.shape == Fill::Shape::Half ? pi : pi / 2;
    Vector2 center = circle ? Place::Center : fill.from;
    Vector2 reach{center.x == 0.5f ? 0.5f : 1, center.y == 0.5f ? 0.5f : 1};
    float direction = fill.clockwise ? -1.0f : 1.0f;
    float begin = std::atan2(fill.from.y - 0.5f, fill.from.x - 0.5f) + direction * (2 * pi - whole) / 2;

    auto onEdge = [&](float turned) {
        float angle = begin + direction * turned;
        Vector2 ray{std::cos(angle), std::sin(angle)};
        return at(center + ray / std::max(std::abs(ray.x), std::abs(ray.y)) * reach);
    };
    float end = whole * fill.amount;
    std::vector<float> turns{0, end};
    for (float corner : {pi / 4, 3 * pi / 4, 5 * pi / 4, 7 * pi / 4}) {
        float turned = std::fmod(direction * (corner - begin) + 4 * pi, 2 * pi);
        if (turned < end)
            turns.push_back(turned);
    }
    std::sort(turns.begin(), turns.end());

    mesh.vertices.push_back(at(center));
    for (float turn : turns)
        mesh.vertices.push_back(onEdge(turn));
    for (std::size_t i = 1; i < turns.size(); ++i)
        for (std::size_t index : {std::size_t(0), i, i + 1})
            mesh.indices.push_back(static_cast<std::uint16_t>(index));
}

} // namespace Engine
