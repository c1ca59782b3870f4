/*
 * Ties a form to a top-level Qt window in both directions. Take carries the form's title, colours,
 * state, menu and bounds into the window, while Qt's events hand size, position, activation,
 * closing, drops and keys back to the form. The flag placing keeps SetPlace from hearing its own
 * resizing as the user's, and placed marks that Open has settled the position. RunModal wraps Open
 * in an event loop of its own and deletes the window at the end.
 */
#include "platform/desktop/window.h"
#include "platform/desktop/menus.h"
#include "platform/ui/controls/menu.h"
#include "platform/ui/dropped_files.h"
#include "platform/ui/screen.h"
#include <QApplication>
#include <QCloseEvent>
#include <QMimeData>
#include <QMenuBar>
#include <QScreen>
#include <QTimer>
#include <QWindow>

static constexpr int TitleHeight = 30;  // of the frame that the desktop draws around a window

FormWindow::FormWindow(TForm& form) : View(form, nullptr)
{
    const Qt::WindowType kind = form.BorderStyle == bsDialog || form.Modal() ? Qt::Dialog : Qt::Window;
    Qt::WindowFlags flags = kind | Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowSystemMenuHint
        | Qt::WindowCloseButtonHint;
    // Without a border the flags are replaced, not extended; staying on top is added only after
    // this, or it would be lost.
    if (form.BorderStyle == bsNone)
        flags = Qt::Window | Qt::FramelessWindowHint;
    else if (form.BorderStyle == bsSizeable || form.BorderStyle == bsSingle) {
        if (form.BorderIcons.contains(biMinimize))
            flags |= Qt::WindowMinimizeButtonHint;
        if (form.BorderIcons.contains(biMaximize))
            flags |= Qt::WindowMaximizeButtonHint;
    }
    if (form.FormStyle == fsStayOnTop)
        flags |= Qt::WindowStaysOnTopHint;
    setWindowFlags(flags);
    setAutoFillBackground(true);
    setAcceptDrops(true);
    // With all bits set the new window takes over the whole state of the form at once, as if
    // everything had just changed.
    Take(TChanges::FromBits(~uint64_t(0)));
}

FormWindow& FormWindow::Of(TForm& form)
{
    auto* window = static_cast<FormWindow*>(View::Of(&form));
    return window ? *window : *new FormWindow(form);
}

// Where the inside of the form begins in the window. With a menu bar 24 pixels high, SetPlace
// makes a form of 300 a window of 324, and resizeEvent turns a window of 400 back into 376.
QPoint FormWindow::Origin() const { return {0, menuBar ? menuBar->height() : 0}; }

void FormWindow::FitMenu()
{
    TMainMenu* menu = As<TForm>().Menu;
    if (menu && !menuBar)
        menuBar = new QMenuBar(this);
    if (!menuBar)
        return;
    FillMenuBar(*menuBar, menu, As<TForm>());
    menuBar->setVisible(menu);
    // Without a menu the bar is kept, hidden, at height 0: Origin reads the height and not the
    // visibility.
    menuBar->setGeometry(0, 0, width(), menu ? menuBar->sizeHint().height() : 0);
}

// Items of the menu bars tell nobody when they change, and the view of the active control may have been made a moment
// ago.
void FormWindow::Settled()
{
    for (QWidget* widget : QApplication::topLevelWidgets())
        if (auto* window = dynamic_cast<FormWindow*>(widget); window && window->Alive() && window->isVisible()) {
            if (window->menuBar)
                window->FitMenu();
            window->MoveFocus();
        }
}

// The form's bounds are those of its inside; the menu bar comes on top of them.
void FormWindow::SetPlace()
{
    TForm& form = As<TForm>();
    const TBounds at = form.Bounds();
    placing = true;
    const QSize size(at.w, at.h + Origin().y());
    if (form.BorderStyle == bsDialog || form.BorderStyle == bsSingle || form.BorderStyle == bsToolWindow)
        setFixedSize(size);
    else
        resize(size);
    if (form.Position == poDesigned || placed) {  // the frame lies outside; its title must stay within reach
        setGeometry(at.x, placed ? at.y : qMax(at.y, TitleHeight), size.width(), size.height());
    }
    placing = false;
}

