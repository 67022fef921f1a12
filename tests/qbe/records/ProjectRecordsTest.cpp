#include "foundation/util/Json.h"
#include "qbe/records/PProject.h"

#include <gtest/gtest.h>

using namespace Common;
using namespace Programming;

namespace {

PProgram Program() {
    PInstruction loop("LoopForever");
    PInstruction motor("MotorSpeed", {50.0f, {}, true, "a"});
    motor.AddParameter(PDataBlock("Random", {0, 7.5f})).AddParameter(std::nullopt);
    loop.innerSequences = {PSequence{{motor}}, PSequence()};
    PInstruction choice("SwitchCase");
    choice.AddAuxiliaryParameter(2.0f);

    PProgram program;
    program.mainCanvas.positionedSequences = {{PSequence{{PInstruction("Start"), loop, choice}}, {12.5f, -3}}};
    program.mainCanvas.positionedDataBlocks = {{PDataBlock("Timer"), {}}};
    program.mainCanvas.positionedCommentBlocks = {{PCommentBlock("Comment", "c1"), {1, 2}}};
    program.mainCanvas.viewState.scale = 4;
    program.backdrops = {"Check"};
    program.calibration.emplace();
    return program;
}

TEST(Records, AProgramSurvivesUnchanged) {
    auto text = SerializeToJson(Program());
    EXPECT_EQ(text, R"({
  "mainCanvas": {
    "positionedSequences": [
      {
        "position": {
          "x": 12.5,
          "y": -3.0
        },
        "PositionedObject": {
          "instructions": [
            {
              "operation": "Start"
            },
            {
              "operation": "LoopForever",
              "innerSequences": [
                {
                  "instructions": [
                    {
                      "operation": "MotorSpeed",
                      "literalParams": [
                        50.0,
                        null,
                        true,
                        "a"
                      ],
                      "blockParams": [
                        {
                          "operation": "Random",
                          "literalParams": [
                            0,
                            7.5
                          ]
                        },
                        null
                      ]
                    }
                  ]
                },
                {
                  "instructions": []
                }
              ]
            },
            {
              "operation": "SwitchCase",
              "auxiliaryParams": [
                2.0
              ]
            }
          ]
        }
      }
    ],
    "positionedDataBlocks": [
      {
        "position": {
          "x": 0.0,
          "y": 0.0
        },
        "PositionedObject": {
          "operation": "Timer"
        }
      }
    ],
    "positionedCommentBlocks": [
      {
        "position": {
          "x": 1.0,
          "y": 2.0
        },
        "PositionedObject": {
          "operation": "Comment",
          "identifier": "c1"
        }
      }
    ],
    "viewState": {
      "position": {
        "x": 0.0,
        "y": 0.0
      },
      "scale": 4.0
    }
  },
  "showProgrammingCanvasAtStartup": false,
  "calibration": [],
  "backdrops": [
    "Check"
  ],
  "autoPlayOnStartup": false
})");
    EXPECT_EQ(SerializeToJson(DeserializeJson<PProgram>(text)), text);
}

} // namespace
