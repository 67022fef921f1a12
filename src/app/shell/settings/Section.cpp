#include "Section.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

namespace {

Node Label(Built<Text> words, float left, float right) {
    auto style = ButtonLabel(Place::Left);
    style.wrap = true;
    words.view.SetStyle(style);
    words.Add(Stretched({left, 0, right, 0}));
    return words;
}

} // namespace

Node SettingRow(const char* icon, const std::string& key, Node control) {
    // On a phone, there is no icon, because the text needs the room.
    bool hasIcon = icon && !Common::PlatformUtil::IsPhone();
    float left = hasIcon ? SettingHeight : 24, right = control.Get().Rect().SizeDelta().x + 20;
    // Only the text takes part in the layout. If it needs more lines, the row gets higher.
    Node sides{"Sides", Stretched(), LayoutElement({.ignored = true}), std::move(control)};
    if (hasIcon)
        sides.Add(Icon(icon, 32, Ink, Anchored(Place::Left, 32, 32, 20)));
    return {"Setting",
            LayoutElement({.minimumHeight = SettingHeight}),
            Piece(24, Field),
            Column({.padding = {left, 4, right, 4}, .align = Place::Left, .expandWidth = true}),
            Label(Words(key, ButtonLabel()), 0, 0),
            std::move(sides)};
}

Built<LinkRow> LinkTo(const std::string& key) {
    auto words = Words(key, ButtonLabel());
    Text& label = words.view;
    auto row = Pressable<LinkRow>("Link", Sized(0, SettingHeight), 24, 5, {}, Label(std::move(words), 28, 64),
                                  Icon("ui/icons/next.svg", 32, Ink, Anchored(Place::Right, 32, 32, 20)));
    row.view.label = label;
    row.Add(LayoutElement({.minimumHeight = SettingHeight}));
    return row;
}

} // namespace Kinetra
