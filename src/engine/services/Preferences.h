#pragma once

#include <filesystem>
#include <functional>
#include <future>
#include <map>
#include <string>
#include <string_view>

namespace Engine {

// Small settings, each with a key, that are kept after the app ends. They are held in memory and saved to a file. The
// device saves them soon after a change, and when the app is paused or ends. If the app is killed while it saves, the
// file still has either the old or the new content.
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
    // If a `Flush` has failed, throws its `std::filesystem::filesystem_error`, but only once. The device calls this to
    // report the error.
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
