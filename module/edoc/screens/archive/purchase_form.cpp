/*
 * Turns received e-archive invoices into purchase invoices. Files are imported by the worker into
 * tblearsiv, ShowImported lists the stored invoices that have no purchase yet, and the marked ones
 * go through MakePurchase into a second list. Each grid is bound to a vector, and a row index of
 * the grid is used as an index into it. Changes to stored invoices run through ChangeImported,
 * which tests again that no purchase has been entered meanwhile.
 */
#include "module/edoc/screens/archive/purchase_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/demand_right.h"
#include "module/core/session/session.h"
#include "module/core/sql/key_list.h"
#include "module/edoc/dialogs/viewer/viewer_form.h"
#include "module/edoc/engine/archive/incoming_files.h"
#include "module/edoc/engine/exchange/efatura_manager.h"
#include "module/edoc/engine/records/rows.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/document_links.h"
#include "module/ui/links/link_actions.h"
#include "module/ui/pickers/card_pickers.h"
#include "platform/system/paths.h"
#include "platform/ui/dialogs.h"
#include <QScopeGuard>

TfrmEArs2Afat::TfrmEArs2Afat(TComponent* owner)
    : TWorkingForm(owner, "frmEArs2Afat", {.tag = 30407, .width = 1080, .height = 560, .catalogue = 1})
{
    pcMain->SetActivePage(tsImported);
    tbMain->SetShowCaptions(true);
    // The grid works on the form's own vector, so ApplyChanges has to follow whenever the vector
    // changes.
    grdImported->BindToList(importedList);
    grdImported->OnCellButton = Method(this, &TfrmEArs2Afat::grdImportedButton);
    grdImported->OnValidate = Method(this, &TfrmEArs2Afat::CheckCustomer);
    grdInvoices->BindToList(invoiceList);
    grdInvoices->OnCellButton = Method(this, &TfrmEArs2Afat::grdInvoicesButton);
    bgWorker->OnWork = Method(this, &TfrmEArs2Afat::korWorkerWork);
    bgWorker->OnWorkComplete = Method(this, &TfrmEArs2Afat::korWorkerComplete);
    ShowImported();
}

// One whose purchase was deleted is to be entered again.
static const QString kWithoutPurchase =
    "ftirsip = '2' and (fatirs_no is null or not exists (select from tblfatuirs f "
    "where (f.sube_kodu, f.fatirs_no, f.cari_kodu) = (e.sube_kodu, e.fatirs_no, e.cari_kodu) "
    "and f.ftirsip in ('2', '4')))";

void TfrmEArs2Afat::ShowImported()
{
    // Comes before the read, so that a customer code it gives to an invoice is already in the rows
    // below.
    FindCardsOfIncomingSenders();
    // Destroys the row objects. Pointers from Marked() are dead after this, so the list may not be
    // rebuilt while a loop still uses them.
    importedList.clear();
    const CachedRows rows = edoc::Read(
        "select inckeyno, gib_fatirs_no, cari_kodu, sendername, tarih, kayittarihi from tblearsiv e "
        "where "
        + kWithoutPurchase + " order by tarih desc, inckeyno");
    for (int row = 0; row < rows.RowCount(); ++row)
        importedList.push_back(
            std::make_unique<TImportGridData>(TImportGridData{.GIBDocNumber = rows.Text("gib_fatirs_no", row),
                .CurrentCode = rows.Text("cari_kodu", row),
                .Sender = rows.Text("sendername", row),
                .Date = rows.Date("tarih", row),
                .RecordDate = rows.Date("kayittarihi", row),
                .InckeyNo = rows.Integer("inckeyno", row)}));
    grdImported->ApplyChanges();
}

void TfrmEArs2Afat::SetControlsEnabled(bool on)
{
    pcMain->SetEnabled(on);
    tbMain->SetEnabled(on);
}

// ---- Files

