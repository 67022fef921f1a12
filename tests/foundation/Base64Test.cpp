/*
 * Encodes and decodes Base64 texts in memory, and checks that malformed input is refused as a
 * whole.
 */
#include "foundation/util/Base64.h"

#include <gtest/gtest.h>

using namespace Common;

namespace {

std::optional<std::string> Decoded(std::string_view text) {
    // Decoding yields at most three bytes for four characters, so a buffer as long as the text is
    // large enough.
    std::string out(text.size(), ' ');
    auto size = DecodeBase64(text, out.data());
    if (!size)
        return std::nullopt;
    return out.substr(0, *size);
}

TEST(Base64, GoesBothWaysForEveryLength) {
    for (std::string_view text : {"", "f", "fo", "foo", "foob", "h\xC3\xBC|\xFF\x00"}) {
        std::string encoded;
        AppendBase64(encoded, std::span(reinterpret_cast<const std::uint8_t*>(text.data()), text.size()));
        EXPECT_EQ(Decoded(encoded), text) << encoded;
    }
    // A fixed text, as a round trip alone would miss a mistake that both directions share.
    EXPECT_EQ(Decoded("Zm9vYg=="), "foob");
}

TEST(Base64, IsReadStrictly) {
    for (auto text :
         {"Zm9", "Zm9v\n", "Zm 9", "Zm9-", "Z===", "====", "Zg==Zg==", "Z=g=", "%AAA", "Zm9vY", "\xC3\xBC=="})
        EXPECT_EQ(Decoded(text), std::nullopt) << text;
}

} // namespace
