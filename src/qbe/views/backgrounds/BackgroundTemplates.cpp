#include "BackgroundTemplates.h"

#include "qbe/views/inputs/LiteralInput.h"

#include <stdexcept>

// README.md explains the names of the pieces. All sizes are in canvas units. If a piece does not stretch in one
// direction, its size in this direction is that of its picture. tools/look/pieces.py creates the pictures.

namespace Programming {

using namespace Engine;
using enum BlockSkinSpriteID;

namespace {

using Skin = BlockSkinSetting;

// Returns the placement of a whole background. It fills the block's view, and its pivot is the upper left corner.
Placement Whole() {
    auto placement = Stretched();
    placement.pivot = Place::TopLeft;
    return placement;
}

// Places a piece at the upper left corner of its parent, or at another corner.
Placement At(float x, float y, float width, float height, Vector2 corner = Place::TopLeft) {
    return Anchored(corner, width, height, x, y);
}

// Describes the row in the head of a block: its left end, the sockets, and its right end. The x positions of the
// sockets are measured from a point that lies `zero` to the right of the block's left edge.
struct RowLook {
    BlockSkinSpriteID left = InstructionLeftEndOpen, right = InstructionRightEndOpen;
    float zero = 15;
    float bodyRight = 0; // the distance between the right end and the edge of the block
    Margins more{};      // how far the right end extends beyond the row
};

Node HeadRow(BackgroundHandlerWithParameters& block, const RowLook& look, const Margins& margins = {}) {
    constexpr float leftEnd = 18;
    return {
        "Row",
        Stretched({look.zero, margins.bottom, 0, margins.top}),
        Node{"Left", Docked(Place::Left, look.zero + leftEnd, {-look.zero}), Skin(look.left) >> block.LeftImage},
        Node{"Parameters", Docked(Place::Left, leftEnd)} >> block.ParameterOrigin,
        Node{"Right", Stretched({leftEnd, -look.more.bottom, look.bodyRight - look.more.right, -look.more.top}),
             Skin(look.right) >> block.RightStretchImage},
    };
}

// The face of a block without lanes, where the app places the icon.
Node Face(BlockViewBackgroundHandler& block) {
    return Node{"Body", Stretched({0, 9, 16, 0})} >> block.BodyOverlay;
}

// The face of a block with lanes, where the app places the icon. Its height is fixed, so that the icon keeps its
// distance from the lower edge when the block grows.
Node HeadFace(BlockViewBackgroundHandler& block, float right) {
    return Node{"Body", Docked(Place::Bottom, 150, {0, 6.5f, right, 0})} >> block.BodyOverlay;
}

// An empty lane, which begins at `x` and is 154 high. Its picture extends 5 beyond the lane on all sides.
Node EmptyLane(Ref<Skin>& placeholder, float x, Vector2 corner = Place::BottomLeft) {
    return {
        "Lane",
        At(x + 5, -5, 0, 164, corner),
        Node{"Placeholder", Docked(Place::Left, 160, {-10}),
             Skin(IfElseInnerPlaceholder, BlockSkinType::Placeholder) >> placeholder},
    };
}

Node Plain(InstructionBackgroundHandler& block) {
    return {"Instruction", Whole(), HeadRow(block, {}), Face(block)};
}
Node StartTemplate(InstructionBackgroundHandler& block) {
    return {"Start", Whole(), HeadRow(block, {.left = InstructionLeftEndClosed, .zero = 62}), Face(block)};
}
Node EndTemplate(InstructionBackgroundHandler& block) {
    return {"End", Whole(), HeadRow(block, {.right = InstructionRightEndClosed, .bodyRight = 14}), Face(block)};
}
Node PillTemplate(InstructionBackgroundHandler& block) {
    return {
        "Pill", Whole(),
        HeadRow(block,
                {.left = InstructionLeftEndClosed, .right = InstructionRightEndClosed, .zero = 62, .bodyRight = 14}),
        Face(block)};
}

constexpr float RoofHeight = 24; // includes the gap between the roof and the lane

Node LoopTemplate(StretchableEnclosingInstructionBackgroundHandler& block) {
    constexpr float post = 64;
    return {
        "Loop",
        Whole(),
        Node{
            "Inner part",
            Stretched({164}),
            EmptyLane(block.emptyInnerPlaceholderImage, -14),
            Node{"Roof", Docked(Place::Top, RoofHeight, {0, 0, post, 0}), Skin(LoopTopRight)},
            Node{"Post", Docked(Place::Right, post), Skin(LoopInnerEnd)},
        } >> block.InnerPart,
        Node{
            "Left part",
            Docked(Place::Left, 164),
            HeadRow(block, {.left = LoopLeftEndOpen, .right = LoopInnerStart}),
            HeadFace(block, 16),
        } >> block.LeftPart,
    };
}

Node LoopForeverTemplate(LoopForeverInstructionBackgroundHandler& block) {
    constexpr float end = 88, bite = 72, height = 174;
    return {
        "Loop forever",
        Whole(),
        EmptyLane(block.emptyInnerPlaceholderImage, 50),
        Node{"Left", Docked(Place::Left, 64), Skin(LoopTopLeft) >> block.LeftImage},
        Node{
            "Right",
            Stretched({0, 0, 4, 0}),
            // The picture begins 5 further right, because the left piece already covers that part of the roof.
            Node{"Roof", At(0, 0, 0, RoofHeight, Place::TopRight),
                 Node{"Picture", Stretched({5}), Skin(LoopInnerTopRightForever)}} >>
                block.TopInnerRight,
            Node{"Post", Docked(Place::Right, 29, {0, height, 0, 0}), Skin(LoopForeverStretchingTop)} >>
                block.RightVerticalStretch,
            Node{"Bite", At(end, 0, bite, height, Place::BottomRight), Skin(LoopInnerRight) >> block.RightStretchImage},
            Node{"End", At(0, 0, end, height, Place::BottomRight), Skin(LoopRightEndClosed)} >> block.RightPart,
            Node{"Body", At(6, 6.5f, 154, 150, Place::BottomRight)} >> block.BodyOverlay,
        },
        Node{"Parameters", Docked(Place::Left, 18)} >> block.ParameterOrigin,
    };
}

Node ContextTemplate(ContextVariantInstructionBackgroundHandler& block) {
    // The head keeps its height (`middle`). The parts above and below it grow.
    constexpr float top = 20, middle = 152, edge = 19, post = 64;
    return {
        "Context",
        Whole(),
        // The track: a light area behind the blocks in the lane. Other pieces hide its ends, but a translucent copy of
        // the block would show them. The copy therefore leaves out pieces of the type `Placeholder`.
        Node{
            "Track",
            At(0, 1, 170, 190),
            Node{"Top", Docked(Place::Top, 167, {0, 0, 0, 4}),
                 Skin(ContextTrackTop, BlockSkinType::Placeholder) >> block.MiddleTopTrackStretch},
            Node{"Bottom", Docked(Place::Bottom, edge),
                 Skin(ContextTrackBottom, BlockSkinType::Placeholder) >> block.MiddleBottomTrackStretch},
        } >> block.ContextTrack,
        Node{
            "Inner part",
            Stretched({213}),
            EmptyLane(block.emptyInnerPlaceholderImage, -13),
            Node{
                "Above",
                Docked(Place::Bottom, edge, {1, 154}),
                Node{"Bar", Docked(Place::Top, edge, {-16, 0, post, 0}), Skin(ContextStretchTop)},
                Node{"Post", Docked(Place::Right, post), Skin(ContextRightTop)},
            } >> block.TopInner,
            Node{"Post", At(0, top, post, middle, Place::TopRight), Skin(ContextRightMiddle)},
            Node{
                "Below",
                Docked(Place::Top, edge, {1, 0, 0, 172}),
                Node{"Bar", Docked(Place::Bottom, edge, {-16, 0, post, 0}), Skin(ContextStretchBottom)},
                Node{"Post", Docked(Place::Right, post), Skin(ContextRightBottom)},
            } >> block.BottomInner,
        } >> block.InnerPart,
        Node{
            "Left part",
            Docked(Place::Left, 213),
            HeadRow(block, {.right = ContextLeftMiddle, .more = {0, -2, 1, 0}}, {.top = top}),
            Node{"Above", At(15, 154, 48, edge, Place::BottomRight), Skin(ContextLeftTop)} >> block.TopLeft,
            Node{"Below", At(15, 172, 48, edge, Place::TopRight), Skin(ContextLeftBottom)} >> block.BottomLeft,
            HeadFace(block, 65),
        } >> block.LeftPart,
    };
}

struct LaneLook {
    float left, right; // the widths of the parts beside the lane
    float laneBegin;   // distance from the right end of the head to the lane
    BlockSkinSpriteID leftSkin, simple, extendedStart, extendedEnd;
};

Node LaneTemplate(InnerLane& lane, const LaneLook& look) {
    return {
        "Lane",
        Stretched(),
        EmptyLane(lane.emptyInnerPlaceholder, look.laneBegin),
        Node{"Left", Docked(Place::Left, look.left), Skin(look.leftSkin) >> lane.LeftImage},
        Node{
            "Right",
            Docked(Place::Right, look.right),
            Node{"Simple", Docked(Place::Right, look.right), Skin(look.simple) >> lane.SimpleImage} >> lane.SimpleForm,
            Node{
                "Extended",
                Stretched(),
                Hidden,
                Node{"Bar", Docked(Place::Bottom, 76, {0, 39, look.right, 0}), Skin(look.extendedStart)},
                Node{"Post", Docked(Place::Right, look.right), Skin(look.extendedEnd) >> lane.ExtendedImage},
            } >> lane.ExtendedForm,
        } >> lane.RightEnd,
    };
}

Node HeadBesideLanes(LanesBackgroundHandler& block, BlockSkinSpriteID left) {
    return Node{
               "Left part",
               At(0, 0, 154, 154),
               HeadRow(block, {.left = left, .right = SwitchCaseLeftStart, .more = {0, 4, 0, 0}}),
               HeadFace(block, 6),
           } >>
           block.LeftPart;
}

Node PaletteSlots(LanesBackgroundHandler& block, BlockSkinSpriteID back, int count, float height) {
    Node slots{"Palette", At(154, 0, 104, 154), Hidden, Skin(back)};
    for (int i = 0; i < count; ++i)
        slots.Add(Node{"Slot", At(6, 14 + (height + 14) * static_cast<float>(i), 62, height),
                       Skin(IfElseEmptyInnerPalette, BlockSkinType::Placeholder)});
    return std::move(slots) >> block.PaletteInner;
}

Node IfElseTemplate(IfElseInstructionBackgroundHandler& block) {
    auto lane = [&](const LaneLook& look, Ref<Object>& icon) {
        auto view = std::make_unique<InnerLane>();
        block.lanes.emplace_back(*view);
        auto node = LaneTemplate(*view, look);
        node.Add(std::move(view));
        node.Add(Node{"Icon", At(8, 64, 28, 28, Place::BottomLeft)} >> icon);
        return node;
    };
    return {
        "If else",
        Whole(),
        HeadBesideLanes(block, IfElseLeftEndOpen),
        lane({54, 54, 40, IfElseInnerStartTop, IfElseSimpleRightEndOpen, IfElseExtendedRightEndOpen,
              IfElseInnerRightTop},
             block.TopInnerIconOverlay),
        lane({54, 54, 40, IfElseInnerStartBottom, IfElseSimpleRightBottom, IfElseExtendedRightBottom,
              IfElseInnerRightBottom},
             block.BottomInnerIconOverlays),
        PaletteSlots(block, IfElseInnerLeftPalette, 2, 50),
    };
}

Node SwitchCaseTemplate(SwitchCaseInstructionBackgroundHandler& block) {
    auto first = SwitchCaseLaneTemplate(), last = SwitchCaseLaneTemplate();
    block.lanes = {first.view, last.view};
    return {
        "Switch",
        Whole(),
        HeadBesideLanes(block, IfElseLeftEndOpen),
        Node{"Lanes", Stretched(), std::move(first), std::move(last)} >> block.laneParent,
        PaletteSlots(block, SwitchCasePaletteBack, 3, 32),
    };
}

Node RegularDataTemplate(RegularDataBlockBackgroundHandler& block) {
    return {
        "Value",
        Whole(),
        HeadRow(block, {.left = ReporterLeftEnd, .right = ReporterRightEnd, .zero = 8}),
        Node{"Knob", Anchored(Place::Top, 52, 14, 0, 0, Place::Bottom), Skin(ReporterNumKnob) >> block.OutputImage},
        Node{"Body", Docked(Place::Top, 78)} >> block.BodyOverlay,
    };
}

Node OperatorTemplate(OperatorBackgroundHandler& block) {
    constexpr float beam = 31, socket = 60;
    auto piece = [](const char* name, BlockSkinSpriteID id, Vector2 corner, float width, Ref<Skin>& field) {
        return Node{name, At(0, 0, width, beam, corner), Skin(id) >> field};
    };
    return {
        "Operator",
        Whole(),
        Node{
            "Canvas",
            Stretched(),
            Node{
                "Output",
                At(0, 0, 56, 85),
                Node{"Middle", Stretched({-2, 0, -2, 0}), Skin(BinaryOperatorCenter)} >> block.Middle,
                Node{"Knob", Anchored(Place::Top, 52, 14, 0, 0, Place::Bottom),
                     Skin(ReporterNumKnob) >> block.BlockOutput},
                Node{"Body", Anchored(Place::Top, 56, 72)} >> block.BodyOverlay,
            } >> block.Output,
            piece("Left end", BinaryOperatorLeftEnd, Place::TopLeft, 45, block.LeftEnd),
            piece("Left input", BinaryOperatorNumInput, Place::TopLeft, socket, block.LeftInput),
            piece("Left middle", BinaryOperatorStretch, Place::TopLeft, 43, block.LeftMiddleStretch),
            piece("Right middle", BinaryOperatorStretch, Place::TopRight, 43, block.RightMiddleStretch),
            piece("Right input", BinaryOperatorNumInput, Place::TopRight, socket, block.RightInput),
            piece("Right end", BinaryOperatorRightEnd, Place::TopRight, 45, block.RightEnd),
        } >> block.CanvasParts,
        Node{
            "Palette",
            At(0, 0, 249, 119),
            Hidden,
            Node{"Output", At(94, 6, 61, 99), Skin(BinaryOperatorValueOutputPalette) >> block.PaletteOutput},
            Node{"Left input", At(0, 20, 94, beam),
                 Skin(BinaryOperatorLeftValueInputPalette) >> block.PaletteLeftInput},
            Node{"Right input", At(155, 20, 94, beam),
                 Skin(BinaryOperatorRightValueInputPalette) >> block.PaletteRightInput},
            Node{"Left value", At(4, 37, 88, 78), Skin(LiteralPaletteLeftNumber) >> block.LiteralBlockLeft},
            Node{"Right value", At(157, 37, 88, 78), Skin(LiteralPaletteRightNumber) >> block.LiteralBlockRight},
        } >> block.PaletteParts,
    };
}

Node CommentTemplate(CommentBlockBackgroundHandler& block) {
    constexpr Color ink{0.11f, 0.17f, 0.2f};
    return {
        "Comment",
        Whole(),
        Image("blocks/comment.svg"),
        Node{"Eyelet", Anchored(Place::Top, 14, 14, 0, 9), Image("blocks/eyelet.svg")},
        Node{"Text", Anchored(Place::Top, 110, 30, 0, 30),
             Text("", {.size = 26, .align = Place::Top}, ink) >> block.Text},
        Node{"Body", Stretched({0, 7, 0, 0})} >> block.BodyOverlay,
    };
}

template <class Handler>
BuiltBackground Make(Template<Handler> make) {
    auto built = Build(make);
    auto& handler = built.view;
    return {built.Take(), handler};
}

} // namespace

Built<InstructionParameterBackgroundHandler> ParameterTemplate(bool isOfReporter) {
    auto socket = std::make_unique<InstructionParameterBackgroundHandler>();
    // The hole of a reporter's socket ends 2 above the lower edge of the picture, so the attach point is 2 above the
    // edge, too.
    Node node{
        "Parameter",
        Stretched(),
        Node{"Stretch", Docked(Place::Left, 12, {18}),
             Skin(isOfReporter ? ReporterCenterStretch : InstructionBottom) >> socket->LeftStretchImage},
        Node{"Socket", Docked(Place::Left, 60, {30}), Skin(ParameterNumInput) >> socket->ParameterImage,
             Node{"Attach point", Anchored(Place::Bottom, 0, 0, 0, isOfReporter ? 2.0f : 0)} >> socket->AttachPoint},
    };
    auto& view = node.Get().Add(std::move(socket));
    return {std::move(node), view};
}

Built<InnerLane> SwitchCaseLaneTemplate() {
    auto lane = std::make_unique<InnerLane>();
    auto node = LaneTemplate(*lane, {162, 164, 148, SwitchCaseLeftCenter, SwitchCaseRightCenter,
                                     SwitchCaseCenterExtendStart, SwitchCaseRightCenterExtendEnd});
    auto button = [](BlockSkinSpriteID id, Ref<Button>& field) {
        return Node{"Button", Anchored(Place::BottomRight, 64, 69, 59, 45), Skin(id, BlockSkinType::ButtonIcon),
                    Button() >> field};
    };
    lane->LeftImage->GetObject().AddChild(
        Node{"Number", Anchored(Place::BottomLeft, 106, 62, 18, 48), LiteralInput() >> lane->laneInputParameter}
            .Take());
    lane->LeftImage->GetObject().AddChild((Node{"Default", Anchored(Place::BottomLeft, 60, 24, 41, 69),
                                                Skin(SwitchDefaultIcon, BlockSkinType::ButtonIcon)} >>
                                           lane->DefaultIcon)
                                              .Take());
    lane->RightEnd->AddChild(button(SwitchRemoveLaneIcon, lane->removeLaneButton).Take());
    lane->RightEnd->AddChild(button(SwitchAddLaneIcon, lane->addLaneButton).Take());
    auto& view = node.Get().Add(std::move(lane));
    return {std::move(node), view};
}

BuiltBackground BuildBackground(const BlockDefinition& definition) {
    auto shape = definition.Shape();
    if (shape == BlockShape::Comment)
        return Make(CommentTemplate);
    if (dynamic_cast<const InstructionBlockDefinition*>(&definition))
        switch (shape) {
        case BlockShape::Start:
            return Make(StartTemplate);
        case BlockShape::End:
            return Make(EndTemplate);
        case BlockShape::Pill:
            return Make(PillTemplate);
        case BlockShape::Loop:
            return Make(LoopTemplate);
        case BlockShape::LoopForever:
            return Make(LoopForeverTemplate);
        case BlockShape::Context:
            return Make(ContextTemplate);
        case BlockShape::IfElse:
            return Make(IfElseTemplate);
        case BlockShape::SwitchCase:
            return Make(SwitchCaseTemplate);
        default:
            return Make(Plain);
        }
    if (shape == BlockShape::RegularData)
        return Make(RegularDataTemplate);
    if (shape == BlockShape::BinaryInput)
        return Make(OperatorTemplate);
    throw std::invalid_argument("Unknown shape for DataBlock " + ToText(shape));
}

} // namespace Programming
