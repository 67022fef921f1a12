#pragma once

#include "BigLib.h"
#include "qbe/files/pictures/UrlLibraryAccess.h"

// What icons and sounds have in common: "library.json" names the categories in the order in which they are shown. Each
// is a folder with an index of its items, a picture of each item, and "category.png".
namespace Programming {

using LibraryAccess = std::shared_ptr<const UrlLibraryAccess>;

class FolderBigLibItem : public IBigLibItem {
public:
    FolderBigLibItem(LibraryAccess newAccess, const std::string& category, const std::string& name)
        : access(std::move(newAccess)), itemID("/" + category + "/" + name) {}

    std::string ItemID() const override { return itemID; }
    LoadOperationPtr LoadIcon() const override { return access->AsyncLoad(itemID); }

private:
    LibraryAccess access;
    std::string itemID;
};

// Whatever is wrong with a category costs only that category.
BigLibCategories ReadCategories(const LibraryAccess& access,
                                const std::function<BigLibItems(const std::string& category)>& readItems);

} // namespace Programming
