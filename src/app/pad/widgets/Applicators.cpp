/*
 * Transfers the colors, pictures and text of a `WidgetConfiguration` to the UI components on the
 * same object as the applicator. `Choose` turns a color role into a concrete color, and
 * `GetGraphic` turns a picture's name into a sprite. A configuration with too few entries is no
 * error: the graphic keeps its color, while an image becomes invisible.
 */
#include "Applicators.h"

#include "engine/ui/Text.h"
#include "foundation/ui/kit/Kit.h"

namespace Kinetra {

using namespace Engine;

SpritePtr GetGraphic(const SerializableSprite& graphic, GraphicType type) {
    std::string folder = type == GraphicType::WidgetIcon ? "pad/IconAtlas" : "pad/StickerAtlas";
    // Compares the name with the existing files. Using it as a path could lead out of the folder.
    auto wanted = folder + "/" + graphic.graphicIdentifier + ".svg";
    for (auto& path : AssetsInFolder(folder))
        if (path == wanted)
            return LoadSprite(path);
    return nullptr;
}

// `Plate` and `Track` ignore the configured colors, so parts with these roles look the same in
// every configuration.
static Color Choose(const ColorSet& colors, ColorOf which) {
    switch (which) {
    case ColorOf::Primary:
        return colors.Primary();
    case ColorOf::Secondary:
        return colors.Secondary();
    case ColorOf::Plate:
        return Common::Kit::Paper;
    case ColorOf::Track:
        return Common::Kit::Track;
    }
    return {};
}

void ColorSetApplicator::ApplyConfiguration(const WidgetConfiguration& configuration) {
    if (configurationIndex < configuration.ColorSets.size())
        GetObject().Get<Graphic>().SetColor(Choose(configuration.ColorSets[configurationIndex], which));
}

void BinaryColorSetApplicator::ApplyConfiguration(const WidgetConfiguration& configuration) {
    // Only stores the colors. The widget then calls `ValueChanged`, which changes the color of the graphic.
    if (configurationIndex < configuration.ColorSets.size())
        colors = configuration.ColorSets[configurationIndex];
}

void BinaryColorSetApplicator::ValueChanged(const bool& on, bool instant) {
    auto& graphic = GetObject().Get<Graphic>();
    auto color = Choose(colors, on ? whenOn : whenOff);
    // Has to come before the instant change too. Otherwise a running animation would overwrite the
    // new color in its next step.
    tweener.Stop();
    if (instant)
        return graphic.SetColor(color);
    // Starts from the color that is visible now, so a change in the middle of an animation
    // continues without a jump.
    tweener.OverSeconds(0.15f).Start(this, graphic.GetColor(), color, [&graphic](Color now) { graphic.SetColor(now); });
}

void ReadableOnColorSet::ApplyConfiguration(const WidgetConfiguration& configuration) {
    if (configuration.ColorSets.empty())
        return;
    // Undoes the sRGB gamma, because the brightness weights below apply to linear light. Pure
    // green gives 0.7152 and gets dark text, pure red gives only 0.2126 and gets white text.
    auto linear = [](float c) { return c <= 0.04045f ? c / 12.92f : std::pow((c + 0.055f) / 1.055f, 2.4f); };
    auto c = configuration.ColorSets[0].Primary();
    bool isLight = 0.2126f * linear(c.r) + 0.7152f * linear(c.g) + 0.0722f * linear(c.b) > 0.3f;
    GetObject().Get<Graphic>().SetColor(isLight ? Common::Kit::Ink : Common::Kit::Paper);
}

void SpriteApplicator::ApplyConfiguration(const WidgetConfiguration& configuration) {
    auto& image = GetObject().Get<Image>();
    auto& graphics = configuration.Graphics;
    // An entry can exist and still be empty, so both are checked before it is dereferenced.
    if (configurationIndex >= graphics.size() || !graphics[configurationIndex])
        return image.SetAlpha(0);
    // If no picture has this name, the image keeps its previous sprite and alpha.
    if (auto sprite = GetGraphic(*graphics[configurationIndex], type)) {
        image.SetSprite(std::move(sprite));
        image.SetAlpha(1);
    }
}

void TextApplicator::ApplyConfiguration(const WidgetConfiguration& configuration) {
    GetObject().Get<Text>().SetText(configuration.Text.value_or(""));
}

} // namespace Kinetra
