/*
 * Builds the view that surrounds the inside of a custom block while it is edited, and the panel
 * that changes the block's colors and type. When the handler reports that editing begins, the main
 * control stores the handle, fills the top bar and shows the view. The edit button opens the panel
 * as a child, whose choices travel back through callbacks into the handle and then into the top
 * bar. Leaving runs through the canvas: the controls only ask the handler to end, and the cleanup
 * and saving follow when the canvas reports that the main one is shown.
 */
#include "CompositeBlock.h"

#include "app/blocks/ColorConstants.h"
#include "app/dialogs/OptionRow.h"
#include "engine/services/Screen.h"
#include "palette/PalettePresentation.h"
#include "qbe/bridge/QBEBridge.h"
#include "qbe/canvas/Interactions.h"

namespace Kinetra {

using namespace Engine;
using namespace Programming;
using namespace Common::Kit;

namespace {

// Ties a block type to its text and icon. The text key also identifies the option in the editor's
// row of types.
struct TypeRow {
    BlockType type;
    const char* nameKey;
    const char* icon;
};
constexpr TypeRow types[]{{BlockType::Instruction, "kinetra/Instruction", "ui/icons/type-instruction.svg"},
                          {BlockType::Trigger, "kinetra/Trigger", "ui/icons/type-trigger.svg"},
                          {BlockType::Reporter, "kinetra/Reporter", "ui/icons/type-reporter.svg"}};

// Falls back to the first row, the instruction, for a type that the table lacks. The result refers
// to the static table, so callers may keep it.
const TypeRow& RowOf(BlockType type) {
    auto row = std::ranges::find(types, type, &TypeRow::type);
    return row == std::end(types) ? types[0] : *row;
}

// Draws the name twice: in Ink, and in Paper inside the hidden layer that is handed over as the
// mark of the chosen state.
OptionNode TypeOption(const TypeRow& row) {
    constexpr float size = 120;
    auto words = [&row](Color color) {
        auto style = Sentence(Place::Center);
        style.bold = true;
        return Node{"Name", Docked(Place::Bottom, 52), Text(Common::Kit::TextOf(row.nameKey), style, color)};
    };
    Ref<Graphic> background, frame, sign;
    Ref<Object> mark;
    // The ground is inset by 3 and its corner radius is 17 = 20 - 3, so the frame behind it shows
    // as an even edge around the curves too.
    auto option =
        Pressable<PickableOption>("Option", Sized(size, size), 20, 0, {Nothing, Nothing, Nothing},
                                  Node{"Frame", Stretched(), Piece(20, Edge) >> frame},
                                  Node{"Ground", Stretched({3, 3, 3, 3}), Piece(17, Paper) >> background},
                                  Node{"Icon", Anchored(Place::Top, 48, 48, 0, 22),
                                       Image({.sprite = row.icon, .color = SoftInk, .keepsAspect = true}) >> sign},
                                  words(Ink), Node{"Chosen", Stretched(), Hidden, words(Paper)} >> mark);
    option.Add(LayoutElement({.minimumWidth = size, .minimumHeight = size}));
    // The references are filled while the option above is built, so they can only be handed to its
    // view afterwards.
    option.view.background = background;
    option.view.frame = frame;
    option.view.sign = sign;
    option.view.mark = mark;
    option.view.ink = SoftInk;
    option.view.chosenInk = Paper;
    return option;
}

Node CompositeBlockEditorTemplate(CompositeBlockEditorPresentation& view) {
    return ShelfList("Own block", view, view.scrollView, 0,
                     Node{"Categories", Column({.spacing = 28, .expandWidth = true})} >> view.categoriesParent);
}

} // namespace

// The frame has no bottom side: it is open towards the palette, whose height is left free below
// it.
Node OwnBlockBorder(Ref<ViewBorderAnimator>& animator) {
    // The frame is a quarter darker than the background of the canvas.
    constexpr Color frame{OwnBlockMat.r * 0.75f, OwnBlockMat.g * 0.75f, OwnBlockMat.b * 0.75f, 1};
    // The side strips begin 36 below the top and the top strip ends 36 before each side. This
    // leaves a square at both upper corners for the rounded pictures.
    constexpr float width = 8, corner = 36;
    auto side = [frame](Vector2 place, Margins margins) {
        return Node{"Side", Docked(place, width, margins), Image({.color = frame, .receivesPointer = false})};
    };
    auto round = [frame](Vector2 place, float mirrored) {
        return Node{"Corner", Anchored(place, corner, corner),
                    [mirrored](Object& object) {
                        // One picture serves both corners. Scaling by -1 flips it around its
                        // pivot, the left edge, so at the top right it extends leftwards from the
                        // corner and stays inside the frame. With a pivot in the middle, half of
                        // it would lie outside.
                        object.Rect().SetPivot(Place::TopLeft);
                        object.Rect().SetAnchoredPosition({});
                        object.Rect().SetLocalScale({mirrored, 1, 1});
                    },
                    Image({.sprite = "ui/frame-corner.svg", .color = frame, .receivesPointer = false})};
    };
    return {"Above the palette", Stretched({0, PaletteHeight(), 0, 0}),
            Node{"Border", Stretched({-40, -40, -40, -40}), Canvas(), ViewBorderAnimator() >> animator,
                 [](Object& border) { border.Get<ViewBorderAnimator>().canvas = border.Get<Canvas>(); },
                 side(Place::Left, {0, 0, 0, corner}), side(Place::Right, {0, 0, 0, corner}),
                 side(Place::Top, {corner, 0, corner, 0}), round(Place::TopLeft, 1), round(Place::TopRight, -1)}};
}

static constexpr float plateWidth = 192;

void CompositeBlockPresentation::Created() {
    PlacePlate();
    Screen::Current().Changed.Add(this, &CompositeBlockPresentation::PlacePlate);
}

// Places the button that shows the type and colors of the block. It lies between the open utility bar and the buttons
// on the right, or below these buttons if the screen is narrow.
void CompositeBlockPresentation::PlacePlate() {
    constexpr float bar = 552, hubs = 232;
    float margin = Common::PlatformUtil::ScreenMargin();
    // The plate fits in between if the screen is at least 552 + 192 + 232 = 976 units plus two
    // margins wide. With a margin of 20, that is 1016.
    bool isBetween = margin + bar + plateWidth <= ScreenUnits().x - hubs - margin;
    Vector2 corner = isBetween ? Place::TopLeft : Place::TopRight;
    auto& plate = editButton->Rect();
    // Anchors and pivot share one corner, so the offsets below run from that corner of the screen
    // to the same corner of the plate.
    plate.SetAnchors(corner, corner);
    plate.SetPivot(corner);
    plate.SetAnchoredPosition(isBetween ? Vector2{margin + bar, -20} : Vector2{8 - margin, -106});
}

// The two-colored disc is a whole disc in the right color, covered by a second whole disc that is
// clipped to the left 18 of its 36 units.
static Node CompositeBlockTemplate(CompositeBlockPresentation& view) {
    float margin = Common::PlatformUtil::ScreenMargin();
    return {
        "Own block", Stretched(), OwnBlockBorder(view.viewBorderAnimator),
        DiscButton("ui/icons/arrow-left.svg", 64, view.backButton, Anchored(Place::TopLeft, 64, 64, margin, 18), OnMat),
        Pressable<SinkingButton>(
            "Plate", Sized(plateWidth, 60), 30, 5, OnMat,
            Node{"Type", Anchored(Place::Left, 32, 32, 20), Image({.keepsAspect = true}) >> view.blockTypeIcon},
            Node{"Colors", Sized(36, 36), Piece(18, Paper) >> view.blockColorRight,
                 Node{"Left half", Docked(Place::Left, 18), ClipRectangle(),
                      Node{"Disc", Anchored(Place::Left, 36, 36), Piece(18, Paper) >> view.blockColorLeft}}},
            Icon("ui/icons/pencil.svg", 28, Ink, Anchored(Place::Right, 28, 28, 24))) >>
            view.editButton};
}

void CompositeBlockEditorControl::Start() {
    View().CloseButtonClicked.Add(this, [this] { Close(); });
    PushWayBack([this] { Close(); });
    Tell(NavigationTrackingEventArgs("composite_block_editor"));

    // Moves the row into a new category with a header. The returned reference stays usable,
    // because callers add the options only afterwards.
    auto addRow = [this](const char* header, Built<OptionRow> row) -> OptionRow& {
        auto& category = Instantiate(EditorCategoryTemplate, *View().categoriesParent);
        category.SetHeader(Common::Kit::TextOf(header));
        category.GetOptionsParent().AddChild(row.Take());
        return row.view;
    };
    auto& colors = addRow("kinetra/Color", OptionStrip());
    auto keyOf = [](const ColorSet& set) { return set.primaryString + set.secondaryString; };
    // Offers each pair of colors only once, even if it has two names: `Add` ignores a key that the row already
    // contains.
    for (auto& [name, set] : ColorConstants::ColorSets())
        colors.Add(keyOf(set), ColorOption(set.Primary(), set.Secondary()),
                   [this, name = std::string(name)] { options.SetColor(name); });
    // Chooses by the colors and not by the name. A block whose color name was skipped as a
    // duplicate still gets its pair marked.
    colors.Choose(keyOf(ColorConstants::GetColorSetFromName(options.ColorName)));
    if (!options.IsBlockTypeEditingAllowed)
        return;
    Node typeRow{"Types", Row({.spacing = 12})};
    auto& row = typeRow.Get().Add<OptionRow>();
    auto& choices = addRow("kinetra/CodingBlockTypesTitle", {std::move(typeRow), row});
    // The callbacks keep a reference to the entry, which is valid because the table is static.
    for (auto& type : types)
        choices.Add(type.nameKey, TypeOption(type), [this, &type] { options.SetBlockType(type.type); });
    choices.Choose(RowOf(options.BlockType).nameKey);
}

// Calls `onComplete` before returning, without waiting for the border. The base class gets an
// empty callback, so that completion is reported only here.
void CompositeBlockPresentation::Show(std::function<void()> onComplete) {
    Presentation::Show({});
    viewBorderAnimator->AnimateIn(true);
    if (onComplete)
        onComplete();
}

void CompositeBlockPresentation::UpdateTopBar(const ColorSet& colors, BlockType blockType) {
    blockTypeIcon->SetSprite(LoadSprite(RowOf(blockType).icon));
    blockTypeIcon->SetColor(Ink);
    blockColorLeft->SetColor(colors.Primary());
    blockColorRight->SetColor(colors.Secondary());
}

void CompositeBlockControl::Start() {
    View().editButton->Clicked.Add(this, &CompositeBlockControl::OpenEditor);
    View().backButton->Clicked.Add(this, &CompositeBlockControl::EndEditing);
    programs->CompositeBlockEditingHandler->OnCompositeBlockEditingInitiated.Add(
        this, [this](const CompositeBlockEditingHandle& newHandle) {
            // Adds a way back only for the first block. If another block is opened from inside
            // this one, the handle is merely replaced, because the return to the main canvas
            // removes just one entry.
            if (!handle)
                PushWayBack([this] {
                    if (!EndCommentEditing())
                        EndEditing();
                });
            handle.emplace(newHandle);
            ShowBlock();
            View().Show({});
        });
    // Hides this view and saves the program when the main canvas is shown again.
    programs->OnCanvasChanged.Add(this, [this](const std::optional<std::string>& block) {
        // A missing or empty name stands for the main canvas. Without a handle there is nothing to
        // close.
        if (!handle || (block && !block->empty()))
            return;
        handle.reset();
        // The panel's callbacks use the handle, so the panel must not outlive it.
        if (editor)
            editor->Dispose();
        PopWayBack();
        View().HideImmediate();
        if (auto project = programs->ProjectHandler.ActiveProjectHandle())
            project->Save({.Force = true});
    });
}

// Needs a handle. Reads the values from it anew, so the top bar shows what the block really has
// after a change.
void CompositeBlockControl::ShowBlock() {
    View().UpdateTopBar(ColorConstants::GetColorSetFromName(handle->ColorName()), handle->BlockType());
}

void CompositeBlockControl::OpenEditor() {
    if (!handle || editor)
        return;
    // The panel gets copies of the current values. The callbacks look up the handle when they are
    // called, and write to it before the top bar is updated.
    CompositeBlockEditorOptions options{handle->ColorName(), handle->BlockType(), handle->IsBlockTypeEditingAllowed,
                                        [this](const std::string& name) {
                                            handle->SetColor(name);
                                            ShowBlock();
                                        },
                                        [this](BlockType type) {
                                            handle->SetBlockType(type);
                                            ShowBlock();
                                        }};
    editor = CreateChild<CompositeBlockEditorControl>({}, std::move(options));
}

bool EndCommentEditing() {
    // The cast also yields null if there is no interaction at all, so the result is false then
    // too. Other interactions are left running.
    if (!dynamic_cast<CommentEditInteraction*>(InteractionLifespan::CurrentInteraction()))
        return false;
    InteractionLifespan::SetInteraction(nullptr);
    return true;
}

// Leaves the handle and the view alone. The listener for `OnCanvasChanged` in `Start` clears them,
// so every way out of the block takes the same path.
void CompositeBlockControl::EndEditing() {
    programs->CompositeBlockEditingHandler->EndCompositeBlockEditing();
}

// The factory keeps a reference to `programs`, which must therefore outlive `agents`. The editor
// instead takes over the options passed to `CreateChild`.
void AddCompositeBlock(AgentTable& agents, QBEBridge& programs) {
    agents.Add<CompositeBlockEditorControl>(CompositeBlockEditorTemplate, [](CompositeBlockEditorOptions& options) {
        return CompositeBlockEditorControl(std::move(options));
    });
    agents.Add<CompositeBlockControl>(CompositeBlockTemplate, [&programs] { return CompositeBlockControl(programs); });
}

} // namespace Kinetra
