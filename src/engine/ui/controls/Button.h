/*
 * Raises `Clicked` whenever `Activate` runs, leaving everything else to `Selectable`.
 */
#pragma once

#include "Selectable.h"

namespace Engine {

class Button : public Selectable {
public:
    Event<> Clicked;

protected:
    void Activate() override { Clicked(); }
};

} // namespace Engine
