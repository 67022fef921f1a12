#pragma once

#include "engine/core/Event.h"
#include "engine/core/Guard.h"
#include "foundation/logging/Log.h"

#include <concepts>

namespace Common {

// Something that is current for a while: a project, a canvas, a run.
class ILifespan {
public:
    virtual ~ILifespan() = default;
    virtual void BeginLifespan() = 0;
    virtual void EndLifespan() = 0;
};

// Keeps what is current. The old one ends before listeners hear of the change; the new one begins after them.
template <std::derived_from<ILifespan> T>
class LifespanHolder {
public:
    const std::shared_ptr<T>& Current() const { return current; }

    // Told while the old one is still current.
    Engine::Event<T*, T*> OnLifespanChanged;

    void Set(std::shared_ptr<T> newValue) {
        if (newValue == current || isEnding)
            return;
        auto old = current;
        EndCurrent();
        Try("Lifespan change exception: ", [&] { OnLifespanChanged(old.get(), newValue.get()); });
        EndCurrent(); // another one, if a listener has set it
        hasEnded = false;
        current = std::move(newValue);
        if (auto begun = current)
            Try("Lifespan initialization exception: ", [&] { begun->BeginLifespan(); });
    }

private:
    void EndCurrent() {
        if (!current || std::exchange(hasEnded, true))
            return;
        // What ends may end its holder's value again.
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
    bool isEnding = false, hasEnded = false; // the current one
};

} // namespace Common
