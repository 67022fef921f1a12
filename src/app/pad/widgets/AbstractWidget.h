#pragma once

#include "Observers.h"
#include "ValueChannel.h"
#include "app/grid/CellMatrix.h"
#include "app/grid/WidgetConfiguration.h"
#include "app/grid/WidgetPersistence.h"
#include "engine/ui/Image.h"

namespace Kinetra {

struct WidgetKind;

// The base class of all widgets on a control pad. Each kind of widget is a component on the root of its template. The
// root is a `WidgetPlate`, or another node with a child named `PartsName`. See `Buttons.cpp` for a simple example.
//
// A widget is created, bound to its channel, configured, placed, and then `Initialize`d. If a `ValueWidget` receives a
// value before it is configured, it stores the value and shows it later.
class AbstractWidget : public Engine::Component, public IGridItem {
public:
    // The name of the child that contains all visible parts. A picture replaces them while the widget is transparent or
    // tinted.
    static constexpr char PartsName[] = "Parts";

    Engine::Event<> Disposed;

    const WidgetKind* Kind = nullptr;
    WidgetDefinitionPtr Definition;

    virtual void BindToChannel(std::optional<int> id);
    virtual void Initialize();
    // Resets the value of the widget: a slider moves back to 0, for example, even if a finger holds it. Many widgets
    // then send their new value to the program.
    virtual void ResetWidget() = 0;
    // Updates the parts of the widget that show its value. `instant`: without an animation.
    virtual void InformListeners(bool instant) = 0;
    virtual void ApplyConfiguration(const WidgetConfiguration& configuration);
    // Shows an example value while the widget is in the `WidgetLibrary` or beside its editor. Implemented by widgets
    // that look empty without a value.
    virtual void ShowExample() {}

    bool Editable = false, AddressEditable = false;
    Engine::Vector2 SizeDelta() const { return Rect().Size(); } // in cells
    // Whether the widget is a background. It does not occupy its cells, so other widgets can be placed on it.
    bool LiesBelowOthers() const { return Definition && Definition->Item().LayerLevel < 0; }
    CellMatrix GetBounds() const override;

    // Make the widget transparent, or tint it. This treats the widget as one picture. Otherwise its parts would shine
    // through each other.
    void SetAlpha(float alpha);
    void SetColorOverlay(bool enable);
    void SetInteractable(bool on);
    // Draws the widget in front of all widgets with a lower `order`. Null restores the normal order, in which later
    // objects of the scene tree are in front.
    void SetSortingOrder(std::optional<int> order);

    // Destroys the widget. It stops sending and receiving values at once.
    void Dispose();

    void Destroyed() override { BindToChannel(std::nullopt); }

protected:
    // The channels of this widget. Each channel adds itself to this list when it is constructed.
    std::vector<AnyChannel*> channels;

    // Whether `ApplyConfiguration` was called. Until then, the widget cannot show values.
    bool HasLook() const { return hasLook; }
    // Whether a received value may start an action, such as an animation. A widget that is not configured yet can
    // receive an old value from its channel, which must not start an action.
    bool TakesCommands() const { return hasLook && !IsGone(); }
    // Must be called when the look of the parts has changed, so that `SetAlpha` takes a new picture of them.
    void MarkPreviewAsDirty() { isPreviewOutdated = true; }

private:
    void UpdateGraphics();
    void TakePreview(Engine::Object& parts);
    Engine::Image& Cover(const char* name, Engine::Color color);

    bool hasLook = false, isPreviewOutdated = true, colorOverlayEnabled = false;
    float externalAlpha = 1;
    Engine::Ref<Engine::Image> previewImage, colorOverlay;
};

// A widget that has no value, such as a sticker or a clock.
class NonInteractableWidget final : public AbstractWidget {
public:
    void ResetWidget() override {}
    void InformListeners(bool /*instant*/) override {}
};

// A widget with one value, which it shares with the program.
template <class T>
class ValueWidget : public AbstractWidget {
public:
    const T& Value() const { return value; }

    void Created() override {
        observers = GetObject().template FindAllInChildren<IObserver<T>>(Engine::Inactive::Include);
    }
    void ResetWidget() override { Write(T{}); }
    void InformListeners(bool instant) override {
        for (auto observer : observers)
            observer->ValueChanged(value, instant);
    }

protected:
    ValueChannel<T> channel{channels, [this](const T& newValue) {
                                // Ignores a value that is not new, because the channel also returns each value that the
                                // widget itself has sent.
                                if (IsGone() || newValue == value)
                                    return;
                                if (HasLook())
                                    ValueFromProgram(newValue);
                                else
                                    value = newValue;
                            }};

    // Shows the value and sends it to the program.
    void Write(const T& newValue) {
        Show(channel.Limited(newValue));
        channel.TriggerEvent(value);
    }
    // Shows the value without sending it to the program.
    void Show(const T& newValue) {
        value = newValue;
        MarkPreviewAsDirty();
        if (HasLook())
            InformListeners(false);
    }
    // Handles a new value from the program. By default, the widget only shows the value.
    virtual void ValueFromProgram(const T& newValue) { Show(newValue); }

private:
    T value{};
    std::vector<IObserver<T>*> observers;
};

} // namespace Kinetra
