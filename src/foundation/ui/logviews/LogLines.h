#pragma once

#include "engine/ui/Template.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/controls/Toggle.h"
#include "foundation/logging/Log.h"

#include <deque>
#include <mutex>

// What the two logs on the screen share.
namespace Logger {

// A copy of a `LogMessage`, which ends with the call that brings it.
struct LogRecord {
    LogLevel Level;
    std::string Text, ClassName;
    Engine::LocalTime TimeStamp;
};

// Keeps the latest records until a view has time for them. So any thread may log, and so may the view itself.
class LogQueue {
public:
    static constexpr std::size_t Limit = 200;

    void Put(const LogMessage& message);
    std::deque<LogRecord> Take();
    bool Has(LogLevel level) const;

private:
    mutable std::mutex lock;
    std::deque<LogRecord> records;
};

namespace Look {
inline constexpr Engine::Color panel{0.086f, 0.106f, 0.149f}, surface{0.149f, 0.180f, 0.243f},
    line{0.114f, 0.137f, 0.188f}, accent{0.204f, 0.404f, 0.773f}, white{}, muted{0.604f, 0.647f, 0.729f};
inline constexpr float touch = 44;
} // namespace Look

// Keeps the units of its canvas at the size that a finger expects, on small and on large screens.
class FingerUnits : public Engine::Component {
public:
    void Enabled() override;

private:
    void Fit();

    Engine::Connection screenChanges;
};

// One record: a small line about where it comes from, and its text.
struct LogMessageView : Engine::Component {
    Engine::Ref<Engine::Image> background, edge;
    Engine::Ref<Engine::Text> heading, text;

    void SetContent(std::string newHeading, std::string newText, Engine::Color color);
    void Flash();
};
Engine::Node LogMessageTemplate(LogMessageView& view);

// Something to press, with its name on it.
template <class... Parts>
Engine::Node ChipNode(std::string label, Parts&&... parts) {
    using namespace Engine;
    return {
        label,
        Image({.sprite = "ui/rounded.svg", .color = Look::surface}),
        Row({.padding = {14, 0, 14, 0}, .align = Place::Center}),
        LayoutElement({.minimumHeight = Look::touch}),
        std::forward<Parts>(parts)...,
        Node{"Label", Text(label, {.size = 14, .bold = true}, Look::white)},
    };
}
Engine::Node ToggleNode(std::string label, Engine::Ref<Engine::Toggle>& toggle);
// Texts from top to bottom, to be scrolled.
Engine::Node ListNode(Engine::Ref<Engine::ScrollView>& list);

} // namespace Logger
