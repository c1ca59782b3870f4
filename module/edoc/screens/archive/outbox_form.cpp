/*
 * Lists the e-archive invoices that match the filter and offers commands on the chosen rows.
 * LoadList turns the controls into a query, and the status check runs in the background on a copy
 * of the same filter and then reloads. The popup menu shows what the first chosen row allows, and
 * the handlers ask again through KeyFor before they act. Rights, questions and checks leave a
 * handler by throwing, so they have to stand before the step that changes something.
 */
#include "module/edoc/screens/archive/outbox_form.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/edoc/dialogs/viewer/viewer_form.h"
#include "module/edoc/engine/exchange/facade.h"
#include "module/edoc/screens/archive/objection_form.h"
#include "module/edoc/screens/documents/check_form.h"
#include "module/edoc/screens/envelopes/branch_form.h"
#include "module/ui/framework/modal.h"
#include "module/ui/schedule/task.h"
#include "platform/base/errors.h"
#include "platform/ui/loss_question.h"

// The lookup for document numbers; its condition leaves out records that have no EARSIVID.
const TPickerDef TEArsivGidenKutusuForm::Documents{"EARSIVREHBER",
    {{"FATIRS_NO", "#1802"}, {"CARI_KODU", "#943"}, {"CARI_ISIM", "#1122"}, {"TARIH", "#503"}, {"ACIKLAMA", "#731"},
        {"GIB_FATIRS_NO", "#3739"}},
    "#1047", "EARSIVID IS NOT NULL"};

TEArsivGidenKutusuForm::TEArsivGidenKutusuForm(TComponent* owner)
    : TWorkingForm(owner, "EArsivGidenKutusuForm", {.tag = 30405, .width = 1180, .height = 620, .catalogue = 1})
{
    ShowDaysAround(*dtBaslangic, *dtBitis);
    cbTarihKisitTuru->SetStyle(csDropDownList);
    // The order matters: Filter() takes index 1 as the day of the invoice and the rest as the day
    // of record.
    cbTarihKisitTuru->Items.Add(Msg(4584, "Day of record"));
    cbTarihKisitTuru->Items.Add(Msg(4585, "Day of the invoice"));
    cbTarihKisitTuru->SetItemIndex(0);
    xBelge_No.LinkLabel(1, 1, "Numara");
    xCari_Kod.LinkLabel(5, 2, "CARI_KOD");
    tbIslem->SetShowCaptions(true);
    BitBtn1->SetStyle(tbsDropDown);
    BitBtn1->DropdownMenu = SorguPopup.get();
    // A marquee bar, since the status check reports no share of work done.
    pbMain->SetStyle(pbstMarquee);
    pbMain->SetVisible(false);
    OfflineProcessPopup->OnPopup = Method(this, &TEArsivGidenKutusuForm::OfflineProcessPopupPopup);
    bgWorker->OnWork = Method(this, &TEArsivGidenKutusuForm::bgWorkerWork);
    bgWorker->OnWorkComplete = Method(this, &TEArsivGidenKutusuForm::bgWorkerWorkComplete);
    AddColumns();
}

// ---- The list

void TEArsivGidenKutusuForm::AddColumns()
{
    TKorvanGrid2& list = *cxEArsiv;
    const auto add = [&](int caption, const char* field, int width, TNDSType kind = ndstNone) {
        // The captions come from the message catalogue, where '&' marks an accelerator key; a
        // column title has no use for it.
        list.StrColumns.push_back({.Title = GetModuleMessageText(caption, 1).remove('&'),
            .DataField = field,
            .Width = width,
            .NDSType = kind});
    };
    add(1111, "SUBE_KODU", 76);
    add(2782, "FATIRS_NO", 130);
    add(3739, "GIB_FATIRS_NO", 136);
    add(530, "TIPI", 90);
    add(943, "CARI_KODU", 96);
    add(1122, "CARI_ISIM", 180);
    add(503, "TARIH", 90);
    add(3743, "BASIM", 90);
    add(4479, "GONDERIM", 100);
    add(4480, "INTERNET", 90);
    add(3801, "RESPONSEDESC", 170);
    add(1119, "YEDEK10", 110);
    add(4481, "UUID", 110);
    add(937, "FATTARIH", 96);
    add(961, "GENELTOPLAM", 100, ndstTutar);
    add(-1962, "YEDEK12", 150);
    add(4358, "VERGINOTCKN", 130);
    // Not shown, but they have to be columns all the same: CellOf finds a value by its column, and
    // INCKEYNO is the key that the commands work with.
    for (const char* hidden : {"INCKEYNO", "TIP", "DURUM", "RESPONSECODE", "EARSIVID"})
        list.StrColumns.push_back({.Title = hidden, .DataField = hidden, .ColVisible = false});
    list.CustomColumnsEnabled = false;
    list.SetPopupMenu(OfflineProcessPopup.get());
    list.InitGrid2();
    // Comes after InitGrid2, which builds the view's columns from StrColumns.
    for (int i = 0; i < list.View().ColCount(); ++i)
        list.View().Cols(i).CanMove = false;
    list.OnCellLook = Method(this, &TEArsivGidenKutusuForm::cxEArsivLook);
    list.OnCellDblClick = Method(this, &TEArsivGidenKutusuForm::cxEArsivDblClick);
}

