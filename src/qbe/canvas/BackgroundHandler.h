#pragma once

#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "foundation/managers/IManager.h"

namespace Programming {

enum class EditorState { Project, CompositeBlock };

class BackgroundHandler final : public Engine::Component, public Common::IManager {
public:
    Engine::Ref<Engine::Image> BackgroundImage;

    void Initialize(const Common::ManagerBundle*) override { ChangeState(lastEditorState); }

    bool EnableBackground() const { return GetObject().Get<Engine::Canvas>().IsEnabled(); }
    void SetEnableBackground(bool enable) { GetObject().Get<Engine::Canvas>().SetEnabled(enable); }

    void ChangeState(EditorState state);
    // Null restores the default color.
    void SetBackgroundColors(std::optional<Engine::Color> main, std::optional<Engine::Color> composite);

private:
    static constexpr Engine::Color32 defaultProgrammingColor{183, 223, 232}, defaultCompositeColor{220, 220, 240};

    Engine::Color programmingColor = ToColor(defaultProgrammingColor), compositeColor = ToColor(defaultCompositeColor);
    EditorState lastEditorState = EditorState::Project;
};

// Draws small crosses at equal distances all over the canvas. They let the user see how far the canvas moves, even
// where there are no blocks.
class MatMarks final : public Engine::Graphic {
public:
    MatMarks();
    void LateUpdate() override;

protected:
    void Build(Engine::Mesh& mesh) override;
};

} // namespace Programming
