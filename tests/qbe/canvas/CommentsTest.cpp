/*
 * Checks where the texts of comments are stored and how a user edits them. A stored canvas names
 * its comments by identifier, and `CommentsCache` keeps the texts in a comments.json beside each
 * canvas. The first group of tests works with the cache and files alone: it opens a canvas, sets
 * texts, saves, and reads the files back. The second group puts comments on a complete canvas and
 * edits them through taps and the dialog. Both fixtures switch the feature on first, because
 * comments are neither added nor saved without it.
 */
#include "CanvasTest.h"

#include "qbe/canvas/ProgrammingCanvasView.h"
#include "qbe/canvas/comments/CommentEditCanvas.h"
#include "qbe/canvas/comments/CommentsCache.h"
#include "qbe/canvas/undo/UndoRedoListener.h"
#include "qbe/files/CompositeBlockFolders.h"
#include "qbe/views/BlockView.h"
#include "tests/engine/PackagedPictures.h"
#include "tests/qbe/persistence/ProjectTest.h"

using namespace Programming;
using Engine::Key;

namespace {

using Texts = std::map<std::string, std::string>;

// The members depend on their order: `project` is built from `turn`, so `turn` must be declared
// before it.
class CommentFilesTest : public ProjectTest {
protected:
    FeatureManager features;
    CommentsCache cache;
    std::shared_ptr<PCompositeBlockDefinition> turn = UserMade("turn", {}, "Start End");
    PProject project = NewProject("Start End", {turn});

    CommentFilesTest() {
        features.Initialize(nullptr);
        features.Enable(Feature::CommentBlocks, Mode::Release);
        cache.Initialize(nullptr);
        // Gives the block its place inside the project's folder, which is where its comments.json
        // is found.
        turn->folder = std::make_shared<ProjectFolderCompositeBlockFolder>(folder, "turn");
    }

