#pragma once

#include "foundation/util/Version.h"

namespace Kinetra {

// Returns the version in the packaged file "Versioning/Version", or 0.0.0.0 if the file is missing or damaged.
Common::Version AppVersion();

// Returns the version as one number for app stores and analytics: 3.4.1.2 is 3412. Throws if it is above the stores'
// limit.
int GetBundleIdentifierCode(const Common::Version& version);

} // namespace Kinetra
