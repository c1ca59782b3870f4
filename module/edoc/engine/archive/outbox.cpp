/*
 * Builds the query behind the list of outgoing e-archive invoices and decides which commands fit
 * one of them. The decision rests only on the row, the user's rights and the portal setting; the
 * overload that takes a key reads all three anew, and NeedOutboxCommand uses it to refuse a
 * command that no longer fits. A predefined job also checks the invoices' states over a period
 * taken from its settings.
 */
#include "module/edoc/engine/archive/outbox.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/administrator.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/edoc/engine/records/rows.h"
#include "module/ui/schedule/predefined_jobs.h"
#include "platform/base/errors.h"

static const TPredefinedJob checkJob(
    25, 30405, {1, 101},
    [](const TSchedulerTask& task, const QDateTime&) {
        // A date that is absent or unreadable becomes today, so a task without settings checks the
        // current day.
        const auto day = [&](const char* key) { return ParseDate(task.SETTINGS.Value(key)).value_or(Today()); };
        CheckEArchiveStatuses({.beginDate = day("EBelge.BasTarih"), .endDate = day("EBelge.BitTarih")});
        return Msg(30423, "The states of the e-archive invoices are up to date.");
    },
    TPredefinedJob::DatesMove);

static bool UsesPortal() { return GetCachedParamQuery(PRM_EARSIV)->IsOn("GIBEARSIV"); }

// ---- The list

static QString TextBesides(const char* text, int message)
{
    // Gives one branch of the CASE over TIP. The ampersand, which marks a shortcut key in Qt
    // captions, is removed because the text is shown in a list.
    return Sql("WHEN %1 THEN %2 ", text, GetModuleMessageText(message, 1).remove('&'));
}

// Each bound is optional: an empty one adds nothing, so giving only the first leaves the range
// open upwards.
static QString OutboxRange(const char* column, const QString& first, const QString& last)
{
    return (first.isEmpty() ? "" : Sql("AND %1 >= %2\n", SqlPiece{column}, first))
        + (last.isEmpty() ? "" : Sql("AND %1 <= %2\n", SqlPiece{column}, last));
}

