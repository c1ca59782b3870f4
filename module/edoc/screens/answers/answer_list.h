// The list in which received documents are answered: those that wait are accepted or refused, which makes drafts; on
// the second page drafts are sent or deleted. Its two forms are below.
#pragma once
#include "module/edoc/engine/answers/answer_lists.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/korvan_grid2.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/edit.h"
#include "platform/ui/controls/tool_bar.h"
// The declaration is enough here, since the type is used just as the return type of methods
// declared below. A source file that calls them needs its full definition.
struct TEDocumentView;

// Holds what both kinds of list have in common: pages, grids, selection, questions and logs. A
// derived form supplies the steps that depend on the document through the pure virtual methods,
// and this class decides when they run.
class TAnswerListForm : public TFormChild {
public:
    bool NeedsFormNavigator() const override { return false; }
    // clang-format off
    Ctl<TPageControl> pc{this, "pc", {.align = alClient}};
    // Each control names its parent in its first argument. Members are initialised in the order of
    // declaration, so a parent must stay above its children.
    Ctl<TTabSheet> tsFaturalar{pc, "tsFaturalar"};
    Ctl<TToolBar> tbFaturalar{tsFaturalar, "tbFaturalar", {.align = alTop}};
    // SelectClick recognises this button and tbSelectAll2 by comparing the sender; any other
    // sender clears the selection.
    Ctl<TToolButton> tbSelectAll1{tbFaturalar, "tbSelectAll1", {.msg = 4163, .click = ON(SelectClick)}};
    Ctl<TToolButton> tbClearAll1{tbFaturalar, "tbClearAll1", {.msg = 4345, .click = ON(SelectClick)}};
    Ctl<TToolButton> tbHepsiKabul{tbFaturalar, "tbHepsiKabul", {.msg = 4962, .click = ON(tbHepsiKabulClick)}};
    Ctl<TToolButton> tbHepsiRet{tbFaturalar, "tbHepsiRet", {.msg = 4963, .click = ON(tbHepsiRetClick)}};
    Ctl<TToolButton> btnRefresh{tbFaturalar, "btnRefresh", {.msg = -5666, .click = ON(btnRefreshClick)}};
    Ctl<TToolButton> tbEFaturaOlustur{tbFaturalar, "tbEFaturaOlustur", {.msg = 4346, .click = ON(tbEFaturaOlusturClick)}};
    Ctl<TKorvanGrid2> cxFat{tsFaturalar, "cxFat", {.align = alClient, .dblclick = ON(cxFatDblClick)}};
    Ctl<TGroupBox> grpFatOzet{tsFaturalar, "grpFatOzet", {.msg = 3459, .align = alBottom}};
    // Takes the course of making drafts. It is emptied before a new run and on the way back from
    // the drafts.
    Ctl<TMemo> InvoiceLog{grpFatOzet, "InvoiceLog", {.align = alClient}};
    Ctl<TTabSheet> tsTaslaklar{pc, "tsTaslaklar"};
    Ctl<TToolBar> tbTaslaklar{tsTaslaklar, "tbTaslaklar", {.align = alTop}};
    Ctl<TToolButton> tbSelectAll2{tbTaslaklar, "tbSelectAll2", {.msg = 4163, .click = ON(SelectClick)}};
    Ctl<TToolButton> tbClearAll2{tbTaslaklar, "tbClearAll2", {.msg = 4345, .click = ON(SelectClick)}};
    Ctl<TToolButton> tbTaslakSil{tbTaslaklar, "tbTaslakSil", {.msg = 3462, .click = ON(tbTaslakSilClick)}};
    Ctl<TToolButton> tbZarfOlustur{tbTaslaklar, "tbZarfOlustur", {.msg = 31811, .click = ON(tbZarfOlusturClick)}};
    Ctl<TKorvanGrid2> cxTaslak{tsTaslaklar, "cxTaslak", {.align = alClient, .dblclick = ON(cxTaslakDblClick)}};
    Ctl<TGroupBox> grpTasOzet{tsTaslaklar, "grpTasOzet", {.msg = 3459, .align = alBottom}};
    // Takes the lines that SendDraft writes through its log; it is emptied when a sending begins.
    Ctl<TMemo> EnvelopeLog{grpTasOzet, "EnvelopeLog", {.align = alClient}};
    // clang-format on

protected:
    // Message numbers, not texts. They are all integers in one aggregate, so a caller that fills
    // them by position must keep this order; the compiler would not notice a swap.
    struct TTexts {  // of the catalogue
        int documents, drafts, askDrafts, drafted, askDeletion, askSending;
    };
    TAnswerListForm(TComponent* owner, const char* name, int caption, TAnswered kind, const TTexts& texts);
    void FormCreate(TComponent* sender) override;

