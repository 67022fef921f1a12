#pragma once

#include "engine/draw/Sprite.h"
#include "qbe/files/Url.h"

#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace Programming {

// A picture that is on its way. A routine waits until it is done; whoever drops it gives the picture up.
class ILoadOperation {
public:
    virtual ~ILoadOperation() = default;
    virtual bool IsDone() const = 0;
    // Both are there once it is done; a picture that was loaded has no error.
    virtual Engine::SpritePtr Result() const = 0;
    virtual std::string ErrorText() const = 0;
};
using LoadOperationPtr = std::shared_ptr<const ILoadOperation>;

// A picture that is at hand.
class DummyLoadOperation : public ILoadOperation {
public:
    explicit DummyLoadOperation(Engine::SpritePtr newSprite) : sprite(std::move(newSprite)) {}

    bool IsDone() const override { return true; }
    Engine::SpritePtr Result() const override { return sprite; }
    std::string ErrorText() const override { return {}; }

private:
    Engine::SpritePtr sprite;
};

// A PNG or JPEG file, read and decoded on another thread. With a size, in pixels, it is made only as large as it takes
// to fill that.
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

// The picture in a PNG or JPEG file, whose bytes these are. One that cannot be decoded is the same error as a file that
// cannot be read.
Engine::SpritePtr DecodeSprite(std::string_view file, const std::string& name,
                               std::optional<Engine::Vector2> size = {});

} // namespace Programming
