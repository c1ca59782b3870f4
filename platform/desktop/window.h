// The window of a form: its menu bar, its size and state, and the keys that reach it.
#pragma once
#include "platform/desktop/view.h"
#include <QEventLoop>
class QMenuBar;
class QMimeData;

class FormWindow : public View {
public:
    static FormWindow& Of(TForm& form);   // makes it where there is none
    void Open(QWidget* above = nullptr);  // shows it and brings it to the front
    void RunModal();
    void EndModal();
    static void Settled();        // all views have taken over their changes
    void OpenMenu(QChar letter);  // by Alt and the letter after "&"; without a letter the first one
    QImage Picture();             // as it looks now, also when it is not on the screen
protected:
    void Take(TChanges changes) override;
    void Vanish() override;
    void Paint(QPainter&) override;
    QPoint Origin() const override;
    void closeEvent(QCloseEvent*) override;
    void hideEvent(QHideEvent*) override;
    void resizeEvent(QResizeEvent*) override;
    void moveEvent(QMoveEvent*) override;
    void changeEvent(QEvent*) override;
    void dragEnterEvent(QDragEnterEvent*) override;
    void dragMoveEvent(QDragMoveEvent*) override;
    void dropEvent(QDropEvent*) override;
private:
    explicit FormWindow(TForm& form);
    void FitMenu();
    void Leave();
    void LeaveBehind(FormWindow* next, int looks);
    void SetPlace();
    void MoveFocus();
    void ShowFocus(TWinControl* now);
    QEventLoop* loop = nullptr;  // while it is modal
    QMenuBar* menuBar = nullptr;
    TRef<TWinControl> focused;
    bool placed = false, placing = false, leaving = false;
};

QStringList FilesIn(const QMimeData&);  // that are dragged

void PressKey(TForm&, QKeyEvent*);
void ReleaseKey(TForm&, QKeyEvent*);
