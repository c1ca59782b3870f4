/*
 * Connects controls with the widgets that show them. A control reports a change to its peer: a
 * View notes it and joins a queue that Settle works off later in the event loop, while a Sleeper
 * waits until its control can be seen and then asks the parent's view to make a widget. In the
 * other direction, mouse and key events go through the control's form, mostly inside Run. A
 * handler may free the control at that moment, so the code asks for it again after such calls, and
 * the widget itself is deleted later.
 */
#include "platform/desktop/view.h"
#include "platform/desktop/desktop.h"
#include "platform/desktop/menus.h"
#include "platform/desktop/window.h"
#include "platform/ui/grid/custom_grid.h"
#include <QApplication>
#include <QMouseEvent>
#include <QPointer>
#include <QStyle>
#include <QToolTip>

static const TChanges everything = TChanges::FromBits(~uint64_t(0));
static std::vector<View*> queue;  // views with changes that were not taken over yet

// A control without area counts as unseen, and so does one that its parent doesn't show at
// present. A control without a parent needs only its own visibility and size.
static bool Wanted(const TControl& control)
{
    return control.Visible() && control.Width() > 0 && control.Height() > 0
        && (!control.Parent() || control.Parent()->Shows(&control));
}

// Stands in for a control that nobody sees: most of a large form costs no widget until its page is opened.
struct Sleeper : TPeer {
    // Becomes null by itself when the host view is deleted, so a late change finds nobody to tell.
    QPointer<View> host;
    void Changed(TControl& control, TChange what) override
    {
        if (what == TChange::Freed) {
            control.peer = nullptr;
            // The sleeper ends here by its own hand, so nothing may touch its members afterwards.
            delete this;
        } else if ((what == TChange::Visible || what == TChange::Bounds) && host && Wanted(control)) {
            // The view is not made on the spot: its constructor deletes this sleeper, whose method
            // is still running. The host makes it when the queue is worked off.
            host->Changed(*control.Parent(), TChange::Children);
        }
    }
};

View::View(TControl& shown, QWidget* parent) : QWidget(parent), control(&shown)
{
    delete std::exchange(shown.peer, nullptr);  // the sleeper
    shown.peer = this;
}

View::~View()
{
    if (queued >= 0)
        queue[size_t(queued)] = nullptr;
    if (!control)
        return;
    control->peer = nullptr;
    // Sleepers are no widgets, so Qt doesn't delete them with this one. Child views are left alone
    // here: Qt deletes them as child widgets, and each then clears its own peer.
    if (TWinControl* window = control->AsWindow())
        for (TControl* child : window->Controls())
            if (auto* sleeper = dynamic_cast<Sleeper*>(child->peer)) {
                child->peer = nullptr;
                delete sleeper;
            }
}

View* View::Of(const TControl* control) { return control ? dynamic_cast<View*>(control->peer) : nullptr; }

void View::Changed(TControl&, TChange what)
{
    if (what == TChange::Freed) {  // a handler of this very widget may be running
        // The control is let go at once, and the widget is only hidden and marked for deletion.
        // From here on the rest of the class sees a null control.
        control->peer = nullptr;
        control = nullptr;
        return Vanish();
    }
    pending += what;
    // A view stands in the queue once, however many changes it collects.
    if (queued >= 0)
        return;
    // The queue is empty only before the first change of a turn, so one call of Settle is posted
    // for all. A change that comes while Settle runs joins the loop already under way.
    if (queue.empty())
        QMetaObject::invokeMethod(qApp, &View::Settle, Qt::QueuedConnection);
    queued = int(queue.size());
    queue.push_back(this);
}

void View::Vanish()
{
    hide();
    deleteLater();
}

static bool mirrored = false;
void MirrorForms(bool on)
{
    mirrored = on;
    QApplication::setLayoutDirection(on ? Qt::RightToLeft : Qt::LeftToRight);  // menus, boxes and the run of texts
}

