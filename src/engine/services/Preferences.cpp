#include "Preferences.h"

#include "Storage.h"
#include "engine/core/Numbers.h"

#include <sstream>

namespace Engine {

namespace {

Preferences* current = nullptr;

// One line for each key, with a tab before its value.
std::string Escaped(const std::string& text) {
    std::string result;
    for (char c : text)
        if (c == '\\' || c == '\n' || c == '\t')
            result += {'\\', c == '\n' ? 'n' : c == '\t' ? 't' : c};
        else
            result += c;
    return result;
}

std::string Unescaped(std::string_view text) {
    std::string result;
    for (std::size_t i = 0; i < text.size(); ++i)
        if (text[i] == '\\' && i + 1 < text.size())
            result += text[++i] == 'n' ? '\n' : text[i] == 't' ? '\t' : text[i];
        else
            result += text[i];
    return result;
}

} // namespace

Preferences::Preferences(std::filesystem::path newFile) : file(std::move(newFile)) {
    std::istringstream lines(file.empty() ? std::string() : ReadFileIfThere(file).value_or(""));
    for (std::string line; std::getline(lines, line);)
        if (auto tab = line.find('\t'); tab != line.npos)
            values[Unescaped(std::string_view(line).substr(0, tab))] =
                Unescaped(std::string_view(line).substr(tab + 1));
}

std::string Preferences::GetText(std::string_view key, std::string_view otherwise) const {
    auto found = values.find(key);
    return found == values.end() ? std::string(otherwise) : found->second;
}

int Preferences::GetInteger(std::string_view key, int otherwise) const {
    auto found = values.find(key);
    auto number = found == values.end() ? std::nullopt : ParseInteger(found->second);
    return number ? Saturate(static_cast<double>(*number)) : otherwise;
}

void Preferences::SetText(std::string_view key, std::string_view value) {
    auto [place, isNew] = values.try_emplace(std::string(key));
    if (!isNew && place->second == value)
        return;
    place->second = value;
    changed = true;
}

void Preferences::Remove(std::string_view key) {
    if (auto found = values.find(key); found != values.end()) {
        values.erase(found);
        changed = true;
    }
}

void Preferences::RemoveAll() {
    changed = changed || !values.empty();
    values.clear();
}

void Preferences::Flush() {
    if (!changed || file.empty())
        return;
    std::string lines;
    for (auto& [key, value] : values)
        lines += Escaped(key) + '\t' + Escaped(value) + '\n';
    ReplaceFile(file, lines);
    changed = false;
}

Preferences& Preferences::Current() {
    static Preferences own;
    return current ? *current : own;
}

void Preferences::SetCurrent(Preferences* preferences) {
    current = preferences;
}

} // namespace Engine
