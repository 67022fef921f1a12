/*
 * Keeps sprites and glyphs as textures and redraws them when they are shown at other sizes. `Find`
 * returns a slot, `Demand` collects the sizes needed, and `DrawMissing`, `Settle` and `Enlarge`
 * each use up these demands, so sizes must be demanded again before the next of these calls.
 * `Settle` only queues pictures, and `Refresh` draws them in small portions. Drawn images end in
 * `Place`, which puts them on a shared page or in their own texture and notes the position in
 * `places`, the table that `Bind` uploads.
 */
#include "Pictures.h"

#include "engine/core/Guard.h"
#include "engine/core/Numbers.h"

#include <QElapsedTimer>
#include <QtConcurrent>

namespace Platform {

using namespace Engine;

namespace {

// Pictures of up to `largestShared` pixels per side usually share large textures, the pages. Larger ones get textures
// of their own. Vector pictures are drawn with at most `largestOwn` pixels per side. If `pagesForPictures` pages are
// full, only glyphs get more pages, and other pictures get textures of their own.
constexpr int largestShared = 1000, largestOwn = 2048, pagesForPictures = 16;
// How long one frame may spend on redrawing queued pictures, in milliseconds.
constexpr qint64 patience = 3;
// Glyphs are drawn larger than they are shown, so that they stay sharp when their edges lie between two pixels.
constexpr float glyphSurplus = 1.5f;

QSize ToSize(Vector2 pixels, int largest) {
    return {std::clamp(Ceiling(pixels.x), 1, largest), std::clamp(Ceiling(pixels.y), 1, largest)};
}

// Compares the owners of the pointers instead of addresses: a new sprite can be allocated where a
// deleted one was, and `kept` still tells them apart.
bool IsSame(const std::weak_ptr<const Sprite>& kept, const SpritePtr& sprite) {
    return !kept.owner_before(sprite) && !sprite.owner_before(kept);
}

} // namespace

Pictures::Pictures(QOpenGLExtraFunctions& newGl, Fonts& newFonts) : gl(newGl), fonts(newFonts) {
    gl.glGenTextures(1, &table);
    AddPages();
    QImage white(4, 4, QImage::Format_RGBA8888_Premultiplied);
    white.fill(Qt::white);
    Place(Add({}), white, true);
    // Reduces the slot to a single point, so that the shader only reads one texel per pixel.
    places[White] = {places[White].x + 2, places[White].y + 2, 0, 0};
}

Pictures::Slot Pictures::Add(Entry entry) {
    if (freeSlots.empty()) {
        freeSlots.push_back(static_cast<Slot>(entries.size()));
        entries.emplace_back();
        // `Bind` uploads the table as a texture with full rows, so its length is rounded up: with
        // rows of 4, a fifth slot would make it 8.
        places.resize((entries.size() + TableWidth - 1) / TableWidth * TableWidth);
    }
    Slot slot = freeSlots.back();
    freeSlots.pop_back();
    entries[slot] = std::move(entry);
    return slot;
}

Pictures::Slot Pictures::Find(const SpritePtr& sprite, const void* owner) {
    // Sprites made in code have a fixed size, so all canvases share their slot.
    if (sprite->picture)
        owner = nullptr;
    // If a different sprite now lies at a known address, its new slot takes over the key. `Sweep`
    // can still clear the old slot, because it searches by slot number.
    if (auto known = sprites.find({sprite.get(), owner});
        known != sprites.end() && IsSame(entries[known->second].sprite, sprite))
        return known->second;
    Entry entry;
    entry.sprite = sprite;
    entry.owner = owner;
    entry.spriteVersion = sprite->version;
    // The filter belongs to a whole texture, so a point-filtered sprite cannot share a page with
    // others.
    entry.isSeparate = entry.pointFilter = sprite->pointFilter;
    Slot slot = sprites[{sprite.get(), owner}] = Add(std::move(entry));
    if (sprite->picture)
        changing.push_back(slot);
    return slot;
}

Pictures::Slot Pictures::Find(const Glyph& glyph, float worldSize) {
    // Rounds the size up to the next step, such as 16, 22.6 or 32, so that texts of similar size share a slot.
    int step = Ceiling(std::log2(worldSize) * 2);
    // The step fills the low byte, so a world size of 0.5 gives step -2, stored as 254. The top
    // bit keeps the key from being zero, which lets `glyphKey` also tell glyphs from sprites.
    std::uint64_t key =
        1ull << 63 | std::uint64_t(glyph.font) << 40 | std::uint64_t(glyph.index) << 8 | std::uint8_t(step);
    auto [place, isNew] = glyphs.try_emplace(key, 0);
    if (!isNew)
        return place->second;
    Entry entry;
    entry.glyphKey = key;
    entry.font = glyph.font;
    entry.glyph = glyph.index;
    entry.outline = fonts.OutlineOf(glyph.font, glyph.index);
    entry.largest = entry.outline.area.Size() * std::exp2(float(step) / 2);
    return place->second = Add(std::move(entry));
}

void Pictures::Demand(Slot slot, Vector2 pixels) {
    // A zero demand means that the slot is not on the list yet. The maximum is taken per side, so
    // 100 x 20 and 50 x 40 become 100 x 40.
    auto& demand = entries[slot].demand;
    if (demand == Vector2())
        demanded.push_back(slot);
    demand = {std::max(demand.x, pixels.x), std::max(demand.y, pixels.y)};
}

void Pictures::DrawMissing() {
    // A new screen needs many pictures at once, so they are drawn on all cores.
    struct Job {
        Slot slot;
        SpritePtr sprite;
        QSize size;
        SpriteImage drawn;
    };
    std::vector<Job> jobs;
    for (Slot slot : std::exchange(demanded, {})) {
        auto& entry = entries[slot];
        Vector2 demand = std::exchange(entry.demand, {});
        if (entry.pixels != Vector2() || demand == Vector2())
            continue;
        if (auto sprite = entry.sprite.lock()) {
            entry.pixels = demand;
            jobs.push_back({slot, std::move(sprite), ToSize(demand, largestOwn), {}});
        } else {
            Draw(slot, demand);
        }
    }
    if (!jobs.empty())
        QtConcurrent::blockingMap(jobs, [](Job& job) { job.drawn = DrawSprite(*job.sprite, job.size); });
    // Placing uses OpenGL and the atlas, so it stays on the calling thread and starts after the
    // workers have finished.
    for (auto& job : jobs)
        Place(job.slot, *job.sprite, job.drawn);
}

void Pictures::Settle(bool moving) {
    waiting.clear();
    for (Slot slot : std::exchange(demanded, {})) {
        auto& entry = entries[slot];
        Vector2 demand = std::exchange(entry.demand, {});
        // Both sides must be over 2.5 times too large: while things move, 500 x 500 is redrawn for
        // a demand of 190 x 190, but kept for 210 x 210.
        bool tooMany = demand.x * 2.5f < entry.pixels.x && demand.y * 2.5f < entry.pixels.y;
        // At rest, a difference of one pixel is enough, which also removes the 20% added during
        // movement.
        bool isOff = !entry.whole && ToSize(demand, largestOwn) != ToSize(entry.pixels, largestOwn);
        // While things move, pictures are drawn 20% larger than needed, because zooming will probably continue.
        if (!entry.isTarget && (tooMany || (moving ? IsTooSmall(entry, demand) : isOff)))
            waiting.push_back({slot, moving ? demand * 1.2f : demand});
    }
    // Adding pages is slow, so it is done in advance while nothing moves.
    if (!moving && atlas.PageCount() < pagesForPictures && atlas.Fullness() > 0.5f)
        AddPages();
}

void Pictures::Shrink() {
    if (atlas.Fullness() < 0.15f && atlas.PageCount() > 8)
        HalvePages();
}

void Pictures::Enlarge() {
    for (Slot slot : std::exchange(demanded, {}))
        if (Vector2 demand = std::exchange(entries[slot].demand, {}); IsTooSmall(entries[slot], demand))
            Draw(slot, demand);
}

bool Pictures::IsTooSmall(const Entry& entry, Vector2 demand) const {
    // The tolerance of 10% adds to the reserve of `Settle`: a demand of 100 is drawn at 120, which
    // lasts until the demand passes 132.
    return !entry.whole && !entry.isTarget && (demand.x > entry.pixels.x * 1.1f || demand.y > entry.pixels.y * 1.1f);
}

void Pictures::Draw(Slot slot, Vector2 pixels) {
    auto& entry = entries[slot];
    // Stores the requested size without `glyphSurplus` or the limits of `ToSize`, because later
    // demands are compared with it. A glyph requested at 20 x 20 is drawn at 30 x 30.
    entry.pixels = pixels;
    if (entry.glyphKey) {
        Place(slot, fonts.Draw(entry.font, entry.glyph, ToSize(pixels * glyphSurplus, largestShared)), false);
    } else if (auto sprite = entry.sprite.lock()) {
        Place(slot, *sprite, DrawSprite(*sprite, ToSize(pixels, largestOwn)));
    }
}

void Pictures::Place(Slot slot, const Sprite& sprite, const SpriteImage& drawn) {
    entries[slot].whole = drawn.whole;
    if (!drawn.image.isNull()) {
        Place(slot, drawn.image, drawn.upwards);
        return;
    }
    Report(MessageKind::Warning, "There is no picture \"" + sprite.path + "\" for the sprite \"" + sprite.name + "\".");
    QImage nothing(1, 1, QImage::Format_RGBA8888_Premultiplied);
    nothing.fill(Qt::transparent);
    Place(slot, nothing, false);
}

void Pictures::Place(Slot slot, const QImage& image, bool upwards) {
    auto& entry = entries[slot];
    int width = image.width(), height = image.height();
    // This must be read before `Free` clears both. Freeing before the new placement lets the atlas
    // reuse the old area.
    bool wasPlaced = entry.place || entry.texture, wasShared = entry.place.has_value();
    Free(slot);

    if (width <= largestShared && height <= largestShared && !entry.isSeparate) {
        entry.place = atlas.Add(width, height);
        // Adds a page for a glyph even if there are many pages. Glyphs must lie on the shared pages, so that one draw
        // call can draw a whole text.
        if (!entry.place && (entry.glyphKey || atlas.PageCount() < pagesForPictures)) {
            AddPages();
            entry.place = atlas.Add(width, height);
        }
    }
    if (entry.place)
        gl.glBindTexture(GL_TEXTURE_2D_ARRAY, pages);
    else
        entry.texture = MakeTexture(width, height, 1);
    if (entry.pointFilter)
        gl.glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
    auto place = entry.place.value_or(Atlas::Place{0, 0, 0, width, height});
    gl.glTexSubImage3D(GL_TEXTURE_2D_ARRAY, 0, place.x, place.y, place.page, width, height, 1, GL_RGBA,
                       GL_UNSIGNED_BYTE, image.constBits());

    // The page is folded into y: row 10 of page 2 becomes 2 * `PageSize` + 10. An image stored
    // from top to bottom gets a negative height, so that y 100 with height 30 becomes y 130 with
    // height -30.
    float x = float(place.x), y = float(place.y + place.page * Atlas::PageSize);
    places[slot] = upwards ? Vector4{x, y, float(width), float(height)}
                           : Vector4{x, y + float(height), float(width), -float(height)};
    placesChanged = true;
    // A move between a page and an own texture changes which texture must be bound, so updating
    // the table is not enough. A first placement does not count.
    if (wasPlaced && wasShared != entry.place.has_value())
        ++version;
}

void Pictures::Free(Slot slot) {
    auto& entry = entries[slot];
    if (entry.place)
        atlas.Remove(*entry.place);
    if (entry.texture)
        gl.glDeleteTextures(1, &entry.texture);
    entry.place.reset();
    entry.texture = 0;
}

// The caller owns the texture. It stays bound to the active unit, and the uploads in `Place` and
// the copies in `ReplacePages` rely on that.
GLuint Pictures::MakeTexture(int width, int height, int layers) {
    GLuint texture;
    gl.glGenTextures(1, &texture);
    gl.glBindTexture(GL_TEXTURE_2D_ARRAY, texture);
    gl.glTexImage3D(GL_TEXTURE_2D_ARRAY, 0, GL_RGBA8, width, height, layers, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    gl.glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    gl.glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    gl.glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    gl.glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    return texture;
}

void Pictures::AddPages() {
    std::vector<Move> moves;
    // An array texture cannot grow, so the old pages are copied into a larger one. They keep their
    // positions, so `places` stays valid. The number of pages doubles, for example from 4 to 8.
    for (int page = 0; page < atlas.PageCount(); ++page) {
        Atlas::Place whole{page, 0, 0, Atlas::PageSize, Atlas::PageSize};
        moves.push_back({whole, whole});
    }
    for (int missing = std::max(1, atlas.PageCount()); missing > 0; --missing)
        atlas.AddPage();
    ReplacePages(atlas.PageCount(), moves);
}

void Pictures::HalvePages() {
    // Packs into a second atlas, so that nothing has changed yet if a picture does not fit and the
    // method returns early.
    Atlas smaller;
    while (smaller.PageCount() < atlas.PageCount() / 2)
        smaller.AddPage();
    std::vector<Move> moves;
    for (auto& entry : entries)
        if (entry.place) {
            auto place = smaller.Add(entry.place->width, entry.place->height);
            if (!place)
                return;
            moves.push_back({*entry.place, *place});
        }
    ReplacePages(smaller.PageCount(), moves);
    atlas = std::move(smaller);
    auto move = moves.begin();
    for (Slot slot = 0; slot < entries.size(); ++slot)
        if (auto& place = entries[slot].place) {
            auto& [from, to] = *move++;
            // Shifts the places instead of rewriting them, which preserves negative heights and
            // the single point of `White`.
            places[slot].x += float(to.x - from.x);
            places[slot].y += float(to.y - from.y + (to.page - from.page) * Atlas::PageSize);
            place = to;
        }
    placesChanged = true;
}

void Pictures::ReplacePages(int count, const std::vector<Move>& moves) {
    // The new texture is now bound and receives the copies, while the old one is read through a
    // temporary framebuffer. The old one must exist until the last copy.
    GLuint replaced = std::exchange(pages, MakeTexture(Atlas::PageSize, Atlas::PageSize, count));
    GLint bound;
    GLuint reader;
    gl.glGetIntegerv(GL_READ_FRAMEBUFFER_BINDING, &bound);
    gl.glGenFramebuffers(1, &reader);
    gl.glBindFramebuffer(GL_READ_FRAMEBUFFER, reader);
    for (auto& [from, to] : moves) {
        gl.glFramebufferTextureLayer(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, replaced, 0, from.page);
        gl.glCopyTexSubImage3D(GL_TEXTURE_2D_ARRAY, 0, to.x, to.y, to.page, from.x, from.y, to.width, to.height);
    }
    gl.glBindFramebuffer(GL_READ_FRAMEBUFFER, static_cast<GLuint>(bound));
    gl.glDeleteFramebuffers(1, &reader);
    gl.glDeleteTextures(1, &replaced);
}

void Pictures::Separate(Slot slot) {
    entries[slot].isSeparate = true;
    // A picture that is not on a page needs no redraw, because the flag already decides where
    // `Place` puts it next time.
    if (entries[slot].place)
        Draw(slot, entries[slot].pixels);
}

// The sprite must have a `picture`, which determines the size. The same texture is returned until
// that size changes; a new one starts with undefined contents. `isTarget` keeps `Settle`,
// `Enlarge` and `Refresh` from drawing over it.
GLuint Pictures::MakeTarget(const SpritePtr& sprite) {
    Slot slot = Find(sprite, nullptr);
    auto& entry = entries[slot];
    auto& picture = *sprite->picture;
    Vector2 size{float(picture.width), float(picture.height)};
    if (!entry.isTarget || entry.pixels != size) {
        Free(slot);
        entry.isTarget = true;
        entry.pixels = size;
        entry.texture = MakeTexture(picture.width, picture.height, 1);
        places[slot] = {0, 0, size.x, size.y};
        placesChanged = true;
        ++version;
    }
    return entry.texture;
}

bool Pictures::Refresh() {
    bool changed = false;
    for (Slot slot : changing)
        if (auto sprite = entries[slot].sprite.lock();
            sprite && sprite->version != entries[slot].spriteVersion && !entries[slot].isTarget) {
            entries[slot].spriteVersion = sprite->version;
            Draw(slot, entries[slot].pixels);
            changed = true;
        }

    QElapsedTimer time;
    time.start();
    // The time is checked before each picture, so a slow one can exceed the limit. The rest stays
    // queued for the next call.
    while (!waiting.empty() && time.elapsed() < patience) {
        auto [slot, pixels] = waiting.back();
        waiting.pop_back();
        Draw(slot, pixels);
        changed = true;
    }
    return changed;
}

void Pictures::Bind(GLuint ownTexture) {
    gl.glActiveTexture(GL_TEXTURE1);
    gl.glBindTexture(GL_TEXTURE_2D, table);
    if (placesChanged) {
        placesChanged = false;
        gl.glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA32F, TableWidth, static_cast<GLsizei>(places.size() / TableWidth), 0,
                        GL_RGBA, GL_FLOAT, places.data());
        gl.glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
        gl.glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
    }
    gl.glActiveTexture(GL_TEXTURE0);
    gl.glBindTexture(GL_TEXTURE_2D_ARRAY, ownTexture ? ownTexture : pages);
}

void Pictures::Sweep(const std::vector<bool>& used, const std::vector<const void*>& owners) {
    for (Slot slot = 1; slot < entries.size(); ++slot) {
        auto& entry = entries[slot];
        // Emptied entries fail this test, so a slot does not enter `freeSlots` twice.
        bool exists = entry.place || entry.texture || entry.glyphKey;
        bool isUsed = slot < used.size() && used[slot];
        // Glyphs have no sprite, so they are freed as soon as they are unused. A sprite keeps its
        // unused slot while it exists and its owner, if it has one, is still listed.
        bool mayReturn = !entry.sprite.expired() && (!entry.owner || std::ranges::count(owners, entry.owner) > 0);
        if (!exists || isUsed || mayReturn)
            continue;
        Free(slot);
        glyphs.erase(entry.glyphKey);
        std::erase_if(sprites, [&](auto& known) { return known.second == slot; });
        std::erase(changing, slot);
        std::erase_if(waiting, [&](auto& each) { return each.first == slot; });
        entry = {};
        freeSlots.push_back(slot);
    }
}

} // namespace Platform
