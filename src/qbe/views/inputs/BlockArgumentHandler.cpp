/*
 * Gives access to the looks and icons of values through one shared object. Looks come from a
 * provider that the app can replace, with a conspicuous default until then; icons come from the
 * current `CanvasLinks` and do not depend on the provider.
 */
#include "BlockArgumentHandler.h"

#include "foundation/logging/Log.h"
#include "qbe/views/CanvasLinks.h"

namespace Programming {

namespace {

Logger::ILog& log = Logger::LogManager::GetLogger("Programming.DefaultParameterLookProvider");

void WarnOf(std::string_view function) {
    // Nothing remembers earlier warnings, so each call of the default provider logs one.
    log.Warn("You have not provided QBEBridge.BlockArgumentHandler.ParameterLookProvider with an implementation of "
             "IParameterLookProvider, but are trying to call ",
             function, "() on the default Provider!");
}

} // namespace

std::shared_ptr<IParameterValueLook> DefaultParameterLookProvider::GetLookFromFlavor(ValueFlavourType, int) {
    WarnOf("GetLookFromFlavor");
    return std::make_shared<DefaultParameterValueLook>();
}

Engine::Color DefaultParameterLookProvider::GetColorFromFlavor(ValueFlavour, int) {
    WarnOf("GetColorFromFlavor");
    return {1, 0, 1, 1};
}

BlockArgumentHandler& BlockArgumentHandler::Instance() {
    static BlockArgumentHandler handler;
    return handler;
}

IParameterLookProvider& BlockArgumentHandler::ParameterLookProvider() {
    // The default is created on first use, and again after a null provider was set. Do not keep
    // the returned reference, since setting another provider may destroy this one.
    if (!lookProvider)
        lookProvider = std::make_shared<DefaultParameterLookProvider>();
    return *lookProvider;
}

Engine::SpritePtr BlockArgumentHandler::GetLibraryIconForIndex(int sound) const {
    return CanvasLinks::Current().SoundIcon(sound);
}

Engine::SpritePtr BlockArgumentHandler::GetVariableIconForIndex(int variable) const {
    return CanvasLinks::Current().VariableIcon(variable);
}

} // namespace Programming
