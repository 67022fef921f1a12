/*
 * Loads one table for each language from the package and looks up texts in the current language
 * first, then in English. `GetText` falls back to the key if both fail. The chosen language is
 * kept in the preferences for the next start. Code without a provider of its own uses the one from
 * `SetCurrent`, or `none`, which has no texts.
 */
#include "LocalizedTexts.h"

#include "engine/services/Culture.h"
#include "engine/services/Preferences.h"
#include "engine/services/Storage.h"
#include "foundation/logging/LogFactory.h"

#include <nlohmann/json.hpp>

namespace Common {

static Logging::ILog& log = Logging::LogFactory::Create("Common.PackagedTexts");

namespace {

constexpr std::string_view ChosenLanguage = "Language", Extension = ".json";

struct NoTexts final : ILocalizedTextProvider {
    std::optional<std::string> FindText(std::string_view) const override { return std::nullopt; }
};
const NoTexts none;
const ILocalizedTextProvider* currentProvider = &none;

} // namespace

std::string ILocalizedTextProvider::GetText(std::string_view key) const {
    if (auto text = FindText(key))
        return *std::move(text);
    // `none` never has a text, so a warning for each key would be useless.
    if (this != &none)
        log.Warn("There is no text for \"", key, "\"");
    return std::string(key);
}

const ILocalizedTextProvider& ILocalizedTextProvider::Current() {
    return *currentProvider;
}

// Only the pointer is kept, so the provider must exist until another one is set. Null restores
// `none`.
void ILocalizedTextProvider::SetCurrent(const ILocalizedTextProvider* provider) {
    currentProvider = provider ? provider : &none;
}

PackagedTexts::PackagedTexts() {
    auto& package = Engine::Storage::Current().package;
    for (auto& file : package ? package->List("Texts") : std::vector<std::string>())
        if (auto content = file.ends_with(Extension) ? package->Read("Texts/" + file) : std::nullopt) {
            try {
                auto table = nlohmann::json::parse(*content).get<Table>();
                // Damaged JSON throws before this line, so neither list grows and their indexes
                // still match. The name is taken from the table before the table is moved away.
                languages.push_back({file.substr(0, file.size() - Extension.size()), table["Name"]});
                tables.push_back(std::move(table));
            } catch (const nlohmann::json::exception& error) {
                log.Error("Texts/", file, " is left out: ", error.what());
            }
        }
    // `CurrentLanguage` and `FindText` use `current` as an index without a check, so there must be
    // at least one language.
    if (languages.empty()) {
        log.Error("There are no texts");
        languages.push_back({"en-US", "English"});
        tables.emplace_back();
    }
    // Set before `SetLanguage`, which keeps `current` if the language is unknown. Without an
    // English table, the first one takes its place.
    current = english = Find("en").value_or(0);
    auto& device = Engine::Culture::Current().name;
    log.Info("The device's language is ", device);
    auto& preferences = Engine::Preferences::Current();
    SetLanguage(preferences.GetText(ChosenLanguage, device));
    preferences.SetText(ChosenLanguage, CurrentLanguage().culture);
}

std::optional<std::string> PackagedTexts::FindText(std::string_view key) const {
    // An empty text counts as missing, so the English one is used.
    for (auto table : {current, english})
        if (auto found = tables[table].find(key); found != tables[table].end() && !found->second.empty())
            return found->second;
    return std::nullopt;
}

// Compares the full name with all languages before the part ahead of the hyphen. "de-AT" therefore
// prefers "de-AT", but finds "de-DE" if that is the only German table.
std::optional<std::size_t> PackagedTexts::Find(std::string_view culture) const {
    for (auto wanted : {culture, culture.substr(0, culture.find('-'))})
        for (std::size_t i = 0; i < languages.size(); ++i)
            if (std::string_view name = languages[i].culture;
                name == wanted || name.substr(0, name.find('-')) == wanted)
                return i;
    return std::nullopt;
}

void PackagedTexts::SetLanguage(std::string_view culture) {
    auto found = Find(culture);
    if (!found || *found == current)
        return;
    current = *found;
    Engine::Preferences::Current().SetText(ChosenLanguage, CurrentLanguage().culture);
    LanguageChanged();
}

} // namespace Common
