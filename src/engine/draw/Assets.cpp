/*
 * Finds packaged pictures and other assets with the help of the package's catalogue, which is
 * parsed once and kept in a static object. Lookups go through Current(), which reads the catalogue
 * again as soon as the storage has another package. LoadSprite shares sprites through weak
 * pointers in the same object, so the cache does not keep them alive. A picture codec must be set
 * before a sprite is loaded from a file.
 */
#include "Assets.h"

#include "PictureCodec.h"
#include "engine/core/Guard.h"
#include "engine/core/Numbers.h"
#include "engine/core/Text.h"
#include "engine/services/Storage.h"

#include <sstream>
#include <unordered_map>

namespace Engine {

namespace {

IPictureCodec* codec = nullptr;

struct Entry {
    std::string path;
    Margins border;
    std::vector<std::string> labels;
};

struct Catalogue {
    std::shared_ptr<const IPackage> package;
    std::vector<Entry> entries;
    std::unordered_map<std::string, std::weak_ptr<const Sprite>> sprites;
};

// Missing sides repeat the last number: "20" gives 20 on all sides, and "10,5" gives left 10 and 5
// for the rest. A part that is not a number counts as 0.
Margins ParseBorder(const std::string& text) {
    std::vector<float> sides;
    std::istringstream parts(text);
    for (std::string part; std::getline(parts, part, ',');)
        sides.push_back(static_cast<float>(ParseNumber(part).value_or(0)));
    sides.resize(4, sides.empty() ? 0 : sides.back());
    return {sides[0], sides[1], sides[2], sides[3]};
}

// Parses a line of the catalogue, for example "border=20 ui/panel.svg". The options come first. The rest is the path,
// which may contain spaces.
std::optional<Entry> ParseEntry(std::string_view line) {
    Entry entry;
    line = Trim(line);
    // Takes one option per round and stops at the first word that is none. In "label=Soundbank
    // sounds/farm animals.json", the second round finds "sounds/farm", so the path keeps its
    // space.
    for (auto end = line.find(' '); end != line.npos; end = line.find(' ')) {
        auto option = line.substr(0, end);
        if (option.starts_with("border="))
            entry.border = ParseBorder(std::string(option.substr(7)));
        else if (option.starts_with("label="))
            entry.labels.emplace_back(option.substr(6));
        else
            break;
        line = Trim(line.substr(end));
    }
    entry.path = line;
    return line.empty() ? std::nullopt : std::optional(std::move(entry));
}

Catalogue ReadCatalogue(std::shared_ptr<const IPackage> package) {
    Catalogue catalogue{package, {}, {}};
    std::istringstream lines(package ? package->Read("catalogue.txt").value_or("") : "");
    for (std::string line; std::getline(lines, line);)
        if (auto entry = ParseEntry(line))
            catalogue.entries.push_back(std::move(*entry));
    return catalogue;
}

// Replacing the whole catalogue also forgets the sprites of the former package. The catalogue
// holds its package, so a new one cannot get the same address and be mistaken for it.
Catalogue& Current() {
    static Catalogue catalogue;
    if (catalogue.package != Storage::Current().package)
        catalogue = ReadCatalogue(Storage::Current().package);
    return catalogue;
}

} // namespace

IPictureCodec& IPictureCodec::Current() {
    if (!codec)
        throw std::logic_error("There is no picture codec.");
    return *codec;
}

// Only the pointer is stored, so the codec must outlive its use here.
void IPictureCodec::SetCurrent(IPictureCodec* newCodec) {
    codec = newCodec;
}

SpritePtr LoadSprite(const std::string& path) {
    auto& catalogue = Current();
    if (auto shared = catalogue.sprites[path].lock())
        return shared;

    // Only the size is determined here. `picture` stays null, and `path` tells where the pixels
    // are. A failure is not remembered, so the next call tries again.
    auto file = ReadAsset(path);
    auto size = file ? IPictureCodec::Current().SizeOf(*file) : std::nullopt;
    if (!size) {
        Report(MessageKind::Warning, "There is no picture \"" + path + "\".");
        return nullptr;
    }
    auto sprite = std::make_shared<Sprite>();
    // "ui/panel.svg" becomes "panel.svg" and then "panel". Without a slash, npos + 1 is 0 and the
    // whole path is kept; without a dot, the minimum keeps the full length.
    sprite->name = path.substr(path.rfind('/') + 1);
    sprite->name.resize(std::min(sprite->name.size(), sprite->name.rfind('.')));
    sprite->path = path;
    sprite->size = *size;
    // If a path is listed several times, the last entry determines the border.
    for (auto& entry : catalogue.entries)
        if (entry.path == path)
            sprite->border = entry.border;
    catalogue.sprites[path] = sprite;
    return sprite;
}

std::vector<std::string> AssetsWithLabel(std::string_view label) {
    std::vector<std::string> paths;
    for (auto& entry : Current().entries)
        if (std::find(entry.labels.begin(), entry.labels.end(), label) != entry.labels.end())
            paths.push_back(entry.path);
    return paths;
}

std::vector<std::string> AssetsInFolder(std::string_view folder) {
    std::vector<std::string> paths;
    if (auto& package = Current().package)
        for (auto& name : package->List(folder))
            if (!name.ends_with('/'))
                paths.push_back(std::string(folder) + "/" + name);
    return paths;
}

// One pixel becomes one canvas unit. The sprite has no path and is not shared through the
// catalogue.
std::shared_ptr<Sprite> MakeSprite(Picture picture) {
    auto sprite = std::make_shared<Sprite>();
    sprite->size = {static_cast<float>(picture.width), static_cast<float>(picture.height)};
    sprite->picture = std::make_shared<Picture>(std::move(picture));
    return sprite;
}

} // namespace Engine
