#pragma once

#include <algorithm>
#include <unordered_map>
#include <vector>

namespace Common {

// Returns a function that calls the given one only once for each argument and caches the results.
template <class Argument, class Function>
auto Memo(Function function) {
    using Result = std::invoke_result_t<Function&, const Argument&>;
    return [function, results = std::unordered_map<Argument, Result>()](const Argument& argument) mutable {
        auto known = results.find(argument);
        if (known == results.end())
            known = results.emplace(argument, function(argument)).first;
        return known->second;
    };
}

template <class T>
void TryAdd(std::vector<T>& list, const std::type_identity_t<T>& item) {
    if (std::find(list.begin(), list.end(), item) == list.end())
        list.push_back(item);
}

// Removes only the first equal item.
template <class T>
void TryRemove(std::vector<T>& list, const std::type_identity_t<T>& item) {
    if (auto found = std::find(list.begin(), list.end(), item); found != list.end())
        list.erase(found);
}

template <class T, class Random>
std::vector<T> Shuffle(std::vector<T> list, Random& random) {
    std::shuffle(list.begin(), list.end(), random);
    return list;
}

} // namespace Common