void FormWindow::Take(TChanges changes)
{
    TForm& form = As<TForm>();
    if (changes.contains(TChange::Caption))
        setWindowTitle(QString(form.Caption()).remove('&'));
    if (changes.contains(TChange::Look)) {
        QPalette colours = palette();
        colours.setColor(QPalette::Window, ColorOf(form.Color(), look::Window));
        setPalette(colours);
        setWindowOpacity(form.AlphaBlendValue() / 255.0);
        const auto state = form.WindowState() == wsMaximized ? Qt::WindowMaximized
            : form.WindowState() == wsMinimized
            ? Qt::WindowMinimized
            : Qt::WindowNoState;
        // Only the two bits in question are compared and replaced, so other states survive and an
        // unchanged one causes no call.
        if ((windowState() & (Qt::WindowMaximized | Qt::WindowMinimized)) != state)
            setWindowState((windowState() & ~(Qt::WindowMaximized | Qt::WindowMinimized)) | state);
    }
    // The menu comes before the bounds, because SetPlace adds the height of its bar.
    if (changes.contains(TChange::Children) || changes.contains(TChange::Look))
        FitMenu();
    if (changes.contains(TChange::Bounds))
        SetPlace();
    View::Take(changes);
    if (changes.contains(TChange::Visible) && !form.Visible())
        Leave();
}

static FormWindow* opening = nullptr;  // takes the place of the windows that go now

// Those stay in sight until it is painted: nothing shines through meanwhile.
void FormWindow::LeaveBehind(FormWindow* next, int looks)
{
    // Looks every 10 ms whether the next window is exposed; starting with 50 looks it gives up
    // after about half a second. Until then the flag turns Vanish away, and the last round makes
    // up for it.
    leaving = true;
    // The timer is bound to this window and next is a QPointer, so either may be deleted while it
    // waits.
    QTimer::singleShot(10, this, [this, next = QPointer(next), looks] {
        const QWindow* shown = next && next->isVisible() ? next->windowHandle() : nullptr;
        if (shown && !shown->isExposed() && looks > 0)
            return LeaveBehind(next, looks - 1);
        // Cleared first, or Vanish would return without doing anything.
        leaving = false;
        if (!Alive())
            Vanish();
        else if (!As<TForm>().Visible())
            hide();
    });
}

void FormWindow::Vanish()
{
    if (!leaving)
        View::Vanish();
}

// The keys go to the form that was used before this one, whatever the desktop would choose.
void FormWindow::Leave()
{
    // opening is set only while Open settles the views, so this window is being replaced. A modal
    // one must hide at once, since its hiding ends the loop.
    if (opening && !loop && isVisible())
        return LeaveBehind(opening, 50);
    // Asked before hiding, which takes the activation away.
    const bool hadKeys = isActiveWindow() && !loop;
    hide();
    if (!hadKeys)
        return;
    for (TForm* next : Screen().Forms())
        if (next != Shown() && next->Visible() && next->WindowState() != wsMinimized)
            return Of(*next).activateWindow();
}

// The view of the active control gets the keys, the input method and the screen reader; the form has decided already.
void FormWindow::MoveFocus()
{
    TWinControl* now = As<TForm>().ActiveControl();
    if (focused != now)
        ShowFocus(now);
    View* view = View::Of(now);
    QWidget* wanted = view ? view : this;
    // Settled may come here while the user is in a popup or the menu bar, and taking the focus
    // would break off the choice.
    if (focusWidget() != wanted && !QApplication::activePopupWidget() && !(menuBar && menuBar->hasFocus()))
        wanted->setFocus(Qt::OtherFocusReason);
}

void FormWindow::Paint(QPainter& painter)
{
    if (Alive() && As<TForm>().BorderStyle == bsNone)  // it floats above others without a frame of the desktop
        look::Box(painter, rect(), look::FieldHover, ColorOf(As<TForm>().Color(), look::Surface), 0);
}

void FormWindow::ShowFocus(TWinControl* now)
{
    for (TWinControl* control : {focused.get(), now}) {
        if (View* view = View::Of(control))
            view->update();
        if (control && control->Parent())  // its label carries the colour of the focus
            for (TControl* sibling : control->Parent()->Controls())
                if (auto* label = dynamic_cast<TLabel*>(sibling); label && label->FocusControl == control)
                    if (View* view = View::Of(label))
                        view->update();
    }
    focused = now;
}

// Shown by the program, but not yet by the desktop, which will put it in front of all others.
static bool IsWindowOnItsWay()
{
    return std::ranges::any_of(QGuiApplication::topLevelWindows(), [](const QWindow* window) {
        return window->isVisible() && !window->isExposed() && window->visibility() != QWindow::Minimized;
    });
}

