/*
 * Loads pictures on a small pool of threads and turns file content into sprites. Constructing a
 * `SpriteLoadOperation` queues a task, which fetches and decodes the file and stores the sprite or
 * the error text in an `Outcome` shared with the operation. The flag `done` is set last, and the
 * getters check it before they touch the other fields. The operations together own the pool, which
 * is created on demand.
 */
#include "LoadOperation.h"

#include "engine/draw/Assets.h"
#include "engine/draw/PictureCodec.h"
#include "qbe/files/UrlUtil.h"

#include <atomic>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

namespace Programming {

// The threads that load pictures. They end when the last load operation is destroyed.
class SpriteLoadOperation::Workers {
public:
    // The static pointer is weak, so that it does not keep the threads alive. It is not locked, so
    // operations have to be constructed on one thread at a time.
    static std::shared_ptr<Workers> Current() {
        static std::weak_ptr<Workers> current;
        auto workers = current.lock();
        if (!workers)
            current = workers = std::make_shared<Workers>();
        return workers;
    }

    // Drops tasks that have not started, but waits for running ones, so destroying the last
    // operation can block. Tasks must not own the pool: if a worker released it last, that thread
    // would join itself.
    ~Workers() {
        {
            std::lock_guard lock(access);
            ended = true;
        }
        wake.notify_all();
        for (auto& thread : threads)
            thread.join();
    }

    void Run(std::function<void()> task) {
        {
            std::lock_guard lock(access);
            tasks.push_back(std::move(task));
            // `idle` still includes threads that were notified but are not awake yet, so it is
            // compared with the queue length. With one idle thread, the first task starts no
            // thread, but a second one queued right after it does (2 > 1).
            if (tasks.size() > idle && threads.size() < most)
                threads.emplace_back([this] { Work(); });
        }
        wake.notify_one();
    }

private:
    void Work() {
        std::unique_lock lock(access);
        for (;;) {
            ++idle;
            wake.wait(lock, [this] { return ended || !tasks.empty(); });
            --idle;
            if (ended)
                return;
            auto task = std::move(tasks.front());
            tasks.pop_front();
            lock.unlock();
            task();
            // Destroys what the task captured while the lock is released, so that other threads
            // need not wait for it.
            task = nullptr;
            lock.lock();
        }
    }

    // The largest number of threads. Leaves some processor cores free, so that the app can draw frames.
    const std::size_t most = std::clamp(std::thread::hardware_concurrency() / 2, 1u, 4u);
    std::mutex access;
    std::condition_variable wake;
    std::deque<std::function<void()>> tasks;
    std::size_t idle = 0;
    bool ended = false;
    std::vector<std::thread> threads;
};

struct SpriteLoadOperation::Outcome {
    std::atomic<bool> done = false;
    Engine::SpritePtr sprite;
    std::string error;
};

SpriteLoadOperation::SpriteLoadOperation(Url url, std::string name, std::optional<Engine::Vector2> size)
    : outcome(std::make_shared<Outcome>()), workers(Workers::Current()) {
    UrlUtil::BumpWWWCount();
    // The task holds the outcome weakly, so it does nothing if the operation is destroyed before
    // its turn. Once it has started, its own pointer keeps the outcome alive.
    workers->Run([url = std::move(url), name = std::move(name), size, awaited = std::weak_ptr(outcome)] {
        auto outcome = awaited.lock();
        if (!outcome)
            return;
        try {
            outcome->sprite = DecodeSprite(UrlUtil::Fetch(url), name, size);
        } catch (const std::exception& error) {
            outcome->error = error.what();
        }
        // Set after failures too, or waiting routines would never continue. It has to come last,
        // because it allows other threads to read `sprite` and `error`.
        outcome->done = true;
    });
}

bool SpriteLoadOperation::IsDone() const {
    return outcome->done;
}

Engine::SpritePtr SpriteLoadOperation::Result() const {
    return IsDone() ? outcome->sprite : nullptr;
}

std::string SpriteLoadOperation::ErrorText() const {
    return IsDone() ? outcome->error : std::string();
}

// Scales a larger picture down to the smallest size that still covers `size`. Each pixel is the average of those that
// it replaces, weighted by their alpha.
static Engine::Picture ScaledDown(Engine::Picture picture, Engine::Vector2 size) {
    // The larger ratio makes both sides cover `size`: 400x200 for a size of 100x100 gives 0.5, so
    // 200x100.
    float scale = std::max(size.x / float(picture.width), size.y / float(picture.height));
    if (!(scale < 1))
        return picture;
    auto length = [scale](int whole) { return std::max(1, int(std::ceil(float(whole) * scale))); };
    Engine::Picture small{length(picture.width), length(picture.height), {}};
    small.pixels.reserve(std::size_t(small.width) * std::size_t(small.height));
    for (int y = 0; y < small.height; ++y)
        for (int x = 0; x < small.width; ++x) {
            std::uint64_t red = 0, green = 0, blue = 0, alpha = 0, count = 0;
            // Neighboring blocks share their bounds, so no pixel is skipped or counted twice. Five
            // rows scaled to two are split into rows 0-1 and 2-4.
            for (int row = y * picture.height / small.height; row < (y + 1) * picture.height / small.height; ++row)
                for (int column = x * picture.width / small.width; column < (x + 1) * picture.width / small.width;
                     ++column, ++count) {
                    auto& pixel = picture.pixels[std::size_t(row) * std::size_t(picture.width) + std::size_t(column)];
                    red += std::uint64_t(pixel.r) * pixel.a;
                    green += std::uint64_t(pixel.g) * pixel.a;
                    blue += std::uint64_t(pixel.b) * pixel.a;
                    alpha += pixel.a;
                }
            // Rounds to the nearest integer, and returns 0 for the colors of a fully transparent
            // block. An opaque pixel with red 200 next to a transparent one gives red 200 and
            // alpha 128.
            auto mean = [](std::uint64_t sum, std::uint64_t weight) {
                return static_cast<std::uint8_t>(weight ? (sum + weight / 2) / weight : 0);
            };
            small.pixels.push_back({mean(red, alpha), mean(green, alpha), mean(blue, alpha), mean(alpha, count)});
        }
    return small;
}

Engine::SpritePtr DecodeSprite(std::string_view file, const std::string& name, std::optional<Engine::Vector2> size) {
    auto picture = Engine::IPictureCodec::Current().Decode(file);
    if (!picture)
        throw std::filesystem::filesystem_error("cannot decode the picture", name,
                                                std::make_error_code(std::errc::io_error));
    auto sprite = Engine::MakeSprite(size ? ScaledDown(*std::move(picture), *size) : *std::move(picture));
    sprite->name = name;
    return sprite;
}

} // namespace Programming
