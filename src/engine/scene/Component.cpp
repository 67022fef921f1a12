/*
 * Leads a component through its life. Create registers it and calls Created, and UpdateRunning
 * then calls Enabled or Disabled whenever the combined state changes. Destruction has two steps:
 * MarkDestroyed marks the component as gone and queues it in the world, and Finish makes the last
 * callbacks. Callbacks run inside Guard, and the state is updated before each of them, so that
 * nested calls see the new state.
 */
#include "Component.h"

#include "World.h"
#include "engine/core/Clock.h"
#include "engine/core/FrameLoop.h"
#include "engine/core/Guard.h"

namespace Engine {

Rectangle& Component::Rect() const {
    return object->Rect();
}

std::string Component::Describe() const {
    return NameOf(typeid(*this)) + (object ? " at " + object->Path() : "");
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
    // Comes first, so that a nested Destroy returns at once.
    MarkDestroyed();
    object->MarkChanged();
    object->hasBuried = true;
    auto self = object->Remove(*this);
    if (World::Exists())
        World::Current().Bury(std::move(self));
    FreeRoutines();
}

RoutineHandle Component::StartRoutine(Routine routine) {
    if (IsGone() || !object || !object->IsActive()) {
        Report(MessageKind::Error, Describe() + " cannot start a routine: its object is not active.");
        return {};
    }
    // Lets EndRoutines skip the frame loop for components without routines.
    hasRoutines = true;
    return FrameLoop::Current().GetRoutines().Start(this, std::move(routine));
}

void Component::StopRoutine(const RoutineHandle& routine) {
    if (routine.IsRunning())
        FrameLoop::Current().GetRoutines().Stop(routine);
}

void Component::StopAllRoutines() {
    EndRoutines();
    FreeRoutines();
}

void Component::EndRoutines() {
    bool hadRoutines = std::exchange(hasRoutines, false);
    if (hadRoutines && FrameLoop::IsRunning())
        FrameLoop::Current().GetRoutines().EndAll(this);
}

void Component::FreeRoutines() {
    if (FrameLoop::IsRunning())
        FrameLoop::Current().GetRoutines().FreeEnded();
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

// Running needs all three conditions. If Enabled itself calls SetEnabled(false), `running` is
// already true, so Disabled is called within it.
void Component::UpdateRunning() {
    if (IsGone())
        return;
    bool run = created && enabled && object->IsActive();
    if (running == run)
        return;
    running = run;
    if (!running) {
        Guard("a disabling callback", [&] { Disabled(); });
        return;
    }
    // Only types with a start or update callback need to be queued.
    if (!started && (type->starts || type->updates || type->updatesLate))
        World::Current().toStart.emplace_back(this);
    Guard("an enabling callback", [&] { Enabled(); });
}

void Component::MarkDestroyed() {
    if (IsGone())
        return;
    MarkGone();
    EndRoutines();
    // A component that was never created has no callbacks to finish.
    if (created && World::Exists())
        World::Current().unfinished.push_back(this);
}

// Disabled comes before Destroyed, and only if the component was still running. The exchanges
// clear the flags first, so a second call does nothing.
void Component::Finish() {
    if (std::exchange(running, false))
        Guard("a disabling callback", [&] {
            HoldGone all(true);
            Disabled();
        });
    if (std::exchange(created, false))
        Guard("a destruction callback", [&] {
            HoldGone all(true);
            Destroyed();
        });
}

} // namespace Engine
