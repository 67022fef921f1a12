#pragma once

#include "Pictures.h"

namespace Platform {

// A draw list as triangles in the coordinates of its world, already clipped. When only some of the items have changed,
// only theirs are made anew.
class Geometry {
public:
    struct Vertex {
        Engine::Vector2 position;
        std::uint16_t u, v;          // 0 to 65535 across the slot
        Engine::Color32 factor;      // that the picture is multiplied by
        Engine::Color32 light, dark; // added, depending on how bright the picture is
        Pictures::Slot slot;
    };
    // Some triangles that lie near each other.
    struct Batch {
        std::uint32_t first = 0, count = 0;
        Pictures::Slot ownTexture = 0; // of this slot; 0: the shared pages
        int layer = 0;
        float blur = -1;           // radius; negative for a sharp picture
        Engine::Vector2 low, high; // corners of what they cover
        bool isPlate = false;      // an upright rectangle in one opaque colour

        // Whether they can be drawn at once.
        bool Joins(const Batch& next) const {
            return first + count == next.first && ownTexture == next.ownTexture && layer == next.layer &&
                   blur == next.blur;
        }
        void Add(const Batch& next);
    };
    // A slot's full size in the world, where it is shown largest.
    struct Use {
        Pictures::Slot slot;
        Engine::Vector2 size;
    };
    // The part that the last build has changed.
    struct Range {
        std::size_t begin = 0, end = 0;
        void Add(std::size_t newBegin, std::size_t newEnd);
    };

    void Build(const Engine::DrawList& list, Pictures& pictures, float pixelsPerUnit);
    // The next build begins from nothing.
    void Forget() { pieces.clear(); }
    // Building only adds uses; this leaves out those that have ended.
    void CountUses(const Pictures& pictures);

    const std::vector<Vertex>& Vertices() const { return vertices; }
    const std::vector<std::uint32_t>& Indices() const { return indices; }
    const std::vector<Batch>& Batches() const { return batches; }
    const std::vector<Use>& Uses() const { return uses; }
    Range ChangedVertices() const { return changedVertices; }
    Range ChangedIndices() const { return changedIndices; }

private:
    // The inside of a clip and of those around it, counter-clockwise; empty when nothing is seen.
    using Polygon = std::vector<Engine::Vector2>;
    static std::vector<Polygon> PolygonsOf(const std::vector<Engine::ClipArea>& clips);

    // What has become of one item. Its batch holds the indices.
    struct Piece {
        Engine::DrawItem item;
        Pictures::Slot slot = 0;
        std::size_t firstVertex = 0, vertexCount = 0;
        Batch batch;
    };

    void ChoosePictures(const std::vector<std::size_t>& changed, Pictures& pictures, float pixelsPerUnit);
    void NoteUse(Pictures::Slot slot, Engine::Vector2 size);
    // Appends the triangles.
    void Make(Piece& piece, Pictures& pictures);
    void MakePicture(const Piece& piece);
    void MakeGlyphs(const Piece& piece, Pictures& pictures);
    void ClipSince(std::size_t firstIndex, std::size_t firstVertex, const Polygon& polygon);
    // Makes it anew where it lies. Answers false when it has outgrown its place.
    bool Replace(Piece& piece, Pictures& pictures);
    void Truncate(std::size_t pieceCount);
    void JoinBatches();

    std::vector<Piece> pieces;
    std::vector<Polygon> clips;
    std::vector<Vertex> vertices;
    std::vector<std::uint32_t> indices;
    std::vector<Batch> batches;
    std::vector<Use> uses;
    std::unordered_map<Pictures::Slot, std::size_t> useIndexes;
    Range changedVertices, changedIndices;
};

} // namespace Platform
