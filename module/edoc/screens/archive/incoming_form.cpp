/*
 * Shows received e-archive invoices of a date range, with the lines and taxes of the focused one
 * below. The list always comes from the database; a query to the service first fetches new
 * invoices on a background worker, and its completion reloads the list. The filter is copied into
 * asked before the worker starts, and the controls stay disabled until it ends. The signed-in
 * manager is kept between queries and dropped when its parameters change.
 */
#include "module/edoc/screens/archive/incoming_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/edoc/dialogs/viewer/viewer_form.h"
#include "module/edoc/engine/archive/incoming_files.h"
#include "module/edoc/screens/archive/incoming_user_form.h"
#include "module/ui/framework/modal.h"
#include "module/ui/pickers/grid_box.h"

// One column of a list: the field of the query, the number of its caption text, the width and the
// number format, none by default.
struct TIncomingColumn {
    const char* field;
    int caption;
    short width;
    TNDSType kind = ndstNone;
};
// KORVANFATNO, SENARYO, PARABIRIMI and KAYNAK are made by WithIncomingTexts, so a query shown with
// these columns has to be wrapped by it.
static const TIncomingColumn kInvoiceColumns[] = {{"GIB_FATIRS_NO", 4331, 140}, {"KORVANFATNO", 3745, 150},
    {"TARIH", 503, 90}, {"KAYITTARIHI", -1551, 100}, {"CARI_KOD", 943, 100}, {"SENDERNAME", -1532, 200},
    {"SENDERVNO", 4358, 160}, {"SENARYO", 3720, 110}, {"PARABIRIMI", 513, 90}, {"GENELTOPLAM", 961, 100, ndstTutar},
    {"KDV", 507, 90, ndstTutar}, {"OIV", 3996, 80, ndstTutar}, {"KAYNAK", 5927, 110}};
// KALEM_KDV is the KDV of the line under another name, because the export puts it in one row with
// the KDV of the invoice.
static const TIncomingColumn kLineColumns[] = {{"STOK_KODU", 500, 110}, {"STOK_ADI", 1575, 170},
    {"STRA_DOVTIP", 513, 90}, {"STRA_DOVFIAT", 515, 90, ndstDovFiyat}, {"STRA_BF", 933, 90, ndstFiyat},
    {"STRA_GCMIK", 501, 80, ndstMiktar}, {"OLCUBR", 522, 90}, {"KALEM_KDV", 507, 60}, {"ISKTUT", 709, 80, ndstTutar},
    {"F_YEDEK1", 961, 90, ndstTutar}, {"IRSALIYENO", 1761, 100}, {"URETICI_KODU", 861, 100},
    {"ALICI_STOK_KODU", 3735, 120}};
// Beside the columns of the invoice, in one table.
static const TIncomingColumn kExportedLineColumns[] = {{"STOK_KODU", 500, 110}, {"STOK_ADI", 1575, 170},
    {"STRA_DOVTIP", 513, 90}, {"STRA_DOVFIAT", 515, 90, ndstDovFiyat}, {"STRA_BF", 933, 90, ndstFiyat},
    {"STRA_GCMIK", 501, 80, ndstMiktar}, {"OLCUBR", 522, 90}, {"KALEM_KDV", 3560, 80}, {"ISKTUT", 3734, 110, ndstTutar},
    {"F_YEDEK1", 961, 90, ndstTutar}, {"IRSALIYENO", 2065, 100}, {"IRSALIYE_TARIH", 529, 90},
    {"URETICI_KODU", 861, 100}, {"ALICI_STOK_KODU", 3735, 120}};
static const TIncomingColumn kTaxColumns[] = {{"NAME", 3729, 100}, {"TAXTYPECODE", 3733, 80},
    {"TAXABLEAMOUNT", 3730, 100, ndstTutar}, {"TAXAMOUNT", 3731, 100, ndstTutar}, {"TAXPERCENT", 3732, 70, ndstTutar},
    {"TAXEXEMPTIONREASON", 731, 140}};

// The ampersand marks a shortcut key in captions and would be shown as text in a heading.
static QString CaptionOf(const TIncomingColumn& column) { return InvoiceText(column.caption).remove('&'); }

// Appends to the columns already there, so hidden ones can be added first. InitGrid2 comes last,
// once the set is complete.
static void SetIncomingColumns(TKorvanGrid2& list, std::span<const TIncomingColumn> columns)
{
    for (const TIncomingColumn& column : columns)
        list.StrColumns.push_back(
            {.Title = CaptionOf(column), .DataField = column.field, .Width = column.width, .NDSType = column.kind});
    list.CustomColumnsEnabled = list.RemoveWildCharFromQuery = false;
    list.InitGrid2();
}

