#pragma once

#include "CanvasHandler.h"
#include "engine/ui/Text.h"

namespace Programming {

// Shows the names of the open project and the edited custom block in the text component of the same object.
class CanvasNameDisplay final : public Engine::Component {
public:
    void Started() override {
        if (!CanvasHandler::Instance)
            return;
        auto& canvases = *CanvasHandler::Instance;
        canvases.OnCanvasChanged.Add(this, [this, &canvases](const std::optional<std::string>& block) {
            if (!canvases.CurrentProject())
                return; // an earlier listener has closed the project
            auto folder = canvases.CurrentProject()->Project().ProjectLocation->DebugName();
            GetObject().Get<Engine::Text>().SetText("Project: " + folder.substr(folder.rfind('/') + 1) +
                                                    "\nComposite Block: " + block.value_or(""));
        });
    }
};

} // namespace Programming
