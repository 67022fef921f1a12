#pragma once

#include "app/agents/Events.h"
#include "foundation/util/Guid.h"

namespace Kinetra {

// Writes user actions to the log, if a developer has enabled tracking. Nothing is sent to a service outside the app.
class AnalyticsBridge {
public:
    explicit AnalyticsBridge(bool newIsTrackingEnabled) : isTrackingEnabled(newIsTrackingEnabled) {}

    // Writes the event to the log, or throws if the event has no name. Does nothing if tracking is disabled.
    void Track(const TrackingEventArgs& event) const;
    // Tracks the version of the app and how often it was started. Starts are counted even when tracking is off.
    void TrackAppLaunch() const;

private:
    const bool isTrackingEnabled;
};

// Stores in the preferences whether a hub was ever connected. `TrackAppLaunch` reports this.
struct PersistenceTracker {
    static void SetHasEverBeenConnected();
};

// Returns the name under which an activity is tracked. For an activity that a user made, pass a GUID of zeros instead
// of its own. For an unknown GUID, logs a warning and returns an empty name, which must not be tracked.
std::string_view TrackingNameOf(const Common::Guid& activity);
// Returns the name for tracking the control pad from which a user's activity was created. For an unknown GUID, logs a
// warning and returns an empty name.
std::string_view TrackingNameOfController(const Common::Guid& controller);

} // namespace Kinetra
