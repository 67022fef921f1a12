#pragma once

#include "Pieces.h"

// Words that follow the user's language by themselves. Templates name them by a key such as "kinetra/Ok"; what is set
// later stands as it is.
namespace Common::Kit {

// What is no such key stands as it is, too.
std::string TextOf(const std::string& key);
// By the rules of the language that the texts are in: only a Turkish "i" keeps its dot.
std::string Capitals(std::string_view text);

// `Words("kinetra/Connect", Title())`; `>>` puts the text into a field.
Engine::Built<Engine::Text> Words(const std::string& key, const Engine::TextStyle& style, Engine::Color color = Ink);
// Those that are set later.
Engine::Node Words(Engine::Ref<Engine::Text>& text, const Engine::TextStyle& style, Engine::Color color = Ink);

} // namespace Common::Kit
