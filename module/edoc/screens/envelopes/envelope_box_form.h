// The boxes of envelopes: sent and received ones, of e-invoices and of e-waybills. Below the list stands what the
// chosen envelope holds and what was answered to it. Queries, deletions and repeated sending run in the background.
#pragma once
#include "module/edoc/engine/boxes/envelope_box.h"
#include "module/ui/controls/background_worker.h"
#include "module/ui/controls/edits.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/korvan_grid2.h"
#include "module/ui/pickers/card_pickers.h"
#include "platform/ui/controls/date.h"
#include "platform/ui/controls/tool_bar.h"

// AddColumns finds columns by these field names, written there as plain strings, so a field
// renamed here must be renamed there as well. The compiler does not notice a difference.
GRID_FIELDS(TBoxDocument, GRID_FIELD(BelgeNo, .msg = 2782, .width = 140), GRID_FIELD(GibNo, .msg = 3441, .width = 150),
    GRID_FIELD(Tarih, .msg = 1115, .width = 115), GRID_FIELD(Brut, .msg = 31118, .width = 110, .nds = ndstTutar),
    GRID_FIELD(Kdv, .msg = 507, .width = 95, .nds = ndstTutar),
    GRID_FIELD(Otv, .msg = 2108, .width = 95, .nds = ndstTutar),
    GRID_FIELD(Toplam, .msg = 31119, .width = 115, .nds = ndstTutar), GRID_FIELD(Basildi, .msg = 3776, .width = 125),
    GRID_FIELD(Senaryo, .msg = 3720, .width = 150), GRID_FIELD(Yanit, .msg = 4460, .width = 150))
GRID_FIELDS(TBoxResponse, GRID_FIELD(YanitId, .msg = 3443, .width = 310), GRID_FIELD(Tarih, .msg = 1115, .width = 150),
    GRID_FIELD(Durum, .msg = 3049, .width = 270), GRID_FIELD(Aciklama, .msg = 1119, .width = 270),
    GRID_FIELD(GumrukReferans, .msg = 4461, .width = 160), GRID_FIELD(GumrukTescil, .msg = 4462, .width = 160),
    GRID_FIELD(IhracatTarihi, .msg = 4463, .width = 130))

class TEnvelopeBoxForm : public TFormChild {
public:
    bool NeedsFormNavigator() const override { return false; }
    bool isSchedulerForm() const override { return true; }
    bool CloseQuery() override;

    // Which box this is and whether it holds waybills, fixed for the life of the form. Visibility,
    // columns, rights and the calls to the engine follow from it.
    const TEnvelopeBoxRules Rules;
    // Rows of the focused envelope, owned here and shown by lvEFaturalar. ShowContents replaces
    // them all, so a pointer to a row is good only until its next call.
    std::vector<std::unique_ptr<TBoxDocument>> Documents;
    // Owned and replaced in the same way, for lvSistemYanitlari.
    std::vector<std::unique_ptr<TBoxResponse>> Responses;

    // clang-format off
    Own<TPopupMenu> PopupMenu1{this, "PopupMenu1"};
    MenuItem ZamanlanmGrev1{PopupMenu1, "ZamanlanmGrev1", {.msg = -6326, .click = ON(ZamanlanmGrev1Click)}};
    // This item and the next do one half of the work each and are shown only where
    // UseNewStatusQuery() holds. btnSorgula does both halves in one run.
    MenuItem SadeceSorgula1{PopupMenu1, "SadeceSorgula1", {.msg = 5344, .click = ON(SadeceSorgula1Click)}};
    MenuItem Sadecendir1{PopupMenu1, "Sadecendir1", {.msg = 5345, .click = ON(Sadecendir1Click)}};

    Own<TPopupMenu> ZarfPopup{this, "ZarfPopup"};
    // The four status items share StatusClick. A further one would need its own number in
    // StatusOf, which otherwise gives 1210, and a place in the loop of ZarfPopupPopup, which
    // otherwise does not ask whether it is allowed.
    MenuItem Tamamlandi1{ZarfPopup, "Tamamlandi1", {.text = "Başarıyla Tamamlandı", .click = ON(StatusClick)}};
    MenuItem YanitGelmedi1{ZarfPopup, "YanitGelmedi1", {.text = "Hedeften Sistem Yanıtı Gelmedi", .click = ON(StatusClick)}};
    MenuItem YanitBasarisiz1{ZarfPopup, "YanitBasarisiz1", {.text = "Hedeften Sistem Yanıtı Başarısız Geldi", .click = ON(StatusClick)}};
    MenuItem Gonderilemedi1{ZarfPopup, "Gonderilemedi1", {.text = "Doküman Bulunan Adrese Gönderilemedi", .click = ON(StatusClick)}};
    MenuItem ZarfSil1{ZarfPopup, "ZarfSil1", {.text = "Zarf Sil", .click = ON(ZarfSil1Click)}};
    MenuItem AraTabloda1{ZarfPopup, "AraTabloda1", {.msg = 3757, .click = ON(AraTabloda1Click)}};
    MenuItem ZarfTekrar1{ZarfPopup, "ZarfTekrar1", {.text = "Zarfı Tekrar Gönder", .click = ON(ZarfTekrar1Click)}};
    // Moves all chosen envelopes, while the status items and the rebuild act on the focused one.
    MenuItem SubeDegistir1{ZarfPopup, "SubeDegistir1", {.msg = 4566, .click = ON(SubeDegistir1Click)}};

