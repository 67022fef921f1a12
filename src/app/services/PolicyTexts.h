#pragma once

#include "foundation/util/LocalizedTexts.h"

namespace Kinetra {

enum class Policy { None, Cookie, Privacy, TermsOfUse };

// A legal text with its header, for example the privacy policy.
struct LegalContent {
    std::string Header;
    std::vector<std::string> PolicyBody; // paragraphs of rich text, without space between them
    std::vector<LegalContent> SubSections;
};

// The policies in the user's language.
class PolicyTexts {
public:
    explicit PolicyTexts(const Common::ILocalizedTextProvider& newTexts) : texts(newTexts) {}

    std::string GetTitleFor(Policy policy) const;
    // Returns the text in parts, which the screens show below each other. A part usually ends with a heading, and the
    // next part begins with the text that belongs to this heading.
    std::vector<std::string> GetBodyFor(Policy policy) const;
    LegalContent GetContentFor(Policy policy) const { return {GetTitleFor(policy), GetBodyFor(policy), {}}; }

private:
    const Common::ILocalizedTextProvider& texts;
};

} // namespace Kinetra
