#pragma once

#include "Buttons.h"
#include "Words.h"
#include "engine/ui/controls/ScrollView.h"

// What a screen consists of.
namespace Common::Kit {

// Everything that lies above everything else, in one place.
enum class Layer {
    Screen = 0,
    Picker = 2, // it stays open while a hub is connected
    BehindShelf = 3,
    Lifted = 4, // what a shelf is about can be seen through its dimming
    Shelf = 10,
    Dialog = 20,
    Debugger = 21,
    BackButton = 22,
    Notification = 1000,
};

inline constexpr float LeastScreenWidth = 880;

// The units of all screens, on phones too. A narrow one has room for at least `leastWidth` of them: by default for as
// many as a phone that lies, or buttons would lie over each other. What can lie within another screen is stretched.
Engine::Canvas OnScreen(Layer layer, float leastWidth = LeastScreenWidth);
// How large a whole screen is in them.
Engine::Vector2 ScreenUnits();

// Places its child, a column, as high as that wants to be, and lets its own height be less.
class ScrollingColumn final : public Engine::LayoutGroup {
protected:
    Engine::Wish Measure(Engine::Axis axis) const override;
    void Arrange(Engine::Axis axis) override;
};

// Rows that scroll when they are higher than their place.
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

// Takes no part in the layout of the rows around it.
Engine::Node Beside(Engine::Node part);

// A panel that hangs from an eyelet, with its content in rows. A `Scrolling` one takes what room is left.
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

// As high as its rows ask for, at most as high as given; a phone's screen keeps 12 free above and below it.
float DialogHeight(float height);

// In the middle of a dimmed screen.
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

// Equally wide children side by side; a wider one gets more only when it needs it.
class EqualRow final : public Engine::LayoutGroup {
protected:
    Engine::Wish Measure(Engine::Axis axis) const override;
    void Arrange(Engine::Axis axis) override;
};

// The buttons below a question; yes is at the right.
template <class... Parts>
Engine::Node Answers(Parts&&... buttons) {
    using namespace Engine;
    return {"Answers", EqualRow(), std::forward<Parts>(buttons)...};
}

// What the view of a shelf derives from.
struct ShelfParts {
    Engine::Ref<Engine::Object> panel;
    Engine::Ref<Engine::Button> background, closeButton;
};

inline constexpr float ShelfWidth = 440;
float ShelfMargin(); // between its rows and the edge of the screen, which can have a notch
Engine::Vector2 CardSize();

// A panel at the right side of a dimmed screen, as high as that. Its rows begin beside the close button; a `Scrolling`
// one takes what room is left. Who shows it moves the panel and dims the background.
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

// A card of a browser, 310 x 480 and less high on phones. It is a button; its parts lie on its face.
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
