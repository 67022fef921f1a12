/*
 * Walks through the records of stored programs, following custom blocks into their own canvases,
 * and builds searches on that walk. `Walk` defines the path: a canvas hands its blocks to `Visit`,
 * which calls the visitors and then continues with the canvas of a custom block. The visitors, not
 * the walk, remember which insides are done, so walks with the same visitors share that memory,
 * and each search starts with a new visitor. The functions at the end change the project or its
 * folder directly, without visitors.
 */
#include "RecordVisitors.h"

#include "PersistenceManager.h"
#include "engine/core/Text.h"
#include "library/BlockLibrary.h"
#include "library/LibraryBlockDefinition.h"
#include "sounds/CustomAudioBank.h"

#include <algorithm>
#include <unordered_map>

namespace Programming {

namespace {

// The walk owns neither the visitors nor the definitions. Its map uses the text of each `typeName`
// as a key without copying it, so the definitions must stay alive and keep their names during the
// walk.
class Walk {
public:
    Walk(BlockVisitors newVisitors, const CompositeBlockDefinitions& definitions) : visitors(newVisitors) {
        for (auto& definition : definitions)
            own.emplace(definition->typeName, definition.get());
    }

    void Through(PCanvas& canvas) {
        ForEachBlock(canvas, [this](PBlock& block) { Visit(block); });
    }

    // The visitors are told about a canvas before it is entered. A custom block that contains
    // itself therefore does not recurse forever: at the second meeting, all visitors report its
    // canvas as visited. If only one visitor has not seen the canvas yet, it is entered, and all
    // visitors get its blocks.
    void Visit(PBlock& block) {
        block.AcceptBlockVisitor(visitors);
        auto userMade = Find(block.operation);
        if (!userMade || std::ranges::all_of(visitors, [&](auto visitor) {
                return visitor->IsCompositeBlockCanvasVisited(block.operation);
            }))
            return;
        for (auto visitor : visitors)
            visitor->PrepareCompositeCanvasForVisit(block.operation);
        Through(userMade->canvas);
    }

private:
    // Returns null if the name belongs to no known custom block, and `Visit` then stops at the
    // block itself. Library blocks are looked up in the manager, because `own` only contains the
    // definitions given to the constructor.
    PCompositeBlockDefinition* Find(const std::string& typeName) const {
        if (!BlockDefinition::TypeNameIsLibraryBlock(typeName)) {
            auto found = own.find(typeName);
            return found == own.end() ? nullptr : found->second;
        }
        auto definition = BlockDefinitionManager::Instance->GetLibraryBlockDefinition(typeName);
        auto userMade = dynamic_cast<const ICompositeBlockDefinition*>(definition.get());
        return userMade ? userMade->SerializableBlockDefinition.get() : nullptr;
    }

    const BlockVisitors visitors;
    std::unordered_map<std::string_view, PCompositeBlockDefinition*> own;
};

// `list` holds the address of the `visitor` next to it, so the list of a copied search would still
// point to the original visitor.
struct Search {
    IsOperationInUseBlockVisitor visitor;
    PBlockVisitor* list[1]{&visitor};

