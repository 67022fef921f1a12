#include "LogLines.h"

#include "engine/services/Screen.h"
#include "foundation/ui/tweening/Durations.h"
#include "foundation/ui/tweening/TweenerExtensions.h"

namespace Logger {

using namespace Engine;

void LogQueue::Put(const LogMessage& message) {
    std::lock_guard guard(lock);
    if (records.size() == Limit)
        records.pop_front();
    records.push_back({message.Level, std::string(message.Text), std::string(message.ClassName), message.TimeStamp});
}

std::deque<LogRecord> LogQueue::Take() {
    std::lock_guard guard(lock);
    return std::exchange(records, {});
}

bool LogQueue::Has(LogLevel level) const {
    std::lock_guard guard(lock);
    return std::ranges::find(records, level, &LogRecord::Level) != records.end();
}

void FingerUnits::Enabled() {
    screenChanges = Screen::Current().Changed.Connect(this, [this] { Fit(); });
    Fit();
}

void FingerUnits::Fit() {
    GetObject().Get<Canvas>().SetScaleFactor(std::max(1.0f, Screen::Current().dotsPerInch / 160));
}

void LogMessageView::SetContent(std::string newHeading, std::string newText, Color color) {
    heading->SetText(std::move(newHeading));
    text->SetText(std::move(newText));
    text->SetColor(Tweening::Interpolate(color, Look::white, 0.5f)); // lighter, to be readable
    edge->SetColor(color);
}

void LogMessageView::Flash() {
    using Tweens = Tweening::ConnectionCenter::TweenerExtensions;
    background->SetColor(Look::surface);
    Tweens::TweenColor(background, Look::line, Tweening::Durations::COMPLEX_DETAILED);
}

Node LogMessageTemplate(LogMessageView& view) {
    return {
        "Line",
        Image({.sprite = "ui/rounded.svg", .color = Look::line}) >> view.background,
        Column({.spacing = 3, .padding = {18, 9, 14, 9}, .expandWidth = true}),
        Node{"Edge", Docked(Place::Left, 4, {6, 10, 0, 10}), LayoutElement({.ignored = true}), Image() >> view.edge},
        Node{"Heading", Text("", {.size = 13}, Look::muted) >> view.heading},
        Node{"Text", Text("", {.size = 17, .lineSpacing = 1.15f}) >> view.text},
    };
}

Node ToggleNode(std::string label, Ref<Toggle>& toggle) {
    Ref<Image> mark;
    auto node = ChipNode(std::move(label), Toggle() >> toggle,
                         Node{"On", Stretched(), LayoutElement({.ignored = true}),
                              Image({.sprite = "ui/rounded.svg", .color = Look::accent}) >> mark});
    toggle->SetMark(mark.Get());
    return node;
}

Node ListNode(Ref<ScrollView>& list) {
    return {
        "List",
        LayoutElement({.minimumHeight = 0, .preferredHeight = 0, .flexibleHeight = 1}),
        Image({.color = Look::panel}),
        ClipRectangle(),
        ScrollView({.horizontal = false}) >> list,
        Node{"Lines", Docked(Place::Top, 0), Column({.spacing = 6, .expandWidth = true}), SizeFitter({.height = true})},
    };
}

} // namespace Logger
