#pragma once

#include "engine/core/Lifetime.h"

#include <algorithm>
#include <vector>

namespace Common {

// Objects that drop out by themselves when they are destroyed. Keeps their order.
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

    // A copy: whoever walks it may change the set, and finds an element that was destroyed meanwhile to be none.
    std::vector<Engine::Ref<T>> GetElementSet() const {
        std::erase_if(elements, [](auto& element) { return !element; });
        return elements;
    }

private:
    mutable std::vector<Engine::Ref<T>> elements;
};

} // namespace Common
