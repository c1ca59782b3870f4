/*
 * Moves invoices into and out of a JSON file and deletes documents in bulk, with two child screens
 * and one dialog. On import, the file is read into ImportMan, the user ticks rows in a grid bound
 * to its list, the dialog supplies a series, and the rows come back with a status and messages for
 * the grid to show. On deletion, all listed rows are copied, a background worker works on the
 * copy, and the copy then replaces the list. Handlers index these lists by grid record or by
 * place, so list and grid must keep the same order, and changes made here are followed by
 * ApplyChanges.
 */
#include "module/bulk/screens/transfer/transfer_forms.h"
#include "module/core/rights/program_rights.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/params/params.h"
#include "module/ui/framework/modal.h"
#include "module/ui/links/link_actions.h"
#include "module/ui/pickers/grid_box.h"
#include "platform/base/errors.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/loss_question.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"
#include <QDir>

// The format string brings its own leading space and brackets, so callers add no separator before
// the local time.
static QString Stamped(const QString& text)
{
    return text + QDateTime::currentDateTime().toString(" [dd.MM.yyyy-HH:mm:ss]");
}

// Tells the user itself when nothing is ticked, so callers just return on false. An empty list
// counts as nothing ticked.
static bool SomeChosen(const TFaturaDataList& rows)
{
    const bool some = std::ranges::any_of(rows, &TFaturaData::Secim);
    if (!some)
        ShowMessageDialog(Msg(3449, "No document is chosen."), mkNotice);
    return some;
}

TfrmFatImportExport::TfrmFatImportExport(TComponent* owner)
    : TFormChild(owner, "frmFatImportExport", {.tag = 36010, .width = 1120, .height = 640, .catalogue = 1})
{
    // The two buttons have no members; they are found by the .button names given to the path
    // fields in the header, and the names must match.
    for (const char* button : {"expFileAc", "impFileAc"})
        static_cast<TRehberBtn*>(FindComponent(button))->OnClick = Method(this, &TfrmFatImportExport::BrowseClick);
    for (TMemo* memo : {memExport.get(), memoSatisAlma.get()}) {
        memo->SetReadOnly(true);
        memo->SetHeight(48);
        memo->TabStop = false;
    }
    Invoices->dtBasTar.SetDates({Today().addDays(-1), Today().addDays(1)});
    Invoices->btnRun->SetCaption("Dosya Kaydet");
    Invoices->btnRun->OnClick = Method(this, &TfrmFatImportExport::ExportClick);
    // The grid shows ImportMan's own list, which lets the cell handlers use a record number as an
    // index into it.
    BindInvoiceRows(*cxGridImportFat, ImportMan.FaturaImportList);
    cxGridImportFat->GetColumnByPropName("CariIsim")->Caption = "Cari İsim";
    cxGridImportFat->OnCellLook = Method(this, &TfrmFatImportExport::ImportCellLook);
    cxGridImportFat->OnCellClick = Method(this, &TfrmFatImportExport::ImportCellClick);
}

void TfrmFatImportExport::BrowseClick(TComponent* button)
{
    // One handler serves both buttons, and the sender's name decides between the save dialog with
    // the export path and the open dialog with the import path.
    const bool writes = button->Name() == "expFileAc";
    TSaveDialog save(nullptr);
    TOpenDialog open(nullptr);
    // Casting one branch to the base gives both branches a common type, so the reference binds to
    // the chosen dialog without a copy.
    TFileDialog& dialog = writes ? static_cast<TFileDialog&>(save) : open;
    dialog.Filter = "json files (*.json)|*.json";
    dialog.DefaultExt = "json";
    if (dialog.Execute())
        (writes ? edtExpFilePath : edtImportEdit)->SetText(dialog.FileName);
}

