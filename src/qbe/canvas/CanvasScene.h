#pragma once

#include "engine/scene/World.h"

#include <cstdint>

// What the canvas is made of, by the names that others find it by.
namespace Programming {

// Its own layers: cameras choose among them.
namespace LayerManager {
inline constexpr int RenderLayer = 8, CompositePreviewLayer = 9, BlockLayer = 10, ThumbnailLayer = 11;
// What the canvas's camera shows around the blocks. Pictures of them leave it out.
inline constexpr int SceneryLayer = 12;
inline constexpr std::uint32_t CanvasLayers =
    1u << RenderLayer | 1u << CompositePreviewLayer | 1u << BlockLayer | 1u << ThumbnailLayer | 1u << SceneryLayer;
// Everything else: what the app's own cameras draw.
inline constexpr std::uint32_t LayerMask = ~CanvasLayers;
} // namespace LayerManager

//     ProgrammingScene
//         Canvas                  a finger over anything below it is over the canvas
//             Camera
//             Background
//                 Mat             tag "QBEBackground": as far as the canvas reaches
//             ProgrammingCanvas   0.01 world units a unit, on every device: positions are stored
//                 CanvasContent   the blocks
//                     HeldBlocks  those that hang from a finger, above all else
//             CompositePreview    blocks on their way into a user-made one; the window's camera does not see them
//             Pictures            its camera takes them, and never draws to the window
namespace CanvasScene {
inline constexpr char Name[] = "ProgrammingScene", BackgroundTag[] = "QBEBackground", HiddenTag[] = "QBEHidden";
inline constexpr float UnitScale = 0.01f;

// With all managers that live in it, which are still to be initialised.
Engine::Object& Open(Engine::World& world);
} // namespace CanvasScene

} // namespace Programming
