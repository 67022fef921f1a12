/*
 * Writes and reads the files of a pad's widgets in a temporary folder, including damaged files and
 * those of older formats. The map holds one file for each widget, and a configuration with the
 * same Guid lies in a second folder. Tests either use the writers or store raw text in place of
 * their output, then read it back and look at what is left on disk. Damaged files must not cost
 * the user other widgets, and reading may itself bring old files up to date.
 */
#include "app/grid/PreviewProvider.h"
#include "app/grid/WidgetConfiguration.h"
#include "app/grid/WidgetId.h"
#include "qbe/files/ProjectFolder.h"
#include "tests/engine/PlainPictureCodec.h"
#include "tests/foundation/Folders.h"

#include <gmock/gmock.h>

namespace Kinetra {
namespace {

using Common::Guid;
using testing::ElementsAre;
using testing::HasSubstr;

class WidgetFiles : public FoldersTest {
protected:
    Programming::ProjectFolder folder{data / "pad", Programming::SaveStrategy::NormalSave};

    // Writes raw text past the writers, which lets a test create damaged and outdated files.
    void Store(std::string_view name, std::string_view text) {
        std::filesystem::create_directories((data / "pad" / name).parent_path());
        Engine::ReplaceFile(data / "pad" / name, text);
    }
    // A folder that cannot be listed counts as empty.
    std::vector<std::string> Files(std::string_view subfolder) {
        return folder.GetFilesInDirectory(subfolder).value_or(std::vector<std::string>());
    }
    static WidgetItem Item(int widgetId, int layer = 0) {
        WidgetItem item;
        item.WidgetId = widgetId;
        item.LayerLevel = layer;
        return item;
    }
    // Saves a widget, puts the given text in the place of its configuration and loads it twice.
    // The first load may rewrite the file in the current format, so the second one proves that
    // nothing was lost by that.
    WidgetConfiguration Configure(int widgetId, std::string_view stored) {
        auto item = Item(widgetId);
        WidgetMapWriter::Write({item}, folder);
        Store(WidgetConstants::FileName("WidgetConfigurations", item.Guid), stored);
        auto read = WidgetConfigurationReader::Load(folder, item.Guid).value();
        EXPECT_EQ(WidgetConfigurationReader::Load(folder, item.Guid), read)
            << "the upgraded file must give the same result";
        return read;
    }
};

TEST_F(WidgetFiles, KeepEachWidgetAndForgetThoseThatWentAway) {
    auto button = Item(WidgetId::Button, 2), slider = Item(WidgetId::Slider, -1);
    // Just the left edge is set. The others must appear in the file as null.
    slider.EdgeOffset = EdgeSet{2, {}, {}, {}};
    slider.Position = {-3, 0.1f};
    WidgetMapWriter::Write({button, slider}, folder);
    WidgetConfigurationWriter::Save(folder, button.Guid, {});
    WidgetConfigurationWriter::Save(folder, slider.Guid, {});
    EXPECT_THAT(WidgetMapReader::Read(folder), ElementsAre(slider, button)) << "the lowest layer must come first";
    EXPECT_THAT(Data("pad/" + WidgetConstants::FileName("Widgets", slider.Guid)), HasSubstr(R"("edge-offset": {
    "left": 2,
    "right": null,)"));

    // The list is complete each time: a widget that is missing from it loses its map file and its
    // configuration.
    WidgetMapWriter::Write({slider}, folder);
    EXPECT_THAT(Files("Widgets"), ElementsAre(WidgetConstants::FileName("Widgets", slider.Guid)));
    EXPECT_THAT(Files("WidgetConfigurations"),
                ElementsAre(WidgetConstants::FileName("WidgetConfigurations", slider.Guid)));

    Programming::ProjectFolder copy{data / "copy", Programming::SaveStrategy::NormalSave};
    // A pad without widgets gives a single default Guid here instead of an empty list.
    EXPECT_THAT(PersistenceExtensions::GetWidgetIDs(copy), ElementsAre(Guid()));
    PersistenceExtensions::CopyWidgetResources(folder, copy);
    EXPECT_THAT(PersistenceExtensions::GetWidgetIDs(copy), ElementsAre(slider.Guid));
}

TEST_F(WidgetFiles, CostNoOthersWhenTheyAreDamaged) {
    auto button = Item(WidgetId::Button);
    WidgetMapWriter::Write({button, Item(WidgetId::Slider)}, folder);
    // The first text is cut off, the second has a path in place of a Guid, and the third has a
    // number that does not fit into 32 bits.
    for (auto damaged : {"{", R"({"guid": "../../settings", "widget-id": 503})", R"({"channel-id": 99999999999})"}) {
        Store("Widgets/other.json", damaged);
        Store("WidgetConfigurations/other.json", "{}");
        EXPECT_EQ(WidgetMapReader::Read(folder).size(), 2u) << damaged;
        WidgetMapWriter::Write({button}, folder);
        // The writer removes files of widgets that are not in its list, but it must leave alone
        // what it cannot read.
        EXPECT_EQ(Data("pad/Widgets/other.json"), damaged);
        EXPECT_EQ(Files("WidgetConfigurations").size(), 1u);
        // Brings the slider back, because the next round expects two widgets again.
        WidgetMapWriter::Write({button, Item(WidgetId::Slider)}, folder);
    }
}

TEST_F(WidgetFiles, ThatWereCopiedAreWidgetsOfTheirOwn) {
    auto button = Item(WidgetId::Button);
    WidgetMapWriter::Write({button}, folder);
    WidgetConfiguration configuration;
    configuration.Text = "Go";
    WidgetConfigurationWriter::Save(folder, button.Guid, configuration);
    // The copied file has a new name but still holds the Guid of the original, as if a user had
    // duplicated it.
    Store("Widgets/copy.json", Data("pad/" + WidgetConstants::FileName("Widgets", button.Guid)));
    auto items = WidgetMapReader::Read(folder);
    ASSERT_EQ(items.size(), 2u);
    // One of the two gets a new Guid, and its configuration must come along under that Guid.
    EXPECT_NE(items[0].Guid, items[1].Guid);
    for (auto& item : items)
        EXPECT_EQ(WidgetConfigurationReader::Load(folder, item.Guid).value().Text, "Go");
    // The second reading gives the same Guids, so the new one was stored and is not made up again
    // each time.
    EXPECT_THAT(WidgetMapReader::Read(folder), testing::UnorderedElementsAreArray(items));
}

TEST_F(WidgetFiles, FormerlyWereOneList) {
    Store("Widgets/widget-item-list.json",
          R"({"items": [{"guid": "0123ABCD-0000-4000-8000-000000000001", "widget-id": 505}]})");
    auto items = WidgetMapReader::Read(folder);
    ASSERT_EQ(items.size(), 1u);
    WidgetMapWriter::Write(items, folder);
    // The old list has gone, and the file name has the Guid in small letters although the list had
    // capitals.
    EXPECT_THAT(Files("Widgets"), ElementsAre("Widgets/0123abcd-0000-4000-8000-000000000001.json"));
}

TEST_F(WidgetFiles, AreFoundBesideDamagedOnesOfOldVersions) {
    // This configuration belongs to a widget whose entry can no longer be read, as the list below
    // breaks off within its Guid.
    constexpr auto lost = "WidgetConfigurations/0123abcd-0000-4000-8000-000000000001.json";
    constexpr auto canvas = R"({"Widgets": [{"WidgetId": 37, "Anchor": 9}]})";
    auto button = Item(WidgetId::Button), slider = Item(WidgetId::Slider), removed = Item(WidgetId::PlusMinus);
    WidgetMapWriter::Write({button, removed}, folder);
    Store(lost, "{}");
    Store("Widgets/widget-item-list.json", R"({"items": [{"guid": "0123)");
    Store("playCanvas.json", canvas);
    EXPECT_THAT(WidgetMapReader::Read(folder), testing::UnorderedElementsAre(button, removed));
    // The first round sets the damaged files aside under a new name. The second must leave them
    // and the configuration as they are.
    for (int i = 0; i < 2; ++i) {
        WidgetMapWriter::Write({button, slider}, folder);
        EXPECT_THAT(WidgetMapReader::Read(folder), testing::UnorderedElementsAre(button, slider));
        EXPECT_EQ(Data("pad/Widgets/widget-item-list.json.damaged"), R"({"items": [{"guid": "0123)");
        EXPECT_EQ(Data("pad/playCanvas.json.damaged"), canvas);
        EXPECT_TRUE(folder.FileExists(lost)) << "the file must be kept, because its widget may be in the damaged list";
    }
}

TEST_F(WidgetFiles, ConvertCanvasesFromBeforeTheGrid) {
    // Widgets used to be stored together in one canvas file, with an anchor and a single scale
    // factor for each.
    constexpr auto canvas = R"({"Widgets": [{"WidgetId": 37, "Anchor": 6, "Position": {"x": 10, "y": -4},
        "SafeAreaOverflow": null, "Scalefactor": 2}, {"WidgetId": 39, "Anchor": 0, "Position": {"x": 0, "y": 0}}]})";
    Store("playCanvas.json", canvas);
    auto items = WidgetMapReader::Read(folder);
    ASSERT_EQ(items.size(), 2u);
    EXPECT_EQ(items[1].Origin, Engine::Vector3(1, 1, 0));
    // Positions and scales grow by the same factor of about 3.1734: x goes from 10 to 31.734 and
    // the scale from 2 to 6.3469.
    EXPECT_EQ(items[1].Position, Engine::Vector3(31.734375f, -12.6937504f, 0));
    EXPECT_EQ(items[1].Scale, Engine::Vector3(6.3468752f, 6.3468752f, 6.3468752f));
    // The number that the old file gives as WidgetId also becomes the channel.
    EXPECT_EQ(items[1].ChannelId, 37);
    EXPECT_EQ(items[0].LayerLevel, -1) << "this widget must lie below the others";
    EXPECT_TRUE(WidgetConfigurationReader::Load(folder, items[1].Guid).value().ReturnToZero);
    // Reading alone has converted the canvas and removed it, so the next reading must find both
    // widgets in the new files.
    EXPECT_FALSE(folder.FileExists("playCanvas.json"));
    EXPECT_EQ(WidgetMapReader::Read(folder).size(), 2u);

    // If a pad has widgets in the new format, an old canvas file must not replace them.
    Store("playCanvas.json", canvas);
    auto mine = Item(WidgetId::Button);
    WidgetMapWriter::Write({mine}, folder);
    EXPECT_THAT(WidgetMapReader::Read(folder), ElementsAre(mine));
}