// On a refusal the reason goes into memExport and the path field gets the focus. A missing folder
// is made here, thus before the user has confirmed the export.
bool TfrmFatImportExport::ExportPathServes()
{
    // A bare name such as "a.json" has the path ".", which exists, so no folder is made. The
    // suffix test is case-sensitive: "a.JSON" is refused. mkdir makes one level, so the parent
    // folder must be there already.
    const QFileInfo file(edtExpFilePath->Text().trimmed());
    if (file.filePath().isEmpty())
        memExport->SetText(Msg(5134, "Name the file."));
    else if (file.suffix() != "json")
        memExport->SetText(Msg(5135, "The name of the file must end in .json."));
    else if (!file.dir().exists() && !QDir().mkdir(file.path()))
        memExport->SetText(file.path() + '\n' + Msg(36011, "The folder could not be made."));
    else
        return true;
    edtExpFilePath->SetFocus();
    return false;
}

void TfrmFatImportExport::ExportClick(TComponent*)
{
    memExport->Clear();
    // The checks run from left to right and stop at the first failure, so the question is not
    // asked for an unusable path or an empty choice.
    if (!ExportPathServes() || !SomeChosen(Invoices->Rows)
        || ShowMessageDialog(Msg(5122, "Write the chosen invoices into the file?"), mkYesNo) != mrYes)
        return;
    const TBusyCursor busy;
    try {
        const TExportedFile file = ExportDoc(Invoices->Rows, edtExpFilePath->Text().trimmed());
        memExport->SetText(Stamped(QString("%1 %2 %3")
                                       .arg(Msg(1893, "Done."))
                                       .arg(file.AktarilanBelgeSayisi)
                                       .arg(Msg(5124, "documents were written.")))
            + '\n' + file.name);
    } catch (const EKorvanWarning& refusal) {
        // A refusal is shown in the memo, where the result would have stood. Exceptions of other
        // types pass through to the caller.
        memExport->SetText(refusal.what());
    }
}

// Runs when the import path changes and as the first step of a load, so that rows and messages of
// one file do not stay under the path of another.
void TfrmFatImportExport::ImportGridTemizle(TComponent*)
{
    ImportMan.Yenile();
    cxGridImportFat->ApplyChanges();
    memoSatisAlma->Clear();
}

void TfrmFatImportExport::ImportGridDoldur(TComponent* sender)
{
    ImportGridTemizle(sender);
    // The grid has been emptied by now, even when there is no path to load from.
    if (edtImportEdit->Text().trimmed().isEmpty())
        return FocusLater(edtImportEdit);
    ImportMan.DosyaAl(edtImportEdit->Text().trimmed());
    cxGridImportFat->ApplyChanges();
}

void TfrmFatImportExport::ImportClick(TComponent*)
{
    if (!SomeChosen(ImportMan.FaturaImportList))
        return;
    // A ticked row that already carries a KorvanBelgeNo would be imported a second time.
    const auto twice = [](const auto& row) { return row->Secim && !row->KorvanBelgeNo.isEmpty(); };
    if (std::ranges::any_of(ImportMan.FaturaImportList, twice)
        && ShowMessageDialog(Msg(36015, "Some of the chosen invoices were imported before."), mkYesNoLoss) != mrYes) {
        // Any answer but yes drops the repeated rows and carries on with the rest. With three
        // ticked rows, one of them numbered, two stay ticked and the import continues without
        // another question.
        for (const auto& row : ImportMan.FaturaImportList)
            row->Secim = row->Secim && !twice(row);
        cxGridImportFat->ApplyChanges();
        if (!SomeChosen(ImportMan.FaturaImportList))
            return;
    }
    // Taken after the unticking above, so dropped rows are not in it. The pointers are read again
    // after ImportDoc, so the rows must stay alive through the import.
    const std::vector<TFaturaData*> chosen = cxGridImportFat->Marked<TFaturaData>();
    const size_t electronic = size_t(std::ranges::count_if(chosen, &TFaturaData::EFaturaCarisi));
    // Refuses a mixture: with 2 electronic rows of 5, 2 is non-zero and below 5. With 0 or 5 of 5
    // the import goes on, and one series serves all the rows.
    if (electronic && electronic < chosen.size())
        RaiseWarning(
            Msg(5137, "Invoices of e-invoice customers and of others are imported apart: their series differ."));
    // front() needs at least one row, which the SomeChosen checks above are there to ensure. The
    // first row's kind stands for the whole choice.
    const auto dialog = NewDialog<TGnlFatNumara>(chosen.front()->Tip, electronic > 0);
    if (dialog->ShowModal() != mrOk)
        return;
    const TBusyCursor busy;
    const int made = ImportMan.ImportDoc({dialog->Seri->Text().trimmed(), dialog->chbKaynakBelgeNoKullan->Checked()});
    memoSatisAlma->SetText(Stamped(QString::number(made) + ' ' + Msg(5125, "documents were imported.")));
    // Adds just the first message of a row; a click on its Durum cell shows them all.
    for (const TFaturaData* row : chosen)
        if (!row->FatHataList.isEmpty())
            memoSatisAlma->Lines.Add(row->FatirsNo + ": " + row->FatHataList.value(0));
    cxGridImportFat->ApplyChanges();
}

