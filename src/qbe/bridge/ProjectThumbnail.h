#pragma once

#include "qbe/canvas/pictures/ThumbnailGenerator.h"
#include "qbe/files/DefaultPersistence.h"
#include "qbe/records/FacadeValues.h"

namespace Programming {

// A picture of a project that need not be open. Nothing comes of one that does not pass its check.
void GenerateThumbnail(const ProjectFolderPtr& folder, const ThumbnailGenerationOptions& options,
                       ThumbnailGenerator::OnDone onComplete);

} // namespace Programming
