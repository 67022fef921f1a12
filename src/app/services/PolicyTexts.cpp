/*
 * Looks up the title and body of a policy by a key made from its enum name, and cuts the body into
 * parts after each closing bold tag.
 */
#include "PolicyTexts.h"

#include "engine/core/EnumText.h"
#include "engine/core/Text.h"

namespace Kinetra {

namespace {

std::string KeyOf(Policy policy, std::string_view part) {
    // `None` and values outside the enum throw here, before a key is made from them.
    if (policy != Policy::Cookie && policy != Policy::Privacy && policy != Policy::TermsOfUse)
        throw std::invalid_argument("Unsupported policy type: " + std::string(Engine::EnumName(policy)));
    return "legal/" + std::string(Engine::EnumName(policy)) + std::string(part);
}

} // namespace

std::string PolicyTexts::GetTitleFor(Policy policy) const {
    return texts.GetText(KeyOf(policy, "Title"));
}

std::vector<std::string> PolicyTexts::GetBodyFor(Policy policy) const {
    constexpr std::string_view HeadingEnd = "</b>", SizeEnd = "</size>";
    std::string body = texts.GetText(KeyOf(policy, "Body"));
    // Searches again from the same place, because erasing moves the following text there.
    for (auto at = body.find(SizeEnd); at != body.npos; at = body.find(SizeEnd, at))
        body.erase(at, SizeEnd.size());

    std::vector<std::string> paragraphs;
    for (std::size_t begin = 0; begin < body.size();) {
        // If no further tag follows, `find` returns `npos`, which `std::min` turns into the end of
        // the body.
        auto end = std::min(body.find(HeadingEnd, begin), body.size());
        if (end > begin) {
            std::string_view piece = std::string_view(body).substr(begin, end - begin);
            piece.remove_prefix(std::min(piece.find_first_not_of(" \t\r\n"), piece.size()));
            // The piece stops before the tag, so the tag is put back. Only the first part gets a
            // line break in front.
            paragraphs.push_back((paragraphs.empty() ? "\n" : "") + std::string(piece) + std::string(HeadingEnd));
        }
        begin = end + HeadingEnd.size();
    }
    return paragraphs;
}

} // namespace Kinetra
