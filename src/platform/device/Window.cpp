#include "Window.h"

#include "engine/core/Guard.h"
#include "engine/core/Text.h"
#include "engine/services/Screen.h"
#include "engine/ui/Pointer.h"

#include <QGuiApplication>
#include <QInputMethod>
#include <QScreen>
#include <QtMath>

namespace Platform {

using namespace Engine;
using Phase = DeviceInput::Phase;

namespace {

Key ToKey(const QKeyEvent& event) {
    int key = event.key();
    bool keypad = event.modifiers() & Qt::KeypadModifier;
    if (keypad && key >= Qt::Key_0 && key <= Qt::Key_9)
        return static_cast<Key>(static_cast<int>(Key::Keypad0) + key - Qt::Key_0);
    if (key >= Qt::Key_A && key <= Qt::Key_Z)
        return static_cast<Key>(static_cast<int>(Key::A) + key - Qt::Key_A);
    if (key >= Qt::Key_F1 && key <= Qt::Key_F15)
        return static_cast<Key>(static_cast<int>(Key::F1) + key - Qt::Key_F1);
    switch (key) {
    case Qt::Key_Backspace:
        return Key::Backspace;
    case Qt::Key_Tab:
        return Key::Tab;
    case Qt::Key_Return:
        return Key::Return;
    case Qt::Key_Enter:
        return Key::KeypadEnter;
    case Qt::Key_Escape:
    case Qt::Key_Back:
        return Key::Escape;
    case Qt::Key_Delete:
        return Key::Delete;
    case Qt::Key_Insert:
        return Key::Insert;
    case Qt::Key_Home:
        return Key::Home;
    case Qt::Key_End:
        return Key::End;
    case Qt::Key_PageUp:
        return Key::PageUp;
    case Qt::Key_PageDown:
        return Key::PageDown;
    case Qt::Key_Up:
        return Key::Up;
    case Qt::Key_Down:
        return Key::Down;
    case Qt::Key_Left:
        return Key::Left;
    case Qt::Key_Right:
        return Key::Right;
    case Qt::Key_Shift:
        return Key::LeftShift;
    case Qt::Key_Control:
        return Key::LeftControl;
    case Qt::Key_Alt:
        return Key::LeftAlt;
    case Qt::Key_AltGr:
        return Key::RightAlt;
    case Qt::Key_Minus:
        return keypad ? Key::KeypadMinus : Key::Minus;
    case Qt::Key_Plus:
        return keypad ? Key::KeypadPlus : Key::Plus;
    default:
        return key > 32 && key < 127 ? static_cast<Key>(key) : key == Qt::Key_Space ? Key::Space : Key::None;
    }
}

// Identifies a key by its position on the keyboard, or by its virtual key code on systems without scan codes.
qint64 PlaceOf(const QKeyEvent& event) {
    return event.nativeScanCode() > 1 ? qint64(event.nativeScanCode()) : -qint64(event.nativeVirtualKey());
}

bool IsTyped(const QString& text) {
    return !text.isEmpty() && text[0].unicode() >= ' ' && text[0].unicode() != 127;
}

} // namespace

Window::Window(const QSurfaceFormat& format) {
    setSurfaceType(QSurface::OpenGLSurface);
    setFormat(format);
    setTitle(QCoreApplication::applicationName());
    resize(QSize(1280, 720).boundedTo(screen()->availableSize()));
    constexpr std::chrono::milliseconds patience(30);
    releaseTimer.setSingleShot(true);
    releaseTimer.setInterval(patience);
    releaseTimer.callOnTimeout(this, [this] { ReleaseKey(); });
    connect(this, &QWindow::screenChanged, this, &Window::UpdateScreen);
    auto keyboard = QGuiApplication::inputMethod();
    connect(keyboard, &QInputMethod::keyboardRectangleChanged, this, &Window::UpdateKeyboard);
    connect(keyboard, &QInputMethod::visibleChanged, this, &Window::UpdateKeyboard);
    textEditing = DeviceInput::Current().TextEditing.Connect([this](bool on, Area area) { SetEditing(on, area); });
    textEdited = DeviceInput::Current().TextEdited.Connect([this](auto& text) { SetEdited(text); });
}

// Converts from Qt's logical pixels, with the origin in the upper left corner, to real pixels from the lower left.
Vector2 Window::ToPixels(QPointF point) const {
    qreal ratio = devicePixelRatio();
    return {static_cast<float>(point.x() * ratio), static_cast<float>((height() - point.y()) * ratio)};
}

void Window::UpdateScreen() {
    if (width() <= 0 || height() <= 0 || !screen())
        return;
    auto& now = Screen::Current();
    Screen before = now;
    qreal ratio = devicePixelRatio();
    // Rounds up, because an extra pixel is cut off but a missing one leaves a black edge.
    now.size = {static_cast<float>(qCeil(width() * ratio)), static_cast<float>(qCeil(height() * ratio))};
    // Falls back to 96 dpi, because some screens report no physical size, or one in the wrong unit.
    qreal density = screen()->physicalDotsPerInch() * ratio;
    now.dotsPerInch = density >= 50 && density <= 1000 ? static_cast<float>(density) : 96 * static_cast<float>(ratio);
    qreal rate = screen()->refreshRate();
    now.refreshRate = rate >= 20 && rate <= 500 ? static_cast<float>(rate) : 60;
    if (now.size != before.size || now.dotsPerInch != before.dotsPerInch || now.refreshRate != before.refreshRate)
        Guard("a change of the screen", [&] { now.Changed(); });
}

void Window::UpdateKeyboard() {
    // Checks `isVisible`, because some on-screen keyboards still report their rectangle after the user has closed them.
    auto keyboard = QGuiApplication::inputMethod();
    QRectF covered = keyboard->isVisible() ? keyboard->keyboardRectangle() : QRectF();
    Vector2 low = ToPixels(covered.bottomLeft()), size = ToPixels(covered.topRight()) - low;
    Screen::Current().keyboard = covered.isEmpty() ? Area() : Area{low.x, low.y, size.x, size.y};
}

bool Window::event(QEvent* event) {
    if (event->type() == QEvent::MouseButtonPress || event->type() == QEvent::TouchBegin)
        KeepComposed();
    switch (event->type()) {
    case QEvent::Expose:
    case QEvent::Resize:
        UpdateScreen();
        if (isExposed() && exposed)
            exposed();
        break;
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonRelease:
    case QEvent::MouseMove:
        Mouse(static_cast<QMouseEvent&>(*event));
        return true;
    case QEvent::MouseButtonDblClick:
        return true; // the second click has already sent a MouseButtonPress
    case QEvent::Leave:
        // Moves the pointer off the window, so that nothing stays highlighted. This is not done while a button is held,
        // because Qt then still reports moves outside the window.
        if (QGuiApplication::mouseButtons() == Qt::NoButton)
            DeviceInput::Current().Mouse(Pointer::LeftButton, Phase::Move, {-1, -1});
        break;
    case QEvent::TouchBegin:
    case QEvent::TouchUpdate:
    case QEvent::TouchEnd:
    case QEvent::TouchCancel:
        Touch(static_cast<QTouchEvent&>(*event));
        event->accept();
        return true;
    case QEvent::Wheel:
        Wheel(static_cast<QWheelEvent&>(*event));
        return true;
    case QEvent::KeyPress:
    case QEvent::KeyRelease:
        Key(static_cast<QKeyEvent&>(*event));
        event->accept();
        return true;
    case QEvent::InputMethod:
        Compose(static_cast<QInputMethodEvent&>(*event));
        return true;
    case QEvent::InputMethodQuery:
        return Answer(static_cast<QInputMethodQueryEvent&>(*event));
    case QEvent::FocusOut:
        ReleaseKey();
        held.clear();
        DeviceInput::Current().FocusLost();
        break;
    case QEvent::Close:
        QCoreApplication::exit(0);
        break;
    default:
        break;
    }
    return QWindow::event(event);
}

void Window::Mouse(const QMouseEvent& event) {
    // Ignores the mouse events that the system generates from touches, since `Touch` handles those. Pens are treated as
    // a mouse.
    if (event.source() == Qt::MouseEventSynthesizedBySystem)
        return;
    bool moves = event.type() == QEvent::MouseMove, releases = event.type() == QEvent::MouseButtonRelease;
    // Ignores all other buttons, because the app has no use for them. Children often press several buttons at once.
    if (!moves && event.button() != Qt::LeftButton)
        return;
    DeviceInput::Current().Mouse(Pointer::LeftButton,
                                 moves      ? Phase::Move
                                 : releases ? Phase::Up
                                            : Phase::Down,
                                 ToPixels(event.position()));
}

void Window::Touch(const QTouchEvent& event) {
    auto& touch = DeviceInput::Current().Touch;
    if (event.type() == QEvent::TouchCancel) {
        for (auto [id, finger] : std::exchange(fingers, {}))
            touch(finger, Phase::Cancel, {});
        return;
    }
    for (auto& point : event.points()) {
        Vector2 position = ToPixels(point.position());
        if (point.state() == QEventPoint::Pressed) {
            int free = 0;
            while (std::any_of(fingers.begin(), fingers.end(), [&](auto& known) { return known.second == free; }))
                ++free;
            fingers[point.id()] = free;
            touch(free, Phase::Down, position);
        } else if (auto known = fingers.find(point.id()); known == fingers.end()) {
            continue;
        } else if (point.state() == QEventPoint::Updated) {
            touch(known->second, Phase::Move, position);
        } else if (point.state() == QEventPoint::Released) {
            int finger = known->second;
            fingers.erase(known);
            touch(finger, Phase::Up, position);
        }
    }
}

void Window::Wheel(const QWheelEvent& event) {
    constexpr float notch = 120;
    QPoint turned = event.angleDelta();
    if (!turned.isNull())
        DeviceInput::Current().Wheel(ToPixels(event.position()),
                                     {static_cast<float>(-turned.x()) / notch, static_cast<float>(turned.y()) / notch});
}

void Window::Key(const QKeyEvent& event) {
    auto& input = DeviceInput::Current();
    auto key = ToKey(event);
    qint64 place = PlaceOf(event);
    bool pressed = event.type() == QEvent::KeyPress;
    bool repeats =
        event.isAutoRepeat() || (pressed && release && release->place == place && release->time == event.timestamp());
    if (repeats)
        release.reset();
    ReleaseKey();
    if (!repeats && !pressed) {
        release = {place, event.timestamp()};
        releaseTimer.start();
    } else if (!repeats && key != Engine::Key::None) {
        held[place] = key;
        input.KeyChanged(key, true);
    }
    if (pressed && key != Engine::Key::None)
        input.KeyTyped(key, event.modifiers() & Qt::ShiftModifier, event.modifiers() & Qt::ControlModifier);
    if (pressed && IsTyped(event.text()) && !(event.modifiers() & (Qt::ControlModifier | Qt::MetaModifier)))
        input.TextEntered(event.text().toStdString());
}

void Window::ReleaseKey() {
    if (!release)
        return;
    // Releases the key code that was pressed. By now, the same key may have another code because of Shift.
    auto key = held.extract(std::exchange(release, {})->place);
    // Two keys can share a key code, such as the left and the right Shift key. The key code stays pressed until both
    // keys are up.
    if (key && std::ranges::none_of(held, [&](auto& other) { return other.second == key.mapped(); }))
        DeviceInput::Current().KeyChanged(key.mapped(), false);
}

void Window::Compose(const QInputMethodEvent& event) {
    auto& input = DeviceInput::Current();
    composed = event.preeditString();
    bool isKept = !kept.isEmpty() && event.commitString() == kept;
    if (isKept || !composed.isEmpty())
        kept.clear();
    if (isKept)
        return;
    bool replaces = event.replacementLength() > 0;
    if (replaces)
        input.TextReplacing(event.replacementStart(), event.replacementLength());
    if (replaces || IsTyped(event.commitString()))
        input.TextEntered(event.commitString().toStdString());
    input.TextComposing(composed.toStdString());
}

// Enters unfinished text of the input method before a tap moves the cursor. Some input methods commit the same text
// again when they are reset. `Compose` ignores this second commit.
void Window::KeepComposed() {
    kept = std::exchange(composed, {});
    if (kept.isEmpty())
        return;
    DeviceInput::Current().TextEntered(kept.toStdString());
    DeviceInput::Current().TextComposing("");
    QGuiApplication::inputMethod()->reset();
}

bool Window::Answer(QInputMethodQueryEvent& event) const {
    auto units = [this](std::size_t bytes) { return int(Utf16Length(std::string_view(edited.text).substr(0, bytes))); };
    // Typed text replaces the selection, so the start of the selection is reported as the cursor position.
    auto [from, to] = std::minmax(edited.cursor, edited.anchor);
    int cursor = units(from), anchor = units(to);
    qreal ratio = devicePixelRatio();
    Area area = edited.area;
    QString text = QString::fromStdString(edited.text);
    for (auto& [query, answer] : std::initializer_list<std::pair<Qt::InputMethodQuery, QVariant>>{
             {Qt::ImEnabled, editing},
             {Qt::ImHints, int(edited.digits ? Qt::ImhDigitsOnly : Qt::ImhNoPredictiveText)},
             {Qt::ImCursorRectangle, QRectF(area.x / ratio, height() - (area.y + area.height) / ratio,
                                            area.width / ratio, area.height / ratio)},
             {Qt::ImSurroundingText, text},
             {Qt::ImCursorPosition, cursor},
             {Qt::ImAnchorPosition, anchor},
             {Qt::ImCurrentSelection, text.mid(cursor, anchor - cursor)}})
        if (event.queries() & query)
            event.setValue(query, answer);
    event.accept();
    return true;
}

void Window::SetEditing(bool on, Area area) {
    bool was = std::exchange(editing, on);
    if (was != on)
        edited = {};
    edited.area = area;
    auto keyboard = QGuiApplication::inputMethod();
    keyboard->update(Qt::ImEnabled | Qt::ImQueryInput);
    // Resets the input method, because its unfinished text belongs to the field that has ended.
    if (was && !on)
        keyboard->reset();
    if (was || on)
        keyboard->setVisible(on);
}

void Window::SetEdited(const DeviceInput::EditedText& text) {
    edited = text;
    QGuiApplication::inputMethod()->update(Qt::ImQueryInput | Qt::ImHints);
}

} // namespace Platform
