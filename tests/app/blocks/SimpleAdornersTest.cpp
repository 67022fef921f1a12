/*
 * Opens the value pickers of program blocks and checks that every choice lands in the program text
 * at once. The fixture binds the shared controller to a bridge and opens a saved project that has
 * one literal for each kind of picker. A test step then taps a literal, submits a button below the
 * controller and looks for the new literal in Program().
 */
#include "app/blocks/simple/SimpleAdorners.h"

#include "engine/ui/controls/Button.h"
#include "qbe/views/inputs/LiteralInput.h"
#include "tests/qbe/bridge/BridgeTest.h"

using namespace Programming;
using namespace Kinetra::SimpleAdorners;

namespace {

class SimpleAdornersTest : public BridgeTest {
protected:
    SimpleAdornerController& controller = SimpleAdornerController::Instance();

    SimpleAdornersTest() {
        controller.BindToQbe(*bridge);
        auto info = bridge->ProjectHandler.CreateProject();
        auto project = PersistenceManager::LoadProject(info.ProjectLocation, {});
        project.program->mainCanvas =
            CanvasText::Read("Start WaitForTime(0) SetHubLightIndexColor(3) WaitForTrue(false) PlaySound(3600)");
        // The canvas exists only in memory until this call, so it must be saved before Open gets
        // the project by its info.
        PersistenceManager::SaveProjectToDisk(project);
        Open(info);
    }
    IAdorner* Picker() { return controller.GetObject().FindInChildren<IAdorner>(); }
    void OpenPicker(std::string_view typeName) {
        // The tap goes to the input of the block's first parameter, which is found even while it
        // is inactive.
        auto& socket = *Find(typeName).Parameters()[0]->Socket;
        Engine::Pointer tap;
        socket.AttachPoint->FindInChildren<LiteralInput>(Engine::Inactive::Include)->PointerClick(tap);
        Frames(20);
    }
    void Press(std::string_view name) {
        for (auto button : controller.GetObject().FindAllInChildren<Engine::Button>())
            if (button->GetObject().Name() == name)
                return button->Submit();
        FAIL() << "There is no " << name;
    }
};

TEST_F(SimpleAdornersTest, StoreEachChoiceAtOnce) {
    OpenPicker("WaitForTime");
    // The keys build on each other: the first digit replaces the 0, a fourth digit is ignored, and
    // a point stays out of the program until a digit follows. The second point changes nothing, so
    // 5 gives 12.5.
    for (auto [key, expected] : {std::pair("1", "(1)"),
                                 {"2", "(12)"},
                                 {"3", "(123)"},
                                 {"4", "(123)"},
                                 {"<", "(12)"},
                                 {".", "(12)"},
                                 {".", "(12)"},
                                 {"5", "(12.5)"}}) {
        Press(key);
        EXPECT_THAT(Program(), testing::HasSubstr(std::string("WaitForTime") + expected)) << key;
    }
    OpenPicker("SetHubLightIndexColor");
    // Opening this picker must have removed the one for the time.
    ASSERT_EQ(controller.GetObject().FindAllInChildren<IAdorner>().size(), 1u);
    controller.GetObject().FindAllInChildren<Engine::Button>()[0]->Submit();
    EXPECT_THAT(Program(), testing::HasSubstr("SetHubLightIndexColor(0)"));
    OpenPicker("WaitForTrue");
    controller.GetObject().FindAllInChildren<Engine::Button>()[1]->Submit();
    EXPECT_THAT(Program(), testing::HasSubstr("WaitForTrue(true)"));
    bridge->CloseActiveAdorner();
    bridge->Undo();
    Frames(20);
    EXPECT_FALSE(Picker());
    EXPECT_THAT(Program(), testing::HasSubstr("WaitForTrue(false)"));

    OpenPicker("PlaySound");
    controller.GetObject().FindAllInChildren<Engine::Button>()[0]->Submit();
    EXPECT_THAT(Program(), testing::Not(testing::HasSubstr("PlaySound(3600)")));

    // Without the binding, the same tap as at the start must open nothing.
    controller.UnbindFromQbe();
    OpenPicker("WaitForTime");
    EXPECT_FALSE(Picker());
}

} // namespace
