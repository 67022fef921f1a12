#pragma once

#include "engine/core/Event.h"
#include "engine/core/Guard.h"
#include "foundation/logging/Log.h"

#include <concepts>

namespace Common {

// An object that a `LifespanHolder` holds for a limited time, such as the open project or the running program.
class ILifespan {
public:
    virtual ~ILifespan() = default;
    virtual void BeginLifespan() = 0;
    virtual void EndLifespan() = 0;
};

// Holds the current object. When it is replaced, the old object ends first, then `OnLifespanChanged` is raised, then
// the new object begins.
template <std::derived_from<ILifespan> T>
class LifespanHolder {
public:
    const std::shared_ptr<T>& Current() const { return current; }

    // Raised while the current object is replaced. The arguments are the old object, which has already ended, and the
    // new one. `Current` still returns the old object.
    Engine::Event<T*, T*> OnLifespanChanged;

    void Set(std::shared_ptr<T> newValue) {
        if (newValue == current || isEnding)
            return;
        auto old = current;
        EndCurrent();
        Try("Lifespan change exception: ", [&] { OnLifespanChanged(old.get(), newValue.get()); });
        EndCurrent(); // ends the object that a listener may have set in the meantime
        hasEnded = false;
        current = std::move(newValue);
        if (auto begun = current)
            Try("Lifespan initialization exception: ", [&] { begun->BeginLifespan(); });
    }

private:
    void EndCurrent() {
        if (!current || hasEnded)
            return;
        hasEnded = true;
        // Makes `Set` do nothing while the object ends, because `EndLifespan` may call `Set`.
        isEnding = true;
        Try("Lifespan cleanup exception: ", [ending = current] { ending->EndLifespan(); });
        isEnding = false;
    }

    template <class Step>
    static void Try(const char* error, Step step) {
        try {
            step();
        } catch (...) {
            Logger::LogManager::GetLogger("Common.LifespanHolder")
                .Error(error, Engine::Describe(std::current_exception()));
        }
    }

    std::shared_ptr<T> current;
    // `isEnding` is true while `EndLifespan` of the current object runs. `hasEnded` prevents the object from being
    // ended a second time.
    bool isEnding = false, hasEnded = false;
};

} // namespace Common
