/*
 * Finds managers by their exact class and turns class names into the dotted form used in logs. The
 * constructor rejects duplicate classes, so the search in Find has at most one match.
 */
#include "IManager.h"

#include "engine/core/Guard.h"
#include "foundation/logging/Log.h"

#include <set>
#include <stdexcept>

namespace Common {

namespace {
Logger::ILog& log = Logger::LogManager::GetLogger("Modules.Common.Manager.ManagerBundle");
}

ManagerBundle::ManagerBundle(Entries newManagers) : managers(std::move(newManagers)) {
    std::set<std::type_index> types;
    // Reads the member, because newManagers has already been moved from.
    for (auto& [type, manager] : managers)
        if (!types.insert(type).second)
            throw std::invalid_argument("There are two managers of the class " + FullName(type));
}

IManager* ManagerBundle::Find(std::type_index type) const {
    for (auto& [other, manager] : managers)
        if (other == type)
            return manager.Get();
    log.Error("Trying to get a manager that isn't set as a dependency: ", FullName(type));
    return nullptr;
}

std::string FullName(std::type_index type) {
    auto name = Engine::NameOf(type);
    // Each search resumes where the last dot was written, so "A::B::C" becomes "A.B::C" and then
    // "A.B.C".
    for (auto at = name.find("::"); at != std::string::npos; at = name.find("::", at))
        name.replace(at, 2, ".");
    return name;
}

} // namespace Common
