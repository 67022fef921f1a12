/*
 * Checks the library of reusable blocks against folders that the tests fill, both packaged ones
 * and the user's own. A test writes block files, lets the library scan them, and then looks at the
 * entries in the registry, the messages sent to the app and the files on the disk. It follows
 * blocks through reading, saving, moving from a project into the library and back into a shared
 * project. The last tests cover how new blocks are created and how visitors walk through a
 * program.
 */
#include "qbe/persistence/library/BlockLibrary.h"
#include "ProjectTest.h"
#include "qbe/persistence/RecordVisitors.h"
#include "qbe/persistence/canvas/CanvasUtility.h"
#include "qbe/persistence/library/LibraryBlockDefinition.h"
#include "qbe/persistence/sounds/CustomAudioBank.h"

using namespace Programming;

namespace {

struct Library : ProjectTest {
    std::vector<std::string> told; // the messages that were sent to the app
    // Stands for the project that the app has open. While it is empty, the library is told that
    // there is none.
    std::optional<PProject> open;

    Library() {
        ProjectLinks::Current().SendMessageToClient = [this](MessageType type, auto& text) {
            told.push_back(Engine::ToText(type) + " " + text);
        };
        ProjectLinks::Current().CurrentProject = [this] { return open ? &*open : nullptr; };
        // Needs an open project, since the new record is added to it before the block is
        // registered.
        ProjectLinks::Current().UpdateCompositeBlockDefinition = [this](auto& definition) {
            open->compositeBlockDefinitions.push_back(definition);
            registry.SetCustomBlockSet({CreateCompositeBlockDefinition(definition)});
        };
    }

