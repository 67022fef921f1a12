/*
 * Finds the library for the two flavours whose values are picked from one, variables and sounds;
 * the manager concerned must already exist.
 */
#include "BigLib.h"

#include "SoundLibrary.h"
#include "VariableIconLibrary.h"

namespace Programming {

std::shared_ptr<const ITypedBigLib<int>> GetBigLib(ValueFlavour flavour) {
    if (flavour == ValueFlavourType::VariableID)
        return VariableIconLibrary::Instance->BigLibrary();
    if (flavour == ValueFlavourType::SoundID)
        return SoundLibrary::Instance->SoundBigLibrary();
    return nullptr;
}

} // namespace Programming
