#pragma once

#include "Observers.h"
#include "app/grid/WidgetConfiguration.h"
#include "engine/ui/Image.h"
#include "foundation/ui/tweening/Tweener.h"

namespace Kinetra {

// A component that adapts a part of the widget to its configuration. It is usually on the object whose graphic it
// changes.
class IConfigurableComponent {
public:
    virtual void ApplyConfiguration(const WidgetConfiguration& configuration) = 0;

protected:
    ~IConfigurableComponent() = default;
};

enum class GraphicType { WidgetIcon, StickerSprite };
// Returns the picture of an icon or sticker, or null if there is no picture with this name.
Engine::SpritePtr GetGraphic(const SerializableSprite& graphic, GraphicType type);

// The colors for parts of widgets. `Primary` and `Secondary` are the two colors of a `ColorSet`, `Plate` is white, and
// `Track` is light grey.
enum class ColorOf { Primary, Secondary, Plate, Track };

// Gives the graphic on the same object its color when the widget is configured.
class ColorSetApplicator final : public Engine::Component, public IConfigurableComponent {
public:
    explicit ColorSetApplicator(ColorOf newWhich = ColorOf::Primary, std::size_t newConfigurationIndex = 0)
        : which(newWhich), configurationIndex(newConfigurationIndex) {}
    void ApplyConfiguration(const WidgetConfiguration& configuration) override;

private:
    ColorOf which;
    std::size_t configurationIndex;
};

// Gives its graphic one of two colors, depending on whether the widget is on.
class BinaryColorSetApplicator final : public Engine::Component, public IConfigurableComponent, public IObserver<bool> {
public:
    BinaryColorSetApplicator(ColorOf newWhenOn, ColorOf newWhenOff, std::size_t newConfigurationIndex = 0)
        : whenOn(newWhenOn), whenOff(newWhenOff), configurationIndex(newConfigurationIndex) {}
    void ApplyConfiguration(const WidgetConfiguration& configuration) override;
    void ValueChanged(const bool& on, bool instant) override;

private:
    ColorOf whenOn, whenOff;
    std::size_t configurationIndex;
    ColorSet colors;
    Tweening::ColorTweener tweener;
};

// Makes a text or icon readable on the primary color: dark if the primary color is light, otherwise white.
class ReadableOnColorSet final : public Engine::Component, public IConfigurableComponent {
public:
    void ApplyConfiguration(const WidgetConfiguration& configuration) override;
};

// Shows an icon or sticker of the configuration. If there is none, the image is invisible.
class SpriteApplicator final : public Engine::Component, public IConfigurableComponent {
public:
    explicit SpriteApplicator(GraphicType newType = GraphicType::WidgetIcon, std::size_t newConfigurationIndex = 0)
        : type(newType), configurationIndex(newConfigurationIndex) {}
    void ApplyConfiguration(const WidgetConfiguration& configuration) override;

private:
    GraphicType type;
    std::size_t configurationIndex;
};

class TextApplicator final : public Engine::Component, public IConfigurableComponent {
public:
    void ApplyConfiguration(const WidgetConfiguration& configuration) override;
};

} // namespace Kinetra
