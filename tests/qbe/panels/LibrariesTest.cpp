/*
 * Tests the libraries that offer icons, sounds and variable symbols, first with small files
 * written by the tests and at the end with the packaged assets. Initialize reads the lists of a
 * library and makes its pictures available through the global links, so it has to come before any
 * question to them. Broken or missing files should cost only the entries they belong to. Because
 * links and fallback sprite are shared by the whole process, they are cleared after use.
 */
#include "foundation/util/Json.h"
#include "qbe/files/pictures/FallbackGraphics.h"
#include "qbe/panels/libraries/IconLibrary.h"
#include "qbe/panels/libraries/SoundLibrary.h"
#include "qbe/panels/libraries/VariableIconLibrary.h"
#include "qbe/persistence/ProjectLinks.h"
#include "qbe/sound/ConfigurableAudioBank.h"
#include "qbe/views/CanvasLinks.h"
#include "tests/engine/PlainPictureCodec.h"
#include "tests/engine/Stage.h"
#include "tests/foundation/Folders.h"
#include "tests/foundation/LogRecorder.h"

#include <gmock/gmock.h>

#include <set>

using namespace Programming;

namespace {

class Libraries : public FoldersTest {
protected:
    // With this codec, a picture file holds its size as text: "3x3 " loads as a sprite of 3 by 3,
    // so a size tells which file was loaded.
    PlainPictureCodec codec;
    LogRecorder log;
    // A sprite of its own, so that the fallback can be recognised by its pointer.
    Engine::SpritePtr unknown = std::make_shared<Engine::Sprite>();

    // Runs after the test body, when the libraries created there are already gone. Links left in
    // place could lead a later test to them.
    ~Libraries() override {
        CanvasLinks::Current() = {};
        ProjectLinks::Current() = {};
        FallbackGraphics::UnknownSprite = nullptr;
    }

