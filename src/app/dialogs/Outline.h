#pragma once

#include "engine/ui/Graphic.h"
#include "foundation/ui/tweening/Tweener.h"

namespace Kinetra {

// Something that lies over a widget while the pad is edited.
class IWidgetOverlay {
public:
    virtual void Show() = 0;
    virtual void ShowImmediate() = 0;
    virtual void Hide() = 0;
    virtual void HideImmediate() = 0;

protected:
    ~IWidgetOverlay() = default;
};

// Fades an outline in and out. One that is switched off catches no pointer.
class Outline final : public Engine::Component, public IWidgetOverlay {
public:
    Engine::Ref<Engine::Graphic> outlineImage;

    void Show() override;
    void ShowImmediate() override;
    void Hide() override;
    void HideImmediate() override;

private:
    void Fade(float from, float to, float seconds, std::function<void()> onComplete = {});

    Tweening::FloatTweener tweener;
};

} // namespace Kinetra
