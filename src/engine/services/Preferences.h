#pragma once

#include <filesystem>
#include <functional>
#include <future>
#include <map>
#include <string>
#include <string_view>

namespace Engine {

// Small settings that are kept after the app ends, by key. They are held in memory and saved to a file by `Flush`, by
// the destructor, and by the device: soon after a change and when the app is paused. If the app is killed meanwhile,
// the file is still complete.
class Preferences {
public:
    // Without a file, the settings are lost when the app ends. A file that exists but cannot be read is renamed, not
    // deleted.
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
    // Removes everything and waits until the file is empty. Throws if that fails. Afterwards, all changes are ignored.
    void ClearForGood();

    // Starts saving the changes, without waiting for the disk. If this fails, the next `Flush` tries again.
    void Flush();
    // Throws the `std::filesystem::filesystem_error` of a failed `Flush`, once. Only the device calls this, to report
    // the error.
    void ThrowFailure();
    // Saves all changes and waits for the disk. Throws if this fails.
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