void TfrmFatImportExport::ImportCellLook(int rec, const TGridCol* col, TCellLook& look)
{
    if (rec < 0 || col != cxGridImportFat->GetColumnByPropName("Durum"))
        return;
    const TExportImportStatus status = ImportMan.FaturaImportList[size_t(rec)]->StatusFlag;
    // Rows at ieBeklemede keep their normal look; a status other than the two green ones turns
    // maroon.
    if (status != ieBeklemede)
        look.color = status == ieAktarildi || status == ieTamamlanmamis ? clGreen : clMaroon;
}

void TfrmFatImportExport::ImportCellClick(TComponent*, int rec, TGridCol* col)
{
    if (rec < 0)
        return;
    const TFaturaData& row = *ImportMan.FaturaImportList[size_t(rec)];
    // The cell acts as a link once the row has a document number. Kinds other than afSFat open
    // through ActAlisFat.
    if (col == cxGridImportFat->GetColumnByPropName("KorvanBelgeNo") && !row.KorvanBelgeNo.isEmpty())
        TKorFormlinkFactory::GetKorLink(row.Tip == afSFat ? ActSatFat : ActAlisFat, {row.KorvanBelgeNo, row.CariKodu})
            .LinkExecute();
    else if (col == cxGridImportFat->GetColumnByPropName("Durum") && !row.FatHataList.isEmpty())
        ShowMessageDialog("Aktarım Bilgi Kayıtları\n\n" + row.FatHataList.join('\n'), mkNotice);
}

TGnlFatNumara::TGnlFatNumara(TAltFat kind, bool EFaturaCarisi)
    : TKorForm(nullptr, "GnlFatNumara", {.tag = 4987, .border = bsDialog, .catalogue = 1}), kind(kind),
      electronic(EFaturaCarisi)
{
    Position = poScreenCenter;
    Seri->SetCharCase(ecUpperCase);
    TamamBtn->Default = true;
    MakeCancelButton(*IptalBtn);
    // Found by the .button name of Seri. It stays hidden for non-electronic invoices, whose series
    // is typed by hand.
    auto* picker = static_cast<TRehberBtn*>(FindComponent("SeriReh"));
    picker->SetHint("E-Fatura Birim Kodları");
    picker->SetVisible(electronic);
    picker->OnClick = Method(this, &TGnlFatNumara::BirimKodlariClick);
}

// Coalesce keeps rows whose C_YEDEK1 is null, since null <> 'A' is not true in SQL. The picker and
// the check on OK share this condition, so a series offered by one is not refused by the other.
static const char* const kNoArchiveSeries = "Coalesce(C_YEDEK1, '') <> 'A'";

void TGnlFatNumara::BirimKodlariClick(TComponent*)
{
    const PARAM prm = GetFatParam(kind);
    // Without multiple unit codes the single one is filled in directly. A picker closed without a
    // choice leaves the field as it was.
    if (!prm.EFATCOKLUBIRIMKOD)
        Seri->SetText(prm.EFATBIRIMKOD);
    else if (const auto row = ShowTablePicker({.table = "EFATSERI",
                 .columns = {{"SERI", "Seri Kodu"}, {"ACIKLAMA", "Açıklama"}},
                 .restriction = {kNoArchiveSeries, {}},
                 .caption = "Belge Birim Kod Rehberi"}))
        Seri->SetText(row->Key());
    Seri->SetFocus();
}