    // One selected row as read from the grid, so it is as old as the last load. The time of
    // recording and the answer are kept beside the received document because the test for lateness
    // needs both.
    struct TChosenDocument : TReceivedInvoice {
        QDateTime recorded;
        bool refuses = false;
    };
    std::vector<TChosenDocument> ChosenDocuments() const;  // in the order shown
    bool TellLate(const TReceivedInvoice& document, const QDateTime& recorded, bool refuses) const;  // false: in time
    // The caller passes the making of one draft as a function, so a derived form can run its own
    // way of answering with the same log and the same handling of failures.
    void MakeDrafts(
        const std::vector<TChosenDocument>& chosen, const std::function<void(const TChosenDocument&)>& make);

    // Returning normally counts as success and is logged as such. Failure must be thrown: a
    // std::runtime_error is logged and the next document follows, while an EConnectionError ends
    // the run.
    virtual void MakeDraft(const TChosenDocument& document) = 0;
    // An empty text means that the answer is in time; any other text is shown to the user and
    // stops the whole batch. It is asked both before drafts are made and before they are sent.
    virtual QString LateAnswer(const TReceivedInvoice& document, const QDateTime& recorded, bool refuses) const = 0;
    // Called once for each draft found, after the whole choice has passed the test for lateness.
    // Lines given to the log appear in EnvelopeLog.
    virtual bool SendDraft(const TAnswerDraft& draft, const TAnswerLog& log) = 0;
    virtual TEDocumentView ViewOfDocument(const QString& uuid) const = 0;  // no text: it is not there any more
    // Empty XML in the result opens no viewer, as with a document.
    virtual TEDocumentView ViewOfDraft(const QString& id, const QString& uuid) const = 0;

private:
    void ShowDocuments();
    void ShowDrafts();
    QStringList ChosenDrafts() const;  // their ids
    void Mark(const QString& answer);

    // Loads the page that is about to appear. The flag by which a change could be forbidden is
    // left alone.
    void pcChanging(TComponent*, bool&);
    void SelectClick(TComponent* button);
    void tbHepsiKabulClick(TComponent*);
    void tbHepsiRetClick(TComponent*);
    void btnRefreshClick(TComponent*) { ShowDocuments(); }
    void tbEFaturaOlusturClick(TComponent*);
    void tbTaslakSilClick(TComponent*);
    void tbZarfOlusturClick(TComponent*);
    void cxFatDblClick(TComponent*);
    void cxTaslakDblClick(TComponent*);

    // Picks the statements for both grids as well as the titles and fields of their columns, so it
    // is fixed for the life of the form.
    const TAnswered kind;
    // A copy, so the argument of the constructor may be a temporary.
    const TTexts texts;
};

// Fills in the steps for invoices and adds no controls of its own to the shared form.
class TResponseFaturaListesiForm : public TAnswerListForm {  // program 87
public:
    explicit TResponseFaturaListesiForm(TComponent* owner);
private:
    void MakeDraft(const TChosenDocument& invoice) override;
    QString LateAnswer(const TReceivedInvoice& invoice, const QDateTime& recorded, bool refuses) const override;
    bool SendDraft(const TAnswerDraft& draft, const TAnswerLog& log) override;
    TEDocumentView ViewOfDocument(const QString& uuid) const override;
    TEDocumentView ViewOfDraft(const QString& id, const QString& uuid) const override;
};

class TResponseIrsaliyeListesiForm : public TAnswerListForm {  // program 131; its menu answers line by line
public:
    explicit TResponseIrsaliyeListesiForm(TComponent* owner);
    // Declared before its item, which takes it as parent.
    Own<TPopupMenu> IrsBazPopUpMenu{this, "IrsBazPopUpMenu"};
    MenuItem UygulamaYant1{IrsBazPopUpMenu, "UygulamaYant1", {.msg = 4784, .click = ON(UygulamaYant1Click)}};
private:
    void MakeDraft(const TChosenDocument& waybill) override;
    QString LateAnswer(const TReceivedInvoice& waybill, const QDateTime& recorded, bool refuses) const override;
    bool SendDraft(const TAnswerDraft& draft, const TAnswerLog& log) override;
    TEDocumentView ViewOfDocument(const QString& uuid) const override;
    TEDocumentView ViewOfDraft(const QString& id, const QString& uuid) const override;
    void IrsBazPopUpMenuPopup(TComponent*);
    void UygulamaYant1Click(TComponent*);
};
