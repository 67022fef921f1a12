/*
 * Converts between URLs, plain names and absolute paths on disk. A `Url` keeps its text in escaped
 * form with a lowercase scheme, and its other parts are cut out of this text on demand. Names are
 * unescaped before they are checked and escaped again when they are appended. `FilePath` holds an
 * unescaped path that is always checked to be absolute, and `FromUrl` and `ToUrl` connect the two
 * types.
 */
#include "Url.h"

#include "Folders.h"
#include "engine/core/Text.h"
#include "engine/services/Storage.h"

#include <cctype>
#include <charconv>
#include <stdexcept>

namespace Programming {

namespace {

bool IsAlphanumeric(char c) {
    // `isalnum` is undefined for negative values, hence the cast. The limit excludes letters that
    // a locale adds beyond ASCII, so these bytes get escaped.
    return std::isalnum(static_cast<unsigned char>(c)) && static_cast<unsigned char>(c) < 0x80;
}

bool HasScheme(std::string_view reference) {
    auto scheme = reference.substr(0, std::min(reference.find(':'), reference.size()));
    // Without a ":", the scheme is as long as the whole text and is rejected. "Icons/a:b" has no
    // scheme either, because "/" is not allowed in one.
    return scheme.size() < reference.size() && !scheme.empty() &&
           std::ranges::all_of(scheme, [](char c) { return IsAlphanumeric(c) || c == '+' || c == '-' || c == '.'; });
}

} // namespace

std::string Escaped(std::string_view path) {
    constexpr std::string_view plain = "-_.!~*'();/?@&=+$,#", digits = "0123456789ABCDEF";
    std::string escaped;
    for (char c : path) {
        if (IsAlphanumeric(c) || plain.find(c) != plain.npos) {
            escaped += c;
        } else {
            auto byte = static_cast<unsigned char>(c);
            // Writes the high and then the low half of the byte, so a space, 0x20, becomes "%20".
            // A "%" becomes "%25", which keeps the conversion reversible.
            escaped += {'%', digits[byte >> 4], digits[byte & 15]};
        }
    }
    return escaped;
}

std::string Unescaped(std::string_view path) {
    std::string plain;
    for (std::size_t i = 0; i < path.size(); ++i) {
        unsigned char byte = 0;
        auto digits = path.substr(i + 1, 2);
        // Both characters must be hexadecimal digits. Otherwise, as in "%4G" or a "%" at the end,
        // the "%" is kept as plain text.
        if (path[i] == '%' && digits.size() == 2 &&
            std::from_chars(digits.data(), digits.data() + 2, byte, 16).ptr == digits.data() + 2) {
            plain += static_cast<char>(byte);
            i += 2;
        } else {
            plain += path[i];
        }
    }
    return plain;
}

Url::Url(std::string newText) : text(std::move(newText)) {
    text = Engine::ToLowerAscii(Scheme()) + text.substr(Scheme().size());
}

std::string_view Url::Scheme() const {
    return std::string_view(text).substr(0, text.find(':'));
}

std::string_view Url::AbsolutePath() const {
    auto path = std::string_view(text).substr(std::min(Scheme().size() + 1, text.size()));
    return path.starts_with("//") ? path.substr(2) : path;
}

std::string Url::FileName() const {
    auto path = AbsolutePath();
    // Drops slashes at the end, so that the URL of a folder gives the folder's name: "/a/Foo/"
    // gives "Foo".
    path = path.substr(0, path.find_last_not_of('/') + 1);
    return Unescaped(path.substr(path.rfind('/') + 1));
}

Url Url::Combine(std::string_view subpath) const {
    // The check has to see the unescaped name, because ".." could also be written as "%2E%2E".
    // Unescaping first also means that "a b" and "a%20b" both end up as "a%20b".
    std::string name = Unescaped(subpath);
    if (HasScheme(subpath) || !Engine::IsSafeName(name))
        RefuseName(subpath);
    return Url(text.substr(0, text.rfind('/') + 1) + Escaped(name));
}

bool Url::IsBaseOfPlatformSafe(const Url& other) const {
    auto folder = AbsolutePath();
    // Keeps the last "/", so that the folder "/b/Foo/" does not match "/b/Foobar/x".
    folder = folder.substr(0, folder.rfind('/') + 1);
    return Scheme() == other.Scheme() &&
           Engine::ToLowerAscii(other.AbsolutePath()).starts_with(Engine::ToLowerAscii(folder));
}

FilePath::FilePath(std::filesystem::path newPath) : path(std::move(newPath)) {
    if (!IsPathAbsolute(path))
        throw std::runtime_error("Path is not absolute: '" + path.string() + "'");
}

FilePath FilePath::FromUrl(const Url& url) {
    if (url.Scheme() != "file")
        throw std::runtime_error("Not a file URL: " + url.Text());
    return FilePath(Unescaped(url.AbsolutePath()));
}

bool FilePath::ExistsAsFile() const {
    std::error_code ignored;
    return std::filesystem::is_regular_file(path, ignored);
}

bool FilePath::ExistsAsDirectory() const {
    std::error_code ignored;
    return std::filesystem::is_directory(path, ignored);
}

FilePath FilePath::Combine(std::string_view subpath) const {
    // Appending an absolute path with "/" would replace the base path instead of extending it.
    if (std::filesystem::path(subpath).has_root_path())
        throw std::runtime_error("Sub-path is absolute: '" + std::string(subpath) + "'");
    if (!Engine::IsSafeName(subpath))
        RefuseName(subpath);
    return FilePath(path / subpath);
}

Url FilePath::ToUrl(bool asDirectory) const {
    // The "/" at the end makes `Url::Combine` append to this folder instead of replacing its last
    // part.
    return Url("file://" + Escaped(path.generic_string()) + (asDirectory ? "/" : ""));
}

} // namespace Programming