// The dialog closes as accepted just where ModalResult is set; the other paths leave it open with
// the focus in Seri.
void TGnlFatNumara::TamamBtnClick(TComponent*)
{
    const QString series = Seri->Text().trimmed(), own = GetFatParam(kind).EFATBIRIMKOD;
    Seri->SetFocus();
    // Electronic invoices need exactly three characters, others three or one. "AB" is turned down
    // for both, without a message.
    if (series.size() != 3 && (electronic || series.size() != 1))
        return;
    // A series belongs to e-invoices if it equals the own unit code, ignoring case, or stands in
    // EFATSERI. The query is skipped when the first test holds.
    const bool ofEInvoices = series.compare(own, Qt::CaseInsensitive) == 0
        || TXQuery().RecSQL(
            Sql("SELECT SERI FROM EFATSERI WHERE SERI = %1 AND %2", series, SqlPiece{kNoArchiveSeries}));
    // Both sides must agree: an e-invoice series is refused for other invoices just as an ordinary
    // one is for e-invoices.
    if (ofEInvoices == electronic) {
        ModalResult = mrOk;
        return;
    }
    Seri->SetText(electronic ? own : QString());
    ShowMessageDialog(electronic ? "Geçersiz E-Fatura Serisi" : InvoiceText(4038), mkNotice);
}

TfrmTopluBelgeSil::TfrmTopluBelgeSil(TComponent* owner)
    : TFormChild(owner, "frmTopluBelgeSil", {.tag = 36012, .width = 900, .height = 620, .catalogue = 1})
{
    Invoices->WithExports = !HasSuiteLibrary("DisTicaret");  // it deletes its own
    Invoices->dtBasTar.SetYearOf(Today());
    Invoices->btnRun->SetCaption("Belgeleri Sil");
    Invoices->btnRun->OnClick = Method(this, &TfrmTopluBelgeSil::btnDeleteClick);
    Invoices->OnChanged = [this] { ShowCounts(); };
    Worker->OnWork = Method(this, &TfrmTopluBelgeSil::Work);
    Worker->OnWorkFeedback = Method(this, &TfrmTopluBelgeSil::Feedback);
    Worker->OnWorkComplete = Method(this, &TfrmTopluBelgeSil::Complete);
}

// F5 lists, and leads into the list. F7 deletes what was ticked there.
void TfrmTopluBelgeSil::KorDSMes(TNavAction action)
{
    TFormChild::KorDSMes(action);
    if (action == naDelete)
        Click(*Invoices->btnRun);
    // After naDelete this returns as well, so the focus moves to the list just for naPost, and
    // then if the click on the list button succeeded.
    if (action != naPost || !Click(*Invoices->btnKayitGetir))
        return;
    Invoices->Grid->FocusRow(0);
    FocusLater(Invoices->Grid);
}

void TfrmTopluBelgeSil::ShowCounts()
{
    // The old counts describe rows that may have changed, so dropping them also turns off the
    // details behind the status bar.
    counts.reset();
    const int chosen = Invoices->ChosenCount();
    statusBar->SetPanel(0,
        QString::number(Invoices->Rows.size()) + ' ' + Msg(5239, "documents are listed.")
            + (chosen ? ' ' + QString::number(chosen) + ' ' + Msg(5240, "are chosen.") : QString()));
    Invoices->btnRun->SetEnabled(!Invoices->Rows.empty());
}

