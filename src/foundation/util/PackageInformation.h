#pragma once

#include <string>
#include <vector>

namespace Common {

class JsonMembers;

// What is known of one code package of this build.
struct PackageInformation {
    struct Author {
        std::string name;
        void Members(JsonMembers& json);
    };

    std::string name, version;
    Author author;
    std::string displayName, description, orvix, commit;
    std::string RawText; // that all this was read from

    void Members(JsonMembers& json);
};

// From the packaged folder "PackageInformation".
std::vector<PackageInformation> GetPackageInformation();

} // namespace Common
