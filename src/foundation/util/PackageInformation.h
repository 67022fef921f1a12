#pragma once

#include <string>
#include <vector>

namespace Common {

class JsonMembers;

// Information about one of the software packages that this build of the app consists of.
struct PackageInformation {
    struct Author {
        std::string name;
        void Members(JsonMembers& json);
    };

    std::string name, version;
    Author author;
    std::string displayName, description, orvix, commit;
    std::string RawText; // the complete text of the file from which this was read

    void Members(JsonMembers& json);
};

// Reads the files in the packaged folder "PackageInformation".
std::vector<PackageInformation> GetPackageInformation();

} // namespace Common
