#pragma once

#include "foundation/util/Guid.h"
#include "foundation/util/Json.h"
#include "foundation/util/Version.h"

namespace Kinetra {

using Common::Guid;

enum class LayoutType { FreeForm, Snapping };
enum class ExpertiseLevel { Beginner, Intermediate, Advanced, Internal };

// Returns the level if users can choose it, otherwise `Beginner`.
constexpr ExpertiseLevel GetAcceptedUserExpertiseLevel(ExpertiseLevel level) {
    return level == ExpertiseLevel::Intermediate || level == ExpertiseLevel::Advanced ? level
                                                                                      : ExpertiseLevel::Beginner;
}

// The app's own data about an activity, which the block programs don't use. Stored in "kinetra-metadata.json" in the
// activity's folder.
struct ActivityMetaData {
    enum class Canvas { Code, Play };

    static constexpr std::string_view FileName = "kinetra-metadata.json";
    static constexpr Common::Version CurrentVersion{1, 5, 0};

    Common::Version Version = CurrentVersion; // the version of the file format when the file was last saved
    std::string Author = "Voxa Works";
    Guid ID = Guid::New();
    Guid Controller; // ID of the control pad (also an activity) from which this activity was created
    Canvas EntryCanvas = Canvas::Code;
    bool IsControllerEditingAllowed = false;
    bool IsCanvasChangeAllowed = true;
    bool IsCodingCanvasComingSoon = false;
    bool IsHelpAvailable = true;
    Kinetra::ExpertiseLevel ExpertiseLevel = Kinetra::ExpertiseLevel::Beginner;
    bool IsRestartAllowed = true;
    Kinetra::LayoutType LayoutType = Kinetra::LayoutType::FreeForm;
    bool IsPanningAllowed = false;
    std::vector<std::string> Contexts{"freeplay"}; // `ContextId` of each group that contains this activity
    std::string ColorScheme = "default";
    std::string Background = "default";
    bool UseDefaultThumbnail = false;
    int Order = 0;

    bool BelongsTo(std::string_view context) const { return std::ranges::count(Contexts, context) > 0; }

    void Members(Common::JsonMembers& json);
};

} // namespace Kinetra