void FormWindow::Open(QWidget* above)
{
    TForm& form = As<TForm>();
    // Forms that are hidden in the same round of changes find this window in opening, and their
    // windows wait for it.
    opening = this;
    View::Settle();
    opening = nullptr;
    if (!placed && form.Position != poDesigned) {
        const QRect room = (above ? above->screen() : QApplication::primaryScreen())
                               ->availableGeometry()
                               .adjusted(0, TitleHeight, 0, 0);
        QRect at(QPoint(), size().boundedTo(room.size()));
        at.moveCenter(above ? above->geometry().center() : room.center());
        // right() is the last pixel inside, hence the + 1. In a room from 30 to 1079 a window 600
        // high starts at 480 at the lowest. As the size was bounded by the room, the lower limit
        // cannot exceed the upper one, which qBound needs.
        at.moveTopLeft({qBound(room.left(), at.left(), room.right() + 1 - at.width()),
            qBound(room.top(), at.top(), room.bottom() + 1 - at.height())});
        setGeometry(at);
    }
    placed = true;
    if (isVisible() && !isActiveWindow())
        raise();
    if (isVisible() && IsWindowOnItsWay())
        QTimer::singleShot(300, this, [this] {
            if (isVisible() && Alive() && As<TForm>().Active()) {  // nothing else was opened since
                raise();
                activateWindow();
            }
        });
    show();
    activateWindow();
    MoveFocus();
}

void FormWindow::RunModal()
{
    // Both may be deleted while the inner loop runs, so they are checked again afterwards.
    const QPointer<QWidget> alive(this), above = QApplication::activeWindow();
    interruptions++;
    QEventLoop running;
    loop = &running;
    setWindowModality(Qt::ApplicationModal);
    // winId() is called for its effect: it creates the native window, without which windowHandle()
    // would be null.
    if (above && above != this && winId())  // a window of its own now, which stays above the other
        windowHandle()->setTransientParent(above->windowHandle());
    Open(above);
    running.exec();
    if (alive) {
        // hide() leads through hideEvent to EndModal, which must not find the loop that has ended.
        // Nothing after the deletion touches a member, and a reference got from Of is void once
        // this returns.
        loop = nullptr;
        hide();
        delete this;  // its form may go back to another thread
    }
    if (above)
        above->activateWindow();
}

void FormWindow::EndModal()
{
    if (loop)
        loop->quit();
}

void FormWindow::hideEvent(QHideEvent* event)
{
    // Take reaches this through Leave and hide, so making a modal form invisible lets RunModal
    // return.
    if (!event->spontaneous())  // not when it is minimised
        EndModal();
}

void FormWindow::OpenMenu(QChar letter)
{
    if (!menuBar)
        return;
    for (QAction* action : menuBar->actions())
        if (letter.isNull() || AccessKey(action->text()) == FoldedKey(letter.unicode()))
            return menuBar->setActiveAction(action);
}

QImage FormWindow::Picture()
{
    View::Settle();
    return grab().toImage();
}

void FormWindow::closeEvent(QCloseEvent* event)
{
    event->ignore();  // the form decides
    if (Alive())
        Run([&] { As<TForm>().Close(); });
}

void FormWindow::resizeEvent(QResizeEvent*)
{
    if (menuBar)
        menuBar->resize(width(), menuBar->height());
    const bool byUser = minimumSize() != maximumSize();  // a dialog only hears late of what it did itself
    if (Alive() && !placing && byUser)
        Run([&] { As().SetBounds(As().Left(), As().Top(), width(), height() - Origin().y()); });
}

void FormWindow::moveEvent(QMoveEvent*)
{
    if (!Alive() || placing || !placed || windowState() & (Qt::WindowMaximized | Qt::WindowMinimized))
        return;
    TForm& form = As<TForm>();
    // geometry() leaves out the frame, just as setGeometry does in SetPlace; with pos() the window
    // would drift by the size of the frame.
    form.SetBounds({geometry().x(), geometry().y(), form.Width(), form.Height()});
}

void FormWindow::changeEvent(QEvent* event)
{
    if (!Alive())
        return;
    TForm& form = As<TForm>();
    if (event->type() == QEvent::ActivationChange) {
        update();  // the focus is shown in one window only
        if (isActiveWindow())
            Run([&] { form.SetActive(true); });
    }
    // The form may have ended during SetActive, and the reference with it.
    if (!Alive())
        return;
    // Minimised is asked first because a window can be both; it then counts as minimised.
    if (event->type() == QEvent::WindowStateChange)
        form.SetWindowState(isMinimized() ? wsMinimized : isMaximized() ? wsMaximized : wsNormal);
}

QStringList FilesIn(const QMimeData& dragged)
{
    QStringList files;
    for (const QUrl& url : dragged.urls())
        if (url.isLocalFile())
            files += url.toLocalFile();
    return files;
}

