#pragma once

#include <cstdint>
#include <string>

namespace Engine {

enum class SystemKind { Android, IOS, Other };

// Requests of the app to the operating system. Without a device, they do nothing.
class System {
public:
    virtual ~System() = default;

    virtual SystemKind Kind() const { return SystemKind::Other; }

    // Opens a web page, or a new mail to an address, in the user's default program.
    virtual void OpenLink(const std::string& /*address*/) {}
    // Ends the app after the current frame.
    virtual void Quit(int /*exitCode*/) {}
    virtual void KeepScreenOn(bool /*on*/) {}
    // Returns the memory that this app uses, in bytes. 0 if the system does not report it.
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
