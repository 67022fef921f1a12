/*
 * Checks what becomes of recorded sounds, and of the microphone, when a project closes. The tests
 * open a project through the bridge, record from a steady test sound, close the project and then
 * read its folder again. Frames run between a touch and the check of its effect, because dialogs
 * and recordings need time to proceed. The last test plays a preview instead and needs no
 * microphone.
 */
#include "BridgeTest.h"
#include "qbe/files/ProjectFolder.h"
#include "qbe/panels/libraries/IconLibrary.h"
#include "qbe/panels/picker/BigLibView.h"
#include "tests/qbe/panels/recorder/SteadySound.h"

using namespace Programming;

namespace {

class RecordedSounds : public BridgeTest {
protected:
    // Its frequency is above 0 while something listens and 0 otherwise, which is how the tests see
    // whether the microphone is on.
    SteadySound microphone{clock};

    // Starts a recording, and closes the project before the recording has ended.
    void RecordAndClose() {
        bridge->AudioHandlingGateway.AudioRecorder().OpenAudioRecorder({});
        Frames(3);
        world.Find<AudioRecordingDialog>()->recordingButton->Submit();
        Frames(50);
        Close();
        EXPECT_FALSE(world.Find<AudioRecordingDialog>());
    }
    // Opens a new bank on the folder, so the result does not come from the bank that made the
    // recording. It is static so that it can also serve as a projection for `std::ranges::count`.
    static std::vector<int> SoundsIn(const ProjectFolderPtr& folder) {
        return ProjectAudioBank(folder).GetAudioClipIds();
    }
};

TEST_F(RecordedSounds, StayWithAProjectThatClosesMeanwhile) {
    auto& projects = bridge->ProjectHandler;
    auto own = projects.CreateProject();
    ASSERT_TRUE(Open(own));
    RecordAndClose();
    EXPECT_EQ(SoundsIn(own.ProjectLocation), std::vector{-1});

    // This project is never overwritten. So the new sound must be saved in a copy of the project, even if nothing else
    // has changed.
    auto sample = std::make_shared<ProjectFolder>(projects.CreateProject().ProjectLocation->DebugName(),
                                                  SaveStrategy::SaveInNewFolder);
    // Counted after the folder of the sample exists, so only the copy made on closing can add one.
    auto before = persistence->GetUserDefinedProjectFolders().size();
    ASSERT_TRUE(Open(*projects.GetProjectInfo(sample)));
    RecordAndClose();
    auto folders = persistence->GetUserDefinedProjectFolders();
    EXPECT_EQ(folders.size(), before + 1);
    EXPECT_EQ(SoundsIn(sample), std::vector<int>());
    // The two are the first project and the copy of the sample.
    EXPECT_EQ(std::ranges::count(folders, std::vector{-1}, SoundsIn), 2);
}

TEST_F(RecordedSounds, AreTheBlocksOwnWhileItIsEdited) {
    auto info = bridge->ProjectHandler.CreateProject();
    auto project = Open(info);
    BlockHandling::OpenCompositeBlock(project->CreateNewLocalCompositeBlock().get());
    TakePictures();
    Frames(20);
    DragIn("Start", {-3, 1}); // an empty custom block would be deleted when the project closes
    RecordAndClose();
    // The sound must not land in the project's bank. The block's own bank numbers its first sound
    // -1000, the project's bank -1.
    EXPECT_EQ(SoundsIn(info.ProjectLocation), std::vector<int>());
    auto stored = PersistenceManager::LoadProject(info.ProjectLocation, {.FailOnValidationError = true});
    ASSERT_EQ(stored.compositeBlockDefinitions.size(), 1u);
    EXPECT_EQ(stored.compositeBlockDefinitions[0]->compositeBlockAudioBank->GetAudioClipIds(), std::vector{-1000});
}

TEST_F(RecordedSounds, GetAnIconFromThePickerAboveTheRecorder) {
    ASSERT_TRUE(Open(bridge->ProjectHandler.CreateProject()));
    std::string icon;
    bridge->AudioHandlingGateway.AudioRecorder().OpenAudioRecorder(
        {.audioBank = {}, .onDialogClosed = {}, .onIconChanged = [&](auto& path) { icon = path; }});
    Frames(3);
    Vector2 changeIcon{262, 586}, firstTile{200, 700}, confirm{640, 50}, record{278, 256};
    for (auto place : {changeIcon, firstTile, firstTile, confirm, record}) {
        Touch(Phase::Down, CameraManager::Instance->ScreenToWorldPoint(place));
        Touch(Phase::Up, CameraManager::Instance->ScreenToWorldPoint(place));
        Frames(30);
    }
    EXPECT_TRUE(icon.starts_with("/Animals/")) << icon;
    // The last touch starts the recorder, so this also shows that the recorder hears touches again
    // after the picker.
    EXPECT_GT(microphone.frequency, 0);
    EXPECT_FALSE(pointers.IsMultiTouch());
    Close();
    EXPECT_TRUE(pointers.IsMultiTouch());
}

TEST_F(RecordedSounds, NobodyListensWithoutAProject) {
    auto info = bridge->ProjectHandler.CreateProject();
    auto project = PersistenceManager::LoadProject(info.ProjectLocation, {});
    // The program reads the microphone level, so the microphone is on without any recorder.
    project.program->mainCanvas = CanvasText::Read("Start WaitForTime(0:MicrophoneLevel)");
    PersistenceManager::SaveProjectToDisk(project);
    ASSERT_TRUE(Open(info));
    EXPECT_GT(microphone.frequency, 0);
    // An open picker may still change the program when the project closes. This must not switch on the microphone
    // again.
    BigLibView::Instance->Show(
        IconLibrary::Instance->IconBigLibrary(), {}, [](const std::string&) {}, {}, "");
    Close();
    EXPECT_EQ(microphone.frequency, 0);
}

TEST_F(BridgeTest, APreviewThatIsInterruptedTellsItsEnd) {
    auto& sounds = bridge->AudioHandlingGateway;
    int ends = 0;
    sounds.PlayAudioClipAtValueIndex(sounds.AudioClipIds().at(0), [&] { ++ends; });
    Frame();
    EXPECT_EQ(ends, 0);
    sounds.InterruptPlayback();
    // The second call must not report the end again.
    sounds.InterruptPlayback();
    Frames(3);
    EXPECT_EQ(ends, 1);
}

} // namespace
