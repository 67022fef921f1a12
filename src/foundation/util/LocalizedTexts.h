#pragma once

#include "engine/core/Event.h"

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Common {

class ILocalizedTextProvider {
public:
    virtual ~ILocalizedTextProvider() = default;

    // In the user's language, by a key such as "kinetra/Connect"; none where no language has it.
    virtual std::optional<std::string> FindText(std::string_view key) const = 0;
    // The same for what is shown anyway: a key without a text reads as itself.
    std::string GetText(std::string_view key) const;
    // What most of the texts are written in: de-DE.
    virtual std::string Culture() const { return "en-US"; }

    // Whoever shows texts reads them anew.
    mutable Engine::Event<> LanguageChanged;

    // For what is made without one. As long as there is none, every key reads as itself.
    static const ILocalizedTextProvider& Current();
    static void SetCurrent(const ILocalizedTextProvider* provider);
};

// For those that are made without one.
class ILocalizable {
public:
    virtual void SetLocalizedTextProvider(const ILocalizedTextProvider& localizedTextProvider) = 0;

protected:
    ~ILocalizable() = default;
};

struct Language {
    std::string culture; // de-DE
    std::string name;    // in itself: Deutsch
};

// The packaged texts: one table for each language, and English for what a table lacks. They begin in the language that
// was chosen last, the first time in the device's.
class PackagedTexts final : public ILocalizedTextProvider {
public:
    PackagedTexts();

    std::optional<std::string> FindText(std::string_view key) const override;
    std::string Culture() const override { return CurrentLanguage().culture; }

    const std::vector<Language>& Languages() const { return languages; }
    const Language& CurrentLanguage() const { return languages[current]; }
    // Also finds the language of another region. One that is unknown changes nothing.
    void SetLanguage(std::string_view culture);

private:
    using Table = std::map<std::string, std::string, std::less<>>;

    std::optional<std::size_t> Find(std::string_view culture) const;

    std::vector<Language> languages;
    std::vector<Table> tables; // in the order of the languages
    std::size_t current = 0, english = 0;
};

} // namespace Common
