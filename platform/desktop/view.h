// What shows one control. A view holds nothing of its own: it reads the control whenever it paints. Changes are
// collected and taken over once in a turn of the event loop; what the user does goes to the form.
#pragma once
#include "platform/desktop/style.h"
#include "platform/ui/form.h"
#include <QPainter>
#include <QWidget>

using TChanges = TSetOf<TChange>;

inline int interruptions = 0;  // boxes and modal forms so far: one that opened during a press has eaten the release

class View : public QWidget, public TPeer {
public:
    View(TControl& shown, QWidget* parent);
    ~View() override;
    void Changed(TControl&, TChange what) final;
    static void Settle();                              // takes over what has changed until now
    static View* Of(const TControl* control);          // null while nothing shows it
    const TControl* Shown() const { return control; }  // null once it is freed

protected:
    virtual void Take(TChanges changes);  // bounds, visibility, hint, pointer; then paints anew
    virtual void Vanish();                // its control is gone
    virtual void Paint(QPainter&) {}
    virtual QPoint Origin() const { return {}; }       // of the controls inside
    virtual void Press(QPoint, unsigned /*shift*/) {}  // left button, after the focus has moved
    virtual void Drag(QPoint) {}                       // while it is held
    virtual void Hover(QPoint) {}
    virtual void Lift(QPoint at);  // clicks, when the mouse is still above the control
    virtual void DoublePress(QPoint at, unsigned shift);
    virtual bool Wheel(int /*notches*/, bool /*sideways*/) { return false; }

    template <class T = TControl> T& As() const { return static_cast<T&>(*control); }
    bool Alive() const { return control; }
    // a handler's work: the form's session, errors told; the view may be dead afterwards
    void Run(const std::function<void()>& work);
    bool Lit() const { return control && control->Usable(); }
    bool Active(const TWinControl*) const;  // has the focus, in the window that is in use
    bool Active() const { return control && Active(control->AsWindow()); }
    QStyle::State State() const;  // for the drawing routines
    void SyncChildren();
    TControl& Under(QPoint at) const;  // the innermost control there, in a living view

    void paintEvent(QPaintEvent*) override;
    void mousePressEvent(QMouseEvent*) override;
    void mouseMoveEvent(QMouseEvent*) override;
    void mouseReleaseEvent(QMouseEvent*) override;
    void mouseDoubleClickEvent(QMouseEvent*) override;
    void wheelEvent(QWheelEvent*) override;
    void contextMenuEvent(QContextMenuEvent*) override;
    void enterEvent(QEnterEvent*) override;
    void leaveEvent(QEvent*) override;
    void keyPressEvent(QKeyEvent*) override;
    void keyReleaseEvent(QKeyEvent*) override;
    bool focusNextPrevChild(bool) override { return false; }  // the form knows the order
    bool event(QEvent*) override;

private:
    void DragTo(QPoint at, bool drop);  // the control itself is dragged over others
    TControl* control;
    TChanges pending;
    int queued = -1;  // its place in the queue
    bool down = false, dragged = false;
    QPoint pressed;
    friend struct Sleeper;
};

using TViewMaker = View* (*)(TControl&, QWidget* parent);  // null: another kind of control
View* MakeField(TControl&, QWidget*);
View* MakeButton(TControl&, QWidget*);
View* MakeList(TControl&, QWidget*);
View* MakeTree(TControl&, QWidget*);
View* MakeContainer(TControl&, QWidget*);
View* MakeGrid(TControl&, QWidget*);
View* MakeWebView(TControl&, QWidget*);
View* MakePageView(TControl&, QWidget*);

unsigned ShiftOf(Qt::KeyboardModifiers);
QFont FontOf(const TControl&);
QColor ColorOf(TColor, const QColor& byTheme);
