#pragma once

#include <string>
#include <utility>

namespace Engine {

// The system's clipboard, for text. Without a device, as in tests, the text stays within the app.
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