    // Attached to the list of answers only in the received boxes.
    Own<TPopupMenu> SystemPopup{this, "SystemPopup"};
    MenuItem YantSil1{SystemPopup, "YantSil1", {.msg = 4592, .click = ON(YantSil1Click)}};
    MenuItem YantTekrar1{SystemPopup, "YantTekrar1", {.msg = 4593, .click = ON(YantTekrar1Click)}};

    Ctl<TToolBar> tbIslem{this, "tbIslem"};
    Ctl<TToolButton> btnSorgula{tbIslem, "btnSorgula", {.msg = -2211, .click = ON(btnSorgulaClick)}};
    Ctl<TToolButton> btnOfflineProcess{tbIslem, "btnOfflineProcess", {.msg = 4336, .click = ON(btnOfflineProcessClick)}};
    Ctl<TToolButton> btnInvoice{tbIslem, "btnInvoice", {.msg = 4337, .click = ON(btnInvoiceClick)}};
    // Shown only in a sent box with the right to it and at least one envelope that may go again.
    // This is decided anew after each listing and each change of the filter.
    Ctl<TToolButton> btnReSend{tbIslem, "btnReSend", {.msg = 31120, .click = ON(btnReSendClick)}};

    Ctl<TPanel> pnlUst{this, "pnlUst", {.align = alTop}};
    // Both dates serve the list, the exchange in the background and the scheduled task alike.
    Ctl<TDateTimePicker> dtBaslangic{pnlUst, "dtBaslangic", {.label = -2677}};
    Ctl<TDateTimePicker> dtBitis{pnlUst, "dtBitis", {.label = -2208}};
    Ctl<TKorEdit> xCari_kodu__1{pnlUst, "xCari_kodu__1",
        {.label = 1326, .chars = 15, .max = 15, .button = "xReh_Cari_1", .lookup = &cards::Customers}};
    Ctl<TKorEdit> xCari_kodu__2{pnlUst, "xCari_kodu__2",
        {.text = "-", .chars = 15, .max = 15, .button = "xReh_Cari_2", .lookup = &cards::Customers}};
    // Limits the list only, as do the customer codes. Start does not hand them to the exchange.
    Ctl<TKorEdit> edtDurum{pnlUst, "edtDurum", {.label = 3049, .chars = 8, .max = 7}};
    // Open only where MerkezMi is true, also after background work has ended.
    Ctl<TCheckBox> chbTumSubeler{pnlUst, "chbTumSubeler", {.msg = 1262}};

    Ctl<TGroupBox> grpZarf{this, "grpZarf", {.msg = 3444, .align = alClient}};
    // Has no initializer here because the derived class chooses the grid's name. grpZarf must be
    // declared before it, being its parent at construction.
    Ctl<TKorvanGrid2> cxZarf;
    // Visible only while the worker runs, with the text and the bar that Start has prepared.
    Ctl<TPanel> pnlIslem{this, "pnlIslem", {.align = alBottom}};
    Ctl<TLabel> lblIslem{pnlIslem, "lblIslem"};
    Ctl<TProgressBar> pbMain{pnlIslem, "pbMain"};
    Ctl<TGroupBox> grpIcerik{this, "grpIcerik", {.msg = 3445, .align = alBottom}};
    Ctl<TKorvanCxGrid> lvEFaturalar{grpIcerik, "lvEFaturalar",
        {.align = alClient, .dblclick = ON(lvEFaturalarDblClick)}};
    Ctl<TGroupBox> grpYanit{this, "grpYanit", {.msg = 3446, .align = alBottom}};
    Ctl<TKorvanCxGrid> lvSistemYanitlari{grpYanit, "lvSistemYanitlari",
        {.align = alClient, .dblclick = ON(lvSistemYanitlariDblClick)}};
    // clang-format on
    Own<TKorBackgroundWorker> bgWorker{this, "bgWorker"};

protected:
    TEnvelopeBoxForm(
        TComponent* owner, const char* name, int caption, const TEnvelopeBoxRules& rules, const char* gridName);
    void FormCreate(TComponent* sender) override;

private:
    // The order carries meaning. The first three are exchanges and are cast to TBoxQuery::TWhat,
    // the last two go through the worked envelopes one by one. Comparisons with wtCheckAndDownload
    // and the text table in Start rely on it: wtResendEnvelopes is 4 and so takes the fifth text,
    // 31123.
    enum TWorkType : uint8_t { wtDownload, wtCheck, wtCheckAndDownload, wtDeleteEnvelopes, wtResendEnvelopes };
    bool Sent() const { return Rules.Box == boxSent; }
    void AddColumns();
    TEFatKisit Filter() const;
    void ListEnvelopes();
    // Ignores its sender, so it serves as a grid event and as a plain call after a change.
    void ShowContents(TComponent*);
    // A filter changes which rows btnReSend would take, so the button is judged again.
    void FilterChanged(TComponent*) { ShowResendButton(); }
    void ShowResendButton();
    bool AnyResendable();
    // Takes the number of a row in the open list and does not check it. Focused sorts out the
    // negative ones first.
    TListedEnvelope EnvelopeAt(int record);
    std::optional<TListedEnvelope> Focused();
    std::vector<TListedEnvelope> Chosen();

