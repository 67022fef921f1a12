#pragma once

#include "qbe/persistence/PersistenceManager.h"
#include "qbe/project/ProjectLifespan.h"

namespace Programming {

// What goes on in the open project, as flags.
enum class Unrest { None, StripRunning = 1, TriggersActive = 2, HardwareNotAtRest = 4, UINotAtRest = 8 };
constexpr Unrest operator|(Unrest a, Unrest b) {
    return static_cast<Unrest>(static_cast<int>(a) | static_cast<int>(b));
}

// The app's hold on the open project. Once that is closed, by whomever, its functions touch nothing, and the callbacks
// that they were given come at once; while it is still being closed, that of `Close` waits for the end.
class ProjectHandle : public Engine::Trackable {
public:
    using Action = std::function<void()>;

    explicit ProjectHandle(Action onClose);

    bool IsOpen() const { return isOpen; }
    // Where it lies, and its name, which the next save keeps; none when it could not be opened. It can move while it is
    // saved, also on closing, and is told until another project is opened.
    std::optional<ProjectInfo> Info() const;
    // The callbacks come in a later frame, when everything is on disk.
    void Close(Action onDoneClosing = {});
    void Save(ProjectLifespan::SaveOptions options, const Action& onDoneSaving = {}) const;
    void GenerateThumbnail(const Action& onComplete) const;
    void ChangeProjectFolder(ProjectFolderPtr newFolder, bool saveBeforeChangingLocation, const Action& onDone) const;

    // Tells whether the program has begun, at once or in a later frame: it is refused while another start prepares the
    // hubs, and when they can't be prepared.
    void StartExecution(const std::function<void(bool)>& onStarted = [](bool) {}) const;
    void StopExecution() const;
    // As if the program had ended itself: whoever shows it is told.
    void StopExecutionFromWithin() const;
    Unrest CurrentUnrest() const { return unrest; }
    // Raised with the new one, while `CurrentUnrest` still gives the old one.
    Engine::Event<Unrest> OnUnrestChanged;

    bool HasCompositeBlock(const std::string& typeName) const;
    std::vector<std::string> LocalCompositeBlockNames() const;
    // The types of the instructions that stand directly in its strips.
    std::vector<std::string> BlocksInCompositeBlock(const std::string& typeName) const;
    std::shared_ptr<BlockDefinition> CreateNewLocalCompositeBlock() const;
    // One that lies in a folder of that name.
    void AddModelBlock(const std::filesystem::path& folderPath) const;
    // Not while it is used.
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
