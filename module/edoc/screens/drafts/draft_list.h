// The documents that wait for their e-document, and the drafts that wait to be sent: two pages, shown modal by the
// criteria screens. Choosing, the runs with their log and progress, and the envelopes are the same for all e-documents;
// a descendant says what its lists hold and what its users are asked.
//
//     NewDialog<TFaturaListesiForm>(this, params)->ShowModal();
#pragma once
#include "module/core/session/session_state.h"
#include "module/edoc/dialogs/run/background_run.h"
#include "module/edoc/engine/drafting/candidates.h"
#include "module/edoc/engine/drafting/draft_run.h"
#include "module/edoc/engine/showing/rendering.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/korvan_grid2.h"
#include "platform/ui/controls/edit.h"
#include "platform/ui/controls/tool_bar.h"

class TSpecialParam;

struct TDraftListDef {
    const char *name, *draftGrid;    // of the form, and of its list of drafts
    TProgramNo program;              // whose rights and numbers hold
    int caption, documents, drafts;  // of the form and its pages
    int documentsChosen, draftsChosen;
    const TSpecialParam& currency;  // settles it
    int askMake, askCurrency, askDelete, deleted;
    int sendCaption = 31811;
    size_t mostAtOnce = SIZE_MAX;
    // what Ctrl means while drafts are asked for: amounts in the company's currency, or no complaint without a choice
    enum TCtrl : uint8_t { OwnCurrency, MayMakeNothing } ctrl = OwnCurrency;
};

struct TDraftRow {  // a chosen row of either list
    int Record = -1;
    QString Number, OfficialNumber;
    int Branch = -1, Key = 0;  // of the draft; of candidates that of the API tables' header
    bool InOwnMoney = true, PaymentLink = false;
};
using TDraftRows = std::vector<TDraftRow>;

class TDraftListForm : public TKorForm {
public:
    TDraftListForm(TComponent* owner, const TDraftListDef& def, const TBatchEDocParams& params);
    bool NeedsFormNavigator() const override { return false; }
    bool CloseQuery() override { return Run->MayClose() && TKorForm::CloseQuery(); }
    void KeyDown(uint16_t& key, unsigned shift) override;

protected:
    TBatchEDocParams Params;
    const TDraftListDef def;

    // What a descendant may say. Columns name fields of the statements.
    virtual QString CandidatesStatement() const { return CandidatesSql(Params); }
    virtual QString DraftsStatement() const { return DraftsSql(Params); }
    virtual std::vector<TStrColumn2> Columns(bool ofDrafts) const;
    virtual bool AsksCurrency() const { return !Params.ApiAratabloMu; }
    virtual bool PrepareMaking(TDraftRun&) { return true; }  // further questions; false: nothing is made
    virtual bool AskSending() { return AskedYes(3456); }     // what has left cannot be called back
    virtual void Preview(const TDraftRow& draft) = 0;
    virtual void Delete(const TDraftRows& drafts) = 0;
    virtual void Send(const TDraftRows& drafts);  // in envelopes

    // For descendants
    void Refresh();  // the page in view
    TDraftRows Chosen(const TKorvanGrid2& list) const;
    TDraftRows NeedChosen(const TKorvanGrid2& list) const;  // tells the user when there are none, and aborts
    void MarkPrinted(const TDraftRow& draft, bool printed);
    void PreviewEnveloped(const TDraftRow& draft, TRenderKind kind);  // these two are for TBLEFATURA
    void DeleteEnveloped(const TDraftRows& drafts, QChar kindCode, bool bothWaybillKinds);
    // Controls are locked until `work` has ended; then the page in view is read again. Lines go to the page's log.
    void Start(size_t steps, std::function<void()> work, std::function<void()> finished = {});
    void AddLine(const QString& line);
    void LogTime(int text);  // "The work began (27.12.2026 14:05)"
    bool AskedYes(int text) const;
    bool MayWork() const;
    void NeedRight() const;

    void DoShow() override;
    void BeforeDestruction() override;
private:
    TKorvanGrid2& ActiveList() const { return pc->ActivePage() == tsTaslaklar ? *Taslaklar : *cxFaturalar; }
    TMemo& ActiveLog() const { return pc->ActivePage() == tsTaslaklar ? *EnvelopeLog : *InvoiceLog; }
    void SetUp(TKorvanGrid2& list, bool ofDrafts);
    void EnableControls(bool on);
    void StepDone(TComponent*);
    void ShowProgress();
    bool ChoosesCurrency(const TDraftRows& documents);
    void SendInEnvelopes(const QStringList& numbers);

