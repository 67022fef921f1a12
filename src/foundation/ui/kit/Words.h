#pragma once

#include "Pieces.h"

// Texts in the user's language. A template contains the key of a text, such as "kinetra/Ok", and the text changes with
// the language. If code sets another text later, that text does not change with the language.
namespace Common::Kit {

// Returns the text of a key in the user's language. Any other text is returned unchanged.
std::string TextOf(const std::string& key);
// Converts a text to capitals by the rules of the language of the texts. For example, a Turkish "i" keeps its dot.
std::string Capitals(std::string_view text);

// Creates a text: `Words("kinetra/Connect", Title())`. Use `>>` to store a reference to it in a field.
Engine::Built<Engine::Text> Words(const std::string& key, const Engine::TextStyle& style, Engine::Color color = Ink);
// Creates an empty text that is set later, and stores a reference to it.
Engine::Node Words(Engine::Ref<Engine::Text>& text, const Engine::TextStyle& style, Engine::Color color = Ink);

} // namespace Common::Kit
