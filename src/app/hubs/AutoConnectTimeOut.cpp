/*
 * Builds the dialog for a search that found no hub and connects its two ways out, leaving and
 * retrying.
 */
#include "AutoConnectTimeOut.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

Node AutoConnectTimeOutTemplate(AutoConnectTimeOutPresentation& view) {
    return Shelf("No hub found", view, ShelfTitle(view.title), Words("kinetra/HubPreparations", Sentence(), SoftInk),
                 TextButton("kinetra/Retry", MainAction) >> view.retryButton);
}

void AutoConnectTimeOutControl::Start() {
    View().title->SetText(TextOf("kinetra/NoHubFound"));
    // The close button and the back key share this handler, so neither sends an event.
    auto close = [this] { DisposeAsync(); };
    View().CloseButtonClicked.Add(this, close);
    View().retryButton->Clicked.Add(this, [this] { Tell(RetryConnectionEventArgs()); });
    PushWayBack(close);
}

} // namespace Kinetra
