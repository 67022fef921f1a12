#pragma once

#include <vector>

namespace Kinetra {

// Whether several fingers count: the latest wish that was not taken back decides. Without any the last one lasts.
class TouchInputAdapter {
public:
    void EnableMultiTouch(const void* source) { Set(source, true); }
    void DisableMultiTouch(const void* source) { Set(source, false); }
    void RevertMultiTouch(const void* source);

private:
    struct Wish {
        const void* source;
        bool enabled;
    };

    void Set(const void* source, bool enabled);
    void Apply() const;

    std::vector<Wish> stack; // the latest last
};

} // namespace Kinetra
