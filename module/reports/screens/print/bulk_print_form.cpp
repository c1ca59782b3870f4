/*
 * Saved documents that match the restrictions are printed in bulk or written to one PDF. Both
 * buttons lead to Run, which checks the date lock, reads the list through Documents() and gives it
 * to PrintStoredDocuments together with a GoOn callback. That callback shows progress and lets the
 * window handle clicks. The enabled state of DurdurBtn doubles as the signal to go on: SetRunning
 * switches it on, a click on it switches it off, and the callback reads it. At the end the outcome
 * and the failures go to the result tab.
 */
#include "module/reports/screens/print/bulk_print_form.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/kind_rules.h"
#include "module/ui/framework/programs.h"
#include "platform/base/errors.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/screen.h"
#include <QScopeGuard>

static const TPrograms bulkPrintPrograms(
    250, {{1, 962, "Islemler_Mi", "TopluFaturaBasimi__1__962", 26064, OpenProgram<TfrmFatTopBas>}});

TfrmFatTopBas::TfrmFatTopBas(TComponent* owner)
    : TFaturaRap_OnSorguForm(owner, "frmFatTopBas", 26064, "6B75D839-8DB4-4C8C-9CC4-DDEE9FBE1807", fsInvoices)
{
    SetHeaderTable("FATBASIM");
    RangesFollowFirst = true;  // one number is one document, not all after it
    FieldCaptions.clear();
    // Captions are found by position. Message 2892 is index 0 and 2965 is index 73, so index 51
    // below is message 2943 and the added 3739 is index 74.
    for (int caption = 2892; caption <= 2965; caption++)
        FieldCaptions += InvoiceText(caption);
    FieldCaptions += InvoiceText(3739);
    FieldCaptions[51].clear();  // the VAT of free goods is not stored
    xBelgeTipi->Items.Clear();
    // These seven entries stand in the same order as the kinds in Kind(), which maps the item
    // index straight to a document kind. Change both together.
    for (const int kind : {1746, 1747, 1748, 1749, 1750, 1751, 1754})
        xBelgeTipi->Items.Add(InvoiceText(kind));
    xBelgeTipi->SetItemIndex(0);
    const QDate today = NeededSession().WorkDate().date();
    xTrh__1->SetDate(DateOf(today.year(), today.month(), 1));
    xTrh__2->SetDate(DateOf(today.year(), today.month(), today.daysInMonth()));
}

void TfrmFatTopBas::FormCreate(TComponent* sender)
{
    TFaturaRap_OnSorguForm::FormCreate(sender);
    chk_subeler_dahil->SetEnabled(NeededSession().Company().MerkezMi);
    RaporBtn1->SetCaption(GetModuleMessageText(-9401));
    RaporBtn1->SetKorButtonType(kbtnPrint);
    PdfBtn->SetKorButtonType(kbtnExportDoc);
    Sonuc->SetReadOnly(true);
    SetRunning(false);
}

// What concerns a report's book is hidden.
void TfrmFatTopBas::DoShow()
{
    TFaturaRap_OnSorguForm::DoShow();
    for (TTabSheet* page : {tsOlcek.get(), PrintTabSheet.get(), tsGecmis.get()})
        page->SetTabVisible(false);
    for (TControl* control : std::initializer_list<TControl*>{
             tbRaporTuru, chk_ResmiBelgeGosterilsin, KirilimPnl, DegisTopCB, BaslikSaha, BaslikSaha_L})
        control->SetVisible(false);
    RaporBtn1->SetVisible(true);
}

TAltFat TfrmFatTopBas::Kind() const
{
    constexpr TAltFat kinds[] = {afSFat, afAFat, afSIrs, afAIrs, afSSip, afASip, afDepo};
    // An index of -1, when no item is chosen, counts as the first kind; without max it would read
    // in front of the array.
    return kinds[std::max(0, xBelgeTipi->ItemIndex())];
}

void TfrmFatTopBas::KolayKisitlar()
{
    TFaturaRap_OnSorguForm::KolayKisitlar();
    if (const TFaturaRaporSecenekleri options = Secenekler(); !options.projekod1.isEmpty())
        AddQuickRow("PROJE_KODU", options.projekod2.isEmpty() ? roGreaterEqual : roBetween,
            {options.projekod1, options.projekod2});
}