TEArsivBazliListeleme::TEArsivBazliListeleme(TComponent* owner)
    : TWorkingForm(owner, "EArsivBazliListeleme", {.tag = 30409, .width = 1180, .height = 700, .catalogue = 1})
{
    ShowDaysAround(*dtEarBegin, *dtEarEnd);
    tbIslem->SetShowCaptions(true);
    btnExcel->SetStyle(tbsDropDown);
    btnExcel->DropdownMenu = popupMenuExcel.get();
    pnlAlt->SetHeight(286);
    gbTax->SetWidth(430);
    grpResponse->SetHeight(96);
    InvoiceLog->SetReadOnly(true);
    AddColumns();
    bgWorker->OnWork = Method(this, &TEArsivBazliListeleme::bgWorkerWork);
    bgWorker->OnWorkComplete = Method(this, &TEArsivBazliListeleme::bgWorkerWorkComplete);
    // Also sets the starting state: the progress bar hidden, and the choice of all branches open
    // to the head office only.
    SetControlsEnabled(true);
}

// ---- The lists

void TEArsivBazliListeleme::AddColumns()
{
    TKorvanGrid2& list = *grdIncomingEArchive;
    // Never shown but read from the row: INCKEYNO finds the lines and taxes, EARSIVINCKEYNO opens
    // the document.
    for (const char* hidden : {"EARSIVINCKEYNO", "INCKEYNO"})
        list.StrColumns.push_back({.Title = hidden, .DataField = hidden, .ColVisible = false});
    SetIncomingColumns(list, kInvoiceColumns);
    SetIncomingColumns(*grdKalemListesi, kLineColumns);
    SetIncomingColumns(*lvVergiler, kTaxColumns);
    list.OnFocusedChanged = Method(this, &TEArsivBazliListeleme::grdIncomingEArchiveFocused);
    list.OnCellDblClick = Method(this, &TEArsivBazliListeleme::grdIncomingEArchiveDblClick);
}

TArsivKisit TEArsivBazliListeleme::Filter() const
{
    // Both bounds are the start of the chosen day, so a time of day never enters the filter.
    return {.beginDate = dtEarBegin->Date().startOfDay(),
        .endDate = dtEarEnd->Date().startOfDay(),
        .ConstDate = earsTarFat,
        .TumSubeler = chbTumSubeler->Checked()};
}

// The codes of the list as people read them.
static QString WithIncomingTexts(const QString& list)
{
    // A profile or source without a case gives null and so an empty cell. The inner query goes in
    // as SQL, the message as a value.
    return Sql(
        "SELECT L.*, COALESCE(L.FATIRS_NO, %1) KORVANFATNO, CASE PROFILEID WHEN 10 THEN 'EARSIVFATURA' END SENARYO, "
        "COALESCE(DOVTIPISIM, 'TL') PARABIRIMI, CASE EARCHIVESOURCE WHEN 0 THEN 'Harici XML' WHEN 1 THEN 'Servis' "
        "WHEN 2 THEN 'Servis (PDF)' END KAYNAK FROM (%2) L",
        Msg(3774, "Not booked"), SqlPiece{list});
}

void TEArsivBazliListeleme::LoadList()
{
    // Runs before the query, so that cards found now already appear in the rows.
    FindCardsOfIncomingSenders();
    ShowRows(*grdIncomingEArchive, WithIncomingTexts(BuildIncomingEArchiveHeaderSQL(Filter())));
    // Called directly so that the lower lists also follow when the new list is empty.
    grdIncomingEArchiveFocused(nullptr);
}

void TEArsivBazliListeleme::grdIncomingEArchiveFocused(TComponent*)
{
    const TGridView& view = grdIncomingEArchive->View();
    const int record = grdIncomingEArchive->FocusedRecord();
    // Without a focused row the key is 0. The queries still run, which clears the details of the
    // previous row.
    const int key = record < 0 ? 0 : view.Value(record, *view.FindCol("INCKEYNO")).toInt();
    ShowRows(*grdKalemListesi,
        Sql("SELECT STOK_KODU, STOK_ADI, STRA_DOVTIP, STRA_DOVFIAT, STRA_BF, STRA_GCMIK, COALESCE(S_YEDEK2, OLCUBR) "
            "OLCUBR, "
            "KDV KALEM_KDV, ISKTUT, F_YEDEK1, IRSALIYENO, URETICI_KODU, ALICI_STOK_KODU FROM TBLEARSIVKALEM "
            "WHERE EARSMASINC = %1 ORDER BY SIRA",
            key));
    ShowRows(*lvVergiler, Sql("SELECT * FROM TBLEARSIVMASTAX WHERE EARSMASINC = %1 ORDER BY INCKEYNO", key));
}

void TEArsivBazliListeleme::grdIncomingEArchiveDblClick(TComponent*, int record, TGridCol*)
{
    const TGridView& view = grdIncomingEArchive->View();
    // A double click outside the rows gives a negative record and is ignored.
    if (record >= 0)
        ShowEArchiveDocument(this, view.Value(record, *view.FindCol("EARSIVINCKEYNO")).toInt());
}

