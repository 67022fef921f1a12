#pragma once

#include "foundation/util/Version.h"

namespace Kinetra {

// The packaged one, "Versioning/Version"; 0.0.0.0 when it is missing or damaged.
Common::Version AppVersion();

// The version as one number, as app stores and the tracker want it: 3.4.1.2 is 3412. Fails above what stores take.
int GetBundleIdentifierCode(const Common::Version& version);

} // namespace Kinetra