QString BuildEArchiveOutboxSQL(const TArsivKisit& filter)
{
    // A template for one column of whichever table holds the document: arg puts the name in all
    // three places at once. Proformas read PROFORMAMAS, type 1 reads FATUIRS if the joined row
    // exists, and the rest falls back to TBLEARSIVMAS. A column asked for here must therefore
    // exist in all three tables.
    const QString ofDocument =
        "CASE WHEN EARSIV.FTIRSIP = 'P' THEN PROFORMAMAS.%1 "
        "WHEN EARSIV.FTIRSIP = '1' AND FATUIRS.FATIRS_NO IS NOT NULL THEN FATUIRS.%1 "
        "ELSE TBLEARSIVMAS.%1 END";
    const QString invoiceDate = ofDocument.arg("TARIH");
    // The customer may be one that only receives goods.
    const QString customers = DeliveryCustomersApart.IsOn() ? "TBLCASABIT" : "CASABIT";
    // The source tables are outer joined, so an invoice stays listed when its document or customer
    // is not found. A row in MUHTELIFCASABIT decides the tax number alone, even if both its
    // numbers are null. The upper date bound is exclusive and one day later, so that the whole
    // last day counts: an end of 31 March at midnight becomes "before 1 April". The newest keys
    // come first.
    return "SELECT EARSIV.INCKEYNO, EARSIV.SUBE_KODU, EARSIV.GIB_FATIRS_NO, EARSIV.FTIRSIP, EARSIV.TIP, "
           "EARSIV.FATIRS_NO, EARSIV.CARI_KODU, EARSIV.TARIH, EARSIV.DURUM, EARSIV.UUID, EARSIV.RESPONSECODE, "
           "EARSIV.RESPONSEDESC, EARSIV.EARSIVID, EARSIV.YEDEK10, EARSIV.YEDEK12,\n"
           "CASE EARSIV.TIP "
        + TextBesides("1", -25) + TextBesides("2", 5448) + TextBesides("3", 5830)
        + Sql("ELSE %1 END TIPI,\n", Msg(1105, "Sale of goods"))
        + Sql(
            "CASE EARSIV.YEDEK1 WHEN 'E' THEN %1 ELSE %2 END BASIM,\n", Msg(4710, "Printed"), Msg(4711, "Not printed"))
        + Sql(
            "CASE EARSIV.YEDEK2 WHEN 'E' THEN %1 ELSE %2 END GONDERIM,\n", Msg(-1962, "E-mail"), Msg(4658, "On paper"))
        + Sql("CASE EARSIV.YEDEK3 WHEN 1 THEN %1 ELSE %2 END INTERNET,\n", Msg(1085, "Yes"), Msg(1086, "No"))
        + "COALESCE(CS.CARI_ISIM, MC.CARI_ISIM, TBLEARSIVMAS.CARI_ISIM) CARI_ISIM,\n" + invoiceDate + " FATTARIH,\n"
        + ofDocument.arg("GENELTOPLAM") + " GENELTOPLAM,\n"
        + "CASE WHEN MC.FATIRS_NO IS NOT NULL THEN COALESCE(MC.VERGI_NUMARASI, MC.TCKIMLIKNO) "
          "ELSE COALESCE(CS.VERGI_NUMARASI, CSEK.TCKIMLIKNO) END VERGINOTCKN\n"
          "FROM EARSIV\n"
          "LEFT OUTER JOIN "
        + customers
        + " CS ON CS.CARI_KOD = EARSIV.CARI_KODU\n"
          "LEFT OUTER JOIN CASABITEK CSEK ON CSEK.CARI_KOD = EARSIV.CARI_KODU\n"
          "LEFT OUTER JOIN MUHTELIFCASABIT MC ON MC.FTIRSIP = EARSIV.FTIRSIP AND MC.FATIRS_NO = EARSIV.FATIRS_NO\n"
          "LEFT OUTER JOIN FATUIRS ON EARSIV.CARI_KODU IN (FATUIRS.CARI_KODU, FATUIRS.CARI_KOD2) "
          "AND FATUIRS.FTIRSIP = EARSIV.FTIRSIP AND FATUIRS.FATIRS_NO = EARSIV.FATIRS_NO\n"
          "LEFT OUTER JOIN PROFORMAMAS ON PROFORMAMAS.CARI_KODU = EARSIV.CARI_KODU "
          "AND PROFORMAMAS.FTIRSIP = EARSIV.FTIRSIP AND PROFORMAMAS.FATIRS_NO = EARSIV.FATIRS_NO\n"
          "LEFT OUTER JOIN TBLEARSIVMAS ON TBLEARSIVMAS.EARSINCKEYNO = EARSIV.INCKEYNO\n"
          "WHERE EARSIV.RESPONSECODE IS NOT NULL AND EARSIV.EARSIVID IS NOT NULL\n"
        + Sql("AND %1 >= %2 AND %1 < %3\n",
            SqlPiece{
                filter.ConstDate == earsTarArs ? "EARSIV.KAYITTARIHI" : "COALESCE(" + invoiceDate + ", EARSIV.TARIH)"},
            filter.beginDate, filter.endDate.addDays(1))
        + OutboxRange("EARSIV.FATIRS_NO", filter.BelgeNo1, filter.BelgeNo2)
        + OutboxRange("EARSIV.CARI_KODU", filter.CariKod1, filter.CariKod2)
        + OutboxRange("CS.VERGI_NUMARASI", filter.VergiNo1, filter.VergiNo2)
        + Sql("AND COALESCE(EARSIV.EARSIVTIP, 0) = %1\nORDER BY EARSIV.INCKEYNO DESC", int(UsesPortal()));
}

// ---- Commands

