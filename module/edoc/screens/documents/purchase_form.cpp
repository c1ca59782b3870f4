/*
 * Turns received e-invoices into purchase invoices in bulk. RefreshEFaturaList fills Waiting from
 * the filters, the user marks rows and gives them customer codes, and TbProcessClick passes each
 * marked row to Convert, which appends its result to Made. The second page shows Made, and going
 * back to the first page empties it and reads the candidates again. TTaxToCurrent is the dialog
 * that finds one supplier code for all marked rows that share a tax number. Both grids are bound
 * to the lists, so a change to a list has to be followed by ApplyChanges.
 */
#include "module/edoc/screens/documents/purchase_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/data/cards/customer.h"
#include "module/edoc/dialogs/viewer/viewer_form.h"
#include "module/edoc/engine/documents/document_row.h"
#include "module/edoc/engine/exchange/efatura_manager.h"
#include "module/edoc/engine/showing/stored_documents.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/document_links.h"
#include "module/invoice/document/links/moved_costs.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/form/windows/error_list_form.h"
#include "module/ui/framework/modal.h"
#include "module/ui/links/label_link.h"
#include "module/ui/links/link_actions.h"
#include "module/ui/pickers/card_pickers.h"
#include "platform/base/errors.h"
#include "platform/ui/screen.h"

// Only the mark and the customer code can be edited. CellButton and CheckCariKodu compare column
// names with "Goster" and "CariKodu" as text, so renaming a field here means changing them too.
GRID_FIELDS(TPurchaseCandidate, GRID_FIELD(Secim, .msg = 31562, .width = 44, .editable = true),
    GRID_FIELD(Goster, .msg = 4621, .width = 76, .as = gcLink), GRID_FIELD(GibFatirsNo, .msg = 3441, .width = 156),
    GRID_FIELD(CariKodu, .msg = 4622, .width = 120, .editable = true, .as = gcButtonEdit),
    GRID_FIELD(Tarih, .msg = 1115, .width = 114), GRID_FIELD(SenderName, .msg = 31553, .width = 200),
    GRID_FIELD(SenderVNo, .msg = 31552, .width = 144), GRID_FIELD(Durum, .msg = 3744, .width = 134),
    GRID_FIELD(Basim, .msg = 3776, .width = 128), GRID_FIELD(ZarfId, .msg = 3440, .width = 260))
GRID_FIELDS(TMadePurchase, GRID_FIELD(Tarih, .msg = 503, .width = 100), GRID_FIELD(FatirsNo, .msg = 1114, .width = 150),
    GRID_FIELD(CariKod, .msg = 943, .width = 150), GRID_FIELD(CariIsim, .msg = 1122, .width = 260),
    GRID_FIELD(GenelToplam, .msg = 824, .width = 150, .nds = ndstTutar), GRID_FIELD(Durum, .msg = -1665, .width = 420))

TfrmEfat2Afat::TfrmEfat2Afat(TComponent* owner)
    : TFormChild(owner, "frmEfat2Afat", {.tag = 31550, .width = 1180, .height = 640, .catalogue = 1})
{
    // The range runs from 60 days back to tomorrow: opened on 30 June, it shows 1 May to 1 July.
    dtFatEnd->SetDate(QDate::currentDate().addDays(1));
    dtFatBegin->SetDate(QDate::currentDate().addDays(-60));
    // Where the button is hidden, FTumSubeler keeps its initial false and the list stays with one
    // branch.
    btnTumSubeler->SetVisible(NeededSession().Company().MerkezMi);
    pcMain->OnChange = Method(this, &TfrmEfat2Afat::pcMainChange);
    LvAfatList->OnCellDblClick = Method(this, &TfrmEfat2Afat::LvAfatListDblClick);
    ncgEFat->MarksChanged = [this] { UpdateAssignCurrentButton(); };
    ncgEFat->OnCellButton = Method(this, &TfrmEfat2Afat::CellButton);
    ncgEFat->OnValidate = Method(this, &TfrmEfat2Afat::CheckCariKodu);
}

