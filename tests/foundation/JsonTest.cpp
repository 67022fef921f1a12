/*
 * Pins down the JSON format by writing sample types to text and reading them back. A type lists
 * its members once in `Members`, and both directions go through that list, so names and order are
 * given in one place. `Block` and `Loop` stand for a class hierarchy, `Everything` for the kinds
 * of members, and `Value` for a type with its own `to_json` and `from_json`. Input that does not
 * fit must end in a `JsonException`.
 */
#include "foundation/util/Json.h"

#include <gtest/gtest.h>

using namespace Common;

namespace {

enum class Shape { Regular, Start };
enum class Kind { Instruction, Trigger };

struct Block {
    std::string operation = "none";
    std::vector<std::shared_ptr<Block>> inputs;

    virtual ~Block() = default;
    // Virtual, so that a `Loop` held as a `Block` also writes and reads `times`. `operation` is
    // required, while `inputs` may be absent.
    virtual void Members(JsonMembers& json) {
        json.Required("operation", operation);
        json("inputs", inputs);
    }
    static std::vector<JsonType<Block>> DerivedTypes();
};

struct Loop : Block {
    int times = 0;
    void Members(JsonMembers& json) override {
        Block::Members(json);
        json("times", times);
    }
};

// Defined after `Loop`, because it needs the complete type. The string is what stands in `$type`
// in the text, so changing it makes existing texts unreadable.
std::vector<JsonType<Block>> Block::DerivedTypes() {
    return {JsonType<Block>::Of<Loop>("Blocks.Loop, Blocks")};
}

struct Base {
    float speed = 0.1f;
    void Members(JsonMembers& json) { json("speed", speed); }
};

struct Everything : Base {
    Shape shape = Shape::Start;
    Kind kind = Kind::Trigger;
    std::optional<std::string> name;
    bool hidden = false;
    Engine::Vector2 position{12.5f, -3};
    Engine::Color color{0.5f, 0.25f, 1, 1};
    std::vector<std::optional<int>> numbers{1, std::nullopt};
    std::map<std::string, std::string> comments;

    void Members(JsonMembers& json) {
        Base::Members(json);
        json.ByName("shape", shape);
        json("kind", kind);
        json("display-name", name);
        json.UnlessDefault("hidden", hidden);
        json("position", position);
        json("color", color);
        json("numbers", numbers);
        json("comments", comments);
    }
};

TEST(Json, WritesMembersInOrderAndNumbersInTheirShortestForm) {
    // `display-name` is absent because an empty optional is left out unless `writeNulls` is set,
    // and `hidden` because it has its default value. An empty element of a list is still written
    // as null, since leaving it out would shift the others. `ByName` writes `Start`, whereas
    // `kind` becomes the number 1.
    EXPECT_EQ(SerializeToJson(Everything()), R"({
  "speed": 0.1,
  "shape": "Start",
  "kind": 1,
  "position": {
    "x": 12.5,
    "y": -3.0
  },
  "color": {
    "a": 1.0,
    "r": 0.5,
    "g": 0.25,
    "b": 1.0
  },
  "numbers": [
    1,
    null
  ],
  "comments": {}
})");
    EXPECT_EQ(SerializeToJson(std::optional<Base>(), {.compact = true}), "null");
    EXPECT_NE(SerializeToJson(Everything(), {.compact = true, .writeNulls = true}).find(R"("display-name":null,)"),
              std::string::npos);
}

TEST(Json, EveryNumberHasItsFewestDigits) {
    // The values cover both notations: 100000 keeps a decimal point and a zero, while 0.00001 and
    // 1e20 get an exponent of at least two digits. Reading the text back must give exactly the
    // same floats.
    std::vector<float> numbers{121.06006f, -96.53369f, 0.00001f, 100000, 1e20f};
    auto text = SerializeToJson(numbers, {.compact = true});
    EXPECT_EQ(text, "[121.06006,-96.53369,1E-05,100000.0,1E+20]");
    EXPECT_EQ(DeserializeJson<std::vector<float>>(text), numbers);
}

TEST(Json, WhatIsAbsentNullOrUnknownChangesNothing) {
    // The text has both `SPEED` and `speed`, and the value of `speed` remains. Enums are read by
    // name in either form, even `kind`, which is written as a number. The null leaves `position`
    // at its default, and 2.0 is accepted as an int. The list replaces the default elements
    // instead of adding to them.
    auto read = DeserializeJson<Everything>(
        R"({"SPEED": 2, "speed": 3, "shape": "regular", "kind": "Instruction", "hidden": true, "position": null,
            "$type": "ignored", "numbers": [2.0], "comments": {"a": "b"}, "new": [{}]})");
    EXPECT_EQ(read.speed, 3);
    EXPECT_EQ(read.shape, Shape::Regular);
    EXPECT_EQ(read.kind, Kind::Instruction);
    EXPECT_TRUE(read.hidden);
    EXPECT_EQ(read.position, Engine::Vector2(12.5f, -3));
    EXPECT_EQ(read.numbers, std::vector<std::optional<int>>{2});
    EXPECT_EQ(read.comments.at("a"), "b");
    // `Speed` alone is enough to set `speed`, so the case of a name may differ. `shape` also
    // accepts a number.
    EXPECT_EQ(DeserializeJson<Everything>(R"({"Speed": 4, "shape": 0})").speed, 4);
}

