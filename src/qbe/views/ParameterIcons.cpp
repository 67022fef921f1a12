/*
 * Adds small icons above the parameters of a block and positions them in a row. The constructor
 * creates the images once, and `Place` only moves them, so it can run again whenever the parameter
 * sizes change.
 */
#include "ParameterIcons.h"

#include "CanvasLinks.h"
#include "engine/ui/Template.h"
#include "foundation/logging/Log.h"
#include "foundation/ui/TransformExtensions.h"

namespace Programming {

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.ValueFlavourIconLoader");

namespace {

Engine::SpritePtr IconForParameter(const ParameterDefinition& definition) {
    auto& links = CanvasLinks::Current();
    auto& path = definition.CustomFlavourIconPath;
    if (!path.empty() && !path.starts_with('/')) {
        log.Warn("Unknown icon: ", path);
        return links.UnknownIcon;
    }
    if (auto icon = path.empty() ? nullptr : links.LibraryIcon(path))
        return icon;
    // Without a library icon, the type of the constant selects the picture. A flavour that is
    // given by a rule gets none.
    auto& rule = definition.ValueFlavourRule;
    auto factory = rule.Rule() ? nullptr : links.ValueFlavourIconFactory;
    return factory ? factory->GetValueFlavourIcon(rule.Constant().Type()) : nullptr;
}

} // namespace

ParameterIcons::ParameterIcons(const BlockDefinition& definition, Engine::Object& parent) : shape(definition.Shape()) {
    auto& parameters = definition.ParameterDefinitions();
    // Leaves `icons` empty, so `Place` has nothing to move.
    if (parameters.size() == 1 && !definition.ShowSingleParameterIcon() &&
        parameters.front()->CustomFlavourIconPath.empty())
        return;
    for (auto& parameter : parameters) {
        // Added even if no picture is found, so that indexes in `icons` match those of the
        // parameters.
        auto& icon = icons.emplace_back();
        if (auto sprite = IconForParameter(*parameter))
            parent.AddChild(Engine::Node{
                "Parameter icon", Engine::Anchored(Engine::Place::TopLeft, 26, 26, 0, 104, Engine::Place::Top),
                Engine::Image({.sprite = sprite, .keepsAspect = true, .receivesPointer = false}) >> icon}
                                .Take());
    }
}

void ParameterIcons::Place(std::span<const SnapPointDimension> sizes, bool inPalette) const {
    bool isValue = shape == BlockShape::RegularData;
    float x = shape == BlockShape::Start || shape == BlockShape::Pill ? 51.0f : isValue ? -2.0f : 4.0f;
    if (inPalette)
        x += (icons.size() >= 2 ? 10.0f : 0) + (isValue ? 0 : 4.0f);
    // `sizes` needs an entry for each icon. If x starts at 4 and each size has `Side1` 5 and
    // `Total()` 60, the icons are placed at 9 and 69. A missing icon still takes up its width.
    for (std::size_t i = 0; i < icons.size(); x += sizes[i++].Total())
        if (icons[i])
            Common::SetAnchoredXPosition(icons[i]->Rect(), x + sizes[i].Side1);
}

} // namespace Programming
