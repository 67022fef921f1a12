/*
 * Sets up a project folder on disk and a canvas without graphics for tests that save, load and
 * copy projects. The fixture points the shared project links at its own canvas while it lives, so
 * that blocks created through them get their views there. Tests build a project from short canvas
 * texts, save it to `folder`, and then load it again or compare the files below `data`.
 */
#pragma once

#include "CanvasText.h"
#include "foundation/util/Json.h"
#include "qbe/files/ProjectFolder.h"
#include "qbe/model/BlockDefinitionManager.h"
#include "qbe/persistence/PersistenceManager.h"
#include "qbe/persistence/ProjectLinks.h"
#include "tests/foundation/Folders.h"
#include "tests/foundation/LogRecorder.h"
#include "tests/qbe/HeadlessView.h"

namespace Programming {

// A canvas view without graphics.
class HeadlessCanvasView final : public HeadlessCanvas, public ICanvasView {
public:
    Programming::SnapBlockWorld& SnapBlockWorld() override { return World; }
    void SetAsChild(ISnapBlockView&) override {}
};

// A project on disk, and a canvas for its blocks.
class ProjectTest : public FoldersTest {
protected:
    LogRecorder log;
    BlockDefinitionManager registry;
    HeadlessCanvasView canvas;
    ProjectFolderPtr folder = FolderAt("project");

    ProjectTest() {
        registry.Initialize(nullptr);
        ProjectLinks::Current().CreateBlockView = [this](auto& block, auto&) -> ISnapBlockView& {
            return canvas.AddView(block);
        };
    }
    // Clears the hook set in the constructor. It captures this fixture and would otherwise go on
    // referring to a canvas that no longer exists.
    ~ProjectTest() override { ProjectLinks::Current() = {}; }

    ProjectFolderPtr FolderAt(const std::string& name, SaveStrategy strategy = SaveStrategy::NormalSave) const {
        return std::make_shared<ProjectFolder>(data / name, strategy);
    }

    // The output type starts as Dec for instructions too; a test that needs another type, or inner
    // sequences, sets them on the result.
    static std::shared_ptr<PCompositeBlockDefinition> UserMade(std::string typeName, std::vector<PDataType> parameters,
                                                               std::string_view inside,
                                                               BlockType type = BlockType::Instruction) {
        auto definition = PCompositeBlockDefinition::New();
        definition->typeName = std::move(typeName);
        definition->blockType = type;
        definition->category = BlockCategory::Composite;
        definition->outputType = PDataType::Dec;
        for (auto parameter : parameters)
            definition->parameters->emplace_back().type = parameter;
        definition->canvas = CanvasText::Read(inside);
        return definition;
    }

    PProject NewProject(std::string_view program,
                        std::vector<std::shared_ptr<PCompositeBlockDefinition>> definitions = {}) const {
        PProject project{nullptr, folder, std::make_shared<PProgram>(), std::move(definitions)};
        project.program->mainCanvas = CanvasText::Read(program);
        return project;
    }

    PProject Load() const { return PersistenceManager::LoadProject(folder, {.FailOnValidationError = true}); }

    // Returns the contents of all files in the `data` folder, by their paths.
    std::map<std::string, std::string> Files() const {
        // The map sorts by path, so two snapshots can be compared directly. Folders are entries
        // too, so an extra empty folder counts as a difference.
        std::map<std::string, std::string> files;
        for (auto& entry : std::filesystem::recursive_directory_iterator(data))
            files[std::filesystem::relative(entry.path(), data).string()] =
                entry.is_directory() ? "(folder)" : Engine::ReadFile(entry.path());
        return files;
    }
    std::string FileNames(const std::string& project) const {
        std::string names;
        // The slash keeps a sibling such as `copy2` out of the names for `copy`.
        // `copy/program.json` becomes `program.json`, as 4 + 1 characters are cut off.
        for (auto& [name, content] : Files())
            if (name.starts_with(project + "/") && content != "(folder)")
                names += (names.empty() ? "" : " ") + name.substr(project.size() + 1);
        return names;
    }

    // An empty result means that the action went through. Exceptions not derived from
    // std::exception pass on to the caller.
    template <class Action>
    static std::string ErrorOf(Action action) {
        try {
            action();
            return "";
        } catch (const std::exception& error) {
            return error.what();
        }
    }
};

} // namespace Programming