void TfrmEfat2Afat::FormCreate(TComponent* sender)
{
    TFormChild::FormCreate(sender);
    // Both lists are bound before the first refresh, because RefreshEFaturaList calls ApplyChanges
    // on the grids.
    ncgEFat->BindToList(Waiting);
    ncgEFat->WhenEmpty = Msg(31580, "No e-invoice waits here. Commercial ones come");
    LvAfatList->BindToList(Made);
    RefreshEFaturaList(true);
}

void TfrmEfat2Afat::RefreshEFaturaList(bool clearMade)
{
    // TbProcessClick passes false to keep what it has just made; a search, a branch switch or a
    // return to the first page passes true.
    if (clearMade) {
        Made.clear();
        LvAfatList->ApplyChanges();
    }
    // The whole list is replaced, so pointers to candidates must not be kept across this call.
    Waiting = ListPurchaseCandidates({.first = dtFatBegin->Date(),
        .last = dtFatEnd->Date(),
        .officialNumber = txtGibNo->Text().trimmed(),
        .taxNumber = txtVergiNo->Text().trimmed(),
        .name = txtUnvan->Text().trimmed(),
        .everyBranch = FTumSubeler});
    ncgEFat->ApplyChanges();
    UpdateAssignCurrentButton();
}

// Who goes back to the e-invoices begins anew.
void TfrmEfat2Afat::pcMainChange(TComponent*)
{
    // TbProcessClick moves to the other page by itself, and that move must not refresh here, or
    // the fresh results would be wiped.
    if (pcMain->ActivePage() == TabEFat)
        RefreshEFaturaList(true);
}

void TfrmEfat2Afat::btnTumSubelerClick(TComponent*)
{
    FTumSubeler = !FTumSubeler;
    // The caption names what the next click does, not what is shown now.
    btnTumSubeler->SetCaption(FTumSubeler ? Msg(31565, "This branch") : Msg(31558, "All branches"));
    RefreshEFaturaList(true);
}

// ---- Suppliers

QString TfrmEfat2Afat::SharedTaxNumber() const
{
    QString shared;
    for (const auto& row : Waiting) {
        if (!row->Secim)
            continue;
        // Marked rows with 111 and 111 give 111; 111 and 222 give an empty string, and so does a
        // single marked row without a number. With nothing marked the result is empty as well.
        if (row->SenderVNo.isEmpty() || (!shared.isEmpty() && row->SenderVNo != shared))
            return {};
        shared = row->SenderVNo;
    }
    return shared;
}

void TfrmEfat2Afat::UpdateAssignCurrentButton() { btnAssignCurrent->SetEnabled(!SharedTaxNumber().isEmpty()); }

void TfrmEfat2Afat::btnAssignCurrentClick(TComponent*)
{
    const auto dialog = NewDialog<TTaxToCurrent>(nullptr, SharedTaxNumber());
    if (dialog->ShowModal() != mrOk)
        return;
    for (const auto& row : Waiting)
        if (row->Secim)
            row->CariKodu = dialog->CariKodu->Text().trimmed();
    ncgEFat->ApplyChanges();
}

void TfrmEfat2Afat::CheckCariKodu(TComponent*, int record, TGridCol* column, QVariant& value)
{
    const QString code = value.toString().trimmed();
    // An empty code passes, so an assignment can be cleared again.
    if (column->Field != "CariKodu" || code.isEmpty())
        return;
    TCariMas card;
    TXQuery query;
    if (!CariBilgiGetir(code, card, query))
        RaiseWarning(Msg(31563, "There is no customer %1.").arg(code));
    // The question comes only when GetEfatCariTarih says no for this code and invoice date; any
    // answer but yes aborts and the code is not taken.
    if (!GetEfatCariTarih(code, Waiting[size_t(record)]->Tarih)
        && ShowMessageDialog(Msg(3995, "The document is older than the customer's registration for e-invoices.") + '\n'
                   + Msg(3044, "Do you want to continue?"),
               mkYesNo)
            != mrYes)
        Abort();
    // Hands the trimmed code back to the caller through the reference.
    value = code;
}

