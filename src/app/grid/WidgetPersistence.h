#pragma once

#include "WidgetMap.h"
#include "engine/core/Event.h"

namespace Kinetra {

// A widget of the open pad, as it will be saved. With `Dirties::Yes`, a setter raises `Dirty`, so that the pad is saved
// soon.
class WidgetDefinition : public Engine::Trackable {
public:
    enum class Dirties { No, Yes };

    explicit WidgetDefinition(WidgetItem newItem) : item(std::move(newItem)) {}

    Engine::Event<> Dirty;

    const WidgetItem& Item() const { return item; }
    const Common::Guid& GetGuid() const { return item.Guid; }

    void SetChannelId(int id) { Set(item.ChannelId, id, Dirties::Yes); }
    void SetRotationEuler(Engine::Vector3 angles) { Set(item.RotationEuler, angles, Dirties::Yes); }
    void SetOrigin(Engine::Vector3 origin, Dirties dirties) { Set(item.Origin, origin, dirties); }
    void SetPosition(Engine::Vector3 position, Dirties dirties) { Set(item.Position, position, dirties); }
    void SetScale(Engine::Vector3 scale, Dirties dirties) { Set(item.Scale, scale, dirties); }

private:
    template <class T>
    void Set(T& field, T value, Dirties dirties) {
        field = value;
        if (dirties == Dirties::Yes)
            Dirty();
    }

    WidgetItem item;
};
using WidgetDefinitionPtr = std::shared_ptr<WidgetDefinition>;

struct WidgetCreationOptions {
    Engine::Vector3 Origin{0.5f, 0.5f}, Position, Scale{1, 1, 1}, RotationEuler;
    bool IsAddressEditable = false;
};

// All widgets of the open pad, as they will be saved.
class WidgetPersistence : public Engine::Trackable {
public:
    explicit WidgetPersistence(const std::vector<WidgetItem>& items);

    bool IsDirty = false; // whether the pad has changed since it was opened
    bool IsStored = true; // whether the latest changes are saved

    // The new widget gets the lowest free address, or -1 if `IsAddressEditable` is false.
    WidgetDefinitionPtr Create(int widgetId, const WidgetCreationOptions& options);
    void Delete(const Common::Guid& widget);

    const std::vector<WidgetDefinitionPtr>& Definitions() const { return definitions; }
    std::vector<WidgetItem> Items() const;

private:
    WidgetDefinitionPtr Add(const WidgetItem& item);
    void Changed() {
        IsDirty = true;
        IsStored = false;
    }

    std::vector<WidgetDefinitionPtr> definitions;
};

} // namespace Kinetra
