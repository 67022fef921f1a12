#pragma once

#include <cstdint>
#include <string>

namespace Engine {

enum class SystemKind { Android, IOS, Other };

// What the app asks of the system around it. Without a device nothing happens.
class System {
public:
    virtual ~System() = default;

    virtual SystemKind Kind() const { return SystemKind::Other; }

    // Shows a web page, or a new mail to an address, in the user's own program for it.
    virtual void OpenLink(const std::string& /*address*/) {}
    // The app ends after the present frame.
    virtual void Quit(int /*exitCode*/) {}
    virtual void KeepScreenOn(bool /*on*/) {}
    // Of this app, in bytes; 0 where the system does not tell.
    virtual std::int64_t MemoryInUse() const { return 0; }

    static System& Current() { return *current; }
    static void SetCurrent(System* system) { current = system ? system : &none; }

private:
    static System none;
    static System* current;
};

inline System System::none;
inline System* System::current = &System::none;

} // namespace Engine