    explicit Search(const std::string& typeName) : visitor(typeName) {}
};

// Calls the action with the type names of all blocks that run before the program or in parallel to it.
template <class Action>
void ForEachSpecialBlock(PProgram& program, Action action) {
    // Each of the lists can be absent. The action gets the stored string itself, not a copy, so it
    // can rename a block in place.
    for (auto names : {&program.backdrops, &program.calibration, &program.initialization})
        if (*names)
            for (auto& name : **names)
                action(name);
}

} // namespace

void AcceptBlockVisitors(PCanvas& canvas, BlockVisitors visitors, const CompositeBlockDefinitions& definitions) {
    Walk(visitors, definitions).Through(canvas);
}

void AcceptBlockVisitors(PProject& project, BlockVisitors visitors) {
    Walk walk(visitors, project.compositeBlockDefinitions);
    walk.Through(project.program->mainCanvas);
    std::vector<std::string> seen;
    ForEachSpecialBlock(*project.program, [&](const std::string& name) {
        // A name that occurs in several lists, for example in `backdrops` and `calibration`, is
        // visited once.
        if (std::ranges::find(seen, name) != seen.end())
            return;
        seen.push_back(name);
        // Only the name of such a block is stored, so the visitors get a temporary instruction.
        // They must not keep a reference to it, and changes to it are lost.
        PInstruction block(name);
        walk.Visit(block);
    });
}

void BlockVisitorList::RemoveBlockVisitor(PBlockVisitor& visitor) {
    auto found = std::ranges::find(visitors, &visitor);
    if (found != visitors.end())
        visitors.erase(found);
}

void BlockVisitorList::RunAllBlockVisitors(PCanvas& edited, PProject& project) const {
    for (auto visitor : visitors)
        visitor->BeforeVisitingAllBlocks();
    // The visitors are not reset between the two walks, so the inside of a custom block that was
    // entered from the edited canvas is skipped in the project. The blocks directly on the edited
    // canvas are not remembered: if it is the main canvas, the visitors get them twice.
    AcceptBlockVisitors(edited, visitors, project.compositeBlockDefinitions);
    AcceptBlockVisitors(project, visitors);
    for (auto visitor : visitors)
        visitor->AfterVisitingAllBlocks();
}

bool UsesOperationInstance(PCanvas& canvas, const std::string& typeName, const CompositeBlockDefinitions& definitions) {
    Search search(typeName);
    AcceptBlockVisitors(canvas, search.list, definitions);
    return search.visitor.IsOperationInUse;
}

bool UsesOperationInstance(PProject& project, const std::string& typeName) {
    Search search(typeName);
    AcceptBlockVisitors(project, search.list);
    return search.visitor.IsOperationInUse;
}

bool IsLocalCompositeBlocksUsingOperation(PProject& project, const std::string& typeName) {
    Search search(typeName);
    Walk walk(search.list, project.compositeBlockDefinitions);
    // One search serves all canvases, because the visitor only ever switches its result from false
    // to true during a walk.
    for (auto& definition : project.compositeBlockDefinitions)
        walk.Through(definition->canvas);
    return search.visitor.IsOperationInUse;
}

bool UsesOperationDefinition(PProject& project, const std::string& typeName) {
    return IsLocalCompositeBlocksUsingOperation(project, typeName) || UsesOperationInstance(project, typeName);
}

// Each library type is copied once, and `localNames` maps it to its copy. If the program uses
// library block A, and A contains library block B, the main canvas adds a copy of A, the loop at
// the end reaches this copy and adds one of B, and then it reaches that one, too. Built-in library
// blocks keep their names.
void ReplacedUsedLibraryBlocksWithNewLocalBlocks(PProject& project) {
    BlockLibrary::UpdateLibraryBlocks();
    std::map<std::string, std::string> localNames;
    auto replace = [&](std::string& typeName) {
        if (!BlockDefinition::TypeNameIsLibraryBlock(typeName))
            return;
        auto known = localNames.find(typeName);
        if (known == localNames.end()) {
            auto entry = std::dynamic_pointer_cast<LibraryBlockDefinition>(
                BlockDefinitionManager::Instance->GetLibraryBlockDefinitionMetadataView(typeName));
            auto definition = entry ? entry->GetBlockDefinition() : nullptr;
            auto userMade = dynamic_cast<const ICompositeBlockDefinition*>(definition.get());
            if (!userMade || BlockLibrary::IsBuiltInLibraryBlock(*userMade->SerializableBlockDefinition))
                return;
            auto local = entry->GetAsLocalProgramBlock(false);
            project.compositeBlockDefinitions.push_back(
                dynamic_cast<const ICompositeBlockDefinition&>(*local).SerializableBlockDefinition);
            // The old name must be stored as the key before `typeName` is overwritten below.
            known = localNames.emplace(typeName, local->TypeName()).first;
        }
        typeName = known->second;
    };
    // This can append to the list of definitions. The loop below therefore uses an index and reads
    // the size again in each round, as iterators would become invalid.
    auto replaceOn = [&](PCanvas& canvas) { ForEachBlock(canvas, [&](PBlock& block) { replace(block.operation); }); };

    replaceOn(project.program->mainCanvas);
    ForEachSpecialBlock(*project.program, replace);
    // This loop also reaches the blocks that were just added, because they may use further library blocks.
    for (std::size_t i = 0; i < project.compositeBlockDefinitions.size(); ++i)
        replaceOn(std::shared_ptr(project.compositeBlockDefinitions[i])->canvas);
    PersistenceManager::SaveProjectToDisk(project);
}

void ClearUserSounds(const PProject& project) {
    for (auto& definition : project.compositeBlockDefinitions)
        project.ProjectLocation->DeleteSubdirectory("CompositeBlocks/" + definition->typeName + "/" +
                                                    CustomAudioBank::AudioSubfolder);
}

void RemoveAllPNGs(const PProject& project) {
    auto& folder = *project.ProjectLocation;
    std::vector<std::string> paths{""};
    while (!paths.empty()) {
        auto path = std::move(paths.back());
        paths.pop_back();
        // A directory that cannot be listed counts as empty. The extension is compared in lower
        // case, so that "A.PNG" is deleted as well.
        for (auto& file : folder.GetFilesInDirectory(path).value_or(std::vector<std::string>()))
            if (Engine::ToLowerAscii(file).ends_with(".png"))
                folder.DeleteFile(file);
        std::ranges::move(folder.GetSubdirectories(path).value_or(std::vector<std::string>()),
                          std::back_inserter(paths));
    }
}

} // namespace Programming
