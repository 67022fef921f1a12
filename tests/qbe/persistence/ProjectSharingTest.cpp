/*
 * Exports projects to a clipboard and imports them again, checking what arrives and that failures
 * leave the files as they were. A project travels as a zip archive in Base64: Packed and Copy
 * build such a text by hand for archives that an export would not make, and Import reads whatever
 * the clipboard holds. The fixture installs its own clipboard as the current one, so export,
 * import and test share it.
 */
#include "qbe/persistence/sharing/ProjectSharing.h"
#include "ProjectTest.h"
#include "engine/services/Clipboard.h"
#include "foundation/util/Base64.h"

#include <zip.h>

using namespace Programming;
using enum ProjectImportResult;

namespace {

struct Sharing : ProjectTest {
    using Entries = std::vector<std::pair<std::string, std::string>>;

    Engine::Clipboard clipboard;
    DefaultPersistence persistence;

    Sharing() { Engine::Clipboard::SetCurrent(&clipboard); }
    // The current clipboard is a bare pointer to a member, so it must be reset before the member
    // is destroyed.
    ~Sharing() override { Engine::Clipboard::SetCurrent(nullptr); }

    ProjectInfo Stored(PProject project) const {
        PersistenceManager::SaveProjectToDisk(project);
        return ProjectInfo(project);
    }

    // Returns the reported result. It must be reported exactly once, even if the callback throws.
    std::pair<ProjectImportResult, std::shared_ptr<ProjectInfo>> Import() {
        std::vector<std::pair<ProjectImportResult, std::shared_ptr<ProjectInfo>>> reports;
        ProjectSharing::ImportProjectFromClipboard(persistence, [&](auto result, auto& project) {
            reports.emplace_back(result, project);
            // An importer that took this exception for its own failure would report a second time,
            // and the count below would be 2.
            if (result == Success)
                throw std::runtime_error("the app's own");
        });
        EXPECT_EQ(reports.size(), 1);
        // The working folder must be gone after success and failure alike.
        EXPECT_FALSE(std::filesystem::exists(data / "ProjectSharing"));
        return reports.at(0);
    }

