/*
 * Checks how files are listed, read, copied and turned into pictures through URLs, whether they
 * lie in a folder or inside a zip archive. The fixture ships one set of files and builds the URL
 * for the current parameter, so the expectations of its tests must hold for both places. These
 * tests climb from plain URL functions over block folders to picture access and resource scopes.
 * Further tests stand apart from the fixture: a damaged archive, a copy spread over frames, and
 * the rules for building and refusing URLs.
 */
#include "foundation/util/Json.h"
#include "qbe/files/CompositeBlockFolders.h"
#include "qbe/files/UrlUtil.h"
#include "qbe/files/pictures/FallbackGraphics.h"
#include "qbe/files/pictures/UrlLibraryAccess.h"
#include "tests/engine/PlainPictureCodec.h"
#include "tests/engine/Stage.h"
#include "tests/engine/TemporaryFolder.h"
#include "tests/foundation/Folders.h"
#include "tests/foundation/LogRecorder.h"

#include <gmock/gmock.h>
#include <zip.h>

namespace Programming {
namespace {

using namespace UrlUtil;
using testing::ElementsAre;

struct Index {
    std::vector<std::string> categories;
    void Members(Common::JsonMembers& json) { json("categories", categories); }
};

// Tests the same library as a folder and as an archive, like the app's package on Android.
class LibraryFiles : public FoldersTest, public testing::WithParamInterface<const char*> {
protected:
    // The names bring characters with a meaning in URLs (space, #, ?, %), a letter outside ASCII,
    // and two folders whose names begin alike. A text such as "8x4 " decodes to a picture 8 wide
    // and 4 high, while "no picture" fails to decode.
    static inline const std::map<std::string, std::string> files{
        {"library.json", R"({"categories": ["Animals"]})"},
        {"Animals/category.png", "8x4 "},
        {"Animals/Cat.png", "2x1 "},
        {"Animals/Big Cat #1? 100%.png", "3x1 "},
        {"Animals/Broken.png", "no picture"},
        {"Animals/Hidden/Löwe.png", "4x1 "},
        {"Animals-2/empty", ""},
    };
    PlainPictureCodec codec;
    Url library{""};

    LibraryFiles() {
        for (auto& [name, content] : files)
            Ship("QBE/" + name, content);
        // The parameter is a C string, so it is wrapped in a view to compare its characters and
        // not its address.
        library = (std::string_view(GetParam()) == "folder" ? PlatformDependentPackagedAssetsPath() : Packed())
                      .Combine(PackagedContentPrefix);
    }

    Url Packed() const {
        auto path = root / "app 1.apk";
        auto archive = zip_open(path.c_str(), ZIP_CREATE, nullptr);
        // Just two folders get entries of their own. Animals/Hidden and Animals-2 exist merely as
        // parts of file names, and listings must find them as well.
        for (auto folder : {"assets/QBE/", "assets/QBE/Animals/"})
            zip_dir_add(archive, folder, ZIP_FL_ENC_UTF_8);
        // libzip reads the buffers when the archive is closed and, because of the 0, does not free
        // them. They must live until then, which the static map ensures.
        for (auto& [name, content] : files)
            zip_file_add(archive, ("assets/QBE/" + name).c_str(),
                         zip_source_buffer(archive, content.data(), content.size(), 0), ZIP_FL_ENC_UTF_8);
        EXPECT_EQ(zip_close(archive), 0);
        return PlatformDependentPath("jar:file://" + path.string() + "!/assets");
    }

