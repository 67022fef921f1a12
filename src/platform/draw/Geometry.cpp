/*
 * Turns a draw list into vertices, indices and batches, and keeps what it can from the previous
 * list. `Build` first computes the clip polygons, then compares the items with the stored pieces,
 * chooses pictures for the changed ones, and makes their triangles. The pieces lie in `vertices`
 * and `indices` in the order of the items and without gaps, which `Truncate`, `Replace` and
 * `JoinBatches` rely on. `uses` collects the largest shown size of each picture, from which
 * `Build` demands the resolution.
 */
#include "Geometry.h"

namespace Platform {

using namespace Engine;
using Vertex = Geometry::Vertex;

namespace {

// Positive if `b` points to the left of `a`, negative if it points to the right, and 0 if they are
// parallel.
float Cross(Vector2 a, Vector2 b) {
    return a.x * b.y - a.y * b.x;
}

Vector2 Mix(Vector2 a, Vector2 b, float t) {
    return a + (b - a) * t;
}

Vertex Mix(const Vertex& a, const Vertex& b, float t) {
    auto number = [t](auto from, auto to) {
        // Adding 0.5 rounds to the nearest integer, which is only right because these numbers are
        // never negative. Halfway from 10 to 13 gives 12.
        return static_cast<decltype(from)>(float(from) + (float(to) - float(from)) * t + 0.5f);
    };
    auto color = [&](Color32 from, Color32 to) {
        return Color32{number(from.r, to.r), number(from.g, to.g), number(from.b, to.b), number(from.a, to.a)};
    };
    return {Mix(a.position, b.position, t),
            number(a.u, b.u),
            number(a.v, b.v),
            color(a.factor, b.factor),
            color(a.light, b.light),
            color(a.dark, b.dark),
            a.slot};
}

Vector2 PositionOf(Vector2 point) {
    return point;
}
Vector2 PositionOf(const Vertex& vertex) {
    return vertex.position;
}

// Clips a convex shape to a convex polygon (Sutherland-Hodgman).
template <class Point>
void Cut(std::vector<Point>& shape, const std::vector<Vector2>& polygon) {
    std::vector<Point> kept;
    // The polygon must run counter-clockwise, because the left side of an edge counts as inside.
    // Each edge cuts what the edges before it have left over.
    for (std::size_t edge = 0; edge < polygon.size() && !shape.empty(); ++edge) {
        Vector2 from = polygon[edge], along = polygon[(edge + 1) % polygon.size()] - from;
        kept.clear();
        for (std::size_t i = 0; i < shape.size(); ++i) {
            auto& point = shape[i];
            auto& next = shape[(i + 1) % shape.size()];
            float here = Cross(along, PositionOf(point) - from), there = Cross(along, PositionOf(next) - from);
            if (here >= 0)
                kept.push_back(point);
            // The signs differ here, so the divisor is not 0. With 3 here and -1 there, the new
            // point lies at 3 / 4 of the way. A point exactly on the edge can be added twice,
            // which only yields triangles without area.
            if ((here >= 0) != (there >= 0))
                kept.push_back(Mix(point, next, here / (here - there)));
        }
        shape.swap(kept);
    }
    // An empty polygon is a clip area of which nothing is left. The loop above does not run for it
    // and would keep the whole shape.
    if (polygon.empty())
        shape.clear();
}

Color32 operator*(Color32 a, Color32 b) {
    // Adding 127 rounds to the nearest value, so that 255 works as a factor of exactly 1: 128 and
    // 255 give 128.
    auto channel = [](int x, int y) { return static_cast<std::uint8_t>((x * y + 127) / 255); };
    return {channel(a.r, b.r), channel(a.g, b.g), channel(a.b, b.b), channel(a.a, b.a)};
}

Color32 Add(Color32 color, Color32 tint, int strength) {
    auto channel = [=](int x, int y) { return static_cast<std::uint8_t>(std::min(x + y * strength, 255)); };
    return {channel(color.r, tint.r), channel(color.g, tint.g), channel(color.b, tint.b), color.a};
}

// Computes the colors of an item's vertices from its material.
struct Paint {
    Material::Kind kind = Material::Kind::Tinted;
    // `light` and `dark` are set only for the kinds Block and Ghost. `Apply` does not read them
    // for other kinds.
    Color32 item, light, dark;

