#pragma once

#include "engine/scene/Component.h"
#include "engine/ui/Pointer.h"

#include <functional>

// Asks for the result of a multiplication, which small children can't solve easily, before the app opens a web page or
// another app.
namespace Kinetra::ParentalGate {

// Shows the question above all screens and dialogs, unless one is open already. Calls back only after the right answer,
// and only if the owner still exists.
void Request(const Engine::Trackable& owner, std::function<void()> onAccessGranted);

bool IsOpen();

// Makes the links of the text on the same object work. A tap on a link shows the question, and only the right answer
// opens the link.
class Links final : public Engine::Component, public Engine::IPointerClick {
public:
    void PointerClick(Engine::Pointer& pointer) override;
};

} // namespace Kinetra::ParentalGate
