// What opens below a field. Keys still go to the form; a click outside closes it.
#pragma once
#include "platform/desktop/view.h"
#include "platform/desktop/window.h"
#include <QKeyEvent>
#include <QScreen>

class DropDown : public QWidget {
public:
    DropDown(View& from, TWinControl& c, std::function<void()> onClose)
        : QWidget(&from, Qt::Popup | Qt::FramelessWindowHint), field(from), control(&c), closed(std::move(onClose))
    {}
    void Open(QSize size)
    {
        resize(size);
        const QRect screen = field.screen()->availableGeometry();
        QPoint at = field.mapToGlobal(QPoint(0, field.height() + 1));
        // Opens above the field where there is no room below. With the screen ending at 1079, a
        // field at 1000 that is 22 high and a popup of 200, it would start at 1023 and end too
        // low, so it goes to 799.
        if (at.y() + height() > screen.bottom())
            at.setY(field.mapToGlobal(QPoint()).y() - height() - 1);
        // The inner qMax keeps the bounds in order when the popup is wider than the screen; its
        // left edge then wins.
        at.setX(qBound(screen.left(), at.x(), qMax(screen.left(), screen.right() - width())));
        move(at);
        show();
    }
protected:
    void keyPressEvent(QKeyEvent* event) override
    {
        if (control && control->Form())
            PressKey(*control->Form(), event);
    }
    void mousePressEvent(QMouseEvent* event) override
    {
        if (rect().contains(event->position().toPoint()))
            return;
        const bool again = field.rect().contains(field.mapFromGlobal(event->globalPosition().toPoint()));
        // Otherwise Qt may deliver the press again to the field, which would open the popup anew.
        setAttribute(Qt::WA_NoMouseReplay, again);  // a click on the field itself closes the list, and no more
        close();
    }
    void closeEvent(QCloseEvent* event) override
    {
        QWidget::closeEvent(event);
        // Runs for a close by key, click or code; control is tested because the field may be gone
        // by then.
        if (control && control->Form())
            control->Form()->Guard(closed);
    }
    View& field;
    TRef<TWinControl> control;
private:
    std::function<void()> closed;
};
