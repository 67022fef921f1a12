#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string>

namespace Voxa {

enum class VoxaRevisionLevel { Major, Minor, BugFix, BuildNumber };

// A four-part version such as 1.0.00.0224. `==` compares the texts, so 1.0.0.224 is different. `Compare`, `<=` and
// `>=` compare the numbers, so 1.0.0.224 is equal.
class VoxaRevision {
public:
    // Creates the empty revision. It means that the version is not known yet.
    VoxaRevision() = default;
    VoxaRevision(int majorVersion, int minorVersion, int bugFixVersion, int buildNumber);
    // An empty text results in the empty revision. Any other text must have four parts. If a part is not a number, this
    // part and all later ones are 0. Throws if the number of parts is wrong, or if a part is too large.
    explicit VoxaRevision(std::string revisionString);

    // `Parse` and `Unparse` convert from and to the format of hub messages: binary-coded decimals. `Parse` reads
    // missing parts as 0, and throws if the build number or the bug-fix version has a digit above 9.
    static VoxaRevision Parse(std::span<const std::uint8_t> bytes);
    std::array<std::uint8_t, 4> Unparse() const;

    const std::string& RevisionString() const { return text; }
    int MajorVersion() const { return parts[0]; }
    int MinorVersion() const { return parts[1]; }
    int BugFixVersion() const { return parts[2]; }
    int BuildNumber() const { return parts[3]; }
    bool IsEmptyRevision() const { return empty; }

    // Compares the versions from the major version down to `level`. Returns 1 if this revision is newer, -1 if it is
    // older, and 0 if they are equal.
    int Compare(VoxaRevisionLevel level, const VoxaRevision& other) const;
    int CompareTo(const VoxaRevision& other) const { return Compare(VoxaRevisionLevel::BugFix, other); }

    friend bool operator>=(const VoxaRevision& a, const VoxaRevision& b) {
        return a.Compare(VoxaRevisionLevel::BuildNumber, b) >= 0;
    }
    friend bool operator<=(const VoxaRevision& a, const VoxaRevision& b) {
        return a.Compare(VoxaRevisionLevel::BuildNumber, b) <= 0;
    }
    friend bool operator==(const VoxaRevision& a, const VoxaRevision& b) { return a.text == b.text; }

private:
    std::string text = "0.0.0.0";
    std::array<int, 4> parts{};
    bool empty = true;
};

inline const std::string& ToText(const VoxaRevision& revision) {
    return revision.RevisionString();
}

} // namespace Voxa
