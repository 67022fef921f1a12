/*
 * Converts canvases to a compact text and back, so that a program can be written and compared in
 * one line. Reading is a recursive descent over a single view of the unread text: each reading
 * method removes its part from the front and leaves the rest to the next one. Text that does not
 * fit throws std::invalid_argument with the part that was left. Writing goes through the same
 * structure the other way and puts all strips before the loose reporters, whatever their order was
 * when they were read.
 */
#pragma once

#include "engine/core/Numbers.h"
#include "qbe/records/PCanvas.h"

#include <stdexcept>

namespace Programming {

// Reads and writes stored canvases as text, whether or not they are valid:
//
//     Start CountLoop(3)[Say(1:Random) | Say(none)]; SwitchCase(2 | 1)[|]; =PlusOperator(1, 2.5)
//
// An input has a value, a reporter, or both. "=" begins a loose reporter.
class CanvasText {
public:
    static PCanvas Read(std::string_view text) {
        CanvasText reading(text);
        PCanvas canvas;
        // Strips and loose reporters share this count, so "Start; =TimerRead" gets the places 1
        // and 2, and no two of them coincide.
        float place = 0;
        while (reading.Next()) {
            if (reading.Take('='))
                canvas.positionedDataBlocks.push_back({reading.ReadBlock<PDataBlock>(), {++place, 0}});
            else
                canvas.positionedSequences.push_back({reading.ReadSequence(), {++place, 0}});
            // Each part must be followed by a semicolon or the end of the text. A stray "]" stops
            // ReadSequence() and is reported here.
            if (!reading.Take(';') && reading.Next())
                reading.Fail();
        }
        return canvas;
    }

    static std::string Write(const PCanvas& canvas) {
        std::string text;
        for (auto& strip : canvas.positionedSequences)
            text += (text.empty() ? "" : "; ") + Write(strip.PositionedObject);
        for (auto& reporter : canvas.positionedDataBlocks)
            text += (text.empty() ? "=" : "; =") + Write(reporter.PositionedObject);
        return text;
    }

private:
    explicit CanvasText(std::string_view text) : rest(text) {}

    [[noreturn]] void Fail() const { throw std::invalid_argument("What is this: " + std::string(rest)); }
    // Skips spaces but leaves the character it returns, so it can be called repeatedly. '\0' means
    // that the text has ended.
    char Next() {
        while (rest.starts_with(' '))
            rest.remove_prefix(1);
        return rest.empty() ? '\0' : rest.front();
    }
    bool Take(char wanted) {
        if (Next() != wanted)
            return false;
        rest.remove_prefix(1);
        return true;
    }
    void Expect(char wanted) {
        if (!Take(wanted))
            Fail();
    }
    std::string_view ReadWord() {
        Next();
        // The word may be empty if a separator comes first, and the callers decide what that
        // means. Quoted texts are words too, so they end at the same characters.
        auto word = rest.substr(0, rest.find_first_of(" ()[]|,;:="));
        rest.remove_prefix(word.size());
        return word;
    }

    PSequence ReadSequence() {
        PSequence sequence;
        // The end of the text is not among the three signs and needs its own test, or the loop
        // would try to read a block from nothing.
        while (std::string_view("]|;").find(Next()) == std::string_view::npos && Next())
            sequence.instructions.push_back(ReadBlock<PInstruction>());
        return sequence;
    }

    template <class T>
    T ReadBlock() {
        T block{std::string(ReadWord())};
        if (block.operation.empty())
            Fail();
        if (Take('(')) {
            // Ends at "|" too, because the values after it are auxiliary parameters and not
            // inputs.
            for (std::size_t input = 0; Next() != '|' && Next() != ')'; Take(','))
                ReadInput(block, input++);
            if (Take('|'))
                do
                    block.AddAuxiliaryParameter(*LiteralOf(ReadWord()));
                while (Take(','));
            Expect(')');
        }
        // Only instructions have lanes. The check happens at compile time, since a PDataBlock may
        // have no such member. "[]" gives one empty lane and "[|]" two.
        if constexpr (std::same_as<T, PInstruction>)
            if (Take('[')) {
                block.innerSequences.emplace();
                do
                    block.innerSequences->push_back(ReadSequence());
                while (Take('|'));
                Expect(']');
            }
        return block;
    }

