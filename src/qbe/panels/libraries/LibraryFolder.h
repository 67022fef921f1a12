#pragma once

#include "BigLib.h"
#include "qbe/files/pictures/UrlLibraryAccess.h"

// The folders of the icon and sound libraries. "library.json" lists the categories in the order in which they are
// shown. Each category is a folder with an index of its items, a picture of each item, and "category.png".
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

// Reads all categories of a library. A category that cannot be read is logged, and is shown without items.
BigLibCategories ReadCategories(const LibraryAccess& access,
                                const std::function<BigLibItems(const std::string& category)>& readItems);

} // namespace Programming
