#pragma once

#include "foundation/managers/IManager.h"
#include "qbe/files/Folders.h"
#include "qbe/records/PProject.h"

#include <map>
#include <set>

namespace Programming {

// The texts of the comments in the open project. The program only stores the position and identifier of each comment.
// The texts are in a file "comments.json" next to the program, or next to the custom block on whose canvas the comment
// is.
class CommentsCache final : public Engine::Trackable, public Common::IManager {
public:
    inline static Engine::Ref<CommentsCache> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;

    // Loads all texts that are not in the cache yet, and remembers which canvas is open. Call this before the blocks of
    // a canvas are created. `editedBlock` is null for the main canvas.
    void OpenCanvas(const PProject& project, std::shared_ptr<const PCompositeBlockDefinition> editedBlock);
    // Saves the texts of the open canvas, and of all other canvases whose texts have changed. The open canvas itself
    // must have been saved to `project` before. Writes nothing to a read-only project.
    void SaveComments(const PProject& project);
    // Returns whether texts have changed since they were last saved.
    bool HasChanged() const { return !changedCanvases.empty(); }
    // Deletes the texts of a deleted custom block from the cache. Call this before a new custom block gets the same
    // name.
    void Forget(const std::string& canvas) { commentsByCanvas.erase(canvas); }
    void CloseProject();

    // Returns the text of a comment, or nullopt if there is no text with this identifier.
    std::optional<std::string> TryGetComment(const std::string& identifier) const;
    void SetComment(const std::string& identifier, const std::string& comment);

private:
    using Texts = std::map<std::string, std::string>; // by the comments' identifiers

    void Load(const std::string& canvas, const IReadableFolder* folder);
    bool Save(const std::string& canvasName, const PProject& project);

    std::map<std::string, Texts> commentsByCanvas; // by the type name of the custom block; empty for the main canvas
    std::string currentCanvas;
    std::shared_ptr<const PCompositeBlockDefinition> editedBlock;
    std::set<std::string> changedCanvases;
};

} // namespace Programming
