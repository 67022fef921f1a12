#pragma once

#include "engine/core/Guard.h"

#include <vector>

namespace Engine {

// What the device hears. Without a device there is nothing.
class Microphone {
public:
    virtual ~Microphone() = default;

    virtual bool NeedsPermission() const { return true; }
    // True as long as nobody knows better: the first question begins to look for one.
    virtual bool IsPresent() { return false; }
    // Listens from now on. A second call changes nothing.
    virtual void Start(int /*frequency*/) {}
    virtual void Stop() {}
    // What was heard since the last call, in one channel; of a long time only the end.
    virtual std::vector<float> Take() { return {}; }

    static Microphone& Current() { return *current; }
    static void SetCurrent(Microphone* microphone) { current = microphone ? microphone : &none; }

private:
    static Microphone none;
    static Microphone* current;
};

inline Microphone Microphone::none;
inline Microphone* Microphone::current = &Microphone::none;

// Takes the device's place in a build without a microphone: nobody is asked whether the app may listen.
class MicrophoneStub : public Microphone {
public:
    bool NeedsPermission() const override { return false; }
    void Start(int /*frequency*/) override {
        Report(MessageKind::Error,
               "MicrophoneStub.StartRecording is invoked while the QBE microphne is disabled. See the QBE "
               "Configuration window on how to enable it.");
    }
};

} // namespace Engine
