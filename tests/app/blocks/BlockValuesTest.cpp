/*
 * Checks how the fields of a block present their values: as a text, an icon or a colour, depending
 * on the flavour of the number. Some tests ask the look provider directly, others show a real
 * block on the stage, change a value through the handle of its field and read back what the field
 * displays. The rest covers short-lived effects, namely the red tint of a refused value, the ghost
 * of a dragged field and the light of a running block.
 */
#include "app/blocks/ExecutionHighlighter.h"
#include "app/blocks/KinetraBlockOverlayHandler.h"
#include "app/blocks/ValueView.h"
#include "engine/core/ColorText.h"
#include "engine/services/Storage.h"
#include "qbe/views/inputs/LiteralInput.h"
#include "tests/engine/PlainPictureCodec.h"
#include "tests/qbe/views/BlockStage.h"

using namespace Programming;
using namespace Engine;
using namespace Kinetra;

namespace {

// Gives every picture the same size without looking at its data, so the tests do not depend on the
// real format of the assets.
struct SquarePictures final : PlainPictureCodec {
    std::optional<Vector2> SizeOf(std::string_view) override { return Vector2{108, 108}; }
};

class BlockValuesTest : public BlockStage {
protected:
    SquarePictures pictures;
    std::shared_ptr<KinetraParameterLookProvider> looks = std::make_shared<KinetraParameterLookProvider>();
    KinetraBlockOverlayHandler overlays{looks};

    BlockValuesTest() { Storage::SetCurrent({std::make_shared<FolderPackage>(ASSETS), "", ""}); }
    // The stage is taken down first, while the assets can still be reached, and only then is the
    // global storage emptied.
    void TearDown() override {
        BlockStage::TearDown();
        Storage::SetCurrent({});
    }

