/*
 * Finds the first sound bank with the block's name as a folder in its path, and turns the keys of
 * its sounds into numbers.
 */
#include "SoundBanks.h"

#include "engine/draw/Assets.h"
#include "engine/services/Storage.h"

#include <nlohmann/json.hpp>

namespace Kinetra {

std::vector<int> SoundBanks::SoundsOfBlock(const std::string& blockName) {
    std::vector<int> numbers;
    // A sound bank has the same name as the library block that plays it.
    auto name = blockName.substr(blockName.rfind('/') + 1);
    for (auto& path : Engine::AssetsWithLabel("Soundbank")) {
        if (path.find("/" + name + "/") == path.npos)
            continue;
        // The ordered type keeps the order of the file, which decides which key comes first.
        auto bank = nlohmann::ordered_json::parse(Engine::ReadAsset(path).value_or("{}"));
        auto sounds = bank.value("Sounds", nlohmann::ordered_json::object());
        for (auto& [key, sound] : sounds.items())
            numbers.push_back(std::stoi(key));
        // Keys 40, 41 and 43 become 1, 2 and 4. `first` is a copy, because the loop changes the
        // first element, too.
        for (int first = numbers.empty() ? 0 : numbers.front(); auto& number : numbers)
            number += 1 - first;
        break;
    }
    return numbers;
}

} // namespace Kinetra
