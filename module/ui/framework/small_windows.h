// Small windows that many forms share: one value from the user, and "please wait".
#pragma once
#include "module/ui/controls/table_picker.h"
#include <QVariant>
class TWinControl;

enum TInputType : uint8_t { iString, iInteger, iFloat, iDateTime, iDate, iTime, iCombo };

struct TInputRequest {
    QString caption;
    TInputType type = iString;
    QString warning{};      // stands above the field
    QStringList choices{};  // of iCombo
    QVariant initial{};     // an amount always starts empty
    int maxLength = 0;
    bool range = false;                               // from and to
    const TPickerDef* picker = nullptr;               // a button beside the field
    std::function<QString()> pick{};                  // the same with a list of the caller's own; empty: none chosen
    std::function<void(TWinControl&)> exit{};         // when a field is left
    std::function<bool(const QVariant&)> validate{};  // false: the window stays
};
// Empty when it was left without an answer. A choice answers its place and its text; a range answers both ends.
QVariant ShowInputBox(const TInputRequest& request);

void ShowIntegrationDate();  // asks for the session's working date: new records bear it

void ShowHintWindow(const QString& text);  // at the mouse, until it moves; an empty text takes it away

class TWaitDialog {  // shown until the end of the block; needs no display
public:
    // It steps aside while the user is asked something, unless closeAuto is off.
    explicit TWaitDialog(const QString& message, const QString& caption = {}, bool closeAuto = true);
    ~TWaitDialog();
    [[nodiscard]] static TWaitDialog ShowWaitDialog(
        const QString& caption, const QString& message, bool closeAuto = true)
    {
        return TWaitDialog(message, caption, closeAuto);
    }
    static void CloseAndFree();  // the thread's innermost one goes before its block ends
    TWaitDialog(const TWaitDialog&) = delete;
    void SetWaitMessage(const QString& message);
    static void UpdateWaitMessage(const QString& message);  // of the thread's innermost one; nothing without one
private:
    TRef<class TForm> form;
    TWaitDialog* const outer;
};
