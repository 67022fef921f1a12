#pragma once

#include "app/activities/Activity.h"
#include "app/agents/AgentTable.h"
#include "foundation/ui/kit/Kit.h"

namespace Kinetra {

namespace HardwareRequiredEvents {
struct Accepted : EventArgs {
    explicit Accepted(Kinetra::ActivityGroup group) : ActivityGroup(std::move(group)) {}
    Kinetra::ActivityGroup ActivityGroup;
};
struct Closed : EventArgs {};
} // namespace HardwareRequiredEvents

struct HardwareRequiredOptions {
    Kinetra::ActivityGroup ActivityGroup;
    Engine::SpritePtr Picture; // shows the hardware that the product needs
};

class HardwareRequiredDialogPresentation final : public Presentation {
public:
    Engine::Ref<Engine::Button> closeButton;
    Engine::Ref<Engine::Image> background, picture;
    Engine::Ref<Engine::Object> content;

    void Show(std::function<void()> onComplete) override;

private:
    Tweening::FloatTweener tweener;
};
Engine::Node HardwareRequiredDialogTemplate(HardwareRequiredDialogPresentation& view);

// Tells the user that the activities of a product need its hardware. The button accepts this; the back key closes the
// dialog without accepting. No screen opens this dialog at present.
class HardwareRequiredDialogControl final
    : public Control<HardwareRequiredDialogPresentation, HardwareRequiredOptions> {
public:
    explicit HardwareRequiredDialogControl(HardwareRequiredOptions newOptions) : options(std::move(newOptions)) {}
    void Start() override;

private:
    HardwareRequiredOptions options;
};

} // namespace Kinetra
