#include "Component.h"

#include "World.h"
#include "engine/core/Clock.h"
#include "engine/core/FrameLoop.h"
#include "engine/core/Guard.h"

namespace Engine {

Rectangle& Component::Rect() const {
    return object->Rect();
}

void Component::SetEnabled(bool enable) {
    if (enabled == enable)
        return;
    enabled = enable;
    if (!object)
        return;
    object->MarkChanged();
    UpdateRunning();
}

void Component::Destroy() {
    if (IsGone())
        return;
    MarkGone();
    StopAllRoutines();
    object->MarkChanged();
    auto self = object->Remove(*this);
    if (World::Exists())
        World::Current().buriedComponents.push_back(std::move(self));
}

RoutineHandle Component::StartRoutine(Routine routine) {
    if (IsGone() || !object || !object->IsActive())
        throw std::logic_error("Only a component of an active object can start a routine.");
    return FrameLoop::Current().GetRoutines().Start(this, std::move(routine));
}

void Component::StopRoutine(const RoutineHandle& routine) {
    if (routine.IsRunning())
        FrameLoop::Current().GetRoutines().Stop(routine);
}

void Component::StopAllRoutines() {
    if (FrameLoop::IsRunning())
        FrameLoop::Current().GetRoutines().StopAll(this);
}

const Clock& Component::Time() {
    return Clock::Current();
}

void Component::Create() {
    if (created)
        return;
    created = true;
    World::Current().Register(*this);
    Guard("a creation callback", [&] { Created(); });
}

void Component::UpdateRunning() {
    bool run = created && enabled && object->IsActive();
    if (running == run || IsGone())
        return;
    running = run;
    if (!running) {
        Guard("a disabling callback", [&] { Disabled(); });
        return;
    }
    if (!started)
        World::Current().toStart.emplace_back(this);
    Guard("an enabling callback", [&] { Enabled(); });
}

void Component::Finish() {
    if (std::exchange(running, false))
        Guard("a disabling callback", [&] { Disabled(); });
    if (std::exchange(created, false))
        Guard("a destruction callback", [&] { Destroyed(); });
}

} // namespace Engine
