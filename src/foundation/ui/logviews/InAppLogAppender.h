#pragma once

#include "LogLines.h"

namespace Logger {

// A window with the latest warnings and errors, for scenes under development: `Instantiate(InAppLogTemplate, scene)`.
// Users can drag the window by its title, and collapse it. The first warning or error expands a collapsed window. The
// window destroys itself unless `Engine::IsDebugBuild` is true.
class InAppLogAppender : public Engine::Component {
public:
    Engine::Ref<Engine::Object> window, title, body;
    Engine::Ref<Engine::Toggle> showLog, enableDebug, collapse;
    Engine::Ref<Engine::Button> clear;
    Engine::Ref<Engine::ScrollView> list;

    void Created() override;
    void Enabled() override;
    void Disabled() override;
    void Update() override;

private:
    struct Output;

    void Print(LogRecord record);
    void ShowRecords();
    void ShowWindow();
    void MoveWindow(Engine::Vector2 distance);

    std::shared_ptr<Output> output;
    std::deque<LogRecord> logMessages;
    std::vector<Engine::Ref<LogMessageView>> lines;
    bool openedItself = false, changed = false;
    // The positions of the window's upper right corner while the window is collapsed and while it is expanded.
    Engine::Vector2 hiddenPosition{-50, -15}, shownPosition;
};
Engine::Node InAppLogTemplate(InAppLogAppender& view);

} // namespace Logger
