/*
 * Finds the voucher number under which a posting is written at once: that of a voucher already
 * open to such lines, or a new one. The ledger parameters are read once, on construction, and
 * decide whether postings share, how they are grouped and how numbers begin. VoucherFor builds the
 * search from the first line of the posting, then takes the lock, searches and asks for a number
 * in one round trip. The lock lasts until the transaction ends, so the lines have to be written in
 * that same transaction.
 */
#include "module/invoice/posting/ledger/shared_vouchers.h"
#include "module/core/format/dates.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/bound_sql.h"

static const TSpecialParam invoicesShareVoucher{"MUHASEBE", "EDEFTERFATURAAYNIFIS", 43746,
    "Invoices share a ledger voucher. The value is days;count: 1;50", TSpecialParam::Text};

static bool LedgerSays(const char* parameter) { return GetCachedParamQuery(PRM_MUHASEBE)->IsOn(parameter); }

SharedVouchers::SharedVouchers()
    : byUser(LedgerSays("KULBAZAKTARIM")), byOperationType(LedgerSays("ISLEMTIPIBAZAKTARIM")),
      byDay(LedgerSays("GUNBAZAKTARIM")), numberedByDay(LedgerSays("GUNBAZFISNO")),
      numberedByBranch(LedgerSays("YEDEK3") || NeededSession().Company().MuhYedek4)
{
    // A value that is not two parts, or whose days are not above zero, leaves both numbers at 0,
    // and invoices then share nothing by period. With 1;50 the period is one day and the limit 50
    // invoices.
    const QStringList grouped = invoicesShareVoucher.Value().split(';');
    if (grouped.size() == 2 && grouped[0].toInt() > 0) {
        daysOfInvoices = grouped[0].toInt();
        mostInvoices = grouped[1].toInt();
    }
}

static const TSpecialParam checkedVouchersClosed{
    "MUHASEBE", "DOGRUDANAKTARIMDENETLE", 43747, "Ledger vouchers that are marked as checked take no more postings."};

bool ClosesVouchers() { return checkedVouchersClosed.IsOn(); }

// Shared vouchers take the lines of one posting after the other. One lock for all of them: nobody ever holds one and
// waits for the next.
db::Bound SharedVouchers::LockStatement() const
{
    // The schema is part of the key, so postings in different schemas do not wait for each other.
    // Without sharing a harmless statement takes its place, which keeps the positions of the
    // results in VoucherFor.
    return {IsShared() ? "select pg_advisory_xact_lock(hashtextextended(current_schema||'muhfis',0))" : "select 1"};
}

bool SharedVouchers::IsClosed(TKorvanBaseDbConnection& ledger, const TFisNo& voucher) const
{
    return IsShared() && ClosesVouchers()
        && ledger
               .run(Bind("select 1 from tblmuhmas where yedek7='E' and yil_kodu=%1 and ay_kodu=%2 and mas_fisno=%3",
                   voucher.Yil, voucher.Ay, voucher.No))
               ->rows();
}

// Asked while others wait. For max() the server may read the voucher of a whole day; this takes the end of the index.
db::Bound LastLineStatement(const TFisNo& voucher)
{
    // A voucher without lines gives 0, so numbering can go on from the result either way.
    return Bind(
        "select coalesce((select sira from tblmuhfis where yil_kodu=%1 and ay_kodu=%2 and fisno=%3 order by sira"
        " desc limit 1),0)",
        voucher.Yil, voucher.Ay, voucher.No);
}
int WholeNumber(const db::Result& row, size_t column) { return std::stoi(std::string(*row.text(0, column))); }

// ---- Which one

static TFisNo MonthOf(const QDateTime& date) { return {int(YearOfDate(date)), int(MonthOfDate(date)), {}}; }

static bool IsInvoiceLine(const Enteg_rec& line)
{
    const QString key = line.EntegrefKey, source = line.MGecDK;  // of customers C, of suppliers S
    return ((source == "CB" || source == "SB") && key.startsWith("011"))
        || ((source == "CA" || source == "SA") && key.startsWith("012"))
        || (line.MGecDK == "DD" && key.startsWith("11$") && key.mid(8, 2) == "FT");
}

// The month is cut into periods of so many days: of 10 days, the 14th is in that from the 11th to the 20th.
static QString InvoicePeriodCondition(QDate date, int days)
{
    // The last period ends with the month: with 10 days, the 31st gives from 31 and to 31, and 28
    // February in a common year gives 21 to 28.
    const int from = (date.day() - 1) / days * days + 1, to = std::min(from + days - 1, date.daysInMonth());
    return QString(" and tarih between '%1' and '%2' and (entegrefkey like '011%' or entegrefkey like '012%' or "
                   "entegrefkey like '11$_____FT%')")
        .arg(QDate(date.year(), date.month(), from).toString(Qt::ISODate),
            QDate(date.year(), date.month(), to).toString(Qt::ISODate));
}

