#pragma once

#include "LogLines.h"
#include "engine/ui/controls/TextField.h"

namespace Logger {

// Shows the latest records on the whole screen, the newest at the top. It opens with Ctrl+L, with five quick taps, or
// when a fatal error is logged.
class RuntimeLogView : public Engine::Component {
public:
    static constexpr std::size_t MaxMessageAmount = LogQueue::Limit;

    struct Filter {
        LogLevel Level = LogLevel::UNDEFINED;
        // Only records whose class name contains `Context` and whose text contains `Content` are shown. Upper and lower
        // case are equivalent.
        std::string Context, Content;
        bool ShowSource = false;
    };

    std::shared_ptr<LogQueue> queue;
    Engine::Ref<Engine::Object> screen, panel;
    Engine::Ref<Engine::ScrollView> scrollRect;
    std::vector<Engine::Ref<Engine::Toggle>> levels; // one toggle for each `LogLevel` from `VERBOSE` to `OFF`
    Engine::Ref<Engine::TextField> contextInputField, contentInputField;
    Engine::Ref<Engine::Toggle> sourceToggle;
    Engine::Ref<Engine::Button> closeRuntimeViewButton;

    void SetRuntimeViewActive(bool active);

    void Created() override;
    void Update() override;

private:
    struct Line {
        LogRecord record;
        Engine::Ref<LogMessageView> view;
    };

    void Choose(LogLevel level);
    void ShowLevel();
    void Print(LogRecord record);
    void Show(const Line& line) const;
    void UpdateVisibility(const Line& line) const;
    void Refresh() const;

    Filter filter;
    std::deque<Line> messageViews; // the oldest first
};

class RuntimeLogViewAppender final : public IRuntimeLogView {
public:
    RuntimeLogViewAppender();
    ~RuntimeLogViewAppender() override;

    void SetRuntimeViewActive(bool active) override;

private:
    void Write(const LogMessage& message) override { queue->Put(message); }

    std::shared_ptr<LogQueue> queue = std::make_shared<LogQueue>();
    Engine::Ref<RuntimeLogView> view;
};

} // namespace Logger
