// Fields that hold a text, and what drops down from them.
#pragma once
#include "platform/desktop/view.h"
#include "platform/ui/controls/edit.h"
#include <QBasicTimer>

class EditView : public View {
public:
    EditView(TTextControl& edit, QWidget* parent);
protected:
    void Take(TChanges changes) override;
    void Paint(QPainter&) override;
    void Press(QPoint at, unsigned shift) override;
    void Drag(QPoint at) override;
    void DoublePress(QPoint at, unsigned shift) override;
    virtual QRect TextArea() const { return rect().adjusted(Padding, 1, -Padding, -1); }
    void focusInEvent(QFocusEvent*) override;
    void focusOutEvent(QFocusEvent*) override;
    void timerEvent(QTimerEvent*) override;
    void inputMethodEvent(QInputMethodEvent*) override;
    QVariant inputMethodQuery(Qt::InputMethodQuery) const override;
    void dragEnterEvent(QDragEnterEvent*) override;
    void dropEvent(QDropEvent*) override;
    static constexpr int Padding = 6;
private:
    struct Line;
    int Shift(const Line& line) const;   // where the text begins, scrolled as far as the caret needs
    void Place(QPoint at, bool extend);  // the caret
    void Blink();
    std::optional<QPoint> firstClick;  // while its button is down: the text stays marked as a whole
    QBasicTimer blink;
    bool caretOn = false;
    QString composing;
    mutable int scrolled = 0;
};