    // Returns an archive with these files. In its bytes, `old` is replaced by `exchanged`, which must have the same
    // length.
    std::string Packed(const Entries& entries, const std::string& old = "", const std::string& exchanged = "") const {
        auto path = root / "packed.zip";
        auto archive = zip_open(path.c_str(), ZIP_CREATE | ZIP_TRUNCATE, nullptr);
        // zip_source_buffer does not copy, and the data is read in zip_close, so content must
        // refer to the caller's entries and not to a copy that ends with each turn.
        for (auto& [name, content] : entries) {
            auto index =
                zip_file_add(archive, name.c_str(), zip_source_buffer(archive, content.data(), content.size(), 0), 0);
            // Stored without compression, the content stands in the bytes as it is, so the
            // replacement below can find it.
            zip_set_file_compression(archive, static_cast<zip_uint64_t>(index), ZIP_CM_STORE, 0);
        }
        EXPECT_EQ(zip_close(archive), 0);
        auto bytes = Engine::ReadFile(path);
        // An equal length keeps the offsets in the archive valid, while the checksums stay those
        // of the old content. A text exchanged for itself would be found at the same place
        // forever.
        for (auto at = old.empty() ? bytes.npos : bytes.find(old); at != bytes.npos; at = bytes.find(old, at))
            bytes.replace(at, old.size(), exchanged);
        return bytes;
    }
    void Copy(const std::string& bytes) {
        std::string text;
        Common::AppendBase64(text, std::span(reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()));
        clipboard.SetText(text);
    }
};

TEST_F(Sharing, AProjectArrivesWithAllThatItNeeds) {
    auto libraryBlock = data / "BlockLibrary/Turn";
    std::filesystem::create_directories(libraryBlock);
    Engine::ReplaceFile(libraryBlock / "compositeBlock.json", Common::SerializeToJson(*UserMade("", {}, "Start")));
    auto own = UserMade("Own", {PDataType::Dec}, "Start");
    own->editable = true;
    auto original = Stored(NewProject("Start Own(5)", {own}));
    for (auto name : {"thumbnail.png", "RecordedAudio/-1/audioMeta.json",
                      "CompositeBlocks/Own/RecordedAudio/-1000/audioMeta.json", "CompositeBlocks/Own/größer.png"}) {
        folder->EnsureFolderExists(std::filesystem::path(name).parent_path().string());
        folder->SaveText(name, name);
    }
    Engine::ReplaceFile(data / "project/wait...", "no folder opens what has such a name");
    auto files = Files();

    ProjectSharing::ExportProjectToClipboard(original, std::nullopt, false, false);
    EXPECT_EQ(Files(), files);
    auto [result, imported] = Import();
    ASSERT_EQ(result, Success);
    EXPECT_EQ(imported->Name(), original.Name());
    EXPECT_EQ(imported->CreationDate(), original.CreationDate());
    auto path = std::filesystem::relative(imported->ProjectLocation->DebugName(), data).string();
    EXPECT_TRUE(path.starts_with("Projects/UserDefined/"));
    auto arrived = Files();
    // Neither metadata.json nor the file that no folder opens is compared. substr(7) cuts off the
    // folder name but keeps the slash: project/program.json is looked up as path + /program.json.
    for (auto& [name, content] : files)
        if (name.starts_with("project/") && name != "project/metadata.json" && name != "project/wait...") {
            EXPECT_EQ(arrived[path + name.substr(7)], content) << name;
        }

    // This export leaves out all PNG files, the sounds of custom blocks, and the files of deleted blocks. The original
    // must keep them.
    folder->EnsureFolderExists("CompositeBlocks/Deleted/RecordedAudio/-1000");
    folder->SaveText("CompositeBlocks/Deleted/RecordedAudio/-1000/audioMeta.json", "{}");
    // Only the file on disk changes, not original, so the export has to read it anew. The program
    // now uses the library block /Turn, which must travel along: the import has two definitions
    // instead of one.
    folder->SaveText("program.json", Common::SerializeToJson(*NewProject("Start /Turn Own(5)").program));
    files = Files();
    ProjectSharing::ExportProjectToClipboard(original, "Another", true, true);
    EXPECT_EQ(Files(), files);
    imported = Import().second;
    ASSERT_TRUE(imported);
    EXPECT_EQ(PersistenceManager::LoadProjectMetaData(*imported->ProjectLocation)->name, "Another");
    auto project = PersistenceManager::LoadProject(imported->ProjectLocation, {.FailOnValidationError = true});
    ASSERT_EQ(project.compositeBlockDefinitions.size(), 2);
    path = std::filesystem::relative(imported->ProjectLocation->DebugName(), data).string();
    auto names = FileNames(path);
    EXPECT_EQ(names.find(".png"), names.npos) << names;
    EXPECT_EQ(names.find("-1000"), names.npos) << names;
    EXPECT_NE(names.find("RecordedAudio/-1/audioMeta.json"), names.npos) << names;
}

TEST_F(Sharing, AnExportThatFailsLeavesTheClipboardAlone) {
    auto project = Stored(NewProject("Start"));
    // Damaged only after it was saved, so it is the export that fails. The old clipboard text must
    // survive that.
    folder->SaveText("program.json", "{}");
    clipboard.SetText("a poem");
    auto files = Files();
    EXPECT_EQ(ErrorOf([&] { ProjectSharing::ExportProjectToClipboard(project, "x", false, false); }),
              "mainCanvas is missing");
    EXPECT_EQ(clipboard.GetText(), "a poem");
    EXPECT_EQ(Files(), files);
}

TEST_F(Sharing, WhatIsNoProjectLeavesNothingBehind) {
    Stored(NewProject("Start"));
    const std::pair<std::string, std::string> metaData{"metadata.json", Data("project/metadata.json")},
        program{"program.json", Data("project/program.json")};
    // An intact archive from the same helper is accepted, even with an entry for a folder, so the
    // refusals below come from what each case changes.
    Copy(Packed({metaData, program, {"CompositeBlocks/", ""}}));
    EXPECT_EQ(Import().first, Success);
    auto files = Files();

    // Plain text gets a result of its own; bytes encoded by Copy, even none, fail in another way
    // below.
    clipboard.SetText("no project");
    EXPECT_EQ(Import(), std::pair(IncompatibleClipboardContentFail, std::shared_ptr<ProjectInfo>()));
    Entries many{metaData, program};
    // The files are empty, so it is their number that is refused, not their size.
    for (int i = 0; i < 5000; ++i)
        many.emplace_back(std::to_string(i), "");
    struct Case {
        const char* what;
        std::string bytes;
        ProjectImportResult result;
    };
    // Absolute paths and drive letters are refused like names that climb out of the folder. libzip
    // adds no second entry of the same name, so program.jsom is packed and then renamed in the
    // bytes. With program.json/x, program.json would have to be a file and a folder at once.
    for (auto& [what, bytes, result] : std::vector<Case>{
             {"nothing", "", UnknownFail},
             {"no archive", "PK, but no archive", UnknownFail},
             {"no metadata", Packed({program}), InvalidProgramFail},
             {"no program", Packed({metaData}), InvalidProgramFail},
             {"damaged content", Packed({metaData, program}, "mainCanvas", "mainKanvas"), InvalidProgramFail},
             {"a way out", Packed({metaData, program, {"../../out", ""}}), InvalidProgramFail},
             {"an absolute path", Packed({metaData, program, {"/tmp/out", ""}}), InvalidProgramFail},
             {"another system's path", Packed({metaData, program, {"C:\\out", ""}}), InvalidProgramFail},
             {"two of a name", Packed({metaData, program, {"program.jsom", "{}"}}, "jsom", "json"), InvalidProgramFail},
             {"a file as a folder", Packed({metaData, program, {"program.json/x", ""}}), UnknownFail},
             {"countless files", Packed(many), InvalidProgramFail},
         }) {
        SCOPED_TRACE(what);
        Copy(bytes);
        EXPECT_EQ(Import(), std::pair(result, std::shared_ptr<ProjectInfo>()));
        EXPECT_EQ(Files(), files);
    }
}

} // namespace
