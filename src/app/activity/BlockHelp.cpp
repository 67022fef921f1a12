/*
 * Shows a small menu at the point where a block was pressed, and a shelf that explains the block.
 * The menu remembers the block name that it was opened with. A tap on its help button closes the
 * menu and sends the name as a BlockHelpRequestedEventArgs, which BehaviourBuildingControl answers
 * by calling ShowHelpForBlock. The shelf then looks up a title and a description, with fallbacks
 * for blocks that have no text of their own. Menu and shelf each push a way back when they open,
 * and closing them has to pop it again.
 */
#include "BlockHelp.h"

#include "app/dialogs/ShelfPresentation.h"
#include "foundation/logging/LogFactory.h"
#include "foundation/ui/input/InteractionLocker.h"
#include "foundation/util/LocalizedTexts.h"
#include "qbe/project/CanvasHandler.h"

namespace Kinetra {

using namespace Engine;
using namespace Programming;
using namespace Common::Kit;

static Logging::ILog& log = Logging::LogFactory::Create("Kinetra.BlockHelp");

class BlockContextMenuPresentation final : public Presentation {
public:
    static constexpr float ItemSize = 80, ItemDistance = 96, OverlayAlpha = 0.3f;

    Ref<Button> fullscreenOverlayButton, blockHelpButton;
    Ref<Image> fullscreenOverlay;
    Ref<Object> contextMenuParent;

    // Opens the menu above the finger, or below it near the upper edge of the screen.
    void ShowAt(Vector2 pixels) {
        auto& place = *contextMenuParent;
        ShowImmediate(); // needed first, because a hidden menu has no size
        Vector2 size = Rect().Size(), point = PixelsFromMiddle(GetObject(), pixels);
        // Keeps the whole button on the screen, with a margin of 12. In a view that is 1024 wide,
        // the point can be at most 512 - 40 - 12 = 460 from the middle.
        float side = size.x / 2 - ItemSize / 2 - 12;
        point.x = std::clamp(point.x, -side, side);
        // The button goes below the finger if its upper edge would leave the view. With a height
        // of 768, this happens when the point is more than 384 - 96 - 40 = 248 above the middle.
        itemPlace = {0, point.y + ItemDistance + ItemSize / 2 > size.y / 2 ? -ItemDistance : ItemDistance};
        place.Rect().SetAnchoredPosition(point);
        Show({});
    }
    void Show(std::function<void()> onComplete) override {
        Presentation::Show({});
        Animate(true, std::move(onComplete));
    }
    void Hide(std::function<void()> onComplete) override {
        // The view stays active until the fade has ended, because hiding it at once would cut off
        // the animation.
        Animate(false, [this, onComplete = std::move(onComplete)] { Presentation::Hide(onComplete); });
    }
    void HideImmediate() override {
        fade.Stop();
        expansion.Stop();
        // The lock is otherwise released at the end of the fade, which has just been stopped.
        Unlock();
        Presentation::HideImmediate();
    }

private:
    void Animate(bool in, std::function<void()> onComplete) {
        // Locks input while the menu fades in or out. Otherwise a second tap could press the button by accident.
        if (auto locker = Common::InteractionLocker::Instance)
            locker->LockInteraction(this, 10);
        fade.OverSeconds(in ? 0.2f : 0.25f);
        fade.Start(
            this, in ? 0.0f : 1.0f, in ? 1.0f : 0.0f,
            [this](float alpha) {
                fullscreenOverlay->SetColor(Ink.WithAlpha(OverlayAlpha * alpha));
                contextMenuParent->Get<Group>().SetAlpha(alpha);
            },
            [this, onComplete = std::move(onComplete)] {
                Unlock();
                if (onComplete)
                    onComplete();
            });
        // When the menu opens, this movement outlasts the fade by 0.3 seconds, so the button can
        // already be tapped while it settles.
        expansion.OverSeconds(in ? 0.5f : 0.25f)
            .EvaluatedBy(in ? Tweening::Easings::BackOut() : Tweening::Easings::CircOut());
        // The button moves along the line from the pressed point to its place, from 0.4 * 96 =
        // 38.4 units away to the full 96, and back when the menu closes.
        expansion.Start(this, in ? 0.4f : 1.0f, in ? 1.0f : 0.4f,
                        [this](float share) { blockHelpButton->Rect().SetAnchoredPosition(itemPlace * share); });
    }
    void Unlock() {
        if (auto locker = Common::InteractionLocker::Instance)
            locker->UnlockInteraction(this);
    }

