#pragma once

#include "engine/core/Vectors.h"
#include "engine/services/Input.h"

#include <QInputMethodEvent>
#include <QTimer>
#include <QWindow>

#include <map>
#include <optional>

namespace Platform {

// The app's window: passes on what happens to it as `Engine::DeviceInput` and `Engine::Screen`.
class Window : public QWindow {
public:
    explicit Window(const QSurfaceFormat& format);

    std::function<void()> exposed; // it is to be seen, and has lost what it showed

protected:
    bool event(QEvent* event) override;

private:
    Engine::Vector2 ToPixels(QPointF point) const;
    void UpdateScreen();
    void UpdateKeyboard();
    void Mouse(const QMouseEvent& event);
    void Touch(const QTouchEvent& event);
    void Wheel(const QWheelEvent& event);
    void Key(const QKeyEvent& event);
    void ReleaseKey();
    void Compose(const QInputMethodEvent& event);
    void KeepComposed();
    bool Answer(QInputMethodQueryEvent& event) const;
    void SetEditing(bool on, Engine::Area area);
    void SetEdited(const Engine::DeviceInput::EditedText& text);

    // A held key may come as releases and presses in turn, each pair at one time: a release waits for its press.
    struct Release {
        qint64 place;
        quint64 time;
    };
    std::map<qint64, Engine::Key> held; // by their place on the keyboard
    std::optional<Release> release;
    QTimer releaseTimer;

    std::map<int, int> fingers; // the system's numbers to ours, which begin at 0
    bool editing = false;
    QString composed, kept; // by the input method, and before a tap ended that
    Engine::DeviceInput::EditedText edited;
    Engine::Connection textEditing, textEdited;
};

} // namespace Platform
