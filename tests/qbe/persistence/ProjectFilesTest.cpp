/*
 * Saves projects below a data folder, loads them again and compares the files before and after.
 * Several tests take a snapshot with Files to show that an operation changed nothing else on disk.
 * The save strategy of a folder decides whether SaveProjectToDisk may write there, so a predefined
 * project can be upgraded or copied but not saved over.
 */
#include "ProjectTest.h"
#include "qbe/persistence/sounds/CustomAudioBank.h"

using namespace Programming;
using namespace PersistenceManager;

namespace {

using ProjectFiles = ProjectTest;

TEST_F(ProjectFiles, AProjectIsFoundAsItWasSaved) {
    auto project = NewProject("Start Own(5)", {UserMade("Own", {PDataType::Dec}, "Start WaitForTime(0:Parameter-N1)")});
    project.program->mainCanvas.positionedCommentBlocks = {{PCommentBlock("Comment", "c1"), {1, 2}}};
    project.program->autoPlayOnStartup = true;
    SaveProjectToDisk(project);
    EXPECT_EQ(FileNames("project"), "CompositeBlocks/Own/compositeBlock.json metadata.json program.json");
    auto files = Files();

    auto opened = Load();
    EXPECT_EQ(opened.metaData->name, "project");
    EXPECT_EQ(opened.metaData->thumbnail, "thumbnail.png");
    auto& own = *opened.compositeBlockDefinitions.at(0);
    EXPECT_EQ(own.typeName, "Own");
    EXPECT_TRUE(own.editable);
    EXPECT_EQ(own.folder->LocalName(), "Own");
    // Loading sets editable, and it is not part of the saved file: with it changed, saving must
    // still give the same files.
    own.editable = false;
    SaveProjectToDisk(opened);
    EXPECT_EQ(Files(), files);
}

TEST_F(ProjectFiles, WhatCannotBeOpenedSaysWhyAndStaysAsItIs) {
    auto project = NewProject("Start", {UserMade("Own", {}, "Start")});
    SaveProjectToDisk(project);
    struct Case {
        const char *file, *content, *error;
    };
    // A nullptr removes the file instead of replacing it. The last case adds audioMeta.json, which
    // the intact project does not have.
    for (auto [file, content, error] : std::vector<Case>{
             {"program.json", nullptr,
              "Unable to load program from disk. The file 'program.json' might be missing or corrupted."},
             {"program.json", R"({"mainCanvas": {}, "activeStartupCanvases": ["Play"]})",
              "Project is outdated, and auto upgrade is disabled in IQBEInterface.LoadProject"},
             {"program.json", "{}", "mainCanvas is missing"},
             {"program.json", R"({"mainCanvas": {}, "backdrops": ["Unheard"]})",
              R"(In backdrop sequence: Unknown block: "Unheard")"},
             {"CompositeBlocks/Own/compositeBlock.json", "{}", "canvas is missing"},
             {"CompositeBlocks/Own/compositeBlock.json", R"({"canvas": {}, "numberOfInnerSequences": 1000000})",
              "numberOfInnerSequences is out of range"},
             {"CompositeBlocks/Own/audioMeta.json", "{}",
              "loading recorded audio from program root folder is no longer supported"},
         }) {
        SCOPED_TRACE(error);
        auto path = data / "project" / file;
        auto old = Engine::ReadFileIfThere(path);
        if (content)
            Engine::ReplaceFile(path, content);
        else
            std::filesystem::remove(path);
        // Taken after the damage, so the comparison shows that a failed load neither repairs nor
        // rewrites the file.
        auto files = Files();
        EXPECT_EQ(ErrorOf([&] { Load(); }), error);
        EXPECT_EQ(Files(), files);
        // Removing first also covers a file that did not exist before. The next case must start
        // from an intact project, which the Load after the loop confirms.
        std::filesystem::remove(path);
        if (old)
            Engine::ReplaceFile(path, *old);
    }
    EXPECT_NO_THROW(Load());
}

TEST_F(ProjectFiles, OldProgramsAreUpgradedWhereThatIsAllowed) {
    auto predefined = FolderAt("project", SaveStrategy::SaveInNewFolder);
    for (bool isShown : {false, true}) {
        folder->SaveText("program.json", isShown
                                             ? R"({"mainCanvas": {}, "activeStartupCanvases": ["Programming", "Play"]})"
                                             : R"({"mainCanvas": {}, "activeStartupCanvases": ["Play"]})");
        EXPECT_EQ(ProjectUpgrade::IsProjectOutdated(folder).Status, ProjectUpgradeStatus::OutdatedVersion);
        // SaveInNewFolder keeps SaveProjectToDisk from writing here, but an allowed upgrade does
        // write: program.json on disk must equal the upgraded program. The entry Programming in
        // the old list turns into showProgrammingCanvasAtStartup.
        auto project = LoadProject(predefined, {.AllowProjectUpgrade = true});
        EXPECT_EQ(project.program->showProgrammingCanvasAtStartup, isShown);
        EXPECT_EQ(Data("project/program.json"), Common::SerializeToJson(*project.program));
        EXPECT_EQ(ProjectUpgrade::UpgradeProject(folder).Message, "Upgrade not needed");
    }
}

TEST_F(ProjectFiles, WhatIsMissingOrDamagedBesideTheProgramIsDoneWithout) {
    // No recording is stored for sound -1, and the project must load all the same.
    auto project = NewProject("Start PlaySound(-1)");
    SaveProjectToDisk(project);
    // Metadata with nothing but a name counts as none at all, so opened.metaData is empty below
    // and ProjectInfo has to start afresh.
    folder->SaveText("metadata.json", R"({"name": "x"})");
    for (auto name : {".hidden", "recorded only"})
        folder->EnsureFolderExists(std::string("CompositeBlocks/") + name);
    auto opened = Load();
    EXPECT_TRUE(opened.compositeBlockDefinitions.empty());
    EXPECT_EQ(log.Count("WARN There is no compositeBlock.json in CompositeBlocks/recorded only"), 1);
    EXPECT_FALSE(opened.metaData);
    ProjectInfo info(opened);
    info.SetName("y");
    info.SaveToDisk();
    EXPECT_EQ(LoadProjectMetaData(*folder)->name, "y");
    EXPECT_FALSE(LoadProjectMetaData(*FolderAt("nowhere")));
}

TEST_F(ProjectFiles, ReadOnlyProjectsAreOnlySavedAsACopy) {
    auto project = NewProject("Start");
    project.ProjectLocation = FolderAt("a", SaveStrategy::NeverSave);
    // NeverSave skips the save without an error, while SaveInNewFolder throws unless the second
    // argument says that this is a copy. Neither leaves a file behind.
    SaveProjectToDisk(project);
    EXPECT_TRUE(Files().empty());
    project.ProjectLocation = FolderAt("a", SaveStrategy::SaveInNewFolder);
    EXPECT_EQ(ErrorOf([&] { SaveProjectToDisk(project); }), "Can't save a predefined project - only a copy");
    EXPECT_TRUE(Files().empty());
    SaveProjectToDisk(project, true);
    EXPECT_EQ(FileNames("a"), "metadata.json program.json");
}

TEST_F(ProjectFiles, ACopyHasAllThatTheProjectHad) {
    auto project = NewProject("Start Own", {UserMade("Own", {}, "Start PlaySound(-1000)")});
    SaveProjectToDisk(project);
    // Each file holds its own name, so a mix-up of contents would show. The copy is expected to
    // leave out other.txt.
    for (auto name : {"palette.json", "comments.json", "thumbnail.png", "other.txt", "CompositeBlocks/Own/icon.png"})
        folder->SaveText(name, name);
    // `ProjectFolder` cannot open a file with this name, so the copy must leave it out.
    Engine::ReplaceFile(data / "project/CompositeBlocks/Own/wait...", "");
    auto recorded = std::make_shared<Engine::Clip>(Engine::Clip{"", 4, 1, {1, 2}});
    // Sound -2 is written to disk through the normal folder before the project is opened as
    // predefined, so the copy has to join sounds from disk and from memory.
    ProjectAudioBank stored(folder);
    stored.StoreAudioClip(-2, recorded, 0, 1, {});
    stored.SaveAudioFiles();

    // A project with this strategy is never overwritten, so its new sounds are only in memory. The copy must contain
    // them, too.
    auto predefined = LoadProject(FolderAt("project", SaveStrategy::SaveInNewFolder), {});
    ProjectAudioBank sounds(predefined.ProjectLocation);
    sounds.StoreAudioClip(-1, recorded, 0, 1, {});
    sounds.SaveAudioFiles();
    auto& own = *predefined.compositeBlockDefinitions.at(0);
    own.compositeBlockAudioBank->StoreAudioClip(-1000, recorded, 0, 1, {});
    own.compositeBlockAudioBank->SaveAudioFiles();
    auto files = Files();

    auto copy = CopyProject(predefined, FolderAt("copy"));
    // The live bank is passed in because sound -1 exists only there; a bank newly read from the
    // folder would know just -2.
    CopyProjectResources(predefined, copy, &sounds);
    // The copy adds files, so only the names known before are compared.
    for (auto& [name, content] : files)
        EXPECT_EQ(Files()[name], content);
    folder = FolderAt("copy");
    EXPECT_EQ(FileNames("copy"),
              "CompositeBlocks/Own/RecordedAudio/-1000/audioMeta.json "
              "CompositeBlocks/Own/RecordedAudio/-1000/audioSamples.bytes CompositeBlocks/Own/compositeBlock.json "
              "CompositeBlocks/Own/icon.png RecordedAudio/-1/audioMeta.json RecordedAudio/-1/audioSamples.bytes "
              "RecordedAudio/-2/audioMeta.json RecordedAudio/-2/audioSamples.bytes comments.json metadata.json "
              "palette.json program.json thumbnail.png");
    EXPECT_EQ(Data("copy/CompositeBlocks/Own/icon.png"), "CompositeBlocks/Own/icon.png");
    EXPECT_EQ(Load().compositeBlockDefinitions.at(0)->compositeBlockAudioBank->GetAudioInfo(-1000)->Samples,
              recorded->samples);
    // After copying, the sound bank of this block saves to the new folder, so a sound added later
    // to the same object arrives in the copy.
    own.compositeBlockAudioBank->StoreAudioClip(-1001, recorded, 0, 1, {});
    own.compositeBlockAudioBank->SaveAudioFiles();
    EXPECT_TRUE(folder->FileExists("CompositeBlocks/Own/RecordedAudio/-1001/audioSamples.bytes"));
}

} // namespace