void View::Settle()
{
    // Counts by index, because push_back may move the vector's storage. Place and pending changes
    // are reset before Take, so a change that Take itself causes puts the view at the end again
    // and the same loop reaches it.
    for (size_t i = 0; i < queue.size(); i++)  // it may grow meanwhile
        if (View* view = queue[i]) {
            view->queued = -1;
            const TChanges changes = std::exchange(view->pending, {});
            if (view->control)
                view->Take(changes);
        }
    queue.clear();
    FormWindow::Settled();
}

void View::Take(TChanges changes)
{
    if (changes.contains(TChange::Bounds) && !isWindow()) {
        const TBounds& at = control->Bounds();
        // The cast holds because a view that isn't a window has another view as its parent widget.
        const QPoint origin = static_cast<View*>(parentWidget())->Origin();
        // For languages that are written from right to left the whole form is mirrored, here and nowhere else.
        const int x = mirrored && control->Parent() ? control->Parent()->Width() - at.x - at.w : at.x;
        // Mirrored, a control at x 20 with width 100 in a parent 500 wide lands at 500 - 20 - 100
        // = 380.
        setGeometry(x + origin.x(), at.y + origin.y(), at.w, at.h);
    }
    // A mirrored place depends on the parent's width. The children must be placed anew although
    // their own bounds haven't changed and they reported nothing.
    if (changes.contains(TChange::Bounds) && mirrored && control->AsWindow())
        for (TControl* child : control->AsWindow()->Controls())
            if (View* view = Of(child); view && view->parentWidget() == this)
                view->Take({TChange::Bounds});
    if (changes.contains(TChange::Children) || changes.contains(TChange::Page))
        SyncChildren();
    // Bounds count too, since a control that shrinks to no width or height is hidden. A window is
    // left out.
    if (!isWindow() && (changes.contains(TChange::Visible) || changes.contains(TChange::Bounds)))
        setVisible(Wanted(*control));
    if (changes.contains(TChange::Look))
        switch (std::as_const(*control).Rare().Cursor) {
        case crDefault: unsetCursor(); break;
        case crHandPoint: setCursor(Qt::PointingHandCursor); break;
        case crHourGlass: setCursor(Qt::WaitCursor); break;
        case crIBeam: setCursor(Qt::IBeamCursor); break;
        case crCross: setCursor(Qt::CrossCursor); break;
        case crSizeWE: setCursor(Qt::SplitHCursor); break;
        case crSizeNS: setCursor(Qt::SplitVCursor); break;
        default: setCursor(Qt::ArrowCursor);
        }
    update();
}

static View* Make(TControl& control, QWidget* parent)
{
    // The makers are asked in this order and the first that knows the control wins. A control that
    // none knows gets the plain View, which paints nothing but still handles mouse, hints and
    // cursor.
    for (TViewMaker make :
        {MakeField, MakeButton, MakeContainer, MakeList, MakeTree, MakeGrid, MakeWebView, MakePageView})
        if (View* view = make(control, parent))
            return view;
    return new View(control, parent);
}

void View::SyncChildren()
{
    TWinControl* window = control->AsWindow();
    if (!window)
        return;
    std::vector<View*> views;
    for (TControl* child : window->Controls()) {
        View* view = Of(child);
        // The control has moved here from another parent. setParent hides the widget and its place
        // is now counted from another origin, so everything is taken over again.
        if (view && view->parentWidget() != this) {
            view->setParent(this);
            view->Take(everything);
        } else if (view) {
            // Asked even when the child reported nothing: what the parent shows may have changed,
            // as when a page is turned.
            view->setVisible(Wanted(*child));
        } else if (Wanted(*child)) {
            // The first time that the control can be seen. The view made now stays, and is merely
            // hidden when the control is no longer wanted.
            view = Make(*child, this);
            view->Take(everything);
        } else if (!child->peer) {
            auto* sleeper = new Sleeper;
            sleeper->host = this;
            child->peer = sleeper;
        }
        if (view)
            views.push_back(view);
    }
    std::vector<View*> shown;  // as they lie now, from the back to the front
    for (QObject* object : children())
        if (auto* view = dynamic_cast<View*>(object); view && view->control && !view->isWindow()) {
            if (view->control->Parent() == window)
                shown.push_back(view);
            else
                view->deleteLater();
        }
    // raise() puts a widget in front of its siblings, so raising all in order leaves the last in
    // front: A, C, B becomes A, B, C. It is skipped while the order is already right.
    if (shown != views)
        for (View* view : views)
            view->raise();
}

