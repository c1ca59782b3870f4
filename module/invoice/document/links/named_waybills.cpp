/*
 * Matches the waybills that e-invoices name with the waybills that were entered, in both
 * directions. Numbers come in many spellings, so a wide SQL search fetches candidates and
 * TNamedWaybill::Is decides on each. From an invoice the path runs over EInvoiceOf,
 * WaybillsNamedBy and EnteredWaybills; from a waybill it runs over InvoicesThatName, after which
 * Bills can drop invoices without the goods in question. HoldInvoicesThatBill also locks the
 * invoices found, so it belongs inside a transaction.
 */
#include "module/invoice/document/links/named_waybills.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/approved.h"
#include "module/core/sql/bound_sql.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/lines/temporary_stock.h"
#include <QRegularExpression>

// ---- Names

namespace {
// A sequence of 0 means that the number does not end in digits; such a number matches nothing by
// its parts.
struct TNumberParts {
    QString series;
    int sequence = 0;
};
}

// "DMI2026000000008", "DMI000000000008" and "00000008" are one number.
static TNumberParts PartsOf(const QString& number)
{
    // The lazy middle gives way until at most eight digits are left at the end. In
    // "DMI2026000000008" it swallows "20260" and leaves "00000008", so the year never gets into
    // the sequence; in "A 101" it swallows the blank.
    static const QRegularExpression shape("^0*([A-Z]*).*?([0-9]{1,8})$");
    const QRegularExpressionMatch match = shape.match(number.trimmed().toUpper());
    return {match.captured(1), match.captured(2).toInt()};
}

// An official number holds its year, whatever day the waybill was entered for.
static int YearOf(const QString& number, const QDate& day)
{
    // Sixteen characters are three for the series, four for the year and nine for the sequence. A
    // shorter number takes the year of its day, and an invalid day gives 0.
    return number.size() == 16 ? number.mid(3, 4).toInt() : day.year();
}

bool TNamedWaybill::Is(const QString& own, const QString& official, const QDate& itsDay) const
{
    const TNumberParts named = PartsOf(number);
    const QString stated = number.trimmed().toUpper();
    const int year = YearOf(stated, day);  // 0: nobody says
    const auto same = [&](const QString& theirs) {
        // Comparing parts would be too loose here, as it sees only the last eight digits.
        if (stated.size() == 16 && theirs.size() == 16)  // both are whole, with whatever digits their series has
            return stated == theirs;
        const TNumberParts parts = PartsOf(theirs);
        if (!parts.sequence || parts.sequence != named.sequence)
            return false;
        // The sequence alone says little, as many suppliers and series have a number 8; the same
        // day has to make up for it.
        if (named.series.isEmpty() || parts.series.isEmpty())  // a number without its series may be anybody's
            return day == itsDay;
        // "DMI000000000008" of January 2026 is "DMI2026000000008", but the same text of December
        // 2025 is not, as sequences start again with the year. If the year is unknown, series and
        // sequence suffice.
        return named.series == parts.series && (!year || year == YearOf(theirs, itsDay));
    };
    // The official number, once there is one, is the only one compared; the own number may be any
    // that was given at entry.
    return same(official.isEmpty() ? own : official);
}

// Of the e-invoices "named", which are rows of TBLEFATMAS.
static const std::string kNames =
    " select named.*, r.docrefid as number, r.docrefdate as day from named join tblefatdocref r on "
    "r.efatmasinc=named.inckeyno and r.docreftype='IRSALIYE' union select named.*, k.irsaliyeno, k.irsaliye_tarih "
    "from named join tblefatkalem k on k.efatmasinc=named.inckeyno and k.irsaliyeno<>''";

// Works on the columns of kNames, where the first select gives both halves of the union their
// names.
static TNamedWaybill NameIn(const CachedRows& rows, int row)
{
    return {rows.Text("number", row), rows.Date("day", row).date()};
}

static std::vector<TNamedWaybill> NamesIn(const CachedRows& rows)
{
    std::vector<TNamedWaybill> named;
    for (int row = 0; row < rows.RowCount(); row++)
        named.push_back(NameIn(rows, row));
    return named;
}