    // Returns the IDs of the items, with a bar before each category.
    static std::string Content(const IBigLib& library) {
        // A category without items still leaves its bar, so the text shows empty categories and
        // their position.
        std::string text;
        for (auto& category : library.Categories()) {
            text += "|";
            for (auto& item : category->Items())
                text += " " + item->ItemID();
        }
        return text;
    }
};

TEST_F(Libraries, ABrokenCategoryOfIconsCostsOnlyItself) {
    Ship("QBE/unknown.svg", "1x1 ");
    Ship("QBE/IconLibrary/library.json", R"({"categories": ["Toys", "../Toys", "Broken", "Missing", "Animals"]})");
    Ship("QBE/IconLibrary/Toys/category.json", R"({"items": ["Ball", "../../secret"]})");
    Ship("QBE/IconLibrary/Toys/category.png", "9x9 ");
    Ship("QBE/IconLibrary/Toys/Ball.svg", "3x3 ");
    Ship("QBE/IconLibrary/Broken/category.json", R"({"items": [)");
    Ship("QBE/IconLibrary/Animals/category.json", R"({"items": ["Cat", "Dog"]})");
    Ship("QBE/IconLibrary/Animals/Cat.png", "2x1 ");
    IconLibrary icons;
    icons.Initialize(nullptr);
    auto library = icons.IconBigLibrary();
    // Five names give five bars. The three categories between Toys and Animals have no usable
    // list, but stay as empty ones, so the position of Animals does not change.
    EXPECT_EQ(Content(*library), "| /Toys/Ball /Toys/../../secret||||"
                                 " /Animals/Cat /Animals/Dog");
    auto& links = CanvasLinks::Current();
    EXPECT_EQ(links.LibraryIcon("/Toys/Ball")->size, Engine::Vector2(3, 3));
    EXPECT_EQ(links.LibraryIcon("/Animals/Cat")->size, Engine::Vector2(2, 1));
    // An item can be listed although its picture does not load. The link then gives null, while
    // Load below gives the fallback or the sprite passed to it. An ID without its leading slash is
    // not found either.
    for (auto item : {"/Animals/Dog", "/Toys/../../secret", "Toys/Ball", ""})
        EXPECT_EQ(links.LibraryIcon(item), nullptr) << item;
    EXPECT_EQ(icons.Load("/Animals/Dog"), FallbackGraphics::UnknownSprite);
    EXPECT_EQ(icons.Load("/Animals/Dog", unknown), unknown);

    std::set<std::string> names;
    // The names are drawn at random from the four listed items, with or without a picture. If all
    // are equally likely, one given name is missing after 200 draws with a chance of 0.75 to the
    // power of 200, which is practically never.
    for (int i = 0; i < 200; ++i)
        names.insert(ProjectLinks::Current().RandomIconName());
    EXPECT_EQ(names.size(), 4u);

    auto& ball = *library->Categories()[0]->Items()[0];
    EXPECT_EQ(ball.LoadIcon()->Result()->size, Engine::Vector2(3, 3));
    int previews = 0;
    // The preview of an icon is over at once: the callback has run before the call returns. A null
    // callback is accepted and adds nothing to the count.
    ball.PreviewAction([&] { ++previews; });
    ball.PreviewAction(nullptr);
    EXPECT_EQ(previews, 1);
}

TEST_F(Libraries, TheUsersIconsTakeThePlaceOfAllOthers) {
    Ship("QBE/IconLibrary/library.json", R"({"categories": ["Toys"]})");
    Ship("QBE/IconLibrary/Toys/category.json", R"({"items": ["Ball"]})");
    std::filesystem::create_directories(data / "IconLibrary/Own");
    IconLibrary icons;
    icons.Initialize(nullptr);
    EXPECT_EQ(icons.RandomIconName(), "/Toys/Ball");
    Engine::ReplaceFile(data / "IconLibrary/library.json", R"({"categories": ["Own"]})");
    // The lists are read in Initialize, so the file that was just written has no effect until the
    // next call.
    EXPECT_EQ(icons.RandomIconName(), "/Toys/Ball");
    icons.Initialize(nullptr);
    // The user's list replaces the packaged one instead of adding to it. Ball is therefore gone,
    // and Own has no items to draw from.
    EXPECT_EQ(icons.RandomIconName(), "");
    EXPECT_EQ(Content(*icons.IconBigLibrary()), "|");
}

TEST_F(Libraries, SoundsAreKnownByTheirNumbers) {
    FallbackGraphics::UnknownSprite = unknown;
    Ship("QBE/SoundLibrary/library.json", R"({"categories": ["Cows", "Bad", "Farm"]})");
    // The number of a sound is StartIndex plus its key, so Tenth is 200 + 10 = 210. The keys are
    // text in JSON, but the items are sorted as numbers, or else "10" would come before "2".
    Ship("QBE/SoundLibrary/Cows/soundbank.json",
         R"({"StartIndex": 200, "Sounds": {"10": "Tenth", "0": "Moo", "2": "X"}})");
    Ship("QBE/SoundLibrary/Cows/Moo.svg", "2x2 ");
    // This start index is not a number, so the category loses its sounds but keeps its place, as
    // the double bar below shows.
    Ship("QBE/SoundLibrary/Bad/soundbank.json", R"({"StartIndex": "none"})");
    // Hen comes to 199 + 1 = 200, a number that Moo already has. Icon 200 remains the 2x2 of Moo,
    // while Hen is still listed.
    Ship("QBE/SoundLibrary/Farm/soundbank.json", R"({"StartIndex": 199, "Sounds": {"0": "Pig", "1": "Hen"}})");
    Ship("QBE/SoundLibrary/Farm/Pig.svg", "3x3 ");
    Ship("QBE/SoundLibrary/Unlisted/soundbank.json", R"({"StartIndex": 300, "Sounds": {"0": "Ghost"}})");
    SoundLibrary sounds;
    sounds.Initialize(nullptr);
    auto library = sounds.SoundBigLibrary();
    EXPECT_EQ(Content(*library), "| /Cows/Moo /Cows/X /Cows/Tenth|| /Farm/Pig /Farm/Hen");
    EXPECT_EQ(library->ValueForItem(*library->Categories()[0]->Items()[2]), 210);
    auto icon = CanvasLinks::Current().SoundIcon;
    EXPECT_EQ(icon(200)->size, Engine::Vector2(2, 2));
    EXPECT_EQ(icon(199)->size, Engine::Vector2(3, 3));
    // Three ways to have no picture: X at 202 has no file, 300 belongs to a category missing from
    // library.json, and -1 was never given out. Unlike LibraryIcon, this link answers with the
    // fallback and not with null.
    for (int index : {202, 300, -1})
        EXPECT_EQ(icon(index), unknown) << index;

    VariableIconLibrary variables;
    Ship("QBE/VariableSymbols/variable-symbols.json",
         R"({"Groups": [{"Name": "A", "StartIndex": 0, "Icons": ["a"]}]})");
    variables.Initialize(nullptr);
    auto& symbol = *variables.BigLibrary()->Categories()[0]->Items()[0];
    // An item from another kind of library has no value here. The sound library answers with the
    // smallest int, the variable library with 0.
    EXPECT_EQ(library->ValueForItem(symbol), std::numeric_limits<int>::min());
    EXPECT_EQ(variables.BigLibrary()->ValueForItem(*library->Categories()[0]->Items()[0]), 0);
}

TEST_F(Libraries, OfTwoSignsForAVariableTheFirstCounts) {
    FallbackGraphics::UnknownSprite = unknown;
    // Latin takes 0, 1 and 2, and Greek starts at 2 again, so c and alpha compete for the same
    // number. The sizes of the files differ, which shows whose picture is used.
    Ship("QBE/VariableSymbols/variable-symbols.json",
         R"({"Groups": [{"Name": "Latin", "StartIndex": 0, "Exponent": "x", "Icons": ["a", "gone", "c"]},
                        {"Name": "None", "StartIndex": 9, "Icons": []},
                        {"Name": "Greek", "StartIndex": 2, "Icons": ["alpha", "beta"]}]})");
    for (auto [name, size] :
         {std::pair("Latin/a", "1x1"), {"Latin/c", "2x2"}, {"Greek/alpha", "3x3"}, {"Greek/beta", "4x4"}})
        Ship("QBE/VariableSymbols/" + std::string(name) + ".svg", size);
    VariableIconLibrary variables;
    variables.Initialize(nullptr);
    auto icon = CanvasLinks::Current().VariableIcon;
    EXPECT_EQ(icon(0)->size.x, 1);
    // The missing picture still uses up its number; otherwise c would move from 2 to 1.
    EXPECT_EQ(icon(1), unknown);
    EXPECT_EQ(icon(2)->size.x, 2);
    // Skipping alpha does not shift beta, which stays at 2 + 1 = 3.
    EXPECT_EQ(icon(3)->size.x, 4);
    EXPECT_EQ(icon(9), unknown);
    EXPECT_EQ(log.Count("WARN Duplicate variable symbol for index 2. Skipping QBE/VariableSymbols/Greek/alpha"), 1);
    EXPECT_EQ(log.Count("WARN Could not load symbol QBE/VariableSymbols/Latin/gone"), 1);
    // The group without icons gets no category, hence two bars for three groups. The skipped alpha
    // is still listed under its number.
    EXPECT_EQ(Content(*variables.BigLibrary()), "| 0 1 2| 2 3");
    // The Greek category shows the picture for number 2, which is that of c. Its width is
    // therefore 2 and not the 3 of alpha.
    EXPECT_EQ(variables.BigLibrary()->Categories()[1]->LoadIcon()->Result()->size.x, 2);
}

