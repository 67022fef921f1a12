/*
 * Shows a small panel with a picture of the inside of a custom block. Blocks can be dropped into
 * it, and a click makes it grow over the canvas and opens the block for editing. `OpenDropZone`
 * builds a sheet with the panel in it and makes the panel the current `Instance`. The panel leaves
 * through `ClosePreview`, or through `Maximize` and then `Uncover`, and both ways pass through
 * `End`, which informs the opener. Since `End` resets `Instance` while the panel may still be
 * fading, `Instance` tells whether a panel is open, not whether one is visible.
 */
#include "CompositeBlockDropZone.h"

#include "engine/services/Screen.h"
#include "foundation/ui/input/InteractionLocker.h"
#include "foundation/ui/kit/Kit.h"
#include "foundation/util/PlatformSettings.h"
#include "qbe/bridge/QBEBridge.h"
#include "qbe/canvas/CanvasContent.h"
#include "qbe/canvas/Interactions.h"
#include "qbe/records/FeatureManager.h"

namespace Programming {

using namespace Engine;

namespace {

// The lengths are in units of the sheet, not in pixels. `inWhite` is a time in seconds.
constexpr float margin = 10, tipHeight = 24, width = 224, frame = 10, inWhite = 0.1f;
constexpr Color ownBlockMat = Common::Kit::Hex(0x6A6385), invisible{1, 1, 1, 0};

// Can be used only after `QBEBridge::Wire` has filled `BlockHandling`.
CompositeBlockDropHandler& Handler() {
    return QBEBridge::Instance->BlockHandling->CompositeBlockDropHandler;
}

// As large as the screen, but in the canvas's world, where held blocks are drawn above it.
struct Sheet final : Component {
    void Created() override {
        Rect().SetPivot(Place::BottomLeft);
        // Sizes the sheet at once, because `Open` reads its size before the first regular update.
        LateUpdate();
    }
    // Repeated in each update, because the camera can move and zoom while the sheet must keep
    // covering the screen. The sheet is 500 units high on phones and 800 elsewhere: a screen of
    // 2400 x 1600 pixels gives a scale of 2 and a sheet of 1200 x 800. The panel thus fills a
    // larger share of a phone's screen.
    void LateUpdate() override {
        auto& camera = *CameraManager::Instance;
        auto screen = Screen::Current().size;
        float scale = screen.y / (Common::PlatformUtil::PlatformSettings->IsPhone() ? 500 : 800);
        Rect().SetLocalScale(camera.PixelsToWorld() * scale);
        Rect().SetSizeDelta(screen / scale);
        Rect().SetWorldPosition({camera.ScreenToWorldPoint({})});
    }
};

Node PanelTemplate(CompositeBlockDropZone& zone) {
    using namespace Common::Kit;
    constexpr Margins inFrame{frame, frame, frame, frame};
    return {
        "Panel",
        Anchored(Place::BottomLeft, width, width, 0, 0, Place::Bottom),
        Group(),
        Node{"Tip", Anchored(Place::Bottom, 34, 34, 0, 0, Place::Center),
             [](Object& object) {
                 // A square turned on its corner, with its centre on the panel's lower edge. Half
                 // of its diagonal sticks out, 34 * 1.414 / 2, which is about 24 and matches
                 // `tipHeight`.
                 object.Rect().SetLocalEulerAngles({0, 0, 45});
             },
             Piece(4, Paper) >> zone.tip},
        Node{"Frame", Stretched(), Piece(24, Paper), Node{"Mat", Stretched(inFrame), Piece(14, ownBlockMat)}} >>
            zone.panel,
        Node{"Thumbnail", Stretched(inFrame), Image({.color = invisible, .receivesPointer = false}) >> zone.thumbnail},
        Node{"White", Stretched(), Image({.color = invisible}) >> zone.white},
    };
}

// Around the canvas while the inside of the block is there.
struct Border final : Component {
    // Created after the canvas has changed to the block, so the next change means that another
    // canvas is shown. Destroys the parent, which is the whole sheet.
    void Created() override {
        CanvasHandler::Instance->OnCanvasChanged.Add(this, [this](auto&) { GetObject().Parent()->Destroy(); });
        CanvasHandler::Instance->OnProjectClosing.Add(this, [this] { GetObject().Parent()->Destroy(); });
    }
};

Node BorderTemplate(Border&) {
    constexpr float width = 8;
    auto side = [](Vector2 place, Margins margins = {}) {
        return Node{"Side", Docked(place, width, margins),
                    Image({.color = {0, 0, 0, 0.25f}, .receivesPointer = false})};
    };
    // Keeps the left and right sides clear of the corners, where two translucent sides would
    // overlap and look darker.
    constexpr Margins between{0, width, 0, width};
    return {"CompositeBlockBorder",     Stretched(), side(Place::Top), side(Place::Bottom), side(Place::Left, between),
            side(Place::Right, between)};
}

} // namespace

void CompositeBlockDropZone::OpenDropZone(Vector2 openPosition, std::shared_ptr<PCompositeBlockDefinition> definition,
                                          OnDialogClosed onDialogClosed) {
    if (!FeatureManager::Instance->FeatureIsEnabled(Feature::IgnoreModelBlockEditPaletteSetting))
        return;
    // The old panel must go first, because its `End` clears the handler that `SetupCanvas` fills
    // for the new one.
    if (Instance)
        Instance->ClosePreview(false, false);
    Handler().SetupCanvas(std::move(definition));
    auto& camera = CameraManager::Instance->ProgrammingCamera();
    auto& sheet = camera.GetObject().Parent()->Parent()->AddChild("CompositeBlockDropZone");
    sheet.Add<Canvas>(&camera);
    sheet.Add<Sheet>();
    sheet.SetLayer(LayerManager::SceneryLayer);
    auto& zone = Instantiate(PanelTemplate, sheet);
    Instance = zone;
    zone.onDialogClosed = std::move(onDialogClosed);
    zone.Open(openPosition);
}

void CompositeBlockDropZone::Open(Vector2 openPosition) {
    Vector2 screen = Screen::Current().size, sheet = GetObject().Parent()->Rect().Size();
    // The picture has the screen's shape.
    float height = (width - 2 * frame) * screen.y / screen.x + 2 * frame;
    // If the sheet is too small and `high` is below `low`, the result is `low`; `std::clamp` would
    // be undefined then.
    auto within = [](float value, float low, float high) { return std::max(low, std::min(value, high)); };
    Vector2 place = openPosition * (sheet.x / screen.x);
    Rect().SetSizeDelta({width, height});
    // The horizontal position is that of the panel's middle. On a sheet 1200 wide it stays between
    // 10 + 112 = 122 and 1200 - 122 = 1078.
    Rect().SetAnchoredPosition({within(place.x, margin + width / 2, sheet.x - width / 2 - margin),
                                within(place.y + tipHeight, margin, sheet.y - height - margin)});
    // Shifts the tip back by as much as the panel was moved inwards. For a target at 100, the
    // panel stands at 122 and the tip at -22.
    tip->Rect().SetAnchoredPosition({place.x - Rect().AnchoredPosition().x, 0});

    // Dragging blocks, panning and zooming leave the panel open, as does the mere end of an
    // interaction, when `next` is null. Anything else closes it.
    changes.push_back(InteractionLifespan::OnLifespanChanged().Connect([this](auto, InteractionLifespan* next) {
        if (next && !dynamic_cast<BlockDragInteraction*>(next) && !dynamic_cast<PanningInteraction*>(next) &&
            !dynamic_cast<ZoomInteraction*>(next))
            ClosePreview(true, false);
    }));
    changes.push_back(CanvasHandler::Instance->OnProjectChanged().Connect([this](auto, auto) { CloseDropZone(); }));
    UpdateThumbnail();
    // The middle is measured only after the animation, because the panel is still scaled and
    // shifted during it. The event gets it as a fraction of the screen size.
    Show(0, 1, [this, screen] {
        auto corners = Rect().WorldCorners();
        auto middle = CameraManager::Instance->WorldToScreenPoint(Lerp(corners[0], corners[2], 0.5f));
        OnModelBlockDropZoneOpened(middle / screen);
    });
}

// It comes from below.
void CompositeBlockDropZone::Show(float from, float to, std::function<void()> onComplete) {
    // Opening runs from 0 to 1 and closing from 1 to 0 with the same function. At 0.25, the panel
    // has a quarter of its size and is 30 units below its place.
    auto show = [this, open = Rect().AnchoredPosition()](float progress) {
        GetObject().Get<Group>().SetAlpha(progress);
        Rect().SetLocalScale(progress);
        Rect().SetAnchoredPosition(open - Vector2{0, 40 * (1 - progress)});
    };
    // Applied at once, so that the panel does not appear at full size before the animation begins.
    show(from);
    animation.OverSeconds(0.2f).Start(from, to, show, std::move(onComplete));
}

void CompositeBlockDropZone::UpdateThumbnail() {
    auto& view = Handler().CompositeBlockDefinition->canvas.viewState;
    ThumbnailGenerator::Instance->GenerateThumbnail({.CullingMask = 1u << LayerManager::CompositePreviewLayer,
                                                     .CameraWorldPosition = view.position,
                                                     .Zoom = view.scale},
                                                    [self = Ref(this)](const SpritePtr& picture) {
                                                        // The picture can arrive after the panel is gone. If
                                                        // there is no picture, the previous one stays.
                                                        if (!self || !picture)
                                                            return;
                                                        self->thumbnail->SetSprite(picture);
                                                        self->thumbnail->SetAlpha(1);
                                                    });
}

bool CompositeBlockDropZone::WillAccept(const Blocks& blocks) {
    return Handler().WillAccept(blocks);
}

void CompositeBlockDropZone::HandleDrop(const Blocks& blocks, Pointer& pointer) {
    CanvasLinks::Current().InterruptStrip(blocks);
    // Collected before the handler receives the blocks, because the event is raised only
    // afterwards.
    std::vector<std::string> names;
    for (auto& block : blocks)
        names.push_back(block->Name());
    auto& picture = thumbnail->Rect();
    // Converts the pointer's position to a fraction of the picture, counted from its lower left
    // corner. With a pivot of 0.5, a point 50 units right of the middle of a picture 200 wide
    // gives 0.25 + 0.5 = 0.75.
    auto place = picture.FromWorld(CameraManager::Instance->ScreenToWorldPoint(pointer.position)) / picture.Size();
    if (!Handler().HandleDrop(blocks, place + picture.Pivot()))
        return;
    UpdateThumbnail();
    QBEBridge::Instance->BlockHandling->OnBlocksDroppedInModelBlockDropZone(names);
}

void CompositeBlockDropZone::PointerClick(Pointer&) {
    bool isOpen = Instance == this; // it may be on its way out
    if (isOpen && !beganDrag && !isMaximizing &&
        !dynamic_cast<BlockDragInteraction*>(InteractionLifespan::CurrentInteraction()))
        Maximize();
}

// Over the whole canvas, where it turns white while the block is opened below it.
void CompositeBlockDropZone::Maximize() {
    // `whiteFrom` is 1 - 0.1 / 0.69, about 0.855. The white layer stays invisible up to that
    // progress and is opaque at 1. The tip is already gone at 0.5.
    constexpr float seconds = 0.69f, whiteFrom = 1 - inWhite / seconds;
    isMaximizing = true;
    // The lock covers 0.59 seconds of growing and 0.1 seconds of fading.
    Common::InteractionLocker::Instance->LockInteraction(this, seconds);
    auto grow = [this, place = Rect().AnchoredPosition(), size = Rect().Size(),
                 sheet = GetObject().Parent()->Rect().Size(), tipX = tip->Rect().AnchoredPosition().x](float progress) {
        Rect().SetSizeDelta(Lerp(size, sheet, progress));
        Rect().SetAnchoredPosition(Lerp(place, {sheet.x / 2, 0}, progress));
        // Keeps the tip at its place on the sheet while the panel moves beneath it.
        tip->Rect().SetAnchoredPosition({place.x + tipX - Rect().AnchoredPosition().x, 0});
        tip->SetAlpha(std::max(0.0f, 1 - 2 * progress));
        white->SetAlpha(std::max(0.0f, (progress - whiteFrom) / (1 - whiteFrom)));
    };
    animation.OverSeconds(seconds - inWhite).Start(0, 1, grow, [this] {
        // Happens under the opaque white. If opening throws, the steps below still run, and
        // `Uncover` then removes the sheet.
        Guard("a user-made block", [] { Handler().OpenCompositeBlockForEditing(); });
        panel->Destroy();
        thumbnail->GetObject().Destroy();
        // Must follow the opening, because `End` clears the handler that holds the block.
        End(false);
        StartRoutine(Uncover(this));
    });
}

Routine CompositeBlockDropZone::Uncover(CompositeBlockDropZone* self) {
    auto isOpen = [] { return !CanvasContent::Current().EditedBlockId().empty(); };
    // The canvas changes when the old one is saved, if it does.
    Until ready{[=, latest = Time().Time() + 1] { return isOpen() || Time().Time() > latest; }};
    // Goes on after about one second at the latest, even if the block has not opened.
    co_await ready;
    auto fade = [self](float alpha) { self->white->SetAlpha(alpha); };
    self->animation.OverSeconds(inWhite).Start(1, 0, fade, [self, isOpen] {
        auto& sheet = *self->GetObject().Parent();
        // If the block did not open, the sheet goes as a whole. Otherwise only the panel goes,
        // because the border needs the sheet.
        if (!isOpen())
            return sheet.Destroy();
        Instantiate(BorderTemplate, sheet);
        self->GetObject().Destroy();
    });
}

void CompositeBlockDropZone::ClosePreview(bool animate, bool forceClose) {
    if (isMaximizing && !forceClose)
        return;
    // Runs before the animation, so the opener is informed at once and another panel can open
    // while this one fades.
    End(forceClose);
    auto remove = [this] {
        animation.Stop();
        GetObject().Parent()->Destroy();
    };
    if (animate)
        Show(1, 0, remove);
    else
        remove();
}

void CompositeBlockDropZone::End(bool forceClose) {
    // Lets the rest run only once per panel, for example when a forced close follows `Maximize`.
    if (Instance != this)
        return;
    // Reset before the callbacks, so that one of them can open a new panel without closing this
    // one again.
    Instance.Reset();
    changes.clear();
    // Read before `Clear` resets the handler.
    bool dropRecorded = Handler().DropRecorded;
    Handler().Clear();
    if (onDialogClosed)
        Guard("whoever opened a panel", [&] { onDialogClosed(dropRecorded, forceClose); });
    OnModelBlockDropZoneClosed();
}

} // namespace Programming
