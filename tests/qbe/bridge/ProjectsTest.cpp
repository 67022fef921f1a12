/*
 * Follows one project through its whole life: creating, editing by drag and drop, running,
 * undoing, reopening, sharing and deleting. The steps build on each other, and the program text is
 * compared after each change, so an early failure also affects the later checks. Errors and
 * messages are collected along the way and must both be empty at the end.
 */
#include "BridgeTest.h"

#include "qbe/persistence/sharing/ProjectSharing.h"
#include "qbe/project/CanvasNameDisplay.h"

using namespace Programming;

namespace {

using Projects = BridgeTest;

TEST_F(Projects, GoFromANewOneToARunningProgram) {
    auto& projects = bridge->ProjectHandler;
    ConnectHub();
    auto info = projects.CreateProject({.DisplayName = "My car"});
    // CanvasNameDisplay writes into the text of the same object, so the text is added first. The
    // label later shows which canvas is open.
    auto& label = NewObject("Label");
    label.Add<Engine::Text>("");
    label.Add<CanvasNameDisplay>();
    Frame();
    auto handle = Open(info);
    ASSERT_TRUE(handle);

    DragBehind("Start", "TachoMotorSpeed");
    DragBehind("TachoMotorSpeed", "WaitForTime");
    EXPECT_EQ(Program(), "Start TachoMotorSpeed(0, 50) WaitForTime(1)");

    // Creates a custom block with a number as its parameter.
    auto own = handle->CreateNewLocalCompositeBlock();
    ASSERT_TRUE(own);
    auto name = own->TypeName();
    BlockHandling::OpenCompositeBlock(own.get());
    TakePictures();
    EXPECT_EQ(Program(), "");
    EXPECT_THAT(label.Get<Engine::Text>().GetText(), testing::EndsWith("\nComposite Block: " + name));
    DragIn("Start", {-3, 1});
    DragBehind("Start", "WaitForTime");
    // Dropping the parameter block gives the custom block one input, which is why its call in the
    // main program reads `name(0)` below.
    DragIn("Parameter-N1", {-3, -2});
    bridge->CompositeBlockEditingHandler->EndCompositeBlockEditing();
    Frames(20);
    EXPECT_EQ(Program(), "Start TachoMotorSpeed(0, 50) WaitForTime(1)");
    DragBehind("WaitForTime", name);
    auto program = "Start TachoMotorSpeed(0, 50) WaitForTime(1) " + name + "(0)";
    EXPECT_EQ(Program(), program);

    // Counts the packets to the first hub whose third byte marks a port output command. One is
    // enough to show that the motor block reached the hardware.
    std::size_t commands = 0;
    hubs[0]->listener = [&](auto packet) {
        commands += packet[2] == int(Voxa::MessageType::VQMessageTypePortOutputCommand);
    };
    handle->StartExecution();
    Frames(20);
    EXPECT_GT(commands, 0u);
    EXPECT_EQ(handle->CurrentUnrest(), Unrest::StripRunning | Unrest::HardwareNotAtRest);
    handle->StopExecution();
    EXPECT_EQ(handle->CurrentUnrest(), Unrest::None);

    // Undoes and redoes a step, then closes and reopens the project. The program must be the same.
    bridge->Undo();
    EXPECT_EQ(Program(), "Start TachoMotorSpeed(0, 50) WaitForTime(1)");
    bridge->Redo();
    EXPECT_EQ(Program(), program);
    Close();
    EXPECT_EQ(Program(), "");
    // The test never saves explicitly, so the text on disk shows that the edits were stored by the
    // time the project was closed.
    EXPECT_EQ(ProgramOnDisk(info), program);
    ASSERT_TRUE(Open(info));
    EXPECT_EQ(Program(), program);
    Close();

    // Shares the project through the clipboard, as with another device.
    ProjectSharing::ExportProjectToClipboard(info, "Your car", false, false);
    std::shared_ptr<ProjectInfo> imported;
    // The result is checked right after this call, so the import must call back before it returns.
    ProjectSharing::ImportProjectFromClipboard(*persistence, [&](auto, auto& project) { imported = project; });
    ASSERT_TRUE(imported);
    EXPECT_EQ(imported->Name(), "Your car");
    ASSERT_TRUE(Open(*imported));
    EXPECT_EQ(Program(), program);
    Close();
    projects.DeleteProject(*imported);
    EXPECT_FALSE(projects.GetProjectInfo(imported->ProjectLocation));
    EXPECT_THAT(errors, testing::IsEmpty());
    EXPECT_THAT(messages, testing::IsEmpty());
}

} // namespace
