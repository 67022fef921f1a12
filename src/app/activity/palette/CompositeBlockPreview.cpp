#include "CompositeBlockPreview.h"

#include "PalettePresentation.h"
#include "app/activity/ActivityEvents.h"
#include "app/activity/CompositeBlock.h"
#include "engine/services/Screen.h"
#include "foundation/ui/kit/Kit.h"
#include "foundation/util/PlatformSettings.h"
#include "qbe/bridge/QBEBridge.h"
#include "qbe/canvas/ProgrammingCanvasView.h"
#include "qbe/views/Interaction.h"

namespace Kinetra {

using namespace Engine;
using namespace Programming;
using namespace Common::Kit;

namespace {

constexpr float width = 224, frame = 10, margin = 10;
const Color Dim = Tray.WithAlpha(0.7f);

} // namespace

void CompositeBlockDropZone::HandleDrop(const Blocks& blocks, Pointer& pointer) {
    // Treats a drop on the frame like a drop at the edge of the picture. If the frame did not accept blocks, a drop
    // zone behind it could delete them.
    auto area = Rect().LocalArea();
    Vector2 border{frame, frame};
    Vector2 place = (PixelsToLocal(GetObject(), pointer.position) - area.Min() - border) / (area.Size() - border * 2);
    OnBlocksDropped(blocks, {std::clamp(place.x, 0.0f, 1.0f), std::clamp(place.y, 0.0f, 1.0f)});
}

// Returns the size of the preview with its frame. The picture inside the frame has the aspect ratio of the screen.
// Otherwise blocks would not land where they are dropped.
Vector2 CompositeBlockPreviewPresentation::Size() {
    Vector2 screen = Screen::Current().size;
    return {width, (width - 2 * frame) * screen.y / screen.x + 2 * frame};
}

Vector2 CompositeBlockPreviewPresentation::PictureSize() const {
    return (Size() - Vector2(2 * frame, 2 * frame)) * Rect().WorldScale().x;
}

void CompositeBlockPreviewPresentation::ShowCompositeBlockPreview(const Object& cell) {
    expandTweener.Stop();
    viewBorderAnimator->AnimateOut(true);
    auto place = cell.Rect().WorldArea(), own = Rect().LocalArea();
    float left = Rect().FromWorld(place.Min()).x - own.Min().x, right = Rect().FromWorld(place.Max()).x - own.Min().x;
    float middle = (left + right) / 2;
    Vector2 size = Size();
    content->Rect().SetSizeDelta(size);
    SetFrame(frame);
    content->Rect().SetAnchoredPosition(
        {std::clamp(middle - size.x / 2, margin, std::max(margin, own.Size().x - size.x - margin)),
         PaletteHeight() + 10});
    tip->SetActive(true);
    tip->Rect().SetAnchoredPosition({middle, PaletteHeight() + 12});
    expandIcon->SetActive(true);
    constexpr float knob = 12;
    leftOfCell->Rect().SetSizeDelta({left, 0});
    rightOfCell->Rect().SetSizeDelta({own.Size().x - right - knob, 0});
    constexpr float button = 56, gap = 14;
    bool fits = right + gap + button + margin <= own.Size().x;
    deleteButton->Rect().SetAnchoredPosition(
        {fits ? right + gap : left - gap - button, (PaletteHeight() - button) / 2});
    ShowImmediate();
}

void CompositeBlockPreviewPresentation::SetFrame(float width) {
    mat->Rect().SetOffsetMin({width, width});
    mat->Rect().SetOffsetMax({-width, -width});
}

void CompositeBlockPreviewPresentation::Expand(std::function<void()> onComplete) {
    constexpr float seconds = 0.4f;
    viewBorderAnimator->SetAnimationDuration(seconds);
    viewBorderAnimator->AnimateIn();
    tip->SetActive(false);
    expandIcon->SetActive(false);
    auto grow = [this, place = content->Rect().AnchoredPosition(), size = content->Rect().SizeDelta(),
                 whole = Rect().Size()](float progress) {
        content->Rect().SetAnchoredPosition(place * (1 - progress));
        content->Rect().SetSizeDelta(Lerp(size, whole, progress));
        // The frame disappears, so that the picture fills the screen and its blocks are where the real ones will be.
        SetFrame(frame * (1 - progress));
    };
    expandTweener.OverSeconds(seconds).EvaluatedBy(Tweening::Easings::CircInOut());
    expandTweener.Start(this, 0, 1, grow, std::move(onComplete));
}

static Node CompositeBlockPreviewTemplate(CompositeBlockPreviewPresentation& view) {
    return {
        "Own block's inside", Stretched(),
        // Dims the palette except for the chosen block, which can still be dragged out.
        Node{"Blocker", Docked(Place::Bottom, PaletteHeight()), Button() >> view.paletteBlocker,
             Node{"Left of it", Docked(Place::Left, 0), Image({.color = Dim})} >> view.leftOfCell,
             Node{"Right of it", Docked(Place::Right, 0), Image({.color = Dim})} >> view.rightOfCell},
        DiscButton("ui/icons/trash.svg", 56, view.deleteButton, Anchored(Place::BottomLeft, 56, 56), Deleting),
        Node{"Tip", Anchored(Place::BottomLeft, 34, 34, 0, 0, Place::Center),
             [](Object& object) {
                 object.Rect().SetLocalEulerAngles({0, 0, 45});
             },
             Piece(4, Paper)} >>
            view.tip,
        Node{
            "Bubble", Anchored(Place::BottomLeft, width, width), Button() >> view.containerButton,
            CompositeBlockDropZone() >> view.dropZone, Node{"Shadow", Stretched({0, -8, 0, 8}), Piece(24, Shadow)},
            Node{"Frame", Stretched(), Piece(24, Paper)},
            Node{"Mat", Stretched(), Piece(14, OwnBlockMat),
                 Node{"Picture", Stretched(), Image({.color = Nothing, .receivesPointer = false}) >> view.thumbnail}} >>
                view.mat,
            Icon("ui/icons/expand.svg", 24, Paper, Anchored(Place::TopRight, 24, 24, 16, 16)) >> view.expandIcon} >>
            view.content,
        OwnBlockBorder(view.viewBorderAnimator)};
}

void CompositeBlockPreviewControl::Start() {
    auto& view = View();
    view.paletteBlocker->Clicked.Add(this, &CompositeBlockPreviewControl::CloseCompositePreview);
    view.containerButton->Clicked.Add(this, &CompositeBlockPreviewControl::Enter);
    view.deleteButton->Clicked.Add(this, [this] {
        if (auto block = programs->BlockHandling->CompositeBlockDropHandler.CompositeBlockDefinition)
            DeleteClicked(block->typeName);
    });
    view.dropZone->Accepts = [this](auto& blocks) {
        return programs->BlockHandling->CompositeBlockDropHandler.WillAccept(blocks);
    };
    view.dropZone->OnBlocksDropped = [this](auto& blocks, Vector2 place) { HandleDrop(blocks, place); };
    programs->OnCompositePreviewClose.Add(this, &CompositeBlockPreviewControl::CloseCompositePreview);
    programs->CanvasHandling().OnProjectClosing.Add(this, &CompositeBlockPreviewControl::CloseCompositePreview);
    // Updates the delete button after each change of the program, because the button is disabled while the block is in
    // use.
    programs->OnUndoRedoCountChanged.Add(this, [this](std::size_t, std::size_t) {
        if (isOpen)
            ShowWhetherUsed();
    });
    // Closes the preview when the size of the window changes, because its parts would no longer match the palette and
    // the proportions of the screen.
    Screen::Current().Changed.Add(this, [this] {
        if (!isExpanding)
            CloseCompositePreview();
    });
    // Closes the preview when the canvas changes, for example to the inside of this block after a tap on the preview.
    programs->OnCanvasChanged.Add(this, [this](auto&) { CloseCompositePreview(); });
}

void CompositeBlockPreviewControl::OpenCompositePreview(const Object& cell,
                                                        std::shared_ptr<PCompositeBlockDefinition> block) {
    programs->BlockHandling->CompositeBlockDropHandler.SetupCanvas(std::move(block));
    if (!std::exchange(isOpen, true))
        PushWayBack([this] { CloseCompositePreview(); });
    ShowWhetherUsed();
    UpdateThumbnail([this, place = Ref(const_cast<Object&>(cell))] {
        if (!isOpen || !place)
            return;
        View().ShowCompositeBlockPreview(*place);
        Vector2 middle = View().content->Rect().WorldArea().Center();
        programs->BlockHandling->OnModelBlockDropZoneOpened(middle / Screen::Current().size);
    });
}

void CompositeBlockPreviewControl::ShowWhetherUsed() {
    auto project = programs->ProjectHandler.ActiveProjectHandle();
    auto& block = programs->BlockHandling->CompositeBlockDropHandler.CompositeBlockDefinition;
    bool canDelete = project && block && project->CanDeleteLocalCompositeBlock(block->typeName);
    auto& trash = dynamic_cast<SinkingButton&>(*View().deleteButton);
    trash.SetInteractable(canDelete);
    trash.SetColors(canDelete ? Deleting : ButtonColors());
}

void CompositeBlockPreviewControl::CloseCompositePreview() {
    if (!std::exchange(isOpen, false))
        return;
    isExpanding = false;
    PopWayBack();
    bool wasSeen = View().IsActive();
    View().HideImmediate();
    programs->BlockHandling->CompositeBlockDropHandler.Clear();
    if (wasSeen)
        programs->BlockHandling->OnModelBlockDropZoneClosed();
}

// Returns the view for the picture: what the user last saw inside the block, or all blocks if none were visible there.
static ThumbnailView ViewOfInside(const PViewState& last, Vector2 size) {
    ThumbnailView view{.CullingMask = 1u << LayerManager::CompositePreviewLayer,
                       .CameraWorldPosition = last.position,
                       .Zoom = last.scale,
                       .Dimensions = size};
    auto& canvas = *ProgrammingCanvasPropertyManager::Instance->PreviewCanvasView;
    Vector2 shown = size * (2 / size.y), seen = shown * last.scale, low = last.position - seen / 2;
    if (!canvas.IsEmpty() && !canvas.ShowsBlocksIn({low.x, low.y, seen.x, seen.y})) {
        auto blocks = canvas.CalculateCanvasContentWorldBounds();
        view.CameraWorldPosition = blocks.Center();
        view.Zoom = std::max({last.scale, blocks.width / shown.x, blocks.height / shown.y});
    }
    return view;
}

void CompositeBlockPreviewControl::UpdateThumbnail(std::function<void()> onShown) {
    auto& inside = programs->BlockHandling->CompositeBlockDropHandler.CompositeBlockDefinition->canvas;
    ThumbnailGenerator::Instance->GenerateThumbnail(
        ViewOfInside(inside.viewState, View().PictureSize()),
        IfExists(this, [this, onShown = std::move(onShown)](const SpritePtr& picture) {
            if (!picture)
                return;
            View().thumbnail->SetSprite(picture);
            View().thumbnail->SetColor({1, 1, 1, 1});
            if (onShown)
                onShown();
        }));
}

void CompositeBlockPreviewControl::HandleDrop(const IDropZone::Blocks& blocks, Vector2 place) {
    CanvasLinks::Current().InterruptStrip(blocks);
    std::vector<std::string> names;
    for (auto& block : blocks)
        names.push_back(block->Name());
    if (!programs->BlockHandling->CompositeBlockDropHandler.HandleDrop(blocks, place))
        return;
    UpdateThumbnail();
    programs->BlockHandling->OnBlocksDroppedInModelBlockDropZone(names);
}

void CompositeBlockPreviewControl::Enter() {
    if (std::exchange(isExpanding, true))
        return;
    View().Expand([this] {
        // If a finger drags another block, this block cannot be opened, so the preview just closes.
        if (!InteractionLifespan::CurrentInteractionIsInterruptable())
            return CloseCompositePreview();
        Tell(CompositeBlockEnteredEventArgs());
        programs->BlockHandling->CompositeBlockDropHandler.OpenCompositeBlockForEditing();
    });
}

void AddCompositeBlockPreview(AgentTable& agents, QBEBridge& programs) {
    agents.Add<CompositeBlockPreviewControl>(CompositeBlockPreviewTemplate,
                                             [&programs] { return CompositeBlockPreviewControl(programs); });
}

} // namespace Kinetra