TArsivKisit TEArsivGidenKutusuForm::Filter() const
{
    const TTextBounds documents = xBelge_No.Codes(), customers = xCari_Kod.Codes(), taxNumbers = xVergi_No.Codes();
    return {.beginDate = dtBaslangic->Date().startOfDay(),
        .endDate = dtBitis->Date().startOfDay(),
        .ConstDate = cbTarihKisitTuru->ItemIndex() == 1 ? earsTarFat : earsTarArs,
        .BelgeNo1 = documents.from,
        .BelgeNo2 = documents.to,
        .CariKod1 = customers.from,
        .CariKod2 = customers.to,
        .VergiNo1 = taxNumbers.from,
        .VergiNo2 = taxNumbers.to};
}

// Reads the controls afresh at each call, while the status check keeps to the copy taken when it
// was started.
void TEArsivGidenKutusuForm::LoadList() { ShowRows(*cxEArsiv, BuildEArchiveOutboxSQL(Filter())); }

QVariant TEArsivGidenKutusuForm::CellOf(int record, const char* field) const
{
    // FindCol's answer is dereferenced untested, so the field has to be one of those in
    // AddColumns.
    return cxEArsiv->View().Value(record, *cxEArsiv->View().FindCol(field));
}

std::vector<int> TEArsivGidenKutusuForm::ChosenRecords() const
{
    // The selected rows, or the focused one if none is selected. With rows 2 and 5 selected and
    // row 7 focused the answer is 2 and 5; with nothing selected it is 7. Empty if there is no
    // focused row either.
    std::vector<int> records = cxEArsiv->SelectedRecords();
    if (records.empty() && cxEArsiv->FocusedRecord() >= 0)
        records.push_back(cxEArsiv->FocusedRecord());
    return records;
}

std::vector<int> TEArsivGidenKutusuForm::ChosenKeys() const
{
    // Keeps the order of ChosenRecords, so the first key belongs to the first chosen record. The
    // commands that read further cells of that record count on this.
    std::vector<int> keys;
    for (const int record : ChosenRecords())
        keys.push_back(CellOf(record, "INCKEYNO").toInt());
    return keys;
}

void TEArsivGidenKutusuForm::cxEArsivLook(int record, const TGridCol*, TCellLook& look)
{
    // The record is tested first because CellOf needs a real row. A selected row keeps the colours
    // of the selection.
    if (record < 0 || look.selected || CellOf(record, "YEDEK10").toString().isEmpty())
        return;
    look.color = clBlack;
    look.background = TColor(16771301);  // a light blue: somebody has checked it
}

void TEArsivGidenKutusuForm::cxEArsivDblClick(TComponent*, int record, TGridCol*)
{
    if (record < 0)
        return;
    const int key = CellOf(record, "INCKEYNO").toInt();
    ShowEArchiveDocument(this, key);
    // Viewing can change the printed state, so it is asked for again and put into this one cell,
    // without reading the whole list anew.
    cxEArsiv->View().SetValue(record, *cxEArsiv->View().FindCol("BASIM"),
        IsEArchivePrinted(key) ? Msg(4710, "Printed") : Msg(4711, "Not printed"));
    cxEArsiv->ApplyChanges();
}

// ---- The states at the service