void TfrmEfat2Afat::CellButton(TComponent*, int record, TGridCol* column)
{
    TPurchaseCandidate& candidate = *Waiting.at(size_t(record));
    if (column->Field == "Goster")
        return ShowInvoice(candidate);
    const auto row = ShowTablePicker(
        {.table = cards::Customers.table, .columns = cards::Customers.columns, .caption = cards::Customers.caption});
    if (!row)
        return;
    // A picked code goes through the same check as a typed one. A refusal leaves the method before
    // the assignment below, so the candidate keeps its former code.
    QVariant code = row->Key();
    ncgEFat->EndEdit(false);
    CheckCariKodu(this, record, column, code);
    candidate.CariKodu = code.toString();
    ncgEFat->ApplyChanges();
}

// ---- Work

void TfrmEfat2Afat::ShowInvoice(TPurchaseCandidate& candidate)
{
    const TEDocumentRow row = ReadEDocumentRow(candidate.IncKeyNo);
    ShowEDocument(this,
        {.xml = StoredXml(ebEFatura, row.EFatIncKeyNo),
            .documentKey = row.EFatIncKeyNo,
            .envelopeKey = row.FatInckeyNo,
            .approved = row.Durum != "1"});
    // The print state is read again for this one row; a full refresh would replace the list the
    // user is working on.
    candidate.Basim = PrintedText(row.EFatIncKeyNo);
    ncgEFat->ApplyChanges();
}

void TfrmEfat2Afat::Convert(const TPurchaseCandidate& candidate)
{
    // The work runs in the candidate's own branch, which can differ from the session's when all
    // branches are listed. The scope ends with the method, also when an exception leaves it.
    const BranchScope there(candidate.SubeKodu);
    // The order of declaration matters: manager points to errors and errors to window, and
    // destruction runs backwards, so neither pointer outlives its target.
    TErrorWindow window(this);
    THataForm errors(&window);
    TEfaturaManager manager;
    manager.AltFat = afAFat;
    manager.HataForm = &errors;
    const auto made = manager.EfaturaToFatura(candidate.ZarfId, candidate.IncKeyNo, candidate.CariKodu);
    if (!made)
        return;  // the list of errors has told why
    const TUstBilgiler& header = made->Ust;
    // With Missing empty, the status is "Complete", followed by the lines of CostsToldOf, joined
    // with a full stop; with Missing "X" it reads "To be completed: X".
    Made.push_back(std::make_unique<TMadePurchase>(TMadePurchase{.Tarih = header.Tarih,
        .FatirsNo = header.FatIrs_No,
        .CariKod = header.Cari.Kod,
        .CariIsim = header.Cari.Isim,
        .GenelToplam = header.GenelToplam,
        .FtirSip = AltFatKod[header.FtIrSip],
        .SubeKodu = candidate.SubeKodu,
        .Durum = manager.Missing.isEmpty() ? (QStringList(Msg(-6822, "Complete")) + CostsToldOf(errors)).join(". ")
                                           : Msg(30430, "To be completed") + ": " + manager.Missing}));
    // Comes after the row is in Made, so the purchase stays listed even if this step throws.
    if (made->Flagler.contains(fgEfaturaSakla))
        made->Links.IndKDVBilgiGiris();
}

