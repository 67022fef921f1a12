#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string>

namespace Voxa {

enum class VoxaRevisionLevel { Major, Minor, BugFix, BuildNumber };

// A four-part version such as 1.0.00.0224. Equality compares the texts, `Compare` the numbers.
class VoxaRevision {
public:
    // The empty revision: not known yet.
    VoxaRevision() = default;
    VoxaRevision(int majorVersion, int minorVersion, int bugFixVersion, int buildNumber);
    // Fails unless the text has four parts. A part that is no number leaves itself and the later ones at 0.
    explicit VoxaRevision(std::string revisionString);

    // The form that hubs use: binary-coded decimals. Missing bytes read as 0; a digit above 9 is an error.
    static VoxaRevision Parse(std::span<const std::uint8_t> bytes);
    std::array<std::uint8_t, 4> Unparse() const;

    const std::string& RevisionString() const { return text; }
    int MajorVersion() const { return parts[0]; }
    int MinorVersion() const { return parts[1]; }
    int BugFixVersion() const { return parts[2]; }
    int BuildNumber() const { return parts[3]; }
    bool IsEmptyRevision() const { return empty; }

    // 1 when this one is newer, -1 when it is older, 0 when the parts down to that level are equal.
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
