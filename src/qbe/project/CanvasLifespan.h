#pragma once

#include "foundation/util/LifespanHolder.h"
#include "qbe/model/CompositeBlocks.h"
#include "qbe/records/PCanvas.h"

namespace Programming {

class ProjectLifespan;

// The canvas that is edited: the program itself, or the inside of a user-made block, whose record follows the blocks on
// it.
class CanvasLifespan final : public Common::ILifespan, public Engine::Trackable {
public:
    explicit CanvasLifespan(ProjectLifespan& newProject) : project(newProject) {}
    // Fails when the record makes no block.
    CanvasLifespan(ProjectLifespan& newProject, std::shared_ptr<PCompositeBlockDefinition> newBlock);

    bool IsMainProgram() const { return !block; }
    const std::shared_ptr<PCompositeBlockDefinition>& EditedBlock() const { return block; }
    std::string EditedBlockID() const { return block ? block->typeName : std::string(); }
    PCanvas& Canvas() const;

    // By the program or by other blocks, since before it was opened.
    bool EditedBlockIsInUse() const { return isInUse; }

    // Why the blocks could not be shown: then nothing of them is stored.
    const std::optional<std::string>& LoadError() const { return loadError; }

    void BeginLifespan() override;
    void EndLifespan() override;

    // Into the record.
    void SaveCanvas();
    // Since the record was last on disk.
    bool HasCameraChangedSinceLoad() const;
    void ViewStateIsOnDisk() { viewStateOnDisk = Canvas().viewState; }

private:
    template <class Kind>
    std::vector<const Kind*> DefinitionsOnCanvas() const;

    void OnBlockAdded(ISnapBlock& added);
    void OnBlockRemoved(ISnapBlock& removed);
    void AddParameter(const ParameterDataBlockDefinition& reporter);
    void RemoveUnusedParameters();
    void SaveInterface();

    Engine::Ref<ProjectLifespan> project;
    const std::shared_ptr<PCompositeBlockDefinition> block;
    std::shared_ptr<BlockDefinition> definition; // the live one of that record; only this object sees it half done
    bool isInUse = false;
    std::optional<std::string> loadError;
    PViewState viewStateOnDisk;
    std::vector<Engine::Connection> changes;
};

} // namespace Programming