// Looks with the official number of the header as it was before changes. 0 means that there is no
// such e-invoice, and WaybillsNamedBy answers that with an empty list.
int EInvoiceOf(const TGnlFat& invoice)
{
    const QString official = invoice.EskiUst.Gib_Fatirs_No;
    const CachedRows record(Database().run(
        Bind("select inckeyno from tblefatura where ftirsip='2' and sube_kodu=%1 and cari_kodu=%2 and fatirs_no=%3 and "
             "gib_fatirs_no=%4",
            int(invoice.FSube_Kodu), invoice.Ust.Cari.Kod, invoice.Ust.FatIrs_No, official)));
    return record.Found() ? record.Integer("inckeyno") : 0;
}

std::vector<TNamedWaybill> WaybillsNamedBy(int eInvoice)
{
    if (!eInvoice)
        return {};
    // kNames needs a "named" with the key of each e-invoice. It collects both the references in
    // the head and the numbers on the lines; the union makes one of a waybill that stands in both
    // with the same day.
    return NamesIn(CachedRows(Database().run(
        "with named as (select inckeyno from tblefatmas where efatinckeyno=$1)" + kNames, {std::to_string(eInvoice)})));
}

// ---- What was entered

// A waybill is found by its number, as it may stand here: official or own, with the year or without it. One that is
// named without its series may have any, and is found by its day.
static SqlPiece MayBeNamed(const std::vector<TNamedWaybill>& named, int year)
{
    // May find too much, never mind: the caller tests each row with Is. What is missing here,
    // however, is never looked at, so a new spelling must be added in this place, too.
    QStringList numbers, days;
    for (const TNamedWaybill& each : named) {
        const auto [series, sequence] = PartsOf(each.number);
        const QString text = QString::number(sequence);
        numbers << each.number << each.number.trimmed().rightJustified(15, '0') << text.rightJustified(15, '0');
        // For A and 101 this gives A101, A0101 and so on to A00000101, each filled up with zeros
        // in front to 15 places, so "A000101" is found as "00000000A000101".
        for (qsizetype digits = text.size(); digits <= 8; digits++)  // of a printed form: "A 101", "A000101"
            numbers << (series + text.rightJustified(digits, '0')).rightJustified(15, '0');
        // With a series, the zeros go between it and the sequence: DMI and 8 give
        // "DMI000000000008". Without one, that form is already in the list, and the day is needed
        // as well.
        if (series.isEmpty())
            days << each.day.toString(Qt::ISODate);
        else
            numbers << series + text.rightJustified(15 - series.size(), '0');
        // A waybill named without a day may be of the invoice's year or the one before: for 2026,
        // both DMI2025000000008 and DMI2026000000008 are sought. A known day leaves just its own
        // year.
        const int from = each.day.isValid() ? each.day.year() : year - 1, to = each.day.isValid() ? from : year;
        for (int of = from; of <= to; of++)
            numbers << series + QString::number(of) + text.rightJustified(12 - series.size(), '0');
    }
    // An invalid day turns into an empty text, which the database could not compare with a date.
    days.removeAll(QString());
    const SqlPiece byDay{days.isEmpty() ? QString() : Sql(" or tarih in %1", days)};
    return {Sql("(fatirs_no in %1 or gib_fatirs_no in %1%2)", numbers, byDay)};
}

