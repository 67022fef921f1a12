/*
 * Turns a block definition into a finished background under a given parent object.
 * `BuildBackground` delivers the tree of objects and its handler, then sockets or operator pieces
 * get sprite IDs that depend on whether their value is a number or a truth value. Custom blocks
 * also get a signal plate. Only then does the handler collect and paint the pieces, so everything
 * with a skin has to be in the tree before that step. The result also lists the places where icons
 * can go.
 */
#include "BlockBackgroundFactory.h"

#include "BackgroundTemplates.h"
#include "foundation/logging/Log.h"
#include "qbe/files/pictures/FallbackGraphics.h"
#include "qbe/model/CompositeBlocks.h"
#include "qbe/views/CanvasLinks.h"

#include <stdexcept>

namespace Programming::BlockBackgroundFactory {

using namespace Engine;
using enum BlockSkinSpriteID;

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.ValueFlavourIconLoader");

namespace {

// Returns true for numbers and false for truth values. Throws for other types, because there is no skin for them.
bool IsNumber(ParameterValueType type) {
    if (type == ParameterValueType::Decimal || type == ParameterValueType::Integer)
        return true;
    if (type != ParameterValueType::Boolean)
        throw std::out_of_range("There is no skin for values of type " + ToText(type));
    return false;
}

// A custom path must start with a slash; other non-empty paths give a warning and the sprite for
// unknown icons. If the library has no icon for the path, the search goes on with the value
// flavour, which needs a constant flavour and a factory. Returns null if no source has an icon,
// and `AddParameterIcon` then adds nothing.
SpritePtr IconOf(const ParameterDefinition& definition) {
    auto& links = CanvasLinks::Current();
    auto& path = definition.CustomFlavourIconPath;
    if (!path.empty() && !path.starts_with('/')) {
        log.Warn("Unknown icon: ", path);
        return FallbackGraphics::UnknownSprite;
    }
    if (auto icon = path.empty() ? nullptr : links.LibraryIcon(path))
        return icon;
    auto& rule = definition.ValueFlavourRule;
    auto factory = rule.Rule() ? nullptr : links.ValueFlavourIconFactory;
    return factory ? factory->GetValueFlavourIcon(rule.Constant().Type()) : nullptr;
}

// Adds an icon above the socket, to show what the parameter means. Blocks with one parameter usually get no icon.
void AddParameterIcon(const BlockDefinition& block, const ParameterDefinition& parameter, Object& socket) {
    // A lone parameter still gets its icon if the block asks for it or if the parameter names a
    // custom one.
    if (block.ParameterDefinitions().size() == 1 && !block.ShowSingleParameterIcon() &&
        parameter.CustomFlavourIconPath.empty())
        return;
    if (auto icon = IconOf(parameter))
        socket.AddChild(Node{"Icon", Anchored(Place::Bottom, 26, 26, 0, 24),
                             Image({.sprite = icon, .keepsAspect = true, .receivesPointer = false})}
                            .Take());
}

void AddParameters(const BlockDefinition& definition, BackgroundHandlerWithParameters& background) {
    bool isReporter = definition.Shape() == BlockShape::RegularData;
    for (auto& parameter : definition.ParameterDefinitions()) {
        auto type = parameter->ValueType;
        // These two types are rejected before a socket is built, so that the message can name the
        // parameter. Other types without a skin make `IsNumber` throw further down.
        if (type == ParameterValueType::Undefined || type == ParameterValueType::String)
            throw std::invalid_argument("Parameter Name: " + parameter->Name + " has wrong ParameterValueType. It is " +
                                        ToText(type));
        auto built = ParameterTemplate(isReporter);
        auto& socket = built.view;
        background.ParameterOrigin->AddChild(built.Take());
        background.AddParameter(socket);
        AddParameterIcon(definition, *parameter, socket.ParameterImage->GetObject());
        if (isReporter)
            socket.ParameterImage->SetSpriteID(IsNumber(type) ? ReporterNumInput : ReporterBoolInput);
        else
            socket.ParameterImage->SetSpriteID(IsNumber(type) ? ParameterNumInput : ParameterBoolInput);
    }
}

// Needs two parameters, because `at` throws for a missing one: index 0 is the left operand, index
// 1 the right one. Pieces for the palette and for the canvas get their IDs together. An operator
// that compares two numbers, for example, gets a truth value output and two number inputs.
void SetOperatorSkins(const DataBlockDefinition& definition, OperatorBackgroundHandler& background) {
    bool givesNumber = IsNumber(definition.ValueType());
    background.PaletteOutput->SetSpriteID(givesNumber ? BinaryOperatorValueOutputPalette
                                                      : BinaryOperatorBoolOutputPalette);
    background.BlockOutput->SetSpriteID(givesNumber ? ReporterNumKnob : ReporterBoolKnob);
    auto takesNumber = [&](std::size_t index) {
        return IsNumber(definition.ParameterDefinitions().at(index)->ValueType);
    };
    bool left = takesNumber(0);
    background.PaletteLeftInput->SetSpriteID(left ? BinaryOperatorLeftValueInputPalette
                                                  : BinaryOperatorLeftBoolInputPalette);
    background.LeftInput->SetSpriteID(left ? BinaryOperatorNumInput : BinaryOperatorBoolInput);
    background.LiteralBlockLeft->SetSpriteID(left ? LiteralPaletteLeftNumber : LiteralPaletteLeftBool);
    bool right = takesNumber(1);
    background.PaletteRightInput->SetSpriteID(right ? BinaryOperatorRightValueInputPalette
                                                    : BinaryOperatorRightBoolInputPalette);
    background.RightInput->SetSpriteID(right ? BinaryOperatorNumInput : BinaryOperatorBoolInput);
    background.LiteralBlockRight->SetSpriteID(right ? LiteralPaletteRightNumber : LiteralPaletteRightBool);
}

// Adds the colored area behind the icon of a custom block. Programs can change its color.
void AddSignalImage(BlockViewBackgroundHandler& background) {
    // The plate is a square that leaves 14 units of the overlay's height free but never exceeds
    // 108: a height of 100 gives 86, a height of 150 gives 108.
    constexpr float largest = 108, margin = 14;
    float size = std::min(largest, background.BodyOverlay->Rect().Height() - margin);
    Engine::Image plate({.sprite = "blocks/signal.svg", .color = {1, 1, 1, 0}, .receivesPointer = false});
    background.BodyOverlay->AddChild(
        Engine::Node{"Signal", Engine::Sized(size, size), std::move(plate) >> background.AllSignalImages}.Take());
}

} // namespace

BlockBackground CreateBlockBackground(const BlockDefinition& definition, Engine::Object& parent) {
    auto [object, handler] = BuildBackground(definition);
    handler.BlockShape = definition.Shape();
    // Null for instructions. Backgrounds for operators and regular reporters must therefore only
    // be built for a `DataBlockDefinition`, because the branches below dereference this pointer.
    auto reporter = dynamic_cast<const DataBlockDefinition*>(&definition);
    if (auto background = dynamic_cast<OperatorBackgroundHandler*>(&handler)) {
        SetOperatorSkins(*reporter, *background);
    } else {
        if (auto value = dynamic_cast<RegularDataBlockBackgroundHandler*>(&handler))
            value->OutputImage->SetSpriteID(IsNumber(reporter->ValueType()) ? ReporterNumKnob : ReporterBoolKnob);
        // The cast is unchecked, so each handler that is not for an operator must derive from
        // `BackgroundHandlerWithParameters`.
        AddParameters(definition, static_cast<BackgroundHandlerWithParameters&>(handler));
    }
    // Attached only after the skins are chosen, so an exception for an unsupported type leaves the
    // parent unchanged. It comes before the signal plate, whose size depends on the overlay's
    // height within the parent.
    parent.AddChild(std::move(object)).SetAsFirstSibling();
    if (dynamic_cast<const ICompositeBlockDefinition*>(&definition))
        AddSignalImage(handler);
    // Only collected pieces are painted, and the plate's color is saved here as the normal signal
    // color, so both must exist by now. The IDs chosen above were merely stored; `Paint` loads the
    // pictures.
    handler.CollectImages();
    handler.Paint(definition);

    std::vector<BlockOverlayContainer> overlays{{handler.BodyOverlay, BlockOverlayType::Body}};
    if (auto lanes = dynamic_cast<IfElseInstructionBackgroundHandler*>(&handler))
        for (auto& place : {lanes->TopInnerIconOverlay, lanes->BottomInnerIconOverlays})
            overlays.push_back({place, BlockOverlayType::Auxiliary});
    return {handler, std::move(overlays)};
}

} // namespace Programming::BlockBackgroundFactory