void View::Run(const std::function<void()>& work)
{
    // Without a living control or a form the work isn't done at all. A caller that waits for a
    // result must therefore set its value beforehand, as wheelEvent does with handled.
    if (!control)
        return;
    if (TForm* form = control->Form())
        form->Guard(work);
}

bool View::Active(const TWinControl* of) const
{
    // While no window of the program is active, the focused control still counts as active. If
    // another window of the program is in use, it doesn't.
    return of && of->Focused() && (!QApplication::activeWindow() || isActiveWindow());
}

QStyle::State View::State() const
{
    QStyle::State state = Lit() ? QStyle::State_Enabled : QStyle::State_None;
    if (underMouse())
        state |= QStyle::State_MouseOver;
    if (Active())
        state |= QStyle::State_HasFocus;
    return state;
}

void View::paintEvent(QPaintEvent*)
{
    if (!control)
        return;
    QPainter painter(this);
    painter.setFont(FontOf(*control));
    Paint(painter);
}

// --- the mouse

unsigned ShiftOf(Qt::KeyboardModifiers keys)
{
    return (keys & Qt::ShiftModifier ? unsigned(ssShift) : 0) | (keys & Qt::AltModifier ? unsigned(ssAlt) : 0)
        | (keys & Qt::ControlModifier ? unsigned(ssCtrl) : 0);
}

static TMouseButton ButtonOf(Qt::MouseButton button)
{
    return button == Qt::RightButton ? mbRight : button == Qt::MiddleButton ? mbMiddle : mbLeft;
}

void View::mousePressEvent(QMouseEvent* event)
{
    // On a control that can't be used the form still hears of the press, but no MouseDown, no held
    // button and no click follow.
    if (!Lit())
        return Run([&] { control->Form()->Press(*control); });
    const QPoint at = event->position().toPoint();
    const unsigned shift = ShiftOf(event->modifiers());
    Run([&] {
        // Moving the focus can run handlers that open a box. The release then goes to that box,
        // and a button noted as held here would stay held. The count before and after tells
        // whether this happened.
        const int before = interruptions;
        if (!control->Form()->Press(*control) || !control || interruptions != before)
            return;
        control->MouseDown(ButtonOf(event->button()), shift, at.x(), at.y());
        // MouseDown may have freed the control, so it is asked for again before the button is
        // noted.
        if (control && event->button() == Qt::LeftButton) {
            down = true;
            pressed = at;
            Press(at, shift);
            update();
        }
    });
}

void View::mouseMoveEvent(QMouseEvent* event)
{
    if (!Lit())
        return;
    const QPoint at = event->position().toPoint();
    // The distance is the sum of both directions: 4 across and 3 down make 7 and start a drag, 3
    // and 3 do not. Once begun, the drag goes on even when the mouse comes back to its start.
    if (down && std::as_const(*control).Rare().DragAutomatic && (dragged || (at - pressed).manhattanLength() > 6))
        return DragTo(at, false);
    // Nobody listens to the movement, so the way through the form's guard is spared for each small
    // move.
    if (!down && !std::as_const(*control).Rare().OnMouseMove)
        return Hover(at);
    Run([&] {
        control->MouseMove(ShiftOf(event->modifiers()), at.x(), at.y());
        if (control)
            down ? Drag(at) : Hover(at);
    });
}

