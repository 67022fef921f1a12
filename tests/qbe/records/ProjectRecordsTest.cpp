/*
 * Pins down the JSON form of programs, metadata and user-made blocks. The tests compare exact
 * text, so the order of fields, the spelling of numbers and the choice between a missing, null and
 * empty value all count. Most read a text and write it again, which shows what reading keeps,
 * fills in or drops. Files written by hand are read leniently, but a record without a part it
 * needs is refused with a `JsonException`.
 */
#include "engine/core/Clock.h"
#include "foundation/util/Json.h"
#include "qbe/records/PProject.h"

#include <gtest/gtest.h>

using namespace Common;
using namespace Programming;

namespace {

// Builds a program with each kind of positioned block, nested sequences and literals of several
// types, to be compared with the text below.
PProgram Program() {
    PInstruction loop("LoopForever");
    PInstruction motor("MotorSpeed", {50.0f, {}, true, "a"});
    // The missing second parameter is written as null, which keeps the place of a parameter
    // without a block. Both must be added before `motor` is copied into the loop.
    motor.AddParameter(PDataBlock("Random", {0, 7.5f})).AddParameter(std::nullopt);
    // The second sequence is empty but still written, as the position of a sequence tells which
    // branch it belongs to.
    loop.innerSequences = {PSequence{{motor}}, PSequence()};
    PInstruction choice("SwitchCase");
    choice.AddAuxiliaryParameter(2.0f);

    PProgram program;
    program.mainCanvas.positionedSequences = {{PSequence{{PInstruction("Start"), loop, choice}}, {12.5f, -3}}};
    program.mainCanvas.positionedDataBlocks = {{PDataBlock("Timer"), {}}};
    program.mainCanvas.positionedCommentBlocks = {{PCommentBlock("Comment", "c1"), {1, 2}}};
    program.mainCanvas.viewState.scale = 4;
    program.backdrops = {"Check"};
    // Creates an empty list, which is written as `[]`; a calibration that was never set would not
    // be written.
    program.calibration.emplace();
    return program;
}

TEST(Records, AProgramSurvivesUnchanged) {
    auto text = SerializeToJson(Program());
    // Optional parts that are not set do not appear, so Start has only its operation. Plain
    // members are written even with their default values, such as the position of the view. The
    // integer 0 stays `0`, while the float 50 becomes `50.0`.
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
    // Compares the text again instead of the records, so anything lost in reading would show up
    // here.
    EXPECT_EQ(SerializeToJson(DeserializeJson<PProgram>(text)), text);
}

// Reads the text as a T and writes it back compactly, so a difference from the input shows what
// the record changed.
template <class T>
std::string Rewritten(const char* text) {
    return SerializeToJson(DeserializeJson<T>(text), {.compact = true});
}

TEST(Records, AFileWrittenByHandReadsAsItSays) {
    // Names differ in case from the written form, as in `maincanvas` and `Operation`, and unknown
    // entries such as `version` and `widgetId` are mixed in. Neither may stop the reading, and
    // null stands for an absent or default value.
    auto program = DeserializeJson<PProgram>(R"({
        "$type": "old", "version": 3, "activeStartupCanvases": ["Play", "programming"], "backdrops": null,
        "maincanvas": {
            "positionedDataBlocks": null, "viewState": null,
            "positionedSequences": [{"position": null, "PositionedObject": {"instructions": [
                {"Operation": "A", "widgetId": "w", "literalParams": [7, 7.0, 1e2, "2024-05-01T13:45:07", false, null],
                 "blockParams": [null, {"operation": "R"}], "innerSequences": null}]}}]}})");
    EXPECT_EQ(program.ObsoleteActiveStartupCanvases, (std::vector{CanvasType::Play, CanvasType::Programming}));
    EXPECT_FALSE(program.backdrops);
    EXPECT_EQ(program.mainCanvas.viewState.scale, 0);
    auto& sequence = program.mainCanvas.positionedSequences.at(0);
    EXPECT_EQ(sequence.position, Engine::Vector2(0, 0));
    auto& block = sequence.PositionedObject.instructions.at(0);
    // 7 stays an integer, while 7.0 and 1e2 become decimals. The date remains a plain string and
    // is not converted.
    EXPECT_EQ(block.literalParams,
              (std::vector<Value>{std::int64_t(7), 7.0, 100.0, "2024-05-01T13:45:07", false, Value()}));
    // The null keeps its place, so that `R` remains the block of the second parameter.
    EXPECT_FALSE(block.blockParams->at(0));
    EXPECT_EQ(block.blockParams->at(1)->operation, "R");
    // Writing returns to the usual spelling of `operation` and leaves out the unknown `widgetId`
    // and the null `innerSequences`.
    EXPECT_EQ(SerializeToJson(block, {.compact = true}),
              R"({"operation":"A","literalParams":[7,7.0,100.0,"2024-05-01T13:45:07",false,null],)"
              R"("blockParams":[null,{"operation":"R"}]})");
}

