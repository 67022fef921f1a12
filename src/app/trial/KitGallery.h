#pragma once

namespace Kinetra {

// A screen with the kit's pieces, and a button for each dialog, shelf and card, and for the gallery of blocks.
void OpenKitGallery();

} // namespace Kinetra