    static std::vector<std::string> Names(const std::vector<Url>& urls) {
        std::vector<std::string> names;
        for (auto& url : urls)
            names.push_back(url.FileName() + (url.IsDirectory() ? "/" : ""));
        return names;
    }
};

INSTANTIATE_TEST_SUITE_P(, LibraryFiles, testing::Values("folder", "archive"),
                         [](auto& place) { return std::string(place.param); });

TEST_P(LibraryFiles, AreListedFoundAndRead) {
    // A hyphen sorts before a slash, so "Animals-2/" comes first and "Animals/" has index 1 in the
    // next line.
    EXPECT_THAT(Names(ListFilesAndDirectories(library)), ElementsAre("Animals-2/", "Animals/", "library.json"));
    Url animals = ListDirectories(library)[1];
    EXPECT_THAT(Names(ListFiles(animals)),
                ElementsAre("Big Cat #1? 100%.png", "Broken.png", "Cat.png", "category.png"));
    // A folder that is missing gives an empty list, whereas reading a missing file throws.
    EXPECT_THAT(Names(ListFiles(library.Combine("missing/"))), ElementsAre());
    for (auto& file : ListFiles(animals)) {
        EXPECT_TRUE(FileExists(file));
        EXPECT_EQ(UrlUtil::ReadFile(file), files.at("Animals/" + file.FileName()));
    }
    EXPECT_EQ(UrlUtil::ReadFile(library.Combine("Animals-2/empty")), "");
    EXPECT_FALSE(FileExists(animals));
    EXPECT_THROW(UrlUtil::ReadFile(animals), std::filesystem::filesystem_error);
    EXPECT_TRUE(FileExists(animals.Combine("./Cat.png")));
    EXPECT_FALSE(FileExists(animals.Combine("Dog.png")));
    EXPECT_THROW(UrlUtil::ReadFile(animals.Combine("Dog.png")), std::filesystem::filesystem_error);

    std::map<std::string, std::string> errors;
    // One unreadable file does not spoil the batch: its key maps to no text and reappears in the
    // errors.
    auto texts = ReadTextFiles(
        std::map<std::string, Url>{{"cat", animals.Combine("Cat.png")}, {"dog", animals.Combine("Dog.png")}}, errors);
    EXPECT_EQ(texts["cat"], "2x1 ");
    EXPECT_EQ(texts.at("dog"), std::nullopt);
    EXPECT_EQ(errors.size(), 1u);
    EXPECT_EQ(errors.count("dog"), 1u);

    auto read = [](int key, const Url&, const std::string& content) { return std::to_string(key) + content; };
    // The first candidate is missing, so the second is read: key 2 followed by "2x1 " gives "22x1
    // ".
    EXPECT_EQ(
        ReadAnyOfTheseFiles(
            std::vector<std::pair<int, Url>>{{1, animals.Combine("Dog.png")}, {2, animals.Combine("Cat.png")}}, read),
        "22x1 ");
}

TEST_P(LibraryFiles, AreTheFolderOfABlock) {
    LocalURLCompositeBlockFolder folder(library);
    EXPECT_EQ(folder.LocalName(), "QBE");
    EXPECT_TRUE(folder.DirectoryExists("Animals"));
    EXPECT_FALSE(folder.DirectoryExists("Plants"));
    EXPECT_THAT(*folder.GetSubdirectories("Animals"), ElementsAre("Animals/Hidden/"));
    auto animals = folder.GetFilesInDirectory("Animals");
    // Listed names are unescaped to match the plain keys of the map; LoadText takes them as
    // listed.
    for (auto& name : *animals)
        EXPECT_EQ(folder.LoadText(name, Required::Yes), files.at(Unescaped(name)));
    EXPECT_EQ(folder.LoadBinaryData("Animals/Big Cat #1? 100%.png", Required::Yes), "3x1 ");
    EXPECT_EQ(folder.LoadText("Dog.png", Required::No), std::nullopt);
    EXPECT_THROW(folder.LoadText("Dog.png", Required::Yes), std::filesystem::filesystem_error);
    EXPECT_THROW(LocalURLCompositeBlockFolder(library.Combine("library.json")), std::runtime_error);
}

TEST_P(LibraryFiles, AreCopiedWhole) {
    FilePath copy(data / "copy");
    Engine::ReplaceFile(data / "old", "");
    CopyDirectory(library, copy);
    for (auto& [name, content] : files)
        EXPECT_EQ(Engine::ReadFileIfThere(data / "copy" / name), content) << name;
}

TEST_P(LibraryFiles, GivePicturesAtOnce) {
    UrlLibraryAccess access(library);
    auto fallback = std::make_shared<Engine::Sprite>(), unknown = std::make_shared<Engine::Sprite>();
    FallbackGraphics::UnknownSprite = unknown;
    EXPECT_EQ(access.Load("/Animals/Cat")->size, Engine::Vector2(2, 1));
    EXPECT_EQ(access.Load("/Animals/Hidden/Löwe")->name, "/Animals/Hidden/Löwe");
    EXPECT_EQ(access.LoadJson<Index>("/library.json")->categories, std::vector<std::string>{"Animals"});
    EXPECT_FALSE(access.LoadJson<Index>("Plants/category.json"));

    LogRecorder log;
    // These ids fail in different ways: a missing file, an undecodable one, no leading slash, an
    // empty id, and paths or URLs that lead out of the library, also with percent-encoded dots. A
    // load answers with the given fallback, or else with UnknownSprite.
    for (auto id : {"/Animals/Dog", "/Animals/Broken", "Animals/Cat", "", "/../secret", "/%2e%2e/secret",
                    "/http://example.com/x", "//file:///etc/passwd"}) {
        SCOPED_TRACE(id);
        log.records.clear();
        EXPECT_EQ(access.Load(id, fallback), fallback);
        EXPECT_EQ(access.Load(id), unknown);
        EXPECT_GE(log.records.size(), 2u);
    }
    EXPECT_FALSE(access.LoadJson<Index>("../secret.json"));
    FallbackGraphics::UnknownSprite = nullptr;
}

TEST_P(LibraryFiles, GivePicturesWithoutHoldingUpAFrame) {
    UrlLibraryAccess access(library);
    EXPECT_EQ(access.AsyncLoad("Animals/Cat"), nullptr);
    EXPECT_EQ(access.AsyncLoadIcon("../secret.png"), nullptr);

    std::vector<LoadOperationPtr> loads;
    for (int i = 0; i < 60; ++i)
        loads.push_back(access.AsyncLoad(i % 2 ? "/Animals/Cat" : "/Animals/Dog"));
    loads.push_back(access.AsyncLoadIcon("Animals/category.png"));
    // Gives up some pictures while they are loading, as a picker does when it closes. This must not affect the others.
    loads.erase(loads.begin() + 10, loads.begin() + 50);
    // No frame runs while this waits, so the loads must complete without the main loop.
    for (auto& load : loads)
        while (!load->IsDone())
            std::this_thread::yield();
    for (std::size_t i = 0; i + 1 < loads.size(); ++i) {
        EXPECT_EQ(loads[i]->Result() != nullptr, i % 2 == 1);
        EXPECT_EQ(loads[i]->ErrorText().empty(), i % 2 == 1);
    }
    EXPECT_EQ(loads.back()->Result()->size, Engine::Vector2(8, 4));
}

TEST_P(LibraryFiles, AreLoadedOnceInAScope) {
    UrlLibraryAccess access(library);
    auto folder = std::make_shared<LocalURLCompositeBlockFolder>(library);
    ResourceScope scope;
    auto listens = std::make_shared<int>();
    scope.AddResource(listens);
    auto cat = access.Load("/Animals/Cat", scope);
    EXPECT_EQ(access.Load("/Animals/Cat", scope), cat);
    auto texture = scope.GetTexture(folder, "Animals/Cat.png");
    EXPECT_EQ(scope.GetTexture(folder, "Animals/Cat.png"), texture);
    // The cache goes by the folder object, so a second one for the same URL gets its own texture.
    EXPECT_NE(scope.GetTexture(std::make_shared<LocalURLCompositeBlockFolder>(library), "Animals/Cat.png"), texture);
    for (auto bad : {"Dog.png", "Animals/Broken.png", "../secret.png", "/etc/x.png"})
        EXPECT_THROW(scope.GetTexture(folder, bad), std::filesystem::filesystem_error) << bad;

    // Gives up the test's own reference, which would otherwise keep the sprite alive past Dispose.
    std::weak_ptr dropped = std::exchange(cat, nullptr);
    scope.Dispose();
    EXPECT_TRUE(dropped.expired());
    EXPECT_EQ(listens.use_count(), 1);
    EXPECT_EQ(texture.use_count(), 1);
    // The old texture is still held here, so its address cannot be reused and the inequality
    // proves a fresh load.
    EXPECT_NE(scope.GetTexture(folder, "Animals/Cat.png"), texture);
}

TEST(Archive, ADamagedFileInItCannotBeRead) {
    TemporaryFolder folder;
    auto path = folder / "damaged.zip";
    std::string content = "what it says";
    auto archive = zip_open(path.c_str(), ZIP_CREATE, nullptr);
    auto number = zip_file_add(archive, "a", zip_source_buffer(archive, content.data(), content.size(), 0), 0);
    // Stored without compression, the text can be found and altered in the raw bytes. The length
    // stays the same, so it is the checksum that no longer fits.
    zip_set_file_compression(archive, static_cast<zip_uint64_t>(number), ZIP_CM_STORE, 0);
    zip_close(archive);
    auto bytes = Engine::ReadFile(path);
    bytes[bytes.find("says")] = 'p';
    Engine::ReplaceFile(path, bytes);
    EXPECT_THROW(UrlUtil::ReadFile(Url("jar:file://" + path.string() + "!/a")), std::filesystem::filesystem_error);
}

class Copying : public Stage {};

TEST_F(Copying, TakesAsManyFramesAsItNeeds) {
    TemporaryFolder root;
    std::filesystem::create_directories(root / "from/folder");
    for (auto name : {"from/a", "from/b", "from/folder/c"})
        Engine::ReplaceFile(root / name, name);
    std::vector<std::string> progress;
    auto copying = loop.GetRoutines().Start(
        this, CopyDirectoryIncrementally(FilePath(root / "from").ToUrl(true), FilePath(root / "to"),
                                         [&](auto& path) { progress.push_back(path); }));
    // The limit of 10 frames keeps a copy that never ends from hanging the test.
    for (int frames = 0; copying.IsRunning() && frames < 10; ++frames)
        Frame();
    EXPECT_EQ(Engine::ReadFile(root / "to/folder/c"), "from/folder/c");
    EXPECT_EQ(Engine::ReadFile(root / "to/b"), "from/b");
    EXPECT_LE(progress.size(), 3u);
}

TEST(Url, IsMadeOfPathsAndTakenApart) {
    FilePath folder("/home/a b#c%20");
    // A space becomes %20 and a percent sign %25, so the literal "%20" turns into "%2520". The
    // argument true adds the slash that marks a folder.
    EXPECT_EQ(folder.ToUrl(true).Text(), "file:///home/a%20b#c%2520/");
    EXPECT_EQ(FilePath::FromUrl(folder.ToUrl(false)).AbsoluteDiskPath(), folder.AbsoluteDiskPath());
    EXPECT_EQ(PlatformDependentPath("/home/x").Text(), "file:///home/x/");
    EXPECT_EQ(PlatformDependentPath("FILE:///x").Text(), "file:///x/");
    EXPECT_EQ(PlatformDependentPath("jar:file:///x.apk!/assets").Text(), "jar:file:///x.apk!/assets/");
    EXPECT_THROW(FilePath("x"), std::runtime_error);
    EXPECT_THROW(FilePath::FromUrl(Url("http://x/")), std::runtime_error);
    EXPECT_THROW(folder.Combine("/x"), std::runtime_error);
    EXPECT_THROW(folder.Combine("a..b"), std::runtime_error);

    Url file = folder.ToUrl(true).Combine("d/e f.png");
    EXPECT_EQ(file.FileName(), "e f.png");
    // Without a final slash the last segment is replaced: "e f.png" gives way to "g".
    EXPECT_EQ(file.Combine("g").Text(), "file:///home/a%20b#c%2520/d/g");
    EXPECT_EQ(Url("file:///x/a%20b/").FileName(), "a b");
    // Case is ignored, but the scheme and the final slash count.
    EXPECT_TRUE(Url("file:///lib/Blocks/").IsBaseOfPlatformSafe(Url("file:///Lib/blocks/a/")));
    EXPECT_FALSE(Url("file:///lib/blocks/").IsBaseOfPlatformSafe(Url("file:///lib/blocks")));
    EXPECT_FALSE(Url("file:///lib/").IsBaseOfPlatformSafe(Url("jar:///lib/a")));
}

TEST(Url, OfAnotherKindIsNeitherListedNorRead) {
    for (auto url : {"http://example.com/", "jar:file:///x.apk/", "nothing"}) {
        EXPECT_FALSE(FileExists(Url(url))) << url;
        EXPECT_THROW(ListFiles(Url(url)), std::filesystem::filesystem_error) << url;
        EXPECT_THROW(UrlUtil::ReadFile(Url(url)), std::filesystem::filesystem_error) << url;
    }
    // The counters are shared state that earlier calls may have raised, so they start from zero
    // here. Listing a missing folder counts too.
    counts = {};
    ListFiles(Url("file:///missing/"));
    BumpWWWCount();
    BumpWWWCount();
    EXPECT_EQ(ToText(counts), "WWW creations: 2 File listings: 1");
}

} // namespace
} // namespace Programming
