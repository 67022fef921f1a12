#pragma once

#include "Event.h"

#include <exception>
#include <string>
#include <typeindex>

namespace Engine {

enum class MessageKind { Error, Assertion, Warning, Log, Exception };

// Raised for each reported message, with its kind, its text and, for an exception, where it was caught. The log
// subscribes to it. Without subscribers, or in a debug build, messages are written to standard error.
Event<MessageKind, const std::string&, const std::string&>& Messages();
void Report(MessageKind kind, const std::string& text, const std::string& where = {});

void ReportException(std::exception_ptr error, const char* where) noexcept;

// Runs the callback. If it throws an exception, the exception is reported, and the caller continues. Returns whether
// the callback succeeded.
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

// Returns the type and the message of an exception, as logs show them.
std::string Describe(std::exception_ptr error);

// Returns the name of a class with its namespaces, such as Engine::Object.
std::string NameOf(std::type_index type);

// Whether the app was started with `--debug`. It then logs more and shows developer tools.
bool IsDebugBuild();
void SetDebugBuild(bool debug);

} // namespace Engine
