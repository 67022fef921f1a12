#include "qbe/bridge/CompositeBlockDropHandler.h"
#include "qbe/canvas/ProgrammingCanvasView.h"
#include "qbe/canvas/pictures/ThumbnailGenerator.h"
#include "qbe/model/CompositeBlocks.h"
#include "tests/qbe/canvas/CanvasTest.h"

using namespace Programming;

namespace {

// A panel over the left edge of the screen.
struct Panel final : AbstractBlockDropZone {
    CompositeBlockDropHandler* handler = nullptr;
    bool wasTaken = false;

    int DropZonePriority() const override { return 1; }
    bool IsOverDropZone(Engine::Vector2 at) override { return at.x < -6; }
    void HandleDrop(const Blocks& blocks, Engine::Pointer&) override {
        wasTaken = handler->HandleDrop(blocks, {0.75f, 0.5f});
    }
};

class CompositeBlockDrop : public CanvasTest {
protected:
    CompositeBlockDropHandler handler;
    std::shared_ptr<PCompositeBlockDefinition> own = PCompositeBlockDefinition::New();
    Panel& panel = ProgrammingCanvasPropertyManager::Instance->GetObject().AddChild("Panel").Add<Panel>();

    CompositeBlockDrop() {
        panel.handler = &handler;
        own->typeName = "Own";
        own->canvas = CanvasText::Read("Start");
    }

    std::string Inside() const { return CanvasText::Write(own->canvas); }
    static std::string Previewed() {
        PCanvas canvas;
        ProjectSerializer::Save(ProgrammingCanvasPropertyManager::Instance->PreviewCanvasView->SnapBlockWorld(),
                                canvas);
        return CanvasText::Write(canvas);
    }
    bool DragIn(std::string_view block) {
        panel.wasTaken = false;
        Drag(HandleOf(block), {-7, 1});
        return panel.wasTaken;
    }
};

TEST_F(CompositeBlockDrop, BlocksGoFromTheCanvasIntoAUserMadeBlock) {
    handler.SetupCanvas(own);
    EXPECT_EQ(Previewed(), "Start");
    ThumbnailGenerator::Instance->GenerateThumbnail({.CameraWorldPosition = Vector2{1, 2}, .Zoom = 5}, [](auto&) {});
    Frame();
    Load("Start WaitForTime(1:TimerRead) CountLoop(2)[End]; StartOnTrue End; =PlusOperator(1, 2)");
    EXPECT_TRUE(DragIn("WaitForTime"));
    EXPECT_TRUE(DragIn("StartOnTrue"));
    EXPECT_TRUE(DragIn("PlusOperator"));
    EXPECT_EQ(Program(), "Start");
    EXPECT_EQ(Inside(), "Start; Start WaitForTime(1:TimerRead) CountLoop(2)[End]; StartOnTrue(false) End; "
                        "=PlusOperator(1, 2)");
    EXPECT_EQ(Previewed(), Inside());
    EXPECT_EQ(At(own->canvas.positionedSequences.at(1).position), "500 200");
    EXPECT_TRUE(handler.DropRecorded);
    handler.Clear();
    EXPECT_EQ(Previewed(), "");
    EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(CompositeBlockDrop, WhatCannotGoInsideGoesBackToTheCanvas) {
    BlockDefinitionManager::Instance->SetCustomBlockSet({CreateCompositeBlockDefinition(own)});
    struct Case {
        const char *program, *typeName, *edited;
    };
    // Whoever drags asks only for the first block.
    for (auto [program, typeName, edited] :
         {Case{"Start; WaitForTime(1) Own", "Own", ""}, Case{"Start; WaitForTime(1:Parameter-N1)", "Own", ""},
          Case{"Start; WaitForTime(1) StripParameter-1", "Own", ""}, Case{"Start; WaitForTime(1)", "/Own", ""},
          Case{"Start; WaitForTime(1)", "Own", "Own"}, Case{"Start; WaitForTime(1)", nullptr, ""}}) {
        SCOPED_TRACE(program);
        if (typeName) {
            own->typeName = typeName;
            handler.SetupCanvas(own);
        } else {
            handler.Clear();
        }
        CanvasContent::Current().EditedBlockId = [edited] { return std::string(edited); };
        Load(program);
        EXPECT_FALSE(DragIn("WaitForTime"));
        EXPECT_EQ(Program(), program);
        EXPECT_EQ(Find("WaitForTime").View->RootObject()->Parent(),
                  SnapSystemConfiguration::Current().ProgrammingParentTransform);
        EXPECT_EQ(Inside(), "Start");
        EXPECT_FALSE(handler.DropRecorded);
    }
    CanvasContent::Current().EditedBlockId = [] { return std::string(); };
}

} // namespace
