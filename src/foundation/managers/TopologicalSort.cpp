/*
 * Orders managers by a depth-first walk over their declared dependencies. A visit first visits
 * what the manager needs and then appends the manager itself, so dependencies come first. Both
 * lists go to the debug log once the sort has succeeded.
 */
#include "TopologicalSort.h"

#include "foundation/logging/Log.h"

#include <functional>
#include <map>

namespace Common {

namespace {

Logger::ILog& log = Logger::LogManager::GetLogger("Modules.Common.Util.TopologicalSort");

std::type_index TypeOf(const IManager& manager) {
    // For a polymorphic object, typeid gives the runtime class. A dependency on a base class
    // therefore does not match a derived manager.
    return typeid(manager);
}

ManagerTypes DependenciesOf(const IManager& manager) {
    return manager.DependencyTypes().value_or(ManagerTypes());
}

std::string ShortName(std::type_index type) {
    auto name = FullName(type);
    // Without a dot, rfind returns npos, and npos + 1 wraps to 0, so the whole name is kept.
    return name.substr(name.rfind('.') + 1);
}

void PrintList(const char* listName, const ManagerList& managers) {
    if (!log.IsEnabled(Logger::LogLevel::DEBUG))
        return;
    auto text = std::string(listName) + ": \n";
    for (auto& manager : managers) {
        auto dependencies = DependenciesOf(*manager);
        text += ShortName(TypeOf(*manager)) + (dependencies.empty() ? "\n" : " depends on : \n");
        for (auto type : dependencies)
            text += "\t" + ShortName(type) + "\n";
    }
    log.Debug(text);
}

} // namespace

ManagerList TopologicalSort(const ManagerList& managers) {
    enum class NodeState { UnProcessed, Processing, Processed };
    std::vector<NodeState> states(managers.size());
    std::map<std::type_index, std::size_t> firstOfClass;
    // If a class occurs twice, try_emplace keeps the first index. The later manager is still
    // sorted, but no dependency leads to it.
    for (std::size_t i = 0; i < managers.size(); ++i)
        firstOfClass.try_emplace(TypeOf(*managers[i]), i);

    ManagerList sorted;
    std::function<void(std::size_t)> visit = [&](std::size_t index) {
        auto& manager = *managers[index];
        if (states[index] == NodeState::Processed)
            return;
        // The walk has come back to a manager whose dependencies are still being visited. If A
        // needs B and B needs A, the third call, for A again, throws.
        if (states[index] == NodeState::Processing)
            throw CycleDependencyException("Cycle dependency found in : " + FullName(TypeOf(manager)));
        states[index] = NodeState::Processing;
        for (auto type : DependenciesOf(manager)) {
            auto needed = firstOfClass.find(type);
            if (needed == firstOfClass.end())
                throw std::out_of_range(FullName(TypeOf(manager)) + " depends on " + FullName(type) +
                                        ", which does not exist");
            visit(needed->second);
        }
        states[index] = NodeState::Processed;
        // If the list is A, B, C and A needs C, the result is C, A, B.
        sorted.push_back(manager);
    };
    for (std::size_t i = 0; i < managers.size(); ++i)
        visit(i);

    PrintList("Unsorted list", managers);
    PrintList("Sorted list", sorted);
    return sorted;
}

} // namespace Common
