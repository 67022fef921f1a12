/*
 * Puts the canvas and the storage of projects under stress: random edits, saves and copies that
 * break off part way, damaged files and deep nesting. The save and copy tests share one pattern:
 * they allow a `ShortLivedFolder` 0, 1, 2 and more steps until the operation gets through, and
 * check what is left after each failure. Its `stepsLeft` is static, so it is set just before the
 * operation under test and put back to -1 straight after. Random choices come from a generator
 * with a fixed seed.
 */
#include "ProjectTest.h"
#include "qbe/model/CompositeBlocks.h"
#include "qbe/persistence/RecordVisitors.h"
#include "qbe/persistence/canvas/ProjectDeserializer.h"
#include "qbe/persistence/canvas/ProjectSerializer.h"
#include "qbe/persistence/canvas/ValueFlavours.h"
#include "qbe/persistence/sounds/CustomAudioBank.h"
#include "qbe/snap/SnapSystemFacade.h"
#include "tests/engine/RandomPlay.h"
#include "tests/qbe/files/ShortLivedFolder.h"

#include <fstream>

using namespace Programming;
using namespace PersistenceManager;

namespace {

// Computes the flavour of each parameter separately and without a cache. The `ValueFlavourManager` must find the same
// flavours.
struct OneByOne {
    static Parameter* PlaceOf(const Block& block) { return ValueFlavourCalculator::TopIsConnected(block); }
    // Walks outwards from parameter to enclosing parameter until a block is not plugged in, then
    // applies the phase 1 rules on the way back in. The outermost parameter starts from no
    // flavour.
    static MaybeFlavour Given(const Parameter& parameter) {
        auto place = PlaceOf(parameter.Block);
        return parameter.ParameterDefinition->ValueFlavourRule.Phase1ParameterFlavour(place ? Given(*place)
                                                                                            : std::nullopt);
    }
    // Walks the other way, into the reporters plugged into the block. An empty parameter still
    // adds an entry, so that the positions in the result match those of the parameters.
    static std::vector<MaybeFlavour> Inputs(const Block& block) {
        std::vector<MaybeFlavour> inputs;
        for (auto& parameter : block.Parameters()) {
            auto reporter = parameter->Reporter();
            inputs.push_back(reporter ? reporter->DataBlockDefinition()->OutputValueFlavourRule().Phase2OutputFlavour(
                                            Inputs(*reporter))
                                      : std::nullopt);
        }
        return inputs;
    }
    // A flavour given from outside wins. Only without one does phase 3 combine the flavours of the
    // block's own inputs with the final flavour of the enclosing parameter, which is found by the
    // same steps.
    static MaybeFlavour Of(const Parameter& parameter) {
        if (auto given = Given(parameter))
            return given;
        auto place = PlaceOf(parameter.Block);
        return parameter.ParameterDefinition->ValueFlavourRule.Phase3ParameterFlavour(
            Inputs(parameter.Block), place ? Of(*place) : std::nullopt);
    }
};

// Lists the operations in visiting order, without positions or parameter values, so two canvases
// compare equal when they hold the same blocks in the same order.
std::string BlocksOn(const PCanvas& canvas) {
    std::string names;
    ForEachBlock(canvas, [&](const PBlock& block) { names += block.operation + " "; });
    return names;
}

struct RandomProjects : ProjectTest {
    // The fixed seed makes a failing step come up again in the next run.
    RandomPlay random{20263};
    // The limit must be above zero, because it is used as a divisor.
    std::size_t Below(std::size_t limit) { return random() % limit; }
};

// Compares the flavours that the manager keeps up to date during random edits with those computed
// from scratch by `OneByOne`, after each of the 1500 steps.
TEST_F(RandomProjects, MeanAfterEveryChangeWhatTheyWouldMeanAnew) {
    canvas.World.Initialize(nullptr);
    SnapSystemFacade facade;
    canvas.World.SetObserver(facade);
    ValueFlavourManager flavours;
    Common::ManagerBundle managers({{typeid(SnapSystemFacade), facade}});
    flavours.Initialize(&managers);

    const char* kinds[]{"PlusOperator", "MultiplyOperator",   "DivisionOperator", "EqualOperator", "IfNumber",
                        "TimerRead",    "TachoMotorGetSpeed", "TachoMotorSpeed",  "WaitForTime",   "Negate",
                        "Clamp"};
    int changed = 0;
    for (int step = 0; step < 1500; ++step) {
        auto& views = canvas.Views();
        // The first steps only fill the canvas. From 25 views on, a step moves or deletes blocks
        // instead, and new ones are added again once deletions bring the number below 25.
        if (views.size() < 25) {
            canvas.Show(*BlockModelFactory::CreateBlock(kinds[Below(std::size(kinds))]));
        } else {
            auto picked = SnapModelLogic::PickUp(views[Below(views.size())]->SnapBlock());
            auto places = canvas.PlacesFor(picked);
            // About one pick in eight is deleted. The others are dropped at a random place, or
            // stay loose if there is no place for them.
            if (Below(8) == 0)
                HeadlessCanvas::Delete(picked);
            else if (!places.empty())
                changed += canvas.Drop(places[Below(places.size())]);
        }
        flavours.UpdateFlavours();
        for (auto& view : views)
            for (auto& parameter : static_cast<Block&>(view->SnapBlock()).Parameters())
                ASSERT_EQ(parameter->ValueFlavour(), OneByOne::Of(*parameter).value_or(ValueFlavour::Plain))
                    << "step " << step << ", " << parameter->Block.Name();
    }
    // Makes sure that the drops really changed something often enough for the comparison to mean
    // anything.
    EXPECT_GT(changed, 500);
    // The canvas belongs to the fixture and outlives the local facade that observes its world, so
    // the blocks go while the facade still exists.
    canvas.World.DeleteAllSnapBlocks();
}

// Breaks off a save over an existing project at one step after another. The project must still
// open with strict validation, and its main program must be the old or the new one.
TEST_F(RandomProjects, OpenWhereverASaveWasKilled) {
    // `Old` takes two decimals here but a single Bool in `after`, and `Value` changes its output
    // type, so the old program does not fit the new definitions.
    auto before =
        NewProject("Start Old(5, 0:Value)[End] Value2(1)", {UserMade("Old", {PDataType::Dec, PDataType::Dec}, "Start"),
                                                            UserMade("Value", {}, "=TimerRead", BlockType::Reporter),
                                                            UserMade("Value2", {PDataType::Dec}, "")});
    // The program gives `Old` one inner sequence, `[End]`, so its definition must declare one.
    before.compositeBlockDefinitions[0]->numberOfInnerSequences = 1;
    // `New` and `Newer` use each other, so there is no order of writing in which each definition
    // comes after all those it uses.
    auto after =
        NewProject("Start New Newer Old(true)",
                   {UserMade("Old", {PDataType::Bool}, "Start New"), UserMade("New", {}, "Start Newer Old(true)"),
                    UserMade("Newer", {}, "Start New"), UserMade("Value", {}, "=Negate(true)", BlockType::Reporter)});
    // `UserMade` sets Dec, but this `Value` now reports the result of a Negate.
    after.compositeBlockDefinitions[3]->outputType = PDataType::Bool;
    std::string oldProgram, newProgram = CanvasText::Write(after.program->mainCanvas);
    bool wasSaved = false;
    int steps = 0;
    for (; !wasSaved; ++steps) {
        // Starts each round from the complete old project, so that nothing left by the previous
        // broken save can help or disturb this one.
        std::filesystem::remove_all(data / "project");
        folder = FolderAt("project");
        before.ProjectLocation = folder;
        SaveProjectToDisk(before);
        oldProgram = CanvasText::Write(Load().program->mainCanvas);

        after.ProjectLocation = std::make_shared<ShortLivedFolder>(data / "project");
        ShortLivedFolder::stepsLeft = steps;
        wasSaved = ErrorOf([&] { SaveProjectToDisk(after); }).empty();
        ShortLivedFolder::stepsLeft = -1;
        SCOPED_TRACE(steps);
        PProject opened;
        ASSERT_NO_THROW(opened = Load());
        auto program = CanvasText::Write(opened.program->mainCanvas);
        // A project that has never been saved before must not be listed until it can be opened.
        after.ProjectLocation = std::make_shared<ShortLivedFolder>(data / "new" / std::to_string(steps));
        ShortLivedFolder::stepsLeft = steps;
        ErrorOf([&] { SaveProjectToDisk(after); });
        ShortLivedFolder::stepsLeft = -1;
        // Each round uses a new folder here, named after its number of steps. Without readable
        // metadata the project counts as not listed, and nothing more is asked of it.
        if (LoadProjectMetaData(*after.ProjectLocation)) {
            EXPECT_NO_THROW(LoadProject(after.ProjectLocation, {.FailOnValidationError = true}));
        }
        // After a save that got through, only the new program will do. After a broken one the old
        // program is fine too; it is known by its start, as the new one begins with `Start New`.
        EXPECT_TRUE(program == newProgram || (!wasSaved && program.starts_with("Start Old("))) << program;
    }
    EXPECT_GT(steps, 10);
}

// A copy that failed must not use up anything in its source: a second copy from the same project
// and sound banks has to be complete.
TEST_F(RandomProjects, LoseNothingWhenACopyFails) {
    auto project = NewProject("Start One Two", {UserMade("One", {}, "Start"), UserMade("Two", {}, "Start")});
    SaveProjectToDisk(project);
    // These extra files, each holding its own name as text, must turn up in the copy as well.
    for (auto name : {"comments.json", "CompositeBlocks/One/icon.png", "CompositeBlocks/Two/icon.png"})
        folder->SaveText(name, name);
    auto recorded = std::make_shared<Engine::Clip>(Engine::Clip{"", 4, 1, {1, 2}});
    bool wasCopied = false;
    int steps = 0;
    for (; !wasCopied; ++steps) {
        auto predefined = LoadProject(FolderAt("project", SaveStrategy::SaveInNewFolder), {});
        ProjectAudioBank sounds(predefined.ProjectLocation);
        // The recordings are stored in the banks but not saved, so at this point they exist only
        // in memory and a failed copy could lose them.
        sounds.StoreAudioClip(-1, recorded, 0, 1, {});
        predefined.compositeBlockDefinitions[0]->compositeBlockAudioBank->StoreAudioClip(-1000, recorded, 0, 1, {});

        ShortLivedFolder::stepsLeft = steps;
        auto failed = CopyProject(predefined, std::make_shared<ShortLivedFolder>(data / "failed"));
        wasCopied = ErrorOf([&] { CopyProjectResources(predefined, failed, &sounds); }).empty();
        ShortLivedFolder::stepsLeft = -1;
        std::filesystem::remove_all(data / "failed");
        if (wasCopied)
            continue;
        auto copy = CopyProject(predefined, FolderAt("copy"));
        CopyProjectResources(predefined, copy, &sounds);
        // The names come in byte order, which puts capitals first: `comments.json` follows
        // `RecordedAudio`.
        ASSERT_EQ(FileNames("copy"),
                  "CompositeBlocks/One/RecordedAudio/-1000/audioMeta.json "
                  "CompositeBlocks/One/RecordedAudio/-1000/audioSamples.bytes "
                  "CompositeBlocks/One/compositeBlock.json CompositeBlocks/One/icon.png "
                  "CompositeBlocks/Two/compositeBlock.json CompositeBlocks/Two/icon.png "
                  "RecordedAudio/-1/audioMeta.json RecordedAudio/-1/audioSamples.bytes comments.json "
                  "metadata.json program.json")
            << "after " << steps << " steps";
        std::filesystem::remove_all(data / "copy");
    }
    EXPECT_GT(steps, 10);
}

// Damages one file at a time. Loading may succeed or throw a std::exception, but it must not
// change the disk, and a canvas that opens must hold the blocks that were read.
TEST_F(RandomProjects, ThatAreDamagedNeverHarmAnything) {
    // `Value` contains itself, so the undamaged project already has a definition that refers back
    // to itself.
    auto project = NewProject("Start Own(5)[CountLoop(2)[PlaySound(1:TimerRead)]] SwitchCase(1 | 2)[End|End]; =Value",
                              {UserMade("Own", {PDataType::Dec}, "Start StripParameter-1 WaitForTime(0:Parameter-N1)"),
                               UserMade("Value", {}, "=PlusOperator(1, 0:Value)", BlockType::Reporter)});
    project.compositeBlockDefinitions[0]->numberOfInnerSequences = 1;
    project.program->calibration = {"InterruptOthers"};
    SaveProjectToDisk(project);
    auto files = Files();
    std::vector<std::string> paths;
    for (auto& [path, content] : files)
        if (content != "(folder)")
            paths.push_back(path);
    // A mix of wrong types, numbers out of range, paths that lead elsewhere, unclosed brackets and
    // names of the project's own blocks, which can make new cycles.
    const char* words[]{
        "null", "-1",          "1e300", "99999999999999999999", "true",  "\"\"", "\"Own\"", "\"Value\"", "[]",
        "{}",   "\"../../x\"", "[[[[",  "\"Parameter-N9\"",     "\"/x\""};
    auto write = [&](const std::string& path, const std::string& text) { std::ofstream(data / path) << text; };
    int opened = 0, refused = 0;
    for (int i = 0; i < 500; ++i) {
        auto& path = paths[Below(paths.size())];
        auto text = files[path];
        // Replaces a value, a name or any other part of the file.
        auto begin = text.find_first_of(":\"[{", Below(text.size()));
        // In `"order": 3,` a begin at the colon, index 7, gives an end at the comma, index 10; two
        // characters after the colon are replaced, giving `"order":null,`. One time in ten up to
        // 199 characters go instead, across any structure. If no begin is found, the text stays as
        // it is.
        auto end = std::min(text.find_first_of(",\n]}", std::min(begin, text.size() - 1)), text.size());
        if (begin != text.npos)
            text.replace(begin + (text[begin] == ':'), Below(10) ? end - begin - (text[begin] == ':') : Below(200),
                         words[Below(std::size(words))]);
        write(path, text);
        SCOPED_TRACE(path + "\n" + text);
        auto damaged = Files();
        try {
            auto read = LoadProject(folder, {.FailOnValidationError = Below(2) == 0});
            BlockDefinitionManager::MetadataViews blocks;
            for (auto& definition : read.compositeBlockDefinitions)
                blocks.push_back(CreateCompositeBlockDefinition(definition));
            // The definitions must be registered before the views are loaded, since the program's
            // blocks refer to them by name.
            registry.SetCustomBlockSet(blocks);
            // The result holds an error, so an empty one means success. A canvas that reports an
            // error counts as neither opened nor refused.
            if (!ProjectDeserializer::LoadBlockViews(read.program->mainCanvas, canvas)) {
                ++opened;
                PCanvas saved;
                ProjectSerializer::Save(canvas.World, saved);
                ASSERT_EQ(BlocksOn(saved), BlocksOn(read.program->mainCanvas));
            }
            canvas.World.DeleteAllSnapBlocks();
        } catch (const std::exception&) {
            ++refused;
        }
        ASSERT_EQ(Files(), damaged);
        // Puts the intact text back, so that the next round again has just one damaged file.
        write(path, files[path]);
    }
    // Both outcomes must be frequent, or the damage would be too harsh or too mild to test much.
    EXPECT_GT(opened, 100);
    EXPECT_GT(refused, 50);
}

TEST_F(RandomProjects, MayBeVeryDeep) {
    std::string open, close;
    for (int i = 0; i < 300; ++i) {
        open += "CountLoop(1)[";
        close += "]";
    }
    auto project = NewProject("Start " + open + close);
    SaveProjectToDisk(project);
    auto read = Load();
    EXPECT_EQ(ProjectDeserializer::LoadBlockViews(read.program->mainCanvas, canvas), std::nullopt);
    // The 300 nested loops and the Start block.
    EXPECT_EQ(canvas.Views().size(), 301);
}

} // namespace
