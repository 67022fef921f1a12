#pragma once

#include <vector>

namespace Engine {

// An animation curve: a value over time, given by keys with slopes. Before the first key, the curve has the value of
// the first key. After the last key, it has the value of the last key.
class Curve {
public:
    struct Key {
        float time = 0, value = 0;
        float slopeIn = 0, slopeOut = 0; // an infinite slope holds the value until the next key
    };

    Curve() = default;
    explicit Curve(std::vector<Key> newKeys);

    static Curve Linear(float fromTime, float fromValue, float toTime, float toValue);

    float Evaluate(float time) const;

private:
    std::vector<Key> keys;
};

} // namespace Engine
