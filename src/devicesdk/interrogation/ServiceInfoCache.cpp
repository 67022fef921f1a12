#include "ServiceInfoCache.h"

#include "engine/core/Numbers.h"
#include "engine/services/Storage.h"
#include "foundation/logging/Log.h"
#include "foundation/util/Base64.h"

#include <algorithm>
#include <utility>

namespace Voxa {

static Logger::ILog& log = Logger::LogManager::GetLogger("Voxa.ServiceInfoCache");

namespace {

constexpr std::string_view StringKeys[]{"NAME", "SYMBOL", "ALLOWED_COMBINATIONS"};
constexpr std::string_view FloatKeys[]{"MIN_RAW", "MAX_RAW", "MIN_PCT", "MAX_PCT", "MIN_SI", "MAX_SI"};

// Calls `use(key, field)` for each value of a response. `key` is the name of the value in the cache file, and `field`
// is the member of the response that contains it. The order is that of the lines in the file.
void Values(auto& answer, auto use) {
    using Answer = std::remove_cvref_t<decltype(answer)>;
    if constexpr (std::same_as<Answer, MessagePortInformationModeInfo>) {
        use("CAPABILITIES", answer.capabilities);
        use("MODE_COUNT", answer.modeCount);
        use("INPUT_MODES", answer.inputModes);
        use("OUTPUT_MODES", answer.outputModes);
    } else if constexpr (std::same_as<Answer, MessagePortInformationAllowedCombinations>) {
        use("ALLOWED_COMBINATIONS", answer.allowedCombinations);
    } else if constexpr (std::same_as<Answer, MessagePortModeInformationName>) {
        use("NAME", answer.name);
    } else if constexpr (std::same_as<Answer, MessagePortModeInformationRaw>) {
        use("MIN_RAW", answer.minRaw);
        use("MAX_RAW", answer.maxRaw);
    } else if constexpr (std::same_as<Answer, MessagePortModeInformationPct>) {
        use("MIN_PCT", answer.minPct);
        use("MAX_PCT", answer.maxPct);
    } else if constexpr (std::same_as<Answer, MessagePortModeInformationSI>) {
        use("MIN_SI", answer.minSI);
        use("MAX_SI", answer.maxSI);
    } else if constexpr (std::same_as<Answer, MessagePortModeInformationSymbol>) {
        use("SYMBOL", answer.symbol);
    } else if constexpr (std::same_as<Answer, MessagePortModeInformationMapping>) {
        use("MAPPING_INPUT", answer.mappingInput);
        use("MAPPING_OUTPUT", answer.mappingOutput);
    } else if constexpr (std::same_as<Answer, MessagePortModeInformationValueFormat>) {
        use("VALUE_FORMAT_COUNT", answer.valueFormatCount);
        use("VALUE_FORMAT_DECIMALS", answer.valueFormatDecimals);
        use("VALUE_FORMAT_FIGURES", answer.valueFormatFigures);
        use("VALUE_FORMAT_TYPE", answer.valueFormatType);
    }
}

// Returns whether the text has no line breaks. Other texts are not stored, because each value takes one line of the
// file.
bool IsLine(std::string_view text) {
    return text.find_first_of("\n\r") == std::string_view::npos;
}

template <class Dictionary, class Value>
void Set(Dictionary& dictionary, std::string_view key, Value value) {
    auto found = std::ranges::find(dictionary, key, [](auto& entry) { return std::string_view(entry.first); });
    if (found == dictionary.end())
        dictionary.emplace_back(std::string(key), std::move(value));
    else
        found->second = std::move(value);
}

template <class Dictionary, class Field>
void Store(Dictionary& dictionary, std::string_view key, const Field& field) {
    if constexpr (std::same_as<Field, Bytes>) {
        std::string text;
        Common::AppendBase64(text, field);
        Set(dictionary, key, std::move(text));
    } else if constexpr (std::same_as<Field, std::string>) {
        if (IsLine(field))
            Set(dictionary, key, field);
    } else if constexpr (std::same_as<Field, float>) {
        Set(dictionary, key, field);
    } else {
        Set(dictionary, key, static_cast<int>(field));
    }
}

// Copies a cached value to `field`. Returns false if the value is missing or does not fit.
template <class Dictionary, class Field>
bool Load(const Dictionary& dictionary, std::string_view key, Field& field) {
    auto found = std::ranges::find(dictionary, key, [](auto& entry) { return std::string_view(entry.first); });
    if (found == dictionary.end())
        return false;
    if constexpr (std::same_as<Field, Bytes>) {
        auto text = std::get_if<std::string>(&found->second);
        std::string bytes(text ? text->size() : 0, '\0');
        auto size = text ? Common::DecodeBase64(*text, bytes.data()) : std::nullopt;
        if (size)
            field = std::span(reinterpret_cast<const std::uint8_t*>(bytes.data()), *size);
        return size.has_value();
    } else if constexpr (std::same_as<Field, std::string> || std::same_as<Field, float>) {
        auto value = std::get_if<Field>(&found->second);
        if (value)
            field = *value;
        return value;
    } else {
        auto value = std::get_if<int>(&found->second);
        if (value)
            field = static_cast<Field>(*value);
        return value && static_cast<int>(field) == *value; // false for a value that is too large, from a damaged file
    }
}

template <class Answer>
std::optional<VoxaMessage> Find(const auto& dictionary, const auto& request) {
    Answer answer;
    bool complete = true;
    Values(answer, [&](std::string_view key, auto& field) { complete = complete && Load(dictionary, key, field); });
    if (!complete)
        return std::nullopt;
    answer.hubID = request.hubID;
    answer.portID = request.portID;
    if constexpr (requires { answer.mode = request.mode; })
        answer.mode = request.mode;
    return answer;
}

std::filesystem::path CacheDir() {
    return Engine::Storage::Current().cache / "VoxaDeviceSDK" / "Services";
}

} // namespace

ServiceInfoCache::ServiceInfoCache(IOType type, const VoxaRevision& hardwareRevision,
                                   const VoxaRevision& firmwareRevision)
    : identifier(std::to_string(static_cast<int>(type)) + "-" + firmwareRevision.RevisionString() + "-" +
                 hardwareRevision.RevisionString()),
      filePath(CacheDir() / identifier) {
    try {
        if (auto text = Engine::ReadFileIfThere(filePath))
            PopulateFromFileData(*text);
    } catch (const std::filesystem::filesystem_error& error) {
        log.Error("Reading cache file ", filePath.string(), " failed: ", error.what());
    }
}

void ServiceInfoCache::PopulateFromFileData(std::string_view text) {
    while (!text.empty()) {
        auto line = text.substr(0, text.find_first_of("\n\r"));
        text.remove_prefix(std::min(line.size() + 1, text.size()));
        try {
            PopulateFromLine(line);
        } catch (const std::exception& error) {
            log.Warn("Skipping line: ", line, ": ", error.what());
        }
    }
    log.Info("Read cache for service ", identifier, ": sizes=", serviceData.size(), ",", portModeData.size());
}

void ServiceInfoCache::PopulateFromLine(std::string_view line) {
    auto colon = line.find(':');
    if (colon == std::string_view::npos)
        return;
    auto key = line.substr(0, colon), value = line.substr(colon + 1);
    auto require = [](std::string_view text, auto number) {
        if (!number)
            throw std::invalid_argument("Not a number: " + std::string(text));
        return *number;
    };
    auto integer = [&](std::string_view text) {
        auto number = require(text, Engine::ParseInteger(text));
        if (!std::in_range<int>(number))
            throw std::out_of_range("Too large: " + std::string(text));
        return static_cast<int>(number);
    };
    auto dictionary = &serviceData;
    if (auto slash = key.find('/'); slash != std::string_view::npos) {
        dictionary = &portModeData[integer(key.substr(0, slash))];
        key.remove_prefix(slash + 1);
    }
    if (std::ranges::count(StringKeys, key))
        Set(*dictionary, key, std::string(value));
    else if (std::ranges::count(FloatKeys, key))
        Set(*dictionary, key, static_cast<float>(require(value, Engine::ParseNumber(value))));
    else
        Set(*dictionary, key, integer(value));
}

std::optional<VoxaMessage> ServiceInfoCache::LookupInfo(const MessagePortInformationRequest& request) const {
    switch (request.information) {
    case PortInformationType::MODE_INFO:
        return Find<MessagePortInformationModeInfo>(serviceData, request);
    case PortInformationType::ALLOWED_MODE_COMBINATIONS:
        return Find<MessagePortInformationAllowedCombinations>(serviceData, request);
    default:
        return std::nullopt;
    }
}

std::optional<VoxaMessage> ServiceInfoCache::LookupInfo(const MessagePortModeInformationRequest& request) const {
    auto found = portModeData.find(request.mode);
    if (found == portModeData.end())
        return std::nullopt;
    auto& mode = found->second;
    switch (request.information) {
    case PortModeInformationType::NAME:
        return Find<MessagePortModeInformationName>(mode, request);
    case PortModeInformationType::RAW:
        return Find<MessagePortModeInformationRaw>(mode, request);
    case PortModeInformationType::PCT:
        return Find<MessagePortModeInformationPct>(mode, request);
    case PortModeInformationType::SI:
        return Find<MessagePortModeInformationSI>(mode, request);
    case PortModeInformationType::SYMBOL:
        return Find<MessagePortModeInformationSymbol>(mode, request);
    case PortModeInformationType::MAPPING:
        return Find<MessagePortModeInformationMapping>(mode, request);
    case PortModeInformationType::VALUE_FORMAT:
        return Find<MessagePortModeInformationValueFormat>(mode, request);
    }
    return std::nullopt;
}

void ServiceInfoCache::PopulateWith(const VoxaMessage& answer) {
    contentChanged = true;
    std::visit(
        [&](const auto& own) {
            auto dictionary = &serviceData;
            if constexpr (requires { own.mode; })
                dictionary = &portModeData[own.mode];
            Values(own, [&](std::string_view key, const auto& field) { Store(*dictionary, key, field); });
        },
        answer);
}

std::string ServiceInfoCache::ToFileData() const {
    std::string text;
    auto append = [&](const std::string& prefix, const ValueDictionary& dictionary) {
        for (auto& [key, value] : dictionary) {
            text.append(prefix).append(key).append(":");
            Visit(
                value, [&](const std::string& content) { text += content; },
                [&](int content) { text += std::to_string(content); },
                [&](float content) { text += Engine::ShortestText(content); });
            text += '\n';
        }
    };
    append("", serviceData);
    for (auto& [mode, dictionary] : portModeData)
        append(std::to_string(mode) + "/", dictionary);
    return text;
}

void ServiceInfoCache::CompletedPopulating() {
    if (!contentChanged)
        return;
    log.Debug("Writing cache file ", filePath.string());
    try {
        std::filesystem::create_directories(filePath.parent_path());
        Engine::ReplaceFile(filePath, ToFileData());
    } catch (const std::filesystem::filesystem_error& error) {
        log.Error("Writing cache file ", filePath.string(), " failed: ", error.what());
    }
}

void ServiceInfoCache::ClearCache() {
    auto folder = CacheDir();
    log.Info("Clearing cache directory ", folder.string(), " ...");
    std::error_code error;
    std::filesystem::remove_all(folder, error);
    if (error)
        log.Error("Error when clearing cache: ", error.message());
}

} // namespace Voxa