void FormWindow::dragEnterEvent(QDragEnterEvent* event)
{
    if (!FilesIn(*event->mimeData()).isEmpty())
        event->acceptProposedAction();  // each move tells whether they may be dropped there
}

void FormWindow::dragMoveEvent(QDragMoveEvent* event)
{
    event->setAccepted(Alive() && DropFiles(Under(event->position().toPoint())));
}

void FormWindow::dropEvent(QDropEvent* event)
{
    const QStringList files = FilesIn(*event->mimeData());
    Run([&] { DropFiles(Under(event->position().toPoint()), &files); });
}

// --- keys

static uint16_t KeyCode(const QKeyEvent& event)
{
    // Answers 0 for keys that have no code here, which PressKey and ReleaseKey test for. Digits of
    // the keypad give the same codes as those above the letters.
    const int key = event.key();
    if (event.modifiers() & Qt::KeypadModifier)
        switch (key) {
        case Qt::Key_Plus: return VK_ADD;
        case Qt::Key_Minus: return VK_SUBTRACT;
        case Qt::Key_Asterisk: return VK_MULTIPLY;
        case Qt::Key_Slash: return VK_DIVIDE;
        case Qt::Key_Period:
        case Qt::Key_Comma: return VK_DECIMAL;
        default: break;
        }
    if (key >= Qt::Key_F1 && key <= Qt::Key_F24)
        return uint16_t(VK_F1 + key - Qt::Key_F1);
    if ((key >= '0' && key <= '9') || (key >= 'A' && key <= 'Z') || key == ' ')
        return uint16_t(key);
    switch (key) {
    case Qt::Key_Backspace: return VK_BACK;
    case Qt::Key_Tab:
    case Qt::Key_Backtab: return VK_TAB;
    case Qt::Key_Return:
    case Qt::Key_Enter: return VK_RETURN;
    case Qt::Key_Pause: return VK_PAUSE;
    case Qt::Key_Escape: return VK_ESCAPE;
    case Qt::Key_PageUp: return VK_PRIOR;
    case Qt::Key_PageDown: return VK_NEXT;
    case Qt::Key_End: return VK_END;
    case Qt::Key_Home: return VK_HOME;
    case Qt::Key_Left: return VK_LEFT;
    case Qt::Key_Up: return VK_UP;
    case Qt::Key_Right: return VK_RIGHT;
    case Qt::Key_Down: return VK_DOWN;
    case Qt::Key_Print: return VK_PRINT;
    case Qt::Key_Insert: return VK_INSERT;
    case Qt::Key_Delete: return VK_DELETE;
    case Qt::Key_Menu: return VK_APPS;
    default: return 0;
    }
}

void PressKey(TForm& form, QKeyEvent* event)
{
    const TRef<TForm> alive(&form);
    const uint16_t key = KeyCode(*event);
    const unsigned shift = ShiftOf(event->modifiers());
    const QString text = event->text();
    form.Guard([&] {
        // What the form takes ends here. Otherwise its window is looked up afresh, as the form may
        // have ended meanwhile.
        if (key && form.Key(key, shift))
            return;
        auto* window = static_cast<FormWindow*>(View::Of(alive));
        if (!window)
            return;
        if (key == VK_F10 && !shift)
            return window->OpenMenu({});
        // letters like Ç and Ş have no key code: the form has not seen them yet
        if (shift == ssAlt && !text.isEmpty()) {
            // A key with a code was already offered to the form by Key, so Alt+F goes straight to
            // the menu bar; for Ç, with code 0, Accelerator is asked first and the menu opens if
            // it declines.
            if (key || !form.Accelerator(text[0]))
                window->OpenMenu(text[0]);
            return;
        }
        // Ctrl makes commands, not text, but Ctrl with Alt is how AltGr arrives on Windows, and
        // that types characters like @.
        if (shift & ssCtrl && !(shift & ssAlt))
            return;
        // Each Char may end the form, hence the test at every letter; control characters, as
        // Return sends, are held back.
        for (QChar letter : text)
            if (alive && letter.isPrint())
                form.Char(letter.unicode());
    });
}

void ReleaseKey(TForm& form, QKeyEvent* event)
{
    uint16_t key = KeyCode(*event);
    // A held key may also send releases as it repeats; these are dropped, so that KeyUp follows
    // the real one.
    if (TWinControl* active = form.ActiveControl(); active && key && !event->isAutoRepeat())
        form.Guard([&] { active->KeyUp(key, ShiftOf(event->modifiers())); });
}
