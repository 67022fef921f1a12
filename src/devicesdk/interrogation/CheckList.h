#pragma once

#include "foundation/logging/Log.h"

#include <algorithm>
#include <concepts>
#include <functional>
#include <stdexcept>
#include <string>
#include <variant>
#include <vector>

namespace Voxa {

// The answers that a step waits for. One that comes is minor progress, the last one is major progress. Any progress may
// end whoever waits, so he is held by the caller.
template <class Key, class Value = std::monostate>
class CheckList {
public:
    using Action = std::function<void()>;

    CheckList(Action newOnMinorProgress, Action newOnMajorProgress)
        : onMinorProgress(std::move(newOnMinorProgress)), onMajorProgress(std::move(newOnMajorProgress)) {}

    // A suspended list is never stable: what comes while the questions are still being asked does not complete it.
    bool IsStable() const { return waitingFor.empty() && !suspended; }
    void Suspend() { suspended = true; }
    void Resume() {
        suspended = false;
        CheckWhetherStable();
    }

    // Fails when the key is awaited already.
    void MarkAsPending(const Key& key, Value value = {}) {
        if (Find(key))
            throw std::logic_error("Already waiting for " + Text(key));
        waitingFor.push_back({key, std::move(value)});
    }
    // None when the key is not awaited.
    const Value* Find(const Key& key) const {
        auto found = Position(key);
        return found == waitingFor.end() ? nullptr : &found->second;
    }
    void CheckOff(const Key& key) {
        auto found = Position(key);
        if (found == waitingFor.end())
            return;
        [[maybe_unused]] auto kept = std::move(*found); // the callbacks may run in what belongs to it
        waitingFor.erase(found);
        static Logger::ILog& log = Logger::LogManager::GetLogger("Voxa.CheckListBase");
        if (log.IsEnabled(Logger::LogLevel::DEBUG))
            log.Debug("Checking off ", Text(key), "; still waiting for ", waitingFor.size());
        CheckWhetherStable();
    }
    void MinorProgressDidHappen() { onMinorProgress(); }

    // What is still awaited, if anything is; `details` adds to a line what there is to say of its value.
    template <class Details>
    void ReportMissing(std::string& report, Details details) const {
        if (waitingFor.empty())
            return;
        report += "Missing: {\n";
        for (auto& [key, value] : waitingFor) {
            report += "- " + Text(key);
            details(report, value);
            report += '\n';
        }
        report += '}';
    }
    void ReportMissing(std::string& report) const {
        ReportMissing(report, [](auto&, auto&) {});
    }

private:
    using Entries = std::vector<std::pair<Key, Value>>;

    typename Entries::const_iterator Position(const Key& key) const {
        return std::find_if(waitingFor.begin(), waitingFor.end(), [&](auto& entry) { return entry.first == key; });
    }
    void CheckWhetherStable() { IsStable() ? onMajorProgress() : onMinorProgress(); }
    static std::string Text(const Key& key) {
        if constexpr (std::same_as<Key, std::string>)
            return key;
        else if constexpr (std::integral<Key>)
            return std::to_string(key);
        else
            return ToText(key);
    }

    Action onMinorProgress, onMajorProgress;
    Entries waitingFor; // in the order of asking
    bool suspended = false;
};

} // namespace Voxa
