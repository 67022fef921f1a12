#pragma once

#include "engine/core/Lifetime.h"

#include <algorithm>
#include <vector>

namespace Common {

// A set of objects, in the order in which they were added. Destroyed objects are removed automatically.
template <class T>
class WeakSet {
public:
    void Add(T& element) {
        if (!Contains(element))
            elements.emplace_back(element);
    }
    void Remove(const T& element) {
        std::erase_if(elements, [&](auto& other) { return other == &element; });
    }
    bool Contains(const T& element) const {
        return std::any_of(elements.begin(), elements.end(), [&](auto& other) { return other == &element; });
    }
    std::size_t Count() const { return GetElementSet().size(); }

    // Returns a copy, so that the set may be changed during an iteration. If an object is destroyed during the
    // iteration, its reference becomes null.
    std::vector<Engine::Ref<T>> GetElementSet() const {
        std::erase_if(elements, [](auto& element) { return !element; });
        return elements;
    }

private:
    mutable std::vector<Engine::Ref<T>> elements;
};

} // namespace Common
