#pragma once

#include "engine/ui/Template.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/controls/Toggle.h"
#include "foundation/logging/Log.h"

#include <deque>
#include <mutex>

// Records and controls that the two on-screen logs, `InAppLogAppender` and `RuntimeLogView`, have in common.
namespace Logger {

// A copy of a `LogMessage`. The message itself is only valid during the call that passes it.
struct LogRecord {
    LogLevel Level;
    std::string Text, ClassName;
    Engine::LocalTime TimeStamp;
};

// Keeps the latest records until a view takes and displays them. Any thread can add records at any time. Even the view
// can log messages while it displays records.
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

// Scales its canvas with the pixel density of the screen, so that controls are always large enough for fingers.
class FingerUnits : public Engine::Component {
public:
    void Enabled() override;

private:
    void Fit();

    Engine::Connection screenChanges;
};

// Shows one record: a small heading with its source, and its text.
struct LogMessageView : Engine::Component {
    Engine::Ref<Engine::Image> background, edge;
    Engine::Ref<Engine::Text> heading, text;

    void SetContent(std::string newHeading, std::string newText, Engine::Color color);
    void Flash();
};
Engine::Node LogMessageTemplate(LogMessageView& view);

// A box with round corners and a label. `parts` turn the box into a control, for example a `Button`.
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
Engine::Node ListNode(Engine::Ref<Engine::ScrollView>& list);

} // namespace Logger
