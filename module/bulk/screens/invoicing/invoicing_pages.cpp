// The list of waybills, and the run with what it asks of the user.
#include "module/bulk/screens/invoicing/invoicing_dialogs.h"
#include "module/bulk/screens/invoicing/invoicing_form.h"
#include "module/core/sql/one_run.h"
#include "module/core/format/numbers.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/shared_params.h"
#include "module/invoice/document/conversion/conversion.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/after_save.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/lines/line_list.h"
#include "module/orders/screens/conversion/run_fields.h"
#include "module/reports/rules/print/run_mails.h"
#include "module/ui/designs/design_library.h"
#include "module/ui/framework/made_documents.h"
#include "module/ui/links/link_actions.h"
#include "module/invoice/document/totals/withheld_amount.h"
#include <QElapsedTimer>
#include <QScopeGuard>

namespace bulk_invoicing {
// Shows the waybills that fit, lets the user mark them and carries out the run. Entering the list
// page refills Rows through ListWaybills(), and MayChoose() judges a row that is to be marked.
// TamamBtn2Click() copies the marked rows, settles the remaining questions and builds the run,
// which Run() then works through step by step, handling window messages in between. The run
// reports back through the Gathered, Confirm and Print callbacks. The columns below belong to the
// grid of this list, and the mark is the one column that can be edited.
GRID_FIELDS(TIrsaliyeBilgi, GRID_FIELD(Secim, .msg = 32310, .width = 56, .editable = true),
    GRID_FIELD(CARI_KODU, .msg = 1121, .width = 96), GRID_FIELD(CARI_ISIM, .msg = 1122, .width = 200),
    GRID_FIELD(Durum, .msg = 36025, .width = 80), GRID_FIELD(TipAdi, .msg = 530, .width = 64),
    GRID_FIELD(TARIH, .msg = 529, .width = 100), GRID_FIELD(FATIRS_NO, .msg = 1761, .width = 140),
    GRID_FIELD(Miktar, .msg = 1623, .width = 90, .nds = ndstMiktar),
    GRID_FIELD(GenelToplam, .msg = 1932, .width = 124, .nds = ndstTutar),
    GRID_FIELD(CARI_KOD2, .msg = 1967, .width = 100), GRID_FIELD(KOD1, .msg = 863, .width = 64),
    GRID_FIELD(KOD2, .msg = 864, .width = 64), GRID_FIELD(BAG_TUTAR, .msg = 1999, .width = 104),
    GRID_FIELD(KDV_DAHILMI, .msg = 32317, .width = 90), GRID_FIELD(PLA_KODU, .msg = 518, .width = 116),
    GRID_FIELD(KosulKodu, .msg = 1907, .width = 100), GRID_FIELD(GenIsk1Tip, .msg = 32322, .width = 116),
    GRID_FIELD(GenIsk2Tip, .msg = 32323, .width = 116), GRID_FIELD(GenIsk3Tip, .msg = 32324, .width = 116),
    GRID_FIELD(OdeKod, .msg = 32321, .width = 110), GRID_FIELD(KalAdet, .msg = 3058, .width = 104),
    GRID_FIELD(ACIKLAMA, .msg = 1148, .width = 140), GRID_FIELD(Sube_Kodu, .msg = 2738, .width = 90),
    GRID_FIELD(PROJE_KODU, .msg = 1588, .width = 100), GRID_FIELD(EXPORTTYPE, .text = "Export Tip", .width = 90))

static QString Formatted(double value, TNDSType kind) { return FormatNDSValue(value, GetNDSVal()[kind], notTamGoster); }

// ---- The list

void TTopFatFrm::SetUpList()
{
    IrsListesi->BindToList(Rows);
    // The record number of the grid is the index into Rows, so the two must not drift apart.
    IrsListesi->MayMark = [this](int rec) { return MayChoose(*Rows[size_t(rec)]); };
    IrsListesi->MarksChanged = [this] { SecimToplamlari(); };
    OfferColumns(*IrsListesi, {"PROJE_KODU"}, ProjeKodBirlestir->Visible());
    OfferColumns(*IrsListesi, {"EXPORTTYPE"}, BulkInvoicesExports.IsOn());
    auto* all = new TMenuItem(this, "TumunuSec");
    all->Caption = InLanguage("&Tümünü seç");
    all->ShortCut = "Ctrl+A";
    all->OnClick = Method(this, &TTopFatFrm::ChooseAll);
    IrsGridPopUp->Add(all);
    IrsListesi->SetPopupMenu(IrsGridPopUp);
    btnHepsi->SetHint(Msg(2499, "Chooses all waybills"));
    btnHicbiri->SetHint(Msg(3460, "Chooses none"));
    cbIthalat->SetVisible(IrsTip == afAIrs);

    for (TKorEdit* shown : {No.get(), Tarih.get(), Cari.get(), TopFatAdet.get(), FatSira.get(), FatKalem.get()})
        shown->SetReadOnly(true);
    // Four columns, in the order in which ShowProgress() fills its cells: customer, date, number
    // and total.
    FatIrsler->AddColumn("#1121", 130);
    FatIrsler->AddColumn("#529", 110);
    FatIrsler->AddColumn("#1966", 150);
    FatIrsler->AddColumn("#1932", 140, taRightJustify);
}

// F5 lists, leads into the list, and invoices what was marked.
void TTopFatFrm::KorDSMes(TNavAction action)
{
    // While a run is at work the key is left to the base class, so a second run cannot be started
    // from here.
    if (action != naPost || running)
        return TFormChild::KorDSMes(action);
    if (SayfaKontrol->ActivePage() == IrsKisitTS) {
        SayfaKontrol->SelectPage(IrsListeTS);
        if (SayfaKontrol->ActivePage() == IrsKisitTS)  // it was refused, and the focus stands where something is wrong
            return;
    } else if (!IrsListesi->Marked<TIrsaliyeBilgi>().empty())
        return TamamBtn2->Click();
    // Reached after the list has just been opened, or when nothing is marked yet. The cursor then
    // stands on the first row, ready for marking.
    IrsListesi->FocusRow(0);
    FocusLater(IrsListesi);
}

void TTopFatFrm::SayfaKontrolChange(TComponent*)
{
    if (SayfaKontrol->ActivePage() != IrsListeTS)
        return;
    // Runs when the function is left, even by an exception from ListWaybills(). The grid, the
    // button and the totals then match whatever Rows holds.
    const auto show = qScopeGuard([this] {
        OfferColumns(*IrsListesi, {"Sube_Kodu"}, !FSubeliste.isEmpty());
        IrsListesi->WhenEmpty = EFatCariGetir->Visible() && EFatCariGetir->Enabled() && !EFatCariGetir->Checked()
            ? Msg(36050, "No open waybill fits. Those of customers")
            : Msg(36051, "No open waybill fits. Change the days");
        IrsListesi->ApplyChanges();
        TamamBtn2->SetEnabled(!Rows.empty());
        SecimToplamlari();
    });
    // Emptied first, so that a failing query leaves an empty list and not the rows of the earlier
    // options.
    Rows.clear();
    Rows = ListWaybills(Prm, Filter(), Options());
}

// The invoice is not older than its waybill, and an e-waybill must not have been refused.
bool TTopFatFrm::MayChoose(const TIrsaliyeBilgi& waybill) const
{
    // A message appears only when a single row is being marked. Marking the whole list would
    // otherwise bring up one dialog for each waybill that does not fit.
    const auto refuse = [&](int message) {
        if (choosing == OneByOne)
            ShowMessageDialog(InvoiceText(message), mkNotice);
        return false;
    };
    if (IrsTip != afSIrs)
        return true;
    // A waybill of 5 May does not go onto an invoice of 3 May unless the setting permits it. The
    // same day is accepted.
    if (waybill.TARIH > FatTar->Date() && !WaybillMayBeLater.IsOn())
        return refuse(3819);
    if (waybill.Refused)
        return refuse(5225);
    // Only e-waybills whose acceptance is tracked have an answer to look up; the others are free
    // at this point.
    if (!waybill.EBelge || !Prm.EIRSALIYE || !Prm.IRSKABUL)
        return true;
    QString answer;  // K accepted, P in part, R refused
    GetEIrsDurum(waybill.FATIRS_NO, waybill.CARI_KODU, answer);
    if (answer == u"R")
        return refuse(5225);
    // The box is visible under the very conditions tested above, so its tick can be read directly.
    // It lets through partly accepted waybills and also those without an answer, in all three ways
    // of choosing.
    if (chkParcali->Checked())
        return true;
    // Here an answer that has not come yet is not enough: only K passes.
    if (choosing == AllAccepted)
        return answer == u"K";
    // K and a missing answer pass. P passes only when a single row is marked and the user says
    // yes; when the whole list is marked it is left out silently.
    return answer != u"P"
        || (choosing == OneByOne
            && ShowMessageDialog(Msg(5226, "The customer accepted only part of the"), mkYesNo) == mrYes);
}

void TTopFatFrm::ChooseAll(TComponent* sender)
{
    // Told apart by the sender: btnHepsi takes the strict way, while the menu entry, being neither
    // button, marks whatever fits. For btnHicbiri the value does not matter to the result, as it
    // clears the marks.
    choosing = sender == btnHepsi ? AllAccepted : AllThatFit;
    // Put back even if marking fails; otherwise later single marks would be refused without a
    // message.
    const auto byHand = qScopeGuard([this] { choosing = OneByOne; });
    IrsListesi->MarkAll(sender != btnHicbiri);
}

void TTopFatFrm::SecimToplamlari()
{
    long double quantity = 0, amount = 0;
    for (const TIrsaliyeBilgi* waybill : IrsListesi->Marked<TIrsaliyeBilgi>()) {
        quantity += waybill->Miktar;
        amount += waybill->GenelToplam;
    }
    stToplam->SetPanel(0,
        Msg(997, "Total quantity") + ": " + Formatted(double(quantity), ndstMiktar) + "    " + Msg(1628, "Total amount")
            + ": " + Formatted(double(amount), ndstTutar));
}

// ---- The run

void TTopFatFrm::TamamBtn2Click(TComponent*)
{
    // Copies, not pointers: Rows is cleared and refilled when the page is listed again, and the
    // run must not depend on it.
    std::vector<TIrsaliyeBilgi> chosen;
    for (const TIrsaliyeBilgi* waybill : IrsListesi->Marked<TIrsaliyeBilgi>())
        chosen.push_back(*waybill);
    if (chosen.empty())
        return HataForm.Ekle(true, 0, 0, THataTip::htAcik, Msg(3003, "No waybill is chosen."));
    TInvoicingOptions options = Options();
    // Time may have passed since the listing, so the chosen waybills are checked again before the
    // user is asked further questions.
    CheckStillOpen(chosen, options);
    if (!OptionsFit())
        return;
    if (cbIthalat->Checked() && !AskImportCosts(*this, ImportValue(chosen), options))
        return Close();
    // Three lists side by side: the same index in each belongs to the same waybill, so they may
    // only grow together.
    QStringList numbers, customers;
    QList<int> branches;
    for (const TIrsaliyeBilgi& waybill : chosen)
        if (!IsReturn(waybill.TIPI)) {  // goods that go back keep theirs
            numbers += waybill.FATIRS_NO;
            customers += waybill.CARI_KODU;
            branches += waybill.Sube_Kodu;
        }
    // The question arises only if withholding is not to be calculated. In the other two cases
    // KeepsWithheld stays as Options() left it.
    if (options.Tevkifat == tctDontCalc)
        options.KeepsWithheld = AsksToKeepWithheld(Prm, options.IrsTip(), numbers, customers, branches);
    options.VatOfCards = AsksForVatOfCards(Prm, options.IrsTip(), numbers, customers, branches);

    // The chosen waybills move into the run here, so the list must not be read afterwards.
    TInvoicingRun run(Prm, options, HataForm, std::move(chosen));
    Run(run, options);
    if (!run.HataList.empty())
        ReportFaultyLines(*Owner(), run.HataList);
    QStringList made;
    for (const auto& [number, customer] : run.Faturalasanlar)
        made += number;
    TellMadeDocuments(made);
    for (const auto& [number, customer] : run.Faturalasanlar)
        if (cbAcilsinmi->Checked())
            TKorFormlinkFactory::GetKorLink(FatTip == afSFat ? ActSatFat : ActAlisFat, {number, customer})
                .LinkExecute();
    // The form closes after a run without an error, and also after one with an error where neither
    // FatDevam nor FatIptal is set. For example, an error with FatDevam still true stays on the
    // list, which is then read anew. Run() has already cleared running, so FormCloseQuery() does
    // not object.
    if (!run.FatHata || (!run.FatDevam && !run.FatIptal))
        return Close();
    SayfaKontrolChange(nullptr);
}

void TTopFatFrm::Run(TInvoicingRun& run, TInvoicingOptions& options)
{
    running = &run;
    // Restores the form however the run ends, by its last invoice or by an exception. Clearing
    // running matters most, since otherwise the form could not be closed.
    const auto back = qScopeGuard([&] {
        running = nullptr;
        FatNo->SetText(options.FatNo);  // the next run goes on from there
        ResmiBelgeNumarasi->SetText(options.ResmiBelgeNumarasi);
        // Taken from the options and not from the earlier ticks, so that a choice changed during
        // the run also holds for the next one.
        TopOnay->SetChecked(options.TopOnay);
        BasimYapilsin->SetChecked(options.Basim);
        IrsOnayTS->SetTabVisible(false);
        SayfaKontrol->SetActivePage(IrsListeTS);
    });
    IrsOnayTS->SetTabVisible(true);
    SayfaKontrol->SetActivePage(IrsOnayTS);
    TopFatAdet->SetText(QString::number(InvoiceCount(run.Rest(), options)));
    Tarih->SetText(DateText(options.FatTar));
    FatSira->SetText("0");

    run.Gathered = [this](const TGnlFat& invoice, TWaybillGroup waybills) { ShowProgress(invoice, waybills); };
    run.Confirm = [&](TGnlFat& invoice) { return run_fields::ConfirmInEntryForm(*this, invoice, options.Basim); };
    // The callbacks refer to this object and to the options by reference. The run itself outlives
    // this function, so after the return only its results may be read and it must not be stepped
    // further.
    TRunMails mails;
    run.Print = [&](TGnlFat& invoice, bool trial) {
        // A trial is printed even with printing switched off, but it is never mailed. A real
        // invoice is always handed to the mails and printed only if wanted.
        if (trial || options.Basim)
            BelgeYazdir(invoice, {}, -1, -1);
        if (!trial)
            mails.Send(invoice);
    };
    // One print job spans the whole run if the design is not to be asked for each invoice. Without
    // the option there is none, and the places below test for it.
    std::optional<TBulkPrint> printJob;
    if (options.DizaynKodSorma)
        printJob.emplace();
    const TOneRun shared;
    const auto next = [&] {
        // Lives for one step only, so the messages handled between two steps run outside program 5
        // or 6.
        const ProgramScope program(1, FatTip == afSFat ? 5 : 6);
        return run.TopluFatOlustur();
    };
    QElapsedTimer sincePainted;
    // A step that returns false ends the loop. Between steps the messages are handled once 100
    // milliseconds have gone by, which keeps the window alive and lets the user ask to stop
    // without slowing down quick steps.
    for (sincePainted.start(); next();)
        if (sincePainted.hasExpired(100)) {
            const auto others = [] { ProcessMessages(); };
            // With a print job open, the messages are handled inside its pause, so that other work
            // in the program does not fall into the job.
            printJob ? printJob->Pause(others) : others();
            sincePainted.restart();
        }
    if (printJob)
        printJob->Finish();
    mails.NameUnreached();
}

void TTopFatFrm::ShowProgress(const TGnlFat& invoice, TWaybillGroup waybills)
{
    const TUstBilgiler& u = invoice.Ust;
    // Follows the type of the invoice in hand, which may differ from the open type set in
    // FormCreate().
    OrtakIslemTipi = BelgeIslemTipi(FatTip, u.Tipi);
    No->SetText(u.FatIrs_No);
    Cari->SetText(u.Cari.Kod + ' ' + u.Cari.Isim);
    // The field is itself the counter: its text is read, raised by 1 and written back. Run()
    // therefore sets it to "0" first, and it must stay read-only.
    FatSira->SetText(QString::number(FatSira->Text().toInt() + 1));
    FatKalem->SetText(QString::number(invoice.FGnlKalemler.KalemAdedi()));
    // The number of rows is set before the cells are written, so the grid fits exactly the
    // waybills of this invoice.
    FatIrsler->SetDataRowCount(int(waybills.size()));
    long double total = 0;
    // Data starts at row 1, below the headings. The columns likewise start after the fixed ones.
    for (int row = 1; const TIrsaliyeBilgi& w : waybills) {
        const QStringList cells{w.CARI_KODU, DateText(w.TARIH), w.FATIRS_NO, Formatted(w.GenelToplam, ndstTutar)};
        for (int col = 0; col < cells.size(); col++)
            FatIrsler->SetCells(FatIrsler->FixedCols() + col, row, cells[col]);
        // Adds up the waybills, not the invoice: two of 100.00 and 50.50 show 150.50, whatever the
        // total of the invoice becomes.
        total += w.GenelToplam;
        row++;
    }
    IrsFatSB->SetPanel(0, InLanguage("İrsaliye Toplamları:") + ' ' + Formatted(double(total), ndstTutar));
}

// The invoice in hand is finished; the form closes after it.
void TTopFatFrm::FormCloseQuery(TComponent*, bool& mayClose)
{
    // While a run is at work the answer is no, even if the user agrees to stop. Agreeing only
    // clears FatDevam; the loop then ends by itself, and TamamBtn2Click() decides whether to
    // close. Closing at once would destroy the form under the running loop.
    mayClose = !running;
    if (running && ShowMessageDialog(Msg(-6823, "The work is still running."), mkYesNo) == mrYes)
        running->FatDevam = false;
}
}
