#pragma once

#include <compare>
#include <filesystem>
#include <string>
#include <string_view>

namespace Programming {

// Where a file or folder lies: "file:///home/a%20b/" on disk, "jar:file:///app.apk!/assets/" in an archive. The address
// of a folder ends in "/". Only "%" has a meaning of its own in it, so that every name can be written.
class Url {
public:
    explicit Url(std::string text);

    const std::string& Text() const { return text; }
    std::string_view Scheme() const;
    // What follows the scheme, escaped: "/home/a%20b/".
    std::string_view AbsolutePath() const;
    bool IsDirectory() const { return text.ends_with('/'); }
    Url ForceToBeDirectory() const { return IsDirectory() ? *this : Url(text + "/"); }
    // The last part, as it is called on disk.
    std::string FileName() const;

    // Something in this folder, or beside this file. The name may be escaped. One that leads elsewhere is refused.
    Url Combine(std::string_view subpath) const;
    // Whether the other lies in the same folder or below it, whatever the case of its letters.
    bool IsBaseOfPlatformSafe(const Url& other) const;

    friend auto operator<=>(const Url&, const Url&) = default;

private:
    std::string text;
};

// A path as it stands in URLs, and back.
std::string Escaped(std::string_view path);
std::string Unescaped(std::string_view path);

// An absolute path on disk.
class FilePath {
public:
    explicit FilePath(std::filesystem::path path);
    static FilePath FromUrl(const Url& url);

    static bool IsPathAbsolute(const std::filesystem::path& path) { return path.is_absolute(); }

    const std::filesystem::path& AbsoluteDiskPath() const { return path; }
    bool ExistsAsFile() const;
    bool ExistsAsDirectory() const;
    FilePath Combine(std::string_view subpath) const;
    Url ToUrl(bool asDirectory) const;

private:
    std::filesystem::path path;
};

} // namespace Programming
