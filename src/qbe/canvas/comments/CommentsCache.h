#pragma once

#include "foundation/managers/IManager.h"
#include "qbe/files/Folders.h"
#include "qbe/records/PProject.h"

#include <map>
#include <set>

namespace Programming {

// The texts of the open project's comments. Its programs store only where each comment lies; what it says stands in a
// "comments.json" beside the program, or beside the user-made block, whose canvas it lies on.
class CommentsCache final : public Engine::Trackable, public Common::IManager {
public:
    inline static Engine::Ref<CommentsCache> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;

    // Before the blocks of a canvas are made. None is edited on the program's own.
    void OpenCanvas(const PProject& project, std::shared_ptr<const PCompositeBlockDefinition> editedBlock);
    // Those of the open canvas, whose record is up to date, to wherever the project lies now. Nothing is written where
    // a project is only read.
    void SaveComments(const PProject& project);
    // Since they were last written.
    bool HasChanged() const { return !changedCanvases.empty(); }
    // Another block has that name now.
    void Forget(const std::string& canvas) { commentsByCanvas.erase(canvas); }
    void CloseProject();

    // None for an unknown comment.
    std::optional<std::string> TryGetComment(const std::string& identifier) const;
    void SetComment(const std::string& identifier, const std::string& comment);

private:
    using Texts = std::map<std::string, std::string>; // by the comments' identifiers

    void Load(const std::string& canvas, const IReadableFolder* folder);
    bool Save(const std::string& canvasName, const PProject& project);

    std::map<std::string, Texts> commentsByCanvas; // by the type names of user-made blocks; the program has none
    std::string currentCanvas;
    std::shared_ptr<const PCompositeBlockDefinition> editedBlock;
    std::set<std::string> changedCanvases;
};

} // namespace Programming
