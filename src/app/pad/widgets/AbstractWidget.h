#pragma once

#include "Observers.h"
#include "ValueChannel.h"
#include "app/grid/CellMatrix.h"
#include "app/grid/WidgetConfiguration.h"
#include "app/grid/WidgetPersistence.h"
#include "engine/ui/Image.h"

namespace Kinetra {

struct WidgetKind;

// What every widget on a pad has, whatever it does. A kind of widget is a component on the root of its template, which
// is a `WidgetPlate` or another node with the child `PartsName`; see `Buttons.cpp` for a small one.
//
// It is made, bound to its address, placed, configured, and then `Initialize`d. A value that arrives before that is
// kept until there is a look that can show it.
class AbstractWidget : public Engine::Component, public IGridItem {
public:
    // Below it lies everything that is alive; while the widget is pale a picture stands for it.
    static constexpr char PartsName[] = "Parts";

    Engine::Event<> Disposed;

    const WidgetKind* Kind = nullptr;
    WidgetDefinitionPtr Definition;

    virtual void BindToChannel(std::optional<int> id);
    virtual void Initialize();
    // Back to rest: fingers are let go, the program hears it.
    virtual void ResetWidget() = 0;
    // Shows the present value once more.
    virtual void InformListeners(bool instant) = 0;
    virtual void ApplyConfiguration(const WidgetConfiguration& configuration);
    // Shows in the library what it can do, where that can't be seen at rest.
    virtual void ShowExample() {}

    bool Editable = false, AddressEditable = false;
    Engine::Vector2 SizeDelta() const { return Rect().Size(); } // in cells
    // A widget on which others lie takes no cell from them.
    bool LiesBelowOthers() const { return Definition && Definition->Item().LayerLevel < 0; }
    CellMatrix GetBounds() const override;

    // Seen from outside, as one flat piece.
    void SetAlpha(float alpha);
    void SetColorOverlay(bool enable);
    void SetInteractable(bool on);
    // Above what else lies on the pad; none: where it lies in the tree.
    void SetSortingOrder(std::optional<int> order);

    // Lets go of its address at once.
    void Dispose();

    void Destroyed() override { BindToChannel(std::nullopt); }

protected:
    // Each channel of this widget is made with this list.
    std::vector<AnyChannel*> channels;

    // Whether values can be shown.
    bool HasLook() const { return hasLook; }
    // What a program said before the look came is no command any more.
    bool TakesCommands() const { return hasLook && !IsGone(); }
    // The parts look different now.
    void MarkPreviewAsDirty() { isPreviewOutdated = true; }

private:
    void UpdateGraphics();
    void TakePreview(Engine::Object& parts);
    Engine::Image& Cover(const char* name, Engine::Color color);

    bool hasLook = false, isPreviewOutdated = true, colorOverlayEnabled = false;
    float externalAlpha = 1;
    Engine::Ref<Engine::Image> previewImage, colorOverlay;
};

// A widget that is only seen.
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
                                if (IsGone() || newValue == value)
                                    return; // its own echo, most of the time
                                if (HasLook())
                                    ValueFromProgram(newValue);
                                else
                                    value = newValue;
                            }};

    // Shows the value and tells the program.
    void Write(const T& newValue) {
        Show(channel.Limited(newValue));
        channel.TriggerEvent(value);
    }
    // Shows the value and sends nothing.
    void Show(const T& newValue) {
        value = newValue;
        MarkPreviewAsDirty();
        if (HasLook())
            InformListeners(false);
    }
    // Never the value that it has.
    virtual void ValueFromProgram(const T& newValue) { Show(newValue); }

private:
    T value{};
    std::vector<IObserver<T>*> observers;
};

} // namespace Kinetra
