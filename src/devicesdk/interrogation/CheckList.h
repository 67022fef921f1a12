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

// The responses that an interrogation step is waiting for. The last response calls `onMajorProgress`, all other
// responses call `onMinorProgress`. These callbacks may release the object that contains this list, so that object must
// be kept alive while a function of the list runs.
template <class Key, class Value = std::monostate>
class CheckList {
public:
    using Action = std::function<void()>;

    CheckList(Action newOnMinorProgress, Action newOnMajorProgress)
        : onMinorProgress(std::move(newOnMinorProgress)), onMajorProgress(std::move(newOnMajorProgress)) {}

    // A stable list waits for no more responses. Call `Suspend` before you send several requests, and `Resume`
    // afterwards. Otherwise an early response could make the list stable before all requests have been added.
    bool IsStable() const { return waitingFor.empty() && !suspended; }
    void Suspend() { suspended = true; }
    void Resume() {
        suspended = false;
        CheckWhetherStable();
    }

    // Adds the key of a response that the list should wait for. Throws if the list already contains the key.
    void MarkAsPending(const Key& key, Value value = {}) {
        if (Find(key))
            throw std::logic_error("Already waiting for " + Text(key));
        waitingFor.push_back({key, std::move(value)});
    }
    // Returns the value that was added with the key, or null if the list does not contain the key.
    const Value* Find(const Key& key) const {
        auto found = Position(key);
        return found == waitingFor.end() ? nullptr : &found->second;
    }
    void CheckOff(const Key& key) {
        auto found = Position(key);
        if (found == waitingFor.end())
            return;
        // Keeps the value alive until the end of this function, because its own code may have led to this call: a
        // `ServiceInterrogator` is checked off while it reports its result.
        [[maybe_unused]] auto kept = std::move(*found);
        waitingFor.erase(found);
        static Logger::ILog& log = Logger::LogManager::GetLogger("Voxa.CheckListBase");
        if (log.IsEnabled(Logger::LogLevel::DEBUG))
            log.Debug("Checking off ", Text(key), "; still waiting for ", waitingFor.size());
        CheckWhetherStable();
    }
    void MinorProgressDidHappen() { onMinorProgress(); }

    // Appends the pending keys to the report, if there are any. `details` can add information about the value of each
    // key.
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
    void CheckWhetherStable() {
        if (IsStable())
            onMajorProgress();
        else
            onMinorProgress();
    }
    static std::string Text(const Key& key) {
        if constexpr (std::same_as<Key, std::string>)
            return key;
        else if constexpr (std::integral<Key>)
            return std::to_string(key);
        else
            return ToText(key);
    }

    Action onMinorProgress, onMajorProgress;
    Entries waitingFor;
    bool suspended = false;
};

} // namespace Voxa
