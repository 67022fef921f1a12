#pragma once

#include <filesystem>
#include <functional>
#include <map>
#include <string>
#include <string_view>

namespace Engine {

// Small settings that outlive the process, by key. They are kept in memory; `Flush` writes them into their file, which
// a kill at any moment leaves whole. The device flushes too: a moment after a change, on pause and on quit.
class Preferences {
public:
    // Without a file they end with the process.
    explicit Preferences(std::filesystem::path newFile = {});

    bool Has(std::string_view key) const { return values.find(key) != values.end(); }
    std::string GetText(std::string_view key, std::string_view otherwise = {}) const;
    int GetInteger(std::string_view key, int otherwise = 0) const;

    void SetText(std::string_view key, std::string_view value);
    void SetInteger(std::string_view key, int value) { SetText(key, std::to_string(value)); }
    void Remove(std::string_view key);
    void RemoveAll();

    // An error is thrown as `std::filesystem::filesystem_error`; the next flush tries again.
    void Flush();

    static Preferences& Current();
    static void SetCurrent(Preferences* preferences);

private:
    std::filesystem::path file;
    std::map<std::string, std::string, std::less<>> values;
    bool changed = false;
};

} // namespace Engine