class Previews : public Stage {};

TEST_F(Previews, EndOnceByThemselvesOrWhenInterrupted) {
    Engine::Storage::SetCurrent({std::make_shared<Engine::FolderPackage>(ASSETS), "/nowhere", {}});
    auto& engine = NewObject().Add<AudioPlaybackEngine>();
    ConfigurableAudioBank bank;
    SoundLibrary sounds;
    for (Common::IManager* manager : std::initializer_list<Common::IManager*>{&engine, &bank, &sounds})
        manager->Initialize(nullptr);
    auto sound = sounds.SoundBigLibrary()->Categories()[0]->Items()[0];
    int ended = 0;
    auto end = [&] { ++ended; };
    EXPECT_TRUE(sound->HasPreview());
    sound->PreviewAction(end);
    Frames(5);
    EXPECT_EQ(ended, 0);
    sound->InterruptPreview();
    // The second interruption must not call `end` again. The frames that follow leave time for a
    // late call to show up.
    sound->InterruptPreview();
    Frames(2);
    EXPECT_EQ(ended, 1);
    sound->PreviewAction(end);
    // Long enough for the sound to run out without being interrupted, which calls `end` for the
    // second time.
    Frames(260);
    EXPECT_EQ(ended, 2);
    // Interrupting a preview that is already over must not report another end.
    sound->InterruptPreview();
    Frames(2);
    EXPECT_EQ(ended, 2);
    // The links are global and could still lead to `sounds`, which ends with this test.
    CanvasLinks::Current() = {};
    Engine::Storage::SetCurrent({});
}