TOutboxRow TOutboxRow::Read(int key)
{
    // A null tip is read as 0, so such a row is treated like one of type 0.
    const CachedRows row = edoc::Read(
        "select coalesce(tip, '0') tip, durum, responsecode from tblearsiv where inckeyno = $1", {key});
    if (!row.Found())
        RaiseWarning(Msg(31363, "The e-document is not there any more."));
    // Cancellation and objection are records of their own; a key of 0 from the finder means that
    // there is none.
    return {row.Text("tip").toInt(), row.Integer("durum"), row.Integer("responsecode"), FindEArchiveKeyTip1(key) != 0,
        FindEArchiveKeyTip2(key) != 0};
}

static bool HasOutboxRight(int program) { return CheckDateLockForDate({1, program}, poView).allowed; }
// Programs that only the full product of the suite has.
static Verdict FullRight(int program, TProgramOperation operation)
{
    return NeededSession().State().KorvanUrunNumarasi == 0
        ? CheckDateLockForDate({1, program}, operation)
        : Verdict{.allowed = false};
}
Verdict MayCancelEArchive() { return FullRight(139, poDelete); }
Verdict MayObjectToEArchive() { return FullRight(158, poDelete); }

TOutboxRights TOutboxRights::OfUser()
{
    // An administrator may delete records whatever the product or program 111 would say.
    return {HasOutboxRight(104), HasOutboxRight(105), IsAdministrator() || FullRight(111, poDelete).allowed};
}

TSetOf<TOutboxCommand> OutboxCommands(const TOutboxRow& row, const TOutboxRights& rights, bool portal)
{
    const bool acceptedInvoice = row.IsInvoice() && row.IsAccepted();
    const bool acceptedCancellation = row.type == 1 && row.IsAccepted();
    // The two ways of sending read the response differently. With the portal any negative code is
    // a refusal. Without it -1 is none, -4 is one, and a positive code is one unless it is 20 or
    // counts as accepted.
    const bool refused =
        portal ? row.response < 0 : (row.response > 0 || row.response == -4) && row.response != 20 && !row.IsAccepted();
    TSetOf<TOutboxCommand> commands;
    const auto offer = [&](TOutboxCommand command, bool on) {
        if (on)
            commands += command;
    };
    // The rights narrow only the branch, checked and delete record commands. The others depend on
    // the row and the portal alone, and the verdicts for cancelling and objecting are asked for
    // separately.
    offer(ocChangeBranch, rights.changeBranch && row.IsInvoice());
    offer(ocMarkChecked, rights.markChecked && row.IsInvoice());
    // Without the portal, cancelling and objecting shut each other out: an objected invoice is not
    // offered ocCancel, nor a cancelled one ocObject. With the portal there is no objecting, so an
    // objection does not hold up a cancellation.
    offer(ocCancel, acceptedInvoice && (portal || !row.objected));
    offer(ocDeleteSale, acceptedCancellation);
    offer(ocDeleteRecord, rights.deleteRecord && row.IsInvoice() && refused);
    offer(ocRestore, acceptedCancellation && !portal);
    offer(ocObject, acceptedInvoice && !portal && !row.cancelled);
    return commands;
}

TSetOf<TOutboxCommand> OutboxCommands(int key)
{
    return OutboxCommands(TOutboxRow::Read(key), TOutboxRights::OfUser(), UsesPortal());
}

void NeedOutboxCommand(int key, TOutboxCommand wish)
{
    // Reads the row again instead of relying on what the list showed, so a change made by someone
    // else in between is noticed.
    if (!OutboxCommands(key).contains(wish))
        RaiseWarning(Msg(30424, "The e-archive invoice has changed meanwhile."));
}

QDate CancellationDay(int key)
{
    // The date comes from the cancellation's own record, not from the invoice that the key names.
    const int cancellation = FindEArchiveKeyTip1(key);
    return edoc::Read("select kayittarihi from tblearsiv where inckeyno = $1", {cancellation})
        .Date("kayittarihi")
        .date();
}