void TfrmEArs2Afat::tbChooseFilesClick(TComponent*)
{
    // Asked before the dialog, so that nobody picks files in vain.
    DemandRight({KorMdlNo, KorPrgNo}, poRecord);
    TOpenDialog dialog(nullptr);
    dialog.Filter = "XML files (*.xml)|*.xml";
    dialog.InitialDir = GetSpecialFolder(SpecialFolder::Desktop);
    dialog.Options = {ofAllowMultiSelect, ofFileMustExist};
    if (!dialog.Execute())
        return;
    files = dialog.Files;
    // The worker adds to problems and sets stored, so what an earlier run left is cleared before
    // it starts.
    problems.clear();
    stored = 0;
    bgWorker->Execute();
    SetControlsEnabled(false);
    sbMain->SetPanel(0, Msg(-1239, "Begun"));
}

void TfrmEArs2Afat::korWorkerWork(TKorBackgroundWorker&) { stored = ImportEArchiveFiles(files, problems); }

void TfrmEArs2Afat::korWorkerComplete(TKorBackgroundWorker&, bool)
{
    SetControlsEnabled(true);
    ShowImported();
    // Three files of which two were stored give "Done Files: 3 Stored: 2".
    sbMain->SetPanel(0,
        QString("%1 %2 %3 %4 %5")
            .arg(Msg(-1240, "Done"), Msg(5336, "Files:"))
            .arg(files.size())
            .arg(Msg(5337, "Stored:"))
            .arg(stored));
    if (!problems.isEmpty())
        ShowMessageDialog(problems.join('\n'), mkWarning);
}

// ---- Stored invoices

// Answers how many could be changed: somebody may have entered the others meanwhile.
static int ChangeImported(const QString& change, const std::vector<int>& keys, edoc::Values values)
{
    int changed = 0;
    edoc::Atomically([&] {
        // Locks the rows in the order of their keys, so that two users with overlapping choices
        // wait for one another instead of blocking each other.
        edoc::Read("select 1 from tblearsiv where inckeyno in " + KeyList(keys) + " order by inckeyno for update");
        // A statement of its own after the lock, so the condition is tested while the rows are
        // held. That condition speaks of the table as e, so the change has to use the same alias,
        // as in "delete from tblearsiv e".
        changed = edoc::Run(change + " where " + kWithoutPurchase + " and inckeyno in " + KeyList(keys), values);
    });
    return changed;
}

void TfrmEArs2Afat::tbDeleteRecordClick(TComponent*)
{
    std::vector<int> keys;
    for (const TImportGridData* record : grdImported->Marked<TImportGridData>())
        keys.push_back(record->InckeyNo);
    if (keys.empty())
        return;
    DemandRight({KorMdlNo, KorPrgNo}, poDelete);
    // Can be lower than the number marked: of five invoices, one that a colleague has entered
    // meanwhile stays, and the status bar reports 4.
    const int deleted = ChangeImported("delete from tblearsiv e", keys, {});
    ShowImported();
    sbMain->SetPanel(0, QString("%1 %2").arg(deleted).arg(Msg(-6824, "records were deleted.")));
}

void TfrmEArs2Afat::grdImportedButton(TComponent*, int record, TGridCol* column)
{
    if (record < 0)
        return;
    // "Detay" opens the document; a button in another column is taken as the one that picks a
    // customer.
    if (column->Field == "Detay") {
        ShowEArchiveDocument(this, importedList[size_t(record)]->InckeyNo);
        return;
    }
    const TPickerDef& customers = cards::Customers;
    if (const auto chosen = ShowTablePicker(
            {.table = customers.table, .columns = customers.columns, .caption = customers.caption}))
        StoreCustomer(record, chosen->Key());
}

void TfrmEArs2Afat::CheckCustomer(TComponent*, int record, TGridCol* column, QVariant& code)
{
    // The grid calls this for its other columns too; they pass unchecked.
    if (column->Field != "CurrentCode")
        return;
    const QString typed = code.toString().trimmed();
    // An empty code skips the lookup and goes on to be stored, which takes the customer off the
    // invoice.
    if (!typed.isEmpty() && !edoc::Read("select 1 from casabit where cari_kod = $1", {typed}).Found())
        RaiseWarning(Msg(5335, "The customer was not found:") + ' ' + typed);
    StoreCustomer(record, typed);
}