    // envelope_box_work.cpp
    void SetControlsEnabled(bool on);
    void WarnOfYear();
    // Deletion and repeated sending need worked filled before this call. It does nothing while
    // earlier work is still running.
    void Start(TWorkType type);
    void bgWorkerWork(TKorBackgroundWorker& worker);
    // Counts the envelopes gone through, failed ones too, so the bar reaches its end in spite of
    // problems.
    void bgWorkerProgress(TKorBackgroundWorker&, int done) { pbMain->SetPosition(done); }
    void bgWorkerWorkComplete(TKorBackgroundWorker&, bool cancelled);
    void ShowDeletionResult();
    void ShowProblems();
    void ZamanlanmGrev1Click(TComponent*);
    void btnSorgulaClick(TComponent*);
    // Checks only and so skips WarnOfYear, which comes before both runs that download.
    void SadeceSorgula1Click(TComponent*) { Start(wtCheck); }
    void Sadecendir1Click(TComponent*);
    void btnReSendClick(TComponent*);
    void ZarfSil1Click(TComponent*);
    void ZarfTekrar1Click(TComponent*);

    // envelope_box_actions.cpp
    void ZarfPopupPopup(TComponent*);
    void SystemPopupPopup(TComponent*);
    int StatusOf(const TComponent* item) const;
    void StatusClick(TComponent* item);
    void AraTabloda1Click(TComponent*);
    void SubeDegistir1Click(TComponent*);
    void btnOfflineProcessClick(TComponent*);
    void btnInvoiceClick(TComponent*);
    void YantSil1Click(TComponent*);
    void YantTekrar1Click(TComponent*);
    void ZarfDblClick(TComponent*, int record, TGridCol*);
    void lvEFaturalarDblClick(TComponent*);
    void lvSistemYanitlariDblClick(TComponent*);

    // Builds the SQL of the list. Its direction is set once, from the box.
    const TZarfManager fZarfManager;

    // The worker has these while it runs.
    TWorkType workType = wtCheckAndDownload;
    // Copied from the controls before the worker starts, so that the worker need not read any
    // control.
    TBoxQuery query;
    // The envelopes to delete or to send again, as they stood in the list at the click. The worker
    // goes by this copy and not by the grid.
    std::vector<TListedEnvelope> worked;
    // Emptied by Start, filled by the worker and read for its problems once the work has ended.
    TExchangeResult result;
    // Sum of what Delete or Resend returned. With 5 envelopes worked and 3 here, 2 were kept.
    int doneCount = 0;  // of them
};

// Received e-invoices, the one box that offers btnInvoice.
class TGelenKutusuForm : public TEnvelopeBoxForm {
public:
    explicit TGelenKutusuForm(TComponent* owner)
        : TEnvelopeBoxForm(owner, "GelenKutusuForm", 5025, {boxReceived, false}, "cxZarf")
    {}
};
// Sent e-invoices, the one box with amounts among its documents. Its grid has a name of its own,
// cxzarf2.
class TGidenKutusuForm : public TEnvelopeBoxForm {
public:
    explicit TGidenKutusuForm(TComponent* owner)
        : TEnvelopeBoxForm(owner, "GidenKutusuForm", 31121, {boxSent, false}, "cxzarf2")
    {}
};
// Sent e-waybills, which offer neither the loading of a file nor a change of branch.
class TGidenIrsaliyeKutusuForm : public TEnvelopeBoxForm {
public:
    explicit TGidenIrsaliyeKutusuForm(TComponent* owner)
        : TEnvelopeBoxForm(owner, "GidenIrsaliyeKutusuForm", 31121, {boxSent, true}, "cxZarf")
    {}
};
// Received e-waybills, whose answers can be deleted but not prepared for sending again.
class TGelenIrsaliyeKutusuForm : public TEnvelopeBoxForm {
public:
    explicit TGelenIrsaliyeKutusuForm(TComponent* owner)
        : TEnvelopeBoxForm(owner, "GelenIrsaliyeKutusuForm", 5025, {boxReceived, true}, "cxZarf")
    {}
};
