#include "VoxaRevision.h"

#include "engine/core/Text.h"
#include "foundation/logging/Log.h"

#include <charconv>
#include <stdexcept>
#include <vector>

namespace Voxa {

namespace {

Logger::ILog& log = Logger::LogManager::GetLogger("Voxa.VoxaRevision");

std::string Padded(int number, std::size_t digits) {
    auto text = std::to_string(number);
    return text.size() < digits ? std::string(digits - text.size(), '0') + text : text;
}

std::vector<std::string_view> Split(std::string_view text) {
    std::vector<std::string_view> parts;
    for (std::size_t dot; (dot = text.find('.')) != std::string_view::npos; text.remove_prefix(dot + 1))
        parts.push_back(text.substr(0, dot));
    parts.push_back(text);
    return parts;
}

// Reads one part of a revision. Returns false if the text is not a number, and throws if the number is too large.
bool ReadPart(std::string_view text, int& part) {
    text = Engine::Trim(text);
    if (text.starts_with('+') && !text.starts_with("+-"))
        text.remove_prefix(1);
    int number = 0;
    auto end = text.data() + text.size();
    auto result = std::from_chars(text.data(), end, number);
    if (text.empty() || result.ptr != end)
        return false;
    if (result.ec == std::errc::result_out_of_range)
        throw std::overflow_error("The revision part " + std::string(text) + " is too large");
    part = number;
    return true;
}

int DecodeDecimals(unsigned packed) {
    int number = 0;
    for (int shift = 12; shift >= 0; shift -= 4) {
        int digit = packed >> shift & 0xF;
        if (digit > 9)
            throw std::invalid_argument("A revision has a digit that is not decimal");
        number = number * 10 + digit;
    }
    return number;
}

unsigned EncodeDecimals(int number) {
    unsigned packed = 0;
    for (int shift = 0; shift < 16; shift += 4, number /= 10)
        packed |= static_cast<unsigned>(number % 10) << shift;
    return packed;
}

} // namespace

VoxaRevision::VoxaRevision(int majorVersion, int minorVersion, int bugFixVersion, int buildNumber)
    : text(Padded(majorVersion, 1) + "." + Padded(minorVersion, 1) + "." + Padded(bugFixVersion, 2) + "." +
           Padded(buildNumber, 4)),
      parts{majorVersion, minorVersion, bugFixVersion, buildNumber},
      empty(false) {}

VoxaRevision::VoxaRevision(std::string revisionString) {
    if (revisionString.empty())
        return;
    text = std::move(revisionString);
    empty = false;
    auto texts = Split(text);
    if (texts.size() != parts.size())
        throw std::invalid_argument("RevisionString '" + text + "' does not have valid format");
    for (std::size_t i = 0; i < parts.size(); ++i)
        if (!ReadPart(texts[i], parts[i])) {
            log.Error("RevisionString '", text, "' could not be parsed");
            return;
        }
}

VoxaRevision VoxaRevision::Parse(std::span<const std::uint8_t> bytes) {
    int build = bytes.size() > 1 ? DecodeDecimals(bytes[0] | bytes[1] << 8) : 0;
    int bugFix = bytes.size() > 2 ? DecodeDecimals(bytes[2]) : 0;
    int majorAndMinor = bytes.size() > 3 ? bytes[3] : 0;
    return {majorAndMinor >> 4, majorAndMinor & 0xF, bugFix, build};
}

std::array<std::uint8_t, 4> VoxaRevision::Unparse() const {
    auto build = EncodeDecimals(BuildNumber());
    return {static_cast<std::uint8_t>(build), static_cast<std::uint8_t>(build >> 8),
            static_cast<std::uint8_t>(EncodeDecimals(BugFixVersion())),
            static_cast<std::uint8_t>(MajorVersion() << 4 | MinorVersion())};
}

int VoxaRevision::Compare(VoxaRevisionLevel level, const VoxaRevision& other) const {
    for (std::size_t i = 0; i <= static_cast<std::size_t>(level); ++i)
        if (parts[i] != other.parts[i])
            return parts[i] > other.parts[i] ? 1 : -1;
    return 0;
}

} // namespace Voxa