    void ReadInput(PBlock& block, std::size_t index) {
        // Whether a word is a literal or the name of a reporter is known only after reading it. If
        // it is no literal, the text is set back and read again as a block.
        auto before = rest;
        if (auto literal = LiteralOf(ReadWord())) {
            if (!block.literalParams)
                block.literalParams.emplace();
            // Fills the gap left by earlier inputs without a literal. For "Own(TimerRead, 2)", the
            // literals become none and 2, and the list of reporters holds only the first input.
            block.literalParams->resize(index);
            block.literalParams->push_back(std::move(*literal));
            // A colon says that a reporter is plugged in over the literal: "1:Random" stores both
            // under the same index.
            if (!Take(':'))
                return;
        } else
            rest = before;
        if (!block.blockParams)
            block.blockParams.emplace();
        block.blockParams->resize(index);
        block.blockParams->push_back(ReadBlock<PDataBlock>());
    }

    // Returns nothing if the word is no literal, which ReadInput() takes as the name of a
    // reporter. "none" is different: it is a literal without a value.
    static std::optional<Value> LiteralOf(std::string_view word) {
        if (word == "none")
            return Value();
        if (word == "true" || word == "false")
            return word == "true";
        if (word.starts_with('\''))
            return std::string(word.substr(1, word.size() - 2));
        // Tried before the general number, so "3" is stored as an integer and not as a fraction.
        if (auto whole = Engine::ParseInteger(word))
            return *whole;
        if (auto number = Engine::ParseNumber(word))
            return *number;
        return std::nullopt;
    }

    static std::string Write(const Value& literal) {
        if (auto text = std::get_if<std::string>(&literal))
            return "'" + *text + "'";
        if (auto truth = std::get_if<bool>(&literal))
            return *truth ? "true" : "false";
        return IsNone(literal) ? "none" : Engine::ShortestText(AsNumberValue(literal));
    }

    static std::string Write(const PSequence& sequence) {
        std::string text;
        for (auto& instruction : sequence.instructions) {
            // The cast picks the overload that writes the name and the inputs. The lanes, which
            // only instructions have, are added here.
            text += (text.empty() ? "" : " ") + Write(static_cast<const PBlock&>(instruction));
            if (!instruction.innerSequences)
                continue;
            text += "[";
            // Comparing addresses finds the first lane even if lanes are empty or equal, so two
            // empty ones become "[|]".
            for (auto& lane : *instruction.innerSequences)
                text += (&lane == &instruction.innerSequences->front() ? "" : "|") + Write(lane);
            text += "]";
        }
        return text;
    }

    static std::string Write(const PBlock& block) {
        // Stand in for lists that are absent. They are static, so the references below stay valid
        // without copying a list.
        static const std::vector<Value> noLiterals;
        static const std::vector<std::optional<PDataBlock>> nothingPlugged;
        auto& literals = block.literalParams ? *block.literalParams : noLiterals;
        auto& plugged = block.blockParams ? *block.blockParams : nothingPlugged;
        std::string inputs;
        // The two lists may differ in length, so each is checked against its own size. An input
        // with the literal 1 and the reporter Random becomes "1:Random".
        for (std::size_t i = 0; i < std::max(literals.size(), plugged.size()); ++i) {
            auto reporter = i < plugged.size() && plugged[i] ? Write(static_cast<const PBlock&>(*plugged[i])) : "";
            auto literal = i < literals.size() ? Write(literals[i]) : "";
            inputs += (i ? ", " : "") + literal + (literal.empty() || reporter.empty() ? "" : ":") + reporter;
        }
        if (block.auxiliaryParams)
            for (auto& value : *block.auxiliaryParams)
                inputs += (&value == &block.auxiliaryParams->front() ? " | " : ", ") + Write(value);
        return block.operation + (inputs.empty() ? "" : "(" + inputs + ")");
    }

    // The part not yet read. It is a view and not a copy, so the text given to Read() must exist
    // until reading ends.
    std::string_view rest;
};

} // namespace Programming
