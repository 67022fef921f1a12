/*
 * Parses a short text notation by recursive descent and builds the real blocks while it reads. A
 * strip consists of blocks, a block reads its inputs and lanes, and these lead back to blocks and
 * strips. The reading methods share `rest`, the text that is not read yet, and shorten it from the
 * front. Blocks are joined through their named snap points, and blocks that do not fit together
 * end in an exception.
 */
#pragma once

#include "qbe/model/BlockDefinitionManager.h"
#include "qbe/model/BlockModelFactory.h"
#include "qbe/snap/SnapSystemFacade.h"

#include <charconv>
#include <stdexcept>

namespace Programming {

// Creates the strips that a text describes:
//
//     Start CountLoop(3)[Say(1) Say(PlusOperator(1, TimerRead))]; EventStart(2) End
//
// An input is a number, true, false, a 'text' or a reporter. If it is left out, it keeps its default. The inputs of a
// switch are followed by its cases: SwitchCase(2 | 1, 2)[Say(1) | Say(2) | Say(0)].
class ProgramText {
public:
    using Blocks = std::vector<std::shared_ptr<Block>>;

    // Empty strips are skipped, so the result can be shorter than expected: "Start; ; End" gives
    // two strips, and an empty text gives none.
    static Blocks Read(std::string_view text) {
        ProgramText reading(text);
        Blocks strips;
        do
            if (auto first = reading.ReadStrip())
                strips.push_back(first);
        while (reading.Take(';'));
        // Blanks at the end are gone by now, because `Take` skips them before it looks for the
        // semicolon.
        if (!reading.rest.empty())
            throw std::invalid_argument("What is this: " + std::string(reading.rest));
        return strips;
    }

private:
    explicit ProgramText(std::string_view text) : rest(text) {}

    // Skips blanks for good, but leaves the character that it returns in `rest`. A null character
    // stands for the end of the text.
    char Next() {
        while (!rest.empty() && std::isspace(static_cast<unsigned char>(rest.front())))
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
            throw std::invalid_argument(std::string(1, wanted) + " is missing before " + std::string(rest));
    }
    std::string ReadName() {
        auto isPart = [](char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '-' || c == '/'; };
        Next();
        auto end = std::ranges::find_if_not(rest, isPart);
        std::string name(rest.begin(), end);
        rest.remove_prefix(name.size());
        return name;
    }

    static void Attach(Block& block, Block& placed, std::string_view at) {
        SnapSystemFacade::AttachSnapPoint(*block.AnchorSnapPoint, *placed.GetSnapPointByName(at));
        // Attaching can leave the blocks unconnected without an exception, so the result is
        // checked here.
        if (!block.AnchorSnapPoint->IsConnected())
            throw std::invalid_argument(block.Name() + " does not fit to " + placed.Name());
    }

    std::shared_ptr<Block> ReadStrip() {
        std::shared_ptr<Block> first, last;
        while (std::isalpha(static_cast<unsigned char>(Next())) || Next() == '/') {
            auto block = ReadBlock();
            if (last)
                Attach(*block, *last, BlockModelFactory::FlowOutSnapPointName);
            else
                first = block;
            last = std::move(block);
        }
        return first;
    }

    std::shared_ptr<Block> ReadBlock() {
        auto block = BlockModelFactory::CreateBlock(ReadName());
        auto instruction = dynamic_cast<InstructionBlock*>(block.get());
        // The round brackets must be read before the square ones: `ReadCases` may add lanes, which
        // the square brackets then fill.
        if (Take('(')) {
            std::size_t index = 0;
            do
                ReadInput(*block, index++);
            while (Take(','));
            if (Take('|'))
                ReadCases(*instruction);
            Expect(')');
        }
        if (instruction && Take('[')) {
            std::size_t lane = 0;
            do {
                if (auto first = ReadStrip())
                    Attach(*first, *block, BlockModelFactory::GetInnerStartSnapPointName(lane));
                // An empty lane counts too: in Both[ | Say(1)], Say(1) goes into lane 1 and lane 0
                // stays empty.
                ++lane;
            } while (Take('|'));
            Expect(']');
        }
        return block;
    }

    void ReadInput(Block& block, std::size_t index) {
        if (Next() == ',' || Next() == ')' || Next() == '|')
            return;
        if (auto literal = ReadLiteral())
            block.Parameters().at(index)->DefaultValueProvider->SetValue(*literal);
        else
            Attach(*ReadBlock(), block, BlockModelFactory::GetParameterSnapPointName(index));
    }

    void ReadCases(InstructionBlock& block) {
        auto& cases = block.AuxiliaryParameters;
        std::size_t index = 0;
        do {
            // The block must already have one case, because added cases reuse its definition. Each
            // added case also gets a lane. If there is one case at first, "1, 2" fills it with 1
            // and adds another for 2.
            if (index == cases.size()) {
                cases.push_back(
                    std::make_unique<Parameter>(cases[0]->ParameterDefinition, block, static_cast<int>(index)));
                block.AddInner();
            }
            cases[index++]->DefaultValueProvider->SetValue(ReadLiteral().value());
        } while (Take(','));
    }

    std::optional<Value> ReadLiteral() {
        if (Take('\'')) {
            auto end = rest.find('\'');
            std::string text(rest.substr(0, end));
            rest.remove_prefix(end + 1);
            return text;
        }
        // This must come before the test for letters below, which would take `true` for the name
        // of a block.
        for (bool truth : {true, false}) {
            std::string_view word = truth ? "true" : "false";
            if (rest.starts_with(word)) {
                rest.remove_prefix(word.size());
                return truth;
            }
        }
        // No value tells `ReadInput` that a reporter follows. Nothing of its name has been
        // consumed, so `ReadBlock` can read it whole.
        if (std::isalpha(static_cast<unsigned char>(Next())) || Next() == '/')
            return std::nullopt;
        float number = 0;
        auto end = std::from_chars(rest.data(), rest.data() + rest.size(), number).ptr;
        if (end == rest.data())
            throw std::invalid_argument("No input: " + std::string(rest));
        rest.remove_prefix(static_cast<std::size_t>(end - rest.data()));
        return number;
    }

    // Points into the caller's text, which must live until `Read` returns. Names and texts are
    // copied out of it.
    std::string_view rest;
};

} // namespace Programming