TEST_F(WidgetFiles, OfOldPadsAreBroughtUpToDateTogether) {
    auto plusMinus = Item(WidgetId::PlusMinus), button = Item(WidgetId::Button), damaged = Item(WidgetId::Slider);
    WidgetMapWriter::Write({plusMinus, button, damaged}, folder);
    folder.SaveText("metadata.json", "{}");
    auto name = [](const WidgetItem& item) { return WidgetConstants::FileName("WidgetConfigurations", item.Guid); };
    Store(name(plusMinus), "{}");
    Store(name(button), R"({"graphic": {"identifier": "up01"}})");
    Store(name(damaged), "{");
    // The damaged one comes first, so an upgrade that stopped at the first error would leave the
    // other two as they were.
    WidgetConfigurationReader::Upgrade(folder, {damaged, plusMinus, button});
    for (auto& item : {plusMinus, button})
        EXPECT_THAT(Data("pad/" + name(item)), HasSubstr(R"("version": 3)"));
    // The file was empty, so both graphics come from the defaults for this kind of widget.
    EXPECT_EQ(WidgetConfigurationReader::Load(folder, plusMinus.Guid).value().Graphics.size(), 2u);
    EXPECT_THAT(WidgetConfigurationReader::Load(folder, button.Guid).value().Graphics,
                ElementsAre(SerializableSprite{"up01"}));
    EXPECT_EQ(Data("pad/" + name(damaged)), "{");
}

