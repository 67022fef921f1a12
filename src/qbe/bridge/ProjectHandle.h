#pragma once

#include "qbe/persistence/PersistenceManager.h"
#include "qbe/project/ProjectLifespan.h"

namespace Programming {

// Flags for what is running in the open project: strips, triggers that wait for their condition, or motors. Nothing
// sets `UINotAtRest`.
enum class Unrest { None, StripRunning = 1, TriggersActive = 2, HardwareNotAtRest = 4, UINotAtRest = 8 };
constexpr Unrest operator|(Unrest a, Unrest b) {
    return static_cast<Unrest>(static_cast<int>(a) | static_cast<int>(b));
}

// Gives the app access to the open project. Once the project is closing, functions that change it do nothing, and call
// their callbacks immediately. Only `Close` calls back later, when the project is completely closed.
class ProjectHandle : public Engine::Trackable {
public:
    using Action = std::function<void()>;

    explicit ProjectHandle(Action onClose);

    bool IsOpen() const { return isOpen; }
    // Returns the folder and the metadata of the project, or nullopt if the project could not be opened. The project
    // uses the same metadata, so its next save also stores a name that was set in the result. After `Close`, this
    // function works until another project is opened.
    std::optional<ProjectInfo> Info() const;
    // Saves and closes the project. Calls back in a later frame, when this is finished, or immediately if the project
    // is already closed. The `onClose` of the constructor is called only once, just before the first callback.
    void Close(Action onDoneClosing = {});
    // These functions call back when they have finished, immediately or in a later frame.
    void Save(ProjectLifespan::SaveOptions options, const Action& onDoneSaving = {}) const;
    void GenerateThumbnail(const Action& onComplete) const;
    void ChangeProjectFolder(ProjectFolderPtr newFolder, bool saveBeforeChangingLocation, const Action& onDone) const;

    // Starts the program. Then calls `onStarted` with true, or with false if the program cannot start, for example
    // because an earlier call is still preparing the hubs. The callback can come in a later frame.
    void StartExecution(const std::function<void(bool)>& onStarted = [](bool) {}) const;
    void StopExecution() const;
    // Like `StopExecution`, but also raises `ExecutionEngine::OnProgramExecutionEndedFromWithin`, as if the program had
    // reached an end block.
    void StopExecutionFromWithin() const;
    Unrest CurrentUnrest() const { return unrest; }
    // Raised when `CurrentUnrest` changes, with the new value. Until all listeners have been called, `CurrentUnrest`
    // returns the old value.
    Engine::Event<Unrest> OnUnrestChanged;

    bool HasCompositeBlock(const std::string& typeName) const;
    std::vector<std::string> LocalCompositeBlockNames() const;
    // Returns the types of the instructions in the strips of a custom block, without those inside lanes.
    std::vector<std::string> BlocksInCompositeBlock(const std::string& typeName) const;
    std::shared_ptr<BlockDefinition> CreateNewLocalCompositeBlock() const;
    // Adds a custom block from its folder. The name of the folder is the type name of the block.
    void AddModelBlock(const std::filesystem::path& folderPath) const;
    // Whether the project has this block and does not use it.
    bool CanDeleteLocalCompositeBlock(const std::string& typeName) const;
    void DeleteLocalCompositeBlock(const std::string& typeName) const;

private:
    ProjectLifespan* Project() const;
    void UpdateUnrest();

    std::weak_ptr<ProjectLifespan> closed;
    bool isOpen = true, programIsRunning = false, calibrationIsRunning = false, triggersAreActive = false;
    bool motorsTurn = false;
    Unrest unrest = Unrest::None;
    Action closeCallback;
    std::vector<Engine::Connection> runs;
};

} // namespace Programming