// Exports one row per line with the invoice columns repeated before it. The filter is read again
// here, so changed dates apply even if the list was not reloaded.
void TEArsivBazliListeleme::KalemBilgileriileAktarClick(TComponent*)
{
    TKorGridBoxParams box{.AOwner = this,
        .Caption = Caption(),
        .SQL = WithIncomingTexts(BuildIncomingEArchiveListSQL(Filter())),
        .Width = 1080,
        .Height = 720};
    for (const std::span<const TIncomingColumn> part :
        std::initializer_list<std::span<const TIncomingColumn>>{kInvoiceColumns, kExportedLineColumns})
        for (const TIncomingColumn& column : part)
            AddGridBoxColumn(box.Columns, CaptionOf(column), ftString, column.field, column.width).NDSType =
                column.kind;
    ExportKorGridBoxToExcel(box);
}

// ---- The service

void TEArsivBazliListeleme::SetControlsEnabled(bool on)
{
    for (TControl* part : std::initializer_list<TControl*>{panelUst, tbIslem, gbEarsiv, pnlDetay})
        part->SetEnabled(on);
    // Set after the loop, which would otherwise leave the box enabled for a branch.
    chbTumSubeler->SetEnabled(on && NeededSession().Company().MerkezMi);
    pbMain->SetVisible(!on);
}

void TEArsivBazliListeleme::btnParametreClick(TComponent*)
{
    // Cancelling keeps the manager that is already signed in.
    if (ShowModalForm<TEArsivGelenParametreForm>(this) == mrOk)
        fGelenEArsivManager.reset();  // the next query signs in with them
}

// True when the service can be asked. Branches never ask it, an existing manager is reused, and
// without a stored user the parameters are requested first; cancelling them gives false.
bool TEArsivBazliListeleme::PrepareManager()
{
    if (!NeededSession().Company().MerkezMi)
        return false;
    if (fGelenEArsivManager)
        return true;
    if (!StoredIncomingUser() && ShowModalForm<TEArsivGelenParametreForm>(this) != mrOk)
        return false;
    // The user is read again, as the form may have stored it just now.
    fGelenEArsivManager.emplace(*StoredIncomingUser());
    fGelenEArsivManager->fOnReportProgress = [this](const QString& message) {
        // Progress comes from the worker, while the controls belong to the main thread. The
        // message is captured by reference, so it must stay alive until the call has run.
        bgWorker->Synchronize([&] { ReportProgress(message); });
    };
    return true;
}

static QString StampedLine(const char* what)
{
    return QString("%1('%2')").arg(what, QDateTime::currentDateTime().toString("dd/MM/yyyy HH:mm"));
}

void TEArsivBazliListeleme::btnSorgulaClick(TComponent*)
{
    InvoiceLog->Clear();
    bool asks = false;
    try {
        asks = PrepareManager();
    } catch (const EKorvanWarning& error) {  // what is stored can be seen all the same
        ShowMessageDialog(error.what(), mkWarning);
    }
    // A branch, a cancelled form or a warning still gets the stored invoices.
    if (!asks)
        return LoadList();
    // The worker reads this copy instead of the controls, which belong to the main thread.
    asked = Filter();
    // This is only a notice; the query goes on with the chosen dates.
    if (asked.beginDate.date() < FirstDayOfIncomingEArchives())
        ShowMessageDialog(Msg(5937, "The service is asked for the last two months."), mkNotice);
    InvoiceLog->Lines.Add(StampedLine("İşlem başladı."));
    bgWorker->Execute();
    SetControlsEnabled(false);
}

void TEArsivBazliListeleme::bgWorkerWork(TKorBackgroundWorker&) { FetchIncomingEArchives(*fGelenEArsivManager, asked); }

// Takes two kinds of message. "3|#|20" sets the bar to 3 of 20; any other text goes to the log and
// turns the bar into a running one, and an empty text does only the latter.
void TEArsivBazliListeleme::ReportProgress(const QString& message)
{
    const QString separator = "|#|";
    const bool counts = message.contains(separator);
    pbMain->SetStyle(counts ? pbstNormal : pbstMarquee);
    if (counts) {
        // The maximum goes first, so that the new position is not measured against the old one.
        pbMain->SetMax(message.section(separator, 1).toInt());
        pbMain->SetPosition(message.section(separator, 0, 0).toInt());
    } else if (!message.isEmpty())
        InvoiceLog->Lines.Add(message);
}

// The flag is not looked at: the list is reloaded and the closing line written however the work
// ended.
void TEArsivBazliListeleme::bgWorkerWorkComplete(TKorBackgroundWorker&, bool)
{
    SetControlsEnabled(true);
    LoadList();
    InvoiceLog->Lines.Add(StampedLine("İşlem tamamlandı."));
}