std::vector<TEnteredWaybill> EnteredWaybills(const std::vector<TNamedWaybill>& named, const TGnlFat& invoice)
{
    std::vector<TEnteredWaybill> entered;
    if (named.empty())
        return entered;
    // Searches the own branch and others of the same business, and every customer record that
    // shares the tax number, as a supplier may be entered twice. One row stands for a number,
    // customer and day in a branch. An invoice is reported only where no row of kind 4 is left,
    // and a branch name only where it is not the invoice's own.
    const CachedRows rows(Database().run(
        Sql("select fatirs_no, cari_kodu, tarih, max(gib_fatirs_no) official, max(update_kodu) filter (where "
            "ftirsip in ('4','9')) state, bool_or(ftirsip='4' and not (%5)) waits, case when count(*) filter (where "
            "ftirsip='4')=0 then max(s_yedek1) end "
            "invoice, ftirsip='9' "
            "receipt, (select coalesce(unvan,sube_kodu::text) from tblsubeler b where b.sube_kodu=f.sube_kodu and "
            "b.sube_kodu<>%1) elsewhere "
            "from tblfatuirs f where ftirsip in ('4','B','F','9') and (sube_kodu=%1 or sube_kodu in (select sube_kodu "
            "from tblsubeler where isletme_kodu=%4)) and %2 and cari_kodu in "
            "(select o.cari_kod from tblcasabit c join tblcasabit o on o.cari_kod=c.cari_kod or "
            "o.vergi_numarasi=c.vergi_numarasi where c.cari_kod=%3) group by sube_kodu, fatirs_no, cari_kodu, tarih, "
            "ftirsip='9' order by tarih, fatirs_no",
            int(invoice.FSube_Kodu), MayBeNamed(named, invoice.Ust.Tarih.date().year()), invoice.Ust.Cari.Kod,
            int(NeededSession().Company().IsletmeKodu), Approved("f"))
            .toStdString()));
    for (int row = 0; row < rows.RowCount(); row++) {
        const QString number = rows.Text("fatirs_no", row), official = rows.Text("official", row);
        const QDateTime day = rows.Date("tarih", row);
        // Here the wide search is narrowed to what was really named. The rows keep their order by
        // day and number, which callers get as well.
        if (std::ranges::any_of(
                named, [&](const TNamedWaybill& each) { return each.Is(number, official, day.date()); }))
            entered.push_back({number, official, rows.Text("cari_kodu", row), rows.Text("invoice", row), day,
                rows.Flag("state", ' ', row) == 'Y', rows.Flag("waits", 'f', row) == 't',
                rows.Flag("receipt", 'f', row) == 't', rows.Text("elsewhere", row)});
    }
    return entered;
}

// Meant for a waybill of another branch; in the own branch there is no name to put in.
QString TEnteredWaybill::ExplainBranch(const QString& invoice, bool isPart) const
{
    return (isPart ? Msg(31967, "A part of the goods of %1 was entered with %2 in the branch %3")
                   : Msg(31965, "The goods of %1 were entered with %2 in the branch %3"))
        .arg(invoice, number, elsewhere);
}

QStringList WaybillsForOthers(const TGnlFat& invoice, const QStringList& waybills)
{
    // A single waybill is not worth asking for: there is nothing to choose between.
    if (waybills.size() < 2)
        return {};
    // Other e-invoices of the same sender that have no entered invoice yet, from 92 days before
    // this one on. Their waybills are likely meant for them and not for this invoice.
    const std::vector<TNamedWaybill> named = NamesIn(CachedRows(Database().run(
        "with named as (select m.inckeyno from tblefatura e join tblefatmas m on m.efatinckeyno=e.inckeyno where "
        "e.ftirsip='2' and e.sendervno=$1 and e.fatirs_no is null and e.gib_fatirs_no<>$2 and e.tarih>=$3::date-92)"
            + kNames,
        {TaxNumberOf(invoice.Ust).toStdString(), invoice.Ust.Gib_Fatirs_No.toStdString(),
            invoice.Ust.Tarih.date().toString(Qt::ISODate).toStdString()})));
    QStringList numbers;
    // Keeps only those of the waybills given, in the order of their days and not in that of the
    // list.
    for (const TEnteredWaybill& each : EnteredWaybills(named, invoice))
        if (waybills.contains(each.number))
            numbers += each.number;
    return numbers;
}

// ---- What bills them

bool TBillingInvoice::MayTake(const TUstBilgiler& waybill) const
{
    // Goods can be taken over only within one branch and one customer record, although the search
    // also finds invoices of other branches and customers.
    return !isWaybill && elsewhere.isEmpty() && customer == waybill.Cari.Kod;
}

