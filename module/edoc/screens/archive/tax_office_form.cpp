/*
 * Shows the stored invoices of table TBLEARSIVIVD for a range of days and fetches new ones from
 * the tax office in the background. A query checks the two dates, keeps them in members for the
 * worker and locks the top panel. When the worker ends, with or without success, the panel is
 * freed and the list is read again from the database, so the grid is filled from stored rows only.
 */
#include "module/edoc/screens/archive/tax_office_form.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/literals.h"
#include "module/edoc/engine/exchange/facade.h"
#include "platform/base/errors.h"

// The distance between the first and the last day, not a count of days: from the 1st to the 8th is
// 7 and passes, from the 1st to the 9th is 8 and is refused.
static constexpr int kMostDays = 7;

TfrmRecievedIVDEArchive::TfrmRecievedIVDEArchive(TComponent* owner)
    : TWorkingForm(owner, "frmRecievedIVDEArchive", {.tag = 30431, .width = 1180, .height = 560, .catalogue = 1})
{
    // The widest range that a query accepts, so the form can ask at once with the dates it opens
    // with.
    dtStart->SetDateTime(Today().addDays(-kMostDays));
    dtEnd->SetDateTime(Today());
    pbMain->SetStyle(pbstMarquee);
    pbMain->SetVisible(false);
    TKorvanGrid2& list = *grdDocs;
    const auto add = [&](int caption, const char* field, int width, TNDSType kind = ndstNone) {
        list.StrColumns.push_back({.Title = InvoiceText(caption), .DataField = field, .Width = width, .NDSType = kind});
    };
    // No column of the table but the alias of the CASE in LoadList; the two names must stay the
    // same.
    add(4479, "GONDERIM", 110);
    add(5434, "TESISATNO", 90);
    add(503, "TARIH", 90);
    add(523, "GIB_FATIRS_NO", 150);
    add(5435, "UNVAN", 220);
    add(5436, "VKNTCKN", 170);
    add(5437, "VERGIDAHILTUTAR", 190, ndstTutar);
    add(3731, "VERGITUTAR", 100, ndstTutar);
    add(5438, "ODENECEKTUTAR", 120, ndstTutar);
    add(5439, "PARABIRIMI", 90);
    list.CustomColumnsEnabled = list.RemoveWildCharFromQuery = false;
    list.InitGrid2();
    bgWorker->OnWork = Method(this, &TfrmRecievedIVDEArchive::bgWorkerWork);
    bgWorker->OnWorkComplete = Method(this, &TfrmRecievedIVDEArchive::bgWorkerWorkComplete);
}

void TfrmRecievedIVDEArchive::SetControlsEnabled(bool on)
{
    pnlTop->SetEnabled(on);
    pbMain->SetVisible(!on);
}

void TfrmRecievedIVDEArchive::LoadList()
{
    // The upper bound is the start of the day after dtEnd and is itself left out, so an invoice at
    // 23:59 on the last day is still listed.
    ShowRows(*grdDocs,
        Sql("SELECT I.*, CASE GONDERIMSEKLI WHEN 1 THEN %1 WHEN 2 THEN %2 ELSE %3 END GONDERIM FROM TBLEARSIVIVD I "
            "WHERE TARIH >= %4 AND TARIH < %5 ORDER BY TARIH",
            Msg(5444, "Electronic"), Msg(4658, "On paper"), Msg(1106, "Other"), dtStart->Date().startOfDay(),
            dtEnd->Date().addDays(1).startOfDay()));
    const bool some = grdDocs->View().RowCount() > 0;
    sbMain->SetPanel(0, some ? Msg(5446, "The list is ready.") : Msg(-7164, "No records were found."));
}

void TfrmRecievedIVDEArchive::btnGetFromServiceClick(TComponent*)
{
    // Copied here because the worker reads these members and not the date controls.
    first = dtStart->Date();
    last = dtEnd->Date();
    const QDate today = QDate::currentDate();
    if (first > today || last > today)
        RaiseWarning(Msg(5440, "The dates must not lie after today."));
    if (first > last)
        RaiseWarning(Msg(5441, "The first day must not lie after the last."));
    if (first.daysTo(last) > kMostDays)
        RaiseWarning(Msg(5442, "At most seven days can be queried at once."));
    bgWorker->Execute();
    // With the panel locked no second query can be started, and the dates stay as they were asked.
    SetControlsEnabled(false);
    sbMain->SetPanel(0, Msg(5445, "The tax office is being asked"));
}

void TfrmRecievedIVDEArchive::bgWorkerWork(TKorBackgroundWorker&)
{
    GetEArsivFacade().FetchIVDIncomingEArchives(first.startOfDay(), last.endOfDay());
}

void TfrmRecievedIVDEArchive::bgWorkerWorkComplete(TKorBackgroundWorker&, bool failed)
{
    SetControlsEnabled(true);
    LoadList();
    // Must follow LoadList, which writes its own text to the same panel and would cover this one.
    if (failed)
        sbMain->SetPanel(0, Msg(30432, "The tax office gave no new list. These are the stored invoices."));
}