    void PageChange(TComponent*);
    void SelectionChange(TComponent* list);
    void RefreshClick(TComponent*) { Refresh(); }
    void SelectAllClick(TComponent*);
    void ClearAllClick(TComponent*) { ActiveList().ClearSelection(); }
    void MakeMouseDown(TComponent*, TMouseButton, unsigned shift, int, int) { ctrlHeld = shift & ssCtrl; }
    void MakeClick(TComponent*);
    void DeleteClick(TComponent*);
    void PrintClick(TComponent*);
    void SendClick(TComponent*);
    void DocumentDblClick(TComponent*, int record, TGridCol* column);
    void DraftDblClick(TComponent*, int, TGridCol*) { PreviewChosen(); }
    void PreviewChosen();
    bool ctrlHeld = false;

public:
    // clang-format off
    Ctl<TPageControl> pc{this, "pc", {.align = alClient}};
    Ctl<TProgressBar> pbMain{this, "pbMain", {.at = {0, 0, 200, 14}, .align = alBottom}};

    Ctl<TTabSheet> tsFaturalar{pc, "tsFaturalar"};
    Ctl<TToolBar> ToolBar1{tsFaturalar, "ToolBar1", {.align = alTop}};
    Ctl<TToolButton> tbRefresh{ToolBar1, "tbRefresh", {.msg = 4044, .click = ON(RefreshClick)}};
    Ctl<TToolButton> tbSelectAll1{ToolBar1, "tbSelectAll1", {.msg = 1679, .click = ON(SelectAllClick)}};
    Ctl<TToolButton> tbClearAll1{ToolBar1, "tbClearAll1", {.msg = 31803, .click = ON(ClearAllClick)}};
    Ctl<TToolButton> tbEFaturaOlustur{ToolBar1, "tbEFaturaOlustur", {.msg = 3461, .click = ON(MakeClick)}};
    Ctl<TKorvanGrid2> cxFaturalar{tsFaturalar, "cxFaturalar", {.align = alClient}};
    Ctl<TStatusBar> stBarFatura{tsFaturalar, "stBarFatura", {.align = alBottom}};
    Ctl<TGroupBox> gbInvoiceLog{tsFaturalar, "gbInvoiceLog", {.msg = 3459, .at = {.h = 130}, .align = alBottom}};
    Ctl<TMemo> InvoiceLog{gbInvoiceLog, "InvoiceLog", {.align = alClient}};
    Ctl<TSplitter> Splitter1{tsFaturalar, "Splitter1", {.at = {.h = 6}, .align = alBottom}};

    Ctl<TTabSheet> tsTaslaklar{pc, "tsTaslaklar"};
    Ctl<TToolBar> ToolBar2{tsTaslaklar, "ToolBar2", {.align = alTop}};
    Ctl<TToolButton> tbRefresh2{ToolBar2, "tbRefresh2", {.msg = 4044, .click = ON(RefreshClick)}};
    Ctl<TToolButton> tbSelectAll2{ToolBar2, "tbSelectAll2", {.msg = 1679, .click = ON(SelectAllClick)}};
    Ctl<TToolButton> tbClearAll2{ToolBar2, "tbClearAll2", {.msg = 31803, .click = ON(ClearAllClick)}};
    Ctl<TToolButton> tbTaslakSil{ToolBar2, "tbTaslakSil", {.msg = 3462, .click = ON(DeleteClick)}};
    Ctl<TToolButton> tbBasim{ToolBar2, "tbBasim", {.msg = 1655, .click = ON(PrintClick)}};
    Ctl<TToolButton> tbZarfOlustur{ToolBar2, "tbZarfOlustur", {.click = ON(SendClick)}};
    Ctl<TKorvanGrid2> Taslaklar{tsTaslaklar, def.draftGrid, {.align = alClient}};
    Ctl<TStatusBar> stBarTaslak{tsTaslaklar, "stBarTaslak", {.align = alBottom}};
    Ctl<TGroupBox> gbEnvelopeLog{tsTaslaklar, "gbEnvelopeLog", {.msg = 3459, .at = {.h = 130}, .align = alBottom}};
    Ctl<TMemo> EnvelopeLog{gbEnvelopeLog, "EnvelopeLog", {.align = alClient}};
    Ctl<TSplitter> Splitter2{tsTaslaklar, "Splitter2", {.at = {.h = 6}, .align = alBottom}};
    // clang-format on
    Own<TEDocRun> Run{this, "Run"};
};
