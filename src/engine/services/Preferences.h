#pragma once

#include <filesystem>
#include <functional>
#include <future>
#include <map>
#include <string>
#include <string_view>

namespace Engine {

// Small settings that outlive the process, by key. They are kept in memory and written into their file, which a kill at
// any moment leaves whole: by `Flush`, by the device a moment after a change and before a pause, and at their end.
class Preferences {
public:
    // Without a file they end with the process. One that is there but cannot be read is kept aside.
    explicit Preferences(std::filesystem::path newFile = {});
    ~Preferences();
    Preferences(const Preferences&) = delete;
    Preferences& operator=(const Preferences&) = delete;

    bool Has(std::string_view key) const { return values.find(key) != values.end(); }
    std::string GetText(std::string_view key, std::string_view otherwise = {}) const;
    int GetInteger(std::string_view key, int otherwise = 0) const;

    void SetText(std::string_view key, std::string_view value);
    void SetInteger(std::string_view key, int value) { SetText(key, std::to_string(value)); }
    void Remove(std::string_view key);
    void RemoveAll();
    // Returns once the file is empty, or throws. Nothing is kept from then on, whoever still stores something.
    void ClearForGood();

    // Begins to write what has changed; the frame does not wait for the disk. The next one tries again what fails.
    void Flush();
    // Throws, once, the `std::filesystem::filesystem_error` of what has failed. The device asks, and nobody else.
    void ThrowFailure();
    // Returns once everything is written, or throws.
    void FlushAndWait();

    static Preferences& Current();
    static void SetCurrent(Preferences* preferences);

private:
    void FinishWriting();

    std::filesystem::path file;
    std::map<std::string, std::string, std::less<>> values;
    bool changed = false, isClosed = false;
    std::future<std::exception_ptr> writing;
    std::exception_ptr failure;
};

} // namespace Engine
