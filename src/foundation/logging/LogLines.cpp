/*
 * Buffers log messages for display and builds the user interface parts that show them. `LogQueue`
 * guards its records with a lock, so one thread can put messages while another takes them. The
 * node functions fill the references passed to them, and `LogMessageView` later uses these to
 * change its content.
 */
#include "LogLines.h"

#include "engine/services/Screen.h"
#include "engine/ui/controls/ScrollView.h"
#include "foundation/tweening/Durations.h"
#include "foundation/tweening/TweenerExtensions.h"

namespace Logger {

using namespace Engine;

void LogQueue::Put(const LogMessage& message) {
    std::lock_guard guard(lock);
    // When the queue is full, the oldest record makes room for the new one. The texts are copied,
    // because a `LogMessage` only refers to them.
    if (records.size() == Limit)
        records.pop_front();
    records.push_back({message.Level, std::string(message.Text), std::string(message.ClassName), message.TimeStamp});
}

std::deque<LogRecord> LogQueue::Take() {
    std::lock_guard guard(lock);
    // Leaves an empty queue behind, so the caller can work on the records without holding the
    // lock.
    return std::exchange(records, {});
}

// Looks for exactly this level; higher levels do not count.
bool LogQueue::Has(LogLevel level) const {
    std::lock_guard guard(lock);
    return std::ranges::find(records, level, &LogRecord::Level) != records.end();
}

void FitToFingers(Canvas& canvas) {
    // A screen with 320 dots per inch gets a factor of 2. Below 160 the factor stays 1, so nothing
    // shrinks.
    canvas.SetScaleFactor(std::max(1.0f, Screen::Current().dotsPerInch / 160));
}

void LogMessageView::SetContent(std::string newHeading, std::string newText, Color color) {
    heading->SetText(std::move(newHeading));
    text->SetText(std::move(newText));
    text->SetColor(color);
    edge->SetColor(color);
}

void LogMessageView::Flash() {
    using Tweens = Tweening::ConnectionCenter::TweenerExtensions;
    Tweens::TweenColor(background, Look::surface, Look::line, Tweening::Durations::COMPLEX_DETAILED);
}

Node LogMessageTemplate(LogMessageView& view) {
    return {
        "Line",
        Image({.sprite = "ui/rounded.svg", .color = Look::line}) >> view.background,
        Column({.spacing = 3, .padding = {18, 9, 14, 9}, .expandWidth = true}),
        Node{"Edge", Docked(Place::Left, 4, {6, 10, 0, 10}), LayoutElement({.ignored = true}), Image() >> view.edge},
        Node{"Heading", Text("", {.size = 12}, Look::muted) >> view.heading},
        Node{"Text", Text("", {.size = 16}) >> view.text},
    };
}

Node ToggleNode(std::string label, Ref<Toggle>& toggle) {
    Ref<Image> mark;
    Node node{
        label,
        Image({.sprite = "ui/rounded.svg", .color = Look::surface}),
        Row({.padding = {14, 0, 14, 0}, .align = Place::Center}),
        LayoutElement({.minimumHeight = Look::touch}),
        Toggle() >> toggle,
        Node{"On", Stretched(), LayoutElement({.ignored = true}),
             Image({.sprite = "ui/rounded.svg", .color = Look::accent}) >> mark},
        Node{"Label", Text(label, {.size = 14, .bold = true}, Look::white)},
    };
    // `mark` is filled while the node is built, so it can only be passed on afterwards.
    toggle->SetMark(mark.Get());
    return node;
}

Node ListNode(Ref<Object>& lines) {
    return {
        "List",
        LayoutElement({.minimumHeight = 0, .preferredHeight = 0, .flexibleHeight = 1}),
        Image({.color = Look::panel}),
        ClipRectangle(),
        ScrollView({.horizontal = false}),
        Node{"Lines", Docked(Place::Top, 0), Column({.spacing = 6, .expandWidth = true}),
             SizeFitter({.height = true})} >>
            lines,
    };
}

} // namespace Logger
