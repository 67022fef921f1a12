#pragma once

#include <vector>

namespace Engine {

// What the device hears. Without a device there is nothing.
class Microphone {
public:
    virtual ~Microphone() = default;

    // True as long as nobody knows better: the first question begins to look for one.
    virtual bool IsPresent() { return false; }
    // Listens from now on. A second call changes nothing.
    virtual void Start(int /*frequency*/) {}
    virtual void Stop() {}
    // What was heard since the last call, in one channel; of a long time only the end.
    virtual std::vector<float> Take() { return {}; }

    static Microphone& Current() { return *current; }
    static void SetCurrent(Microphone* microphone) { current = microphone ? microphone : &none; }

private:
    static Microphone none;
    static Microphone* current;
};

inline Microphone Microphone::none;
inline Microphone* Microphone::current = &Microphone::none;

} // namespace Engine
