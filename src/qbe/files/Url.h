#pragma once

#include <compare>
#include <filesystem>
#include <string>
#include <string_view>

namespace Programming {

// The address of a file or folder: "file:///home/a%20b/" on disk, "jar:file:///app.apk!/assets/" in an archive. The
// address of a folder ends in "/". Unlike in other URLs, only "%" has a special meaning in names, so that every name
// can be written.
class Url {
public:
    explicit Url(std::string text);

    const std::string& Text() const { return text; }
    std::string_view Scheme() const;
    // The part after the scheme, in its escaped form: "/home/a%20b/".
    std::string_view AbsolutePath() const;
    bool IsDirectory() const { return text.ends_with('/'); }
    Url ForceToBeDirectory() const { return IsDirectory() ? *this : Url(text + "/"); }
    // The last part of the path, unescaped.
    std::string FileName() const;

    // Returns the address of something in this folder, or next to this file. The name may be escaped. Throws if the
    // name leads outside the folder.
    Url Combine(std::string_view subpath) const;
    // Returns whether `other` is anywhere inside this folder, or inside the folder that contains this file. Ignores
    // upper and lower case.
    bool IsBaseOfPlatformSafe(const Url& other) const;

    friend auto operator<=>(const Url&, const Url&) = default;

private:
    std::string text;
};

// Convert a path to the form that is used in URLs, and back.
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
