/*
 * Checks that a project folder saves, loads, lists and deletes, refuses names that lead outside
 * it, and keeps a whole file when a save is killed halfway. The fixture's project lies below a
 * data folder, and tests compare a sorted list of the paths there with what they expect, so stray
 * files are noticed as well. The same name checks are run against block folders and against disk
 * and URL folders that offer the same reading operations. The tests also pin down how a missing
 * folder, a missing file and an empty folder are told apart.
 */
#include "qbe/files/ProjectFolder.h"
#include "qbe/files/CompositeBlockFolders.h"
#include "qbe/files/DefaultPersistence.h"
#include "tests/foundation/Folders.h"
#include "tests/foundation/LogRecorder.h"

#include <gmock/gmock.h>

#include <csignal>
#include <random>
#include <sys/wait.h>

namespace Programming {
namespace {

using testing::ElementsAre;
using Names = std::optional<std::vector<std::string>>;

struct ProjectFolderTest : FoldersTest {
    std::shared_ptr<ProjectFolder> project =
        std::make_shared<ProjectFolder>(data / "project", SaveStrategy::NormalSave);

    std::vector<std::string> EverythingOnDisk() const {
        std::vector<std::string> paths;
        for (auto& entry : std::filesystem::recursive_directory_iterator(data))
            paths.push_back(entry.path().lexically_relative(data).string());
        std::ranges::sort(paths);
        return paths;
    }
};

TEST_F(ProjectFolderTest, IsMadeByTheFirstWriteAndReadBack) {
    // No folder exists before the first write, which gives no list at all. An existing empty
    // folder gives an empty list, written as Names(std::in_place) below.
    EXPECT_EQ(project->GetFilesInDirectory(""), std::nullopt);
    project->SaveText("program.json", "{}");
    project->EnsureFolderExists("a/b");
    project->SaveBinaryData("a/sound #1 100%.bytes", std::string("\0\1", 2));

    EXPECT_EQ(project->LoadText("program.json", Required::Yes), "{}");
    EXPECT_EQ(project->LoadBinaryData("a/sound #1 100%.bytes", Required::No), std::string("\0\1", 2));
    EXPECT_TRUE(project->FileExists("program.json") && project->DirectoryExists("a"));
    EXPECT_FALSE(project->FileExists("a") || project->DirectoryExists("program.json"));
    EXPECT_EQ(project->GetSubdirectories("a"), Names({"a/b"}));
    EXPECT_EQ(project->GetFilesInDirectory("a"), Names({"a/sound #1 100%.bytes"}));
    EXPECT_EQ(project->GetFilesInDirectory("a/b"), Names(std::in_place));

    // DeleteSubdirectory leaves a file alone, and deleting the same file twice is no error.
    project->DeleteSubdirectory("program.json");
    EXPECT_TRUE(project->FileExists("program.json"));
    project->DeleteFile("program.json");
    project->DeleteFile("program.json");
    project->DeleteSubdirectory("a");
    EXPECT_THROW(project->DeleteFile("a/b"), std::filesystem::filesystem_error);
    EXPECT_THAT(EverythingOnDisk(), ElementsAre("project"));
    project->DeleteProject();
    EXPECT_THROW(project->DeleteProject(), std::filesystem::filesystem_error);
    // After DeleteProject a write must fail and not bring the folder back; setting the save
    // strategy is what creates it again.
    EXPECT_THROW(project->SaveText("program.json", "{}"), std::filesystem::filesystem_error);
    EXPECT_THROW(project->EnsureFolderExists("a/b"), std::filesystem::filesystem_error);
    EXPECT_THAT(EverythingOnDisk(), ElementsAre());

    project->SetSaveStrategy(SaveStrategy::NormalSave);
    EXPECT_THAT(EverythingOnDisk(), ElementsAre("project"));
}

TEST_F(ProjectFolderTest, WhatIsMissingIsReportedWhenItIsNeeded) {
    LogRecorder log;
    EXPECT_EQ(project->LoadText("a.json", Required::No), std::nullopt);
    EXPECT_TRUE(log.records.empty());
    // For a text, Required decides between silence and a warning, and the result is empty in both
    // cases. Binary data throws either way.
    EXPECT_EQ(project->LoadText("a.json", Required::Yes), std::nullopt);
    ASSERT_EQ(log.records.size(), 1u);
    EXPECT_TRUE(log.records[0].starts_with("WARN Could not read file at " + (data / "project/a.json").string() + ": "));
    for (auto required : {Required::No, Required::Yes})
        EXPECT_THROW(project->LoadBinaryData("a.bytes", required), std::filesystem::filesystem_error);
}

TEST_F(ProjectFolderTest, AReadOnlyOneComplainsAndWrites) {
    LogRecorder log;
    ProjectFolder readOnly(data / "x", SaveStrategy::SaveInNewFolder);
    readOnly.SaveText("a", "b");
    // SaveInNewFolder marks the folder as read-only, but a save just logs an error and still
    // writes.
    EXPECT_EQ(log.Count("ERROR Project folder is read-only: " + (data / "x").string()), 1);
    EXPECT_EQ(readOnly.LoadText("a", Required::Yes), "b");
}

TEST_F(ProjectFolderTest, NoNameLeadsOutsideOrDeletesTheWholeFolder) {
    project->SaveText("a.json", "inside");
    Engine::ReplaceFile(data / "secret", "outside");
    Engine::ReplaceFile(data / "project.json", "outside");
    // Taken once the outside files exist, so that the final comparison shows paths added or
    // removed on either side of the folder's border.
    auto before = EverythingOnDisk();

    std::shared_ptr<IProjectFolder> hostile = project;
    ProjectFolderCompositeBlockFolder block(project, "block"), misnamed(project, "../..");
    DiskCompositeBlockFolder onDisk((data / "project").string());
    LocalURLCompositeBlockFolder behindUrl(FilePath(data / "project").ToUrl(true));
    std::vector<std::pair<const char*, std::function<void(const std::string&)>>> operations{
        {"delete a file", [&](auto& name) { project->DeleteFile(name); }},
        {"delete a folder", [&](auto& name) { project->DeleteSubdirectory(name); }},
        {"save", [&](auto& name) { project->SaveText(name, "x"); }},
        {"make a folder", [&](auto& name) { project->EnsureFolderExists(name); }},
        {"save in a block", [&](auto& name) { block.SaveText(name, "x"); }},
        {"make a folder in a block", [&](auto& name) { block.EnsureFolderExists(name); }},
    };
    // Four readable folders with four operations each join the six above, so 22 operations meet
    // five names: 110 refusals. The lambdas copy the pointer, because the loop variable is gone
    // when they run.
    for (const IInspectableReadableFolder* folder :
         std::initializer_list<const IInspectableReadableFolder*>{project.get(), &block, &onDisk, &behindUrl}) {
        operations.emplace_back("look for", [=](auto& name) { folder->FileExists(name); });
        operations.emplace_back("read a text", [=](auto& name) { folder->LoadText(name, Required::No); });
        operations.emplace_back("read", [=](auto& name) { folder->LoadBinaryData(name, Required::No); });
        operations.emplace_back("list", [=](auto& name) { folder->GetFilesInDirectory(name); });
    }
    for (std::string name : {"../secret", "a/../../secret", "..", "/etc/passwd", "a..b"})
        for (auto& [what, operation] : operations) {
            SCOPED_TRACE(std::string(what) + " " + name);
            try {
                operation(name);
                ADD_FAILURE() << "the name was not refused";
            } catch (const std::runtime_error& error) {
                // A filesystem_error is a runtime_error too, so the message is needed to tell a
                // refused name from a failed disk access.
                EXPECT_TRUE(std::string(error.what()).starts_with("Unsafe filepath: '")) << error.what();
            }
        }
    // Names for the URL folder can also hide their way out in percent escapes, where %2e is a dot
    // and %2F a slash, or be whole URLs.
    for (auto name : {"%2e%2e/secret", "..%2Fsecret", "%2Fetc/passwd", "http://example.com/x", "file:/etc/passwd"})
        EXPECT_THROW(behindUrl.LoadText(name, Required::No), std::runtime_error) << name;
    // These names mean the folder itself, so a deletion would take the whole project, or the
    // folder of its blocks, with it.
    for (auto name : {"", ".", "./", "././/"}) {
        EXPECT_THROW(project->DeleteFile(name), std::runtime_error) << name;
        EXPECT_THROW(project->DeleteSubdirectory(name), std::runtime_error) << name;
        EXPECT_THROW(ProjectFolderCompositeBlockFolder(project, name).DeleteBlockFolder(), std::runtime_error) << name;
    }
    EXPECT_THROW(misnamed.DeleteBlockFolder(), std::runtime_error);
    EXPECT_THROW(misnamed.LoadText("secret", Required::No), std::runtime_error);
    EXPECT_EQ(EverythingOnDisk(), before);
}

TEST_F(ProjectFolderTest, HoldsFoldersOfUserMadeBlocks) {
    ProjectFolderCompositeBlockFolder block(project, "B");
    block.DeleteBlockFolder();
    block.EnsureBlockFolderExists();
    block.SaveText("compositeBlock.json", "{}");
    block.EnsureFolderExists("RecordedAudio/-1000");
    block.SaveBinaryData("RecordedAudio/x", "1");
    // Names are relative to the block, while on disk they lie below CompositeBlocks/B.
    EXPECT_TRUE(project->FileExists("CompositeBlocks/B/compositeBlock.json"));
    EXPECT_EQ(block.GetFilesInDirectory("RecordedAudio"), Names({"RecordedAudio/x"}));
    EXPECT_EQ(block.GetSubdirectories("RecordedAudio"), Names({"RecordedAudio/-1000"}));
    EXPECT_EQ(block.GetSubdirectories("missing"), std::nullopt);
    EXPECT_EQ(block.LocalName(), "B");

    WritableDiskCompositeBlockFolder onDisk("file://" + (data / "Blocks/C").string());
    onDisk.SaveText("comments.json", "{}");
    EXPECT_EQ(onDisk.LoadText("comments.json", Required::Yes), "{}");
    EXPECT_EQ(onDisk.LocalName(), "C");

    block.DeleteBlockFolder();
    EXPECT_EQ(project->GetSubdirectories("CompositeBlocks"), Names(std::in_place));
}

TEST_F(ProjectFolderTest, ProjectsAreFoundBelowTheUsersData) {
    DefaultPersistence persistence;
    auto one = persistence.GetValidNewProjectFolderPath(), other = persistence.GetValidNewProjectFolderPath();
    EXPECT_NE(one->DebugName(), other->DebugName());
    // The two paths differ already, but a project is not found until something has been saved in
    // it.
    EXPECT_TRUE(persistence.GetUserDefinedProjectFolders().empty());
    one->SaveText("metadata.json", "{}");
    Engine::ReplaceFile(data / "Projects/PreDefined/note.txt", "no project");
    std::filesystem::create_directory(data / "Projects/PreDefined/Car");

    auto found = persistence.GetUserDefinedProjectFolders();
    ASSERT_EQ(found.size(), 1u);
    EXPECT_EQ(found[0]->DebugName(), one->DebugName());
    EXPECT_EQ(found[0]->SaveStrategy(), SaveStrategy::NormalSave);
    found = persistence.GetPredefinedProjectFolders();
    ASSERT_EQ(found.size(), 1u);
    EXPECT_EQ(found[0]->SaveStrategy(), SaveStrategy::SaveInNewFolder);
    EXPECT_TRUE(persistence.GetTestProjectFolders().empty());
}

TEST_F(ProjectFolderTest, AKilledSaveLeavesTheOldFileOrTheNewOneAndNoLitter) {
    // Each content repeats its own letter at its own length, so a partly written file would equal
    // none of them.
    const std::vector<std::string> contents{std::string(40'000, 'a'), std::string(9'000, 'b'), "c"};
    project->SaveText("program.json", contents[0]);
    // Saving the current content leaves it as it is, and clears away what a killed save left
    // behind.
    auto saveAgain = [&] { project->SaveText("program.json", *project->LoadText("program.json", Required::Yes)); };
    std::mt19937 random(std::random_device{}());
    int cutShort = 0;
    for (std::size_t i = 0; i < 100; ++i) {
        int begun[2];
        ASSERT_EQ(pipe(begun), 0);
        pid_t saving = fork();
        if (saving == 0) {
            saveAgain();
            close(begun[1]);
        }
        // Runs in the child alone, where fork returned 0, and ends with the kill.
        for (std::size_t next = i; saving == 0; ++next)
            project->SaveText("program.json", contents[next % contents.size()]);
        // The parent must close its copy of the write end as well. Otherwise read would never see
        // the end of the pipe, which tells that the child has finished its first save.
        close(begun[1]);
        char none;
        EXPECT_EQ(read(begun[0], &none, 1), 0);
        close(begun[0]);
        // A random wait of up to 4 ms lets the kill strike at different points of a save.
        usleep(std::uniform_int_distribution<useconds_t>(0, 4000)(random));
        kill(saving, SIGKILL);
        // Waits until the child is gone, so that it changes nothing during the checks.
        waitpid(saving, nullptr, 0);

        ASSERT_EQ(std::ranges::count(contents, project->LoadText("program.json", Required::Yes)), 1);
        ASSERT_EQ(project->GetFilesInDirectory(""), Names({"program.json"}));
        // Two paths are normal: the folder and program.json. A third is the leftover of an
        // interrupted save, which the listing above does not show.
        cutShort += EverythingOnDisk().size() > 2;
    }
    EXPECT_GT(cutShort, 0) << "no kill has interrupted a save";
    saveAgain();
    EXPECT_THAT(EverythingOnDisk(), ElementsAre("project", "project/program.json"));
}

} // namespace
} // namespace Programming
