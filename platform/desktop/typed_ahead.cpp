#include "platform/desktop/typed_ahead.h"
#include "platform/desktop/window.h"
#include "platform/ui/screen.h"
#include <QApplication>
#include <QWindow>
#include <deque>
#include <memory>

// Nobody reads a message and answers it within this time after the key before. It is measured between the keys
// themselves, as the keyboard sent them, however long the program was busy.
static constexpr quint64 Rhythm = 250;  // milliseconds

static quint64 lastKey = 0;           // when it was pressed
static TypedAhead* newest = nullptr;  // of the open messages
static std::deque<std::unique_ptr<QKeyEvent>> waiting;

// Types the next key. A window that it opens gets those that follow.
static void TypeNext()
{
    while (ProcessMessages()) {
    }
    if (newest || waiting.empty())
        return;
    const std::unique_ptr<QKeyEvent> key = std::move(waiting.front());
    waiting.pop_front();
    QMetaObject::invokeMethod(qApp, TypeNext, Qt::QueuedConnection);
    if (TForm* form = Screen().ActiveForm())
        PressKey(*form, key.get());
}

TypedAhead::TypedAhead(QWidget& message, bool workGoesOn)
    : message(&message), modalBelow(QApplication::activeModalWidget()), below(newest), workGoesOn(workGoesOn)
{
    newest = this;
    qApp->installEventFilter(this);
}

TypedAhead::~TypedAhead()
{
    newest = below;
    if (workGoesOn)
        QMetaObject::invokeMethod(qApp, TypeNext, Qt::QueuedConnection);
    else
        waiting.clear();
}

void TypedAhead::Seen(const QKeyEvent& key) { lastKey = qMax(lastKey, key.timestamp()); }

// Another message or a modal form may have come up over this one.
bool TypedAhead::OnTop() const
{
    const QWidget* const modal = QApplication::activeModalWidget();
    return newest == this && (!modal || modal == message || modal == modalBelow);
}

// Other windows are closed to the user. The toolkit's own way of closing them would swallow their keys.
bool TypedAhead::eventFilter(QObject* at, QEvent* event)
{
    if (passing || !at->isWindowType() || !OnTop() || QApplication::activePopupWidget())
        return false;
    const bool elsewhere = !message || at != message->windowHandle();
    switch (event->type()) {
    case QEvent::KeyPress:
        if (Keeps(static_cast<QKeyEvent&>(*event)))
            return true;
        if (elsewhere && message && message->windowHandle()) {  // a click beside it had taken the keyboard away
            message->activateWindow();
            passing = true;
            QApplication::sendEvent(message->windowHandle(), event);
            passing = false;
        }
        return elsewhere;
    case QEvent::Close:
        if (elsewhere)
            event->ignore();
        return elsewhere;
    case QEvent::MouseButtonPress:
        if (elsewhere && message)
            message->activateWindow();
        return elsewhere;
    case QEvent::KeyRelease:
    case QEvent::MouseButtonRelease:
    case QEvent::MouseButtonDblClick:
    case QEvent::Wheel:
    case QEvent::TouchBegin: return elsewhere;
    default: return false;
    }
}

// A letter means nothing to a message that only informs, so it was meant for the field below, with the key that ends
// it.
bool TypedAhead::Keeps(const QKeyEvent& key)
{
    const bool inRhythm = key.timestamp() && key.timestamp() < lastKey + Rhythm;
    Seen(key);
    if (key.key() == Qt::Key_Shift || key.key() == Qt::Key_AltGr)
        return false;
    const bool letter = !key.text().isEmpty() && key.text()[0].isPrint() && key.text()[0] != ' ',
               ends = key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter || key.key() == Qt::Key_Tab;
    if (!inRhythm && !(workGoesOn && (letter || (ends && afterLetter))))
        return false;
    afterLetter = letter;
    waiting.emplace_back(key.clone());
    return true;
}
