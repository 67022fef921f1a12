#pragma once

#include "engine/scene/World.h"

#include <cstdint>

namespace Programming {

// The layers of the canvas. Each camera draws only some of them.
namespace LayerManager {
inline constexpr int RenderLayer = 8, CompositePreviewLayer = 9, BlockLayer = 10, ThumbnailLayer = 11;
// The background of the blocks. The canvas's camera draws it, but pictures of blocks leave it out.
inline constexpr int SceneryLayer = 12;
inline constexpr std::uint32_t CanvasLayers =
    1u << RenderLayer | 1u << CompositePreviewLayer | 1u << BlockLayer | 1u << ThumbnailLayer | 1u << SceneryLayer;
// All other layers, which the app's own cameras draw.
inline constexpr std::uint32_t LayerMask = ~CanvasLayers;
} // namespace LayerManager

//     ProgrammingScene
//         Canvas                  touches on objects inside it count as touches on the canvas
//             Camera
//             Background
//                 Mat             has the tag "QBEBackground" and the size of the canvas
//             ProgrammingCanvas   one unit is 0.01 world units on every device, so stored positions fit all devices
//                 CanvasContent   the blocks
//                     HeldBlocks  blocks that a finger drags, drawn above everything else
//             CompositePreview    the inside of a custom block; only pictures show it, not the window
//             Pictures            takes pictures of blocks; its camera never draws to the window
namespace CanvasScene {
inline constexpr char Name[] = "ProgrammingScene", BackgroundTag[] = "QBEBackground", HiddenTag[] = "QBEHidden";
inline constexpr float UnitScale = 0.01f;

// Creates the scene. The caller has to initialise the managers in it.
Engine::Object& Open(Engine::World& world);
} // namespace CanvasScene

} // namespace Programming
