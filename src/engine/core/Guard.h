#pragma once

#include "Event.h"

#include <exception>
#include <string>
#include <typeindex>

namespace Engine {

enum class MessageKind { Error, Assertion, Warning, Log, Exception };

// What the engine itself has to say: kind, text and, for an exception, where it was caught. The log listens here; while
// nobody does, the texts go to standard error.
Event<MessageKind, const std::string&, const std::string&>& Messages();
void Report(MessageKind kind, const std::string& text, const std::string& where = {});

void ReportException(std::exception_ptr error, const char* where) noexcept;

// Calls back into the app. An error is reported and ends this callback only. Answers whether there was none.
template <class Callback>
bool Guard(const char* where, Callback&& callback) noexcept {
    HoldGone none(false);
    try {
        callback();
        return true;
    } catch (...) {
        ReportException(std::current_exception(), where);
        return false;
    }
}

// Its type and message, as logs show them.
std::string Describe(std::exception_ptr error);

// A class with its namespaces: Engine::Object.
std::string NameOf(std::type_index type);

// A debug build is a way to run, not to compile: it logs more and shows developer tools.
bool IsDebugBuild();
void SetDebugBuild(bool debug);

} // namespace Engine
