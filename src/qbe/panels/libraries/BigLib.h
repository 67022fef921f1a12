#pragma once

#include "qbe/files/pictures/LoadOperation.h"
#include "qbe/values/ValueFlavour.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

// The libraries that the large picker shows. A library consists of pictures, sorted into categories.
namespace Programming {

class IBigLibIconLoader {
public:
    virtual ~IBigLibIconLoader() = default;
    // Starts loading the picture. Returns null if there is no picture.
    virtual LoadOperationPtr LoadIcon() const = 0;
};

// An item that the user can choose in the large picker. Each item of a library needs an ID of its own, because the
// picker recognises the selected item by its ID.
class IBigLibItem : public IBigLibIconLoader {
public:
    virtual std::string ItemID() const = 0;

    virtual bool HasPreview() const { return false; }
    // Plays the preview, for example a sound. Calls `onPreviewComplete` when the preview ends, even if it was
    // interrupted.
    virtual void PreviewAction(std::function<void()> onPreviewComplete) {
        if (onPreviewComplete)
            onPreviewComplete();
    }
    virtual void InterruptPreview() {}
};
using BigLibItems = std::vector<std::shared_ptr<IBigLibItem>>;

class IBigLibCategory : public IBigLibIconLoader {
public:
    virtual const BigLibItems& Items() const = 0;
};
using BigLibCategories = std::vector<std::shared_ptr<const IBigLibCategory>>;

// A library of pictures for the large picker. It can be used as long as it is referenced, even if the manager that
// returned it no longer exists.
class IBigLib {
public:
    virtual ~IBigLib() = default;
    virtual const BigLibCategories& Categories() const = 0;
};

// A library from which the user picks values. Each item stands for one value, such as the number of a sound.
template <class T>
class ITypedBigLib : public IBigLib {
public:
    virtual T ValueForItem(const IBigLibItem& item) const = 0;
};

// Returns the library from which values of this flavour are picked. It is null for most flavours.
std::shared_ptr<const ITypedBigLib<int>> GetBigLib(ValueFlavour flavour);

} // namespace Programming