void TfrmTopluBelgeSil::btnDeleteClick(TComponent*)
{
    // The right is tested once for the listed kind, before any row is looked at.
    if (!CheckDateLockForDate(KindProgram(Invoices->Kind()), poDelete))
        RaiseWarning('"' + Invoices->belgeTip->Text() + '"' + Msg(5238, ": you may not delete these documents."));
    if (!SomeChosen(Invoices->Rows)
        || ShowMessageDialog(Msg(5236, "Delete the chosen documents?"), mkYesNoLoss) != mrYes)
        return;
    statusBar->SetPanel(0, QString::number(Invoices->ChosenCount()) + ' ' + Msg(5237, "documents are being deleted."));
    // Copies every row, ticked or not, so that a place in running is the same place in Rows. The
    // grid can go on showing Rows while the worker changes the copies.
    running.clear();
    for (const auto& row : Invoices->Rows)
        running.push_back(std::make_unique<TFaturaData>(*row));
    counts.reset();
    // Locks the list during the run, because Feedback indexes Rows by the worker's place. The
    // worker starts last, when the copy and the empty counts are ready.
    Invoices->SetEnabled(false);
    Worker->Execute();
}

void TfrmTopluBelgeSil::Work(TKorBackgroundWorker& worker)
{
    // The callback reports the current place and returns false once cancellation is pending.
    // Feedback ignores the constant 1.
    const TBulkCancellation done = DeleteDocuments(running, [&](int place) {
        worker.ReportFeedback(1, place);
        return !worker.CancellationPending();
    });
    // Not reached if DeleteDocuments throws, which leaves counts empty for Complete to notice.
    worker.Synchronize([&] { counts = done; });
}

void TfrmTopluBelgeSil::Feedback(TKorBackgroundWorker&, int, int place)
{
    statusBar->SetPanel(0, Msg(5248, "Deleting:") + ' ' + Invoices->Rows[size_t(place)]->FatirsNo);
}

// Without counts the run broke off; the worker has told why.
void TfrmTopluBelgeSil::Complete(TKorBackgroundWorker&, bool)
{
    // Brings the statuses and messages of the run into the list, whether or not it succeeded.
    Invoices->Rows = std::move(running);
    Invoices->Grid->ApplyChanges();
    Invoices->SetEnabled(true);
    // Blocks a second run over the same rows until ShowCounts enables the button again.
    Invoices->btnRun->SetEnabled(false);
    if (!counts)
        return statusBar->SetPanel(0, Msg(1958, "The operation failed"));
    QStringList told{
        Msg(1893, "Done."), QString::number(counts->successfulCount) + ' ' + Msg(5241, "documents were deleted.")};
    if (counts->failCount)
        told += QString::number(counts->failCount) + ' ' + Msg(5243, "were not.");
    statusBar->SetPanel(0, told.join(' ') + ' ' + Msg(5242, "Click here for the details."));
    QStringList reasons{told.join(' ')};
    // The headline is already the first entry, so the limit of 10 lets in ten rows, eleven lines
    // in all.
    for (const auto& row : Invoices->Rows)
        if (!row->FatHataList.isEmpty() && reasons.size() <= 10)
            reasons += row->FatirsNo + ": " + row->FatHataList[0];
    ShowMessageDialog(reasons.join('\n'), mkNotice);
}

void TfrmTopluBelgeSil::ShowOutcomes(TComponent*)
{
    if (!counts)
        return;
    TKorGridBoxParams outcomes{.Caption = Msg(5244, "Outcome of the deletion"),
        .Columns = {{.Caption = "#3049", .FieldName = "Durum", .Width = 120},
            {.Caption = "#1114", .FieldName = "Fatno", .Width = 150},
            {.Caption = "#6490", .FieldName = "Hata", .Width = 300}},
        .Height = 300};
    for (const auto& row : Invoices->Rows)
        if (row->StatusFlag != ieBeklemede)
            outcomes.ListSource.push_back(
                {row->StatusFlag == ieDeleted ? Msg(5246, "Deleted") : Msg(5245, "Not deleted"), row->FatirsNo,
                    row->FatHataList.value(0, "-")});
    ShowKorGridBox(outcomes);
}

bool TfrmTopluBelgeSil::CloseQuery()
{
    if (Worker->IsWorking()) {
        if (ShowMessageDialog(Msg(5247, "Documents are still being deleted. Stop and close?"), mkYesNo) != mrYes)
            return false;
        // Cancel is a request that the worker sees at its next callback. WaitFor has to follow,
        // since the worker uses members of this form.
        Worker->Cancel();
        Worker->WaitFor();
    }
    return TFormChild::CloseQuery();
}
