#pragma once

#include "Buttons.h"
#include "Words.h"
#include "engine/ui/controls/ScrollView.h"

// The parts of a screen: panels, dialogs, shelves and cards.
namespace Common::Kit {

// The sorting orders of canvases. A canvas with a higher number lies in front. Some canvases use numbers that are not
// listed here.
enum class Layer {
    Screen = 0,
    Picker = 2, // for pickers of block values; they stay open behind the dialog that connects a hub
    BehindShelf = 3,
    Lifted = 4, // for a widget that the user moves or edits; it lies in front of the dimmed background of a shelf
    Shelf = 10,
    Dialog = 20,
    Debugger = 21,
    BackButton = 22,
    Notification = 1000,
};

inline constexpr float LeastScreenWidth = 880;

// Creates a canvas with the units that most screens use. On a narrow screen, everything is scaled down until
// `leastWidth` units fit. The default is the width of a phone in landscape, because buttons would overlap on a narrower
// canvas. If the canvas lies inside another canvas, its object also needs the placement `Stretched()`.
Engine::Canvas OnScreen(Layer layer, float leastWidth = LeastScreenWidth);
// Returns the size of the whole screen in the units of a canvas that `OnScreen` creates with the default width.
Engine::Vector2 ScreenUnits();

// Lays out a column inside a scrolling area. The column gets its preferred height, even if the area is lower. Then the
// user can scroll.
class ScrollingColumn final : public Engine::LayoutGroup {
protected:
    Engine::Wish Measure(Engine::Axis axis) const override;
    void Arrange(Engine::Axis axis) override;
};

// Rows that can be scrolled if they are higher than the available space.
template <class... Parts>
Engine::Node Scrolling(Engine::Ref<Engine::ScrollView>& view, Engine::LineStyle style, Parts&&... rows) {
    using namespace Engine;
    style.expandWidth = true;
    return {"Scrolling",
            Touched(),
            ClipRectangle(),
            ScrollingColumn(),
            ScrollView({.horizontal = false}) >> view,
            Node{"Content", Docked(Place::Top, 0), Column(style), std::forward<Parts>(rows)...}};
}

inline constexpr float PanelPadding = 28;

// Excludes a part from the layout of the row or column that contains it, for example a background behind all rows.
Engine::Node Beside(Engine::Node part);

// A panel with its content in rows, and with an `Eyelet` (a dark ring) at the top. A `Scrolling` row gets the remaining
// height.
template <class... Parts>
Engine::Node PanelOfRows(std::string name, Engine::Placement placement, Parts&&... rows) {
    using namespace Engine;
    return {std::move(name),
            placement,
            AboveKeyboard(),
            Column({.spacing = 16, .padding = {PanelPadding, 33, PanelPadding, 82}, .expandWidth = true}),
            Beside({"Shadow", Stretched({0, -8, 0, 8}), Piece(32, Shadow)}),
            Beside({"Paper", Stretched(), Piece(32, Paper)}),
            Beside(Eyelet()),
            std::forward<Parts>(rows)...};
}

// Returns the maximum height of a dialog: the given height, or less if the screen is lower. 12 units above and below
// the dialog stay free.
float DialogHeight(float height);

// A dialog in the middle of a dimmed screen. It is as high as its rows need, up to `DialogHeight`.
template <class... Parts>
Engine::Node Dialog(std::string name, Engine::Vector2 size, Engine::Ref<Engine::Button>& close, Parts&&... rows) {
    using namespace Engine;
    return {std::move(name),
            Stretched(),
            OnScreen(Layer::Dialog, size.x + 24),
            Group(),
            Node{"Behind", Stretched(), Image({.color = Behind})},
            PanelOfRows("Panel", Sized(size.x, DialogHeight(size.y)),
                        SizeFitter({.height = true, .highest = DialogHeight(size.y)}), Beside(CloseDisc(close)),
                        std::forward<Parts>(rows)...)};
}

// Places children side by side with equal widths. If a child does not fit into its equal share, all widths are
// proportional to the preferred widths of the children.
class EqualRow final : public Engine::LayoutGroup {
protected:
    Engine::Wish Measure(Engine::Axis axis) const override;
    void Arrange(Engine::Axis axis) override;
};

// The buttons at the bottom of a dialog. The button for "yes" should be the last one, at the right.
template <class... Parts>
Engine::Node Answers(Parts&&... buttons) {
    using namespace Engine;
    return {"Answers", EqualRow(), std::forward<Parts>(buttons)...};
}

// The base class for the view of a shelf, a panel that slides in from the right (see `Shelf`).
struct ShelfParts {
    Engine::Ref<Engine::Object> panel;
    Engine::Ref<Engine::Button> background, closeButton;
};

inline constexpr float ShelfWidth = 440;
// Returns the space between the rows of a shelf and the edge of the screen. The space is wider on a phone, because its
// screen can have a notch.
float ShelfMargin();
Engine::Vector2 CardSize();

// A panel at the right side of a dimmed screen, as high as the screen. The first row is beside the close button, and a
// `Scrolling` row gets the remaining height. The code that shows the shelf must move the panel and dim the background.
template <class... Parts>
Engine::Node Shelf(std::string name, ShelfParts& view, Parts&&... rows) {
    using namespace Engine;
    float margin = ShelfMargin();
    return {std::move(name), Stretched(), OnScreen(Layer::BehindShelf),
            Node{"Background", Stretched(), Image({.color = Behind}), Button() >> view.background},
            Node{"Panel", Docked(Place::Right, ShelfWidth - PanelPadding + margin),
                 Canvas({.order = int(Layer::Shelf)}),
                 Node{"Paper", Stretched({0, 0, -PanelRadius, 0}), Piece(PanelRadius, Paper)},
                 Node{"Rows", Stretched({PanelPadding, 0, margin, 24}), Column({.spacing = 16, .expandWidth = true}),
                      std::forward<Parts>(rows)...},
                 CloseDisc(view.closeButton, margin - 4, 24)} >>
                view.panel};
}

// A card, such as that of an activity in the lobby: 310 x 480 units, or 310 x 320 on phones. The card is a button, and
// the parts are placed on its face.
template <class... Parts>
Engine::Node Card(std::string name, Engine::Ref<Engine::Button>& button, const ButtonColors& colors, Parts&&... parts) {
    using namespace Engine;
    Vector2 size = CardSize();
    auto card = Pressable<SinkingButton>(std::move(name), Sized(size.x, size.y), 34, 9, colors, Eyelet(colors.face),
                                         std::forward<Parts>(parts)...);
    card.Add(LayoutElement({.preferredWidth = size.x, .preferredHeight = size.y}));
    return std::move(card) >> button;
}

} // namespace Common::Kit
