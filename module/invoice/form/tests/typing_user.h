// A user at the entry form, for tests.
#pragma once
#include "module/entry/exports.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"

// Drives the invoice entry form as somebody at the keyboard would. Open closes whatever is active
// and starts a program, Enter brings the focus to a named field and types there, and Header, Line
// and Confirm build on Enter. Form looks up the active form anew at each call, so it is null while
// another kind of window is in front. Boxes that Answers deals with leave their text in told, and
// a field that cannot be reached counts in failures.
struct TTypingUser {  // types, moves on with Enter, answers boxes
    TBasisClass& session;
    QStringList told{};                            // what boxes have said
    std::function<void(const QString&)> during{};  // done while a box is open

    TGnlFatFrm* Form() const { return dynamic_cast<TGnlFatFrm*>(Screen().ActiveForm()); }
    TGnlFatFrm* Open(int program)
    {
        // Repeated until nothing more closes; the messages in between let one closing finish
        // before the next is asked for.
        while (InvoiceModule()->CloseActiveModulForm(session))
            ProcessMessages();
        InvoiceModule()->OpenModulProgram(session, 1, program);
        ProcessMessages();
        return Form();
    }
    // The handlers keep a pointer to this user, who must outlive them.
    TAnswers Answers()
    {
        TAnswers answers;
        answers.Form = [this](TForm& box) {
            for (TWinControl* field : box.TabOrderList())
                if (field->Name() == "memAciklama")
                    Hear(field->Text());
            box.ModalResult = mrOk;
            return true;
        };
        answers.Question = [this](const QString& text, int kind) {
            Hear(text);
            return IsQuestion(kind) ? int(mrYes) : int(mrOk);
        };
        return answers;
    }
    // In a line he goes on with Tab, which visits all fields; from the stock Enter leads to the quantity.
    void Enter(const char* field, const QString& text = {}) const
    {
        const bool inGrid = Form() && Form()->Grid && Form()->SayfaKontrol->ActivePage() == Form()->KalemTS;
        // Gives up after 60 presses, so a field that is not on the way ends as a failure below and
        // not in an endless loop.
        for (int i = 0; inGrid && i < 60 && Form() && Form()->ActiveControl()->Name() != field; i++)
            Form()->Type("\n");  // from row to row
        QString typed = text;
        if (typed.endsWith('\n') && Form() && !inGrid && Form()->_KalemGrp && qstrcmp(field, "Kod") != 0)
            if (const auto* part = dynamic_cast<const TControl*>(Form()->FindComponent(field));
                part && Form()->_KalemGrp->Contains(part))
                typed.replace('\n', '\t');
        if (TypeInto(field, typed.toUtf8()))
            return;
        std::printf("no way to %s from %s\n", field,
            Form() && Form()->ActiveControl() ? qPrintable(Form()->ActiveControl()->Name()) : "nowhere");
        failures++;
    }
    void Header(const char* number, const char* customer = "120001") const
    {
        // The number goes to whatever field has the focus after opening, so Header must come
        // directly after Open.
        Form()->Type(number);
        Form()->Type("\n");
        Enter("CariKod", QString(customer) + '\n');
    }
    void Line(const char* stock, const char* quantity, const char* price, const char* discount = nullptr) const
    {
        Enter("Kod", QString(stock) + '\n');
        Enter("Miktar", QString(quantity) + '\n');
        Enter("Fiyat", QString(price) + '\n');
        if (discount)
            Enter("Iskonto1", QString(discount) + '\n');
        Enter("Kod");  // the last field has stored the line
    }
    void Totals() const
    {
        Form()->Key(VK_F5);
        ProcessMessages();
    }
    void Confirm() const { Enter("ToplamOKBtn", "\n"); }
private:
    void Hear(const QString& text)
    {
        // Noted first, so that during already finds the text in told.
        told.append(text);
        if (during)
            during(text);
    }
};

inline void Run(const QString& sql) { NeededSession().Connection().run(sql.toStdString()); }
// The argument is what follows SET and goes to all rows; without the refresh the session would go
// on with the parameters it has read before.
inline void Parameter(const char* setting) { Run(QString("update tblsfatuprm set ") + setting), RefreshFatParams(); }
