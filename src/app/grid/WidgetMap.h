#pragma once

#include "foundation/util/Guid.h"
#include "foundation/util/Json.h"
#include "qbe/files/Folders.h"

namespace Kinetra {

struct WidgetConstants {
    static constexpr std::string_view WidgetsFolder = "Widgets", ConfigurationsFolder = "WidgetConfigurations",
                                      ControllerPreview = "controller-preview.png",
                                      DefaultControllerPreview = "default-controller-preview.png";

    // Where a widget has its file in one of the two folders.
    static std::string FileName(std::string_view folder, const Common::Guid& widget);
};

// How many cells lie between a widget and the edges that it keeps to.
struct EdgeSet {
    std::optional<int> left{}, right{}, top{}, bottom{};

    friend bool operator==(const EdgeSet&, const EdgeSet&) = default;
    void Members(Common::JsonMembers& json);
};

// One widget on a control pad: what it is and where it lies.
struct WidgetItem {
    Common::Guid Guid = Common::Guid::New();
    int ChannelId = 0; // -1 without an address
    int WidgetId = 0;  // its kind
    int LayerLevel = 0;
    Engine::Vector3 Origin, Position; // see `WidgetPlacement.h`
    Engine::Vector3 Scale{1, 1, 1}, RotationEuler;
    bool IgnoreSnapping = false;
    std::optional<EdgeSet> EdgeOffset;

    friend bool operator==(const WidgetItem&, const WidgetItem&) = default;
    void Members(Common::JsonMembers& json);
};

// The widgets of an activity, each in a file of its own, in the order in which they are drawn.
struct WidgetMapReader {
    // A damaged file costs no other widget, and is kept. Converts the pads of old versions.
    static std::vector<WidgetItem> Read(Programming::IProjectFolder& folder);
    static std::optional<WidgetItem> ReadItem(const Programming::IProjectFolder& folder, const Common::Guid& widget);
};
struct WidgetMapWriter {
    // Deletes the files of all other widgets, too.
    static void Write(const std::vector<WidgetItem>& items, Programming::IProjectFolder& folder);
};

struct PersistenceExtensions {
    // A pad without widgets has one GUID, of zeros.
    static std::vector<Common::Guid> GetWidgetIDs(Programming::IProjectFolder& folder);
    // The map only: configurations are the activity's.
    static void CopyWidgetResources(Programming::IProjectFolder& from, Programming::IProjectFolder& to);
};

} // namespace Kinetra
