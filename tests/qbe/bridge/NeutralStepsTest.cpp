#include "BridgeTest.h"
#include "qbe/canvas/ProgrammingCanvasView.h"
#include "qbe/views/inputs/LiteralInput.h"
#include "tests/engine/RandomPlay.h"

using namespace Programming;

namespace {

// Changes a program at random. The same random numbers lead to the same changes, even if the blocks were created in
// another way, for example because the project was opened again.
class NeutralSteps : public BridgeTest {
protected:
    using Numbers = std::array<std::size_t, 5>;

    std::string ownBlock;

    // Returns all blocks, ordered by their positions, because their order on the canvas depends on their history.
    static std::vector<std::shared_ptr<ISnapBlock>> Blocks() {
        auto blocks = SnapBlockManager::Instance->GetAllSnapBlocks();
        std::ranges::sort(blocks, {}, [](auto& block) {
            // The offset avoids that a rounding error decides between two numbers: many positions end with 5.
            Vector2 at = block->View->GetWorldPosition() * 100 + Vector2{0.137f, 0.137f};
            return std::pair(std::lround(at.x), std::lround(at.y));
        });
        return blocks;
    }
    static std::set<std::string> Strips() {
        std::istringstream program(Program());
        std::set<std::string> strips;
        for (std::string strip; std::getline(program, strip, ';');)
            strips.insert(strip.substr(strip.find_first_not_of(' ')));
        return strips;
    }

    // Drags the block under the finger to a random point where it fits, or to any other place.
    void Drop(ISnapBlock& held, const Numbers& random) {
        auto placeOf = [](const SnapPoint& point) {
            return point.SnapBlock.View->NonPreviewAttachPointPosition(point);
        };
        // Leaves out the inputs of the reporter for ports. What is plugged in there only adapts to the limits of the
        // port when the program is loaded.
        std::vector<SnapPoint*> targets;
        for (auto& block : Blocks())
            for (auto& point : block->SnapPoints)
                if (block->View->RootObject()->Parent() != ProgrammingCanvasPropertyManager::Instance->HeldBlocks &&
                    !block->Name().starts_with("Voxa") && held.AnchorSnapPoint && point->AttachPoint &&
                    held.AnchorSnapPoint->Matches(*point, false))
                    targets.push_back(point.get());
        Vector2 finger = CameraManager::Instance->ScreenToWorldPoint(pointers.Fingers().at(0)->position);
        Vector2 way = Vector2{static_cast<float>(random[2] % 1201), static_cast<float>(random[3] % 801)} / 100 -
                      held.View->GetWorldPosition();
        if (!targets.empty() && random[2] % 5)
            way = placeOf(*targets[random[3] % targets.size()]) - placeOf(*held.AnchorSnapPoint);
        // Misses the point a little, as a finger does. Otherwise two points could be equally close.
        way += Vector2{static_cast<float>(random[1] % 100), static_cast<float>(random[4] % 100)} / 2000;
        CameraManager::Instance->SetCurrentPosition(finger + way);
        Touch(Phase::Move, finger + way);
        Touch(Phase::Up, finger + way);
    }
    void AddNew(const Numbers& random) {
        const char* types[]{
            "MotorPower", "TachoMotorSpeed", "SynchroTachoMotorSpeed", "VoxaDeviceAddressAndPortSelection",
            "CountLoop",  "WaitForTrue",     "PlusOperator",           "EqualOperator",
            "Start",      "IfSwitch"};
        Touch(Phase::Down, CameraManager::Instance->ScreenToWorldPoint({20, 20}));
        auto type = BlockDefinitionManager::Instance->GetBlockDefinition(types[random[1] % std::size(types)]);
        bridge->BlockHandling->CreateCodingBlockWithDrag(*pointers.Fingers().at(0), type);
        Frames(10, 0.1); // until the block has its full size
        Drop(*SnapBlockManager::Instance->GetAllSnapBlocks().back(), random);
    }
    void Change(const Numbers& random) {
        auto blocks = Blocks();
        auto& block = *blocks[random[1] % blocks.size()];
        if (random[0] % 4 < 2 && blocks.size() < 25) {
            AddNew(random);
        } else if (random[0] % 4 < 3) {
            // Picks up exactly this block, even if others lie above it.
            CameraManager::Instance->SetCurrentPosition(block.View->GetWorldPosition());
            Touch(Phase::Down, CameraManager::Instance->ScreenToWorldPoint({20, 20}));
            auto& finger = *pointers.Fingers().at(0);
            auto root = block.View->RootObject();
            finger.pressed = finger.dragTarget = finger.under = *root;
            finger.dragging = true;
            Send(root, &Engine::IPotentialDrag::PotentialDrag, finger);
            Send(root, &Engine::IBeginDrag::BeginDrag, finger);
            Drop(block, random);
        } else if (auto field = block.View->RootObject()->FindInChildren<LiteralInput>()) {
            Engine::Pointer tap;
            field->PointerClick(tap);
            auto [least, most] = field->Handle().MinMaxValue();
            field->Handle().SetCurrentValue(std::clamp(static_cast<float>(random[2] % 6), least, most));
            field->Handle().ReportAdornerClosed();
        }
        Frames(10, 0.1);
    }
    // Saves and reopens the project, undoes and redoes a step, runs the program, or opens another canvas and returns.
    void Disturb(std::size_t random) {
        auto& project = *bridge->ProjectHandler.ActiveProjectHandle();
        if (random % 4 == 0) {
            auto info = *project.Info();
            Close();
            Open(info);
        } else if (random % 4 == 1) {
            bridge->Undo();
            Frames(5);
            bridge->Redo();
        } else if (random % 4 == 2) {
            project.StartExecution();
            Frames(5);
            project.StopExecution();
        } else {
            BlockHandling::OpenCompositeBlock(BlockDefinitionManager::Instance->GetBlockDefinition(ownBlock).get());
            TakePictures();
            bridge->CompositeBlockEditingHandler->EndCompositeBlockEditing();
            TakePictures();
        }
        Frames(15);
    }
};

TEST_F(NeutralSteps, MakeNoDifferenceToTheNextChange) {
    RandomPlay random{4711, 60};
    std::vector<std::set<std::string>> expected;
    for (bool isDisturbed : {false, true}) {
        random.seed(random.Seed);
        auto project = Open(bridge->ProjectHandler.CreateProject());
        auto own = project->CreateNewLocalCompositeBlock();
        ownBlock = own->TypeName();
        dynamic_cast<ICompositeBlockDefinition&>(*own).SerializableBlockDefinition->canvas = CanvasText::Read("Start");
        for (int step = 0; step < random.Steps; ++step) {
            Numbers numbers;
            for (auto& number : numbers)
                number = random() % 100000;
            if (isDisturbed)
                Disturb(numbers[4]);
            Change(numbers);
            if (!isDisturbed)
                expected.push_back(Strips());
            else
                ASSERT_EQ(Strips(), expected[static_cast<std::size_t>(step)]) << "step " << step;
        }
        Close();
    }
}

} // namespace
