#pragma once

#include "engine/core/Guard.h"

#include <vector>

namespace Engine {

// Records sound from the device's microphone. Without a device, there is no microphone.
class Microphone {
public:
    virtual ~Microphone() = default;

    virtual bool NeedsPermission() const { return true; }
    // Returns whether the device has a microphone. The first call starts the search for one. While the search is
    // running, the result is true.
    virtual bool IsPresent() { return false; }
    // Starts recording. `frequency` is the number of samples per second. A second call with the same value does
    // nothing.
    virtual void Start(int /*frequency*/) {}
    virtual void Stop() {}
    // Returns the samples that were recorded since the last call, in one channel. If that was long ago, the oldest
    // samples are missing.
    virtual std::vector<float> Take() { return {}; }

    static Microphone& Current() { return *current; }
    static void SetCurrent(Microphone* microphone) { current = microphone ? microphone : &none; }

private:
    static Microphone none;
    static Microphone* current;
};

inline Microphone Microphone::none;
inline Microphone* Microphone::current = &Microphone::none;

// Records nothing, and reports an error when it is started. Used in builds without microphone support. It needs no
// permission, so the app does not ask the user for one.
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