void View::mouseReleaseEvent(QMouseEvent* event)
{
    if (!Lit())
        return;
    const QPoint at = event->position().toPoint();
    // A release that ends a drag drops the control. It gives no Lift and no MouseUp, hence no
    // click.
    if (std::exchange(dragged, false)) {
        down = false;
        return DragTo(at, true);
    }
    Run([&] {
        // Only a press that was noted leads to Lift. A release whose press was refused or
        // interrupted gives MouseUp alone.
        if (event->button() == Qt::LeftButton && std::exchange(down, false)) {
            update();
            Lift(at);
        }
        if (control)
            control->MouseUp(ButtonOf(event->button()), ShiftOf(event->modifiers()), at.x(), at.y());
    });
}

TControl& View::Under(QPoint at) const
{
    // childAt may find a plain widget, such as a scroll bar inside a view. The way up leads to the
    // nearest view with a living control, or ends here.
    for (QWidget* widget = childAt(at); widget && widget != this; widget = widget->parentWidget())
        if (const auto* view = dynamic_cast<View*>(widget); view && view->control)
            return *view->control;
    return *control;
}

void View::DragTo(QPoint at, bool drop)
{
    const QPoint onScreen = mapToGlobal(at);
    auto* target = dynamic_cast<View*>(QApplication::widgetAt(onScreen));
    const QPoint there = target ? target->mapFromGlobal(onScreen) : QPoint();
    Run([&] {
        const TRef<TControl> to(target ? target->control : nullptr);
        // Asked at each move and again at the drop, so the answer for the place of release
        // decides. A control is never offered to itself.
        const bool accepted = to && to != control && to->DragOver(control, there.x(), there.y());
        dragged = !drop;
        if (!drop)
            return setCursor(accepted ? Qt::DragMoveCursor : Qt::ForbiddenCursor);
        unsetCursor();
        if (accepted && to)
            to->DragDrop(control, there.x(), there.y());
        // Told whether or not the drop was accepted. The target is null if it was refused, or if
        // it went away meanwhile.
        if (control)
            std::as_const(*control).Rare().OnEndDrag(control, accepted ? to.get() : nullptr, there.x(), there.y());
    });
}

void View::mouseDoubleClickEvent(QMouseEvent* event)
{
    // A quick second press with another button, or on a control that can't be used, is treated as
    // an ordinary press.
    if (!Lit() || event->button() != Qt::LeftButton)
        return mousePressEvent(event);
    Run([&] { DoublePress(event->position().toPoint(), ShiftOf(event->modifiers())); });
}

void View::Lift(QPoint at)
{
    if (rect().contains(at))
        control->Click();
}

void View::DoublePress(QPoint, unsigned) { control->DblClick(); }

void View::wheelEvent(QWheelEvent* event)
{
    const QPoint turned = event->angleDelta();
    const bool sideways = std::abs(turned.x()) > std::abs(turned.y()) || event->modifiers() & Qt::ShiftModifier;
    const int angle = turned.x() + turned.y();
    bool handled = false;
    if (Lit()) {
        // The handler gets whole notches, so an angle of -240 arrives as -2 and 60 as 0. Wheel
        // gets the angle itself, and only if the handler left the turn unhandled.
        if (std::as_const(*control).Rare().OnMouseWheel)
            Run([&] { control->Rare().OnMouseWheel(control, ShiftOf(event->modifiers()), angle / 120, handled); });
        if (control && !handled)
            Run([&] { handled = Wheel(angle, sideways); });
    }
    event->setAccepted(handled);  // else the container around it may scroll
}

// The key asks about the cell that has the focus, wherever the mouse is.
static QPoint PlaceOfFocus(const TControl& control, QPoint elsewhere)
{
    // The grid's Draw is used only to learn where its cells lie, and nothing is painted. A current
    // cell at x 40 with width 60 gives 70, its middle. Without a current cell the given place
    // stays.
    if (const auto* grid = dynamic_cast<const TCustomGrid*>(&control))
        grid->Draw([&](const TBounds& cell, const TCellLook& look) {
            if (look.current)
                elsewhere = {cell.x + cell.w / 2, cell.y + cell.h / 2};
        });
    return elsewhere;
}

