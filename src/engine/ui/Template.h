#pragma once

#include "Canvas.h"
#include "Image.h"
#include "Layout.h"
#include "Text.h"

#include <concepts>
#include <string>
#include <vector>

namespace Engine {

// Where an object lies in its parent.
struct Placement {
    Vector2 anchorMin, anchorMax, pivot, offsetMin, offsetMax;
};
// Places an object in the centre of the parent, unless a layout group puts it elsewhere.
Placement Sized(float width, float height);
// Places an object at a corner, the middle of a side, or the centre of the parent (`place`). x and y are the distance
// from this point to the object's pivot: inwards from a side, or to the right and up from the middle. Without `pivot`,
// an object at the parent's upper right corner, for example, has its pivot at its own upper right corner.
Placement Anchored(Vector2 place, float width, float height, float x = 0, float y = 0,
                   std::optional<Vector2> pivot = std::nullopt);
// Places an object along a whole side of the parent, with this thickness.
Placement Docked(Vector2 side, float thickness, Margins margins = {});
Placement Stretched(Margins margins = {});

// Describes an object with its components and children:
//
//     struct HubRow : Component {
//         Ref<Image> icon;
//         Ref<Text> name;
//     };
//
//     Node HubRowTemplate(HubRow& row) {
//         return {
//             "Hub row",
//             Image("ui/row.svg"),
//             Row({.spacing = 20, .padding = {20, 10, 20, 10}}),
//             Node{"Icon", Image({.keepsAspect = true}) >> row.icon},
//             Node{"Name", Text("", {.size = 30}) >> row.name},
//         };
//     }
//
//     HubRow& row = Instantiate(HubRowTemplate, list);
//
// After the name, there can be any number of parts: a placement, components, children, and functions that take the
// object, such as `Hidden`. `>>` stores a reference to a component or a child in a field of its type, or adds it to a
// list. Use braces, not parentheses, because they create the parts in their order.
class Node {
public:
    template <class... Parts>
    Node(std::string name, Parts&&... parts) : object(std::make_unique<Object>(std::move(name))) {
        (Add(std::forward<Parts>(parts)), ...);
    }

    template <class Part>
    void Add(Part&& part) {
        using Plain = std::remove_cvref_t<Part>;
        if constexpr (std::derived_from<Plain, Node>)
            object->AddChild(std::move(part.object));
        else if constexpr (std::same_as<Plain, Placement>)
            Place(part);
        else if constexpr (std::derived_from<Plain, Component>)
            object->Add<Plain>(std::forward<Part>(part));
        else if constexpr (std::invocable<Part, Object&>)
            part(*object);
        else
            object->Add(std::forward<Part>(part));
    }

    Object& Get() const { return *object; }
    std::unique_ptr<Object> Take() { return std::move(object); }

private:
    void Place(const Placement& placement);

    std::unique_ptr<Object> object;
};

// A function that builds a tree and sets the references in `view`. `view` is a component, which is then added to the
// root of the tree.
template <class View>
using Template = Node (*)(View& view);

template <class View>
struct Built : Node {
    View& view;
};

// Builds another template as a part: `Build(ButtonTemplate, Sized(200, 80)) >> dialog.close`. `parts` are added to the
// root of that template.
template <class View, class... Parts>
Built<View> Build(Template<View> make, Parts&&... parts) {
    auto view = std::make_unique<View>();
    Node node = make(*view);
    (node.Add(std::forward<Parts>(parts)), ...);
    View& wired = node.Get().Add(std::move(view));
    return {std::move(node), wired};
}

// Builds a template and adds it to `parent`. If the new object is active, the view's `Created` runs during this call,
// after all references were set.
template <class View>
View& Instantiate(Template<View> make, Object& parent) {
    auto built = Build(make);
    parent.AddChild(built.Take());
    return built.view;
}

// A part that makes the object inactive.
inline void Hidden(Object& object) {
    object.SetActive(false);
}

template <class T>
void Wire(Ref<T>& field, std::type_identity_t<Ref<T>> target) {
    field = target;
}
template <class T>
void Wire(std::vector<Ref<T>>& list, std::type_identity_t<Ref<T>> target) {
    list.push_back(target);
}

template <std::derived_from<Component> T, class Field>
std::unique_ptr<T> operator>>(T&& component, Field& field) {
    auto kept = std::make_unique<T>(std::move(component));
    Wire(field, *kept);
    return kept;
}
template <class Field>
Node operator>>(Node node, Field& field) {
    Wire(field, node.Get());
    return node;
}
template <class View, class Field>
Node operator>>(Built<View> built, Field& field) {
    Wire(field, built.view);
    return built;
}

} // namespace Engine