void TEArsivGidenKutusuForm::SetControlsEnabled(bool on)
{
    // The progress bar and the status bar are not among these parts, as they are what shows that
    // the work is going on.
    for (TControl* part : std::initializer_list<TControl*>{pnlUst, tbIslem, gbEArsivListe})
        part->SetEnabled(on);
    pbMain->SetVisible(!on);
    StatusBar->SetPanel(0, on ? QString() : Msg(5752, "The e-archive invoices are being queried"));
}

void TEArsivGidenKutusuForm::BitBtn1Click(TComponent*)
{
    // Copied before the worker starts: the work handler then has no need to touch the controls.
    checked = Filter();
    bgWorker->Execute();
    SetControlsEnabled(false);
}

void TEArsivGidenKutusuForm::bgWorkerWork(TKorBackgroundWorker&)
{
    // Cleared here, as the completion handler shows whatever is left in it, and an error of the
    // last run would appear again.
    fError.clear();
    try {
        CheckEArchiveStatuses(checked);
    } catch (const std::runtime_error& error) {
        fError = error.what();
    }
}

void TEArsivGidenKutusuForm::bgWorkerWorkComplete(TKorBackgroundWorker&, bool)
{
    SetControlsEnabled(true);
    // Reloads after an error too, so that the list shows the states as they are stored now.
    LoadList();
    if (!fError.isEmpty())
        ShowMessageDialog(fError, mkWarning);
}

void TEArsivGidenKutusuForm::ZamanlanmGrev1Click(TComponent*)
{
    // Starts from the predefined task and its default parameters and replaces just the two dates
    // with those on the form. The defaults have to be set first, or there would be no parameters
    // to replace.
    TSchedulerTask task = TSchedulerTask::Predefined(25, Caption());
    TScheduleTaskSettings::SetDefaultParams(25, task.SETTINGS.PARAMS);
    for (TScheduleTaskParam& param : task.SETTINGS.PARAMS)
        if (param.KEY == "EBelge.BasTarih" || param.KEY == "EBelge.BitTarih")
            param.VALUE = TaskDateText((param.KEY == "EBelge.BasTarih" ? dtBaslangic : dtBitis)->Date().startOfDay());
    GenerateSchedulerTask(task);
}

// ---- What can be done with a row

void TEArsivGidenKutusuForm::OfflineProcessPopupPopup(TComponent*)
{
    // The first chosen row decides for the whole selection: if rows 2 and 5 are chosen, the menu
    // shows what row 2 allows. With no row every item is hidden.
    const std::vector<int> keys = ChosenKeys();
    const TSetOf<TOutboxCommand> offered = keys.empty() ? TSetOf<TOutboxCommand>() : OutboxCommands(keys[0]);
    for (const auto& [item, command] : {std::pair{SubeDegistir1.get(), ocChangeBranch},
             {KontrolDurumu1.get(), ocMarkChecked}, {IptalFaturasiOlutur1.get(), ocCancel},
             {KorvanFaturaSil1.get(), ocDeleteSale}, {EArivFaturasSil1.get(), ocDeleteRecord},
             {EArsivIptalGeriAl.get(), ocRestore}, {eArsivItirazFaturasiOlustur.get(), ocObject}})
        item->Visible = offered.contains(command);
}

void TEArsivGidenKutusuForm::SubeDegistir1Click(TComponent*)
{
    // Called for its checks alone: it stops if nothing is chosen or the first row does not allow
    // the command. The keys of all chosen rows are then passed on.
    KeyFor(ocChangeBranch);
    if (AskNewBranch(this, ChosenKeys(), TMoved::EArchive, 104))
        LoadList();
}

void TEArsivGidenKutusuForm::KontrolDurumu1Click(TComponent*)
{
    KeyFor(ocMarkChecked);
    TCokluSecimler chosen;
    for (const int record : ChosenRecords())
        chosen.push_back({.fIncKeyNo = CellOf(record, "INCKEYNO").toInt(),
            .fGibFatirsNo = CellOf(record, "GIB_FATIRS_NO").toString()});
    // Reloads just when the form reports a change; the list stays as it is otherwise.
    if (ShowCheckForm(this, 105, chosen, TCheckedKind::Archive))
        LoadList();
}