QString TBillingInvoice::Explain(const TUstBilgiler& waybill, const QString& itsNumber) const
{
    // The first reason that applies is told, so the order matters: an invoice in another branch
    // may also be of another customer, but the branch is what the user must know first.
    if (!elsewhere.isEmpty())
        return Msg(31966, "The goods of %1 were entered with the invoice %2 in the branch %3")
            .arg(itsNumber, number, elsewhere);
    if (isWaybill)
        return Msg(31416, "The goods of %1 were entered with the waybill %2, which").arg(itsNumber, number);
    if (waybill.FtIrSip == afAmbarG)
        return Msg(31959, "The goods of %1 were entered with the invoice %2, and").arg(itsNumber, number);
    if (waybill.Cari.Kod != customer)
        return Msg(31956, "The goods of %1 were entered with the invoice %2 of %3").arg(itsNumber, number, customer);
    return Msg(31957, "The goods of %1 were entered with the invoice %2. The").arg(itsNumber, number);
}

// A person has an identity number where a company has a tax number. The result is sought as the
// sender of e-invoices and is empty if neither is filled in.
QString TaxNumberOf(const TUstBilgiler& header)
{
    const QString taxNumber = header.Cari.Vergi_Numarasi.trimmed();
    return taxNumber.isEmpty() ? header.Cari.TCKimlikNo.trimmed() : taxNumber;
}

// Goods that nobody has named yet may be any.
bool TBillingInvoice::Bills(const QStringList& goods) const
{
    const CachedRows lines(Database().run(Sql("select distinct stok_kodu from tblsthar where sube_kodu=%1 and "
                                              "sthar_ftirsip in %2 and fisno=%3 and sthar_aciklama=%4",
        branch, isWaybill ? QStringList{"4", "B", "F"} : QStringList{"2"}, number, customer)
                                              .toStdString()));
    // Not knowing the goods, on either side, counts as a match: no list, a temporary stock in the
    // list, or one on the invoice's line. Services never count, so an invoice of nothing but
    // services bills no waybill.
    const bool any = goods.isEmpty() || goods.contains(kTemporaryStock);
    for (int row = 0; row < lines.RowCount(); row++)
        if (const QString stock = lines.Text("stok_kodu", row);
            !IsHizmetKodu(stock) && (any || stock == kTemporaryStock || goods.contains(stock)))
            return true;
    return false;
}

// A waybill that is typed after its e-invoice often has the day on which the goods came: weeks later, by ship.
static std::vector<TBillingInvoice> InvoicesThatName(
    const std::vector<TEnteredWaybill>& waybills, int branch, const QString& senderTaxNumber)
{
    std::vector<TBillingInvoice> billing;
    if (waybills.empty())
        return billing;
    // Needs at least one waybill, hence the return above. For waybills of 1 and 20 March 2026,
    // e-invoices from 29 November 2025 to 21 March 2027 are searched.
    const auto [first, last] = std::ranges::minmax(waybills, {}, &TEnteredWaybill::day);
    const auto text = [](const QDateTime& day) { return day.date().toString(Qt::ISODate).toStdString(); };
    // Invoices that name the fewest waybills come first, as they fit most closely. The other sort
    // keys keep all names of one invoice together, which the loop below depends on.
    const CachedRows rows(Database().run(
        "with named as (select e.sube_kodu, e.fatirs_no, e.cari_kodu, coalesce(e.yedek2, '')='4' as waybill, case when "
        "e.sube_kodu<>$1 then coalesce(b.unvan, b.sube_kodu::text) end as elsewhere, m.inckeyno from tblefatura e join "
        "tblsubeler b on b.sube_kodu=e.sube_kodu and (b.sube_kodu=$1 or b.isletme_kodu=$5) join tblefatmas m on "
        "m.efatinckeyno=e.inckeyno where e.ftirsip='2' and e.sendervno=$2 and e.fatirs_no is not null and e.yedek10 is "
        "null and e.tarih between $3::date-92 and $4::date+366) select * from ("
            + kNames
            + ") names order by count(*) over (partition by sube_kodu, fatirs_no, cari_kodu), fatirs_no, cari_kodu, "
              "sube_kodu",
        {std::to_string(branch), senderTaxNumber.toStdString(), text(first.day), text(last.day),
            std::to_string(NeededSession().Company().IsletmeKodu)}));
    for (int row = 0; row < rows.RowCount(); row++) {
        const TBillingInvoice invoice{rows.Text("fatirs_no", row), rows.Text("cari_kodu", row),
            rows.Text("waybill", row) == "t", rows.Integer("sube_kodu", row), rows.Text("elsewhere", row)};
        const TNamedWaybill named = NameIn(rows, row);
        // Comparing with the last one found is enough to avoid duplicates, because an invoice's
        // rows follow each other. Once it is in, its other names are skipped.
        if ((billing.empty() || billing.back() != invoice)
            && std::ranges::any_of(waybills,
                [&](const TEnteredWaybill& each) { return named.Is(each.number, each.official, each.day.date()); }))
            billing.push_back(invoice);
    }
    return billing;
}

