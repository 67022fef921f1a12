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

    // Returns the text of a key, such as "kinetra/Connect", in the user's language. Returns an empty value if there is
    // no text for it.
    virtual std::optional<std::string> FindText(std::string_view key) const = 0;
    // Like `FindText`, but returns the key itself if there is no text.
    std::string GetText(std::string_view key) const;
    // Returns the language and region of the texts, such as "de-DE". Texts that are missing in this language are in
    // English.
    virtual std::string Culture() const { return "en-US"; }

    // Raised after the language has changed. Subscribers must replace the texts that they show.
    mutable Engine::Event<> LanguageChanged;

    // Returns the texts for code that has no provider of its own. Until `SetCurrent` is called, `GetText` returns each
    // key itself.
    static const ILocalizedTextProvider& Current();
    static void SetCurrent(const ILocalizedTextProvider* provider);
};

// A class that shows texts in the user's language. It receives the provider of these texts after its construction.
class ILocalizable {
public:
    virtual void SetLocalizedTextProvider(const ILocalizedTextProvider& localizedTextProvider) = 0;

protected:
    ~ILocalizable() = default;
};

struct Language {
    std::string culture; // such as "de-DE"
    std::string name;    // in the language itself, such as "Deutsch"
};

// The packaged texts, with one table for each language. Texts that are missing in a table are shown in English. The
// initial language is the one that was last chosen. At the first start, it is the language of the device, or English if
// there is no table for it.
class PackagedTexts final : public ILocalizedTextProvider {
public:
    PackagedTexts();

    std::optional<std::string> FindText(std::string_view key) const override;
    std::string Culture() const override { return CurrentLanguage().culture; }

    const std::vector<Language>& Languages() const { return languages; }
    const Language& CurrentLanguage() const { return languages[current]; }
    // Switches to another language. If there are no texts for the region, such as "de-AT", uses the same language of
    // another region, such as "de-DE". An unknown language changes nothing.
    void SetLanguage(std::string_view culture);

private:
    using Table = std::map<std::string, std::string, std::less<>>;

    std::optional<std::size_t> Find(std::string_view culture) const;

    std::vector<Language> languages;
    std::vector<Table> tables; // one for each of the `languages`, in the same order
    std::size_t current = 0, english = 0;
};

} // namespace Common