    // Parameters count from 0. The search includes inactive objects, so a hidden field is found
    // too, but the parameter must have a socket.
    static LiteralInput& FieldOf(Block& block, std::size_t parameter = 0) {
        return *block.Parameters()[parameter]->Socket->AttachPoint->FindInChildren<LiteralInput>(Inactive::Include);
    }
    // A colour wins over an icon and an icon over a text, so each look comes down to one string
    // that a table can hold.
    static std::string Describe(const ValueLook& look) {
        return look.Color ? ColorText(ToColor32(*look.Color)) : look.Icon ? look.Icon->name : look.Text;
    }
    // Returns what the field shows: its text, or else the name or the color of its icon.
    static std::string Shown(const Object& field) {
        auto& value = field.FindInChildren<ValueView>()->GetObject();
        // The loop returns at the first text, so the images below matter only for a value that has
        // no text.
        for (auto text : value.FindAllInChildren<Text>())
            return text->GetText();
        auto images = value.FindAllInChildren<Image>();
        auto& top = *images.back();
        // A sprite named "piece" is told apart by its tint, any other sprite by its name.
        return top.GetSprite()->name == "piece" ? ColorText(ToColor32(top.GetColor())) : top.GetSprite()->name;
    }
};

TEST_F(BlockValuesTest, ValuesThatMeanSomethingHaveALook) {
    using enum ValueFlavourType;
    // The same number reads differently under each flavour: 5 is a colour for a hub light but "CD"
    // for a port. Within one flavour the kind of look can change as well, as 0 is an icon for
    // GlintColorIn while 5 is a colour.
    for (auto& [flavour, value, look] : {std::tuple{Boolean, 1, "icnInputTrue"},
                                         {HubColorOut, 5, "#66FFCCFF"},
                                         {GlintColorIn, 5, "#66FF66FF"},
                                         {GlintColorIn, 0, "noColorIcon"},
                                         {HubTiltOrientation, 5, "icnHubTilt-upside_down"},
                                         {UnaryMathOperation, 14, "icnMath-log"},
                                         {ButtonSensor, -1, "icnButton-Minus"},
                                         {HubAddress, 0, "HUB1"},
                                         {HubPort, 5, "CD"},
                                         {HubPort, 101, "B"},
                                         {HubPort, -101, "icnPort-Internal"},
                                         {HubPort, 254, "?"},
                                         {ZintleLEDMatrix, 0, "1-3"},
                                         {Hexadecimal, 15, "xF"},
                                         {SmallInteger, 10, "10"},
                                         {VariableID, 1, "letter_b"},
                                         {VariableID, 27, "variableid_1"}})
        EXPECT_EQ(Describe(*looks->GetInternalLookFromFlavor(flavour, value)), look) << ToText(flavour) << value;
    // A value outside the known ones and a flavour without looks both give a text that names the
    // problem, so the caller still has something to show.
    EXPECT_EQ(looks->GetInternalLookFromFlavor(VariableID, 92)->Text, "MISSING #92");
    EXPECT_EQ(looks->GetInternalLookFromFlavor(SoundID, 1)->Text, "MISSING FLAVOR");
}

TEST_F(BlockValuesTest, NumbersHaveAtMostTwoDecimals) {
    // A half is rounded away from zero, so 0.125 gives 0.13, and a tiny negative number loses its
    // sign together with its digits. Very large numbers switch to an exponent, and the lowest
    // float is shown as minus infinity.
    for (auto& [number, text] : {std::pair{3.14159f, "3.14"},
                                 {2.0f, "2"},
                                 {1234.5f, "1234.5"},
                                 {0.125f, "0.13"},
                                 {-0.001f, "0"},
                                 {1.05f, "1.05"},
                                 {2e20f, "2E+20"},
                                 {-std::numeric_limits<float>::max(), "-∞"}}) // result of a division by zero
        EXPECT_EQ(FormatNumber(number), text);
}

TEST_F(BlockValuesTest, AFieldFollowsWhatItsNumberMeans) {
    auto block = Make("EqualOperator");
    block->Parameters()[1]->DefaultValueProvider->SetValue(9.0f);
    Show(*block);
    auto& field = FieldOf(*block, 1);
    EXPECT_EQ(Shown(field.GetObject()), "9");
    // The number is still 9, only its meaning changes. The field must redraw at once, as no frame
    // runs before the check.
    field.SetValueFlavour(ValueFlavourType::GlintColorIn);
    EXPECT_EQ(Shown(field.GetObject()), "#FF3333FF");
    field.Handle().SetCurrentValue(0);
    EXPECT_EQ(Shown(field.GetObject()), "noColorIcon");
}

TEST_F(BlockValuesTest, ARefusedValueIsRedForASecondAndNotLongerThanItIsSeen) {
    auto block = Make("TachoMotorSpeed");
    Show(*block);
    auto& field = FieldOf(*block, 1);
    auto& tab = field.GetObject().FindInChildren<ValueView>()->GetObject().Get<Image>();
    // 500 is above the limit of 100, so the field refuses it. The green part of the tint is
    // returned because it drops to 0 when the tab turns red.
    auto refuse = [&] {
        field.Handle().SetCurrentValue(500);
        Frame();
        return tab.Tint().g;
    };
    EXPECT_EQ(refuse(), 0);
    EXPECT_EQ(Shown(field.GetObject()), "100") << "the value must become the nearest possible one";
    // One long frame takes the time past the second, and another one runs before the tint is read.
    Frame(1.1);
    Frame();
    EXPECT_EQ(tab.Tint(), Color());

    EXPECT_EQ(refuse(), 0);
    // No time passes here, so hiding the field must itself take the red away. Otherwise the field
    // could come back still red.
    field.GetObject().SetActive(false);
    EXPECT_EQ(tab.Tint(), Color());
}

TEST_F(BlockValuesTest, ALongNumberStaysInItsField) {
    auto block = Make("WaitForTime");
    Show(*block);
    FieldOf(*block).Handle().SetCurrentValue(12345.68f);
    auto& text = *FieldOf(*block).GetObject().FindInChildren<Text>();
    EXPECT_EQ(text.GetText(), "12345.68");
    // The text must fit into its own area, with 1 unit of tolerance for rounding.
    EXPECT_LE(text.PreferredWidth(), text.Rect().Width() + 1);
}

TEST_F(BlockValuesTest, OnlyTheTabOfAValueLeavesAGhost) {
    auto block = Make("SetHubLightIndexColor"), lanes = Make("SwitchCase");
    Show(*block);
    Show(*lanes, {200, 400});
    std::vector<Image*> sources;
    FieldOf(*block).CollectGhostSources(sources);
    ASSERT_EQ(sources.size(), 1u);
    EXPECT_EQ(sources[0]->GetSprite()->name, "field-number");
    // Fields without a socket must add nothing. The list still holds the one image from above, so
    // its size has to remain 1.
    for (auto field : lanes->View->RootObject()->FindAllInChildren<LiteralInput>())
        if (!field->Parameter()->Socket)
            field->CollectGhostSources(sources);
    EXPECT_EQ(sources.size(), 1u);
}

TEST_F(BlockValuesTest, WhatRunsLightsUpAndFades) {
    auto block = Make("MotorBrake");
    auto& view = Show(*block);
    auto& highlight = view.GetObject().Add<ExecutionHighlight>(view.BackgroundHandler());
    auto& piece = *view.BackgroundHandler().BlockBackgroundImages().front();
    auto lit = [&] { return ToColor32(piece.GetColor()).r; };
    // Switching on and off before any frame has run stands for a block that finishes at once.
    highlight.EnableHighlight(true);
    highlight.EnableHighlight(false);
    Frame(0.1);
    EXPECT_GT(lit(), 0) << "a block must light up even if it ran for less than a frame";
    Frame(0.1);
    // Full light is 30, as checked below, so after the second tenth of a second about a third of
    // it is left.
    EXPECT_NEAR(lit(), 10, 1);
    highlight.EnableHighlight(true);
    Frame(1);
    EXPECT_EQ(lit(), 30);
    // A hidden view must lose its light at once, without waiting for the fade.
    view.GetObject().SetActive(false);
    EXPECT_EQ(lit(), 0);
}

} // namespace
