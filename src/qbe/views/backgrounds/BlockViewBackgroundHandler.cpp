/*
 * Keeps the skin pieces of a background in three lists by type, and uses these lists to paint the
 * block, recolor it and show its ghost. `CollectImages` fills the lists and has to run before
 * `Paint`, `SetTint` or `SetColors` can reach any piece. Tint and material are remembered, so
 * pieces added later get them too. Ghosts are separate images that copy the look and place of
 * their sources and are reused between calls.
 */
#include "BlockViewBackgroundHandler.h"

#include "qbe/views/BlockViewFactory.h"

namespace Programming {

using namespace Engine;

void HideOnCanvas(Object& object, bool hide) {
    // Returns if the object is already in the wanted state, and then leaves the tags alone.
    // Otherwise the tag changes along with the state, on the object and its direct children but
    // not on deeper levels.
    if (object.IsActiveSelf() != hide)
        return;
    object.SetActive(!hide);
    const char* tag = hide ? "QBEHidden" : "Untagged";
    object.SetTag(tag);
    for (auto& child : object.Children())
        child->SetTag(tag);
}

BlockViewBackgroundHandler::Images& BlockViewBackgroundHandler::ImagesOf(BlockSkinType type) {
    return type == BlockSkinType::Regular      ? blockImages
           : type == BlockSkinType::ButtonIcon ? iconImages
                                               : placeholderImages;
}

void BlockViewBackgroundHandler::CollectImages() {
    // Hidden pieces are included, so that they are already painted when they appear. The loop
    // appends to the lists, so a second call would enter each piece twice.
    for (auto image : GetObject().FindAllInChildren<BlockSkinSetting>(Inactive::Include))
        Add(*image);
    if (!AllSignalImages.empty())
        normalSignalColor = AllSignalImages.front()->GetColor();
}

void BlockViewBackgroundHandler::Add(BlockSkinSetting& image) {
    ImagesOf(image.BlockSkinSet()).emplace_back(image);
    if (image.BlockSkinSet() != BlockSkinType::Regular)
        return;
    if (tint)
        image.SetColor(*tint);
    if (colors)
        image.SetMaterial(colors);
}

void BlockViewBackgroundHandler::Remove(const BlockSkinSetting& image) {
    std::erase(ImagesOf(image.BlockSkinSet()), &image);
}

void BlockViewBackgroundHandler::Paint(const BlockDefinition& definition) {
    for (auto images : {&blockImages, &iconImages, &placeholderImages})
        for (auto& image : *images)
            image->Paint(definition);
}

void BlockViewBackgroundHandler::SetTint(Color newTint) {
    // The stored tint starts out empty, which differs from every color, so the first call always
    // takes effect.
    if (std::exchange(tint, newTint) == newTint)
        return;
    for (auto& image : blockImages)
        image->SetColor(newTint);
}

void BlockViewBackgroundHandler::SetColors(MaterialPtr newColors) {
    colors = std::move(newColors);
    for (auto& image : blockImages)
        image->SetMaterial(colors);
}

void BlockViewBackgroundHandler::SetSignalColor(Color color) {
    for (auto& image : AllSignalImages)
        image->SetColor(color);
}

void BlockViewBackgroundHandler::CollectGhostSources(GhostSources& sources) const {
    for (auto& image : blockImages)
        sources.push_back(&*image);
    // A `CommentBlock` has no skin pieces, so its ghost only consists of the sheet of paper.
    auto paper = blockImages.empty() ? GetObject().Find<Image>() : nullptr;
    if (paper)
        sources.push_back(paper);
}

void BlockViewBackgroundHandler::SetGhostAtCurrentPosition(Object& ghostParent) {
    GhostSources sources;
    CollectGhostSources(sources);
    for (auto source : sources)
        ShowGhost(*source, ghostParent);
}

void BlockViewBackgroundHandler::ShowGhost(Image& source, Object& ghostParent) {
    // Skips ghosts that have disappeared together with the block on which they were shown.
    auto known = std::ranges::find_if(ghosts, [&](auto& ghost) { return ghost.image && ghost.source == &source; });
    // A source that isn't running must not show up in the ghost, so an image left from an earlier
    // call is switched off but kept.
    if (!source.IsRunning()) {
        if (known != ghosts.end())
            known->image->SetEnabled(false);
        return;
    }
    if (known == ghosts.end()) {
        auto& object = ghostParent.AddChild("Ghost - " + source.GetObject().Name());
        auto& image = object.Add<Image>(ImageLook{.receivesPointer = false});
        image.SetMaterial(BlockViewFactory::GhostMaterial());
        ghosts.push_back({source, image});
        known = ghosts.end() - 1;
    }
    auto& ghost = *known->image;
    ghost.SetEnabled(true);
    ghost.SetSprite(source.GetSprite());
    ghost.SetMode(source.GetMode());
    ghost.SetKeepsAspect(source.KeepsAspect());
    ghost.SetFill(source.GetFill());

    auto &from = source.Rect(), &to = ghost.Rect();
    ghost.GetObject().SetParent(ghostParent, Object::Keep::Local);
    to.SetPivot(from.Pivot());
    to.SetSize(from.Size());
    // Dividing the scales keeps the ghost as large on screen as its source: a source scale of 0.5
    // under a parent scale of 0.25 gives 2. The position is set last, in world coordinates,
    // because it has to hold for the new parent and pivot.
    to.SetLocalScale({from.WorldScale() / ghostParent.Rect().WorldScale(), 1});
    to.SetWorldPosition({from.WorldPosition().Flat(), ghostParent.Rect().WorldPosition().z});
}

// Without `cleanup`, the images are only switched off, and `ShowGhost` can reuse them. With it,
// they are destroyed and forgotten. Images that have already disappeared are skipped in both
// cases.
void BlockViewBackgroundHandler::RemoveGhost(bool cleanup) {
    for (auto& ghost : ghosts)
        if (!ghost.image)
            continue;
        else if (cleanup)
            ghost.image->GetObject().Destroy();
        else
            ghost.image->SetEnabled(false);
    if (cleanup)
        ghosts.clear();
}

} // namespace Programming
