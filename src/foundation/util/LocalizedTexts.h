#pragma once

#include <map>
#include <string>
#include <string_view>

namespace Common {

class ILocalizedTextProvider {
public:
    virtual ~ILocalizedTextProvider() = default;
    // In the user's language, by a key such as "kinetra/Connect".
    virtual std::string GetText(std::string_view key) const = 0;
};

// For those that are made without one.
class ILocalizable {
public:
    virtual void SetLocalizedTextProvider(const ILocalizedTextProvider& localizedTextProvider) = 0;

protected:
    ~ILocalizable() = default;
};

// The packaged texts: one table for each language, and English for what a table lacks.
class PackagedTexts final : public ILocalizedTextProvider {
public:
    explicit PackagedTexts(std::string_view language);
    // A key without a text reads as itself.
    std::string GetText(std::string_view key) const override;

private:
    std::map<std::string, std::string, std::less<>> texts;
};

} // namespace Common
