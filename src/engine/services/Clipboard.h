#pragma once

#include <string>
#include <utility>

namespace Engine {

// Text that travels between programs. Without a device it stays in this one.
class Clipboard {
public:
    virtual ~Clipboard() = default;
    virtual std::string GetText() const { return text; }
    virtual void SetText(std::string newText) { text = std::move(newText); }

    static Clipboard& Current() { return *current; }
    static void SetCurrent(Clipboard* clipboard) { current = clipboard ? clipboard : &own; }

private:
    std::string text;

    static Clipboard own;
    static Clipboard* current;
};

inline Clipboard Clipboard::own;
inline Clipboard* Clipboard::current = &Clipboard::own;

} // namespace Engine
