#pragma once

#include "engine/core/Vectors.h"
#include "engine/services/Input.h"

#include <QInputMethodEvent>
#include <QTimer>
#include <QWindow>

#include <map>
#include <optional>

namespace Platform {

// The app's window. It forwards input to `Engine::DeviceInput` and keeps `Engine::Screen` up to date.
class Window : public QWindow {
public:
    explicit Window(const QSurfaceFormat& format);

    std::function<void()> exposed; // called when the content must be drawn again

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

    // Some systems report a held key as alternating releases and presses, where each pair has the same timestamp. A
    // release is therefore held back until it is clear that no such press follows.
    struct Release {
        qint64 place;
        quint64 time;
    };
    std::map<qint64, Engine::Key> held; // the pressed keys, by their place on the keyboard
    std::optional<Release> release;
    QTimer releaseTimer;

    std::map<int, int> fingers; // from Qt's touch point IDs to finger numbers, which begin at 0
    bool editing = false;
    // `composed` is the unfinished text of the input method. When a tap enters this text, it moves to `kept`, so that
    // `Compose` recognises it if the input method commits it again.
    QString composed, kept;
    Engine::DeviceInput::EditedText edited;
    Engine::Connection textEditing, textEdited;
};

} // namespace Platform
