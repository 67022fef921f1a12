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

// Once: from then on the cache knows better.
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
    auto folder = project.ProjectLocation;
    std::string path;
    if (BlockDefinition::TypeNameIsLibraryBlock(currentCanvas)) {
        folder = std::make_shared<ProjectFolder>(BlockLibrary::UserBlockLibraryPath().AbsoluteDiskPath(),
                                                 SaveStrategy::NormalSave);
        path = currentCanvas.substr(1) + "/";
    } else if (editedBlock) {
        path = "CompositeBlocks/" + currentCanvas + "/";
    }
    if (folder->SaveStrategy() != SaveStrategy::NormalSave)
        return;

    // The texts of deleted comments stay here: they come back when that is undone.
    auto& canvas = editedBlock ? editedBlock->canvas : project.program->mainCanvas;
    auto& known = commentsByCanvas[currentCanvas];
    Texts existing;
    if (canvas.positionedCommentBlocks)
        for (auto& comment : *canvas.positionedCommentBlocks)
            if (auto text = known.find(comment.PositionedObject.identifier); text != known.end())
                existing.insert(*text);
    if (!existing.empty()) {
        folder->EnsureFolderExists(path);
        folder->SaveText(path + commentsFile, Common::SerializeToJson(existing));
    }
    hasChanged = false;
}

void CommentsCache::CloseProject() {
    commentsByCanvas.clear();
    currentCanvas.clear();
    editedBlock.reset();
    hasChanged = false;
}

std::optional<std::string> CommentsCache::TryGetComment(const std::string& identifier) const {
    auto find = [&](const Texts& texts) {
        auto found = texts.find(identifier);
        return found == texts.end() ? std::nullopt : std::optional(found->second);
    };
    // The comments in a copied block have the same identifiers as in the original.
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
    hasChanged = hasChanged || text != comment;
    text = comment;
}

} // namespace Programming
