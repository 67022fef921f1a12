#pragma once

#include "engine/scene/Component.h"
#include "engine/ui/Pointer.h"

#include <functional>

// A small sum that a child can't do easily stands before whatever leaves the app.
namespace Kinetra::ParentalGate {

// Asks, above everything else. The owner hears only of the right answer, and only if it is still there.
void Request(const Engine::Trackable& owner, std::function<void()> onAccessGranted);

bool IsOpen();

// Opens the links of the text on the same object, behind the gate.
class Links final : public Engine::Component, public Engine::IPointerClick {
public:
    void PointerClick(Engine::Pointer& pointer) override;
};

} // namespace Kinetra::ParentalGate
