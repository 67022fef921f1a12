/*
 * Taps and drags a row of options that lies inside a scrolling list. The fixture builds the list,
 * fills the row on demand and lets each option write its key to a string when it is pressed. This
 * shows the difference between a choice by code and a tap, and which of the two scrollers follows
 * a drag.
 */
#include "app/dialogs/OptionRow.h"
#include "tests/engine/FixedWidthShaper.h"
#include "tests/engine/PackagedPictures.h"
#include "tests/engine/ui/TouchStage.h"

using namespace Kinetra;
using namespace Engine;
namespace Kit = Common::Kit;

namespace {

class OptionRowTest : public TouchStage {
protected:
    PackagedPictures pictures;
    FixedWidthShaper shaper;
    std::string stored;
    Ref<ScrollView> list;
    Ref<OptionRow> row;

    // The list is 384 pixels wide and 300 high, in the lower left corner.
    OptionRowTest() {
        // The filler of 600 pixels makes the content higher than the list, so that it can scroll
        // up and down at all.
        Node node{"Panel", Anchored(Place::BottomLeft, 384, 300), Column({.expandWidth = true}),
                  Kit::Scrolling(list, {.spacing = 20}, OptionStrip() >> row,
                                 Node{"Much", LayoutElement({.minimumHeight = 600})})};
        canvas.GetObject().AddChild(node.Take());
    }
    // Keys count up from "0", and the key given as taken gets an option that cannot be chosen.
    void Offer(int count, const std::string& taken = "") {
        for (int i = 0; i < count; ++i) {
            auto key = std::to_string(i);
            row->Add(key, key == taken ? TakenOption(key) : TextOption(key), [this, key] { stored += key + " "; });
        }
    }
    Vector2 PlaceOf(const std::string& key) { return row->OptionOf(key)->Rect().WorldPosition().Flat(); }
    static Color Background(const PickableOption& option) { return option.background->GetColor(); }
};

TEST_F(OptionRowTest, ATapIsStoredAndTheOpeningChoiceIsNot) {
    Offer(5, "3");
    row->Choose("1");
    EXPECT_EQ(Background(*row->SelectedOption()), Color(0, 0, 0));
    Frame();
    for (auto key : {"1", "3", "4"})
        Tap(PlaceOf(key));
    // Choose("1") stores nothing, but the tap on the same option does. The tap on "3" is lost
    // because it is taken, which leaves "1 4 ".
    EXPECT_EQ(stored, "1 4 ");
    EXPECT_EQ(row->ChosenKey(), "4");
    EXPECT_EQ(Background(*row->OptionOf("1")), Kit::Paper);
    // A key without an option clears the selection.
    row->Choose("100");
    EXPECT_EQ(row->SelectedOption(), nullptr);
}

TEST_F(OptionRowTest, AChoiceCanBeTakenBackAndAKeyIsNeverChosen) {
    Offer(3);
    row->cleared = [this] { stored += "none "; };
    Frame();
    row->taps = OptionRow::Taps::ChooseOrClear;
    // The taps choose, clear and choose again.
    for (int i = 0; i < 3; ++i)
        Tap(PlaceOf("2"));
    EXPECT_EQ(stored, "2 none 2 ");
    row->Choose("");
    // In this mode, a tap calls the action but selects nothing.
    row->taps = OptionRow::Taps::Press;
    Tap(PlaceOf("0"));
    EXPECT_EQ(stored, "2 none 2 0 ");
    EXPECT_EQ(row->SelectedOption(), nullptr);
}

TEST_F(OptionRowTest, BeginsAtTheChosenOneAndScrollsOnlySideways) {
    Offer(100);
    row->Choose("50");
    Frame();
    EXPECT_NEAR(PlaceOf("50").x, 32, 0.01f);
    EXPECT_FLOAT_EQ(list->VerticalPosition(), 1);

    // Moves in two steps along the same line, starting on the row.
    auto drag = [this](Vector2 way) {
        Vector2 from{200, PlaceOf("50").y};
        Down(from);
        Move(from + way * 0.5f);
        Move(from + way);
        Up(from + way);
    };
    // Mostly sideways, so the row follows and the list stays at its top, which is 1.
    drag({-60, 10});
    EXPECT_LT(PlaceOf("50").x, 0);
    EXPECT_FLOAT_EQ(list->VerticalPosition(), 1);
    // The row must come to rest first, or its own motion would spoil the comparison of x.
    Frames(200);
    float x = PlaceOf("52").x;
    drag({10, 60});
    EXPECT_FLOAT_EQ(PlaceOf("52").x, x);
    EXPECT_LT(list->VerticalPosition(), 1);
    EXPECT_EQ(stored, "");
}

} // namespace
