#pragma once

#include "Graphic.h"
#include "engine/draw/Assets.h"

#include <optional>

namespace Engine {

// Which part of a filled image is visible. `Straight` grows from the side `from`. The other shapes open like a fan:
// `Circle` around the centre, beginning towards the side `from`; `Half` around the middle of the side `from`; `Quarter`
// around the corner `from`.
struct Fill {
    enum class Shape { Straight, Quarter, Half, Circle };

    Shape shape = Shape::Circle;
    Vector2 from = Place::Bottom;
    bool clockwise = true;
    float amount = 1;

    friend bool operator==(const Fill&, const Fill&) = default;
};

enum class ImageMode {
    Simple, // stretched
    Sliced, // the sprite's borders keep their size
    Tiled,  // repeated in its own size, from the lower left
    Filled, // stretched, but only partly visible (see `Fill`)
};

// A sprite, given directly or by its path in the packaged assets.
struct SpriteSource {
    SpritePtr sprite;

    SpriteSource(SpritePtr newSprite = nullptr) : sprite(std::move(newSprite)) {}
    SpriteSource(const char* path) : sprite(LoadSprite(path)) {}
};

// The initial settings of an image: `Image({.sprite = "ui/panel.svg", .color = gray})`.
struct ImageLook {
    SpriteSource sprite{};
    Color color{};
    std::optional<ImageMode> mode{}; // default: `Filled` with a fill, `Sliced` if the sprite has borders, or `Simple`
    std::optional<Fill> fill{};
    float borderScale = 1; // how large the borders of a sliced image are drawn
    bool keepsAspect = false;
    bool receivesPointer = true;
};

// Shows a sprite. Without a sprite, shows a plain colored area.
class Image : public Graphic {
public:
    using Mode = ImageMode;

    explicit Image(const ImageLook& look = {});
    explicit Image(const char* path) : Image(ImageLook{.sprite = path}) {}

    const SpritePtr& GetSprite() const { return sprite; }
    void SetSprite(SpritePtr newSprite);
    Mode GetMode() const { return mode; }
    void SetMode(Mode newMode);
    // Whether a stretched image keeps its proportions. If it does not fill the rectangle, the pivot determines where it
    // lies.
    bool KeepsAspect() const { return keepsAspect; }
    void SetKeepsAspect(bool keeps);
    void SetNativeSize();
    void SetBorderScale(float scale);
    // Which part of the sprite a stretched image shows, in fractions of the sprite's size.
    Area Part() const { return part; }
    void SetPart(Area newPart);

    const Fill& GetFill() const { return fill; }
    void SetFill(Fill newFill);
    float FillAmount() const { return fill.amount; }
    void SetFillAmount(float amount);
    void SetFillClockwise(bool clockwise);

    float PreferredWidth() const override { return NativeSize().x; }
    float PreferredHeight() const override { return NativeSize().y; }

protected:
    void Build(Mesh& mesh) override;

private:
    Vector2 NativeSize() const;
    Area StretchedArea() const;
    void BuildSliced(Mesh& mesh) const;
    void BuildTiled(Mesh& mesh) const;
    void BuildFilled(Mesh& mesh) const;

    SpritePtr sprite;
    Mode mode = Mode::Simple;
    bool keepsAspect;
    float borderScale;
    Area part{0, 0, 1, 1};
    Fill fill;
};

} // namespace Engine
