#pragma once

#include "CanvasLifespan.h"
#include "qbe/files/DefaultPersistence.h"
#include "qbe/records/PProject.h"

namespace Programming {

class ProjectAudioBank;

// The open project. It knows when and how its folder is written: in place, first into a folder of its own, or never.
class ProjectLifespan final : public Common::ILifespan,
                              public Engine::Trackable,
                              public std::enable_shared_from_this<ProjectLifespan> {
public:
    using Action = std::function<void()>;

    ProjectLifespan(PProject newProject, std::shared_ptr<IPersistence> newPersistence);

    // Of the picture that is stored with a project, in pixels.
    inline static Engine::Vector2 ThumbnailDimensions{1024, 768};

    PProject& Project() { return project; }
    bool IsEnding() const { return isEnding; }
    // Finished for good: only then another project can be opened.
    bool IsClosed() const { return isClosed; }
    // At once, whatever is still to be drawn.
    void CloseProject();

    void BeginLifespan() override;
    // Saves what has changed. The end comes when its picture is done.
    void EndLifespan() override;

    // The canvas that is edited now, of whichever project.
    static Common::LifespanHolder<CanvasLifespan>& Canvases();
    CanvasLifespan* CurrentCanvas() const { return Canvases().Current().get(); }
    bool IsEditingMainCanvas() const { return CurrentCanvas() && CurrentCanvas()->IsMainProgram(); }
    // Both save the old canvas first. Of several at once, the last is shown. One that cannot be is a critical error.
    void GoToMainCanvas() { SetCanvas(std::make_shared<CanvasLifespan>(*this)); }
    void OpenCompositeBlock(ICompositeBlockDefinition& definition);

    struct SaveOptions {
        bool Force = false; // even if nothing has changed
        bool GenerateThumbnail = false;
    };
    // What cannot be written is told to the app, and tried again with the next save.
    void SaveProject(SaveOptions options, const Action& onComplete = {});
    void SaveThumbnailIfAllowed(const Action& onComplete);
    // The project goes on in a copy of its folder.
    void ChangeSaveLocation(ProjectFolderPtr newFolder, bool saveBeforeChangingLocation, const Action& onDone);

    // The user-made blocks of the project.
    std::shared_ptr<PCompositeBlockDefinition> FindCompositeBlock(const std::string& typeName) const;
    std::vector<std::string> LocalCompositeBlockNames() const;
    // Fails, and adds none, when there is a block with the same name, or when the project could not be opened again.
    void AddCompositeBlocks(const std::vector<std::shared_ptr<PCompositeBlockDefinition>>& definitions);
    // A new one, or one that was changed.
    void UpdateCompositeBlockDefinition(const std::shared_ptr<PCompositeBlockDefinition>& definition);
    void DeleteCompositeBlockDefinition(const std::string& typeName);
    // Its inside was changed while another canvas is open. No step on its own canvas leads back behind that.
    void InsideChanged(PCompositeBlockDefinition& block);
    // Anywhere in the project, or on the canvas as it is now.
    bool IsBlockInUse(const std::string& typeName);
    // Puts another state of the canvas in the place of the present one, or throws and changes nothing. Blocks of the
    // project may take other values now than they did then.
    void RestoreCanvas(const std::string& json);
    // What has to be right before blocks are made from records.
    void PrepareBlocks();
    void SetAvailableCompositeBlocks() const;

    // Blocks were added, removed or changed since the project was opened.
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
    void CheckBlocks() const;
    void MakeProjectCopy(ProjectFolderPtr newFolder);

    PProject project;
    const std::shared_ptr<IPersistence> persistence;
    std::shared_ptr<ProjectAudioBank> audioBank;
    std::vector<std::shared_ptr<PCompositeBlockDefinition>> removedBlocks; // steps back can lead to them
    std::weak_ptr<CanvasLifespan> wanted;                                  // asked for last: it is open, or will be
    bool isUnsaved = false, isEnding = false, isClosing = false, isClosed = false;
};

} // namespace Programming