void View::contextMenuEvent(QContextMenuEvent* event)
{
    if (!Lit())
        return;
    const QPoint at =
        event->reason() == QContextMenuEvent::Keyboard ? PlaceOfFocus(*control, event->pos()) : event->pos();
    Run([&] { ShowContextMenu(*control, at, mapToGlobal(at)); });
}

void View::enterEvent(QEnterEvent*)
{
    update();
    // Without a handler only the repaint is needed, which shows the changed state under the mouse.
    if (control && std::as_const(*control).Rare().OnMouseEnter)
        Run([&] { control->Rare().OnMouseEnter(control); });
}

void View::leaveEvent(QEvent*)
{
    update();
    if (control && std::as_const(*control).Rare().OnMouseLeave)
        Run([&] { control->Rare().OnMouseLeave(control); });
}

// --- keys: all of them belong to the form

void View::keyPressEvent(QKeyEvent* event)
{
    if (control && control->Form())
        PressKey(*control->Form(), event);
}

void View::keyReleaseEvent(QKeyEvent* event)
{
    if (control && control->Form())
        ReleaseKey(*control->Form(), event);
}

bool View::event(QEvent* event)
{
    switch (event->type()) {
    // Accepting this makes Qt deliver the key as an ordinary press instead of matching it with
    // shortcuts, so it reaches keyPressEvent and the form.
    case QEvent::ShortcutOverride: event->accept(); return true;
    case QEvent::ToolTip: {
        const auto* help = static_cast<QHelpEvent*>(event);
        // Only the part before the first bar is shown: "Save|Saves the file" gives "Save". An
        // empty hint leaves the event unaccepted.
        const QString hint =
            control && control->ShowHint() ? control->HintAt(help->x(), help->y()).section('|', 0, 0) : QString();
        if (hint.isEmpty())
            event->ignore();
        else
            QToolTip::showText(help->globalPos(), hint, this);
        return true;
    }
    default: return QWidget::event(event);
    }
}

// --- fonts and colours

QFont FontOf(const TControl& control)
{
    QFont font = QApplication::font();
    const TFont& wished = control.Font();
    if (!wished.Name.isEmpty())
        font.setFamily(wished.Name);
    if (wished.Height != font.pixelSize())
        font.setPixelSize(wished.Height);
    // Without any style the application font's own weight and slant remain. With one, all four
    // traits are set, so underline alone also means normal weight.
    if (wished.Style.Bits()) {
        font.setWeight(wished.Style.contains(fsBold) ? QFont::DemiBold : QFont::Normal);
        font.setItalic(wished.Style.contains(fsItalic));
        font.setUnderline(wished.Style.contains(fsUnderline));
        font.setStrikeOut(wished.Style.contains(fsStrikeOut));
    }
    return font;
}

QColor ColorOf(TColor colour, const QColor& byTheme)
{
    switch (colour) {
    case clDefault:
    case clNone: return byTheme;
    case clWindow: return look::Surface;
    case clWindowText:
    case clBtnText: return look::Text;
    case clHighlight: return look::Accent;
    case clHighlightText: return look::Surface;
    case clBtnFace: return look::Window;
    case clBtnShadow: return look::FieldLine;
    case clGrayText: return look::Faint;
    // QColor reads such a number with red in the highest place, the reverse of the order used for
    // a TColor below.
    case clInfoBk: return QColor(0xFFF8DC);
    case clInfoText: return look::Text;
    // The lowest byte is red: 0xFF8000 gives red 0, green 128, blue 255. A value with anything in
    // the top byte that isn't listed above is no plain colour and gets the one from the theme.
    default: return colour >> 24 ? byTheme : QColor(colour & 0xFF, colour >> 8 & 0xFF, colour >> 16 & 0xFF);
    }
}
