#pragma once

#include "Observers.h"
#include "app/grid/WidgetConfiguration.h"
#include "engine/ui/Image.h"
#include "foundation/ui/tweening/Tweener.h"

namespace Kinetra {

// A part of a widget's template that follows its configuration. It stands beside the graphic that it changes.
class IConfigurableComponent {
public:
    virtual void ApplyConfiguration(const WidgetConfiguration& configuration) = 0;

protected:
    ~IConfigurableComponent() = default;
};

enum class GraphicType { WidgetIcon, StickerSprite };
// None for a name that there is no picture of.
Engine::SpritePtr GetGraphic(const SerializableSprite& graphic, GraphicType type);

// The two colours of a set, and those of plates and their tracks.
enum class ColorOf { Primary, Secondary, Plate, Track };

// Gives its graphic one of these colours.
class ColorSetApplicator final : public Engine::Component, public IConfigurableComponent {
public:
    explicit ColorSetApplicator(ColorOf newWhich = ColorOf::Primary, std::size_t newConfigurationIndex = 0)
        : which(newWhich), configurationIndex(newConfigurationIndex) {}
    void ApplyConfiguration(const WidgetConfiguration& configuration) override;

private:
    ColorOf which;
    std::size_t configurationIndex;
};

// Gives its graphic the one colour or the other, as the widget is on or off.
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

// Colours what stands on a colour of the set: ink on light ones, white on dark ones.
class ReadableOnColorSet final : public Engine::Component, public IConfigurableComponent {
public:
    void ApplyConfiguration(const WidgetConfiguration& configuration) override;
};

// An icon or sticker; without one the image is not there.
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