static QString DayCondition(const Enteg_rec& first)
{
    const QString day = " and tarih=" + SQLDateLiteral(first.Tarih) + " and ",
                  source = "mgecdk=" + QuotedSQLStr(first.MGecDK);
    // Cash lines may also stand without a source, and are then known by how their description
    // begins.
    if (first.MGecDK.startsWith('K'))
        return day + '(' + source + " or (mgecdk is null and aciklama like 'GÜNLÜK KASA%'))";
    return day + source
        + (first.MGecDK == "DD" && first.Aciklama.contains("TALEP FISI") ? " and aciklama like '%TALEP FISI%'" : "");
}

// The statement that finds a voucher which takes more lines, with its last one; empty: the posting has one of its own.
QString SharedVouchers::JoinableVoucher(const Enteg_rec& first, const QString& branch) const
{
    // An invoice is grouped by its period even where postings are also collected by day; the day
    // rule is for the rest.
    const bool ofDays = daysOfInvoices && IsInvoiceLine(first);
    if (!byDay && !ofDays)
        return {};
    const TFisNo month = MonthOf(first.Tarih);
    QString which = QString("yil_kodu=%1 and ay_kodu=%2 and sube_kodu=%3").arg(month.Yil).arg(month.Ay).arg(branch);
    which += ofDays ? InvoicePeriodCondition(first.Tarih.date(), daysOfInvoices) : DayCondition(first);
    if (byUser)
        which += " and kull_id=" + QString::number(NeededSession().User());
    if (byOperationType)
        which += " and coalesce(islemtipi,'')=" + QuotedSQLStr(first.RefKod);
    if (ClosesVouchers())
        which += " and not exists (select from tblmuhmas m where m.yil_kodu=f.yil_kodu and m.ay_kodu=f.ay_kodu and "
                 "m.mas_fisno=f.fisno and m.yedek7='E')";
    // The highest number wins. The last line is taken over the whole voucher, not just over the
    // lines that met the conditions, since new lines are numbered after it.
    const QString last = "select f.fisno, (select max(sira) from tblmuhfis s where s.yil_kodu=f.yil_kodu and "
                         "s.ay_kodu=f.ay_kodu and s.fisno=f.fisno) from tblmuhfis f where "
        + which + " order by fisno desc limit 1";
    // The limit counts distinct source keys, not lines: with 50, a voucher of 49 keys takes one
    // more and one of 50 does not. It is tested on the voucher already picked, so a full one means
    // a new voucher, not a search among older ones.
    return !ofDays ? last
                   : "select * from (" + last
            + QString(") v where (select count(distinct entegrefkey) from tblmuhfis s where s.yil_kodu=%1 and "
                      "s.ay_kodu=%2 and s.fisno=v.fisno)<%3")
                  .arg(month.Yil)
                  .arg(month.Ay)
                  .arg(mostInvoices);
}

TVoucher SharedVouchers::VoucherFor(
    TKorvanBaseDbConnection& ledger, const Enteg_rec& first, const QString& branch) const
{
    TVoucher voucher;
    static_cast<TFisNo&>(voucher) = MonthOf(first.Tarih);
    const int series = numberedByBranch ? branch.toInt() : NeededSession().Company().MerkezSubeKodu;
    // Branch 3 on 14 March gives 00003, and with numbering by day 000030314.
    const QString start = QString("%1").arg(series, 5, 10, QChar('0'))
        + (numberedByDay ? first.Tarih.toString("MMdd") : QString());
    const QString shared = JoinableVoucher(first, branch);
    // The order matters: the lock comes first, so that the search sees what an earlier holder
    // wrote. An empty search becomes a query without rows, which keeps the number from k_fisno at
    // index 2; it is asked for even when a voucher is found.
    const auto found = ledger.runMany(std::vector<db::Bound>{LockStatement(),
        {(shared.isEmpty() ? QString("select 1 where false") : shared).toStdString()},
        Bind("select k_fisno(%1,%2,%3)", voucher.Yil, voucher.Ay, start)});
    voucher.isNew = !found[1]->rows();
    voucher.No = QString::fromUtf8(*found[voucher.isNew ? 2 : 1]->text(0, 0));
    // A new voucher keeps lastLine at 0.
    if (!voucher.isNew)
        voucher.lastLine = WholeNumber(*found[1], 1);
    return voucher;
}