TEST_F(WidgetFiles, BringConfigurationsOfVersion1UpToDate) {
    // A configuration without a version counts as version 1. What it lacks is filled in by the
    // kind of widget, here the two graphics, the colours and what the user may customize.
    auto plusMinus = Configure(WidgetId::PlusMinus, "{}");
    EXPECT_THAT(plusMinus.Graphics, ElementsAre(SerializableSprite{"plus"}, SerializableSprite{"minus"}));
    EXPECT_EQ(plusMinus.ColorSets.at(0).primaryString, "#1E2324FF");
    EXPECT_EQ(plusMinus.ValueType, ValueTypeEnum::Absolute);
    EXPECT_TRUE(plusMinus.IsValueTypeCustomizable && plusMinus.IsGraphicCustomizable && plusMinus.ReturnToZero);

    // Version 1 had one colour set and one graphic, which become the first entries of the new
    // lists.
    auto button = Configure(
        WidgetId::Button,
        R"({"color-set": {"primary": "#FFD500", "secondary": "#EDBA00"}, "graphic": {"identifier": "up01"}})");
    EXPECT_THAT(button.Graphics, ElementsAre(SerializableSprite{"up01"}));
    EXPECT_EQ(button.ColorSets.at(0).primaryString, "#FFD500");
    EXPECT_TRUE(button.IsGraphicCustomizable);
    EXPECT_FALSE(button.IsReturnToZeroCustomizable);

    // An identifier that looks like a path is not taken over. Its place in the list stays, but
    // without a graphic.
    auto slider = Configure(WidgetId::Slider, R"({"graphic": {"identifier": "../secret"}})");
    EXPECT_THAT(slider.Graphics, ElementsAre(std::nullopt));
    EXPECT_TRUE(slider.IsReturnToZeroCustomizable && slider.IsInstantResetCustomizable);
}

TEST_F(WidgetFiles, BringConfigurationsOfVersion2UpToDate) {
    // The text ends before the value of the sticker, so that each call below can add its own.
    constexpr auto graphics = R"({"version": 2, "text": "Go", "graphics": [{"identifier": "g"}], "sticker": )";
    auto sticker = Configure(61, graphics + std::string(R"({"identifier": "s1"}})"));
    // The sticker takes the place of the graphic "g", while the text is kept. In the last check,
    // "g" stays.
    EXPECT_THAT(sticker.Graphics, ElementsAre(SerializableSprite{"s1"}));
    EXPECT_EQ(sticker.Text, "Go");
    EXPECT_FALSE(sticker.AllowChangeWithinProgram);
    EXPECT_THAT(Configure(61, graphics + std::string(R"({"identifier": ""}})")).Graphics,
                ElementsAre(SerializableSprite{"g"}));
}

TEST_F(WidgetFiles, StayAsTheyAreWhenTheyCannotBeUnderstood) {
    auto widget = Guid::New();
    auto name = WidgetConstants::FileName("WidgetConfigurations", widget);
    // A missing file is no error and gives no value, unlike a damaged one, which throws below.
    EXPECT_EQ(WidgetConfigurationReader::Load(folder, widget), std::nullopt);
    for (auto damaged : {"", "null", "{\"version\""}) {
        Store(name, damaged);
        EXPECT_THROW(WidgetConfigurationReader::Load(folder, widget), Common::JsonException) << damaged;
        // The damaged text must survive the attempt, so that nothing is overwritten by defaults.
        EXPECT_EQ(Data("pad/" + name), damaged);
    }
    // A file of a later version is read as far as it is understood but not written back, since
    // that would drop the unknown "glitter".
    constexpr auto newer = R"({"version": 9, "text": "Hi", "glitter": true})";
    Store(name, newer);
    EXPECT_EQ(WidgetConfigurationReader::Load(folder, widget).value().Text, "Hi");
    EXPECT_EQ(Data("pad/" + name), newer);
}

TEST_F(WidgetFiles, HoldPictures) {
    // With this codec, a picture is plain text that gives its size, so the test needs no real
    // image.
    PlainPictureCodec codec;
    EXPECT_EQ(PreviewProvider::LoadPreviewSprite(folder), nullptr);
    Store("controller-preview.png", "8x4 ");
    EXPECT_EQ(PreviewProvider::LoadPreviewSprite(folder)->size, (Engine::Vector2{8, 4}));
    Store("controller-preview.png", "no picture");
    // A picture that cannot be decoded gives the same result as a missing one.
    EXPECT_EQ(PreviewProvider::LoadPreviewSprite(folder), nullptr);
}

} // namespace
} // namespace Kinetra