    // The name stays empty, because a library block is named after the path of its folder.
    static std::string Stored(std::string_view inside, std::vector<PDataType> parameters = {}) {
        return Common::SerializeToJson(*UserMade("", std::move(parameters), inside));
    }
    void ShipBlock(const std::string& path, std::string_view inside) {
        Ship("QBE/BlockLibrary/" + path + "/compositeBlock.json", Stored(inside));
    }
    void OwnBlock(const std::string& path, std::string_view inside) {
        std::filesystem::create_directories(data / "BlockLibrary" / path);
        Engine::ReplaceFile(data / "BlockLibrary" / path / "compositeBlock.json", Stored(inside));
    }
    // Scans the folders first, so the answer fits the files as they are now. Names may contain
    // spaces, and the slash at the beginning shows where the next one starts.
    std::string Names() {
        BlockLibrary::UpdateLibraryBlocks();
        std::string names;
        for (auto& name : registry.GetLibraryBlockNames())
            names += (names.empty() ? "" : " ") + name;
        return names;
    }
    LibraryBlockDefinition& Entry(std::string_view name) {
        // The cast to a reference throws std::bad_cast if the entry is of another kind, which ends
        // the test with a clear error.
        return dynamic_cast<LibraryBlockDefinition&>(*registry.GetLibraryBlockDefinitionMetadataView(name));
    }
    // Asks for the block's definition, so the file is read if that has not happened yet. The
    // result refers to the definition's own record, not to a copy.
    PCompositeBlockDefinition& Record(std::string_view name) {
        return *dynamic_cast<ICompositeBlockDefinition&>(*Entry(name).GetBlockDefinition()).SerializableBlockDefinition;
    }
};

TEST_F(Library, HoldsWhatLiesInItsFolders) {
    ShipBlock("a/b", "Start");
    ShipBlock("a/b/c", "Start");
    ShipBlock("a b/%", "Start");
    ShipBlock("", "Start");
    // A folder inside a block's folder is not searched, so "a/b/c" is missing, and a file directly
    // in the library's root is no block either.
    EXPECT_EQ(Names(), "/a b/% /a/b");
    OwnBlock("a/b", "Start End");
    OwnBlock("z", "Start");
    // The user's blocks come first, then the packaged ones. "/a/b" exists in both places but is
    // listed once, and the next line shows that the user's block wins.
    EXPECT_EQ(Names(), "/a/b /z /a b/%");
    EXPECT_EQ(CanvasText::Write(Record("/a/b").canvas), "Start End");
    EXPECT_EQ(Record("/a b/%").typeName, "/a b/%");
    EXPECT_FALSE(BlockLibrary::IsBuiltInLibraryBlock(Record("/a/b")));
    EXPECT_TRUE(BlockLibrary::IsBuiltInLibraryBlock(Record("/a b/%")));
}

TEST_F(Library, ReadsABlockWhenItIsNeeded) {
    Ship("QBE/BlockLibrary/bad/compositeBlock.json", "{");
    ShipBlock("wrong", "Start Unheard");
    // These two blocks contain each other. Reading one of them must come to an end all the same.
    ShipBlock("ping", "Start /pong");
    ShipBlock("pong", "Start /ping");
    Names();
    // The file holds broken JSON, yet no error is logged, so the category is known without reading
    // the file.
    EXPECT_EQ(Entry("/bad").Category(), BlockCategory::Composite);
    EXPECT_EQ(std::ranges::count_if(log.records, [](auto& record) { return record.starts_with("ERROR"); }), 0);
    EXPECT_EQ(Entry("/bad").Order(), 0);
    // An unreadable block becomes a definition that stands for the error, so the rest of the
    // library stays usable.
    EXPECT_TRUE(dynamic_cast<ErroneousCompositeBlockDefinition*>(Entry("/bad").GetBlockDefinition().get()));
    // Asking for the tags reads and validates the block, which logs the unknown name once.
    Entry("/wrong").Tags();
    EXPECT_EQ(log.Count("ERROR Library Composite Block validation error in /wrong. Unknown block: \"Unheard\""), 1);
    EXPECT_EQ(CanvasText::Write(Record("/ping").canvas), "Start /pong");

    ShipBlock("bad", "Start");
    // Without this, the entry would keep the result of its first, failed reading. Afterwards the
    // repaired file is found without another call of Names().
    BlockLibrary::ClearLibraryBlocks();
    EXPECT_EQ(CanvasText::Write(Record("/bad").canvas), "Start");
}

TEST_F(Library, KeepsChangesOfAPackagedBlockAmongTheUsersOwn) {
    ShipBlock("a/b", "Start");
    Ship("QBE/BlockLibrary/a/b/an icon.png", "icon");
    Names();
    auto& record = Record("/a/b");
    record.canvas = CanvasText::Read("Start End");

    auto clip = std::make_shared<Engine::Clip>(Engine::Clip{"", 1, 1, {1}});
    record.compositeBlockAudioBank->StoreAudioClip(-1000, clip, 0, 1, {});

    // A file stands where the folder should be, so saving must fail. The record must then still
    // point to its old folder, and the user gets a message.
    Engine::ReplaceFile(data / "BlockLibrary", "in the way");
    auto folderBefore = record.folder;
    EXPECT_FALSE(Entry("/a/b").SaveToDirectory(record));
    EXPECT_EQ(record.folder, folderBefore);
    EXPECT_EQ(told, std::vector<std::string>{"GenericError The block could not be saved in the block library."});
    std::filesystem::remove(data / "BlockLibrary");

    // An earlier save may have failed after it had created the folder. The block must still be saved.
    std::filesystem::create_directories(data / "BlockLibrary/a/b");
    EXPECT_TRUE(Entry("/a/b").SaveToDirectory(record));
    EXPECT_TRUE(told.at(1).starts_with("Info The block has been copied"));
    // The copy takes along the icon, which lies only in the packaged folder, and the sound, which
    // so far existed only in the bank.
    EXPECT_EQ(FileNames("BlockLibrary"),
              "a/b/RecordedAudio/-1000/audioMeta.json a/b/RecordedAudio/-1000/audioSamples.bytes a/b/an icon.png "
              "a/b/compositeBlock.json");
    EXPECT_EQ(Names(), "/a/b");
    EXPECT_EQ(CanvasText::Write(Record("/a/b").canvas), "Start End");
    // The block already lies among the user's own, so saving it again copies nothing and sends no
    // further message.
    EXPECT_TRUE(Entry("/a/b").SaveToDirectory(Record("/a/b")));
    EXPECT_EQ(told.size(), 2);
}

TEST_F(Library, TakesOverBlocksThatStandAlone) {
    auto simple = UserMade("Simple", {}, "Start");
    // The local block "Value" hides as the input of an instruction inside a lane, so the check
    // must look deeper than the top of the canvas.
    auto made = UserMade("Made", {}, "Start ForkJoin[WaitForTime(1:Value)|]");
    auto value = UserMade("Value", {}, "=TimerRead", BlockType::Reporter);
    // No project is open here. The question is answered with no, and without a message to the
    // user.
    EXPECT_FALSE(BlockLibrary::CanUpgradeLocalCompositeBlockToLibraryBlock(*simple));
    EXPECT_TRUE(told.empty());

    open = NewProject("Start Simple", {simple, made, value});
    PersistenceManager::SaveProjectToDisk(*open);
    folder->SaveText("CompositeBlocks/Simple/icon.png", "icon");
    // The bank is set only now, since the project was saved just before and the block's folder
    // exists from then on.
    simple->compositeBlockAudioBank = std::make_shared<CompositeBlockAudioBank>(simple->folder);
    BlockLibrary::UpgradeLocalCompositeBlockToLibraryBlock(*made);
    BlockLibrary::UpgradeLocalCompositeBlockToLibraryBlock(*simple);
    // The first upgrade of "Simple" succeeds silently. This second one finds the name taken and
    // sends the second message below.
    BlockLibrary::UpgradeLocalCompositeBlockToLibraryBlock(*simple);
    EXPECT_EQ(told, (std::vector<std::string>{
                        "GenericError Upgrade is not allowed since the block contains local composite blocks!",
                        "GenericError Upgrade is not allowed since the block already exists as a library block"}));
    EXPECT_EQ(registry.GetLibraryBlockNames(), std::vector<std::string>{"/Simple"});
    EXPECT_EQ(FileNames("BlockLibrary"), "Simple/compositeBlock.json Simple/icon.png");
    EXPECT_FALSE(simple->editable);

    // New recordings go into the project, not into the library.
    auto clip = std::make_shared<Engine::Clip>(Engine::Clip{"", 1, 1, {1}});
    simple->compositeBlockAudioBank->StoreAudioClip(-1000, clip, 0, 1, {});
    simple->compositeBlockAudioBank->SaveAudioFiles();
    EXPECT_TRUE(folder->FileExists("CompositeBlocks/Simple/RecordedAudio/-1000/audioMeta.json"));
    EXPECT_EQ(FileNames("BlockLibrary"), "Simple/compositeBlock.json Simple/icon.png");
}

TEST_F(Library, BlocksOfTheUserComeAlongWhenAProjectIsShared) {
    ShipBlock("builtin", "Start");
    OwnBlock("A", "Start /B /builtin");
    OwnBlock("B", "Start PlaySound(-1000)");
    auto soundFolder = data / "BlockLibrary/B/RecordedAudio/-1000";
    std::filesystem::create_directories(soundFolder);
    Engine::ReplaceFile(soundFolder / "audioMeta.json", "{}");
    // The project reaches "/A" twice, inside a lane and inside its own block, and "/B" both
    // through "/A" and as a backdrop. Each must still become one new block.
    auto project = NewProject("Start Own CountLoop(1)[/A]", {UserMade("Own", {}, "Start /A")});
    project.program->backdrops = {"/B"};
    Names();
    ReplacedUsedLibraryBlocksWithNewLocalBlocks(project);

    auto& blocks = project.compositeBlockDefinitions;
    ASSERT_EQ(blocks.size(), 3);
    auto &a = blocks[1]->typeName, &b = blocks[2]->typeName;
    EXPECT_EQ(CanvasText::Write(project.program->mainCanvas), "Start Own CountLoop(1)[" + a + "]");
    EXPECT_EQ(project.program->backdrops, std::vector{b});
    EXPECT_EQ(CanvasText::Write(blocks[0]->canvas), "Start " + a);
    // The packaged block keeps its library name, while the user's own "/B" is replaced by the name
    // of its local copy.
    EXPECT_EQ(CanvasText::Write(blocks[1]->canvas), "Start " + b + " /builtin");
    // The library's record must not be changed by the replacement, which may only touch the
    // copies.
    EXPECT_EQ(CanvasText::Write(Record("/A").canvas), "Start /B /builtin");
    EXPECT_NO_THROW(Load());

    auto soundName = "CompositeBlocks/" + b + "/RecordedAudio/-1000/audioMeta.json";
    EXPECT_TRUE(folder->FileExists(soundName));
    // The capital letters check that pictures are removed whatever the case of their ending.
    folder->SaveText("CompositeBlocks/" + b + "/icon.PNG", "");
    folder->SaveText("thumbnail.png", "");
    ClearUserSounds(project);
    RemoveAllPNGs(project);
    EXPECT_EQ(FileNames("project").find("RecordedAudio"), std::string::npos);
    EXPECT_EQ(Engine::ToLowerAscii(FileNames("project")).find(".png"), std::string::npos);
    // Only the project's copy of the sound is deleted. The one in the user's library must remain.
    EXPECT_TRUE(std::filesystem::exists(soundFolder));
}

TEST_F(Library, NewBlocksBeginWithWhatTheyNeed) {
    open = NewProject("");
    auto made = CanvasUtility::CreateNewCompositeBlockDefinition(false);
    ASSERT_TRUE(made);
    auto& record = *open->compositeBlockDefinitions.at(0);
    EXPECT_EQ(record.displayName, "New Model Block");
    EXPECT_TRUE(record.editable);
    CanvasUtility::CreateNewCompositeBlockDefinition(true);
    auto& sound = *open->compositeBlockDefinitions.at(1);
    EXPECT_EQ(CanvasText::Write(sound.canvas), "Start PlaySoundWithEffects(-1000)");
    EXPECT_NE(sound.typeName, record.typeName);
    // The folder bears the type name and not the display name, so two blocks with equal display
    // names do not collide.
    EXPECT_EQ(sound.folder->LocalName(), sound.typeName);

    using CanvasUtility::CreateCompositeBlockDefinition;
    for (auto [type, inside] :
         {std::pair(BlockType::Instruction, "Start"), {BlockType::Trigger, "StartOnTrue"}, {BlockType::Reporter, ""}})
        EXPECT_EQ(CanvasText::Write(CreateCompositeBlockDefinition(type, BlockCategory::Composite, true)->canvas),
                  inside);
    sound.compositeBlockAudioBank->StoreAudioClip(-1000, std::make_shared<Engine::Clip>(Engine::Clip{"", 1, 1, {1}}), 0,
                                                  1, {});
    auto copy = CanvasUtility::CopyCompositeBlockDefinition(sound);
    // The sound was only stored in the original's bank and not explicitly saved, yet the copy must
    // have it.
    EXPECT_TRUE(copy->compositeBlockAudioBank->GetAudioClip(-1000));
    EXPECT_EQ(copy->displayName, "Recorded sound-copy");
    // Emptying the copy must leave both instructions of the original, so the two may not share
    // their canvas.
    copy->canvas.positionedSequences[0].PositionedObject.instructions.clear();
    EXPECT_EQ(sound.canvas.positionedSequences[0].PositionedObject.instructions.size(), 2);
}

struct Seen final : PBlockVisitor {
    std::string names;
    // Called before each walk. Without it, the second walk would append its names to those of the
    // first.
    void OnVisitingBegins() override { names.clear(); }
    void VisitBlock(PBlock& block) override { names += block.operation + " "; }
};

TEST_F(Library, EverythingThatAProgramReachesIsVisitedOnce) {
    // This block contains itself, as does "Own" below. A walk that entered every use would never
    // end.
    ShipBlock("lib", "Start /lib");
    Names();
    auto project = NewProject(
        "Start Own(0:TimerRead) Own(0); =TimerRead",
        {UserMade("Own", {PDataType::Dec}, "Start CountLoop(1)[Own(0) /lib] End"), UserMade("Idle", {}, "Start Beep")});
    project.program->backdrops = project.program->initialization = {"Idle"};
    Seen seen, second;
    PBlockVisitor* visitors[]{&seen, &second};
    for (int walk = 0; walk < 2; ++walk) {
        for (auto visitor : visitors)
            visitor->BeforeVisitingAllBlocks();
        AcceptBlockVisitors(project, visitors);
        // Each use is named, but a block's inside is entered only at its first use: the second
        // "Own" brings no further "Start CountLoop". The inside comes before the inputs, so the
        // "TimerRead" plugged into the first "Own" follows its "End". "Idle" is both backdrop and
        // initialization but is visited once.
        EXPECT_EQ(seen.names,
                  "Start Own Start CountLoop Own /lib Start /lib End TimerRead Own TimerRead Idle Start Beep ");
        EXPECT_EQ(second.names, seen.names);
    }
    EXPECT_TRUE(UsesOperationInstance(project, "Beep"));
    // From the main canvas alone, no path leads to "Idle", the only block that contains "Beep".
    EXPECT_FALSE(UsesOperationInstance(project.program->mainCanvas, "Beep", project.compositeBlockDefinitions));
    project.program->backdrops = project.program->initialization = std::nullopt;
    EXPECT_FALSE(UsesOperationInstance(project, "Beep"));
    // "Idle" is now unused, so no running program reaches "Beep". This function also looks into
    // unused definitions and still finds it.
    EXPECT_TRUE(UsesOperationDefinition(project, "Beep"));
    EXPECT_FALSE(UsesOperationDefinition(project, "beep"));
    std::string found;
    IsOperationInUseBlockVisitor search("End", [&](bool inUse) { found += inUse ? "yes" : "no"; });
    PBlockVisitor* list[]{&search};
    search.BeforeVisitingAllBlocks();
    AcceptBlockVisitors(project, list);
    search.AfterVisitingAllBlocks();
    // Appending the answers would reveal a second report. The visitor may answer only once, after
    // the walk.
    EXPECT_EQ(found, "yes");
}

} // namespace