    // Replaces the comments of the canvas, since `emplace` starts a new list. Only identifiers are
    // set here, and the texts must come from the files or the cache.
    static void PutOn(PCanvas& canvas, const std::vector<std::string>& comments) {
        canvas.positionedCommentBlocks.emplace();
        for (auto& identifier : comments)
            canvas.positionedCommentBlocks->push_back({PCommentBlock("Comment", identifier), {}});
    }
    void Write(const std::string& canvas, const Texts& texts) {
        std::filesystem::create_directories((data / canvas));
        Engine::ReplaceFile(data / canvas / "comments.json", Common::SerializeToJson(texts));
    }
    // A missing file gives an empty map, so a test cannot tell it from a file without comments.
    Texts Read(const std::string& canvas) {
        auto text = Data(canvas + "/comments.json");
        return text == "(missing)" ? Texts() : Common::DeserializeJson<Texts>(text);
    }
    std::string Comment(const std::string& identifier) { return cache.TryGetComment(identifier).value_or("(none)"); }
};

TEST_F(CommentFilesTest, EachCanvasKeepsItsOwnBesideIt) {
    // No comment on the canvas has the identifier "gone", so its text must disappear with the next
    // save.
    Write("project", {{"a", "one"}, {"gone", "old"}});
    Write("project/CompositeBlocks/turn", {{"b", "two"}});
    PutOn(project.program->mainCanvas, {"a", "new"});
    PutOn(turn->canvas, {"b"});

    cache.OpenCanvas(project, nullptr);
    // Only the main canvas was opened, but the texts of the project's blocks are known too.
    EXPECT_EQ(Comment("a") + Comment("b") + Comment("c"), "onetwo(none)");
    EXPECT_FALSE(cache.HasChanged());
    cache.SetComment("new", "three");
    EXPECT_TRUE(cache.HasChanged());
    cache.SaveComments(project);
    EXPECT_FALSE(cache.HasChanged());
    EXPECT_EQ(Read("project"), (Texts{{"a", "one"}, {"new", "three"}}));

    cache.OpenCanvas(project, turn);
    cache.SetComment("b", "2");
    cache.SaveComments(project);
    EXPECT_EQ(Read("project/CompositeBlocks/turn"), (Texts{{"b", "2"}}));
    // Saving while the block is open must leave the file of the main canvas as it was.
    EXPECT_EQ(Read("project"), (Texts{{"a", "one"}, {"new", "three"}}));

    cache.CloseProject();
    EXPECT_EQ(Comment("a"), "(none)");
}

TEST_F(CommentFilesTest, TheyFollowTheProjectIntoItsNewFolder) {
    project.ProjectLocation = FolderAt("project", SaveStrategy::SaveInNewFolder);
    PutOn(project.program->mainCanvas, {"a"});
    cache.OpenCanvas(project, nullptr);
    cache.SetComment("a", "one");
    cache.SaveComments(project);
    // This folder may not be overwritten, so nothing is written. The change stays pending, or the
    // text would be missing from the new folder.
    EXPECT_EQ(FileNames("project"), "");
    EXPECT_TRUE(cache.HasChanged());

    project.ProjectLocation = FolderAt("copy");
    cache.SaveComments(project);
    EXPECT_EQ(Read("copy"), (Texts{{"a", "one"}}));
}

TEST_F(CommentFilesTest, ACopiedBlockHasItsOwnCommentsWithTheSameIdentifiers) {
    Write("project/CompositeBlocks/turn", {{"b", "two"}});
    auto copy = std::make_shared<PCompositeBlockDefinition>(*turn);
    copy->typeName = "a copy";
    // The same identifier as in the file of `turn`. The cache must therefore look in the opened
    // canvas first.
    PutOn(copy->canvas, {"b"});
    cache.OpenCanvas(project, copy);
    cache.SetComment("b", "copied");
    EXPECT_EQ(Comment("b"), "copied");
    cache.SaveComments(project);
    EXPECT_EQ(Read("project/CompositeBlocks/a copy"), (Texts{{"b", "copied"}}));
    cache.OpenCanvas(project, turn);
    // Saving the copy has not touched the text of the original.
    EXPECT_EQ(Comment("b"), "two");
}

TEST_F(CommentFilesTest, ThoseOfALibraryBlockLieInTheUsersLibrary) {
    auto block = UserMade("/Vehicles/Turn", {}, "Start End");
    PutOn(block->canvas, {"a"});
    cache.OpenCanvas(project, block);
    cache.SetComment("a", "one");
    cache.SaveComments(project);
    // Also serves below as the state that a failed save must leave unchanged.
    auto files = Files();
    EXPECT_TRUE(std::ranges::any_of(
        files, [](auto& file) { return file.first.ends_with("BlockLibrary/Vehicles/Turn/comments.json"); }));

    // This name leads out of the library folder. Saving must throw before it writes anything.
    block->typeName = "/../../outside";
    cache.OpenCanvas(project, block);
    cache.SetComment("a", "one");
    EXPECT_THROW(cache.SaveComments(project), std::runtime_error);
    EXPECT_EQ(Files(), files);
}

TEST_F(CommentFilesTest, DamagedOnesStayUntilACommentChanges) {
    // Creates the folder. The next line then puts a text there that breaks off in the middle and
    // cannot be parsed.
    Write("project", {});
    Engine::ReplaceFile(data / "project/comments.json", "{\"a\": \"one");
    PutOn(project.program->mainCanvas, {"a"});
    cache.OpenCanvas(project, nullptr);
    EXPECT_TRUE(std::ranges::any_of(log.records, [](auto& record) { return record.starts_with("ERROR "); }));
    // Nothing has changed, so the damaged file stays and its contents can still be rescued by
    // hand.
    cache.SaveComments(project);
    EXPECT_EQ(Data("project/comments.json"), "{\"a\": \"one");

    // While the feature is off, saving writes nothing. The cache still remembers the new text,
    // because the save after switching it on writes it without another `SetComment`.
    features.Enable(Feature::CommentBlocks, Mode::None);
    cache.SetComment("a", "new");
    cache.SaveComments(project);
    EXPECT_EQ(Data("project/comments.json"), "{\"a\": \"one");
    features.Enable(Feature::CommentBlocks, Mode::Release);
    cache.SaveComments(project);
    EXPECT_EQ(Read("project"), (Texts{{"a", "new"}}));
}

class CommentsTest : public CanvasTest {
protected:
    PackagedPictures pictures;
    CommentsCache cache;

    CommentsTest() {
        cache.Initialize(nullptr);
        FeatureManager::Instance->Enable(Feature::CommentBlocks, Mode::Release);
    }

