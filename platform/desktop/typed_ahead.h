// Keys that come while a message is on its way to the screen, or before anybody can have read it.
#pragma once
#include <QKeyEvent>
#include <QPointer>
#include <QWidget>

class TypedAhead : public QObject {
public:
    TypedAhead(QWidget& message, bool workGoesOn);  // lives as long as the message is open
    ~TypedAhead() override;
    static void Seen(const QKeyEvent&);  // it has reached a form
protected:
    bool eventFilter(QObject* at, QEvent*) override;
private:
    bool Keeps(const QKeyEvent&);
    bool OnTop() const;
    const QPointer<QWidget> message, modalBelow;
    TypedAhead* const below;
    const bool workGoesOn;
    bool afterLetter = false, passing = false;
};
