#pragma once

#include "qbe/canvas/pictures/ThumbnailGenerator.h"
#include "qbe/files/DefaultPersistence.h"
#include "qbe/records/FacadeValues.h"

namespace Programming {

// Takes a picture of a project, which does not have to be open. If the project cannot be loaded or shown, `onComplete`
// is never called.
void GenerateThumbnail(const ProjectFolderPtr& folder, const ThumbnailGenerationOptions& options,
                       ThumbnailGenerator::OnDone onComplete);

} // namespace Programming