    static void Add() { ProgrammingCanvasPropertyManager::Instance->MainCanvasView->AddCommentBox(); }
    // Returns the texts in the order of the blocks, which lets a test compare all of them at once.
    static std::vector<std::string> Comments() {
        std::vector<std::string> texts;
        for (auto& comment : GetCommentBlocks(*SnapBlockManager::Instance))
            texts.push_back(comment->CommentContent);
        return texts;
    }
    // Taps the last comment, which opens the dialog that edits its text.
    CommentEditCanvas& Edit() {
        Frames(15);
        auto comment = GetCommentBlocks(*SnapBlockManager::Instance).back();
        Tap(PlaceOf(*comment) + Vector2{0.2f, -0.2f});
        return *world.Find<CommentEditCanvas>();
    }
    // The text reaches the dialog only with the next frame, so a button must not be pressed before
    // it.
    void Type(const std::string& text) {
        Engine::DeviceInput::Current().TextEntered(text);
        Frame();
    }
    void ExpectNoDialog() {
        EXPECT_EQ(InteractionLifespan::CurrentInteraction(), nullptr);
        EXPECT_EQ(world.Find<CommentEditCanvas>(), nullptr);
    }
};

TEST_F(CommentsTest, ATapOpensADialogThatWritesThem) {
    Add();
    EXPECT_EQ(Comments(), std::vector<std::string>{"Tap to edit"});
    auto& comment = *GetCommentBlocks(*SnapBlockManager::Instance).back();
    float width = comment.View->ContentView()->RectTransform().Width();
    auto& dialog = Edit();
    Type("Turns left here"); // replaces the text "Tap to edit"
    dialog.confirmButton->Submit();
    EXPECT_EQ(Comments(), std::vector<std::string>{"Turns left here"});
    EXPECT_EQ(cache.TryGetComment(comment.Identifier), "Turns left here");
    // The new text has 15 characters instead of 11, and the block must grow with it.
    EXPECT_GT(comment.View->ContentView()->RectTransform().Width(), width);
    ExpectNoDialog();

    auto& second = Edit();
    Type("x");
    second.cancelButton->Submit();
    EXPECT_EQ(Comments(), std::vector<std::string>{"Turns left here"});
    ExpectNoDialog();

    // If another interaction begins, the dialog closes and keeps the text.
    Edit();
    // The text is no longer the one of a new comment, so typing adds to it instead of replacing
    // it.
    Type("!");
    InteractionLifespan::SetInteraction(std::make_shared<DuplicationInteraction>(nullptr, nullptr));
    EXPECT_EQ(Comments(), std::vector<std::string>{"Turns left here!"});
    // Closing the dialog must not end the interaction that replaced it.
    EXPECT_NE(InteractionLifespan::CurrentInteraction(), nullptr);
    // `ExpectNoDialog` also demands that no interaction is current, so this one has to end first.
    InteractionLifespan::SetInteraction(nullptr);
    ExpectNoDialog();

    Edit().deleteButton->Submit();
    EXPECT_EQ(Comments(), std::vector<std::string>());
    ExpectNoDialog();
}

TEST_F(CommentsTest, UndoBringsThemBackWithTheirTexts) {
    auto& steps = *UndoRedoListener::Instance;
    Add();
    // Sets the text without the dialog. This is no step of its own, as the count of undos below
    // shows.
    GetCommentBlocks(*SnapBlockManager::Instance).back()->SetComment("one");
    Add();
    Edit().deleteButton->Submit();
    EXPECT_EQ(Comments(), std::vector<std::string>{"one"});
    // There are three steps: two additions and one deletion. The first undo takes back the
    // deletion, the next two the additions.
    steps.Undo();
    EXPECT_EQ(Comments(), (std::vector<std::string>{"one", "Tap to edit"}));
    steps.Undo();
    steps.Undo();
    EXPECT_EQ(Comments(), std::vector<std::string>());
    steps.Redo();
    // The block returns with the text it had last, and not with the text it was added with.
    EXPECT_EQ(Comments(), std::vector<std::string>{"one"});
}

TEST_F(CommentsTest, NoneAreAddedWhileTheyAreSwitchedOff) {
    FeatureManager::Instance->Enable(Feature::CommentBlocks, Mode::None);
    Add();
    EXPECT_EQ(Comments(), std::vector<std::string>());
}

} // namespace
