#include "CommentsCache.h"

#include "engine/core/Guard.h"
#include "foundation/logging/Log.h"
#include "foundation/util/Json.h"
#include "qbe/files/ProjectFolder.h"
#include "qbe/model/BlockEvents.h"
#include "qbe/persistence/ProjectLinks.h"
#include "qbe/persistence/library/BlockLibrary.h"
#include "qbe/records/FeatureManager.h"

namespace Programming {

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.CommentsCache");

static constexpr const char* commentsFile = "comments.json";

void CommentsCache::Initialize(const Common::ManagerBundle*) {
    Instance = this;
    ProjectLinks::Current().TryGetComment = [self = Engine::Ref(this)](auto& identifier) {
        return self ? self->TryGetComment(identifier) : std::nullopt;
    };
    BlockEvents::Instance().CommentChanged.Add(
        this, [this](CommentBlock& block) { SetComment(block.Identifier, block.CommentContent); });
}

void CommentsCache::OpenCanvas(const PProject& project, std::shared_ptr<const PCompositeBlockDefinition> newBlock) {
    editedBlock = std::move(newBlock);
    currentCanvas = editedBlock ? editedBlock->typeName : "";
    Load("", project.ProjectLocation.get());
    for (auto& definition : project.compositeBlockDefinitions)
        Load(definition->typeName, definition->folder.get());
    if (editedBlock)
        Load(currentCanvas, editedBlock->folder.get());
}

// Loads the texts of a canvas only once, because the cache may contain later changes that are not saved yet.
void CommentsCache::Load(const std::string& canvas, const IReadableFolder* folder) {
    auto [texts, isNew] = commentsByCanvas.try_emplace(canvas);
    if (!isNew || !folder)
        return;
    try {
        if (auto text = folder->LoadText(commentsFile, Required::No))
            texts->second = Common::DeserializeJson<Texts>(*text);
    } catch (...) {
        log.Error("Could not read the comments of ", canvas.empty() ? "the program" : canvas, ": ",
                  Engine::Describe(std::current_exception()));
    }
}

void CommentsCache::SaveComments(const PProject& project) {
    if (!FeatureManager::Instance->FeatureIsEnabled(Feature::CommentBlocks))
        return;
    // Saves the texts of the open canvas, and all unsaved texts of other canvases. For example, an earlier attempt to
    // save those texts may have failed.
    auto canvases = changedCanvases;
    canvases.insert(currentCanvas);
    for (auto& canvas : canvases)
        if (Save(canvas, project))
            changedCanvases.erase(canvas);
}

// Returns true if the texts are saved or need not be saved.
bool CommentsCache::Save(const std::string& canvasName, const PProject& project) {
    auto block = canvasName == currentCanvas ? editedBlock : nullptr;
    if (!block && !canvasName.empty()) {
        auto& blocks = project.compositeBlockDefinitions;
        auto found = std::ranges::find(blocks, canvasName, &PCompositeBlockDefinition::typeName);
        if (found == blocks.end())
            return true;
        block = *found;
    }
    auto folder = project.ProjectLocation;
    std::shared_ptr<ProjectFolder> library;
    std::string path;
    if (BlockDefinition::TypeNameIsLibraryBlock(canvasName)) {
        folder = library = std::make_shared<ProjectFolder>(BlockLibrary::UserBlockLibraryPath().AbsoluteDiskPath(),
                                                           SaveStrategy::NormalSave);
        path = canvasName.substr(1) + "/";
    } else if (block) {
        path = "CompositeBlocks/" + canvasName + "/";
    }
    if (folder->SaveStrategy() != SaveStrategy::NormalSave)
        return false;

    // Saves only the texts of comments that still exist. The texts of deleted comments stay in the cache, because an
    // undo can bring the comments back.
    auto& canvas = block ? block->canvas : project.program->mainCanvas;
    auto& known = commentsByCanvas[canvasName];
    Texts existing;
    if (canvas.positionedCommentBlocks)
        for (auto& comment : *canvas.positionedCommentBlocks)
            if (auto text = known.find(comment.PositionedObject.identifier); text != known.end())
                existing.insert(*text);
    if (!existing.empty()) {
        folder->EnsureFolderExists(path);
        folder->SaveText(path + commentsFile, Common::SerializeToJson(existing));
        if (library)
            library->WaitForDisk();
    }
    return true;
}

void CommentsCache::CloseProject() {
    commentsByCanvas.clear();
    currentCanvas.clear();
    editedBlock.reset();
    changedCanvases.clear();
}

std::optional<std::string> CommentsCache::TryGetComment(const std::string& identifier) const {
    auto find = [&](const Texts& texts) {
        auto found = texts.find(identifier);
        return found == texts.end() ? std::nullopt : std::optional(found->second);
    };
    // Searches the current canvas first, because the comments in a copied custom block have the same identifiers as in
    // the original.
    if (auto own = commentsByCanvas.find(currentCanvas); own != commentsByCanvas.end())
        if (auto text = find(own->second))
            return text;
    for (auto& [canvas, texts] : commentsByCanvas)
        if (auto text = find(texts))
            return text;
    return std::nullopt;
}

void CommentsCache::SetComment(const std::string& identifier, const std::string& comment) {
    auto& text = commentsByCanvas[currentCanvas][identifier];
    if (std::exchange(text, comment) != comment)
        changedCanvases.insert(currentCanvas);
}

} // namespace Programming