    // Offset of the button from the pressed point. ShowAt sets it before the animation starts, and
    // hiding uses it again.
    Vector2 itemPlace;
    Tweening::FloatTweener fade, expansion;
};

static Node BlockContextMenuTemplate(BlockContextMenuPresentation& view) {
    constexpr float size = BlockContextMenuPresentation::ItemSize;
    return {"Block menu", Stretched(), OnScreen(Layer::Dialog),
            Node{"Behind", Stretched(), Image({.color = Nothing}) >> view.fullscreenOverlay,
                 Button() >> view.fullscreenOverlayButton},
            Node{"Items", Sized(0, 0), Group(),
                 DiscButton("ui/icons/help.svg", size, view.blockHelpButton, Sized(size, size), OnMat)} >>
                view.contextMenuParent};
}

void BlockContextMenuControl::Start() {
    View().fullscreenOverlayButton->Clicked.Add(this, [this] { HideContextMenu(); });
    View().blockHelpButton->Clicked.Add(this, [this] {
        // Closing comes first, so that the menu has popped its way back before the help shelf
        // pushes its own.
        HideContextMenu();
        Tell(BlockHelpRequestedEventArgs(blockName));
    });
}

void BlockContextMenuControl::ShowContextMenu(std::string newBlockName, Vector2 pixels) {
    blockName = std::move(newBlockName);
    View().ShowAt(pixels);
    PushWayBack([this] { HideContextMenu(); });
}

void BlockContextMenuControl::HideContextMenu() {
    // A hidden menu has no way back on the stack, so popping here could remove that of another
    // view.
    if (!View().IsActive())
        return;
    PopWayBack();
    View().Hide({});
}

void BlockContextMenuControl::Disposing() {
    // Skips the fade and releases the input lock, even if the menu is disposed in the middle of an
    // animation.
    View().HideImmediate();
}

class BlockHelpPresentation final : public ShelfPresentation {
public:
    Ref<Text> blockNameHeader, blockDescriptionText;
    Ref<ScrollView> scroll;
};

static Node BlockHelpTemplate(BlockHelpPresentation& view) {
    return Shelf("Block help", view, ShelfTitle(view.blockNameHeader),
                 Scrolling(view.scroll, {}, Words(view.blockDescriptionText, Sentence())));
}

std::string BlockTitle(const std::string& blockName) {
    // Custom blocks have no name. Their title is the number on their icon.
    if (auto project = CanvasHandler::Instance ? CanvasHandler::Instance->CurrentProject() : nullptr)
        for (auto& block : project->Project().compositeBlockDefinitions)
            if (block->typeName == blockName)
                return std::to_string(block->order);
    if (auto title = Common::ILocalizedTextProvider::Current().FindText(blockName + ".Title"))
        return *title;
    // Derives a title from the type name: "/FreePlay/Sounds/1100-TrainHorns" becomes "Train Horns", "Parameter-2-Float"
    // becomes "Parameter".
    std::string name = blockName.substr(blockName.rfind('/') + 1);
    name.erase(0, name.find_first_not_of("0123456789-"));
    // The minimum is needed because erase throws if it gets npos, which find returns for a name
    // without a hyphen.
    name.erase(std::min(name.find('-'), name.size()));
    std::string title;
    for (char letter : name) {
        if (letter >= 'A' && letter <= 'Z' && !title.empty())
            title += ' ';
        title += letter;
    }
    return title;
}

static std::string GetLocalizedBlockDescription(const std::string& blockName) {
    std::string key = blockName;
    // All parameter blocks share one description, and so do all custom blocks, whose type names
    // are GUIDs.
    if (StripParameterBlockDefinition::OwnsTypeName(key) || ParameterDataBlockDefinition::OwnsTypeName(key))
        key = "Parameter";
    else if (Common::Guid::Parse(key))
        key = "OwnBlock";
    if (auto text = Common::ILocalizedTextProvider::Current().FindText(key); text && !text->empty())
        return *text;
    log.Warn("Couldn't find any localized text for block type: ", blockName);
    return Common::Kit::TextOf("kinetra/NoDescription");
}

void BlockHelpControl::Start() {
    View().CloseButtonClicked.Add(this, [this] {
        PopWayBack();
        View().Hide({});
    });
}

void BlockHelpControl::ShowHelpForBlock(const std::string& blockName) {
    // Going back raises the same event as the close button, so both ways run the handler from
    // Start, which pops this entry.
    PushWayBack([this] { View().CloseButtonClicked(); });
    View().blockNameHeader->SetText(BlockTitle(blockName));
    View().blockDescriptionText->SetText(GetLocalizedBlockDescription(blockName));
    View().Show({});
}

void AddBlockHelp(AgentTable& agents) {
    agents.Add<BlockContextMenuControl>(BlockContextMenuTemplate, [] { return BlockContextMenuControl(); });
    agents.Add<BlockHelpControl>(BlockHelpTemplate, [] { return BlockHelpControl(); });
}

} // namespace Kinetra
