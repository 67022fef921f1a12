#pragma once

#include "Pictures.h"

namespace Platform {

// A draw list as triangles in the coordinates of its world, already clipped.
struct Geometry {
    struct Vertex {
        Engine::Vector2 position;
        std::uint16_t u, v;          // 0 to 65535 across the slot
        Engine::Color32 factor;      // that the picture is multiplied by
        Engine::Color32 light, dark; // added, depending on how bright the picture is
        Pictures::Slot slot;
    };
    // Triangles that are drawn at once.
    struct Batch {
        std::uint32_t first, count;
        Pictures::Slot ownTexture; // of this slot; 0: the shared pages
        int layer;
        float blur; // radius; negative for a sharp picture

        bool Joins(const Batch& next) const {
            return ownTexture == next.ownTexture && layer == next.layer && blur == next.blur;
        }
    };
    // A slot's full size in the world, where it is shown largest.
    struct Use {
        Pictures::Slot slot;
        Engine::Vector2 size;
    };

    std::vector<Vertex> vertices;
    std::vector<std::uint32_t> indices;
    std::vector<Batch> batches;
    std::vector<Use> uses;

    void Build(const Engine::DrawList& list, Pictures& pictures, float pixelsPerUnit);
};

} // namespace Platform
