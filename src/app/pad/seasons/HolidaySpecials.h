#pragma once

#include "engine/core/Clock.h"
#include "engine/ui/Template.h"

#include <functional>

namespace Kinetra {

// A decoration for a holiday. It covers its parent object and ignores touches.
class HolidaySpecial : public Engine::Component {
public:
    // The icons of the button that starts and stops the decoration.
    const char *icon = nullptr, *activeIcon = nullptr;
    Engine::Event<> Ended; // raised when the decoration ends by itself, not by `StopAnimation`

    virtual void StartAnimation(std::function<void()> onComplete) = 0;
    virtual void StopAnimation(std::function<void()> onComplete) = 0;
};

enum class HolidayPlace { SplashScreen, CustomController };

// Adds the decoration for this day to `parent`. Returns null if there is none, as on most days.
HolidaySpecial* MakeHolidaySpecial(HolidayPlace place, Engine::Object& parent,
                                   Engine::LocalTime day = Engine::Clock::Current().Local());

} // namespace Kinetra
