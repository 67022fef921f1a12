/*
 * Decodes sounds in `std::async` tasks and hands over the results by polling. As long as
 * `decoding` is valid, the result has not been fetched; `Get` takes it once and keeps it in
 * `clip`. `LoadClip` finds sounds that are still held through the weak pointers in `shared`.
 */
#include "PackagedClip.h"

#include "engine/core/Guard.h"
#include "engine/services/Storage.h"

#include <map>

namespace Engine {

namespace {

template <class T>
bool IsReady(const std::future<T>& future) {
    return future.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
}

// Keeps the future of a sound that is no longer needed, because destroying it would block until its thread has
// finished.
void Abandon(std::future<ClipPtr> decoding) {
    static std::vector<std::future<ClipPtr>> abandoned;
    std::erase_if(abandoned, IsReady<ClipPtr>);
    abandoned.push_back(std::move(decoding));
}

std::map<std::string, std::weak_ptr<PackagedClip>> shared;

} // namespace

// The task gets its own copy of `path`, because this object can be destroyed while the task still
// runs.
PackagedClip::PackagedClip(std::string newPath, std::string file)
    : path(std::move(newPath)), decoding(std::async(std::launch::async, [path = path, file = std::move(file)] {
          auto decoded = std::make_shared<Clip>(DecodeClip(file));
          decoded->name = path;
          return decoded;
      })) {}

PackagedClip::~PackagedClip() {
    if (decoding.valid())
        Abandon(std::move(decoding));
}

ClipPtr PackagedClip::Get() {
    if (decoding.valid() && IsReady(decoding))
        try {
            // `get` makes the future invalid even when it throws, so a broken sound is reported
            // only once.
            clip = decoding.get();
        } catch (const std::exception& error) {
            Report(MessageKind::Error, "The sound \"" + path + "\" is broken: " + error.what());
        }
    return clip;
}

std::shared_ptr<PackagedClip> LoadClip(const std::string& path) {
    // The entry outlives its sound. `lock` then returns null, and the file is read again.
    if (auto found = shared[path].lock())
        return found;
    auto file = ReadAsset(path);
    if (!file)
        throw std::runtime_error("There is no sound \"" + path + "\".");
    auto made = std::make_shared<PackagedClip>(path, *std::move(file));
    shared[path] = made;
    return made;
}

void FinishDecoding() {
    for (auto& [path, held] : shared)
        if (auto clip = held.lock())
            clip->Wait();
}

} // namespace Engine
