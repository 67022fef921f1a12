#include "ActivityMetaData.h"

namespace Kinetra {

namespace {

// A version as it is stored, with a name for each part. A part that the version lacks, such as the fourth one of 1.5.0,
// is -1 in the file, but is read as 0.
struct StoredVersion {
    Common::Version version;

    friend void to_json(Common::Json& json, const StoredVersion& stored) {
        auto& [major, minor, build, revision] = stored.version;
        json = {{"Major", major}, {"Minor", minor}, {"Build", build}, {"Revision", revision}};
    }
    friend void from_json(const Common::Json& json, StoredVersion& stored) {
        auto part = [&json](const char* name) { return std::max(json.at(name).get<int>(), 0); };
        stored.version = {part("Major"), part("Minor"), part("Build"), part("Revision")};
    }
};

} // namespace

void ActivityMetaData::Members(Common::JsonMembers& json) {
    StoredVersion stored{Version};
    json("Version", stored);
    Version = stored.version;
    json("Author", Author);
    json("ID", ID);
    json("Controller", Controller);
    json.ByName("EntryCanvas", EntryCanvas);
    json("IsControllerEditingAllowed", IsControllerEditingAllowed);
    json("IsCanvasChangeAllowed", IsCanvasChangeAllowed);
    json("IsCodingCanvasComingSoon", IsCodingCanvasComingSoon);
    json("IsHelpAvailable", IsHelpAvailable);
    json("ExpertiseLevel", ExpertiseLevel);
    json("IsRestartAllowed", IsRestartAllowed);
    json.ByName("LayoutType", LayoutType);
    json("IsPanningAllowed", IsPanningAllowed);
    json("Contexts", Contexts);
    json("ColorScheme", ColorScheme);
    json("Background", Background);
    json("UseDefaultThumbnail", UseDefaultThumbnail);
    json("Order", Order);
}

} // namespace Kinetra
