/*
 * Builds the message of the exception for a missing object, with the component's name once
 * `nameOwner` is set.
 */
#include "Lifetime.h"

#include "Guard.h"

namespace Engine {

MissingReference::MissingReference(std::type_index wanted, const std::string& whose)
    : std::logic_error("There is no " + NameOf(wanted) + whose + ".") {}

MissingReference::MissingReference(std::type_index wanted, const AnyRef& reference)
    : MissingReference(wanted, nameOwner ? nameOwner(&reference) : "") {}

} // namespace Engine
