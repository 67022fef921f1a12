/*
 * Puts a panel on the dialog layer in two stretched nodes: an ink background that dims the screen,
 * then the group that slides.
 */
#include "PanelView.h"

namespace Connection {

using namespace Engine;
using namespace Common::Kit;

Node OverScreen(std::string name, float leastWidth, PanelParts& view, Node panel) {
    return {std::move(name), OnScreen(Layer::Dialog, leastWidth),
            Node{"Background", Stretched(), Image({.color = Ink.WithAlpha(PanelParts::Dimming)}) >> view.background},
            Node{"Slide", Stretched(), Group() >> view.slide, std::move(panel)}};
}

} // namespace Connection