    explicit Paint(const DrawItem& drawn) : item(ToColor32(drawn.color)) {
        if (!drawn.material)
            return;
        auto& material = *drawn.material;
        kind = material.GetKind();
        if (kind == Material::Kind::Block) {
            light = ToColor32(material.GetColor("_ColorPrimary"));
            dark = ToColor32(material.GetColor("_ColorSecondary"));
        } else if (kind == Material::Kind::Ghost) {
            light = dark = ToColor32(material.GetColor("_GhostColor"));
        }
    }

    void Apply(Vertex& vertex, Color32 own) const {
        Color32 color = own * item;
        switch (kind) {
        case Material::Kind::Block:
            vertex.factor = {0, 0, 0, color.a};
            vertex.light = Add(light, color, 1);
            // The color counts eight times here, so even a weak one shows clearly: a channel of 10
            // adds 80, and one of 32 or more reaches the limit of 255.
            vertex.dark = Add(dark, color, 8);
            break;
        case Material::Kind::Ghost:
            vertex.factor = Color32{0, 0, 0, color.a} * light;
            vertex.light = vertex.dark = light;
            break;
        default:
            vertex.factor = color;
            vertex.light = vertex.dark = {0, 0, 0, 0};
        }
    }
};

// Returns how large the sprite appears in the world. If the mesh only shows a part of the sprite, this is still the
// size of the whole sprite.
Vector2 ShownSize(const DrawItem& item) {
    auto& mesh = *item.mesh;
    // The sprite's own size remains the answer if there is no triangle, or if its texture
    // coordinates span no area and the division below is impossible.
    Vector2 across{mesh.sprite->size.x, 0}, up{0, mesh.sprite->size.y};
    // The first triangle determines the scale. In a sliced sprite, it usually lies in a corner, which is not stretched.
    if (mesh.indices.size() >= 3) {
        auto& a = mesh.vertices[mesh.indices[0]];
        auto& b = mesh.vertices[mesh.indices[1]];
        auto& c = mesh.vertices[mesh.indices[2]];
        Vector2 uv1 = b.uv - a.uv, uv2 = c.uv - a.uv, to1 = b.position - a.position, to2 = c.position - a.position;
        if (float area = Cross(uv1, uv2); area != 0) {
            // Solves `to = across * uv.x + up * uv.y` for both sides of the triangle. If a side of
            // 10 units covers half of the texture's width, and the other side runs straight up,
            // `across` is 20 units long.
            across = (to1 * uv2.y - to2 * uv1.y) / area;
            up = (to2 * uv1.x - to1 * uv2.x) / area;
        }
    }
    return {item.toWorld.Direction(across).Length(), item.toWorld.Direction(up).Length()};
}

std::uint16_t ToFraction(float part) {
    // Coordinates outside of 0 to 1 are clamped, so a texture cannot repeat. 0.5 becomes 32768.
    return static_cast<std::uint16_t>(std::clamp(part, 0.0f, 1.0f) * 65535 + 0.5f);
}

} // namespace

void Geometry::Range::Add(std::size_t newBegin, std::size_t newEnd) {
    if (newBegin == newEnd)
        return;
    // An empty range must not contribute its `begin`. Otherwise, adding 40 to 60 to a new range
    // would give 0 to 60.
    bool wasEmpty = begin == end;
    begin = wasEmpty ? newBegin : std::min(begin, newBegin);
    end = wasEmpty ? newEnd : std::max(end, newEnd);
}

void Geometry::Batch::Add(const Batch& next) {
    // `first` stays, so the indices of `next` must directly follow those of this batch.
    count += next.count;
    low = {std::min(low.x, next.low.x), std::min(low.y, next.low.y)};
    high = {std::max(high.x, next.high.x), std::max(high.y, next.high.y)};
}

std::vector<Geometry::Polygon> Geometry::PolygonsOf(const std::vector<ClipArea>& clips) {
    std::vector<Polygon> polygons;
    for (auto& clip : clips) {
        Vector2 low = clip.area.Min(), high = clip.area.Max();
        Polygon corners;
        for (Vector2 corner : {low, {high.x, low.y}, high, {low.x, high.y}})
            corners.push_back(clip.toWorld(corner));
        // A mirroring transform turns the corners clockwise, but `Cut` and `ClipSince` need them
        // counter-clockwise.
        if (Cross(clip.toWorld.x, clip.toWorld.y) < 0)
            std::reverse(corners.begin(), corners.end());
        // An outer clip area must come before its inner ones in the list. Its polygon has already
        // been cut by its own outer area, so one cut is enough here.
        if (clip.outer >= 0)
            Cut(corners, polygons[clip.outer]);
        polygons.push_back(std::move(corners));
    }
    return polygons;
}

void Geometry::Build(const DrawList& list, Pictures& pictures, float pixelsPerUnit) {
    // Nothing can be reused without pieces. This is also where the sizes in `uses` start afresh,
    // since `NoteUse` only lets them grow.
    if (pieces.empty()) {
        vertices.clear();
        indices.clear();
        uses.clear();
        useIndexes.clear();
    }

    // An item stores only the index of its clip area. It can therefore be equal to the old item
    // although the polygon has moved, so the polygons are compared as well.
    auto oldClips = std::exchange(clips, PolygonsOf(list.clips));
    auto sameClip = [&](int clip) {
        auto index = static_cast<std::size_t>(clip);
        return clip < 0 || (index < oldClips.size() && oldClips[index] == clips[index]);
    };
    std::size_t oldCount = std::min(pieces.size(), list.items.size());
    // Must happen before `pieces` is resized, because the first dropped piece tells where the
    // buffers have to end.
    Truncate(oldCount);
    pieces.resize(list.items.size());
    std::vector<std::size_t> changed;
    for (std::size_t i = 0; i < pieces.size(); ++i)
        if (i >= oldCount || pieces[i].item != list.items[i] || !sameClip(list.items[i].clip)) {
            pieces[i].item = list.items[i];
            changed.push_back(i);
        }
    ChoosePictures(changed, pictures, pixelsPerUnit);

    changedVertices = changedIndices = {};
    // Replacing pieces one by one does not pay off if more than a quarter has changed. With 100
    // pieces, 25 changes are still replaced singly, but 26 are not.
    bool many = changed.size() > pieces.size() / 4;
    std::size_t next = oldCount;
    for (std::size_t i : changed)
        if (i >= next)
            break;
        else if (many || !Replace(pieces[i], pictures)) {
            // A piece of another length would shift all pieces behind it. So the buffers are cut
            // off here, and everything from this piece on is made again.
            next = i;
            vertices.resize(pieces[i].firstVertex);
            indices.resize(pieces[i].batch.first);
        }
    std::size_t firstVertex = vertices.size(), firstIndex = indices.size();
    for (; next < pieces.size(); ++next)
        Make(pieces[next], pictures);
    // `Replace` has already added the pieces that it changed in place. The range also spans what
    // lies between, so changes far apart make it large.
    changedVertices.Add(firstVertex, vertices.size());
    changedIndices.Add(firstIndex, indices.size());
    JoinBatches();

    // `Make` has added slots for new glyphs. Draws their pictures now, because this frame needs them.
    for (auto& use : uses)
        pictures.Demand(use.slot, use.size * pixelsPerUnit);
    pictures.DrawMissing();
}

void Geometry::Truncate(std::size_t pieceCount) {
    // The first dropped piece marks the new end of both buffers, because the pieces are stored in
    // order.
    if (pieceCount < pieces.size()) {
        vertices.resize(pieces[pieceCount].firstVertex);
        indices.resize(pieces[pieceCount].batch.first);
        pieces.resize(pieceCount);
    }
}

// Draws missing pictures before any triangles are made. The size of a picture decides whether it gets its own texture,
// and the batches depend on that.
void Geometry::ChoosePictures(const std::vector<std::size_t>& changed, Pictures& pictures, float pixelsPerUnit) {
    for (std::size_t i : changed) {
        auto& [item, slot, firstVertex, vertexCount, batch] = pieces[i];
        slot = Pictures::White;
        if (!item.mesh->sprite)
            continue;
        slot = pictures.Find(item.mesh->sprite, this);
        // The use must be noted before the demand below looks it up. The demand then covers the
        // largest size noted so far: a sprite shown 2 and 5 units wide is demanded for 5.
        NoteUse(slot, ShownSize(item));
        if (item.material && item.material->GetKind() == Material::Kind::Blurred)
            pictures.Separate(slot);
        pictures.Demand(slot, uses[useIndexes[slot]].size * pixelsPerUnit);
    }
    pictures.DrawMissing();
}

void Geometry::CountUses(const Pictures& pictures) {
    // Counts from scratch, because `NoteUse` neither removes pictures nor lowers their sizes.
    uses.clear();
    useIndexes.clear();
    for (auto& piece : pieces) {
        if (piece.item.mesh->sprite)
            NoteUse(piece.slot, ShownSize(piece.item));
        // Vertices with another slot than the piece belong to glyphs. Glyphs that were clipped
        // away completely have no vertices and are not counted.
        for (std::size_t i = piece.firstVertex; i < piece.firstVertex + piece.vertexCount; ++i)
            if (vertices[i].slot != piece.slot)
                NoteUse(vertices[i].slot, pictures.LargestSize(vertices[i].slot));
    }
}

void Geometry::NoteUse(Pictures::Slot slot, Vector2 size) {
    auto [place, isNew] = useIndexes.try_emplace(slot, uses.size());
    if (isNew)
        uses.push_back({slot, size});
    auto& known = uses[place->second].size;
    // Width and height grow separately, so uses of 10 x 4 and 6 x 8 give 10 x 8.
    known = {std::max(known.x, size.x), std::max(known.y, size.y)};
}

void Geometry::Make(Piece& piece, Pictures& pictures) {
    auto& item = piece.item;
    std::size_t firstIndex = indices.size();
    // Appends the piece at the end of the buffers. `item` and `slot` must be set before, and
    // `clips` must belong to the current list.
    piece.firstVertex = vertices.size();
    MakePicture(piece);
    MakeGlyphs(piece, pictures);
    // Clips before counting, because clipping changes the number of vertices and the bounds.
    if (item.clip >= 0)
        ClipSince(firstIndex, piece.firstVertex, clips[item.clip]);
    piece.vertexCount = vertices.size() - piece.firstVertex;

    constexpr float far = std::numeric_limits<float>::infinity();
    // Starts with reversed bounds, so that the first vertex replaces both.
    Vector2 low{far, far}, high = -low;
    for (std::size_t i = piece.firstVertex; i < vertices.size(); ++i) {
        Vector2 position = vertices[i].position;
        low = {std::min(low.x, position.x), std::min(low.y, position.y)};
        high = {std::max(high.x, position.x), std::max(high.y, position.y)};
    }
    piece.batch = {static_cast<std::uint32_t>(firstIndex),
                   static_cast<std::uint32_t>(indices.size() - firstIndex),
                   pictures.OwnTexture(piece.slot) ? piece.slot : 0,
                   item.layer,
                   -1,
                   low,
                   high};
    // The bounds were copied from these same vertices, so comparing floats exactly is fine here. A
    // rotated rectangle fails the test. `vertices.back()` is only reached once the piece is known
    // to have four vertices.
    auto isCorner = [&](const Vertex& vertex) {
        auto [x, y] = vertex.position;
        return (x == low.x || x == high.x) && (y == low.y || y == high.y) && vertex.factor.a == 255 &&
               vertex.factor == vertices.back().factor;
    };
    piece.batch.isPlate = piece.vertexCount == 4 && piece.slot == Pictures::White && !item.material &&
                          std::all_of(vertices.begin() + piece.firstVertex, vertices.end(), isCorner);
    if (item.material && item.material->GetKind() == Material::Kind::Blurred)
        piece.batch.blur = std::max(0.0f, item.material->Number("_Size"));
}

void Geometry::MakePicture(const Piece& piece) {
    auto& item = piece.item;
    Paint paint(item);
    auto first = static_cast<std::uint32_t>(vertices.size());
    for (auto& vertex : item.mesh->vertices) {
        auto& added = vertices.emplace_back();
        added.position = item.toWorld(vertex.position);
        added.u = ToFraction(vertex.uv.x);
        added.v = ToFraction(vertex.uv.y);
        added.slot = piece.slot;
        paint.Apply(added, vertex.color);
    }
    for (auto index : item.mesh->indices)
        indices.push_back(first + index);
}

void Geometry::MakeGlyphs(const Piece& piece, Pictures& pictures) {
    auto& item = piece.item;
    Paint paint(item);
    float scale = item.toWorld.y.Length();
    for (auto& glyph : item.mesh->glyphs) {
        // Written as a negation, so that NaN is skipped too.
        if (!(glyph.size * scale > 0))
            continue;
        auto slot = pictures.Find(glyph, glyph.size * scale);
        auto& outline = pictures.OutlineOf(slot);
        // Glyphs without an outline, such as a space, need no triangles.
        if (outline.area.width == 0)
            continue;
        NoteUse(slot, pictures.LargestSize(slot));
        auto first = static_cast<std::uint32_t>(vertices.size());
        Vector2 low = glyph.position + outline.area.Min() * glyph.size;
        Vector2 high = glyph.position + outline.area.Max() * glyph.size;
        Vertex corner{{}, 0, 0, {}, {}, {}, slot};
        paint.Apply(corner, glyph.color);
        // Colored glyphs bring their own colors and take only the opacity from the text.
        if (outline.colored)
            corner.factor = {255, 255, 255, corner.factor.a};
        auto add = [&](Vector2 position, std::uint16_t u, std::uint16_t v) {
            corner.position = item.toWorld(position);
            corner.u = u;
            corner.v = v;
            vertices.push_back(corner);
        };
        // The corners run from the lower left over the upper left to the lower right. The two
        // triangles share the diagonal from corner 0 to corner 2.
        add(low, 0, 0);
        add({low.x, high.y}, 0, 65535);
        add(high, 65535, 65535);
        add({high.x, low.y}, 65535, 0);
        for (std::uint32_t index : {0, 1, 2, 0, 2, 3})
            indices.push_back(first + index);
    }
}

// Clips the last triangles to `polygon`: those whose indices begin at `firstIndex` and whose vertices begin at
// `firstVertex`.
void Geometry::ClipSince(std::size_t firstIndex, std::size_t firstVertex, const Polygon& polygon) {
    // Sorts out the two cheap cases first. If no vertex is beyond any edge, the triangles stay as
    // they are, and if all are beyond the same edge, they vanish. Shapes that are outside but not
    // beyond a single edge go on to `Cut`, which leaves nothing of them.
    bool isInside = !polygon.empty(), isOutside = polygon.empty();
    for (std::size_t i = 0; i < polygon.size() && !isOutside; ++i) {
        auto isBeyond = [from = polygon[i], to = polygon[(i + 1) % polygon.size()]](const Vertex& vertex) {
            return Cross(to - from, vertex.position - from) < 0;
        };
        bool crosses = std::any_of(vertices.begin() + firstVertex, vertices.end(), isBeyond);
        isInside = isInside && !crosses;
        // If all triangles are outside, they are removed without clipping each one. This saves time for long lists,
        // where most items are outside of the clip area.
        isOutside = crosses && std::all_of(vertices.begin() + firstVertex, vertices.end(), isBeyond);
    }
    if (isInside)
        return;
    if (isOutside) {
        vertices.resize(firstVertex);
        indices.resize(firstIndex);
        return;
    }
    // Copies the triangles, because their place in the buffers is overwritten with the clipped
    // ones. The corners are no longer shared between triangles afterwards.
    std::vector<Vertex> corners(vertices.begin() + firstVertex, vertices.end()), shape;
    std::vector<std::uint32_t> triangles(indices.begin() + firstIndex, indices.end());
    vertices.resize(firstVertex);
    indices.resize(firstIndex);
    for (std::size_t i = 0; i + 2 < triangles.size(); i += 3) {
        shape.clear();
        for (std::size_t corner = i; corner < i + 3; ++corner)
            shape.push_back(corners[triangles[corner] - firstVertex]);
        Cut(shape, polygon);
        auto first = static_cast<std::uint32_t>(vertices.size());
        vertices.insert(vertices.end(), shape.begin(), shape.end());
        // Splits the convex shape into a fan around its first corner. Five corners give the
        // triangles 0 1 2, 0 2 3 and 0 3 4. Fewer than three corners give none.
        for (std::uint32_t corner = 2; corner < shape.size(); ++corner)
            indices.insert(indices.end(), {first, first + corner - 1, first + corner});
    }
}

bool Geometry::Replace(Piece& piece, Pictures& pictures) {
    // Makes the piece at the end of the buffers for a trial, and moves it over the old one only if
    // both have the same number of vertices and indices. Returns false otherwise, and leaves the
    // old triangles untouched.
    Piece made;
    made.item = piece.item;
    made.slot = piece.slot;
    Make(made, pictures);
    bool fits = made.vertexCount == piece.vertexCount && made.batch.count == piece.batch.count;
    if (fits) {
        auto from = static_cast<std::uint32_t>(made.firstVertex), to = static_cast<std::uint32_t>(piece.firstVertex);
        std::copy(vertices.begin() + from, vertices.end(), vertices.begin() + to);
        // The indices still point to the trial vertices. If these begin at 400 and the old ones at
        // 120, index 402 becomes 122.
        std::transform(indices.begin() + made.batch.first, indices.end(), indices.begin() + piece.batch.first,
                       [=](std::uint32_t index) { return index - from + to; });
        changedVertices.Add(piece.firstVertex, piece.firstVertex + piece.vertexCount);
        changedIndices.Add(piece.batch.first, piece.batch.first + piece.batch.count);
    }
    vertices.resize(made.firstVertex);
    indices.resize(made.batch.first);
    // The new batch keeps its bounds and other properties, but its indices now lie at the old
    // place.
    made.batch.first = piece.batch.first;
    if (fits)
        piece.batch = made.batch;
    return fits;
}

void Geometry::JoinBatches() {
    // A batch with this many indices is not extended any more. It draws about three blocks of a user's program. The
    // renderer skips batches outside the view, and can skip more if the batches are small.
    constexpr std::uint32_t largestBatch = 900;
    // Only neighbours are joined, so the drawing order stays the same. The limit is checked before
    // joining, so a batch of 899 indices can still take in a large piece. Plates keep a batch of
    // their own.
    batches.clear();
    for (auto& piece : pieces)
        if (piece.batch.count == 0)
            continue;
        else if (!batches.empty() && batches.back().count < largestBatch && batches.back().Joins(piece.batch) &&
                 !batches.back().isPlate && !piece.batch.isPlate)
            batches.back().Add(piece.batch);
        else
            batches.push_back(piece.batch);
}

} // namespace Platform
