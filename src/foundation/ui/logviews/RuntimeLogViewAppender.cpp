/*
 * Builds the on-screen log and keeps it up to date. Messages enter a shared queue from any thread,
 * and `Update` moves them into lines only while the screen is open and its list is at the top.
 * Until then they wait in the queue. Each line keeps its record, so a change of filter shows or
 * hides existing lines and loses nothing. The appender creates the view, hands it the queue and
 * destroys it at the end.
 */
#include "RuntimeLogViewAppender.h"

#include "engine/core/Text.h"
#include "engine/scene/World.h"
#include "engine/ui/Pointers.h"
#include "foundation/ui/input/KeyCodeUtils.h"
#include "foundation/ui/tweening/Durations.h"
#include "foundation/ui/tweening/TweenerExtensions.h"

namespace Logger {

using namespace Engine;

namespace {

constexpr int aboveEverything = 30000;

// Levels without a case of their own, such as `VERBOSE`, are shown in white.
Color GetLogLevelColor(LogLevel level) {
    switch (level) {
    case LogLevel::DEBUG:
        return ToColor({42, 116, 153});
    case LogLevel::INFO:
        return ToColor({128, 152, 3});
    case LogLevel::WARN:
        return ToColor({168, 132, 14});
    case LogLevel::ERROR:
        return ToColor({217, 104, 13});
    case LogLevel::FATAL:
        return ToColor({206, 48, 47});
    default:
        return Look::white;
    }
}

// An empty `part` is found in any text, so an empty filter field hides nothing.
bool ContainsIgnoringCase(const std::string& text, const std::string& part) {
    return ToLowerAscii(text).find(ToLowerAscii(part)) != std::string::npos;
}

// Returns a heading such as "[09:05:03.0420][class]".
std::string HeadingOf(const LogRecord& record) {
    // Subtracting the start of the day leaves the time since midnight, which can then be split
    // into hours, minutes and seconds.
    std::chrono::hh_mm_ss time(record.TimeStamp - std::chrono::floor<std::chrono::days>(record.TimeStamp));
    char text[24];
    // The last 0 before the bracket is a literal character: a count of 42 becomes "042" and is
    // printed as "0420".
    std::snprintf(text, sizeof text, "[%02d:%02d:%02d.%03d0][", int(time.hours().count()), int(time.minutes().count()),
                  int(time.seconds().count()), int(time.subseconds().count()));
    return text + record.ClassName + "]";
}

Node FieldNode(const char* hint, Ref<TextField>& field) {
    // The text does not wrap, so long input runs past the edge of the field, where `ClipRectangle`
    // cuts it off.
    TextStyle style{.size = 16, .wrap = false, .align = Place::Left};
    return {
        hint,
        Image({.sprite = "ui/rounded.svg", .color = Look::surface}),
        LayoutElement({.minimumHeight = Look::touch, .flexibleWidth = 1}),
        ClipRectangle(),
        TextField() >> field,
        Node{"Text", Stretched({14, 0, 14, 0}), Text("", style, Look::white)},
        Node{"Hint", Stretched({14, 0, 14, 0}), Text(hint, style, Look::muted)},
    };
}

// The position of a toggle in `levels` is the number of its level. `Created` and `ShowLevel`
// convert the index back to a `LogLevel`, so the order must not change and no level may be left
// out.
Node LevelsNode(std::vector<Ref<Toggle>>& levels) {
    Node node{"Levels", Flow({.spacing = {8, 8}})};
    for (int level = 0; level <= static_cast<int>(LogLevel::OFF); ++level) {
        Ref<Toggle> toggle;
        node.Add(ToggleNode(std::string(ToText(LogLevel(level))), toggle));
        levels.push_back(toggle);
    }
    return node;
}

// The `>>` operators and reference arguments connect the controls to the fields of the view.
// `Created` subscribes to these controls, and `SetRuntimeViewActive` looks up the `Group` on the
// screen, so none of them can be removed here alone.
Node RuntimeLogViewTemplate(RuntimeLogView& view) {
    return {
        "RuntimeLogViewAppender",
        Node{
            "Screen",
            [](Object& screen) { screen.Add<Canvas>().SetSortingOrder(aboveEverything); },
            FingerUnits(),
            Group(),
            Image({.color = {0, 0, 0, 0.45f}}),
            Node{
                "Panel",
                Stretched({12, 12, 12, 12}),
                Image({.sprite = "ui/rounded.svg", .color = Look::panel}),
                Column({.spacing = 12, .padding = {16, 16, 16, 12}, .expandWidth = true}),
                Node{
                    "Title",
                    Row({.spacing = 8, .align = Place::Left}),
                    Node{"Name", LayoutElement({.flexibleWidth = 1}), Text("Log", {.size = 24, .bold = true})},
                    ToggleNode("Source", view.sourceToggle),
                    Node{"Close", LayoutElement({.minimumWidth = Look::touch, .minimumHeight = Look::touch}),
                         Image("ui/close.svg"), Button() >> view.closeRuntimeViewButton},
                },
                LevelsNode(view.levels),
                Node{
                    "Filter",
                    Row({.spacing = 8}),
                    FieldNode("Class", view.contextInputField),
                    FieldNode("Text", view.contentInputField),
                },
                ListNode(view.scrollRect),
            } >> view.panel,
        } >> view.screen,
    };
}

} // namespace

void RuntimeLogView::Created() {
    closeRuntimeViewButton->Clicked.Add(this, [this] { SetRuntimeViewActive(false); });
    // The new state of the toggle is ignored. A tap on the level that is already selected switches
    // its toggle off, and `ShowLevel` then switches it on again, so the toggles act like radio
    // buttons.
    for (std::size_t i = 0; i < levels.size(); ++i)
        levels[i]->Changed.Add(this, [this, i](bool) { Choose(LogLevel(i)); });
    // Keeps the toggles and the filter correct when other code changes the level.
    LogManager::LevelChanged().Add(this, [this](LogLevel) { ShowLevel(); });
    contextInputField->Changed.Add(this, [this](const std::string& text) {
        filter.Context = text;
        Refresh();
    });
    contentInputField->Changed.Add(this, [this](const std::string& text) {
        filter.Content = text;
        Refresh();
    });
    sourceToggle->Changed.Add(this, [this](bool on) {
        filter.ShowSource = on;
        Refresh();
    });
    ShowLevel();
    // Hides only the child object. The view's own object stays active, because `Update` has to
    // notice the shortcut, the taps and fatal errors while the log is closed.
    screen->SetActive(false);
}

// `Update` may request the open state in many successive frames. The early return keeps the
// opening animation from starting again each time.
void RuntimeLogView::SetRuntimeViewActive(bool active) {
    if (active == screen->IsActiveSelf())
        return;
    screen->SetActive(active);
    if (!active)
        return;
    using namespace Tweening;
    // Tweens of the connection center ignore the time scale, so the log also opens smoothly while
    // the app's time is stopped.
    constexpr PropertyTween<Edition::ConnectionCenter, Group, float> tweenAlpha{&Group::Alpha, &Group::SetAlpha};
    Ref<Group> group = screen->Find<Group>();
    // The tween takes the current alpha as its start value, so this must come first.
    group->SetAlpha(0);
    tweenAlpha(group, 1, Durations::SIMPLE_FADE_IN);
    panel->Rect().SetAnchoredPosition({0, -40});
    ConnectionCenter::TweenerExtensions::TweenAnchoredPosition(panel, {0, 0}, Durations::DRAWER_OPEN, {},
                                                               Easings::CircOut());
}

void RuntimeLogView::Update() {
    using namespace Common::ShortcutManager;
    if (IsMultiShortcutActive(Key::L, KeyType::Down, controlMeta))
        SetRuntimeViewActive(!screen->IsActiveSelf());
    auto fingers = Pointers::Current().Fingers();
    // This must be read before `Take` empties the queue below. A fatal record first opens the
    // screen and scrolls to the top, which are the two conditions for printing it.
    bool isFatal = queue->Has(LogLevel::FATAL);
    if ((!fingers.empty() && fingers.front()->clickCount > 4) || isFatal)
        SetRuntimeViewActive(true);
    if (isFatal)
        scrollRect->SetVerticalPosition(1);

    // New records are only added while the list is at the top. Otherwise the lines that the user is reading would move
    // away.
    if (screen->IsActiveSelf() && scrollRect->Content()->Rect().AnchoredPosition().y < 1)
        for (auto& record : queue->Take())
            Print(std::move(record));
}

// Sets the level for the whole log, not only for this view.
void RuntimeLogView::Choose(LogLevel level) {
    LogManager::SetRootLevel(level);
    ShowLevel();
}

void RuntimeLogView::ShowLevel() {
    filter.Level = LogManager::RootLevel();
    // Without `Notify::No`, each switched toggle would raise `Changed` and call `Choose`, which
    // leads back here.
    for (std::size_t i = 0; i < levels.size(); ++i)
        levels[i]->SetOn(LogLevel(i) == filter.Level, Notify::No);
    Refresh();
}

// Creates views until there are `MaxMessageAmount` lines. With a limit of 200, record 201 takes
// over the view of the oldest line, so the number of objects stays bounded.
void RuntimeLogView::Print(LogRecord record) {
    Line line;
    if (messageViews.size() < MaxMessageAmount) {
        line.view = Instantiate(LogMessageTemplate, *scrollRect->Content());
    } else {
        line = std::move(messageViews.front());
        messageViews.pop_front();
    }
    line.record = std::move(record);
    Show(line);
    UpdateVisibility(line);
    // The newest line comes first on the screen but last in `messageViews`, so the front of the
    // deque is the next line to reuse.
    line.view->GetObject().SetAsFirstSibling();
    line.view->Flash();
    messageViews.push_back(std::move(line));
}

void RuntimeLogView::Show(const Line& line) const {
    auto& record = line.record;
    // Works on a copy. If the class name were added to the record itself, each `Refresh` would add
    // it again, and the text filter would also search it.
    auto text = record.Text;
    if (record.Level == LogLevel::FATAL || filter.ShowSource)
        text += "\n" + record.ClassName;
    line.view->SetContent(HeadingOf(record), std::move(text), GetLogLevelColor(record.Level));
}

// All three conditions must hold. For example, the context "net" keeps a record of class
// "NetClient" only if its level and text match too.
void RuntimeLogView::UpdateVisibility(const Line& line) const {
    line.view->GetObject().SetActive(line.record.Level >= filter.Level &&
                                     ContainsIgnoringCase(line.record.ClassName, filter.Context) &&
                                     ContainsIgnoringCase(line.record.Text, filter.Content));
}

void RuntimeLogView::Refresh() const {
    for (auto& line : messageViews) {
        Show(line);
        UpdateVisibility(line);
    }
}

RuntimeLogViewAppender::RuntimeLogViewAppender()
    : IRuntimeLogView(LogLevel::VERBOSE), view(Instantiate(RuntimeLogViewTemplate, World::Current().Persistent())) {
    // The view shares ownership of the queue, so the queue stays valid even if the view outlives
    // the appender. It must be set before the first `Update`, which uses it unchecked.
    view->queue = queue;
}

RuntimeLogViewAppender::~RuntimeLogViewAppender() {
    // The view may already have been destroyed separately, in which case the reference is empty.
    if (view)
        view->GetObject().Destroy();
}

void RuntimeLogViewAppender::SetRuntimeViewActive(bool active) {
    if (view)
        view->SetRuntimeViewActive(active);
}

} // namespace Logger