void TfrmEfat2Afat::TbProcessClick(TComponent*)
{
    // These pointers lead into Waiting, so the list may be read again only after the loop, in end.
    const std::vector<TPurchaseCandidate*> chosen = ncgEFat->Marked<TPurchaseCandidate>();
    // With nothing marked the maximum is 1 rather than 0.
    ProgressBar->SetMax(std::max(int(chosen.size()), 1));
    QStringList refused;
    const auto end = [this] {
        ProgressBar->SetPosition(0);
        RefreshEFaturaList(false);
        LvAfatList->ApplyChanges();
    };
    try {
        const TBusyCursor busy;
        for (const TPurchaseCandidate* candidate : chosen) {
            try {
                Convert(*candidate);
            } catch (const EKorvanWarning& reason) {  // the others still become purchases
                // The invoice number is put in front unless the reason already names it: for A1,
                // "No customer" becomes "A1: No customer", while "A1 is closed" stays as it is.
                const QString why = reason.what(), number = candidate->GibFatirsNo;
                refused << (why.contains(number) ? why : number + ": " + why);
            }
            ProgressBar->StepBy(1);
        }
    } catch (...) {  // what was made before it stays
        // Any exception other than EKorvanWarning stops the run, but both grids are brought up to
        // date before it goes on to the caller.
        end();
        throw;
    }
    end();
    if (!Made.empty())
        pcMain->SetActivePage(TabAFat);
    if (!refused.isEmpty())
        ShowMessageDialog(refused.join('\n'), mkWarning);
}

void TfrmEfat2Afat::LvAfatListDblClick(TComponent*, int record, TGridCol*)
{
    if (record < 0)
        return;
    const TMadePurchase& made = *Made[size_t(record)];
    // A purchase made in another branch is not opened from here.
    if (made.SubeKodu != NeededSession().Branch())  // the entry form serves the session's own
        return;
    TKorFormlinkFactory::GetKorLink(DocumentLinkAction(made.FtirSip, {}), {made.FatirsNo, made.CariKod}).LinkExecute();
}

// ---- One supplier for all

const TPickerDef TTaxToCurrent::Suppliers{
    "CARIVERGINOLARI", {{"CARI_KOD", "#943"}, {"CARI_ISIM", "#1122"}, {"VERGINO", "#31552"}}, "#943"};

TTaxToCurrent::TTaxToCurrent(TComponent* owner, const QString& taxNumber)
    : TKorForm(owner, "TaxToCurrent", {.tag = 31560, .width = 480, .border = bsDialog, .catalogue = 1}),
      taxNumber(taxNumber)
{
    Position = poScreenCenter;
    lblTaxNo->SetCaption(Msg(31561, "Supplier with the tax or identity number") + ' ' + taxNumber);
    CariKodu->SetCharCase(ecUpperCase);
    CariIsim->SetEnabled(false);
    // The name has to equal the .button name of CariKodu, since the cast checks nothing. The tax
    // number goes in as the value of $1, so the picker offers only suppliers that carry it.
    static_cast<TRehberBtn*>(FindComponent("RehberBtn1"))->LURestriction = {"VERGINO = $1", {taxNumber}};
    LinkLabelOf(*CariKodu, {5, 2}, "CARI_KOD");
    MakeCancelButton(*btnCancel);
}

void TTaxToCurrent::CariKoduExit(TComponent*)
{
    const QString code = CariKodu->Text().trimmed();
    TCariMas card;
    TXQuery query;
    // An empty or unknown code clears the name, so it never belongs to an earlier code.
    CariIsim->SetText(!code.isEmpty() && CariBilgiGetir(code, card, query) ? QString(card.Isim) : QString());
    if (!code.isEmpty() && !ObjectionToSupplier(code, taxNumber).isEmpty())
        FocusLater(CariKodu);
}

void TTaxToCurrent::btnOkClick(TComponent*)
{
    // Checks again on OK, including the empty code that CariKoduExit lets pass. RaiseWarning
    // leaves before ModalResult is set, so the dialog stays open.
    if (const QString objection = ObjectionToSupplier(CariKodu->Text().trimmed(), taxNumber); !objection.isEmpty())
        RaiseWarning(objection);
    ModalResult = mrOk;
}
