#pragma once

#include "engine/draw/Sprite.h"
#include "qbe/files/Url.h"

#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace Programming {

// A picture that is being loaded. Routines wait until `IsDone` returns true. If the picture is no longer needed, just
// destroy the operation.
class ILoadOperation {
public:
    virtual ~ILoadOperation() = default;
    virtual bool IsDone() const = 0;
    // Until the operation is done, `Result` is null and `ErrorText` is empty. `ErrorText` stays empty if the picture
    // could be loaded.
    virtual Engine::SpritePtr Result() const = 0;
    virtual std::string ErrorText() const = 0;
};
using LoadOperationPtr = std::shared_ptr<const ILoadOperation>;

// A load operation for a picture that is already in memory. The operation is done from the start.
class DummyLoadOperation : public ILoadOperation {
public:
    explicit DummyLoadOperation(Engine::SpritePtr newSprite) : sprite(std::move(newSprite)) {}

    bool IsDone() const override { return true; }
    Engine::SpritePtr Result() const override { return sprite; }
    std::string ErrorText() const override { return {}; }

private:
    Engine::SpritePtr sprite;
};

// Reads and decodes a PNG or JPEG file on another thread. With `size`, in pixels, a larger picture is scaled down to
// the smallest size that still covers `size`.
class SpriteLoadOperation : public ILoadOperation {
public:
    SpriteLoadOperation(Url url, std::string name, std::optional<Engine::Vector2> size = {});

    bool IsDone() const override;
    Engine::SpritePtr Result() const override;
    std::string ErrorText() const override;

private:
    class Workers;
    struct Outcome;

    std::shared_ptr<Outcome> outcome;
    std::shared_ptr<Workers> workers;
};

// Decodes the content of a PNG or JPEG file. If that fails, throws a `std::filesystem::filesystem_error`, as for a file
// that cannot be read.
Engine::SpritePtr DecodeSprite(std::string_view file, const std::string& name,
                               std::optional<Engine::Vector2> size = {});

} // namespace Programming
