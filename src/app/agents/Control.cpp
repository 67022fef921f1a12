/*
 * Runs the life of an agent within its tree. `Begin` announces, shows and starts it, events climb
 * through `Notify` and `Tell`, and `Dispose` takes it down. `Close` and `DisposeAsync` hide the
 * view first and reach `Dispose` when that is done.
 */
#include "Control.h"

namespace Kinetra {

void AnyControl::Notify(const EventPtr& event) {
    // This event also arrives from deeper agents, for which nothing is found to erase.
    if (auto disposed = As<ControlDisposedEventArgs>(event))
        std::erase(children, disposed->Control);
    if (OnNotify(event) == Climb::Continue)
        Tell(event);
}

void AnyControl::Tell(const EventPtr& event) const {
    if (parent)
        parent->Notify(event);
}

// After disposal the request goes nowhere, so `Created` stays null and `CreateChild` returns null.
void AnyControl::Request(const EventPtr& request) const {
    if (!isDisposed)
        Tell(request);
}

void AnyControl::Begin(CreateControlEventArgs& request, bool hidden) {
    if (auto owner = dynamic_cast<AnyControl*>(parent.Get()))
        owner->children.emplace_back(*this);
    try {
        Tell(ControlCreatedEventArgs(*this));
        // Checks again after each step, because a parent that handles the event, or showing the
        // view, may already have disposed this agent.
        if (!isDisposed && !hidden)
            view->Show(nullptr);
        if (!isDisposed)
            Start();
    } catch (...) {
        Dispose();
        throw;
    }
    if (!parent)
        Dispose();
    else if (!isDisposed)
        request.Created = *this;
}

void AnyControl::Dispose() {
    if (std::exchange(isDisposed, true))
        return;
    isLeaving = true;
    // Runs every step, even if an earlier one throws. The first exception is rethrown at the end.
    std::exception_ptr failure;
    auto attempt = [&failure](auto action) {
        try {
            action();
        } catch (...) {
            if (!failure)
                failure = std::current_exception();
        }
    };
    attempt([this] { Disposing(); });
    // Iterates over a copy, because each child that ends reports to `Notify`, which erases it from
    // `children`.
    for (auto& child : std::vector(children))
        if (child) {
            // Drops the callbacks of a child that was already hiding, since they must not run when
            // its parent ends first.
            child->afterwards.clear();
            attempt([&child] { child->Dispose(); });
        }
    attempt([this] { Tell(ControlDisposedEventArgs(*this)); });
    attempt([this] { view->Destroy(); });
    for (auto& action : std::exchange(afterwards, {}))
        attempt(action);
    if (failure)
        std::rethrow_exception(failure);
}

bool AnyControl::IsLeaving() const {
    auto above = dynamic_cast<AnyControl*>(parent.Get());
    return isLeaving || (above && above->IsLeaving());
}

void AnyControl::BeginLeaving() {
    if (!std::exchange(isLeaving, true))
        view->DisableInput();
}

void AnyControl::DisposeAsync(std::function<void()> onComplete) {
    if (isDisposed)
        return;
    if (onComplete)
        afterwards.push_back(std::move(onComplete));
    // A second call during hiding only adds its callback, and the view is not hidden twice.
    if (std::exchange(isHiding, true))
        return;
    BeginLeaving();
    view->Hide(Engine::IfExists(this, [this] { Dispose(); }));
}

void AnyControl::Close(EventPtr event) {
    if (isHiding || isDisposed)
        return;
    // Copies the parent reference, because the callback runs after the view was destroyed.
    DisposeAsync([event = std::move(event), listener = parent] {
        if (event && listener)
            listener->Notify(event);
    });
}

} // namespace Kinetra
