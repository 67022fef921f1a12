/*
 * Loads the symbols of variables at startup and offers them both by variable number and as a
 * library for the picker. `Initialize` reads the config, loads each symbol into `variableIcons`,
 * and builds one category per group from the same sprites. Finally it installs the hook through
 * which the canvas asks for symbols. Lookups afterwards only read the map, so they never load a
 * file.
 */
#include "VariableIconLibrary.h"

#include "engine/core/Numbers.h"
#include "engine/draw/Assets.h"
#include "engine/services/Storage.h"
#include "foundation/logging/Log.h"
#include "foundation/util/Json.h"
#include "qbe/files/pictures/FallbackGraphics.h"
#include "qbe/views/CanvasLinks.h"

namespace Programming {

static Logger::ILog& logger = Logger::LogManager::GetLogger("Programming.VariableIconLibrary");

namespace {

const std::string libraryPath = "QBE/VariableSymbols";

struct PVariableIconGroup {
    std::string Name; // the folder that contains the icons
    int StartIndex = 0;
    std::vector<std::string> Icons;

    void Members(Common::JsonMembers& json) {
        json("Name", Name);
        json("StartIndex", StartIndex);
        json("Icons", Icons);
    }
};

struct PVariableIconConfig {
    std::vector<PVariableIconGroup> Groups;

    void Members(Common::JsonMembers& json) { json("Groups", Groups); }
};

// A missing file and a malformed one both give a config without groups. `Initialize` then still
// creates a library, but an empty one.
PVariableIconConfig LoadConfig() {
    auto path = libraryPath + "/variable-symbols.json";
    auto text = Engine::ReadAsset(path);
    if (!text) {
        logger.Info("No variable symbol library found at ", path);
        return {};
    }
    try {
        return Common::DeserializeJson<PVariableIconConfig>(*text);
    } catch (const Common::JsonException& error) {
        logger.Error("Could not parse variable symbol config: ", error.what());
        return {};
    }
}

class SymbolBigLibItem final : public IBigLibItem {
public:
    const int Index;

    SymbolBigLibItem(int variable, Engine::SpritePtr newIcon) : Index(variable), icon(std::move(newIcon)) {}

    std::string ItemID() const override { return std::to_string(Index); }
    LoadOperationPtr LoadIcon() const override {
        // The sprite is already in memory, so the operation only wraps it. A symbol that failed to
        // load is replaced by the placeholder here, and the item stays in the picker.
        return std::make_shared<DummyLoadOperation>(icon ? icon : FallbackGraphics::UnknownSprite);
    }

private:
    Engine::SpritePtr icon;
};

// A category of symbols. The first symbol is also the picture of the category.
class SymbolBigLibCategory final : public IBigLibCategory {
public:
    explicit SymbolBigLibCategory(BigLibItems newItems) : items(std::move(newItems)) {}

    const BigLibItems& Items() const override { return items; }
    // Requires at least one item, because `front` on an empty vector is undefined. `Initialize`
    // creates no category for an empty group.
    LoadOperationPtr LoadIcon() const override { return items.front()->LoadIcon(); }

private:
    BigLibItems items;
};

class SymbolBigLib final : public ITypedBigLib<int> {
public:
    explicit SymbolBigLib(BigLibCategories newCategories) : categories(std::move(newCategories)) {}

    const BigLibCategories& Categories() const override { return categories; }
    int ValueForItem(const IBigLibItem& item) const override {
        auto symbol = dynamic_cast<const SymbolBigLibItem*>(&item);
        // An item of another type gives 0, which can also be the number of a variable. Pass only
        // items of this library if the difference matters.
        return symbol ? symbol->Index : 0;
    }

private:
    BigLibCategories categories;
};

} // namespace

void VariableIconLibrary::Initialize(const Common::ManagerBundle*) {
    Instance = this;
    // Without this, a second initialization would find the old sprites and report every symbol as
    // a duplicate.
    variableIcons.clear();
    BigLibCategories categories;
    auto groups = LoadConfig().Groups;
    logger.Debug("Loading ", groups.size(), " variable symbol groups...");
    for (auto& group : groups) {
        logger.Debug("Loading variable symbol group ", group.Name, " (", group.Icons.size(), " symbols)");
        BigLibItems items;
        for (std::size_t i = 0; i < group.Icons.size(); ++i) {
            // The position in the list determines the number: with a `StartIndex` of 20, the third
            // icon belongs to variable 22. The sum is computed in `double` so that it cannot
            // overflow an `int`.
            int variable = Engine::Saturate(double(group.StartIndex) + double(i));
            LoadIcon(variable, libraryPath + "/" + group.Name + "/" + group.Icons[i]);
            // Takes the sprite from the map, not from the path. If an earlier group already
            // supplied a symbol for this number, this item shows that one too.
            items.push_back(std::make_shared<SymbolBigLibItem>(variable, variableIcons[variable]));
        }
        if (!items.empty())
            categories.push_back(std::make_shared<SymbolBigLibCategory>(std::move(items)));
    }
    // Counts only the sprites that exist, since a failed load leaves a null entry in the map.
    auto loaded = std::ranges::count_if(variableIcons, [](auto& icon) { return icon.second != nullptr; });
    logger.Debug("Done loading variable symbol groups (", loaded, " symbols total)");
    library = std::make_shared<SymbolBigLib>(std::move(categories));
    CanvasLinks::Current().VariableIcon = [self = Instance](int variable) {
        return self ? self->GetIconForIndex(variable) : FallbackGraphics::UnknownSprite;
    };
}

void VariableIconLibrary::LoadIcon(int variable, const std::string& path) {
    // Creates a null entry if the number is new. The first symbol that loads keeps the number;
    // after a failed load, a later symbol with the same number gets its chance.
    auto& icon = variableIcons[variable];
    if (icon)
        logger.Warn("Duplicate variable symbol for index ", variable, ". Skipping ", path);
    else if (!(icon = Engine::LoadSprite(path + ".svg")))
        logger.Warn("Could not load symbol ", path);
}

Engine::SpritePtr VariableIconLibrary::GetIconForIndex(int variable) const {
    // Uses `find` because `[]` would add an entry, which a const method cannot do. A null entry is
    // treated like a missing one.
    auto icon = variableIcons.find(variable);
    return icon != variableIcons.end() && icon->second ? icon->second : FallbackGraphics::UnknownSprite;
}

} // namespace Programming