TEST(Records, WhatIsMissingStaysMissing) {
    // A missing number is filled in with its default and written, but the missing thumbnail stays
    // out. An empty name is accepted as a name.
    EXPECT_EQ(Rewritten<PMetaData>(R"({"creationDate": "a", "modificationDate": "b", "name": ""})"),
              R"({"creationDate":"a","modificationDate":"b","name":"","paletteLevel":0})");
    // The two main lists and the view state are always written, comment blocks only if there are
    // any set.
    EXPECT_EQ(Rewritten<PCanvas>("{}"), R"({"positionedSequences":[],"positionedDataBlocks":[],)"
                                        R"("viewState":{"position":{"x":0.0,"y":0.0},"scale":0.0}})");
    // An empty list is kept as such and not treated as missing.
    EXPECT_EQ(Rewritten<PInstruction>(R"({"operation": "A", "literalParams": [], "innerSequences": []})"),
              R"({"operation":"A","literalParams":[],"innerSequences":[]})");
}

TEST(Records, AFileWithoutWhatItNeedsIsRefused) {
    // In turn: no canvas, a null canvas, a position without its object, a sequence without
    // instructions, a null operation, a position without y, and a list used as a literal.
    for (auto text : {R"({})", R"({"mainCanvas": null})",
                      R"({"mainCanvas": {"positionedSequences": [{"position": {"x": 1, "y": 1}}]}})",
                      R"({"mainCanvas": {"positionedSequences": [{"PositionedObject": {}}]}})",
                      R"({"mainCanvas": {"positionedDataBlocks": [{"PositionedObject": {"operation": null}}]}})",
                      R"({"mainCanvas": {"positionedDataBlocks": [{"PositionedObject": {"operation": "A"},
                                                                   "position": {"x": 1}}]}})",
                      R"({"mainCanvas": {"positionedDataBlocks": [{"PositionedObject": {"operation": "A",
                                                                   "literalParams": [[1]]}}]}})"})
        EXPECT_THROW(DeserializeJson<PProgram>(text), JsonException) << text;
    // Only the name is missing here, and that alone is enough for a refusal.
    EXPECT_THROW(DeserializeJson<PMetaData>(R"({"creationDate": "a", "modificationDate": "b"})"), JsonException);
    // A definition needs a canvas, which may be empty as in the last two texts. Those are refused
    // for 11 inner sequences and for a list as default value.
    for (auto text : {R"({})", R"({"canvas": null})", R"({"canvas": {}, "numberOfInnerSequences": 11})",
                      R"({"canvas": {}, "parameters": [{"defaultValue": [1]}]})"})
        EXPECT_THROW(DeserializeJson<PCompositeBlockDefinition>(text), JsonException) << text;
}

// Each reporter adds two levels of brackets and each loop four, so 700 and 130 rounds come to more
// than 1900 levels, which the reader has to manage.
TEST(Records, BlocksWithinEachOtherAreReadHoweverDeep) {
    PInstruction outermost("Loop");
    auto reporter = PDataBlock("Not");
    for (int i = 0; i < 700; ++i) {
        PDataBlock outer("Not");
        // Moving the chain in and out again avoids copying all inner blocks in each round.
        outer.AddParameter(std::move(reporter));
        reporter = std::move(outer);
    }
    // This loop ends up innermost, since the others are wrapped around it, so the depths of loops
    // and reporters add up.
    outermost.AddParameter(std::move(reporter));
    for (int i = 0; i < 130; ++i) {
        PInstruction outer("Loop");
        outer.innerSequences.emplace().emplace_back().instructions.push_back(std::move(outermost));
        outermost = std::move(outer);
    }
    auto text = SerializeToJson(outermost, {.compact = true});
    EXPECT_EQ(Rewritten<PInstruction>(text.c_str()), text);
}