TEST(Json, ADerivedClassComesBackAsWhatItWas) {
    Block block;
    block.operation = "root";
    auto loop = std::make_shared<Loop>();
    loop->times = 3;
    // A plain block, a null and a derived block, because each is written differently: without
    // `$type`, as null, and with `$type` as the first member.
    block.inputs = {std::make_shared<Block>(), nullptr, loop};
    auto text = SerializeToJson(block, {.compact = true});
    EXPECT_EQ(text, R"({"operation":"root","inputs":[{"operation":"none","inputs":[]},null,)"
                    R"({"$type":"Blocks.Loop, Blocks","operation":"none","inputs":[],"times":3}]})");
    auto read = DeserializeJson<Block>(text);
    ASSERT_EQ(read.inputs.size(), 3u);
    EXPECT_EQ(read.inputs[1], nullptr);
    // The cast to a reference throws if the element came back as a plain `Block`, so a lost type
    // cannot go unnoticed.
    EXPECT_EQ(dynamic_cast<Loop&>(*read.inputs[2]).times, 3);
}

// A value that is written to JSON as a number, a string or null.
struct Value {
    std::variant<std::monostate, float, std::string> content;
};
void to_json(Json& json, const Value& value) {
    std::visit(
        [&](auto& content) {
            // The choice must be made at compile time, because the assignment in the other branch
            // would have to compile for `std::monostate` too.
            if constexpr (std::same_as<std::decay_t<decltype(content)>, std::monostate>)
                json = nullptr;
            else
                json = content;
        },
        value.content);
}
void from_json(const Json& json, Value& value) {
    // Null leaves the value as it is, which for a new element is the empty state. What is neither
    // a number nor null must be a string, so `true` fails in `get`.
    if (json.is_number())
        ReadJson(json, value.content.emplace<float>());
    else if (!json.is_null())
        value.content = json.get<std::string>();
}

TEST(Json, ATypeCanHaveAFormOfItsOwn) {
    std::vector<Value> values{{0.5f}, {}, {"a"}};
    EXPECT_EQ(SerializeToJson(values, {.compact = true}), R"([0.5,null,"a"])");
    auto read = DeserializeJson<std::vector<Value>>(R"([0.5,null,"a"])");
    EXPECT_EQ(std::get<float>(read.at(0).content), 0.5f);
    EXPECT_EQ(read.at(1).content.index(), 0u);
    EXPECT_THROW(DeserializeJson<std::vector<Value>>("[true]"), JsonException);
}

TEST(Json, DamageEndsInAnErrorThatSaysWhere) {
    // 100000 blocks that are opened and never closed. The reader must give up with an exception
    // before the nesting exhausts the stack.
    std::string deep;
    for (int i = 0; i < 100000; ++i)
        deep += R"({"operation":"a","inputs":[)";
    for (const std::string& text :
         {std::string(), std::string("null"), std::string("[]"), std::string("{\"speed\":"), std::string("\xff\xfe"),
          deep, std::string(R"({"operation":"a","inputs":[{"$type":"Unknown"}]})")})
        EXPECT_THROW(DeserializeJson<Block>(text), JsonException) << text.substr(0, 50);

    // Each text breaks one member: a wrong type, an unknown name, a number too large for its type
    // (1e300 for a float, 99999999999 for an int) or a vector without its `y`.
    for (auto text : {R"({"speed": "fast"})", R"({"speed": 1e300})", R"({"shape": "Round"})", R"({"kind": 1e20})",
                      R"({"numbers": [99999999999]})", R"({"numbers": 5})", R"({"position": {"x": 1}})",
                      R"({"position": [1, 2]})", R"({"hidden": 1})", R"({"comments": {"a": 5}})"})
        EXPECT_THROW(DeserializeJson<Everything>(text), JsonException) << text;
    try {
        DeserializeJson<Everything>(R"({"position": {"x": 1}})");
    } catch (const JsonException& error) {
        // The message starts with the member in which the error occurred, so that a damaged file
        // can be repaired.
        EXPECT_STREQ(error.what(), "position: y is missing");
    }
}

TEST(Json, WhatIsWrittenCanBeReadHoweverDeep) {
    Block block;
    // Each turn puts a copy of the block into its own `inputs`, which adds one level. The copy is
    // made before the assignment and shares the deeper levels through their pointers.
    auto nest = [&](int times) {
        while (times-- > 0)
            block.inputs = {std::make_shared<Block>(block)};
    };
    // This gives 1000 nested blocks, which can be written and read. Two more make 1002, and then
    // writing itself must fail, so that no text arises that the reader would refuse.
    nest(999);
    auto text = SerializeToJson(block, {.compact = true});
    EXPECT_EQ(SerializeToJson(DeserializeJson<Block>(text), {.compact = true}), text);
    nest(2);
    EXPECT_THROW(SerializeToJson(block, {.compact = true}), JsonException);
}

TEST(Json, WhatCannotBeWrittenExactlyStaysReadable) {
    Everything odd;
    // JSON has no form for these values. NaN comes back as 0, which was really read, because the
    // default of `x` is 12.5. Minus infinity becomes the lowest float, and the byte that is not
    // valid UTF-8 becomes the replacement character.
    odd.position.x = std::numeric_limits<float>::quiet_NaN();
    odd.speed = -std::numeric_limits<float>::infinity();
    odd.name = "a\xff";
    odd.comments["line"] = "\"\u2028\n";
    auto text = SerializeToJson(odd);
    EXPECT_NE(text.find(R"("line": "\"\u2028\n")"), text.npos);
    auto read = DeserializeJson<Everything>(text);
    EXPECT_EQ(read.comments, odd.comments);
    EXPECT_EQ(read.position, Engine::Vector2(0, -3));
    EXPECT_EQ(read.speed, std::numeric_limits<float>::lowest());
    EXPECT_EQ(read.name, "a\uFFFD");
}

} // namespace