void TfrmEArs2Afat::StoreCustomer(int record, const QString& code)
{
    DemandRight({KorMdlNo, KorPrgNo}, poChange);
    TImportGridData& row = *importedList.at(size_t(record));
    // nullif stores an empty code as null. No row changed means that the invoice was entered or
    // removed meanwhile; the warning then leaves before the row on the screen is altered.
    if (!ChangeImported(
            "update tblearsiv e set cari_kodu = nullif($1, ''), responsecode = null", {row.InckeyNo}, {code}))
        RaiseWarning(Msg(30424, "The e-archive invoice has changed meanwhile."));
    row.CurrentCode = code;
    grdImported->ApplyChanges();
}

// ---- Purchases

void TfrmEArs2Afat::tbCreateInvoiceClick(TComponent*)
{
    // Turns the controls on again however the method ends, also when something throws past the
    // loop.
    const auto end = qScopeGuard([this] { SetControlsEnabled(true); });
    SetControlsEnabled(false);
    problems.clear();
    TEfaturaManager manager;
    manager.AltFat = afAFat;
    for (const TImportGridData* record : grdImported->Marked<TImportGridData>()) {
        sbMain->SetPanel(0, record->GIBDocNumber + ' ' + Msg(5334, "is being entered"));
        try {
            MakePurchase(manager, *record);
        } catch (const EAbort&) {  // he leaves the others for later
            break;
        } catch (const std::runtime_error& error) {  // the others can be entered
            problems << record->GIBDocNumber + ": " + error.what();
        }
    }
    // After the loop, because it destroys the records that the loop points to. Invoices that now
    // have a purchase drop out of the list.
    ShowImported();
    grdInvoices->ApplyChanges();
    if (!invoiceList.empty())
        pcMain->SelectPage(tsInvoices);
    // invoiceList is not cleared between runs, so incomplete invoices of earlier runs count as
    // well: one left from before and two new ones make 3.
    const auto open = std::ranges::count_if(invoiceList, [](const auto& made) { return !made->Booked; });
    sbMain->SetPanel(0,
        open ? Msg(31976, "%1 of the purchase invoices are still").arg(open)
             : Msg(5339, "The purchase invoices are made."));
    if (!problems.isEmpty())
        ShowMessageDialog(problems.join('\n'), mkWarning);
}

void TfrmEArs2Afat::MakePurchase(TEfaturaManager& manager, const TImportGridData& record)
{
    const std::unique_ptr<TGnlFat> purchase = manager.EfaturaToFatura({}, record.InckeyNo, record.CurrentCode, true);
    // The manager keeps the reason for an empty answer. Raised as a warning, it ends this invoice
    // and not the whole run.
    if (!purchase)
        RaiseWarning(manager.GetHataForm().HataMesajiGetir());
    const TUstBilgiler& header = purchase->Ust;
    // 'Y' marks a purchase that still has to be completed; it is listed with what the manager
    // found missing.
    const bool complete = header.Update_Kodu != 'Y';
    invoiceList.push_back(std::make_unique<TInvoiceGridData>(TInvoiceGridData{.DocNumber = header.FatIrs_No,
        .CurrentCode = header.Cari.Kod,
        .CurrentName = header.Cari.Isim,
        .Status = complete ? Msg(-6822, "Complete") : Msg(30430, "To be completed") + ": " + manager.Missing,
        .Date = header.Tarih,
        .Total = header.GenelToplam,
        .Booked = complete}));
    // Follows only for a complete purchase; an incomplete one can be opened from its row by
    // grdInvoicesButton.
    if (complete)
        purchase->Links.IndKDVBilgiGiris();
}

void TfrmEArs2Afat::grdInvoicesButton(TComponent*, int record, TGridCol*)
{
    if (record < 0)
        return;
    const TInvoiceGridData& made = *invoiceList[size_t(record)];
    // Opens the purchase by its number and customer code, the two values kept in the row for this.
    TKorFormlinkFactory::GetKorLink(ActAlisFat, {made.DocNumber, made.CurrentCode}).LinkExecute();
}
