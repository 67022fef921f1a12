#pragma once

#include "CanvasLifespan.h"
#include "qbe/files/DefaultPersistence.h"
#include "qbe/records/PProject.h"

namespace Programming {

class ProjectAudioBank;

// The open project. Depending on its `SaveStrategy`, it is saved in its own folder, as a copy in a new folder, or
// never.
class ProjectLifespan final : public Common::ILifespan,
                              public Engine::Trackable,
                              public std::enable_shared_from_this<ProjectLifespan> {
public:
    using Action = std::function<void()>;

    ProjectLifespan(PProject newProject, std::shared_ptr<IPersistence> newPersistence);

    // The size of the picture that is stored with a project, in pixels.
    inline static Engine::Vector2 ThumbnailDimensions{1024, 768};

    PProject& Project() { return project; }
    bool IsEnding() const { return isEnding; }
    // Whether the project is completely closed. Another project can only be opened after that.
    bool IsClosed() const { return isClosed; }
    // Closes the project immediately, without waiting for thumbnails.
    void CloseProject();

    void BeginLifespan() override;
    // Saves and closes the project. If a thumbnail has to be created, the project is closed when the thumbnail is
    // finished. If the canvas could not be shown, nothing is saved.
    void EndLifespan() override;

    // Holds the canvas that is being edited. There is only one holder, because only one project is open at a time.
    static Common::LifespanHolder<CanvasLifespan>& Canvases();
    CanvasLifespan* CurrentCanvas() const { return Canvases().Current().get(); }
    bool IsEditingMainCanvas() const { return CurrentCanvas() && CurrentCanvas()->IsMainProgram(); }
    // Save the old canvas, then open the main canvas or the inside of a custom block. If several canvases are requested
    // while the old one is being saved, only the last of them is opened. If the first canvas of a project cannot be
    // shown, an exception is thrown. For later ones, `CanvasHandler::CriticalErrorOccurred` is raised.
    void GoToMainCanvas() { SetCanvas(std::make_shared<CanvasLifespan>(*this)); }
    void OpenCompositeBlock(ICompositeBlockDefinition& definition);
    // Whether a requested canvas is not open yet.
    bool IsOpeningCanvas() const { return !wanted.expired() && wanted.lock().get() != CurrentCanvas(); }

    struct SaveOptions {
        bool Force = false; // saves even if nothing has changed
        bool GenerateThumbnail = false;
    };
    // Saves the project if anything has changed. If this fails, the app is notified, and the next save tries again.
    void SaveProject(SaveOptions options, const Action& onComplete = {});
    void SaveThumbnailIfAllowed(const Action& onComplete);
    // Copies the project to another folder, and uses this folder from then on.
    void ChangeSaveLocation(ProjectFolderPtr newFolder, bool saveBeforeChangingLocation, const Action& onDone);

    std::shared_ptr<PCompositeBlockDefinition> FindCompositeBlock(const std::string& typeName) const;
    std::vector<std::string> LocalCompositeBlockNames() const;
    // Adds all these blocks. Throws and adds nothing if a name is already in use, or if the project could not be opened
    // again with these blocks.
    void AddCompositeBlocks(const std::vector<std::shared_ptr<PCompositeBlockDefinition>>& definitions);
    // Adds a new block, or updates a changed one.
    void UpdateCompositeBlockDefinition(const std::shared_ptr<PCompositeBlockDefinition>& definition);
    void DeleteCompositeBlockDefinition(const std::string& typeName);
    // Must be called when the inside of a block was changed while another canvas is open. Marks the project as changed,
    // and deletes the undo steps of the block's own canvas, because they would also undo this change.
    void InsideChanged(PCompositeBlockDefinition& block);
    // Whether the block is used anywhere in the project or on the current canvas.
    bool IsBlockInUse(const std::string& typeName);
    // Replaces the blocks on the canvas with a state that was stored for undo or redo. If custom blocks have changed
    // since then, adapts the restored blocks to them. If this fails, throws and changes nothing.
    void RestoreCanvas(const std::string& json);
    // Adapts the stored blocks to changed custom blocks, and registers the custom blocks of the project. Must be called
    // before blocks are created from records.
    void PrepareBlocks();
    void SetAvailableCompositeBlocks() const;

    // Whether custom blocks were added, removed or changed since the project was last saved.
    bool CompositeBlockDefinitionsChanged = false;

private:
    void SetCanvas(std::shared_ptr<CanvasLifespan> canvas);
    void SwitchTo(const std::shared_ptr<CanvasLifespan>& canvas);
    void Validate(const char* moment) const;
    void FitUses();
    bool IsProgramChanged() const;
    bool Write();
    void DeleteRemovedBlocks();
    void BringBackBlocks(const PCanvas& canvas);
    void AddBlock(const std::shared_ptr<PCompositeBlockDefinition>& block);
    void CheckBlocks() const;
    void MakeProjectCopy(ProjectFolderPtr newFolder);

    PProject project;
    const std::shared_ptr<IPersistence> persistence;
    std::shared_ptr<ProjectAudioBank> audioBank;
    std::vector<std::shared_ptr<PCompositeBlockDefinition>> removedBlocks; // undo can restore them
    std::weak_ptr<CanvasLifespan> wanted;                                  // the canvas that was requested last
    bool isUnsaved = false, isEnding = false, isClosing = false, isClosed = false;
};

} // namespace Programming
