#pragma once

#include "app/agents/Events.h"
#include "foundation/util/Guid.h"

namespace Kinetra {

// What people do goes to the log, for developers who want it; no service outside the app hears of it.
class AnalyticsBridge {
public:
    explicit AnalyticsBridge(bool newIsTrackingEnabled) : isTrackingEnabled(newIsTrackingEnabled) {}

    // Fails for an event without a name.
    void Track(const TrackingEventArgs& event) const;
    // Which app it is, and how often it was started. The starts are counted in any case.
    void TrackAppLaunch() const;

private:
    const bool isTrackingEnabled;
};

// Kept for later starts.
struct PersistenceTracker {
    static void SetHasEverBeenConnected();
};

// The name of a ready-made activity's screen; that of all own ones for zeros. An unknown one is reported, has no name,
// and is not to be tracked.
std::string_view TrackingNameOf(const Common::Guid& activity);
// The same for the control pad that an own activity began with.
std::string_view TrackingNameOfController(const Common::Guid& controller);

} // namespace Kinetra
