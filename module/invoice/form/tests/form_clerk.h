// Users who work at the same time, each at an entry form of his own session, for tests.
#pragma once
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "platform/ui/screen.h"

// Lets one test play several users in turn, each a TFormClerk with his own session, document
// number and entry form. Do and OpenForm put that session in force for their own length, so steps
// of different clerks can be interleaved. A clerk first opens his document, through Begin or
// Step::Open; later steps do nothing once the form has closed. Each action ends by draining
// messages, so the next one meets a form at rest.
inline void Settle()
{
    while (ProcessMessages()) {
    }
}

// Returns a list of its own, so CloseAll can close forms without walking the screen's list while
// it changes.
inline std::vector<TGnlFatFrm*> OpenForms()
{
    std::vector<TGnlFatFrm*> forms;
    for (TForm* any : Screen().Forms())
        if (auto* form = dynamic_cast<TGnlFatFrm*>(any))
            forms.push_back(form);
    return forms;
}

inline void CloseAll()
{
    for (TGnlFatFrm* form : OpenForms())
        form->CloseForm();
    Settle();
}

enum class Step { Open, AddLine, DeleteLine, Confirm, Delete };

// Keeps a reference to the session, which must outlive the clerk.
class TFormClerk {
public:
    TFormClerk(TBasisClass& own, int documentNumber, TAltFat documentKind = afSFat)
        : session(own), number(documentNumber), kind(documentKind)
    {}
    void Begin()  // a document of two lines, not confirmed
    {
        Do(Step::Open);
        // One piece at 100 and two at 80, 260 before tax. The empty Enter after each price passes
        // what follows it.
        Type("STK-001\n1\n100\n\nSTK-003\n2\n80\n\n");
    }
    void Do(Step step)
    {
        const SessionScope inForce(&session);
        if (step == Step::Open)
            return Open();
        if (!form)  // closed with its document
            return;
        switch (step) {
        case Step::AddLine:
            Turn(form->KalemTS);
            Navigate(naInsert);
            Type("STK-002\n");
            Into("Miktar", "1\t");
            Into("Fiyat", "250\t");
            Into("Kod");
            return Navigate(naCancel);  // a line that was refused
        case Step::DeleteLine:
            Turn(form->KalemTS);
            Navigate(naFirst);
            return Navigate(naDelete);
        case Step::Confirm:
            Turn(form->KayitTS);
            form->Event([this] { form->Toplamlar->ToplamOKBtn->Click(); });
            return Settle();
        default: Turn(form->UstTS); return Navigate(naDelete);
        }
    }
    void Type(const QByteArray& keys) const
    {
        // Key by key, because one key can move the cursor or change the page the next one is meant
        // for.
        for (const char key : keys) {
            form->Type(QByteArray(1, key).constData());
            Settle();
        }
    }
    void Into(const char* field, const char* text = "") const  // over what stands there
    {
        if (!form)
            return;
        form->Show();
        if (!TypeInto(field))
            return;
        // Selected, so that the typed text replaces the old value instead of joining it.
        if (auto* edit = dynamic_cast<TCustomEdit*>(form->ActiveControl()))
            edit->SelectAll();
        Type(text);
    }
    void Navigate(TNavAction action) const
    {
        if (form)
            form->Perform(ToForm::Navigate, action, 0);
        Settle();
    }
    void Turn(TTabSheet* page) const
    {
        form->Event([&] { form->SayfaKontrol->SelectPage(page); });
        Settle();
    }
    void OpenForm()
    {
        const SessionScope inForce(&session);
        form = TGnlFatFrm::FormOlustur(nullptr, kind);
        Settle();
        if (form->SayfaKontrol->ActivePage() == form->SipTS)
            TypeInto("SipAktarBtn", "\n");  // on to the header
    }
    void FillHeader() const
    {
        if (form->ActiveControl() == form->CariKod)
            Type("120001\n");
        Turn(form->KalemTS);
    }
    TRef<TGnlFatFrm> form;

private:
    void Open()
    {
        OpenForm();
        Type(QByteArray::number(number) + '\n');
        FillHeader();
    }
    TBasisClass& session;
    const int number;
    const TAltFat kind;
};