std::vector<TBillingInvoice> InvoicesThatBill(
    const TUstBilgiler& waybill, const QString& senderTaxNumber, const QStringList& goods)
{
    std::vector<TBillingInvoice> billing = InvoicesThatName(
        {{.number = waybill.FatIrs_No, .official = waybill.Gib_Fatirs_No, .day = waybill.Tarih}}, waybill.Sube,
        senderTaxNumber);
    // Erasing keeps the order, so the closest fit stays in front.
    std::erase_if(billing, [&](const TBillingInvoice& each) { return !each.Bills(goods); });
    return billing;
}

QStringList HoldInvoicesThatBill(const TUstBilgiler& waybill, const QStringList& answered)
{
    QStringList numbers = answered;
    // Added to those already answered, so a number may stand in the list twice; the lock does not
    // mind.
    for (const TBillingInvoice& billing : InvoicesThatBill(waybill, TaxNumberOf(waybill)))
        numbers += billing.number;
    // The rows stay locked until the transaction ends, so nobody can change these invoices while
    // the waybill is written. Locking in the order of their numbers keeps two users from waiting
    // for each other. Only invoices of the waybill's own branch and customer are locked, though
    // the answer holds the others' numbers, too.
    if (!numbers.isEmpty())
        Database().run(Sql("select 1 from tblfatuirs where sube_kodu=%1 and ftirsip='2' and cari_kodu=%2 and fatirs_no "
                           "in %3 order by fatirs_no for update",
            int(waybill.Sube), waybill.Cari.Kod, numbers)
                           .toStdString());
    return numbers;
}

// Reduces the search to invoices that could take the goods over: those of this branch and
// customer.
static QStringList InvoicesThatName(const std::vector<TEnteredWaybill>& waybills, const TGnlFat& invoice)
{
    QStringList numbers;
    for (const TBillingInvoice& billing : InvoicesThatName(waybills, invoice.FSube_Kodu, TaxNumberOf(invoice.Ust)))
        if (billing.MayTake(invoice.Ust))
            numbers += billing.number;
    return numbers;
}

QStringList InvoicesThatShareWaybills(const TGnlFat& invoice)
{
    // Goes from the invoice to its e-invoice, to the waybills named there, to those entered, and
    // back to all invoices that name them. The invoice itself may be in the answer. Without an
    // e-invoice each step passes on an empty list.
    return InvoicesThatName(EnteredWaybills(WaybillsNamedBy(EInvoiceOf(invoice)), invoice), invoice);
}

QStringList PurchasesThatName(const std::vector<TNamedWaybill>& waybills, const TGnlFat& invoice)
{
    // The names are used as they are, without asking whether such waybills were entered. A name
    // without a day gets the invoice's, since the search needs days for its range.
    std::vector<TEnteredWaybill> sought;
    for (const TNamedWaybill& each : waybills)
        sought.push_back(
            {.number = each.number, .day = each.day.isValid() ? each.day.startOfDay() : invoice.Ust.Tarih});
    return InvoicesThatName(sought, invoice);
}
