/*
 * Passes each reported message to the subscribers of one shared event, and also writes it to
 * standard error in a debug build or if there are no subscribers. Exceptions are first turned into
 * text, from their demangled type name and their message, and then take the same path.
 */
#include "Guard.h"

#include <cstdio>
#include <cstdlib>
#include <cxxabi.h>

namespace Engine {

namespace {
bool debugBuild = false;
}

Event<MessageKind, const std::string&, const std::string&>& Messages() {
    static Event<MessageKind, const std::string&, const std::string&> messages;
    return messages;
}

void Report(MessageKind kind, const std::string& text, const std::string& where) {
    if (Messages().HasSubscribers())
        Messages()(kind, text, where);
    if (debugBuild || !Messages().HasSubscribers())
        std::fprintf(stderr, "%s%s%s\n", text.c_str(), where.empty() ? "" : "\n", where.c_str());
}

void ReportException(std::exception_ptr error, const char* where) noexcept {
    try {
        Report(MessageKind::Exception, Describe(error), std::string("in ") + where);
    } catch (...) {
        // A subscriber or an allocation may throw here too, and an exception that leaves a
        // `noexcept` function would end the process.
        std::fprintf(stderr, "An error in %s could not be logged.\n", where);
    }
}

std::string Describe(std::exception_ptr error) {
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& known) {
        return NameOf(typeid(known)) + ": " + known.what();
    } catch (...) {
        return "Unknown error";
    }
}

std::string NameOf(std::type_index type) {
    int status = 0;
    // `__cxa_demangle` allocates the name with `malloc`, so `std::free` must release it.
    std::unique_ptr<char, decltype(&std::free)> name(abi::__cxa_demangle(type.name(), nullptr, nullptr, &status),
                                                     &std::free);
    return status == 0 ? name.get() : type.name();
}

bool IsDebugBuild() {
    return debugBuild;
}

void SetDebugBuild(bool debug) {
    debugBuild = debug;
}

} // namespace Engine
