#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

namespace Engine {

// Fetches files from the network. Without a device there is none.
class Web {
public:
    struct Answer {
        std::vector<std::uint8_t> content{};
        std::string error{}; // empty for a success
    };
    using OnAnswer = std::function<void(Answer)>;

    virtual ~Web() = default;

    // Only over an encrypted connection, to its end. The answer comes from the main loop, never inside the call.
    virtual void Get(const std::string& /*url*/, OnAnswer /*onAnswer*/) {}

    static Web& Current() { return *current; }
    static void SetCurrent(Web* web) { current = web ? web : &none; }

private:
    static Web none;
    static Web* current;
};

inline Web Web::none;
inline Web* Web::current = &Web::none;

} // namespace Engine
