#pragma once

#include "Atlas.h"
#include "SpriteSource.h"
#include "engine/draw/DrawList.h"
#include "platform/text/Fonts.h"

#include <QOpenGLExtraFunctions>

#include <map>
#include <unordered_map>

namespace Platform {

// All pictures and glyphs on the graphics card, each in a slot of its own. Most of them share large textures, the
// pages. Vertices only contain the slot's number. A lookup table maps this number to the position of the pixels, so a
// picture can be redrawn for another zoom without changing the vertices.
class Pictures {
public:
    using Slot = std::uint32_t;
    static constexpr Slot White = 0;
    // Slots per row of the lookup table.
    static constexpr int TableWidth = 256;

    Pictures(QOpenGLExtraFunctions& gl, Fonts& fonts);

    // Returns the slot of a sprite. Each canvas has its own slot for a picture file, because canvases may show the file
    // in different sizes. `owner` is any address that identifies the canvas.
    Slot Find(const Engine::SpritePtr& sprite, const void* owner);
    // Returns the slot of a glyph, which texts of similar size share.
    Slot Find(const Engine::Glyph& glyph, float worldSize);

    // Requests the slot's picture in this size. If there are several requests, the largest one counts.
    void Demand(Slot slot, Engine::Vector2 pixels);
    // Draws the demanded pictures that do not exist yet.
    void DrawMissing();
    // Queues pictures whose size no longer fits the demand, so that `Refresh` redraws them. Call `Demand` for
    // all visible pictures first. While things move, small differences are ignored.
    void Settle(bool moving);
    // Frees half of the pages if there are many and they are almost empty. Call this rarely, because removing and
    // adding pages is slow.
    void Shrink();
    // Immediately redraws demanded pictures that are too small. Used for single off-screen frames.
    void Enlarge();

    // Returns the shape and the area of the slot's glyph.
    const Fonts::Outline& OutlineOf(Slot slot) const { return entries[slot].outline; }
    // Returns the size of the slot's glyph in the largest text that can share the slot, in world units.
    Engine::Vector2 LargestSize(Slot slot) const { return entries[slot].largest; }
    // Returns the slot's own texture, or 0 if the slot's picture lies on the shared pages.
    GLuint OwnTexture(Slot slot) const { return entries[slot].texture; }
    // Returns a number that changes when a slot moves to or from a texture of its own. All triangles must be made anew
    // then.
    unsigned Version() const { return version; }

    // Gives the slot a texture of its own, from now on.
    void Separate(Slot slot);
    // Returns the texture into which cameras draw the picture of this sprite.
    GLuint MakeTarget(const Engine::SpritePtr& sprite);

    // Redraws changed sprites and, for a few milliseconds, the pictures that `Settle` has queued. Returns whether
    // anything looks different now.
    bool Refresh();

    void Bind(GLuint ownTexture);
    GLuint MakeTexture(int width, int height, int layers);

    // Frees unused slots. Keeps an unused slot while its sprite and its canvas (`owner`) exist, because the canvas may
    // show the sprite again.
    void Sweep(const std::vector<bool>& used, const std::vector<const void*>& owners);
    std::size_t SlotCount() const { return entries.size(); }
    std::size_t PictureCount() const { return sprites.size(); }

private:
    struct Entry {
        std::weak_ptr<const Engine::Sprite> sprite;
        const void* owner = nullptr; // null if all canvases share the slot
        unsigned spriteVersion = 0;
        std::uint64_t glyphKey = 0;
        std::uint32_t font = 0, glyph = 0;
        Fonts::Outline outline;
        Engine::Vector2 largest;

        Engine::Vector2 pixels; // the size for which the picture was drawn
        Engine::Vector2 demand;
        bool whole = false; // a larger picture would show no more detail
        bool isTarget = false, isSeparate = false, pointFilter = false;
        std::optional<Atlas::Place> place;
        GLuint texture = 0;
    };

    Slot Add(Entry entry);
    bool IsTooSmall(const Entry& entry, Engine::Vector2 demand) const;
    void Draw(Slot slot, Engine::Vector2 pixels);
    void Place(Slot slot, const Engine::Sprite& sprite, const SpriteImage& drawn);
    void Place(Slot slot, const QImage& image, bool upwards);
    void Free(Slot slot);
    void AddPages();
    // Moves all pictures to half of the pages and frees the others. Does nothing if the pictures do not fit.
    void HalvePages();
    struct Move {
        Atlas::Place from, to;
    };
    void ReplacePages(int count, const std::vector<Move>& moves);

    QOpenGLExtraFunctions& gl;
    Fonts& fonts;
    Atlas atlas;
    GLuint pages = 0, table = 0;
    std::vector<Entry> entries;
    // The lookup table. It contains the lower left corner and the size of each slot's picture in texels, as if all
    // pages were stacked vertically.
    std::vector<Engine::Vector4> places;
    std::vector<Slot> freeSlots, demanded, changing;
    std::vector<std::pair<Slot, Engine::Vector2>> waiting;
    std::map<std::pair<const Engine::Sprite*, const void*>, Slot> sprites;
    std::unordered_map<std::uint64_t, Slot> glyphs;
    bool placesChanged = true;
    unsigned version = 0;
};

} // namespace Platform
