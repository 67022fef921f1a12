#pragma once

#include "CanvasHandler.h"
#include "engine/ui/Text.h"

namespace Programming {

// Lets the text on its object say which canvas is edited.
class CanvasNameDisplay final : public Engine::Component {
public:
    void Started() override {
        if (!CanvasHandler::Instance)
            return;
        auto& canvases = *CanvasHandler::Instance;
        canvases.OnCanvasChanged.Add(this, [this, &canvases](const std::optional<std::string>& block) {
            if (!canvases.CurrentProject())
                return; // who heard of it first has closed it
            auto folder = canvases.CurrentProject()->Project().ProjectLocation->DebugName();
            GetObject().Get<Engine::Text>().SetText("Project: " + folder.substr(folder.rfind('/') + 1) +
                                                    "\nComposite Block: " + block.value_or(""));
        });
    }
};

} // namespace Programming
