#include "Preferences.h"

#include "Storage.h"
#include "engine/core/Guard.h"
#include "engine/core/Numbers.h"

#include <sstream>
#include <unistd.h>

namespace Engine {

namespace {

Preferences* current = nullptr;

// Writes tabs and line breaks as `\t` and `\n`, because the file has one line for each key, and a tab between the key
// and its value.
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

std::string ReadOrKeepAside(const std::filesystem::path& file) {
    try {
        return file.empty() ? "" : ReadFileIfThere(file).value_or("");
    } catch (const std::filesystem::filesystem_error& error) {
        auto aside = file;
        aside += "." + std::to_string(getpid()) + ".unreadable";
        std::error_code failure;
        std::filesystem::rename(file, aside, failure);
        Report(MessageKind::Error, std::string("The preferences begin anew: ") + error.what());
        return {};
    }
}

} // namespace

Preferences::Preferences(std::filesystem::path newFile) : file(std::move(newFile)) {
    std::istringstream lines(ReadOrKeepAside(file));
    for (std::string line; std::getline(lines, line);)
        if (auto tab = line.find('\t'); tab != line.npos)
            values[Unescaped(std::string_view(line).substr(0, tab))] =
                Unescaped(std::string_view(line).substr(tab + 1));
}

Preferences::~Preferences() {
    Guard("the last saving of the preferences", [this] { FlushAndWait(); });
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
    if (isClosed)
        return;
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

void Preferences::ClearForGood() {
    RemoveAll();
    FlushAndWait();
    isClosed = true;
}

void Preferences::Flush() {
    // While the last save is still running, new changes wait for the next `Flush`.
    if (writing.valid() && writing.wait_for(std::chrono::seconds(0)) != std::future_status::ready)
        return;
    FinishWriting();
    if (!changed || file.empty())
        return;
    std::string lines;
    for (auto& [key, value] : values)
        lines += Escaped(key) + '\t' + Escaped(value) + '\n';
    writing = std::async(std::launch::async, [file = file, lines = std::move(lines)] {
        try {
            ReplaceFile(file, lines);
        } catch (...) {
            return std::current_exception();
        }
        return std::exception_ptr();
    });
    changed = false;
}

void Preferences::FlushAndWait() {
    FinishWriting();
    Flush();
    FinishWriting();
    ThrowFailure();
}

void Preferences::ThrowFailure() {
    if (auto error = std::exchange(failure, nullptr))
        std::rethrow_exception(error);
}

void Preferences::FinishWriting() {
    if (!writing.valid())
        return;
    failure = writing.get();
    changed = changed || failure;
}

Preferences& Preferences::Current() {
    static Preferences own;
    return current ? *current : own;
}

void Preferences::SetCurrent(Preferences* preferences) {
    current = preferences;
}

} // namespace Engine
