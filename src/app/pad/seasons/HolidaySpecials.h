#pragma once

#include "engine/core/Clock.h"
#include "engine/ui/Template.h"

#include <functional>

namespace Kinetra {

// Decorates the whole place that it lies in, and takes no touches.
class HolidaySpecial : public Engine::Component {
public:
    const char *icon = nullptr, *activeIcon = nullptr; // of the button that starts and stops it
    Engine::Event<> Ended;                             // by itself

    virtual void StartAnimation(std::function<void()> onComplete) = 0;
    virtual void StopAnimation(std::function<void()> onComplete) = 0;
};

enum class HolidayPlace { SplashScreen, CustomController };

// The decoration that belongs to a day, below the object; none on most days.
HolidaySpecial* MakeHolidaySpecial(HolidayPlace place, Engine::Object& parent,
                                   Engine::LocalTime day = Engine::Clock::Current().Local());

} // namespace Kinetra
