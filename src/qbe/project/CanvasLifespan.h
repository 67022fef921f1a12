#pragma once

#include "foundation/util/LifespanHolder.h"
#include "qbe/model/CompositeBlocks.h"
#include "qbe/records/PCanvas.h"

namespace Programming {

class ProjectLifespan;

// The canvas that is being edited: the main program, or the inside of a custom block. The lanes and parameters of this
// custom block can change when blocks are added or removed.
class CanvasLifespan final : public Common::ILifespan, public Engine::Trackable {
public:
    explicit CanvasLifespan(ProjectLifespan& newProject) : project(newProject) {}
    // Throws if no block can be created from the record.
    CanvasLifespan(ProjectLifespan& newProject, std::shared_ptr<PCompositeBlockDefinition> newBlock);

    bool IsMainProgram() const { return !block; }
    const std::shared_ptr<PCompositeBlockDefinition>& EditedBlock() const { return block; }
    std::string EditedBlockID() const { return block ? block->typeName : std::string(); }
    PCanvas& Canvas() const;

    // Whether the project already used the custom block when this canvas was opened.
    bool EditedBlockIsInUse() const { return isInUse; }

    // The reason why the blocks could not be shown, or nullopt. It is also set while the blocks are being loaded,
    // because a canvas with an error is not saved.
    const std::optional<std::string>& LoadError() const { return loadError; }

    void BeginLifespan() override;
    void EndLifespan() override;

    // Updates the record in memory. Does not write to the disk.
    void SaveCanvas();
    // Whether the camera has moved since the canvas was loaded, or last saved on disk.
    bool HasCameraChangedSinceLoad() const;
    void ViewStateIsOnDisk() { viewStateOnDisk = Canvas().viewState; }

private:
    template <class Kind>
    std::vector<const Kind*> DefinitionsOnCanvas() const;

    void OnBlockAdded(ISnapBlock& added);
    void OnBlockRemoved(ISnapBlock& removed);
    void AddParameter(const ParameterDataBlockDefinition& reporter);
    void RemoveUnusedLanes();
    void RemoveUnusedParameters();
    void SaveInterface();

    Engine::Ref<ProjectLifespan> project;
    const std::shared_ptr<PCompositeBlockDefinition> block;
    // The definition that belongs to `block`. It can be incomplete while the user edits the block, so only this class
    // uses it.
    std::shared_ptr<BlockDefinition> definition;
    bool isInUse = false;
    // The parameters that the custom block had when this canvas was opened, if it was in use. They must stay, because
    // each place that uses the block stores values for them.
    ParameterDefinitions parametersInUse;
    std::optional<std::string> loadError;
    PViewState viewStateOnDisk;
    std::vector<Engine::Connection> changes;
};

} // namespace Programming
