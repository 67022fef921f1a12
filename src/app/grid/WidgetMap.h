#pragma once

#include "foundation/util/Guid.h"
#include "foundation/util/Json.h"
#include "qbe/files/Folders.h"

namespace Kinetra {

struct WidgetConstants {
    static constexpr std::string_view WidgetsFolder = "Widgets", ConfigurationsFolder = "WidgetConfigurations",
                                      ControllerPreview = "controller-preview.png",
                                      DefaultControllerPreview = "default-controller-preview.png",
                                      MovedWidgets = "moved-widgets.json"; // see `UpgradeWidgetPositions`

    // Returns the path of a widget's file in `WidgetsFolder` or `ConfigurationsFolder`.
    static std::string FileName(std::string_view folder, const Common::Guid& widget);
};

// The distances in cells from a widget to the edges of the pad to which it is attached. The other distances are empty.
struct EdgeSet {
    std::optional<int> left{}, right{}, top{}, bottom{};

    friend bool operator==(const EdgeSet&, const EdgeSet&) = default;
    void Members(Common::JsonMembers& json);
};

// One widget on a control pad: what it is and where it lies.
struct WidgetItem {
    Common::Guid Guid = Common::Guid::New();
    int ChannelId = 0; // the widget's address, over which programs exchange values with it; -1 if it has none
    int WidgetId = 0;  // the kind of widget, see `WidgetId.h`
    int LayerLevel = 0;
    Engine::Vector3 Origin, Position; // the anchor point, and the offset from it in cells
    Engine::Vector3 Scale{1, 1, 1}, RotationEuler;
    bool IgnoreSnapping = false;
    std::optional<EdgeSet> EdgeOffset;

    friend bool operator==(const WidgetItem&, const WidgetItem&) = default;
    void Members(Common::JsonMembers& json);
};

// Reads the widgets of an activity's control pad.
struct WidgetMapReader {
    // Returns the widgets in drawing order. Skips damaged files without deleting them. Converts pads of older versions.
    static std::vector<WidgetItem> Read(Programming::IProjectFolder& folder);
    static std::optional<WidgetItem> ReadItem(const Programming::IProjectFolder& folder, const Common::Guid& widget);
};
struct WidgetMapWriter {
    // Saves these widgets, and deletes the files of all others except damaged ones.
    static void Write(const std::vector<WidgetItem>& items, Programming::IProjectFolder& folder);
};

struct PersistenceExtensions {
    // Returns the GUIDs of all widgets, or a single GUID of zeros if there are none.
    static std::vector<Common::Guid> GetWidgetIDs(Programming::IProjectFolder& folder);
    // Copies the widgets without their configurations, which `ActivityPersistence` copies.
    static void CopyWidgetResources(Programming::IProjectFolder& from, Programming::IProjectFolder& to);
};

} // namespace Kinetra
