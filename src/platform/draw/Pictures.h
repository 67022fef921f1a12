#pragma once

#include "Atlas.h"
#include "SpriteSource.h"
#include "engine/draw/DrawList.h"
#include "platform/text/Fonts.h"

#include <QOpenGLExtraFunctions>

#include <map>
#include <unordered_map>

namespace Platform {

// Every picture and glyph that is on the graphics card, each in a slot of its own. Vertices name the slot; where its
// pixels lie stands in a table, so that a picture can be drawn anew for another zoom while the vertices stay.
class Pictures {
public:
    using Slot = std::uint32_t;
    static constexpr Slot White = 0;
    // The slots of one row of the table.
    static constexpr int TableWidth = 256;

    Pictures(QOpenGLExtraFunctions& gl, Fonts& fonts);

    // Each canvas that shows a file has its own slot for it, since each shows it in another size. The owner is any
    // address that tells canvases apart.
    Slot Find(const Engine::SpritePtr& sprite, const void* owner);
    // Texts of similar size share a slot.
    Slot Find(const Engine::Glyph& glyph, float worldSize);

    // The slot will be shown in that many pixels; the largest demand counts.
    void Demand(Slot slot, Engine::Vector2 pixels);
    // Draws what was demanded and is not there at all.
    void DrawMissing();
    // With the demands of everything that is seen: what is there in a bad size waits for being drawn anew. While things
    // move, only a much different size is bad.
    void Settle(bool moving);
    // Gives back half of the pages when they are hardly used. That takes a while, and so does growing again.
    void Shrink();
    // With the demands of one picture: what is there too small is drawn anew at once.
    void Enlarge();

    // A glyph's area, in ems as seen from its origin.
    const Fonts::Outline& OutlineOf(Slot slot) const { return entries[slot].outline; }
    // How large the glyph's area is for the largest text of the slot, in the units of its world.
    Engine::Vector2 LargestSize(Slot slot) const { return entries[slot].largest; }
    // 0 for the pages that most slots share.
    GLuint OwnTexture(Slot slot) const { return entries[slot].texture; }
    // Changes when a slot moves to or from a texture of its own.
    unsigned Version() const { return version; }

    // Gives the slot a texture of its own, from now on.
    void Separate(Slot slot);
    // A texture into which cameras render what the sprite shows.
    GLuint MakeTarget(const Engine::SpritePtr& sprite);

    // Draws what was asked for anew, for a moment, and brings changed pixels up to date. Answers whether something
    // looks different now.
    bool Refresh();

    void Bind(GLuint ownTexture);
    GLuint MakeTexture(int width, int height, int layers);

    // Frees what is not in use, unless its sprite and its owner still exist.
    void Sweep(const std::vector<bool>& used, const std::vector<const void*>& owners);
    std::size_t SlotCount() const { return entries.size(); }
    std::size_t PictureCount() const { return sprites.size(); }

private:
    struct Entry {
        std::weak_ptr<const Engine::Sprite> sprite;
        const void* owner = nullptr; // none: all canvases
        unsigned spriteVersion = 0;
        std::uint64_t glyphKey = 0;
        std::uint32_t font = 0, glyph = 0;
        Fonts::Outline outline;
        Engine::Vector2 largest;

        Engine::Vector2 pixels; // that it was drawn for
        Engine::Vector2 demand;
        bool whole = false; // more pixels would show no more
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
    // Unless what is there needs more.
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
    std::vector<Engine::Vector4> places; // lower left corner and size, in texels; pages lie above each other
    std::vector<Slot> freeSlots, demanded, changing;
    std::vector<std::pair<Slot, Engine::Vector2>> waiting;
    std::map<std::pair<const Engine::Sprite*, const void*>, Slot> sprites;
    std::unordered_map<std::uint64_t, Slot> glyphs;
    bool placesChanged = true;
    unsigned version = 0;
};

} // namespace Platform
