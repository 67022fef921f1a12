#include "InAppLogAppender.h"

#include "engine/core/Guard.h"
#include "engine/ui/PointerTrigger.h"

namespace Logger {

using namespace Engine;

struct InAppLogAppender::Output : ILogAppender {
    LogQueue queue;

    Output() : ILogAppender(LogLevel::WARN) {}
    void Write(const LogMessage& message) override { queue.Put(message); }
};

namespace {

constexpr int aboveTheApp = 29000;
constexpr std::size_t maxNumberOfLogEntries = 100, trimmedAtOnce = 10;

Color ColorOf(LogLevel level) {
    if (level >= LogLevel::WARN)
        return {0.9f, 0.3f, 0.28f};
    return level == LogLevel::INFO ? Color{0.3f, 0.75f, 0.35f} : Look::white;
}

} // namespace

Node InAppLogTemplate(InAppLogAppender& view) {
    return {
        "InAppLogAppender",
        [](Object& screen) { screen.Add<Canvas>().SetSortingOrder(aboveTheApp); },
        FingerUnits(),
        Node{
            "Window",
            Image({.sprite = "ui/rounded.svg", .color = Look::panel}),
            Column({.spacing = 8, .padding = {14, 14, 14, 10}, .expandWidth = true}),
            Node{
                "Title",
                Image({.color = Look::panel}),
                Row({.spacing = 14, .align = Place::Left}),
                Node{"Name", LayoutElement({.flexibleWidth = 1}), Text("Console", {.size = 18, .bold = true})},
                ToggleNode("Show Log", view.showLog),
            } >> view.title,
            Node{
                "Body",
                LayoutElement({.flexibleHeight = 1}),
                Column({.spacing = 8, .expandWidth = true}),
                Node{
                    "Tools",
                    Flow({.spacing = {8, 8}}),
                    ChipNode("Clear", Button() >> view.clear),
                    ToggleNode("Enable Debug", view.enableDebug),
                    ToggleNode("Collapse", view.collapse),
                },
                ListNode(view.list),
            } >> view.body,
        } >> view.window,
    };
}

void InAppLogAppender::Created() {
    showLog->SetOn(true);
    collapse->SetOn(true);
    showLog->Changed.Add(this, [this](bool) { ShowWindow(); });
    collapse->Changed.Add(this, [this](bool) { changed = true; });
    enableDebug->Changed.Add(this, [this](bool on) { output->SetLevelFilter(on ? LogLevel::DEBUG : LogLevel::WARN); });
    clear->Clicked.Add(this, [this] {
        logMessages.clear();
        changed = true;
    });
    AddEvent<IDrag>(title->Get<Image>(), this,
                    [this](Pointer& pointer) { MoveWindow(pointer.delta / GetObject().Get<Canvas>().ScaleFactor()); });
}

void InAppLogAppender::Enabled() {
    if (!IsDebugBuild()) {
        GetObject().Destroy();
        return;
    }
    output = std::make_shared<Output>();
    enableDebug->SetOn(false);
    LogManager::AddAppender(output);
    ShowWindow();
}

void InAppLogAppender::Disabled() {
    LogManager::RemoveAppender(output);
}

void InAppLogAppender::Update() {
    for (auto& record : output->queue.Take())
        Print(std::move(record));
    if (changed && showLog->IsOn())
        ShowRecords();
}

void InAppLogAppender::Print(LogRecord record) {
    bool opens = record.Level > LogLevel::INFO && !openedItself;
    logMessages.push_back(std::move(record));
    if (logMessages.size() > maxNumberOfLogEntries)
        logMessages.erase(logMessages.begin(), logMessages.begin() + trimmedAtOnce);
    changed = true;
    if (opens) {
        openedItself = true;
        showLog->SetOn(true);
    }
}

void InAppLogAppender::ShowRecords() {
    changed = false;
    while (lines.size() < logMessages.size())
        lines.push_back(Instantiate(LogMessageTemplate, *list->Content()));
    for (std::size_t i = 0; i < lines.size(); ++i) {
        bool repeats = i > 0 && i < logMessages.size() && logMessages[i].Text == logMessages[i - 1].Text;
        lines[i]->GetObject().SetActive(i < logMessages.size() && !(repeats && collapse->IsOn()));
        if (!lines[i]->GetObject().IsActiveSelf())
            continue;
        auto& [level, text, className, time] = logMessages[i];
        lines[i]->SetContent("[" + std::string(ToText(level)) + "] [" + className + "]", text, ColorOf(level));
    }
    SettleLayout(*window);
    list->SetVerticalPosition(0);
}

void InAppLogAppender::ShowWindow() {
    bool shown = showLog->IsOn();
    body->SetActive(shown);
    auto& rectangle = window->Rect();
    rectangle.SetPivot(Place::TopRight);
    rectangle.SetAnchors(shown ? Vector2{0.1f, 0.13f} : Place::TopRight,
                         shown ? Vector2{0.9f, 0.87f} : Place::TopRight);
    rectangle.SetSizeDelta(shown ? Vector2{} : Vector2{230, 68});
    MoveWindow({});
}

// Moves the window, but keeps it on the screen.
void InAppLogAppender::MoveWindow(Vector2 distance) {
    auto& position = showLog->IsOn() ? shownPosition : hiddenPosition;
    auto& rectangle = window->Rect();
    Vector2 screen = GetObject().Rect().Size(), corner = rectangle.AnchorMax() * screen;
    auto limit = [](float value, float size, float room) { return std::max(std::min(value, room), size); };
    Vector2 moved = corner + position + distance;
    position =
        Vector2{limit(moved.x, rectangle.Width(), screen.x), limit(moved.y, rectangle.Height(), screen.y)} - corner;
    rectangle.SetAnchoredPosition(position);
}

} // namespace Logger