TEST(Records, AUserMadeBlockSurvivesUnchanged) {
    auto block = PCompositeBlockDefinition::New();
    // Two new definitions never share a type name. The name is not part of the JSON below.
    EXPECT_NE(block->typeName, PCompositeBlockDefinition::New()->typeName);
    block->blockType = BlockType::Reporter;
    block->shape = BlockShape::RegularData;
    block->displayName = "";
    block->category = BlockCategory::Composite;
    block->outputType = PDataType::Int;
    block->outputFlavour = ValueFlavourType::Speed;
    block->showSingleParameterIcon = true;
    auto& parameter = block->parameters->emplace_back();
    parameter.type = PDataType::Dec;
    parameter.valueFlavour = ValueFlavourType::Power;
    // Sets the optional to an empty value, which is not the same as leaving it unset: it is
    // written as null.
    parameter.defaultValue = ProgramValue();
    parameter.maxValue = 3; // whole numbers are stored as decimals
    parameter.name = "a";
    parameter.configuredFlavour = ValueFlavourType::Speed;
    // The flavour configured by the user, Speed, takes precedence over the parameter's own, Power.
    EXPECT_EQ(parameter.EffectiveValueFlavour(), ValueFlavour(ValueFlavourType::Speed));

    auto text = SerializeToJson(*block, {.compact = true});
    // The block type is stored as a number, but shape, category, data types and flavours by name.
    EXPECT_EQ(text, R"({"blockType":2,"variant":false,"shape":"RegularData","colorable":false,"displayName":"",)"
                    R"("colorName":"CompositeBlock","order":0,"editable":false,"category":"Composite","parameters":[)"
                    R"({"type":"Dec","valueFlavour":"Power","defaultValue":null,"maxValue":3.0,"name":"a",)"
                    R"("configuredFlavour":"Speed"}],"numberOfInnerSequences":0,"outputType":"Int",)"
                    R"("outputFlavour":"Speed","showSingleParameterIcon":true,"canvas":{"positionedSequences":[],)"
                    R"("positionedDataBlocks":[],"viewState":{"position":{"x":0.0,"y":0.0},"scale":0.0}}})");
    auto read = DeserializeJson<PCompositeBlockDefinition>(text);
    // Reading turns null into an unset default value, so the empty value has to be put back before
    // the texts can match.
    EXPECT_FALSE(read.parameters->at(0).defaultValue);
    EXPECT_EQ(read.parameters->at(0).maxValue, ProgramValue(3.0f));
    read.parameters->at(0).defaultValue = ProgramValue();
    EXPECT_EQ(SerializeToJson(read, {.compact = true}), text);
}

TEST(Records, OnlyACategoryThatIsMissingIsThatOfUserMadeBlocks) {
    struct Case {
        const char* text;
        BlockCategory expected;
    };
    // A missing category and a null one differ: the first becomes Composite, the second Undefined.
    // Names are read regardless of case, and numbers are accepted as well.
    for (auto [text, expected] : {Case{R"({"canvas": {}})", BlockCategory::Composite},
                                  {R"({"canvas": {}, "category": null})", BlockCategory::Undefined},
                                  {R"({"canvas": {}, "category": "usersound"})", BlockCategory::UserSound},
                                  {R"({"canvas": {}, "category": 13})", BlockCategory::Math}})
        EXPECT_EQ(DeserializeJson<PCompositeBlockDefinition>(text).category, expected) << text;
}

TEST(Records, ACopyOfTheMetadataIsNew) {
    Engine::ManualClock clock;
    // 61999 milliseconds after 13:00 is 13:01:01.999. The expected text says 13:01:01, so
    // fractions of a second are cut off and not rounded.
    clock.SetUtc(std::chrono::sys_days(std::chrono::year(2024) / 5 / 1) + std::chrono::hours(13) +
                 std::chrono::milliseconds(61999));
    Engine::Clock::SetCurrent(&clock);
    auto copy = PMetaData{"old", "old", "Car", "thumbnail.png", 2}.WithNewCreationAndModificationTimestamps();
    // The clock is a local variable, so it must be unset before the test ends; later tests would
    // otherwise use a pointer to a destroyed object.
    Engine::Clock::SetCurrent(nullptr);
    // Both dates are replaced, while name, thumbnail and palette level are carried over.
    EXPECT_EQ(SerializeToJson(copy, {.compact = true}),
              R"({"creationDate":"2024-05-01T13:01:01","modificationDate":"2024-05-01T13:01:01","name":"Car",)"
              R"("thumbnail":"thumbnail.png","paletteLevel":2})");
}

} // namespace