TEST_F(Libraries, EverythingPackagedHasItsPicture) {
    // The packaged drawings are real SVG text and not sizes, so the start of the file is all that
    // is checked. Each drawing counts as 1 by 1, and any other content has no size.
    struct Drawings : PlainPictureCodec {
        std::optional<Engine::Vector2> SizeOf(std::string_view file) override {
            return file.starts_with("<svg") ? std::optional(Engine::Vector2(1, 1)) : std::nullopt;
        }
    } drawings;
    Engine::Storage::SetCurrent({std::make_shared<Engine::FolderPackage>(ASSETS), data, {}});
    IconLibrary icons;
    SoundLibrary sounds;
    VariableIconLibrary variables;
    ConfigurableAudioBank bank;
    for (Common::IManager* manager : std::initializer_list<Common::IManager*>{&icons, &sounds, &variables, &bank})
        manager->Initialize(nullptr);
    auto& links = CanvasLinks::Current();
    // The checks below compare with the fallback. If it were null, they could not recognise a
    // replaced picture, so the test stops here.
    ASSERT_TRUE(FallbackGraphics::UnknownSprite);
    auto isThere = [&](const IBigLibIconLoader& loader) {
        auto icon = loader.LoadIcon();
        return icon && icon->Result() && icon->Result() != FallbackGraphics::UnknownSprite;
    };
    // These are plain pointers without ownership, so they depend on the three libraries above
    // keeping their contents.
    for (const IBigLib* library : std::initializer_list<const IBigLib*>{
             icons.IconBigLibrary().get(), sounds.SoundBigLibrary().get(), variables.BigLibrary().get()}) {
        EXPECT_FALSE(library->Categories().empty());
        for (auto& category : library->Categories()) {
            EXPECT_TRUE(isThere(*category));
            EXPECT_FALSE(category->Items().empty());
            for (auto& item : category->Items())
                EXPECT_TRUE(isThere(*item)) << item->ItemID();
        }
    }
    // The tones of songs need no icon, because no picker offers them.
    constexpr int firstTone = 7000;
    EXPECT_FALSE(bank.GetAudioClipIds().empty());
    // From 7000 on, the first condition already holds and the icon is not asked for.
    for (int sound : bank.GetAudioClipIds())
        EXPECT_TRUE(sound >= firstTone || links.SoundIcon(sound) != FallbackGraphics::UnknownSprite) << sound;
    // Both ends count, so 92 numbers in a row need a picture.
    for (int variable = 0; variable <= 91; ++variable)
        EXPECT_NE(links.VariableIcon(variable), FallbackGraphics::UnknownSprite) << variable;
    // If the folder is missing, the iterator throws and the test fails, so an absent library does
    // not pass as an empty one.
    for (auto& file : std::filesystem::recursive_directory_iterator(ASSETS "/QBE/BlockLibrary"))
        if (file.path().filename() == "compositeBlock.json") {
            auto block = Common::ParseJson(Engine::ReadFile(file.path()));
            // A block without this entry fails as well, because the default put in its place names
            // no icon.
            EXPECT_TRUE(links.LibraryIcon(block.value("iconFilePath", ""))) << file.path();
        }
}

} // namespace
