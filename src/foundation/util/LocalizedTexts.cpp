#include "LocalizedTexts.h"

#include "engine/services/Storage.h"
#include "foundation/logging/Log.h"

#include <nlohmann/json.hpp>

namespace Common {

static Logger::ILog& log = Logger::LogManager::GetLogger("Common.PackagedTexts");

PackagedTexts::PackagedTexts(std::string_view language) {
    for (std::string_view table : {language, std::string_view("en")})
        if (auto content = Engine::ReadAsset("Texts/" + std::string(table) + ".json")) {
            auto read = nlohmann::json::parse(*content);
            for (auto& [key, text] : read.items())
                texts.try_emplace(key, text);
        }
}

std::string PackagedTexts::GetText(std::string_view key) const {
    auto found = texts.find(key);
    if (found != texts.end())
        return found->second;
    log.Warn("There is no text for \"", key, "\"");
    return std::string(key);
}

} // namespace Common