int TEArsivGidenKutusuForm::KeyFor(TOutboxCommand command) const
{
    // Asks for the command again although the menu offered it, since the row may have changed
    // after the menu was opened. With nothing chosen Abort() ends the handler that called.
    const std::vector<int> keys = ChosenKeys();
    if (keys.empty())
        Abort();
    NeedOutboxCommand(keys[0], command);
    return keys[0];
}

void TEArsivGidenKutusuForm::Done()
{
    ShowMessageDialog(Msg(1893, "Done."), mkNotice);
    LoadList();
}

// Anything but a yes leaves the calling handler through Abort(), so callers need no test of their
// own.
static void AskToGoOn(const QString& question)
{
    if (ShowMessageDialog(question, mkYesNoLoss) != mrYes)
        Abort();
}

static void Need(const Verdict& right, const QString& refusal)
{
    // The reason goes on a second line. If it is empty, trimmed() takes the line break away and
    // the refusal stands alone.
    if (!right)
        RaiseWarning((refusal + '\n' + right.reason).trimmed());
}

static void NeedCancellationRight() { Need(MayCancelEArchive(), Msg(5054, "You may not cancel e-archive invoices.")); }

void TEArsivGidenKutusuForm::IptalFaturasiOlutur1Click(TComponent*)
{
    NeedCancellationRight();
    const int key = KeyFor(ocCancel);
    // Index 0 exists here, because KeyFor has already stopped an empty choice.
    const QString number = CellOf(ChosenRecords()[0], "GIB_FATIRS_NO").toString();
    // An earlier cancellation does not end the command; it changes the question that has to be
    // answered with yes.
    AskToGoOn(FindEArchiveKeyTip1(key) ? Msg(4956, "The invoice has a cancellation already.")
                                       : Msg(31418, "The invoice %1 will be cancelled at the tax office.").arg(number));
    try {
        CreateEArchiveCancellation(key);
    } catch (const std::runtime_error& error) {
        ShowMessageDialog(Msg(5674, "The cancellation could not be made:") + ' ' + error.what(), mkWarning);
        // The list is read again after a failure too, but without the "Done." message.
        return LoadList();
    }
    Done();
}

void TEArsivGidenKutusuForm::KorvanFaturaSil1Click(TComponent*)
{
    const int key = KeyFor(ocDeleteSale);
    AskToGoOn(Msg(4974, "The sales invoice will be deleted."));
    DeleteEArchiveSalesInvoice(key);
    ShowMessageDialog(Msg(1893, "Done."), mkNotice);
}

void TEArsivGidenKutusuForm::EArivFaturasSil1Click(TComponent*)
{
    DeleteEArchiveRecord(KeyFor(ocDeleteRecord));
    Done();
}

// The service lets a cancellation be taken back on its own day.
void TEArsivGidenKutusuForm::EArsivIptalGeriAlClick(TComponent*)
{
    NeedCancellationRight();
    const int key = KeyFor(ocRestore);
    if (const QDate day = CancellationDay(key); day.isValid()) {
        // Compared by calendar day: a cancellation of 4 May passes until the end of 4 May and is
        // refused from 5 May on.
        if (day < QDate::currentDate())
            RaiseWarning(Msg(5283, "Only a cancellation of today can be taken back."));
        AskToGoOn(Msg(5282, "The cancellation will be taken back."));
    }
    RestoreEArchiveCancellation(key);
    Done();
}

void TEArsivGidenKutusuForm::eArsivItirazFaturasiOlusturClick(TComponent*)
{
    Need(MayObjectToEArchive(), Msg(5450, "You may not record objections to e-archive invoices."));
    const int key = KeyFor(ocObject);
    // A second objection is possible, but only after a question; for the first one the dialog
    // opens at once.
    if (FindEArchiveKeyTip2(key))
        AskToGoOn(Msg(5451, "The invoice has an objection already."));
    const int record = ChosenRecords()[0];
    // Fills just the three fields that the objection form uses; the others keep their defaults.
    const TEArsivItem item{.fInckeyNo = key,
        .fGibFatirsNo = CellOf(record, "GIB_FATIRS_NO").toString(),
        .fBelgeTarih = CellOf(record, "TARIH").toDateTime()};
    if (ShowModalForm<TfrmEArsivItirazKaydi>(this, item) == mrOk)
        Done();
}
