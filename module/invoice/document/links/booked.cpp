/*
 * Looks up whether a supplier's document is in the books already, on whichever card shares his tax
 * number and however its number was typed. BookedAlready only builds a question together with the
 * reader of its answer, and TBookedAs::Explain makes a sentence of what was found.
 * PurchasesOfSameTotal runs its query at once and goes by total and date instead of by number.
 * Both paste hisCards into their text, so each has to bind the card as %3 and the tax number as
 * %4.
 */
#include "module/invoice/document/links/booked.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/bound_sql.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/header_record.h"

QString TBookedAs::Explain(const TSuppliersDocument& document) const
{
    if (isVoucher)
        return Msg(31412, "%1 has been booked as the voucher %2").arg(document.official, number);
    return customer == document.customer || document.customer.isEmpty()
        ? Msg(31453, "%1 has been entered already").arg(document.official, number)
        : Msg(31413, "%1 has been entered on his other card").arg(document.official, customer, number);
}

// A taxpayer may have several cards; those without a number are each somebody else.
static const QString hisCards =
    "(select %3::text union select cari_kod from cariverginolari where vergino in (select "
    "vergino from cariverginolari where"
    " cari_kod=%3::text union select %4::text) and vergino not in ('', '11111111111'))";

// Eight characters, so that eight digits more make sixteen: 2024 gives 00020240.
static QString WithYear(const TUstBilgiler& own) { return "000" + own.Tarih.toString("yyyy") + '0'; }

// An official number that begins with the year form was made from a short one, so FatIrs_No is
// taken instead. Leading zeros go: 000000000001234 gives 1234, and zeros alone give an empty text.
static QString NumberOnPaper(const TUstBilgiler& own)
{
    const QString& official = own.Gib_Fatirs_No;
    const QString typed = official.startsWith(WithYear(own)) ? own.FatIrs_No : official;
    return typed.mid(std::find_if(typed.begin(), typed.end(), [](QChar c) { return c != '0'; }) - typed.begin());
}

// A short number, as papers have it, stands as it was typed, filled up with zeros, or with the year.
static QStringList FormsOf(const TUstBilgiler& own)
{
    // 1234 of 2024 is looked for as its official number, 1234, 000000000001234, 0000000000001234
    // and 0002024000001234. What is longer than 15 characters without its leading zeros has its
    // official form alone.
    const QString& official = own.Gib_Fatirs_No;
    const QString typed = NumberOnPaper(own), whole = typed.rightJustified(15, '0');
    return typed.size() > 15 ? QStringList{official}
                             : QStringList{official, typed, whole, '0' + whole, WithYear(own) + whole.right(8)};
}

// Returns that are typed have numbers of our own. Vouchers of the series SM are not of suppliers.
TQuestion<std::optional<TBookedAs>> BookedAlready(const TSuppliersDocument& document)
{
    QStringList kinds;
    for (const QChar kind : document.kinds)
        kinds += kind;
    QString booked =
        "select fatirs_no number, cari_kodu customer, 'H' voucher from tblfatuirs where gib_fatirs_no in (%1)"
        " and ftirsip in (%2) and cari_kodu in "
        + hisCards;
    // The document's own row is left out by branch, number and card together. In 2024 both
    // 123456789 and 923456789 shorten to 0002024023456789; the last condition drops the second
    // when the first is saved, since its fatirs_no has nine digits and is not 000000123456789.
    if (document.own)  // beside the year there is room for eight digits: of longer numbers the document's own tells
        booked += " and tipi not in (%5,%6) and not (sube_kodu=%7 and fatirs_no=%8 and cari_kodu=%3)"
                  " and (left(gib_fatirs_no,3)<>'000' or length(ltrim(fatirs_no,'0'))<=8 or fatirs_no=%9)";
    // "is distinct from" keeps rows whose b_a is null, which a plain <> would drop.
    if (document.kinds.contains('2'))
        booked += " union all select seri_no||'/'||dekont_no, kod, 'E' from tbldekotra where fisno in (%1) and"
                  " b_a is distinct from 'B' and coalesce(c_m,'C') not in ('M','S','B') and seri_no<>'SM' and kod in "
            + hisCards;
    const TUstBilgiler none, &own = document.own ? *document.own : none;
    // 'E' sorts before 'H', so the one row is the voucher where an invoice fits as well. The
    // values from %5 on are named in the text only when the document has an own header.
    return {
        Bind(booked + " order by voucher, number limit 1", document.own ? FormsOf(own) : QStringList{document.official},
            kinds, document.customer, document.taxNumber, FatTipKod[ftIade], FatTipKod[ftZIade], int(own.Sube),
            own.FatIrs_No, NumberOnPaper(own).rightJustified(15, '0')),
        [](const CachedRows& found) -> std::optional<TBookedAs> {
            if (!found.Found())
                return {};
            return TBookedAs{found.Text("NUMBER"), found.Text("CUSTOMER"), found.IsOn("VOUCHER")};
        }};
}

std::vector<TPurchaseThere> PurchasesOfSameTotal(const TSuppliersDocument& document, const TSameTotal& total)
{
    // This piece counts its own places from %1 and enters the query below as %7. Both ends of the
    // span belong to it: the 10th with 2 days apart reaches from the 8th to the 12th. A foreign
    // total counts only above 0, or every purchase in lira alone would fit a foreign total of 0.
    const SqlPiece fits{Sql("tarih between %1 and %2 and (geneltoplam=%3 or doviztut>0 and doviztut=%4) and "
                            "fatirs_no<>%5",
        total.day.addDays(-total.daysApart), total.day.addDays(total.daysApart), RoundToDecimals(total.lira, 2),
        RoundToDecimals(total.foreign, 2), document.own ? QString(document.own->FatIrs_No) : QString())};
    // "exists" or "not exists" picks purchases with or without an e-document. Only the session's
    // branch is searched, and the three nearest in time come first.
    const CachedRows rows(Database().run(Bind(
        "select fatirs_no, cari_kodu, gib_fatirs_no, tarih from tblfatuirs f where sube_kodu=%1 and ftirsip='2' and "
        "tipi not in (%5,%6) and %7 and %2 exists (select from tblefatura e where e.gib_fatirs_no=f.gib_fatirs_no and "
        "e.ftirsip='2' union all select from tblearsiv e where e.gib_fatirs_no=f.gib_fatirs_no) and cari_kodu in "
            + hisCards + " order by abs(extract(epoch from tarih-%8::timestamp)), fatirs_no limit 3",
        NeededSession().Branch(), SqlPiece{total.hasEInvoice ? "" : "not"}, document.customer, document.taxNumber,
        FatTipKod[ftIade], FatTipKod[ftZIade], fits, total.day)));
    std::vector<TPurchaseThere> purchases;
    for (int row = 0; row < rows.RowCount(); row++)
        purchases.push_back({rows.Text("fatirs_no", row), rows.Text("cari_kodu", row), rows.Text("gib_fatirs_no", row),
            rows.Date("tarih", row)});
    return purchases;
}

QString PostedByTransport(const QStringList& itsNumbers, const QString& carrier)
{
    TXQuery transport;
    // An ENTEGREFKEY that is null or empty fails the comparison, so such a transport does not
    // count as posted.
    const bool posted = transport.RecSQL(Sql("Select NAKLIYENO From NAKLIYE Where NAKFATNO In %1 And NAKCARKOD = %2"
                                             " And ENTEGREFKEY > ''",
        itsNumbers, carrier));
    return posted ? Msg(22815, "Transport %1 has posted what this freight cost").arg(transport.Fields(0).AsString())
                  : QString();
}