// Documents that somebody is still typing are left out, and so are the issue slips that share the letter of transfers.
std::vector<TStoredDocument> TfrmFatTopBas::Documents()
{
    KolayKisitlar();
    TXQuery q;
    // COALESCE keeps the rows whose code is null: null <> 'Y' is not true in SQL, so they would
    // drop out. The YEDEK condition below does the same.
    q.SQL.Add(Sql("SELECT FATIRS_NO, CARI_KODU, SUBE_KODU FROM %1 WHERE COALESCE(UPDATE_KODU, ' ') <> 'Y'",
        SqlPiece{IsOrder(Kind()) ? "SIPBASIM" : "FATBASIM"}));
    if (Kind() == afDepo)
        q.SQL.Add("AND COALESCE(YEDEK, ' ') <> 'X'");
    if (!chk_subeler_dahil->Checked())
        q.SQL.Add(Sql("AND SUBE_KODU = %1", NeededSession().Branch()));
    SetWhereClause_NoSheet(q);
    SetOrderByClause_NoSheet(q);
    // With an order chosen by the user the ORDER BY is already in the text, so only the number is
    // appended to settle ties.
    q.SQL.Add(Data.order.empty() ? "ORDER BY SUBE_KODU, FATIRS_NO" : ", FATIRS_NO");
    std::vector<TStoredDocument> documents;
    for (q.RecSQL(q.SQL.Text()); !q.Eof(); q.Next())
        documents.push_back({q.Fields(0).AsString(), q.Fields(1).AsString(), q.Fields(2).AsInteger()});
    return documents;
}

void TfrmFatTopBas::Tell(const QString& text)
{
    Sonuc->SetText(text);
    OnSorguPCont->SetActivePage(SonucTab);
}

void TfrmFatTopBas::SetRunning(bool on)
{
    RaporBtn1->SetEnabled(!on);
    PdfBtn->SetEnabled(!on);
    DurdurBtn->SetEnabled(on);
}

void TfrmFatTopBas::PdfBtnClick(TComponent*)
{
    TSaveDialog dialog(this);
    dialog.FileName = xBelgeTipi->Text() + ".pdf";
    dialog.Filter = "PDF (*.pdf)|*.pdf";
    dialog.DefaultExt = "pdf";
    dialog.Options += ofOverwritePrompt;
    if (dialog.Execute())
        Run(dialog.FileName);
}

// An empty pdfFile means the printer, which is what RaporBtn1Click passes.
void TfrmFatTopBas::Run(const QString& pdfFile)
{
    if (const Verdict right = CheckDateLockForDate(KindProgram(Kind()), poView); !right)
        RaiseWarning(right.reason);
    TBulkPrintRequest request{.Kind = Kind(), .Documents = Documents(), .PdfFile = pdfFile};
    if (request.Documents.empty())
        return Tell(Msg(26065, "No document fits."));
    const TRef<TfrmFatTopBas> self = this;  // the window may be closed while it runs
    // The callback refers to request by reference while being stored in it, which holds because
    // request lives in this function until printing returns.
    request.GoOn = [&](size_t done) {
        // ProcessMessages can deliver a click on the stop button or close the window. Therefore
        // self is tested again below before DurdurBtn is touched.
        if (self && done % 10 == 0) {
            Tell(QString("%1 / %2").arg(done).arg(request.Documents.size()));
            Application().ProcessMessages();
        }
        return self && DurdurBtn->Enabled();
    };
    // This gives the buttons back even when printing throws.
    const auto ended = qScopeGuard([&] {
        if (self)
            SetRunning(false);
    });
    // This has to come before printing: with DurdurBtn still disabled, GoOn would return false at
    // its first call.
    SetRunning(true);
    const TBulkPrintResult result = PrintStoredDocuments(request);
    // The counts belong to the last case only, since + binds tighter than the conditional
    // operator.
    const QString end = result.Stopped ? Msg(26066, "Stopped: nothing was printed.")
        : !result.Printed              ? Msg(26067, "Nothing was printed.")
                                       : Msg(2841, "Bulk printing has ended.")
            + QString(" (%1 / %2)").arg(result.Documents).arg(request.Documents.size());
    const QStringList kept =
        pdfFile.isEmpty() || !result.Printed ? QStringList() : QStringList(Msg(20121, "%1 was saved.").arg(pdfFile));
    if (self)
        Tell((QStringList(end) + kept + result.Failures).join("\r\n"));
}
