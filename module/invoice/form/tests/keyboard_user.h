// A user who has nothing but a keyboard. A road is the text of his keys, "\n" being Enter and "{F5}" that key; "{…}"
// presses none, and waits until the window has closed by itself. What opens on the way takes the next keys.
#pragma once
#include "module/entry/exports.h"
#include "platform/base/check.h"
#include "platform/ui/form.h"
#include "platform/ui/loss_question.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"
#include <QRegularExpression>

class TKeyboardUser : public IDesktop {
public:
    TKeyboardUser() { Desktop = this; }
    ~TKeyboardUser() override { Desktop = nullptr; }

    // From the form that the menu opens; answers how many keys it took.
    int Walk(TBasisClass& session, int module, int program, const QString& road)
    {
        while (InvoiceModule()->CloseActiveModulForm(session))
            ProcessMessages();
        InvoiceModule()->OpenModulProgram(session, module, program);
        Settle();
        const TPreparedAnswers none({});
        static const QRegularExpression key("\\{([^}]+)\\}|(.)", QRegularExpression::DotMatchesEverythingOption);
        for (auto next = key.globalMatch(road); next.hasNext();)
            keys += next.next().captured(0);
        const int count = int(keys.size() - keys.count("{…}"));
        while (!keys.isEmpty()) {
            Press(keys.takeFirst());
            Settle();
        }
        return count;
    }
    QStringList told;  // what boxes have said

private:
    static void Settle()
    {
        while (ProcessMessages()) {
        }
    }
    static void Press(const QString& key)
    {
        TForm& form = *Screen().ActiveForm();
        form.Guard([&] {
            if (key.size() > 1)
                form.Key(uint16_t(VK_F1 + key.mid(2, key.size() - 3).toInt() - 1));
            else
                form.Type(key.toUtf8());
        });
    }
    QString Next(const QString& where)
    {
        if (!keys.isEmpty())
            return keys.takeFirst();
        std::printf("no key is left for %s\n", qPrintable(where));
        failures++;
        return "\n";
    }
    void Show(TForm&) override {}
    void RunModal(TForm& form) override
    {
        for (ended.removeAll(&form); !ended.contains(&form);)
            if (!ProcessMessages()) {
                if (keys.value(0) == "{…}")
                    WaitMessage(10);
                else
                    Press(Next(form.Name()));
            }
        if (keys.value(0) == "{…}")
            keys.removeFirst();
    }
    void EndModal(TForm& form) override { ended += &form; }
    int Question(const QString& text, int kind) override
    {
        told += text;
        Next(text);  // Enter takes the first answer
        return !IsQuestion(kind) ? mrOk : kind == mkYesNoCancel || kind == mkYesNoLoss ? mrNo : mrYes;
    }
    int Dialog(TCommonDialog&) override { return mrCancel; }
    void Popup(TPopupMenu&, int, int) override {}
    QString ClipboardText() override { return {}; }
    void SetClipboardText(const QString&) override {}

    QStringList keys;
    QList<TForm*> ended;
};
