#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

namespace Engine {

// Downloads files. Without a device, no request is ever answered.
class Web {
public:
    struct Answer {
        std::vector<std::uint8_t> content{};
        std::string error{}; // empty for a success
    };
    using OnAnswer = std::function<void(Answer)>;

    virtual ~Web() = default;

    // Downloads a file. Accepts only encrypted connections, even after redirects. The callback runs later from the main
    // loop, never during this call.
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
