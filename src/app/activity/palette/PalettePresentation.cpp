/*
 * Shows the tray of blocks at the bottom of the screen and the group tabs above it. A tap on a tab
 * selects it at once and raises OnGroupToggleClicked, after which PaletteControl calls Fill with
 * the blocks of that group. Fill places the blocks from left to right and connects each one to
 * listeners that tell apart scrolling, pulling a block out and tapping. ScrollTo and Reveal read
 * the positions that Fill has set, so they must come after it. Fill, ScrollTo and the finger all
 * move the same container.
 */
#include "PalettePresentation.h"

#include "app/blocks/ColorConstants.h"
#include "engine/core/Clock.h"
#include "engine/core/EnumText.h"
#include "qbe/bridge/BlockHandling.h"
#include "qbe/snap/SnapSystemFacade.h"

namespace Kinetra {

using namespace Engine;
using namespace Programming;
using namespace Common::Kit;
using Common::PlatformUtil;

namespace {

constexpr float tabGap = 8;

float TabHeight() {
    return PlatformUtil::IsPhone() ? 44 : 56;
}

// The number of the group is the index, so the names must stay in the order of PaletteGroup. They
// are also part of the sprite paths and text keys, such as "blocks/tabs/Flow-1.svg" and
// "kinetra/BlocksFlow".
const char* NameOf(PaletteGroup group) {
    constexpr const char* names[]{"Flow", "Motor", "Sensor", "SoundLight", "Math", "Composite", "Widgets"};
    return names[int(group)];
}

Color ColorOf(PaletteGroup group) {
    using namespace ColorConstants;
    constexpr const ColorPair* colors[]{&FlowBlockColors, &MotorBlockColors,     &SensorBlockColors, &SoundBlockColors,
                                        &MathBlockColors, &CompositeBlockColors, &WidgetBlockColors};
    return ToColor(colors[int(group)]->Primary);
}

} // namespace

float PaletteHeight() {
    return PlatformUtil::IsPhone() ? 134 : 150;
}

// The sound plays once per drop, however many blocks are dropped. Blocks without a view are
// skipped.
void DeleteDropZone::HandleDrop(const Blocks& blocks, Pointer&) {
    SnapSystemConfiguration::Current().SnapSoundRepo->PlaySound("Delete");
    for (auto& block : blocks)
        if (block->View)
            block->View->DeleteBlock();
}

// Needs `group` to be set, because the color and the sprite depend on it. A tab that is switched
// on plays its icon animation from frame 1, while one that is switched off shows the last frame at
// once.
void GroupToggle::SetOn(bool on) {
    isOn = on;
    tint.OverSeconds(0.15f).Start(this, face->GetColor(), on ? ColorOf(group) : Paper,
                                  [this](Color now) { face->SetColor(now); });
    face->Rect().SetOffsetMax({0, on ? 6.0f : 0.0f});
    // A negative value means that no animation runs, so Update does nothing more.
    began = on ? Time().Time() : -1;
    ShowFrame(on ? 1 : frameCount);
}

void GroupToggle::Update() {
    Button::Update();
    if (began < 0)
        return;
    // The frame follows from the elapsed time, not from the number of updates. At 20 frames per
    // second, 0.12 seconds give 1 + 2 = frame 3. A slow update can jump past the last frame, hence
    // the limit below.
    int frame = 1 + int((Time().Time() - began) * framesPerSecond);
    if (frame >= frameCount)
        began = -1;
    ShowFrame(std::min(frame, frameCount));
}

void GroupToggle::ShowFrame(int number) {
    icon->SetSprite(LoadSprite("blocks/tabs/" + std::string(NameOf(group)) + "-" + std::to_string(number) + ".svg"));
}

void GroupToggleTooltip::MoveTo(Vector2 place) {
    way.OverSeconds(0.15f).EvaluatedBy(Tweening::Easings::CircInOut());
    way.Start(this, Rect().AnchoredPosition(), place, [this](Vector2 now) { Rect().SetAnchoredPosition(now); });
}

// Shows `name` in a tooltip that rises from the upper edge of the tab. If the tooltip is still visible above another
// tab, it moves from that tab to this one. After a moment, the tooltip rises further and fades out.
void GroupToggleTooltip::UpdateTooltip(const std::string& name, const Object& tab) {
    constexpr float above = 16, end = 25;
    auto& screen = GetObject().Parent()->Rect();
    // Converts the tab's corner to a distance from the lower left corner of the parent, because
    // the tooltip is anchored there.
    Vector2 place = screen.FromWorld(tab.Rect().WorldCorners()[1]) - screen.LocalArea().Min();
    if (!GetObject().IsActiveSelf())
        Rect().SetAnchoredPosition(place);
    GetObject().SetActive(true);
    text->SetText(name);
    MoveTo(place + Vector2(0, above));
    // Fades in from the current alpha, so that a tooltip that is still visible doesn't flicker
    // when another tab is tapped.
    auto& group = GetObject().Get<Group>();
    fade.OverSeconds(0.15f).Start(this, group.Alpha(), 1, [&group](float alpha) { group.SetAlpha(alpha); });
    wait.OverSeconds(1.2f).Wait(this, [this, &group, place] {
        MoveTo(place + Vector2(0, end));
        fade.Start(
            this, 1, 0, [&group](float alpha) { group.SetAlpha(alpha); }, [this] { GetObject().SetActive(false); });
    });
}

static Node GroupToggleTemplate(GroupToggle& toggle) {
    float iconSize = PlatformUtil::IsPhone() ? 32 : 36;
    return {
        "Tab", Sized(72, TabHeight()),
        // The face extends below the tab, where the palette covers it. So only its upper corners look round.
        Node{"Face", Stretched({0, -20, 0, 0}), Piece(16, Paper) >> toggle.face},
        Node{"Icon", Sized(iconSize, iconSize), Image({.keepsAspect = true, .receivesPointer = false}) >> toggle.icon}};
}

// Appends to the existing tabs, so it should run only once. An empty list leaves the palette
// without tabs.
void PalettePresentation::ShowGroups(const std::vector<PaletteGroup>& groups) {
    createCompositeBlockButton->GetObject().SetActive(false);
    for (auto group : groups) {
        auto& toggle = Instantiate(GroupToggleTemplate, *groupToggleContainer);
        toggle.group = group;
        toggle.SetOn(false);
        toggle.Clicked.Add(this, [this, &toggle] {
            // A tap on the chosen tab must not refill the palette, which would scroll it back to
            // the start.
            if (toggle.IsOn())
                return;
            ChooseGroup(toggle.group);
            tooltip->UpdateTooltip(TextOf(std::string("kinetra/Blocks") + NameOf(toggle.group)), toggle.GetObject());
            OnGroupToggleClicked(toggle.group);
        });
        toggles.emplace_back(toggle);
    }
}

void PalettePresentation::ChooseGroup(PaletteGroup chosen) {
    for (auto& toggle : toggles)
        if (bool on = toggle->group == chosen; on != toggle->IsOn())
            toggle->SetOn(on);
}

void PalettePresentation::Fill(const std::vector<PaletteCell>& cells, bool withCreateButton) {
    auto& button = createCompositeBlockButton->GetObject();
    // Counts down so that destroying a child can't shift the ones still to be visited. The create
    // button stays, since it is reused.
    for (std::size_t i = paletteContainer->ChildCount(); i-- > 0;)
        if (auto& child = paletteContainer->Child(i); &child != &button)
            child.Destroy();
    const float scale = PlatformUtil::IsPhone() ? 0.6f : 0.7f;
    float x = PlatformUtil::ScreenMargin();
    button.SetActive(withCreateButton);
    if (withCreateButton) {
        button.Rect().SetAnchoredPosition({x, 0});
        x += button.Rect().Size().x + 20;
    }
    for (auto& cell : cells) {
        // An unknown block is logged and skipped.
        auto block = BlockHandling::CreateDisplayBlock(cell.name, *paletteContainer);
        if (!block)
            continue;
        block->Rect().SetAnchors(Place::Left, Place::Left);
        block->Rect().SetPivot(Place::Left);
        block->Rect().SetLocalScale(scale);
        block->Rect().SetAnchoredPosition({x, 0});
        // Size() ignores the scale. On a phone, a block 100 wide takes up 100 * 0.6 + 24 = 84.
        x += block->Size().x * scale + 24;
        ListenTo(*block);
    }
    paletteContainer->Rect().SetSizeDelta({x, 0});
    // A scroll that still runs would move the strip away from the start again, and would then call
    // its onComplete for a block that is gone.
    scrollTweener.Stop();
    paletteContainer->Rect().SetAnchoredPosition({});
    paletteScrollView->StopMovement();
}

void PalettePresentation::ScrollTo(DisplayBlock& block, std::function<void()> onComplete) {
    auto& strip = paletteContainer->Rect();
    // `reach` must not be negative, even if the strip is narrower than the window, because
    // std::clamp needs ordered limits.
    float window = paletteScrollView->Rect().Width(), reach = std::max(0.0f, strip.Width() - window);
    float middle = block.Rect().AnchoredPosition().x + block.Size().x * block.Rect().LocalScale().x / 2;
    // Centers the block as far as the ends of the strip allow. The position is negative because
    // the strip moves left. With a window of 400 and a strip of 1000, a middle at 500 gives -300,
    // one at 100 gives 0 and one at 950 gives -600.
    float target = -std::clamp(middle - window / 2, 0.0f, reach);
    paletteScrollView->StopMovement();
    scrollTweener.OverSeconds(0.2f).EvaluatedBy(Tweening::Easings::CubicIn());
    scrollTweener.Start(
        this, strip.AnchoredPosition().x, target,
        [&strip](float x) {
            strip.SetAnchoredPosition({x, 0});
        },
        std::move(onComplete));
}

void PalettePresentation::Reveal(const std::string& name) {
    for (auto block : paletteContainer->FindAllInChildren<DisplayBlock>()) {
        float end = block->Rect().AnchoredPosition().x + block->Size().x * block->Rect().LocalScale().x;
        // Compares with the window as if the strip was at its start, which holds right after Fill.
        if (block->BlockDefinition()->TypeName() == name && end > paletteScrollView->Rect().Width())
            return ScrollTo(*block, [] {});
    }
}

void PalettePresentation::SetConsumed(const std::string& name, bool isConsumed) {
    for (auto block : paletteContainer->FindAllInChildren<DisplayBlock>())
        if (block->BlockDefinition()->TypeName() == name) {
            // Reuses the group that an earlier call may have added.
            auto group = block->GetObject().Find<Group>();
            (group ? *group : block->GetObject().Add<Group>()).SetAlpha(isConsumed ? 0.5f : 1);
        }
}

void PalettePresentation::ListenTo(DisplayBlock& block) {
    block.OnBeginDrag.Add(this, [this](Pointer& pointer) {
        // Comes first, because PaletteControl then closes the preview and stops a running
        // ScrollTo, which would work against the finger.
        OnDragBegan();
        paletteScrollView->PotentialDrag(pointer);
        paletteScrollView->BeginDrag(pointer);
    });
    // Checks on every move whether the finger pulls the block out, because the finger may first have moved sideways.
    // Afterwards, the new block gets the events of this finger. Other fingers still drag the palette.
    block.OnDrag.Add(this, [this, dragged = Ref(block)](Pointer& pointer) {
        // OnDisplayBlockDragged also returns false if the block is used up. The finger then simply
        // goes on scrolling.
        if (IsPulledOut(pointer) && OnDisplayBlockDragged(pointer, *dragged))
            paletteScrollView->EndDrag(pointer);
        else
            paletteScrollView->Drag(pointer);
    });
    block.OnEndDrag.Add(this, [this](Pointer& pointer) { paletteScrollView->EndDrag(pointer); });
    block.OnPointerClick.Add(this, [this, clicked = Ref(block)] {
        if (dynamic_cast<ICompositeBlockDefinition*>(clicked->BlockDefinition().get()))
            OnCompositeBlockClicked(*clicked);
    });
}

// Measures from where the finger went down, in local units instead of pixels. The way must lead up
// by at least the threshold and at least as far as sideways. With a threshold of 20, (10, 25)
// pulls the block out, but (40, 25) scrolls.
bool PalettePresentation::IsPulledOut(const Pointer& pointer) const {
    Vector2 way = PixelsToLocal(GetObject(), pointer.position) - PixelsToLocal(GetObject(), pointer.pressPosition);
    return way.y >= DragThreshold && way.y >= std::abs(way.x);
}

// The order of the nodes matters: the tray covers the lower ends of the tabs, and the tooltip lies
// above both. Tabs and tray each have a DeleteDropZone, so blocks dropped on either are deleted.
Node PaletteTemplate(PalettePresentation& view) {
    return {
        "Palette", Stretched(),
        Node{"Tabs", Anchored(Place::BottomLeft, 0, TabHeight(), PlatformUtil::ScreenMargin() + 4, PaletteHeight()),
             Row({.spacing = tabGap, .controlWidth = false, .controlHeight = false}), SizeFitter({.width = true}),
             DeleteDropZone()} >>
            view.groupToggleContainer,
        Node{"Tray", Docked(Place::Bottom, PaletteHeight()), Image({.color = Tray}), DeleteDropZone(), ClipRectangle(),
             ScrollView({.vertical = false}) >> view.paletteScrollView,
             Node{"Blocks", Docked(Place::Left, 0),
                  Pressable<SinkingButton>("New block", Anchored(Place::Left, 88, PlatformUtil::IsPhone() ? 90 : 100),
                                           20, 6, OnMat, Icon("ui/icons/add.svg", 48, Ink)) >>
                      view.createCompositeBlockButton} >>
                 view.paletteContainer},
        Node{"Tooltip", Anchored(Place::BottomLeft, 0, 40, 0, 0), Hidden, Group(), Piece(12, Ink),
             Row({.padding = {16, 8, 16, 8}}), SizeFitter({.width = true}), GroupToggleTooltip() >> view.tooltip,
             Words(view.tooltip->text, Sentence(Place::Center), Paper)}};
}

} // namespace Kinetra
