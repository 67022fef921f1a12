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

// A shelf with the colours and types that a user-made block can have.
class CompositeBlockEditorControl final
    : public Control<CompositeBlockEditorPresentation, CompositeBlockEditorOptions> {
public:
    explicit CompositeBlockEditorControl(CompositeBlockEditorOptions newOptions) : options(std::move(newOptions)) {}
    void Start() override;

private:
    CompositeBlockEditorOptions options;
};

// What is seen of an own block's inside lies in it.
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

// Lies over the canvas while the inside of a user-made block is edited: its type and colours, and the way back.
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
    std::optional<Programming::CompositeBlockEditingHandle> handle; // the event only lends it
    Engine::Ref<CompositeBlockEditorControl> editor;
};

// Ways back end an open comment first. Answers whether there was one.
bool EndCommentEditing();

void AddCompositeBlock(AgentTable& agents, Programming::QBEBridge& programs);

} // namespace Kinetra
