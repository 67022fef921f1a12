/*
 * Keeps the widgets of a pad as shared definitions and turns them back into plain items for
 * saving. Raising `Dirty` on a definition runs `Changed`, as do `Create` and `Delete`, while
 * filling the list in the constructor leaves both flags as they were.
 */
#include "WidgetPersistence.h"

namespace Kinetra {

WidgetPersistence::WidgetPersistence(const std::vector<WidgetItem>& items) {
    for (auto& item : items)
        Add(item);
}

WidgetDefinitionPtr WidgetPersistence::Add(const WidgetItem& item) {
    auto& definition = definitions.emplace_back(std::make_shared<WidgetDefinition>(item));
    definition->Dirty.Add(this, &WidgetPersistence::Changed);
    return definition;
}

WidgetDefinitionPtr WidgetPersistence::Create(int widgetId, const WidgetCreationOptions& options) {
    auto isTaken = [this](int id) {
        return std::ranges::any_of(definitions, [id](auto& other) { return other->Item().ChannelId == id; });
    };
    WidgetItem item;
    item.WidgetId = widgetId;
    item.ChannelId = options.IsAddressEditable ? 0 : -1;
    // Starts again from 0 for each new widget, so gaps are filled: with 0, 1 and 3 taken, the
    // result is 2.
    while (options.IsAddressEditable && isTaken(item.ChannelId))
        ++item.ChannelId;
    item.Origin = options.Origin;
    item.Position = options.Position;
    item.Scale = options.Scale;
    item.RotationEuler = options.RotationEuler;
    Changed();
    return Add(item);
}

void WidgetPersistence::Delete(const Common::Guid& widget) {
    // An unknown GUID removes nothing, but the pad still counts as changed.
    std::erase_if(definitions, [&](auto& definition) { return definition->GetGuid() == widget; });
    Changed();
}

std::vector<WidgetItem> WidgetPersistence::Items() const {
    std::vector<WidgetItem> items;
    for (auto& definition : definitions)
        items.push_back(definition->Item());
    return items;
}

} // namespace Kinetra
