#pragma once

#include "app/agents/AgentTable.h"
#include "app/dialogs/ShelfPresentation.h"
#include "app/dialogs/ViewBorderAnimator.h"
#include "app/services/ColorSet.h"
#include "qbe/bridge/CompositeBlockEditing.h"

namespace Programming {
class QBEBridge;
}

namespace Kinetra {

struct CompositeBlockEditorOptions {
    std::string ColorName;
    Programming::BlockType BlockType = Programming::BlockType::Instruction;
    bool IsBlockTypeEditingAllowed = true;
    std::function<void(const std::string& colorName)> SetColor;
    std::function<void(Programming::BlockType blockType)> SetBlockType;
};

class CompositeBlockEditorPresentation final : public ShelfPresentation {
public:
    Engine::Ref<Engine::Object> categoriesParent;
    Engine::Ref<Engine::ScrollView> scrollView;
};

// A panel that slides in from the right. It offers the colors of a custom block and its types: instruction, trigger or
// reporter.
class CompositeBlockEditorControl final
    : public Control<CompositeBlockEditorPresentation, CompositeBlockEditorOptions> {
public:
    explicit CompositeBlockEditorControl(CompositeBlockEditorOptions newOptions) : options(std::move(newOptions)) {}
    void Start() override;

private:
    CompositeBlockEditorOptions options;
};

// Creates the frame that surrounds the visible part of the canvas while the inside of a custom block is shown.
Engine::Node OwnBlockBorder(Engine::Ref<ViewBorderAnimator>& animator);

class CompositeBlockPresentation final : public Presentation {
public:
    Engine::Ref<Engine::Image> blockTypeIcon, blockColorLeft, blockColorRight;
    Engine::Ref<Engine::Button> backButton, editButton;
    Engine::Ref<ViewBorderAnimator> viewBorderAnimator;

    void Created() override;
    void Show(std::function<void()> onComplete) override;
    void UpdateTopBar(const ColorSet& colors, Programming::BlockType blockType);

private:
    void PlacePlate();
};

// Shows the type and the colors of a custom block, and a back button, while the inside of the block is edited.
class CompositeBlockControl final : public Control<CompositeBlockPresentation> {
public:
    static constexpr bool BeginsHidden = true;

    explicit CompositeBlockControl(Programming::QBEBridge& newPrograms) : programs(newPrograms) {}

    void Start() override;
    void HidePresentation() { View().HideImmediate(); }

private:
    void OpenEditor();
    void EndEditing();
    void ShowBlock();

    Engine::Ref<Programming::QBEBridge> programs;
    std::optional<Programming::CompositeBlockEditingHandle> handle;
    Engine::Ref<CompositeBlockEditorControl> editor;
};

// Ends the editing of a comment on the canvas. Returns false if no comment was being edited. The back key calls this
// first, and only closes a custom block or the activity if the result is false.
bool EndCommentEditing();

void AddCompositeBlock(AgentTable& agents, Programming::QBEBridge& programs);

} // namespace Kinetra
