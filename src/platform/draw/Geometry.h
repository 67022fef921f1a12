#pragma once

#include "Pictures.h"

namespace Platform {

// Converts a draw list into clipped triangles in world coordinates. If only a few items have changed, `Build` keeps the
// triangles of the others where possible.
class Geometry {
public:
    struct Vertex {
        Engine::Vector2 position;
        std::uint16_t u, v;     // position in the slot's picture, from 0 to 65535
        Engine::Color32 factor; // multiplies the colors of the picture
        // Added to the colors of the picture: `light` where the picture is bright, `dark` where it is dark.
        Engine::Color32 light, dark;
        Pictures::Slot slot;
    };
    // Consecutive triangles that can be drawn with one draw call.
    struct Batch {
        std::uint32_t first = 0, count = 0;
        Pictures::Slot ownTexture = 0; // slot of a picture that has its own texture; 0 for pictures on shared pages
        int layer = 0;
        float blur = -1;           // radius; negative for a sharp picture
        Engine::Vector2 low, high; // bounding box in the world
        bool isPlate = false;      // an upright rectangle in one opaque color; clearing is faster if it fills the view

        // Returns whether one draw call can draw both this batch and `next`.
        bool Joins(const Batch& next) const {
            return first + count == next.first && ownTexture == next.ownTexture && layer == next.layer &&
                   blur == next.blur;
        }
        void Add(const Batch& next);
    };
    // A picture that the canvas uses, with the size of the whole picture in world units. If the canvas shows the
    // picture in several sizes, `size` is the largest of them.
    struct Use {
        Pictures::Slot slot;
        Engine::Vector2 size;
    };
    // The part of a buffer that the last `Build` has changed.
    struct Range {
        std::size_t begin = 0, end = 0;
        void Add(std::size_t newBegin, std::size_t newEnd);
    };

    void Build(const Engine::DrawList& list, Pictures& pictures, float pixelsPerUnit);
    // Makes the next `Build` start from scratch.
    void Forget() { pieces.clear(); }
    // Rebuilds `Uses` without the pictures that the canvas no longer shows. `Build` keeps them, unless it starts from
    // scratch.
    void CountUses(const Pictures& pictures);

    const std::vector<Vertex>& Vertices() const { return vertices; }
    const std::vector<std::uint32_t>& Indices() const { return indices; }
    const std::vector<Batch>& Batches() const { return batches; }
    const std::vector<Use>& Uses() const { return uses; }
    Range ChangedVertices() const { return changedVertices; }
    Range ChangedIndices() const { return changedIndices; }

private:
    // The corners of the visible part of a clip area, counter-clockwise. A clip area that lies in another one is cut
    // off at the edges of the outer one. Empty when nothing is visible.
    using Polygon = std::vector<Engine::Vector2>;
    static std::vector<Polygon> PolygonsOf(const std::vector<Engine::ClipArea>& clips);

    // The triangles of one item. `batch` contains the range of their indices.
    struct Piece {
        Engine::DrawItem item;
        Pictures::Slot slot = 0;
        std::size_t firstVertex = 0, vertexCount = 0;
        Batch batch;
    };

    void ChoosePictures(const std::vector<std::size_t>& changed, Pictures& pictures, float pixelsPerUnit);
    void NoteUse(Pictures::Slot slot, Engine::Vector2 size);
    // Makes the triangles of a piece and appends them to `vertices` and `indices`.
    void Make(Piece& piece, Pictures& pictures);
    void MakePicture(const Piece& piece);
    void MakeGlyphs(const Piece& piece, Pictures& pictures);
    void ClipSince(std::size_t firstIndex, std::size_t firstVertex, const Polygon& polygon);
    // Rebuilds the triangles of a piece in place. Returns false if their number has changed, so that they do not fit.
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
